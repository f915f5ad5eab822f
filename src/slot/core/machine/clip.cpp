#include "slot/core/machine/clip.h"

#include <set>
#include <utility>

#include "base/lwf_wrapper.h"
#include "base/spine_wrapper.h"
#include "engine/gfx/draw.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;

namespace {

constexpr char kPlaying[] = "clip";  // the node of a movie or skeleton

std::string inMachine(const std::string& file) {
  const std::string& folder = SlotModel::getInstance()->getSearchPath();
  return file.starts_with('/') ? folder + file : folder + "/" + file;
}

std::set<std::string>& sceneFiles() {
  static std::set<std::string> files;
  return files;
}

const std::string& sceneFile(const std::string& file) {
  return *sceneFiles().insert(inMachine(file)).first;
}

bool playTimeline(engine::Node* on, const Clip& clip, const std::function<void()>& ended) {
  engine::Timeline* timeline = engine::Timeline::create(sceneFile(clip.name));
  if (!timeline) return false;
  if (ended && !clip.loop) timeline->onLast(ended);
  timeline->setSpeed(clip.speed);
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

const LWFInfo* movieOf(const Clip& clip) {
  return clip.kind == Clip::Movie ? SlotModel::getInstance()->effects().getLWFInfo(clip.name, clip.first) : nullptr;
}

const SpineSkeleton* skeletonOf(const Clip& clip) {
  return clip.kind == Clip::Skeleton ? SlotModel::getInstance()->effects().getSpineEffect(clip.name, "default")
                                     : nullptr;
}

void removePlaying(engine::Node* holder) {
  if (engine::Node* playing = holder ? holder->child(kPlaying) : nullptr) playing->removeFromParent();
}

// The wait for its end runs on `on`: it ends also when another clip has taken this one's place.
void hold(engine::Node* on, const char* holderName, engine::Node* playing, float seconds, std::function<void()> ended) {
  engine::Node* holder = on->child(holderName) ? on->child(holderName) : on;
  removePlaying(holder);
  playing->setName(kPlaying);
  holder->setVisible(true);
  holder->add(playing);
  if (ended) on->run(act::seq({act::delay(seconds), act::call(std::move(ended))}));
}

bool playMovie(engine::Node* on, const Clip& clip, const std::function<void()>& ended) {
  const LWFInfo* info = movieOf(clip);
  LWFWrapper* movie = createLWF(info);
  if (!movie) return false;
  hold(on, "lwf", movie, info->delay > 0 ? info->delay : movie->seconds(), ended);
  movie->playMovie();
  if (info->delay > 0) movie->run(act::seq({act::delay(info->delay), act::remove()}));
  return true;
}

// Without an animation of the clip's own the model's entry names one.
bool playSkeleton(engine::Node* on, const Clip& clip, const std::function<void()>& ended) {
  const SpineSkeleton* entry = skeletonOf(clip);
  SpineWrapper* spine = createSpine(entry);
  if (!spine || !spine->getNode(0)) return false;
  const std::string first = !clip.first.empty() ? clip.first : !entry->animation.empty() ? entry->animation : "loop";
  hold(on, "spine", spine, spine->getNode(0)->seconds(first), ended);
  if (!clip.skin.empty()) spine->setSkin(clip.skin);
  spine->setAnimation(first, clip.loop || (clip.first.empty() && entry->loop));
  if (!clip.then.empty()) spine->addAnimation(clip.then, true);
  return true;
}

}  // namespace

LWFWrapper* createLWF(const LWFInfo* info) {
  return info ? LWFWrapper::create(info->files, info->clipping ? info->clips : LWFWrapper::Margins()) : nullptr;
}

SpineWrapper* createSpine(const SpineSkeleton* entry) {
  const std::string& machine = SlotModel::getInstance()->getSearchPath();
  if (entry) SpineLoader::getInstance()->loadSkeletonData(machine, *entry);  // once; it goes with the machine
  return SpineWrapper::create(machine, entry);
}

bool hasClip(const Clip& clip) {
  return movieOf(clip) || skeletonOf(clip);
}

void stopClip(engine::Node* on) {
  if (!on) return;
  on->stopActions();
  for (engine::Node* holder : {on, on->child("lwf"), on->child("spine")}) removePlaying(holder);
}

void playClip(engine::Node* on, const Clip& clip, std::function<void()> ended) {
  if (on && clip.kind != Clip::None) on->setVisible(true);
  if (on && clip.kind == Clip::Timeline && playTimeline(on, clip, ended)) return;
  if (on && (playMovie(on, clip, ended) || playSkeleton(on, clip, ended))) return;
  if (on && clip.kind == Clip::Particles) throwParticles(on, clip);
  if (ended) ended();
}

engine::Node* loadMachineScene(const std::string& file) {
  return engine::loadScene(sceneFile(file));
}

void dropMachineScenes() {
  for (const std::string& file : std::exchange(sceneFiles(), {})) engine::dropSceneFile(file);
}
