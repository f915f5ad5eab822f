#pragma once

// Pictures: textures, sheets of named frames, sprites. A "picture" as an argument is one name: a registered sprite
// frame if there is one, else a picture file.
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/nodes/node.h"

struct SDL_Texture;
struct SDL_Surface;

namespace engine {

class Texture : public Ref {
 public:
  Size size() const { return size_; }
  bool opaque() const { return opaque_; }  // no transparent pixel, known from `sdl()` on: drawn without blending
  const std::string& key() const { return key_; }
  SDL_Texture* sdl() const;  // uploaded at the first use; read again after dropUnused; null: no device or a bad file
  static RefPtr<Texture> fromSurface(std::string key, SDL_Surface* owned);  // keeps the surface
  SDL_Surface* surface() const { return surface_; }                         // of `fromSurface`, to paint into
  void repainted() { stale_ = true; }                                       // uploads the surface again

 private:
  friend class Textures;
  friend class Frames;
  Texture() = default;
  ~Texture() override;
  static RefPtr<Texture> fromFile(std::string key, std::string path);
  void adopt(SDL_Surface* s) const;
  void dropPixels();

  std::string key_, file_;
  Size size_;
  mutable bool opaque_ = false, stale_ = false, bad_ = false;
  mutable SDL_Surface* surface_ = nullptr;
  mutable SDL_Texture* texture_ = nullptr;
  mutable int device_ = 0;              // which renderer the upload belongs to
  int registered_ = 0, usedRound_ = 0;  // sprite frames on the lists of `Frames`; see dropUnused
};

class Textures {
 public:
  Texture* load(std::string_view file);                   // cached; null when unreadable
  Texture* get(std::string_view key) const;               // null when not loaded
  Texture* add(std::string key, std::string_view bytes);  // picture from memory
  void loadAsync(std::string file, std::function<void(Texture*)> done);
  void cancelAsync();
  void remove(std::string_view key);
  void dropUnused();
  // Which device draws, or none; uploads of an earlier one are void. Renderer tells it.
  void setDevice(struct SDL_Renderer* r);

 private:
  friend class Texture;
  std::map<std::string, RefPtr<Texture>, std::less<>> all_;
  std::atomic<int> asyncRound_ = 0;
  SDL_Renderer* device_ = nullptr;
  int deviceNumber_ = 0, usedRound_ = 0;
};
Textures& textures();

class SpriteFrame : public Ref {
 public:
  static SpriteFrame* create(Texture* whole);
  static SpriteFrame* create(Texture* t, Rect pixels, std::string name);
  const std::string& name() const { return name_; }
  Size size() const { return {pixels_.w, pixels_.h}; }
  Texture* texture() const { return texture_.get(); }
  Rect pixels() const { return pixels_; }  // in the texture, y downward

 private:
  friend class Frames;
  static RefPtr<SpriteFrame> cut(Texture* t, Rect pixels, std::string name);
  int registered_ = 0;  // how many references are only the lists of `Frames`
  RefPtr<Texture> texture_;
  Rect pixels_;
  std::string name_;
};

class Frames {
 public:
  bool addSheet(std::string_view sheet, std::string_view picture = {});   // "a/b.plist", "a/b.png"
  std::vector<std::string> names(std::string_view sheet) const;           // byte order; empty: no such sheet
  SpriteFrame* get(std::string_view name) const;                          // null when missing
  SpriteFrame* get(std::string_view sheet, std::string_view name) const;  // of that sheet
  void alias(std::string name, SpriteFrame* f);
  void removeSheet(std::string_view sheet);
  void dropUnused();

 private:
  friend class Textures;
  struct Sheet {
    std::map<std::string, RefPtr<SpriteFrame>, std::less<>> frames;
    int64_t added = 0;
  };
  struct Alias {
    RefPtr<SpriteFrame> frame;
    int64_t added = 0;
  };
  static void list(SpriteFrame* f, int change);
  void markUsed(int round) const;

  std::map<std::string, Sheet, std::less<>> sheets_;
  std::map<std::string, std::vector<const Sheet*>, std::less<>> byName_;  // the one added last answers
  std::map<std::string, Alias, std::less<>> aliases_;
  int64_t clock_ = 0;
};
Frames& frames();

// A registered frame of that name, else the whole picture file; null when neither exists.
SpriteFrame* pictureFrame(std::string_view picture);

class Sprite : public Node {
 public:
  static Sprite* create();                          // no picture yet
  static Sprite* create(std::string_view picture);  // null when missing
  static Sprite* create(SpriteFrame* f);
  bool init() override;
  bool setPicture(std::string_view picture);  // false: unknown, the old one stays
  void setFrame(SpriteFrame* f);              // null: nothing happens
  SpriteFrame* frame() const { return frame_.get(); }

 protected:
  void draw(Renderer& r, const Affine& world, float alpha) override;

 private:
  RefPtr<SpriteFrame> frame_;
};

}  // namespace engine
