// Plays the one movement of a movie file.
#include "engine/anim/movie.h"

#include <algorithm>
#include <cmath>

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
};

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
  return true;
}

Size Movie::stage() const {
  return size();
}

void Movie::play() {
  state_->at = 0;
  state_->playing = true;
  startUpdate();
}

void Movie::stop() {
  state_->at = 0;
  state_->playing = false;
  stopUpdate();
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
  s.at = std::fmod(s.at + dt * static_cast<float>(s.fps), static_cast<float>(s.frames));
}

void Movie::draw(Renderer& r, const Affine& world, float alpha) {
  State& s = *state_;
  s.actor.draw(r, size(), {s.picture.get(), s.picture ? "" : s.name, color()}, poseAt(s.moves, s.at), world, alpha);
}

}  // namespace engine
