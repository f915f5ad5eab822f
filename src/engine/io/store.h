#pragma once

// The settings: values by name, in one file.
#include <future>
#include <map>
#include <string>
#include <string_view>

namespace engine {

class Store {
 public:
  bool getBool(std::string_view key, bool otherwise = false) const;
  int getInt(std::string_view key, int otherwise = 0) const;
  float getFloat(std::string_view key, float otherwise = 0) const;
  double getDouble(std::string_view key, double otherwise = 0) const;
  std::string getText(std::string_view key, std::string_view otherwise = {}) const;
  void setBool(std::string_view key, bool v);
  void setInt(std::string_view key, int v);
  void setFloat(std::string_view key, float v);
  void setDouble(std::string_view key, double v);
  void setText(std::string_view key, std::string_view v);
  bool flush();  // false: not written, the old file stands

  // For the loop.
  void open(std::string file);  // reads the file that flush replaces
  bool save();                  // what has changed, while the game goes on; false: the last time it was not written
  bool changed() const { return changed_; }

 private:
  struct Value {
    char kind = 't';  // b, i, f, d, t
    std::string text;
  };
  const Value* get(std::string_view key, char kind) const;
  void set(std::string_view key, char kind, std::string text);
  std::string text() const;  // of the whole file
  bool written();            // waits for the other thread
  std::map<std::string, Value, std::less<>> all_;
  std::string file_;
  bool changed_ = false;
  std::future<bool> writing_;  // on another thread: a disk may take its time
};
Store& store();

}  // namespace engine
