#include "minigames/scratch_layer.h"

#include "minigames/lotto_layer.h"
#include "model/game_user.h"
#include "model/prizes.h"
#include "model/stat_manager.h"

namespace {

constexpr uint64_t kBonusMaxWin = 18'000'000;
constexpr char kBonusCard[] = "bonusScratch";

const std::vector<Prizes::Card>& cards() {
  return Prizes::all().scratch;
}

// The dearest card that the player can pay; -1: none.
int affordablePage() {
  int page = static_cast<int>(cards().size()) - 1;
  while (page >= 0 && cards()[page].gem > GameUser::getInstance()->getGem()) --page;
  return page;
}

}  // namespace

bool ScratchLayer::init(bool bonus) {
  isBonus_ = bonus;
  if (!PopupLayer::init() || !build("popup/bonus/scratch/ScratchLayer.csb",
                                    {{"closeBtn", closeBtn_},
                                     {"closeBtn", [this] { closePopup(false); }},
                                     {"navLeftBtn", navLeftBtn_},
                                     {"navLeftBtn", [this] { lottoView_->scrollTo(lottoView_->current() - 1); }},
                                     {"navRightBtn", navRightBtn_},
                                     {"navRightBtn", [this] { lottoView_->scrollTo(lottoView_->current() + 1); }},
                                     {"lottoView", lottoView_}}))
    return false;
  fitTallScreen();
  setCloseButton(closeBtn_);
  navLeftBtn_->setVisible(false);
  navRightBtn_->setVisible(!bonus);
  if (bonus) return addCard(0, kBonusMaxWin, kBonusCard);
  int number = 0;
  for (const Prizes::Card& card : cards()) {
    if (!addCard(card.gem, card.pay.back(), "lotto" + std::to_string(number++))) return false;
  }
  lottoView_->onTurned([this](engine::PageView*) { callbackCouponPageView(); });
  lottoView_->jumpTo(affordablePage());
  return true;
}

bool ScratchLayer::addCard(int gem, uint64_t maxWin, const std::string& name) {
  LottoLayer* card = LottoLayer::create(this, gem, maxWin, isBonus_);
  if (!card) return false;
  card->setName(name);
  card->setPosition({lottoView_->size().w / 2, lottoView_->size().h / 2});
  engine::Layout* page = engine::Layout::create();
  page->add(card);
  lottoView_->addPage(page);
  return true;
}

int ScratchLayer::getLottoPageGem(int page) {
  return page >= 0 && page < std::ssize(cards()) ? cards()[page].gem : 0;
}

void ScratchLayer::callbackCouponPageView() {
  navLeftBtn_->setVisible(lottoView_->current() > 0);
  navRightBtn_->setVisible(lottoView_->current() < lottoView_->pageCount() - 1);
}

void ScratchLayer::setCloseButtonEnabled(bool on) {
  for (engine::Button* b : {closeBtn_, navLeftBtn_, navRightBtn_}) {
    b->setEnabled(on);
    b->setBright(on);
  }
  lottoView_->setTouchable(on);
  if (isBonus_ && on) closePopup(false);
}

void ScratchLayer::turnTo(const LottoLayer* card) {
  for (int i = 0; i < lottoView_->pageCount(); ++i) {
    if (lottoView_->page(i) == card->parent() && lottoView_->current() != i) lottoView_->scrollTo(i);
  }
}

// Not at once: a second tap on COLLECT would buy the card that comes.
void ScratchLayer::setMoveLottoPage() {
  timers().once("move", 0.6f, [this](float) {
    if (getLottoPageGem(lottoView_->current()) > GameUser::getInstance()->getGem())
      lottoView_->scrollTo(affordablePage());
  });
}

bool ScratchLayer::shows(engine::Vec2 world) const {
  const engine::Size view = lottoView_->size();
  return engine::Rect{0, 0, view.w, view.h}.contains(lottoView_->toLocal(world));
}

void ScratchLayer::setBonusResutlCoinAndPay(uint64_t pay, uint64_t /*balance*/) {
  if (!isBonus_) return;
  StatManager::logForStat(StatManager::GiftPaid, "ScratchLayer::setBonusResutlCoinAndPay Bonus Scratch pay = %lld",
                          static_cast<long long>(pay));
  if (auto* card = lottoView_->page(0)->child<LottoLayer>(kBonusCard)) card->setBonusResutlCoinAndPay(pay);
}
