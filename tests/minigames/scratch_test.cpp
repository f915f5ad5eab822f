// Scratch cards under a touch: which card opens, what the card of a gift shows and pays, and that nothing is bought
// beside the card on show.
#include <algorithm>
#include <atomic>
#include <thread>

#include "base/config.h"
#include "base/numbers.h"
#include "engine/core/log.h"
#include "engine/widgets/views.h"
#include "minigames/lotto_layer.h"
#include "minigames/scratch_layer.h"
#include "tests/net/web_peer.h"
#include "tests/paths.h"
#include "ui/frame_scene.h"
#include "ui/message_layer.h"

namespace {

// Shows the popup in a scene, works it by taps and drags, and reads the outcome from its nodes.
// The helpers go from the popup to its page view and on to the card of the current page, so after
// a change of page they answer for another card.
class Scratch : public FrameTest {
 protected:
  Scratch() { loadConfig(sourceDir() + "/config/loopback.json"); }
  ScratchLayer* open(bool bonus, const std::string& bar = "lobby") {
    scene = enter(bar);
    ScratchLayer* popup = ScratchLayer::create(bonus);
    if (popup) popup->showPopup(scene);
    h.frames(60);
    return popup;
  }
  static engine::PageView* pages(PopupLayer* popup) {
    return popup->children()[0]->child<engine::PageView>("lottoView");
  }
  static LottoLayer* card(PopupLayer* popup) {
    return dynamic_cast<LottoLayer*>(pages(popup)->page(pages(popup)->current())->children()[0].get());
  }
  static engine::Node* part(PopupLayer* popup, const char* path) { return card(popup)->children()[0]->find(path); }
  static std::string cellText(PopupLayer* popup, int cell) {
    const std::string name = "gameLayer/gameCoinText" + std::to_string(cell);
    return dynamic_cast<engine::Label*>(part(popup, name.c_str()))->text();
  }
  static int boxes(engine::Node* scene) {
    return static_cast<int>(std::count_if(scene->children().begin(), scene->children().end(), [](const auto& n) {
      return dynamic_cast<MessageLayer*>(n.get()) != nullptr;
    }));
  }
  // To and fro, until nothing of the cover is left.
  void rub(engine::Node* area) {
    const engine::Size s = area->size();
    // Strokes stop 5 units short of the sides and lie 45 apart from y = 20: an area 200 high gets
    // them at 20, 65, 110 and 155. Each has to clear a band wide enough to meet the next, or some
    // of the cover stays.
    for (float y = 20; y < s.h; y += 45) h.drag(area->toWorld({5, y}), area->toWorld({s.w - 5, y}), 6);
  }

  FrameScene* scene = nullptr;
};

TEST_F(Scratch, OpensOnTheDearestCardThatThePlayerCanPay) {
  // Gems and the page expected for them, close to the limits: 4999 stays on page 0 and 5000 opens
  // page 1, 49999 gives page 2 and 50000 page 3. A player with nothing still gets page 0.
  for (const auto& [gems, page] : {std::pair{0, 0}, {4999, 0}, {5000, 1}, {49999, 2}, {50000, 3}, {100000, 4}}) {
    player().setGem(gems);
    PopupLayer* popup = open(false);
    ASSERT_TRUE(popup);
    EXPECT_EQ(pages(popup)->current(), page) << gems;
    EXPECT_EQ(popup->children()[0]->child("navLeftBtn")->visible(), page > 0) << gems;
    EXPECT_EQ(popup->children()[0]->child("navRightBtn")->visible(), page < 4) << gems;
  }
}

TEST_F(Scratch, ATouchBesideTheCardBuysNothing) {
  // Without gems, a touch that reaches a card brings up a message box, so counting boxes tells
  // which touches were taken. The second tap shows that the first found none because of its place.
  player().setGem(0);
  PopupLayer* popup = open(false);
  engine::Node* area = part(popup, "gameScratchLayer");
  h.tap(area->toWorld({area->size().w + 150, 50}));  // the next card's cover lies there, cut off
  EXPECT_EQ(boxes(scene), 0);
  h.tap(area->toWorld({50, 50}));
  EXPECT_EQ(boxes(scene), 1) << "here is a card, too dear for this player";
}

TEST_F(Scratch, TheAnswerToAGivenUpCardOpensNoOther) {
  // Holds back the server's reply until the second card has been tapped. It and sold are declared
  // before server, so they outlive the handler that refers to them, and the limit of 5000 rounds
  // lets the handler end even when an assertion leaves the test early.
  std::atomic<bool> late = true;
  int sold = 0;
  const WebPeer server([&](const WebPeer::Request& r) {
    if (r.line.find("luckyball2") == r.line.npos) return webReply("{}");
    for (int ms = 0; late && ms < 5000; ++ms) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return webReply(engine::strf(R"({"retcode":1,"pay":%d,"coin":"5","gem":2000})", ++sold * 61'000));
  });
  player().setUserId("77");
  player().setGem(4000);
  PopupLayer* popup = open(false);
  engine::Node* area = part(popup, "gameScratchLayer");
  const auto shows = [&](const char* pay) {
    int cells = 0;
    for (int i = 1; i <= 9; ++i) cells += cellText(popup, i) == pay;
    return cells == 1;
  };
  h.tap(area->toWorld({50, 50}));
  // Gives up the first purchase as a timeout would, while its reply is still held. The message box
  // that follows is closed before the card is tapped again.
  engine::raise("ProgressingTimeoutEvent");
  h.frames(30);
  engine::Node* ok = nullptr;
  for (const auto& n : scene->children()) {
    if (dynamic_cast<MessageLayer*>(n.get())) ok = n->children()[0]->find("Ok_Layer/btnOk");
  }
  ASSERT_TRUE(ok);
  h.tap(ok);
  h.frames(30);
  ASSERT_EQ(boxes(scene), 0);
  h.tap(area->toWorld({50, 50}));
  late = false;
  // Stops at whichever pay shows first, so a wrong one is caught at once. The replies carry 61,000
  // and then 122,000; the smaller amount here would mean that the purchase given up had filled the
  // new card.
  h.until([&] { return shows("$61,000") || shows("$122,000"); }, 600);
  EXPECT_TRUE(shows("$122,000"));
}

TEST_F(Scratch, AGiftShowsItsPayInOneCellAndClosesWhenCollected) {
  for (const uint64_t pay : {18'000'000, 123'457, 1}) {
    const uint64_t before = player().getCoin();
    ScratchLayer* popup = open(true, pay == 1 ? "lobby_hd" : "lobby");
    ASSERT_TRUE(popup);
    popup->setBonusResutlCoinAndPay(pay, before + pay);
    const std::vector<uint64_t> decoys = card(popup)->getCoinList();
    // Integer division: 18,000,000 gives 7,200,000 and 123,457 gives 49,382, each expected once
    // among the decoys, while 1 gives 0, which five decoys share.
    EXPECT_EQ(std::count(decoys.begin(), decoys.end(), pay * 4 / 10), pay == 1 ? 5 : 1) << pay;
    h.tap(popup->children()[0]->child("closeBtn"));
    h.frames(5);
    ASSERT_TRUE(popup->parent()) << "closed before it was played";

    rub(part(popup, "numScratchLayer"));
    rub(part(popup, "gameScratchLayer"));
    const std::string won = "$" + getCurrencyString(pay);
    int cells = 0;
    for (int i = 1; i <= 9; ++i) cells += cellText(popup, i) == won;
    EXPECT_EQ(cells, 1) << won;
    h.frames(170);
    // Keeps the popup alive after it leaves the scene, so that its parent can still be asked for.
    engine::RefPtr<PopupLayer> open = popup;
    h.tap(part(popup, "winLayer/collectBtn"));
    h.frames(90);
    EXPECT_FALSE(open->parent());
    EXPECT_EQ(player().getCoin(), before + pay);
  }
}

}  // namespace
