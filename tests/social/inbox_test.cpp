// The inbox against the real server: what is taken is paid once, what cannot be paid waits on.
#include "model/ads_zones.h"
#include "session/facebook/fb_api.h"
#include "session/web_request.h"
#include "social/in_box_layer.h"
#include "social/popups.h"
#include "tests/session/one_person.h"
#include "tests/slot/room/lobby_visit.h"
#include "ui/friend_image_cache.h"
#include "ui/popups.h"

namespace {

// Each test begins with the first day's gift already taken, so the balances and counts it reads
// come from what it presents itself. Somebody signed in later through become() still has a first
// gift of his own waiting.
class Inbox : public LobbyVisit {
 protected:
  // The popups have to be registered before openInbox() asks for one by its name. The checks here
  // are EXPECT_ because a constructor cannot hold the ASSERT_ macros; a failure lets the test run
  // on.
  Inbox() {
    registerPopups(socialPopups());
    AdsZones::ClearAdsTypeList();
    openInbox();
    EXPECT_TRUE(press("collectBtn")) << "the first day's coins";
    wait(3);
    EXPECT_TRUE(press("closeBtn"));
  }
  ~Inbox() override { FriendImageCache::destoryInstnace(); }
  // The user is read at every call, so after become() a gift goes to the new player.
  void present(const std::string& what) { control("gift?user=" + player().getUserId() + "&" + what); }
  void openInbox() {
    openPopup("inbox");
    wait(1);
  }
  // As somebody whom the social service knows.
  void become(const std::string& id) {
    // The old session ends before the social service is swapped, and the new person must be in
    // place before signIn() asks who is playing. A failed ASSERT_ leaves only this helper, not the
    // test that called it.
    LoginProtocol::getInstance()->logout();
    platform::services().social = std::make_shared<OnePerson>(id, true);
    GameSetting::getInstance()->setFBUserId(id);
    ASSERT_EQ(signIn(*h, true), "100/4/");
    ASSERT_EQ(player().getUserId(), id);
  }
  void look(const std::string& name) {  // with LOOK set to a folder, a picture goes there
    if (const char* folder = std::getenv("LOOK")) h->shot(std::string(folder) + "/" + name + ".png");
  }
};

TEST_F(Inbox, EachKindOfGiftReachesItsBalance) {
  const struct {
    const char* gift;
    int coins, gems;
  } cases[] = {{"event=1&pay=5000", 5000, 0},
               {"event=10002&pay=7", 0, 7},
               {"event=20001&pay=300", 300, 0},
               {"event=10008&pay=50000", 50000, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.gift);
    // Read anew for each case, because all four are paid to one player: by the end he has 55,300
    // coins and 7 gems more than at the start.
    const uint64_t coins = player().getCoin();
    const int64_t gems = player().getGem();
    present(c.gift);
    openInbox();
    ASSERT_TRUE(press("collectBtn"));
    wait(3);
    EXPECT_EQ(player().getCoin(), coins + static_cast<uint64_t>(c.coins));
    EXPECT_EQ(player().getGem(), gems + c.gems);
    // The counter alone could be right by the game's own adding; the account shows that the server
    // booked the same sum.
    EXPECT_EQ(jsonw::GetUInt64(account(), "coin"), player().getCoin());
    EXPECT_EQ(jsonw::GetInt64(account(), "gem"), player().getGem());
    EXPECT_EQ(player().getGiftCount(), 0);
    ASSERT_TRUE(press("closeBtn"));
    wait(0.5f);
  }
  openInbox();
  EXPECT_TRUE(buttonOfBox("btnSend")) << "nothing is left";
  look("inbox_empty");
}

TEST_F(Inbox, WhatFailsCanBeTriedAgain) {
  present("pay=5000");
  // These failures must be used up by the time btn1 is pressed, since the second try has to find
  // the page answering.
  fault("status&path=/user/inbox.php&count=4");
  openInbox();
  look("inbox_offline");
  ASSERT_TRUE(press("btn1")) << "try again";
  wait(1);
  const uint64_t coins = player().getCoin();
  fault("status&path=/user/inbox.php&count=2");  // paid, but the game does not hear of it
  ASSERT_TRUE(press("collectBtn"));
  ASSERT_TRUE(press("btnOk"));
  wait(1);
  EXPECT_EQ(player().getCoin(), coins + 5000) << "the counter shows what the server has booked";
  // The gift stays in the list although its coins are booked, because no good answer has confirmed
  // it. That is what allows the next press.
  EXPECT_EQ(player().getGiftCount(), 1);
  // Now the answer arrives but cannot be read. Of the three presses on collectBtn only the first
  // adds 5000; the last one merely brings the confirmation that takes the count from 1 to 0.
  fault("badjson&path=/user/inbox.php&count=2");
  ASSERT_TRUE(press("collectBtn"));
  ASSERT_TRUE(press("btnOk"));
  ASSERT_TRUE(press("collectBtn"));
  wait(3);
  EXPECT_EQ(player().getCoin(), coins + 5000);
  EXPECT_EQ(jsonw::GetUInt64(account(), "coin"), player().getCoin());
  EXPECT_EQ(player().getGiftCount(), 0);
}

// No frame passes between the two touches, so the first answer comes while the second gift is being taken.
TEST_F(Inbox, ALateAnswerPaysItsOwnGift) {
  present("pay=5000");
  present("pay=70");
  openInbox();
  const uint64_t coins = player().getCoin();
  auto* table = dynamic_cast<engine::TableView*>(buttonOfBox("inboxView")->children().front().get());
  h->tap(table->cellAt(0)->find("TABLE_CELL_ROOT_NODE/collectBtn"));
  // Raised by hand, because waiting for the real timeout would let frames pass and the first
  // answer come in. The message box it brings up is then removed at once, so that the second cell
  // can be touched.
  engine::raise("ProgressingTimeoutEvent");
  auto* message = static_cast<PopupLayer*>(box());
  message->closePopup();
  message->removeFromParent();
  h->tap(table->cellAt(1)->find("TABLE_CELL_ROOT_NODE/collectBtn"));
  wait(3);
  // 5000 + 70, in whichever order the answers come. A gift paid twice or left out would change the
  // sum.
  EXPECT_EQ(player().getCoin(), coins + 5070);
  EXPECT_EQ(jsonw::GetUInt64(account(), "coin"), player().getCoin());
  EXPECT_EQ(player().getGiftCount(), 0);
}

TEST_F(Inbox, FriendsGiveUpToTheDailyLimit) {
  // The receiver signs in once before anyone sends to him, and again at the end to collect.
  become("7001");
  for (const char* sender : {"7002", "7003", "7004"}) {
    become(sender);
    for (int twice = 0; twice < 2; ++twice) {  // the second comes too soon
      // The call returns true both times. That the second brings nothing shows only in the count
      // further down, where the three senders account for 3 gifts and not 6.
      ASSERT_TRUE(WebRequest::requestFriendGiftSend("sent", {"7001", sender}, "request"));
      wait(0.5f);
    }
  }
  become("7001");
  AdsZones::ClearAdsTypeList();
  enterLobby();
  openInbox();
  EXPECT_EQ(player().getFBGiftCount(), 3 + 3) << "theirs and the neighbours'";
  look("inbox_friends");
  const uint64_t coins = player().getCoin();
  // Lowers the limit to 2 after the inbox has opened with 6 gifts. Collecting all then pays 2 *
  // 5000 and leaves 4, and with the limit reached the button has to be gone.
  player().setInBoxInfo(parsed(R"({"kind": "allcount", "giftmax": 2})"));
  ASSERT_TRUE(press("collectAllBtn"));
  wait(3);
  EXPECT_EQ(player().getCoin(), coins + 2 * 5000);
  EXPECT_EQ(jsonw::GetUInt64(account(), "coin"), player().getCoin());
  EXPECT_EQ(player().getFBGiftCount(), 4);
  EXPECT_FALSE(buttonOfBox("collectAllBtn"));
}

// The friend's gift comes as Facebook's request, while the server's own list of gifts fails.
TEST_F(Inbox, AGiftThatCameAsARequestIsPaidOnce) {
  become("7001");
  become("7002");
  ASSERT_TRUE(WebRequest::requestFriendGiftSend("sent", {"7001"}, "request-1"));
  wait(0.5f);
  become("7001");
  enterLobby();
  // The same request is delivered twice, to two inboxes in turn: the first pays 5000, the second
  // nothing.
  for (const uint64_t gain : {5000, 0}) {
    fault("status&path=/DVGift.php&count=2");
    // Made by hand and not through openPopup(), because the test needs the pointer to hand it
    // Facebook's answers.
    InBoxLayer* inbox = InBoxLayer::create();
    presentPopup(inbox);
    wait(1);
    // Lives for one turn of the loop only, as the handler keeps this turn's inbox as a raw
    // pointer.
    engine::Listeners facebook;
    facebook.on(FBApi::kDeleteGifts,
                [inbox](engine::Event& e) { inbox->onFBGiftDeleteCallback(e.data<FacebookResult>()); });
    inbox->onFBGiftCallback({0, R"({"data":[{"id":"request-1","data":"Gift","created_time":"2099-01-01T00:00:00",)"
                                R"("from":{"id":"7002","name":"Ann Lee"}}]})"});
    const uint64_t coins = player().getCoin();
    auto* table = dynamic_cast<engine::TableView*>(buttonOfBox("inboxView")->children().front().get());
    h->tap(table->cellAt(1)->find("TABLE_CELL_ROOT_NODE/collectBtn"));  // below the first day's coins
    wait(3);
    EXPECT_EQ(player().getCoin(), coins + gain);
    EXPECT_EQ(jsonw::GetUInt64(account(), "coin"), player().getCoin());
    ASSERT_TRUE(press("closeBtn"));
  }
}

}  // namespace
