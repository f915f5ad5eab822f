#pragma once

// Puts profile pictures on sprites: from memory, else from a file of at most seven days, else from Facebook. A sprite
// is hidden while its picture is on the way, and stays so when none comes. Main thread.
#include <map>
#include <string>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/io/http.h"

class FriendImageCache : public engine::Ref {
 public:
  enum Type { FRIEND = 0, INVITE = 1, ADD_ME = 2 };  // the player's own picture is a FRIEND's
  using Id = const std::string&;

  static FriendImageCache* getInstance();  // null: the folders cannot be made
  static void destoryInstnace();
  bool init();

  // For screens; without a cache or a sprite they do nothing.
  static void show(Id id, Type type, engine::Sprite* sprite);
  static void showDefault(engine::Sprite* sprite);
  static void takeBack(Id id, Type type, engine::Sprite* sprite);  // the default again, and the picture's memory freed
  static void stopWaiting();

  bool setTexture(Id id, Type type, engine::Sprite* sprite, const std::string& unusedUrl = {});  // true: shown at once
  engine::Texture* getTexture(Id id, Type type);
  bool existTexture(Id id, Type type) const;
  engine::Texture* getDefaultProfile() const;
  void unloadFriendImage(Id id, Type type);  // unless it is still shown somewhere
  void clearRequest() { waiting_.clear(); }
  void clear();

 private:
  static std::string getTexturePath(Type type);
  static std::string getTexturePath(Id id, Type type);
  static std::string getTextureName(Id id, Type type);  // "": not fit for a file's name
  void asynLoadingTexture(Id id, Type type, engine::Sprite* sprite);
  void onHttpResponseCallback(Id id, Type type, const engine::HttpReply& reply);

  std::map<std::string, std::vector<engine::RefPtr<engine::Sprite>>> waiting_;  // by id
};
