#include "ui/brief_note.h"

#include "engine/anim/action.h"
#include "engine/scenefile/scenefile.h"
#include "ui/fit_text.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

void showBriefly(const std::string& text) {
  constexpr int kInFront = 15000;  // above popups
  constexpr float kFade = 0.2f, kRest = 1.4f, kRise = 24, kRoom = 58, kPx = 36;
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  engine::Node* note = scene ? engine::loadScene("popup/message/BriefNote.csb") : nullptr;
  if (!note) return;
  const engine::Vec2 middle{scene->size().w / 2, scene->size().h / 2};
  fitText(note->child<engine::Text>("text"), text, kRoom, kPx);
  note->setPosition({middle.x, middle.y - kRise});
  note->setOpacity(0);
  scene->add(note, kInFront);
  note->run(act::seq({act::together({act::fadeIn(kFade), act::moveTo(kFade, middle)}), act::delay(kRest),
                      act::fadeOut(kFade), act::remove()}));
}
