// The friend lists and the popup's chain of gifts, with more friends than one page or one request holds.
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "social/login_facebook_layer.h"
#include "social/popups.h"
#include "social/short_name.h"
#include "tests/session/one_person.h"
#include "tests/slot/room/lobby_visit.h"
#include "ui/friend_image_cache.h"

namespace {

// Seventy-five friends, twenty-five on a page.
class Popular : public OnePerson {
 public:
  Popular() : OnePerson("7001", true) {}
  void listen(Listener l) override { listener_ = std::move(l); }
  Ids permissions() override { return {"user_friends"}; }
  void graph(const std::string& path, const std::string&, const platform::Texts& params,
             const std::string& tag) override {
    // Requests for other paths stay without an answer.
    if (path != "/me/friends") return;
    ++pages;
    // The cursor is the number of the next friend: none for 0, then 25 and 50. The page from 50
    // carries no cursor and ends the list, so a full load is three requests.
    const int from = params.contains("after") ? std::stoi(params.at("after")) : 0;
    // Each page opens with an entry that has an id and no name. Such an entry may not count: three
    // pages give 75 friends, not 78.
    std::string page = R"({"data":[{"id":"no names"})";
    for (int i = from; i < from + 25; ++i) {
      page += engine::strf(R"(,{"id":"%d","name":"A B","first_name":"\"A\" 🎉","last_name":"B"})", 8000 + i);
    }
    page += from < 50 ? engine::strf(R"(],"paging":{"cursors":{"after":"%d"}}})", from + 25) : "]}";
    // The answer is queued for the main loop and does not arrive inside the call, so a test can
    // act between the request and its answer.
    engine::onMain([this, tag, page] { listener_.graph(tag, page); });
  }
  void sendGift(const Ids& to, const std::string&, const std::string&, const std::string&) override {
    batches.push_back(to.size());
    engine::onMain([this] { listener_.sendGift(true, requestId); });
  }

  int pages = 0;
  std::vector<size_t> batches;
  std::string requestId = "1";

 private:
  Listener listener_;
};

class Friends : public LobbyVisit {
 protected:
  Friends() {
    // Popups and network have to be in place before the friends are loaded. The second at the end
    // lets all three pages arrive, each asked for after the one before.
    registerPopups(socialPopups());
    platform::services().social = network;
    FBApi::getInstance()->init();
    GameSetting::getInstance()->setFacebookUser(true);
    friends().loadFriends();
    wait(1);
  }
  ~Friends() override { FriendImageCache::destoryInstnace(); }
  static FriendManager& friends() { return *FriendManager::getInstance(); }

  const std::shared_ptr<Popular> network = std::make_shared<Popular>();
};

TEST_F(Friends, TheListIsKeptUntilThePlayerSignsOut) {
  ASSERT_EQ(friends().getActiveFriendCount(), 75);
  // After clear the same player's list comes back without a request, so pages stays at 3.
  friends().clear();
  friends().loadFriends();
  EXPECT_EQ(network->pages, 3);
  ASSERT_EQ(friends().getFriendCount(), 75);
  EXPECT_EQ(friends().getFriend("8074")->getFirstName(), "\"A\" 🎉");

  friends().logout();
  friends().loadFriends();
  // After a logout the list is asked for anew, and no frame has run, so just the first page is
  // added: 3 + 1 = 4. The second logout comes before that page is delivered, and the late answer
  // has to be thrown away.
  EXPECT_EQ(network->pages, 4);
  friends().logout();
  wait(1);
  EXPECT_EQ(friends().getActiveFriendCount(), 0) << "that page was the last player's";
}

TEST_F(Friends, GiftsGoOutInBatchesWhileTheyAreRecorded) {
  openPopup("friends");
  // Without a request id the chain ends after its first batch of 30. With one it goes on to the
  // rest: 30 and 20 for the fifty that were checked.
  network->requestId = "";
  ASSERT_TRUE(press("sendBtn"));
  wait(1);
  EXPECT_EQ(std::exchange(network->batches, {}), std::vector<size_t>{30});
  network->requestId = "1";
  ASSERT_TRUE(press("sendBtn"));
  wait(1);
  EXPECT_EQ(network->batches, (std::vector<size_t>{30, 20})) << "the first fifty were checked";

  // The ids come as one string with commas between them, and the friend in the middle has to be
  // found as well.
  ASSERT_TRUE(friends().setFBSendGiftResult("2", {"8072,8073,8074"}));
  EXPECT_FALSE(friends().getFriend("8073")->isEnableSendGift(0));
}

TEST_F(Friends, SelectAllAndSendFollowTheSingleBoxes) {
  openPopup("friends");
  wait(1);
  const auto* all = dynamic_cast<engine::CheckBox*>(buttonOfBox("selectAllBtn"));
  const auto* send = dynamic_cast<engine::Button*>(buttonOfBox("sendBtn"));
  ASSERT_TRUE(all && send);
  struct Row {
    const char* pressed;
    bool all, send;
  };
  // Each row starts from what the last one left. userCheckBtn is the first one found, so it is the
  // same friend each time: unchecking it clears selectAllBtn but leaves others to send to, and
  // checking it completes the selection again.
  for (const Row& r :
       {Row{"selectAllBtn", true, true}, Row{"userCheckBtn", false, true}, Row{"userCheckBtn", true, true},
        Row{"selectAllBtn", false, false}, Row{"userCheckBtn", false, true}, Row{"userCheckBtn", false, false}}) {
    ASSERT_TRUE(press(r.pressed));
    EXPECT_EQ(all->selected(), r.all) << r.pressed;
    EXPECT_EQ(send->enabled(), r.send) << r.pressed;
  }
}

TEST_F(Friends, OnlyAConsentTakesTheGuestOver) {
  // An error code, an empty object and a failed status all leave the guest a guest; the answer
  // with a userid is the one that counts.
  const std::pair<const char*, bool> answers[] = {{R"({"GameWebHttpResponseCode":500})", false},
                                                  {"{}", false},
                                                  {R"({"status":"fail"})", false},
                                                  {R"({"userid":"7001"})", true}};
  for (const auto& [text, consent] : answers) {
    network->login();  // a refusal signs out
    wait(1);
    GameSetting::getInstance()->setFacebookUser(false);
    presentPopup(LoginFacebookLayer::create());
    wait(1);
    fault("late&ms=300&path=/user/merge.php");
    // Raises the chosen answer at the moment of the click, while the server's own is held up for
    // 300 ms.
    auto click = std::make_unique<engine::Listeners>();
    click->on("Widget::Clicked", [text = text](engine::Event&) {  // before the server's own answer
      jsonw::Document answer;
      jsonw::parse(answer, std::string_view(text));
      engine::raise("userMergeEvent", answer);
    });
    ASSERT_TRUE(press("okBtn"));
    EXPECT_EQ(GameSetting::getInstance()->isFacebookUser(), consent) << text;
    // Has to go before btnOk is tapped, as that click would raise the answer once more.
    click.reset();
    if (!consent) {
      ASSERT_TRUE(press("btnOk")) << "the player is told";
    }
  }
}

TEST_F(Friends, AnIdNeverLeadsOutOfThePictureFolder) {
  const std::string picture = engine::files().read("common/photo.png").value();
  FriendImageCache& cache = *FriendImageCache::getInstance();
  // The picture lies in the friends' folder and one level above it, so "../x" names a file that
  // exists. A false for it means that the id was refused, not that the file was missing.
  for (const char* file : {"x_fb_friend.png", "friends_img/x_fb_friend.png"}) {
    engine::files().write(engine::files().writable() + file, picture);
  }
  EXPECT_TRUE(cache.existTexture("x", FriendImageCache::FRIEND));
  EXPECT_FALSE(cache.existTexture("../x", FriendImageCache::FRIEND));
}

TEST_F(Friends, NobodyIsInvisible) {
  // A name without a letter that can be shown is replaced as a whole. One such letter group is
  // enough to keep it unchanged, as in the mixed last case.
  const struct {
    const char *name, *shown;
  } cases[] = {{"Zoë", "Zoë"},    {"李雷", "A friend"}, {"🎉", "A friend"},
               {" ", "A friend"}, {"", "A friend"},     {"李 Wei", "李 Wei"}};
  for (const auto& c : cases) EXPECT_EQ(shownName(c.name), c.shown) << c.name;
}

TEST(ShortName, EndsBetweenLetters) {
  std::string name;
  for (int i = 0; i < 200; ++i) name += "🎉";
  // Each of these signs takes four bytes in UTF-8, so 24 * 4 = 96 bytes hold twenty-four whole
  // ones. A cut at a byte count that four does not divide would split one.
  EXPECT_EQ(shortName(name), name.substr(0, 24 * 4) + "...");
}

}  // namespace
