#include "ui/brief_note.h"

#include "engine/anim/action.h"
#include "engine/scenefile/scenefile.h"
#include "model/game_user.h"
#include "model/place.h"
#include "ui/fit_text.h"
#include "ui/in_front.h"
#include "ui/parent_scene.h"
#include "ui/popup_layer.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {

// In the lobby where no names and numbers stand: between the machines and the shelf, or below a popup. The next popup
// would have it across its buttons.
void placeNote(engine::Node* note, const std::string& text) {
  constexpr float kRoom = 58, kPx = 36, kLineRoom = 32, kLinePx = 24, kBelowPopup = -340;
  const bool lobby = GameUser::getInstance()->getPlace() == Place::Lobby;
  engine::Node *box = note->child("box"), *line = note->child("line");
  box->setVisible(!lobby);
  line->setVisible(lobby);
  const engine::Weak<PopupLayer> under = frontPopup();
  if (under) line->setY(kBelowPopup);
  line->timers().every("covered", 0, [line, under](float) {
    if (PopupLayer* now = frontPopup(); now && now != under.get() && !now->getInitComplete()) line->setVisible(false);
  });
  fitText((lobby ? line : box)->child<engine::Text>("text"), text, lobby ? kLineRoom : kRoom, lobby ? kLinePx : kPx);
}

}  // namespace

void showBriefly(const std::string& text) {
  constexpr int kInFront = 15000;  // above popups
  constexpr float kClosed = 0.05f, kFade = 0.2f, kRest = 1.4f, kRise = 24;
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  engine::Node* note = scene ? engine::loadScene("popup/message/BriefNote.csb") : nullptr;
  if (!note) return;
  const engine::Vec2 middle{scene->size().w / 2, scene->size().h / 2};
  note->setPosition({middle.x, middle.y - kRise});
  note->setOpacity(0);
  note->setOnExit([note] { note->setVisible(false); });  // the scene may come back
  scene->add(note, kInFront);
  note->run(act::seq({act::delay(kClosed),  // the popup that has done it may close
                      act::call([note, text] { placeNote(note, text); }),
                      act::together({act::fadeIn(kFade), act::moveTo(kFade, middle)}), act::delay(kRest),
                      act::fadeOut(kFade), act::remove()}));
}
