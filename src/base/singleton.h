#pragma once

// Base of the long-lived services: one object each, made when first asked for, dropped by destroyInstance().
#include <memory>

template <class T>
class Singleton {
 public:
  static T* getInstance() {
    if (!one()) one() = std::make_unique<T>();
    return one().get();
  }
  static void destroyInstance() { one().reset(); }

  Singleton(const Singleton&) = delete;
  Singleton& operator=(const Singleton&) = delete;

 protected:
  Singleton() = default;
  ~Singleton() = default;

 private:
  static std::unique_ptr<T>& one() {
    static std::unique_ptr<T> it;
    return it;
  }
};
