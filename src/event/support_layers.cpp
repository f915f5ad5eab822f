#include "event/support_layers.h"

#include <ctime>

#include "base/config.h"
#include "base/game_setting.h"
#include "base/strings.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/io/http.h"
#include "model/game_user.h"
#include "platform/platform.h"
#include "ui/brief_note.h"
#include "ui/message_layer.h"

namespace {

std::string today() {
  const std::time_t now = getTimeSec();
  std::tm local{};
  localtime_r(&now, &local);
  char text[128];
  return {text, std::strftime(text, sizeof text, "%A, %B %d %Y %l:%M %p", &local)};
}

}  // namespace

TalkToPiluLayer* TalkToPiluLayer::create(int kind) {
  auto* form = engine::make<TalkToPiluLayer>();
  if (form) form->kind_ = kind;
  return form;
}

bool TalkToPiluLayer::init() {
  if (!PopupLayer::init() || !build("popup/needHelp/NeedHelpLayer.csb", {{"closeBtn", [this] { closePopup(false); }},
                                                                         {"sendBtn", send_},
                                                                         {"sendBtn", [this] { touchSendBtn(); }},
                                                                         {"dateText", date_},
                                                                         {"msgText", message_}})) {
    return false;
  }
  date_->setText(today());
  return true;
}

std::string TalkToPiluLayer::messageForm(const std::string& message) const {
  const GameUser* player = GameUser::getInstance();
  const GameSetting* setting = GameSetting::getInstance();
  const SystemUtil* system = SystemUtil::getInstance();
  const std::pair<const char*, std::string> fields[] = {
      {"userid", player->getUserId()},
      {"username", player->isFacebookUser() ? player->getFirstName() : setting->getGuestNickName()},
      {"msg", kind_ == Purchase ? message + "\nLocation : Purchase" : message},
      {"talkdate", date_->text()},
      {"fversion", ""},
      {"bname", ""},
      {"bversion", system->getAppVersion()},
      {"osversion", system->getOsDesc()},
  };
  std::string form;
  for (const auto& [name, value] : fields)
    form += (form.empty() ? "" : "&") + std::string(name) + "=" + UriEncode(value);
  return form;
}

void TalkToPiluLayer::touchSendBtn() {
  const std::string message = message_->text();
  if (message.empty()) {
    return platform::services().device->message("Pilu", "There is no message. Please write your message.");
  }
  setWaiting(true);
  engine::httpSend({.method = "POST", .url = Config::config().webBase() + "/DVSend.php", .body = messageForm(message)},
                   [form = engine::Weak<TalkToPiluLayer>(this)](const engine::HttpReply& reply) {
                     if (form) form->sent(reply.status >= 200 && reply.status < 300);
                   });
}

void TalkToPiluLayer::setWaiting(bool on) {
  setEnableWaitingLayer(on);
  send_->setEnabled(!on);
}

// The server has the message; Pilu's answer comes with a later login. Else the form stays with what was written.
void TalkToPiluLayer::sent(bool arrived) {
  setWaiting(false);
  if (!arrived) return showMessage("Your message was not sent.\nPlease try again later.");
  showBriefly("Sent!");
  closePopup(false);
}

bool TalkToPiluReplyLayer::init() {
  return PopupLayer::init() &&
         build("popup/needHelp/TalkToPiluReplyLayer.csb",
               {{"okBtn", [this] { closePopup(false); }}, {"scrollView", scroll_}, {"scrollView/msgText", message_}});
}

void TalkToPiluReplyLayer::setMessage(const std::string& text) {
  message_->setText(text);
  scroll_->relayout();
}
