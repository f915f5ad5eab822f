#include "slot/core/room/unseen_win.h"

#include <optional>
#include <sstream>

#include "base/numbers.h"
#include "engine/io/store.h"
#include "model/game_user.h"
#include "model/lobby_model.h"
#include "ui/popup_layer.h"
#include "ui/popups.h"

namespace {

constexpr char kKept[] = "unseen_win";  // player, machine, coins

struct Win {
  int kind = 0;
  uint64_t coins = 0;
};

std::optional<Win> kept() {  // of this player
  std::istringstream text(engine::store().getText(kKept));
  uint64_t player = 0;
  Win win;
  if (!(text >> player >> win.kind >> win.coins) || player != GameUser::getInstance()->getUserIdULong()) return {};
  return win;
}

class AwayLayer : public PopupLayer {
 public:
  using PopupLayer::init;
  bool init(const std::string& text) {
    engine::Node* message = nullptr;
    if (!PopupLayer::init() ||
        !build("popup/message/AwayLayer.csb", {{"btnOk", [this] { closeWith(1); }}, {"message", message}}))
      return false;
    engine::setText(message, text);
    return true;
  }
  void showPopup(engine::Node* parent, float unused = 0) override {
    PopupLayer::showPopup(parent, unused);
    setScale(0);
    setVisible(true);  // at once: the room below it is ready to spin
  }
};

}  // namespace

void keepUnseenWin(const LobbyItem& machine, uint64_t coins) {
  std::ostringstream kept;
  kept << GameUser::getInstance()->getUserIdULong() << ' ' << machine.getKind() << ' ' << coins;
  engine::store().setText(kKept, kept.str());
}

void addUnseenWin(const LobbyItem& machine, uint64_t coins) {
  const std::optional<Win> before = kept();
  keepUnseenWin(machine, coins + (before && before->kind == machine.getKind() ? before->coins : 0));
}

void forgetUnseenWin() {
  if (!engine::store().getText(kKept).empty()) engine::store().setText(kKept, "");
}

void tellUnseenWin(uint64_t paid) {
  std::optional<Win> win = kept();
  if (!win) return;
  forgetUnseenWin();
  win->coins += paid;
  const LobbyItem* machine = LobbyModel::getInstance()->getItem(win->kind);
  if (win->coins == 0 || !machine) return;
  presentPopup(engine::make<AwayLayer>("Your last spin on " + machine->getName() + "\nwon " +
                                       getCurrencyString(win->coins) + " coins.\nThey're in your balance."));
}
