// The table against a peer whose levels rise with any answer of a hand, not with the deal alone.
#include "model/game_user.h"
#include "tests/slot/room/lobby_visit.h"
#include "ui/message_layer.h"
#include "videopoker/video_poker_loading_scene.h"
#include "videopoker/video_poker_scene.h"

namespace {

// Plays the real table scene and changes the peer's answers on their way to it. Tests call sit()
// first, since the other helpers need the table to be there.
class PokerTable : public LobbyVisit {
 protected:
  static constexpr int kAward = 5000;

  // The next answer of this name brings a level, and its award with the balance.
  void levelWith(const char* event) {
    // The award goes into the server's balance before the answer is made, so that the two agree
    // when the answer arrives.
    control("set?user=" + player().getUserId() + "&coin=" + std::to_string(coins() + kAward));
    raised_ = event;
  }
  // Before the table hears of it.
  void sit() {
    for (const char* event : {"videoPokerDrawEvent", "videoPokerHighlowEvent"}) {
      peer_.on(event, [this, event](engine::Event& e) {
        // A draw of ten hands brings ten answers. Clearing the name at the first match lets only
        // that one carry the level.
        if (raised_ != event) return;
        raised_.clear();
        // The document is changed in place, so listeners called after this one find the new fields
        // in it.
        auto& answer = *e.data<jsonw::Document>();
        answer["userlevel"] = player().getLevel() + 1;
        answer["award"] = kAward;
      });
    }
    engine::stage().push(VideoPokerLoadingScene::createScene(1));
    ASSERT_TRUE(until([] { return table() != nullptr; }));
    wait(1);
  }
  // Null while another scene, such as the loading one, is current.
  static VideoPokerScene* table() {
    return dynamic_cast<VideoPokerScene*>(SceneResource::getInstance()->getCurrentScene());
  }
  static engine::Widget* on(const char* name) {
    return table()->getRootNode()->child("VideoPokerGameLayer")->find<engine::Widget>(name);
  }
  // Looks at the widget and its direct parent only; a hidden node further up goes unnoticed.
  static bool usable(const char* name) {
    return on(name)->enabled() && on(name)->visible() && on(name)->parent()->visible();
  }
  // A failed ASSERT leaves this helper but not the test that called it.
  void touch(const char* name) {
    ASSERT_TRUE(until([name] { return usable(name); })) << name;
    wait(0.5f);
    h->tap(on(name));
  }
  static std::string textOf(const char* name) { return dynamic_cast<engine::Label*>(on(name))->text(); }

 private:
  engine::Listeners peer_;
  std::string raised_;
};

TEST_F(PokerTable, ALevelOfALaterAnswerIsPaidOnceAndSoIsItsHand) {
  ASSERT_NO_FATAL_FAILURE(sit());
  const uint64_t before = player().getCoin();
  script("KS,KH,KD,7C,7H");  // a full house in ten hands
  touch("btnDeal");
  ASSERT_TRUE(until([] { return usable("btnDraw"); }));
  // Armed only once the deal is done, so the level comes with an answer to the draw.
  levelWith("videoPokerDrawEvent");
  touch("btnDraw");
  // An open message holds the level back. While it stands, the player's coins show just the stake
  // of ten hands at 100 gone.
  showMessage("What the player still reads.");
  wait(2);
  EXPECT_EQ(player().getCoin(), before - 1000) << "the level waits, and so does its award";
  // The message has to go first; only then can the button of what waited behind it be pressed.
  ASSERT_TRUE(press("btnOk"));
  ASSERT_TRUE(press("okBtn"));
  wait(1.5f);
  EXPECT_EQ(player().coins().seen(), before - 1000 + kAward) << "the award, and no prize yet";
  ASSERT_TRUE(until([] { return usable("btnGamble"); }));
  wait(2);
  // A full house pays nine for one, so ten hands at 100 win 9,000. Less the stake of 1,000 that is
  // 8,000 above the start, with the award on top.
  EXPECT_EQ(textOf("txtTotalWin"), "$ 9,000");
  EXPECT_EQ(player().coins().seen(), before + 8000 + kAward);

  touch("btnGamble");
  ASSERT_TRUE(until([] { return usable("GambleLayer/UpBtn"); }));
  // The gamble has taken the 9,000 out again, so this award is added to a balance of 1,000 below
  // the start plus the first award.
  levelWith("videoPokerHighlowEvent");
  script("QH");
  touch("GambleLayer/UpBtn");
  ASSERT_TRUE(press("okBtn"));
  wait(2);
  EXPECT_EQ(player().coins().seen(), before - 1000 + 2 * kAward) << "the award, and the stake is still out";
  // The won gamble returns 18,000, which is 17,000 above the start after the first stake. The last
  // check compares the balance on show with the server's own.
  touch("GambleLayer/CollectBtn");
  ASSERT_TRUE(until([] { return usable("btnDeal"); }));
  wait(2);
  EXPECT_EQ(player().coins().seen(), before + 17'000 + 2 * kAward);
  EXPECT_EQ(static_cast<int64_t>(player().coins().seen()), coins());
}

}  // namespace
