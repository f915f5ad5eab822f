/*
 * Runs a choice among three boxes whose amounts are known beforehand. setJsonData reads the
 * amounts and builds the scene, and the first touch sets pickedIndex_ and swaps the closed boxes
 * for opening movies. After a delay callbackOpenBoxEnd deals out the amounts, so that the picked
 * box shows the player's present. The buttons close the popup with result 0 for collecting or 1
 * for an ad.
 */
#include "bonus/welcome_pick_game.h"

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "engine/anim/movie.h"
#include "engine/app/dissolve.h"
#include "engine/core/log.h"
#include "engine/io/files.h"
#include "model/ads_zones.h"
#include "ui/timeline_loop.h"

namespace act = engine::act;

namespace {

constexpr int kBoxes = 3, kLuckyDay = 2, kSpecialDay = 4;
constexpr float kMovieScale = 1.4f, kChestOpening = 1.3f;
constexpr engine::Vec2 kMoviePlace{-1.575f, 1.025f};  // in sizes of the box, from its middle
constexpr char kSheet[] = "effect/welcomeBox/welcomeBox.plist", kPicture[] = "effect/welcomeBox/welcomeBox.png";

struct BoxLook {  // by BoxType
  const char *button, *opened, *other;
};
// The rows must keep the order of BoxType, whose value is the index. The %d takes the box number,
// from 1 to 3.
constexpr BoxLook kLooks[] = {
    {"btnLuckyBox_%d", "effect/welcomeBox/boxBig/boxBig.lwf", "effect/welcomeBox/boxSmall/boxSmall.lwf"},
    {"btnSpecialBox_%d", "effect/welcomeBox/boxBig02/boxBig02.lwf", "effect/welcomeBox/boxSmall02/boxSmall02.lwf"},
};
const BoxLook& lookOf(WelcomePickGameLayer::BoxType type) {
  return kLooks[static_cast<size_t>(type)];
}

}  // namespace

bool WelcomePickGameLayer::setJsonData(const jsonw::Document* answer) {
  if (!answer) return false;
  const int day = jsonw::GetInt(*answer, "new_days");
  const int64_t pay = jsonw::GetInt64(*answer, "pay");
  const jsonw::Value* box = jsonw::getArray(*answer, "box");
  // At least two other amounts are needed, one for each box not picked; callbackOpenBoxEnd takes
  // them from the queue without checking that it is not empty.
  if ((day != kLuckyDay && day != kSpecialDay) || pay < 1 || !box || box->Size() < kBoxes - 1) return false;
  payCoin_ = static_cast<uint64_t>(pay);
  // An unreadable amount is kept as 0, so the number of entries still matches the check above.
  for (const jsonw::Value& coins : box->GetArray()) otherBoxCoins_.push_back(jsonw::amount(coins).value_or(0));
  if (!build("popup/bonus/welcome/WelcomePickGameNode.csb", {{"btnCollect", collectButton_},
                                                             {"btnCollect", [this] { closeWith(0); }},
                                                             {"adsBtn", adsButton_},
                                                             {"adsBtn", [this] { closeWith(1); }}}))
    return false;
  engine::setText(adsButton_->child("Text"), "x" + AdsZones::getAdsMultiple("welcomebonus", 0, 0));
  for (int i = 1; i <= kBoxes; ++i) {
    if (!prepareBox(i, day == kSpecialDay)) return false;
  }
  showButtons(false);
  return true;
}

bool WelcomePickGameLayer::prepareBox(int index, bool special) {
  engine::Node *arrow = root()->child(engine::strf("aniArrow_%d", index)),
               *coins = root()->child(engine::strf("bmCoin_%d", index));
  if (!arrow || !coins) return false;
  loopTimeline(arrow, "popup/bonus/welcome/aniArrow.csb");
  // The scene holds both kinds of box at each place, and the day decides which one shows. On day 4
  // the special box is visible and the lucky one hidden; on day 2 it is the other way round.
  for (const BoxType type : {BoxType::Lucky, BoxType::Special}) {
    auto* box = root()->child<engine::Widget>(engine::strf(lookOf(type).button, index));
    if (!box) return false;
    box->setVisible(special == (type == BoxType::Special));
    box->onClick([this, type, index](engine::Widget*) { onTouchBox(type, index); });
  }
  engine::setText(coins, "$0");
  coins->setVisible(false);
  // Added in box order, which callbackOpenBoxEnd relies on to match labels with box numbers.
  coinLabels_.push_back(coins);
  return true;
}

void WelcomePickGameLayer::showButtons(bool on) {
  collectButton_->setVisible(on);
  adsButton_->setVisible(on);
}

void WelcomePickGameLayer::onTouchBox(BoxType type, int index) {
  // Only the first touch counts: the boxes stay touchable until openBox hides them, and a second
  // opening would use up amounts again.
  if (boxOpened_) return;
  boxOpened_ = true;
  engine::dissolve();  // the closed boxes fade while the open ones come
  if (type == BoxType::Special) showButtons(true);
  openBox(type, index);
}

void WelcomePickGameLayer::openBox(BoxType type, int index) {
  // Must be set before playOpening, which compares each box with it to choose the large or the
  // small movie.
  pickedIndex_ = index;
  if (!engine::files().exists(kSheet) || !engine::files().exists(kPicture)) return closePopup(false);
  engine::frames().addSheet(kSheet, kPicture);
  for (int i = 1; i <= kBoxes; ++i) {
    // A missing node or movie closes the popup before the delayed step is scheduled.
    if (!playOpening(type, i)) return closePopup(false);
  }
  // The amounts wait 1.3 seconds, while the chests open.
  run(act::seq({act::delay(kChestOpening), act::call([this] { callbackOpenBoxEnd(); })}));
}

bool WelcomePickGameLayer::playOpening(BoxType type, int index) {
  const BoxLook& look = lookOf(type);
  engine::Node *arrow = root()->child(engine::strf("aniArrow_%d", index)),
               *box = root()->child(engine::strf(look.button, index));
  engine::Movie* movie = engine::Movie::create(index == pickedIndex_ ? look.opened : look.other);
  if (!arrow || !box || !movie) return false;
  arrow->stopActions();
  arrow->setVisible(false);
  box->setVisible(false);
  movie->setFrameRate(30);
  movie->setScale(kMovieScale);
  // The offset grows with the box: one of 200 by 100 at the origin puts the movie at x -315 and y
  // 102.5.
  movie->setPosition(
      {box->position().x + box->size().w * kMoviePlace.x, box->position().y + box->size().h * kMoviePlace.y});
  root()->add(movie);
  movie->play();
  return true;
}

void WelcomePickGameLayer::callbackOpenBoxEnd() {
  int index = 0;
  // The picked box gets the player's present and the others take the remaining amounts in order.
  // With box 2 picked and 500 and 900 queued, box 1 shows 500 and box 3 shows 900.
  for (engine::Node* label : coinLabels_) {
    const bool picked = ++index == pickedIndex_;
    uint64_t coins = payCoin_;
    if (picked) {
      label->setY(label->position().y + 50);
    } else {
      coins = otherBoxCoins_.front();
      otherBoxCoins_.pop_front();
    }
    engine::setText(label, getCurrencyString(coins));
    label->setScale(0);
    label->setVisible(true);
    // Lifts the amount above the movies, which were added to the same root.
    label->setZ(999);
    // Grows from nothing; the picked amount ends at full size and the others at 0.7, so the win
    // stands out.
    label->run(act::scaleTo(0.3f, picked ? 1 : 0.7f));
  }
  showButtons(true);
}
