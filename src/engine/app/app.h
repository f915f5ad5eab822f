#pragma once

// The main loop: one drawn frame is one step of exactly 1/60 s for everything that moves.
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/types.h"

namespace engine {

constexpr float kStep = 1.0f / 60;
class Node;
enum class Key { Other = 0, Back = 6 };

// Wall clock; any thread may ask it.
struct Clock {
  virtual ~Clock() = default;
  virtual int64_t ms() const = 0;  // since 1970
};

struct AppConfig {
  std::string title = "Quillora";
  Size window{1334, 750};
  std::string assets = "assets";   // becomes the search paths "assets" and "assets/resource"
  std::string writable{};          // empty: the user's data folder
  std::shared_ptr<Clock> clock{};  // null: system clock
  uint32_t seed = 0;               // 0: from the system
};

struct ViewAttributes {
  int red = 8, green = 8, blue = 8, alpha = 8, depth = 24, stencil = 8;
};

// Base of the game's application object.
class App {
 public:
  virtual ~App() = default;
  virtual ViewAttributes viewAttributes() { return {}; }  // asked before the window exists
  virtual bool launch() = 0;                              // false: no scene runs, the program ends with 1
  virtual void background() {}
  virtual void foreground() {}
};

int run(App&, const AppConfig&);  // window and loop

int64_t nowMs();                       // the injected clock; any thread
void onMain(std::function<void()> f);  // runs in the next frame's queue; any thread
bool isMainThread();                   // any thread

// Held while an exchange with a server is open, so that headless frames do not outrun it. Any thread.
class Pending {
 public:
  Pending();
  ~Pending();
  Pending(const Pending&) = delete;
  Pending& operator=(const Pending&) = delete;
};

// The same loop without window and sound, for tests; any number, one after the other.
class Headless {
 public:
  Headless(App&, AppConfig);  // runs launch(); a null clock becomes one that goes 1/60 s a frame
  ~Headless();
  Headless(const Headless&) = delete;
  Headless& operator=(const Headless&) = delete;
  bool launched() const;  // what launch() answered
  void frames(int n);
  bool until(const std::function<bool()>& done, int maxFrames);
  void skip(float seconds);              // moves the clock only
  void tap(Vec2 p, bool again = false);  // again: the rest of a double click
  void tap(Node* n);                     // its centre
  void drag(Vec2 from, Vec2 to, int frames);
  void key(Key k);
  bool shot(std::string_view pngFile);  // draws with the software renderer

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
