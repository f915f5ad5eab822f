// Counting, and the pool of objects that live to the end of the frame.
#include "engine/core/ref.h"

#include <vector>

namespace engine {
namespace {

std::vector<Ref*>& pool() {
  static auto& p = *new std::vector<Ref*>;  // outlives every other static object
  return p;
}

constexpr int kDying = 1 << 30;  // destructors may hold and drop the object once more

}  // namespace

Ref::~Ref() {
  if (life_) life_->alive = false;
}

void Ref::retain() {
  count_.fetch_add(1, std::memory_order_relaxed);
}

void Ref::release() {
  if (count_.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
  count_.store(kDying, std::memory_order_relaxed);
  if (life_) life_->alive = false;
  delete this;
}

void Ref::autorelease() {
  pool().push_back(this);
}

bool Ref::drainPool() {
  if (pool().empty()) return false;
  // What destructors put into the pool waits for the next frame.
  static std::vector<Ref*> now;
  now.swap(pool());
  for (Ref* r : now) r->release();
  now.clear();
  return true;
}

const std::shared_ptr<Ref::Life>& Ref::life() const {
  if (!life_) life_ = std::make_shared<Life>();
  return life_;
}

}  // namespace engine
