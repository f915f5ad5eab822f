#pragma once

// Counted objects. `RefPtr` owns, `Weak` watches; nobody calls retain or release by hand.
#include <atomic>
#include <memory>
#include <new>
#include <utility>

namespace engine {

class Ref {
 public:
  Ref(const Ref&) = delete;
  Ref& operator=(const Ref&) = delete;
  void retain();       // any thread
  void release();      // any thread
  void autorelease();  // main thread: one reference less when this frame ends
  int refCount() const { return count_.load(std::memory_order_relaxed); }
  static bool drainPool();  // for the loop: the sixth step of the frame; false when nothing waited

 protected:
  Ref() = default;  // starts with one reference
  virtual ~Ref();

 private:
  template <class T>
  friend class Weak;
  struct Life {  // outlives the object as long as somebody watches it
    std::atomic<bool> alive{true};
  };
  const std::shared_ptr<Life>& life() const;  // made at the first question; main thread

  std::atomic<int> count_{1};
  mutable std::shared_ptr<Life> life_;
};

// Owns one reference.
template <class T>
class RefPtr {
 public:
  RefPtr() = default;
  RefPtr(std::nullptr_t) {}
  RefPtr(T* p) : p_(p) {
    if (p_) p_->retain();
  }
  template <class U>
  RefPtr(const RefPtr<U>& o) : RefPtr(static_cast<T*>(o.get())) {}
  RefPtr(const RefPtr& o) : RefPtr(o.p_) {}
  RefPtr(RefPtr&& o) noexcept : p_(std::exchange(o.p_, nullptr)) {}
  RefPtr& operator=(RefPtr o) noexcept {
    std::swap(p_, o.p_);
    return *this;
  }
  ~RefPtr() {
    if (p_) p_->release();
  }
  // Takes over the reference that a new object is born with.
  static RefPtr adopt(T* p) {
    RefPtr r;
    r.p_ = p;
    return r;
  }
  T* get() const { return p_; }
  T* operator->() const { return p_; }
  T& operator*() const { return *p_; }
  explicit operator bool() const { return p_ != nullptr; }
  friend bool operator==(const RefPtr& a, const RefPtr& b) { return a.p_ == b.p_; }
  friend bool operator==(const RefPtr& a, const T* b) { return a.p_ == b; }

 private:
  T* p_ = nullptr;
};

// Null once the object is destroyed.
template <class T>
class Weak {
 public:
  Weak(T* p = nullptr) : p_(p) {
    if (p) life_ = p->life();
  }
  T* get() const { return life_ && life_->alive ? p_ : nullptr; }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  T* p_ = nullptr;
  std::shared_ptr<Ref::Life> life_;
};

// New object, init(a...), owned by the caller; null when init answers false.
template <class T, class... A>
RefPtr<T> makeOwned(A&&... a) {
  RefPtr<T> p = RefPtr<T>::adopt(new (std::nothrow) T);
  if (!p || !p->init(std::forward<A>(a)...)) return nullptr;
  return p;
}

// The same, autoreleased: lives to the end of the frame unless somebody keeps it.
template <class T, class... A>
T* make(A&&... a) {
  RefPtr<T> p = makeOwned<T>(std::forward<A>(a)...);
  if (!p) return nullptr;
  p->retain();
  p->autorelease();
  return p.get();
}

}  // namespace engine
