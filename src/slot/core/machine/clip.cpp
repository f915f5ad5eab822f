#include "slot/core/machine/clip.h"

#include "engine/gfx/draw.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/model/slot_model.h"

namespace {

std::string inMachine(const std::string& file) {
  const std::string& folder = SlotModel::getInstance()->getSearchPath();
  return file.starts_with('/') ? folder + file : folder + "/" + file;
}

bool playTimeline(engine::Node* on, const Clip& clip, const std::function<void()>& ended) {
  engine::Timeline* timeline = engine::Timeline::create(inMachine(clip.name));
  if (!timeline) return false;
  if (ended && !clip.loop) timeline->onLast(ended);
  on->run(timeline);
  if (clip.to < 0)
    timeline->playFrames(clip.from, timeline->frames(), clip.loop);
  else
    timeline->playFrames(clip.from, clip.to, clip.loop);
  return true;
}

void throwParticles(engine::Node* on, const Clip& clip) {
  engine::ParticleSystem* particles = engine::ParticleSystem::create(inMachine(clip.name));
  if (!particles) return;
  particles->setAutoRemove(true);
  on->add(particles);
}

}  // namespace

void playClip(engine::Node* on, const Clip& clip, std::function<void()> ended) {
  if (on && clip.kind != Clip::None) on->setVisible(true);
  if (on && clip.kind == Clip::Timeline && playTimeline(on, clip, ended)) return;
  if (on && clip.kind == Clip::Particles) throwParticles(on, clip);
  if (ended) ended();
}
