#include "bonus/catch_up.h"

#include "engine/core/event.h"
#include "model/game_user.h"
#include "model/lucky_vault_data.h"
#include "model/place.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace {

constexpr float kPause = 2;  // seconds between two attempts
constexpr char kVaultsAnswer[] = "WEB_RES_LUCKYVAULT_STATE";

struct Question {
  const char* answer;  // the event
  bool (*send)();
  bool (*read)(const jsonw::Document& answer);  // false: of no use
};

// The scene frame reads the profile. A claim that neither starts nor opens a vault only tells how they stand.
constexpr Question kBalance{WebRequest::kUserInfoAnswer, WebRequest::requestUserInfo,
                            [](const jsonw::Document&) { return true; }};
constexpr Question kVaults{
    kVaultsAnswer, [] { return WebRequest::requestLuckyVAultClaim(0, 0, kVaultsAnswer); },
    [](const jsonw::Document& answer) { return LuckyVaultData::getInstance()->setLuckyVaultData(answer, false); }};

// A node of the scene waits, for the popup that has failed may close.
void ask(const Question& question) {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene || !question.send()) return;
  engine::Node* waiting = engine::Node::create();
  scene->add(waiting);
  waiting->on(question.answer, [waiting, &question](engine::Event& e) {
    const auto* answer = e.data<jsonw::Document>();
    const bool answered = !GameWeb::isHttpError(answer) && question.read(*answer);
    if (answered || GameUser::getInstance()->getPlace() != Place::Lobby) return waiting->removeFromParent();
    waiting->timers().once("again", kPause, [&question](float) { question.send(); });
  });
}

}  // namespace

void catchUpOnBalance() {
  ask(kBalance);
}

void catchUpOnVaults() {
  ask(kVaults);
  ask(kBalance);
}
