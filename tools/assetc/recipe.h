#pragma once

// One recipe: the JSON object of a record, read with defaults. What nobody has read at the end is a fault.
#include <rapidjson/document.h>

#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "assetc/canvas.h"

namespace art {

struct Fault : std::runtime_error {  // the reason a recipe cannot be made, in words for its author
  using std::runtime_error::runtime_error;
};

struct Size {
  double w = 0, h = 0;
};

class Recipe {
 public:
  Recipe(const rapidjson::Value& value, std::string where);
  bool has(const char* key) const;
  const rapidjson::Value* get(const char* key);  // null when missing
  double number(const char* key, double otherwise);
  int whole(const char* key, int otherwise) { return static_cast<int>(number(key, otherwise)); }
  bool flag(const char* key, bool otherwise = false);
  std::string text(const char* key, const std::string& otherwise = {});
  Size size(const char* key, Size otherwise);
  Color color(const char* key, Color otherwise);
  Paint paint(const char* key, const Paint& otherwise);  // a colour or a list of them
  Family family(const char* key, const std::string& otherwise = {});
  std::vector<std::string> texts(const char* key);
  std::vector<double> numbers(const char* key);
  std::vector<Size> points(const char* key);  // a list of [x,y]
  void line(Look& look);                      // "line": [width, colour]
  void checkAllRead() const;
  const rapidjson::Value& value() const { return *value_; }
  const std::string& where() const { return where_; }  // folder of the record, below the assets' root

  std::string state{};  // "", "on", "off", "ready": which look of a control is drawn
  double phase = -1;    // 0 to 1: the moment of a movement; -1: the picture stands still

 private:
  [[noreturn]] void wrong(const char* key, const char* wanted) const;
  const rapidjson::Value* value_;
  std::string where_;
  std::shared_ptr<std::set<std::string>> read_ = std::make_shared<std::set<std::string>>();
};

Color colorOf(const rapidjson::Value& v);  // throws Fault
Paint paintOf(const rapidjson::Value& v);

}  // namespace art
