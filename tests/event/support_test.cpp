// A message to the support arrives as it was written, whatever the player types, or stays in its form.
#include "base/game_setting.h"
#include "base/strings.h"
#include "event/support_layers.h"
#include "model/game_user.h"
#include "tests/engine/headless_fixture.h"
#include "tests/net/web_peer.h"
#include "ui/in_front.h"
#include "ui/popup_layer.h"

namespace {

using Fields = std::vector<std::pair<std::string, std::string>>;

Fields fieldsOf(const std::string& form) {
  std::vector<std::string> pairs;
  splitString(form, pairs, '&');
  Fields fields;
  for (const std::string& pair : pairs) {
    const size_t at = pair.find('=');
    fields.emplace_back(pair.substr(0, at), UriDecode(pair.substr(at + 1)));
  }
  return fields;
}

class Support : public engine::HeadlessTest {};

TEST_F(Support, MessagesArriveAsTheyWereWritten) {
  std::string status = "503 Later";
  WebPeer server([&status](const WebPeer::Request&) { return LoopbackServer::answer("", status.c_str()); });
  GameUser::getInstance()->setUserId("77");
  GameSetting::getInstance()->setGuestNickName("Tom & Co");
  const std::string written = "a&userid=1 + 100 % \"é\"";

  for (const int kind : {TalkToPiluLayer::SideMenu, TalkToPiluLayer::Purchase}) {
    TalkToPiluLayer* form = TalkToPiluLayer::create(kind);
    ASSERT_TRUE(form);
    form->showPopup(scene());
    h.frames(30);
    const engine::Weak<TalkToPiluLayer> open(form);
    const auto send = [&] {
      h.tap(form->children()[0]->child("sendBtn"));
      h.frames(5);
    };
    send();
    ASSERT_TRUE(open) << "nothing was written yet";
    const std::string date = form->children()[0]->child<engine::Label>("dateText")->text();
    auto* message = form->children()[0]->child<engine::Label>("msgText");
    message->setText(written);
    status = "503 Later";
    send();
    ASSERT_TRUE(h.until([&] { return frontPopup() != open.get() && frontPopup()->getInitComplete(); }, 600));
    EXPECT_EQ(message->text(), written) << "nothing is lost";
    h.tap(frontPopup()->children()[0]->find("Ok_Layer/btnOk"));
    h.frames(5);
    status = "200 OK";
    send();
    EXPECT_TRUE(h.until([&] { return !open; }, 600));
    const WebPeer::Request request = server.seen().back();
    EXPECT_EQ(request.line, "POST /quillora/DVSend.php");
    const Fields expected = {{"userid", "77"},
                             {"username", "Tom & Co"},
                             {"msg", written + (kind == TalkToPiluLayer::Purchase ? "\nLocation : Purchase" : "")},
                             {"talkdate", date},
                             {"fversion", ""},
                             {"bname", ""},
                             {"bversion", "2.0.6"},
                             {"osversion", "Linux"}};
    EXPECT_EQ(fieldsOf(request.body), expected) << request.body;
  }
  GameUser::destroyInstance();
  GameSetting::destroyInstance();
}

}  // namespace
