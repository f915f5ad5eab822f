#include "server/game_server.h"

#include "server/debug/control.h"
#include "server/pages/pages.h"
#include "server/pages/support.h"
#include "server/web/content.h"
#include "server/web/forms.h"
#include "server/web/site.h"

namespace server {
namespace {

constexpr std::string_view kWeb = "/quillora", kSlots = "/hlimit", kContent = "/drovantica/mobile/",
                           kControl = "/control/";
constexpr int kForbidden = 403, kBroken = 500;

// Faults that replace or hold up an answer, whoever made it.
WebAnswer spoiled(WebAnswer answer, const std::optional<Fault>& fault) {
  if (!fault) return answer;
  const bool lost = fault->is({"status", "empty", "nomarker", "badjson"});
  answer.delivery = {fault, lost ? Receipt{} : answer.delivery.receipt};
  if (fault->kind == "status") {
    answer.status = fault->status;
    answer.body.clear();
  }
  if (fault->kind == "empty") answer.body.clear();
  if (fault->kind == "nomarker") answer.body = "ok";
  return answer;
}

}  // namespace

std::string printable(std::string_view text, size_t most) {
  std::string out(text.substr(0, most));
  for (char& c : out) {
    if (c < ' ' || c > '~') c = '?';
  }
  return text.size() > most ? out + "..." : out;
}

GameServer::GameServer(Setup setup) : core_(std::move(setup)) {}

GameServer::~GameServer() {
  endRound();
}

void GameServer::endRound() {
  try {
    lost_.flush();
  } catch (const DatabaseError& e) {
    core_.log(std::string("database: ") + e.what());
  }
}

WebAnswer GameServer::web(const WebRequest& request) {
  std::string_view path = request.path;
  try {
    if (path.starts_with(kControl)) return core_.config.server.control ? control(core_, request) : WebAnswer{404};
    if (path.starts_with(kContent) && request.method == "GET") {
      const std::optional<Fault> fault = core_.faults.take(Faults::Download, {path});
      return spoiled(contentFile(core_.setup.archives, path.substr(kContent.size()), fault), fault);
    }
    if (!path.starts_with(kWeb)) return {404};
    path.remove_prefix(kWeb.size());
    if (request.method == "GET") return sitePage(path);
    if (request.method != "POST") return {404};
    const bool machine = path.starts_with(kSlots);
    const std::optional<Fault> fault =
        core_.faults.take(machine ? Faults::HttpMachine : Faults::Page, {path, request.path});
    if (machine) return spoiled(http_.take(path.substr(kSlots.size()), request, fault), fault);
    return spoiled(page(std::string(path), request, fault), fault);
  } catch (const std::exception& e) {
    core_.log("failed at " + printable(request.path) + ": " + e.what());
    return {kBroken};
  }
}

WebAnswer GameServer::page(const std::string& path, const WebRequest& request, const std::optional<Fault>& fault) {
  const WebForm form = readForm(path, request.body, core_.config.web.key);
  WebAnswer answer{200, webBody("{}")};
  if (fault && fault->kind == "badjson") answer.body = webBody("{");
  if (form.kind == WebForm::Kind::Plain && path == "/DVSend.php") {
    keepSupportMessage(core_, request.body);
    return answer;
  }
  bool allowed = form.genuine && form.json.IsObject() && !(fault && fault->kind == "sign");
  if (allowed && form.kind != WebForm::Kind::Log) {
    const std::string json = answerOf(path, form.json, allowed);
    if (allowed && !(fault && fault->kind == "badjson")) answer.body = webBody(json);
  } else if (allowed) {
    core_.log("client: " + printable(jsonw::GetString(form.json, "data"), 300));
  }
  if (allowed) return answer;
  core_.log("refused " + printable(path) + (form.genuine ? "" : ": wrong signature"));
  return {kForbidden};
}

// `known`: whether the request comes from a player, where the page asks for one.
std::string GameServer::answerOf(const std::string& path, const jsonw::Value& json, bool& known) {
  Transaction whole(core_.database);
  WebCall call{core_, play_, json};
  const WebPage* page = Pages::at(path);
  const std::optional<Account> player = core_.accounts.find(call.text("userid"));
  known = player || (page ? !page->needsAccount : !jsonw::getValue(json, "userid"));
  if (!known) return {};
  if (player) call.player = *player;
  const std::string answer = page ? page->answer(call).text() : "{}";
  whole.commit();
  return answer;
}

}  // namespace server
