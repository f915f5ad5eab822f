#include "minigames/bingo/bingo_effects.h"

#include "base/lwf_wrapper.h"
#include "base/sound_manager.h"
#include "engine/scenefile/scenefile.h"

namespace act = engine::act;

namespace bingo {

int playEffectSound(const std::string& name, bool loop) {
  return SoundManager::getInstance()->playEffectSound("event/bingo/sounds/" + name + ".mp3", loop, 1);
}

void playMovie(engine::Node* on, const std::string& name, float seconds, engine::Vec2 at) {
  LWFWrapper* movie = LWFWrapper::create("event/bingo/bingoAni/lwf/" + name + ".lwf");
  movie->setPosition(at);
  on->add(movie);
  movie->playMovice();
  if (seconds > 0) movie->run(act::seq({act::delay(seconds), act::remove()}));
}

engine::Node* playScene(engine::Node* on, const std::string& name, engine::Vec2 at,
                        std::function<void(engine::Node*)> ended) {
  const std::string file = "event/bingo/" + name + ".csb";
  engine::Node* node = engine::loadScene(file);
  engine::Timeline* timeline = node ? engine::Timeline::create(file) : nullptr;
  if (!timeline) {
    on->run(act::call([ended] { ended(nullptr); }));
    return nullptr;
  }
  node->setPosition(at);
  on->add(node);
  node->run(timeline);
  timeline->onLast([ended, node] { ended(node); });
  timeline->play(false);
  return node;
}

}  // namespace bingo
