#pragma once

// Movies: a picture that plays an effect over a number of frames, or a scene of parts that plays its "start" once and
// its "loop" from then on.
#include <memory>
#include <string_view>

#include "engine/gfx/picture.h"

namespace engine {

class Movie : public Node {
 public:
  static Movie* create(std::string_view file);  // null: missing or bad
  bool init(std::string_view file);
  Size stage() const;
  void play();  // the root movie, from the start, looping
  void stop();  // shows the first frame
  void halt();  // stands where it is
  void setFrameRate(int fps);
  float seconds() const;  // one run; of parts their start, if they have one
  Node* part(std::string_view path) const;
  void update(float dt) override;

 protected:
  void enter() override;
  Movie();
  ~Movie() override;
  void draw(Renderer& r, const Affine& world, float alpha) override;
  template <class T, class... A>
  friend RefPtr<T> makeOwned(A&&... a);

 private:
  void pose();
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
