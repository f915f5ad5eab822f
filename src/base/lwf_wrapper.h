#pragma once

// A node that holds movies, one for each file, centred and standing at their first frame, and drives them together.
#include <map>
#include <string>
#include <vector>

#include "engine/anim/movie.h"

struct ClipInfo {  // margins cut off a movie file
  int index = 0;
  float left = 0, right = 0, top = 0, bottom = 0;
};

class LWFWrapper : public engine::Node {
 public:
  using Files = std::vector<std::string>;
  using Margins = std::map<int, ClipInfo>;  // by place in the list of files
  using Movies = std::vector<engine::RefPtr<engine::Movie>>;

  static LWFWrapper* create();  // empty
  // A file that cannot be read is left out; only an empty name or list gives null.
  static LWFWrapper* create(const std::string& file);
  static LWFWrapper* create(const Files& files, const Margins& margins = {});

  void setLWFNodes(const Files& files, const Margins& margins = {});
  void playMovie();  // shows the holder, too
  void playMovice() { playMovie(); }
  void stopMovie();
  void fadeMovie(bool fadeIn, float seconds);  // stopped
  void setFrameRate(int fps);
  float seconds() const;  // one run of the longest
  const Movies& getNodes() const { return nodes_; }

 private:
  Movies nodes_;
};
