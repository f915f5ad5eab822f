/*
 * Loads movies into one holder node and passes play, stop, fade and frame rate on to them. Loading
 * centres a movie on the holder, or puts it in a clipping window first when its place in the list
 * has margins. The holder remembers the movie and not its window, so the controls reach it either
 * way. They act on the movies held at the time of the call.
 */
#include "base/lwf_wrapper.h"

#include <algorithm>

#include "engine/anim/action.h"
#include "engine/widgets/widgets.h"

namespace {

// A window with the movie in it, which stands where it would without one.
engine::Node* clipped(engine::Movie* movie, const ClipInfo& cut) {
  constexpr float kHeadroom = 50;
  const engine::Size stage = movie->stage();
  engine::Layout* window = engine::Layout::create();
  window->setClip(true);
  window->setSize({stage.w - cut.left - cut.right, stage.h - cut.top - cut.bottom + kHeadroom});
  // The two offsets add up to the place of an unclipped movie: for a 640 by 960 stage with left 20
  // and bottom 30, (-300, -450) plus (-20, 930) is (-320, 480).
  window->setPosition({cut.left - stage.w / 2, cut.bottom - stage.h / 2});
  movie->setPosition({-cut.left, stage.h - cut.bottom});
  window->add(movie);
  return window;
}

}  // namespace

LWFWrapper* LWFWrapper::create() {
  return engine::make<LWFWrapper>();
}

LWFWrapper* LWFWrapper::create(const std::string& file) {
  return file.empty() ? nullptr : create(Files{file});
}

LWFWrapper* LWFWrapper::create(const Files& files, const Margins& margins) {
  LWFWrapper* holder = files.empty() ? nullptr : create();
  if (holder) holder->setLWFNodes(files, margins);
  return holder;
}

void LWFWrapper::setLWFNodes(const Files& files, const Margins& margins) {
  for (size_t i = 0; i < files.size(); ++i) {
    engine::Movie* movie = engine::Movie::create(files[i]);
    // `i` still advances past a skipped file, so the margins keep matching.
    if (!movie) continue;
    movie->setPosition({-movie->stage().w / 2, movie->stage().h / 2});
    const auto cut = margins.find(static_cast<int>(i));
    add(cut == margins.end() ? movie : clipped(movie, cut->second), static_cast<int>(nodes_.size()));
    nodes_.push_back(movie);
  }
}

void LWFWrapper::playMovie() {
  setVisible(true);
  for (const auto& movie : nodes_) movie->play();
}

void LWFWrapper::stopMovie() {
  for (const auto& movie : nodes_) movie->stop();
}

void LWFWrapper::fadeMovie(bool fadeIn, float seconds) {
  for (const auto& movie : nodes_) {
    movie->halt();
    movie->run(fadeIn ? engine::act::fadeIn(seconds) : engine::act::fadeOut(seconds));
  }
}

void LWFWrapper::setFrameRate(int fps) {
  for (const auto& movie : nodes_) movie->setFrameRate(fps);
}

float LWFWrapper::seconds() const {
  float longest = 0;
  for (const auto& movie : nodes_) longest = std::max(longest, movie->seconds());
  return longest;
}
