// Reads particle files, and lets each particle be born, move and fade.
#include <algorithm>
#include <cmath>

#include "engine/anim/tracks.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/gfx/draw.h"
#include "engine/gfx/pixels.h"
#include "engine/io/files.h"

namespace engine {
namespace {

float radians(float degrees) {
  return degrees * static_cast<float>(M_PI) / 180;
}

// A disc of light that fades towards its rim.
Texture* softDot() {
  // Made at the first call and kept for good, so all systems without a picture share one texture.
  static RefPtr<Texture>* dot = nullptr;
  if (dot) return dot->get();
  constexpr int side = 32;
  Pixels p = emptyPixels(side, side);
  for (int y = 0; p && y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      const float from = std::hypot(static_cast<float>(x) - 15.5f, static_cast<float>(y) - 15.5f) / 15.5f;
      const float light = std::max(0.0f, 1 - from);
      // The curve is flat at centre and rim, so no edge shows: light 0.5 gives alpha 128, and the
      // corners beyond the rim give 0. The colour is plain white, so that the particle's tint
      // alone decides it.
      rowOf(p.get(), y)[x] = static_cast<uint32_t>(std::lround(255 * light * light * (3 - 2 * light))) << 24 | 0xffffff;
    }
  }
  dot = new RefPtr<Texture>(Texture::fromSurface("soft dot", p.release()));
  return dot->get();
}

const rapidjson::Value* member(const rapidjson::Document& d, const char* key) {
  const auto found = d.FindMember(key);
  return found == d.MemberEnd() ? nullptr : &found->value;
}

// A missing key or a value of another kind leaves the target as it was, so defaults are set before
// the call.
void read(const rapidjson::Document& d, const char* key, float& to) {
  if (const auto* v = member(d, key); v && v->IsNumber()) to = v->GetFloat();
}

// A bare number is a mean without spread: 2 gives 2 and 0. Whatever is neither a number nor a pair
// of numbers returns false and leaves both targets alone.
bool readPair(const rapidjson::Document& d, const char* key, float& a, float& b) {
  const auto* v = member(d, key);
  if (v && v->IsNumber()) {
    a = v->GetFloat();
    b = 0;
    return true;
  }
  if (!v || !v->IsArray() || v->Size() != 2 || !(*v)[0].IsNumber() || !(*v)[1].IsNumber()) return false;
  a = (*v)[0].GetFloat();
  b = (*v)[1].GetFloat();
  return true;
}

bool readColor(const rapidjson::Value* v, Color& c) {
  return v && v->IsString() && parseColor({v->GetString(), v->GetStringLength()}, c);
}

}  // namespace

// Spreads evenly around the mean: 2 with spread 0.5 gives values from 1.5 to 2.5.
float ParticleSystem::Spread::draw() const {
  return spread == 0 ? mean : mean + spread * (rng().unit() * 2 - 1);
}

ParticleSystem* ParticleSystem::create(std::string_view file) {
  return make<ParticleSystem>(file);
}

bool ParticleSystem::init(std::string_view file) {
  const rapidjson::Document d = files().dict(file);
  if (!files().exists(file) || !d.IsObject() || !Node::init()) {
    logf("Particles \"%.*s\" are missing", static_cast<int>(file.size()), file.data());
    return false;
  }
  float count = 50;
  read(d, "count", count);
  count_ = static_cast<int>(std::clamp(count, 1.0f, 5000.0f));
  readPair(d, "life", life_.mean, life_.spread);
  readPair(d, "speed", speed_.mean, speed_.spread);
  readPair(d, "angle", angle_.mean, angle_.spread);
  readPair(d, "size", particleSize_.mean, particleSize_.spread);
  // A negative mean marks a missing end size; emit() then lets the particle keep the size it was
  // born with.
  if (!readPair(d, "endSize", endSize_.mean, endSize_.spread)) endSize_.mean = -1;
  readPair(d, "spin", spin_.mean, spin_.spread);
  readPair(d, "gravity", gravity_.x, gravity_.y);
  readPair(d, "area", area_.x, area_.y);
  // Enough to fill the count within one mean life: 50 particles that live 2 seconds make 25 a
  // second. It needs the life read above, and a "rate" in the file replaces it.
  rate_ = static_cast<float>(count_) / std::max(life_.mean, 0.01f);
  read(d, "rate", rate_);
  read(d, "time", emitFor_);
  const auto* color = member(d, "color");
  // An empty list is passed over, because emit() divides by the number of colours and front()
  // needs one.
  if (color && color->IsArray() && !color->Empty()) {
    colors_.resize(color->Size());
    for (unsigned i = 0; i < color->Size(); ++i) readColor(&(*color)[i], colors_[i]);
  } else {
    readColor(color, colors_.front());
  }
  // Without an end colour particles fade out in their first colour, so the colours must be read
  // before this.
  if (!readColor(member(d, "endColor"), endColor_)) {
    endColor_ = colors_.front();
    endColor_.a = 0;
  }
  if (const auto* v = member(d, "add")) bright_ = v->IsBool() ? v->GetBool() : v->IsNumber() && v->GetFloat() != 0;
  if (const auto* v = member(d, "picture"); v && v->IsString()) picture_ = pictureFrame(v->GetString());
  if (!picture_) picture_ = SpriteFrame::create(softDot());
  startUpdate();
  return picture_.get() != nullptr;
}

void ParticleSystem::setTexture(Texture* t) {
  if (t) picture_ = SpriteFrame::create(t);
}

// Colours go on in turn from where they were, as born_ is not reset.
void ParticleSystem::restart() {
  all_.clear();
  emitting_ = true;
  elapsed_ = owed_ = 0;
}

// Particles already born live out their time; with autoRemove_ set, update() takes the node away
// after the last of them.
void ParticleSystem::stop() {
  emitting_ = false;
}

void ParticleSystem::emit() {
  Particle p;
  const float direction = radians(angle_.draw()), speed = speed_.draw();
  // The area is centred on the node: a width of 100 gives x from -50 to 50.
  p.at = {area_.x * (rng().unit() - 0.5f), area_.y * (rng().unit() - 0.5f)};
  p.speed = {std::cos(direction) * speed, std::sin(direction) * speed};
  p.life = std::max(life_.draw(), 0.01f);
  p.size = std::max(particleSize_.draw(), 0.0f);
  p.endSize = endSize_.mean < 0 ? p.size : std::max(endSize_.draw(), 0.0f);
  p.spin = spin_.draw();
  // Without spin the angle is not set here, so upright particles stay upright and draw() can skip
  // the turning.
  if (spin_.mean != 0 || spin_.spread != 0) p.angle = rng().unit() * 360;
  p.color = colors_[static_cast<size_t>(born_++) % colors_.size()];
  all_.push_back(p);
}

// Old particles move and die before new ones are born, so a newborn is first drawn at age 0 and
// the dead make room within the same step.
void ParticleSystem::update(float dt) {
  for (Particle& p : all_) {
    p.age += dt;
    p.speed = p.speed + gravity_ * dt;
    p.at = p.at + p.speed * dt;
    p.angle += p.spin * dt;
  }
  std::erase_if(all_, [](const Particle& p) { return p.age >= p.life; });
  // owed_ carries the fraction to the next step: 25 a second over 0.1 seconds owes 2.5, so two are
  // due now and 0.5 waits.
  if (emitting_) {
    // Those that find no room are not made up for later.
    for (owed_ += rate_ * dt; owed_ >= 1; --owed_) {
      if (alive() < count_) emit();
    }
    elapsed_ += dt;
    // The small allowance absorbs rounding, as ten steps of 0.1 may add up to slightly less than
    // 1. A negative time emits until stop().
    if (emitFor_ >= 0 && elapsed_ >= emitFor_ - 1e-4f) emitting_ = false;
  } else if (autoRemove_ && all_.empty()) {
    removeFromParent();
  }
}

void ParticleSystem::draw(Renderer& r, const Affine& world, float alpha) {
  const Texture& t = *picture_->texture();
  const Rect part = picture_->pixels();
  for (const Particle& p : all_) {
    const float life = p.age / p.life, size = std::lerp(p.size, p.endSize, life);
    const auto mix = [life](uint8_t a, uint8_t b) { return static_cast<uint8_t>(std::lround(std::lerp(a, b, life))); };
    // With several colours each particle keeps its own, and only its alpha moves towards the end
    // colour.
    const Color end = colors_.size() > 1 ? Color{p.color.r, p.color.g, p.color.b, endColor_.a} : endColor_;
    const Color c{mix(p.color.r, end.r), mix(p.color.g, end.g), mix(p.color.b, end.b),
                  static_cast<uint8_t>(static_cast<float>(mix(p.color.a, end.a)) * std::min(alpha, 1.0f))};
    // The size is the width; the height follows from the proportions of the picture.
    const float w = size, h = size * part.h / part.w;
    Affine place = world * Affine{1, 0, 0, 1, p.at.x, p.at.y};
    if (p.angle != 0) {
      const float s = std::sin(radians(p.angle)), k = std::cos(radians(p.angle));
      // Turns clockwise where y points up: at 90 degrees the point (1, 0) goes to (0, -1). The
      // flight direction in emit() counts the other way round.
      place = place * Affine{k, -s, s, k, 0, 0};
    }
    r.quad(t, part, {-w / 2, -h / 2, w, h}, place, c, bright_ ? Blend::Add : Blend::Alpha);
  }
}

}  // namespace engine
