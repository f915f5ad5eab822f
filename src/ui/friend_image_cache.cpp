/*
 * Keeps profile pictures in memory and in folders under the writable path, and downloads those it
 * lacks. show() asks setTexture(), which takes a picture from getTexture() or hands the sprite to
 * asynLoadingTexture(); the reply then paints the sprites waiting for that id and saves the file.
 * getTextureName() ties this together: one name is both the key in memory and the file name, found
 * through the search paths that init() adds.
 */
#include "ui/friend_image_cache.h"

#include <algorithm>
#include <cctype>

#include "base/config.h"
#include "base/game_setting.h"
#include "base/times.h"
#include "engine/io/files.h"
#include "net/safe_path.h"
#include "net/url_downloader.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"

namespace {

using engine::files;
using engine::textures;

// Seven days for a single picture, checked in getTexture(); two days for the invite and add-me
// folders, checked in init().
constexpr int64_t kPictureAge = 604800, kFolderAge = 172800;  // seconds

engine::RefPtr<FriendImageCache>& one() {
  static engine::RefPtr<FriendImageCache> it;
  return it;
}

// Ids and picture names become parts of file paths, so a slash or a space is refused. The unsigned
// char keeps bytes above 127 valid for std::isalnum.
bool isPlainName(const std::string& name) {
  const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-' || c == '.'; };
  return net::staysInside(name) && std::ranges::all_of(name, plain);
}

// The creation time is stored only when the folder is made, so a kept folder goes on ageing: one
// made 200000 seconds ago is past the 172800 and is removed with its contents.
bool checkFolder(const std::string& path, bool outdated, void (GameSetting::*setCreateTime)(GameSetting::Moment)) {
  if (outdated && files().isFolder(path)) files().removeFolder(path);
  if (!files().isFolder(path)) {
    if (!files().makeFolder(path)) return false;
    (GameSetting::getInstance()->*setCreateTime)(getTimeSec());
  }
  files().addSearchPath(path);
  return true;
}

void paint(engine::Sprite& sprite, engine::Texture* picture) {
  sprite.setFrame(engine::SpriteFrame::create(picture));
  sprite.setVisible(true);
}

}  // namespace

FriendImageCache* FriendImageCache::getInstance() {
  // Stays null when init() fails, so callers have to check; the next call tries again.
  if (!one()) one() = engine::makeOwned<FriendImageCache>();
  return one().get();
}

void FriendImageCache::destoryInstnace() {
  if (one()) one()->clear();
  one() = nullptr;
}

// Friends' pictures expire one by one, the others with their folder.
bool FriendImageCache::init() {
  const GameSetting& setting = *GameSetting::getInstance();
  const auto old = [](long long created) { return getTimeSec() - created > kFolderAge; };
  // The friends' folder comes first because it holds the other two: removing it takes them along,
  // and their own checks make them anew.
  return !files().writable().empty() &&
         checkFolder(getTexturePath(FRIEND), setting.getFriendFolderCreateTime() == 0,
                     &GameSetting::setFriendFolderCreateTime) &&
         checkFolder(getTexturePath(INVITE), old(setting.getInviteFolderCreateTime()),
                     &GameSetting::setInviteFolderCreateTime) &&
         checkFolder(getTexturePath(ADD_ME), old(setting.getAddMeFolderCreateTime()),
                     &GameSetting::setAddMeFolderCreateTime);
}

void FriendImageCache::clear() {
  clearRequest();
  textures().dropUnused();
}

// ---- For screens

void FriendImageCache::show(Id id, Type type, engine::Sprite* sprite) {
  if (!sprite) return;
  if (!getInstance() || !getInstance()->setTexture(id, type, sprite)) sprite->setVisible(false);
}

void FriendImageCache::showDefault(engine::Sprite* sprite) {
  engine::Texture* picture = getInstance() ? getInstance()->getDefaultProfile() : nullptr;
  if (sprite && picture) sprite->setFrame(engine::SpriteFrame::create(picture));
}

void FriendImageCache::takeBack(Id id, Type type, engine::Sprite* sprite) {
  // The sprite has to let go first, or its reference would keep the picture loaded in
  // unloadFriendImage().
  showDefault(sprite);
  if (one()) one()->unloadFriendImage(id, type);
}

void FriendImageCache::stopWaiting() {
  if (one()) one()->clearRequest();
}

// ---- Files

std::string FriendImageCache::getTexturePath(Type type) {
  // Indexed by Type, so the order has to follow its values.
  constexpr const char* kFolders[] = {"friends_img", "friends_img/invite", "friends_img/addMe"};
  return files().writable() + kFolders[type];
}

std::string FriendImageCache::getTexturePath(Id id, Type type) {
  return getTexturePath(type) + "/" + getTextureName(id, type);
}

std::string FriendImageCache::getTextureName(Id id, Type type) {
  if (!isPlainName(id)) return "";
  // An invitable friend's picture goes by the name in FriendManager if that is plain. Otherwise
  // the id gives the name: "123" becomes 123_fb_friend.png, or 123_fb_am_friend.png for ADD_ME.
  const FBUser* invitable = type == INVITE ? FriendManager::getInstance()->getInviteFriend(id) : nullptr;
  if (invitable && isPlainName(invitable->getPictureName())) return invitable->getPictureName();
  return id + (type == ADD_ME ? "_fb_am_friend.png" : "_fb_friend.png");
}

bool FriendImageCache::existTexture(Id id, Type type) const {
  return !getTextureName(id, type).empty() && files().exists(getTexturePath(id, type));
}

engine::Texture* FriendImageCache::getTexture(Id id, Type type) {
  if (!existTexture(id, type)) return nullptr;
  const std::string path = getTexturePath(id, type), name = getTextureName(id, type);
  const int64_t written = files().modified(path);
  // A negative time counts as expired. File and texture then both go, and the null makes
  // setTexture() download again.
  if (written >= 0 && getTimeSec() - written <= kPictureAge) {
    engine::Texture* loaded = textures().get(name);
    return loaded ? loaded : textures().load(name);
  }
  files().removeFile(path);
  textures().remove(name);
  return nullptr;
}

engine::Texture* FriendImageCache::getDefaultProfile() const {
  return textures().load("common/popup_profilebg.png");
}

void FriendImageCache::unloadFriendImage(Id id, Type type) {
  const std::string name = getTextureName(id, type);
  const engine::Texture* picture = textures().get(name);
  // The one reference left is the texture store's own; with more, the picture is still in use.
  if (picture && picture->refCount() == 1) textures().remove(name);
}

// ---- Downloads

bool FriendImageCache::setTexture(Id id, Type type, engine::Sprite* sprite, const std::string&) {
  if (!sprite || getTextureName(id, type).empty()) return false;
  engine::Texture* picture = getTexture(id, type);
  picture ? paint(*sprite, picture) : asynLoadingTexture(id, type, sprite);
  // False also while the download runs; the sprite stays hidden until paint() shows it.
  return picture != nullptr;
}

void FriendImageCache::asynLoadingTexture(Id id, Type type, engine::Sprite* sprite) {
  sprite->setVisible(false);
  // Sprites queue by id: three that ask for "123" cause one request and are painted together.
  auto& sprites = waiting_[id];
  sprites.emplace_back(sprite);
  if (sprites.size() > 1) return;  // it is on its way
  const Config& config = Config::config();
  const std::string url = config.address(config.social.graph) + "/v3.0/" + id +
                          "/picture?redirect=true&access_token=" + FBApi::getInstance()->getAccessToken();
  engine::httpSend({.url = url}, [cache = engine::Weak(this), id, type](const engine::HttpReply& reply) {
    if (cache) cache->onHttpResponseCallback(id, type, reply);
  });
}

void FriendImageCache::onHttpResponseCallback(Id id, Type type, const engine::HttpReply& reply) {
  const bool placeholder = reply.body.empty() || reply.body.starts_with("GIF");
  if (reply.status == 200 && placeholder) return;  // there is no picture: the id waits on, and is not asked for again
  // Taken out whatever the status, so after a 404 the next setTexture() sends a new request. If
  // nobody waits any more the handle is empty, but the picture is still stored for later.
  const auto sprites = waiting_.extract(id);
  engine::Texture* picture = reply.status == 200 ? textures().add(getTextureName(id, type), reply.body) : nullptr;
  if (!picture) return;
  if (sprites) {
    for (const auto& sprite : sprites.mapped()) paint(*sprite, picture);
  }
  UrlDownloader::saveImage(getTexturePath(id, type), reply.body);
}
