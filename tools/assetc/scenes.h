#pragma once

// Scene files made by the compiler, in which a recipe may stand wherever a picture is named.
#include "assetc/kinds.h"

namespace art {

// name.json, and beside it a picture for each such recipe. `timeline` is JSON text, or empty for none.
Files sceneFiles(const std::string& name, const std::string& scene, const Recipe& r, const std::string& timeline = {});

// The members of a JSON object or list, collected as text.
class Members {
 public:
  void add(const std::string& item) { text_ += (text_.empty() ? "" : ",\n") + item; }
  void add(const std::string& key, const std::string& value);
  std::string object() const { return "{" + text_ + "}"; }
  std::string list() const { return "[" + text_ + "]"; }

 private:
  std::string text_;
};
std::string point(double x, double y);  // "[x,y]"

}  // namespace art
