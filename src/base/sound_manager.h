#pragma once

// All sound of the game: the named sounds of the present screen, music, effects, and the player's wish for silence.
// Main thread.
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/singleton.h"

// One listed sound, and what it plays now.
class SoundResource {
 public:
  static std::optional<SoundResource> create(const std::string& key, const std::string& path);  // null: either is empty

  const std::string& getResourceName() const { return name_; }
  const std::string& getFilePath() const { return path_; }
  int getSoundId() const { return id_; }  // -1: none
  bool isBGMSound() const { return bgm_; }

  void play(bool loop, bool bgm);
  void stop();
  bool playing() const;

  // ---- kept for others: the game itself calls none of these ----
  void setSoundId(int id) { id_ = id; }
  void setBGMSound(bool on) { bgm_ = on; }

 private:
  std::string name_, path_;
  int id_ = -1;
  bool bgm_ = false, loops_ = false;
};

class SoundManager : public Singleton<SoundManager> {
 public:
  static constexpr char kPlayed[] = "SoundManager::Played";  // with the name, a std::string

  static void destroyInstance();  // silence first

  // The list of a machine (its kind is above 0; the common sounds come with it), of the lobby (0) or of video poker
  // (999).
  bool load(int kind, const std::string& name, const std::string& folder);
  bool load(const std::string& listFile);
  bool loadCommonSound();
  void addMissing(const std::string& listFile);  // those of its sounds whose keys are still free
  void clear();
  bool isLoaded() const { return loaded_; }
  const std::string& getSlotName() const { return slotName_; }
  bool find(const std::string& key) const { return sounds_.contains(key); }

  // By key of the list, or by file.
  void playBGM(const std::string& key, bool loop);
  void playBGMSound(const std::string& path, bool loop);
  void playEffect(const std::string& key, bool loop);
  int playEffectSound(const std::string& path, bool loop, float volume);  // id, or -1

  void stopBGM();
  void stopAllEffect(const std::string& but = {});
  void stopEffect(const std::string& key);
  void stopEffectId(int id);
  void pauseBGM();
  void resumeBGM();
  void pauseSound();   // to the background: silence; the music is remembered
  void resumeSound();  // and back: it starts again, looping, as loud as it was

  bool isPlayingBGM() const;
  bool isPlayingEffect(const std::string& key);
  std::vector<std::string> getPlayingEffect() const;
  void setBGMVolume(float v);
  float getBGMVolume() const;
  void setEffectVolume(const std::string& key, float v);
  float getEffectVolume(const std::string& key) const;

  // A folder of downloaded sounds.
  std::string getPath(const std::string& sub) const;
  void removeSearchePath(const std::string& path);
  bool isExistResource(const std::string& name) const;

  // ---- kept for others: the game itself calls none of these ----
  void setResourcePath(const std::string& name);
  int getSlotKind() const { return slotKind_; }
  void pauseAllEffect();
  void resumeAllEffect();
  const std::string& getResourcePath() const { return resourcePath_; }

 private:
  bool addList(const std::string& listFile, bool needsHeader);
  template <class F>
  void forEach(bool bgm, F f);  // sounds of that sort that have an id

  bool loaded_ = false;
  int slotKind_ = 0;
  std::string slotName_, resourcePath_;
  std::map<std::string, SoundResource> sounds_;
  std::string bgmKey_, bgmFile_;  // what was last asked to play as music
  int bgmFileId_ = -1;
  float pausedVolume_ = 1;  // of the listed music
};
