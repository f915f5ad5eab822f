#include "ui/popups.h"

#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "ui/parent_scene.h"
#include "ui/popup_layer.h"
#include "ui/scene_resource.h"

namespace {
auto& known() {
  static std::map<std::string, PopupEntry, std::less<>> all;
  return all;
}
}  // namespace

void registerPopups(const std::vector<PopupEntry>& table) {
  for (const PopupEntry& p : table) known()[p.name] = p;
}

PopupLayer* createPopup(std::string_view name, const PopupArgs& args) {
  const auto entry = known().find(name);
  PopupLayer* popup = entry == known().end() ? nullptr : entry->second.create(args);
  if (!popup) {
    engine::logf("popup \"%.*s\" %s", static_cast<int>(name.size()), name.data(),
                 entry == known().end() ? "is unknown" : "cannot be made");
  }
  return popup;
}

bool openPopup(std::string_view name, const PopupArgs& args, PopupClosed closed) {
  return presentPopup(createPopup(name, args), std::move(closed));
}

bool presentPopup(PopupLayer* popup, PopupClosed closed, engine::Node* on) {
  if (!on) on = SceneResource::getInstance()->getCurrentScene();
  if (popup) {
    if (closed) popup->setCallBackFunc2([closed](PopupLayer*, int result) { closed(result); });
    popup->showPopup(on);
    return true;
  }
  if (!on) on = engine::stage().running();
  if (closed) engine::run(on, engine::act::call([closed] { closed(0); }));
  return false;
}
