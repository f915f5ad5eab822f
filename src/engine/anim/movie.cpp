// Plays the one movement of a movie file.
#include "engine/anim/movie.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/part_scene.h"
#include "engine/core/log.h"
#include "engine/gfx/stand_in.h"
#include "engine/io/files.h"

namespace engine {

struct Movie::State {
  std::string name;
  RefPtr<SpriteFrame> picture;
  Track moves;
  int frames = 60, fps = 30;
  float at = 0;  // frames
  bool playing = false;
  Actor actor;
  PartScene parts;
  PartMoves start, loop;
  float stepsPerFrame = 1;  // the parts' tracks count sixtieths of a second at the file's own frame rate

  void readParts(const rapidjson::Value& anims, std::string_view file);
};

void Movie::State::readParts(const rapidjson::Value& anims, std::string_view file) {
  const std::string folder(file.substr(0, file.rfind('/') + 1));
  for (const auto& [key, moves] : {std::pair{"start", &start}, {"loop", &loop}}) {
    if (!anims.IsObject() || !anims.HasMember(key) || !anims[key].IsObject()) continue;
    const rapidjson::Value& v = anims[key];
    moves->read(v, v.HasMember("s") && v["s"].IsNumber() ? v["s"].GetFloat() : 1, folder,
                [this](const std::string& what) { logf("movie %s: %s", name.c_str(), what.c_str()); });
  }
  stepsPerFrame = 1 / kStep / static_cast<float>(fps);
  frames = std::max(1, static_cast<int>(std::lround((start.frames > 0 ? start : loop).frames / stepsPerFrame)));
}

Movie::Movie() : state_(std::make_unique<State>()) {}
Movie::~Movie() = default;

Movie* Movie::create(std::string_view file) {
  return make<Movie>(file);
}

bool Movie::init(std::string_view file) {
  rapidjson::Document json;
  const auto text = files().read(file);
  if (!Node::init() || !text || !parseRelaxed(json, *text, file) || !json.IsObject()) {
    logf("movie %.*s is missing or bad", static_cast<int>(file.size()), file.data());
    return false;
  }
  State& s = *state_;
  s.name = file.substr(file.rfind('/') + 1);
  Size size{400, 300};
  for (const auto& m : json.GetObject()) {
    const std::string key = m.name.GetString();
    const auto& v = m.value;
    if (key == "frames" && v.IsInt()) s.frames = std::max(v.GetInt(), 1);
    if (key == "fps" && v.IsInt()) s.fps = std::max(v.GetInt(), 1);
    if (key == "pic" && v.IsString()) s.picture = pictureFrame(v.GetString());
    if (key == "size" && v.IsArray() && v.Size() == 2 && v[0].IsNumber() && v[1].IsNumber()) {
      size = {v[0].GetFloat(), v[1].GetFloat()};
    }
  }
  if (json.HasMember("fx") && json["fx"].IsString()) {
    addEffects(s.moves, json["fx"].GetString(), s.frames,
               [&s](const std::string& what) { logf("movie %s: %s", s.name.c_str(), what.c_str()); });
  }
  setAnchor({0, 1});  // the stage hangs from its place, to the right and downward
  setSize(size);
  if (!json.HasMember("scene") || !json["scene"].IsString()) return true;
  if (json.HasMember("anims")) s.readParts(json["anims"], file);
  s.parts.build(SceneFile::load(json["scene"].GetString()), *this);
  pose();
  return true;
}

Size Movie::stage() const {
  return size();
}

void Movie::play() {
  state_->at = 0;
  state_->playing = true;
  startUpdate();
  pose();
}

void Movie::stop() {
  state_->at = 0;
  halt();
  pose();
}

void Movie::halt() {
  state_->playing = false;
  stopUpdate();
}

Node* Movie::part(std::string_view path) const {
  return state_->parts.part(path);
}

void Movie::setFrameRate(int fps) {
  if (fps > 0) state_->fps = fps;
}

float Movie::seconds() const {
  return static_cast<float>(state_->frames) / static_cast<float>(state_->fps);
}

void Movie::enter() {
  if (state_->playing) startUpdate();  // leaving the tree has ended it
  Node::enter();
}

void Movie::update(float dt) {
  State& s = *state_;
  s.at += dt * static_cast<float>(s.fps);
  if (s.parts.empty()) s.at = std::fmod(s.at, static_cast<float>(s.frames));
  pose();
}

void Movie::pose() {
  State& s = *state_;
  const float steps = s.at * s.stepsPerFrame;
  if (steps < s.start.frames || s.loop.frames <= 0)
    s.parts.pose(&s.start, std::min(steps, s.start.frames), false);
  else
    s.parts.pose(&s.loop, std::fmod(steps - s.start.frames, s.loop.frames), true);
}

void Movie::draw(Renderer& r, const Affine& world, float alpha) {
  State& s = *state_;
  if (!s.parts.empty()) return;
  s.actor.draw(r, size(), {s.picture.get(), s.picture ? "" : s.name, color()}, poseAt(s.moves, s.at), world, alpha);
}

}  // namespace engine
