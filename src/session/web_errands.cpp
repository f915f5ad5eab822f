#include "session/web_errands.h"

#include "base/report.h"
#include "model/app_event.h"
#include "model/game_user.h"
#include "model/lobby_model.h"
#include "model/one_signal_push_manager.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "net/url_downloader.h"
#include "session/web_request.h"

namespace {

void sendConversion(engine::Event& event) {
  auto* c = event.data<AppEvent::Conversion>();
  if (c)
    c->sent = WebRequest::requestConversionMsg(c->message, c->installId, c->advertisingId, AppEvent::kConversionEvent);
}

void sendDeviceInfo(engine::Event&) {  // the login itself brings them too
  if (GameUser::getInstance()->getLoginState() == GameUser::LoggedIn) WebRequest::requestUpdateDeviceInfo();
}

void downloadEnded(engine::Event& event) {
  const auto* news = event.data<UrlDownloadEvent>();
  LobbyModel* lobby = LobbyModel::getInstance();
  LobbyItem* item = news && lobby ? lobby->getItem(news->resourceName) : nullptr;
  if (!item) return;
  item->setDownloading(false);
  LobbyItem* fresh = item->getBadge() == "new" ? lobby->getNewSlot() : nullptr;
  if (fresh) fresh->setDownloading(false);
}

void allCancelled(engine::Event&) {
  if (LobbyModel* lobby = LobbyModel::getInstance()) lobby->clearDownloading();
}

}  // namespace

WebErrands::WebErrands() {
  StatManager::setPoster(
      [](int kind, const jsonw::Document& record) { return GameWeb::getInstance()->sendLogStat(kind, record); });
  StatManager::takeReports();
  listeners_.on(AppEvent::kSendConversion, sendConversion);
  listeners_.on(OneSignalPushManager::kUpdateDeviceInfo, sendDeviceInfo);
  listeners_.on(UrlDownloader::kEnded, downloadEnded);
  listeners_.on(UrlDownloader::kAllCancelled, allCancelled);
}

WebErrands::~WebErrands() {
  StatManager::setPoster(nullptr);
  setReporter({});
}
