// Sounds without a device last as long as their file; with one, the mixer says when they end.
#include "engine/io/audio.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <thread>
#include <vector>

#include "engine/core/log.h"
#include "engine/io/files.h"

namespace engine {
namespace {

constexpr float kFrame = 1.f / 60;

std::string wave(int frames) {  // so many game frames of a soft saw, one channel
  const uint32_t rate = 22050, bytes = rate / 60 * frames * 2;
  std::string text = "RIFF....WAVEfmt \x10....\x01.\x01.....", data(bytes, '\0');
  const auto put = [](std::string& s, size_t at, uint32_t n, int size) {
    for (int i = 0; i < size; ++i) s[at + i] = static_cast<char>(n >> 8 * i);
  };
  text.resize(44);
  put(text, 4, 36 + bytes, 4);
  put(text, 16, 16, 4);
  put(text, 20, 1, 2);
  put(text, 22, 1, 2);
  put(text, 24, rate, 4);
  put(text, 28, rate * 2, 4);
  put(text, 32, 2, 2);
  put(text, 34, 16, 2);
  text.replace(36, 4, "data");
  put(text, 40, bytes, 4);
  for (uint32_t i = 0; i < bytes; i += 2) data[i + 1] = static_cast<char>(i / 8 % 16);
  return text + data;
}

class AudioTest : public testing::Test {
 protected:
  void SetUp() override {
    char name[] = "/tmp/audio_test.XXXXXX";
    folder_ = mkdtemp(name);
    files().reset(folder_, folder_);
    ASSERT_TRUE(files().write(folder_ + "/short.wav", wave(6)));
    ASSERT_TRUE(files().write(folder_ + "/half.wav", wave(30)));
    ASSERT_TRUE(files().write(folder_ + "/long.wav", wave(600)));
    ASSERT_TRUE(files().write(folder_ + "/broken.ogg", "OggS, but no more"));
  }
  void TearDown() override { std::filesystem::remove_all(folder_); }
  void frames(Audio& a, int n) {
    while (n-- > 0) a.step(kFrame);
  }
  std::string folder_;
};

TEST_F(AudioTest, LastsItsLengthInGameTime) {
  Audio a;
  a.setHeadless(true);
  const int once = a.play("short.mp3"), music = a.play("short.wav", true), held = a.play("short.wav");
  EXPECT_EQ(once, 0);
  a.pause(held);
  EXPECT_FALSE(a.playing(held));
  frames(a, 5);
  EXPECT_TRUE(a.playing(once));
  frames(a, 1);
  EXPECT_FALSE(a.playing(once));
  EXPECT_TRUE(a.playing(music));
  a.resume(held);
  frames(a, 5);
  EXPECT_TRUE(a.playing(held)) << "a pause takes no time";
  a.stop(music);
  a.stop(music);
  EXPECT_FALSE(a.playing(music));
  EXPECT_EQ(a.play("short.wav"), 3) << "ids are never used twice";
}

TEST_F(AudioTest, NothingToPlay) {
  Audio a;
  a.setHeadless(true);
  int lines = 0;
  watchLog([](void* who, const std::string&) { ++*static_cast<int*>(who); }, &lines);
  for (const char* name : {"none.mp3", "broken.ogg", ""}) EXPECT_EQ(a.play(name), -1) << name;
  watchLog(nullptr, nullptr);
  EXPECT_EQ(lines, 3);
  for (const int id : {-1, 0, 99}) {
    a.stop(id);
    a.pause(id);
    a.setVolume(id, 1);
    EXPECT_FALSE(a.playing(id));
  }
}

TEST_F(AudioTest, TheOldestThatDoesNotLoopGivesWay) {
  Audio a;
  a.setHeadless(true);
  const int music = a.play("long.wav", true);
  std::vector<int> effects;
  for (int i = 0; i < 33; ++i) {
    effects.push_back(a.play("long.wav"));
    a.step(0.001f);  // within one frame they would be one
  }
  EXPECT_TRUE(a.playing(music));
  EXPECT_FALSE(a.playing(effects[0]));
  EXPECT_FALSE(a.playing(effects[1]));
  for (int i = 2; i < 33; ++i) EXPECT_TRUE(a.playing(effects[i])) << i;
  a.stopAll();
  for (int i = 0; i < 32; ++i) a.play("long.wav", true);
  EXPECT_EQ(a.play("long.wav"), -1) << "32 that loop leave no room";
}

// SDL's "disk" driver is a real device that plays into a file.
TEST_F(AudioTest, TheMixerPlays) {
  const std::string heard = folder_ + "/heard.raw";
  setenv("SDL_AUDIODRIVER", "disk", 1);
  setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
  {
    Audio a;
    const int music = a.play("long.wav", true), once = a.play("half.wav", false, 0.5f);
    EXPECT_FLOAT_EQ(a.volume(once), 0.5f);
    a.setVolume(music, 0);
    a.dropCache();
    frames(a, 600);
    EXPECT_TRUE(a.playing(once)) << "game time does not end what is still heard";
    for (int i = 0; i < 300 && a.playing(once); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
      a.step(0);
    }
    EXPECT_FALSE(a.playing(once));
    EXPECT_TRUE(a.playing(music));
  }
  unsetenv("SDL_AUDIODRIVER");
  unsetenv("SDL_DISKAUDIOFILE");
  const std::string sound = files().read(heard).value_or("");
  EXPECT_NE(sound.find_first_not_of('\0'), sound.npos) << "silence";
}

// The mixer fills one block after the other: a sound that is cut off would be there whole or not at all.
TEST_F(AudioTest, AStoppedSoundFadesAndTheNextIsAsLoudAsEver) {
  const std::string heard = folder_ + "/heard.raw";
  setenv("SDL_AUDIODRIVER", "disk", 1);
  setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
  const auto wait = [] { std::this_thread::sleep_for(std::chrono::milliseconds(400)); };
  {
    Audio a;
    for (int i = 0; i < 2; ++i) {
      const int music = a.play("long.wav", true);
      wait();
      a.stop(music);
      EXPECT_FALSE(a.playing(music));
      wait();
      a.step(kFrame);
    }
  }
  unsetenv("SDL_AUDIODRIVER");
  unsetenv("SDL_DISKAUDIOFILE");
  const std::string sound = files().read(heard).value_or("");
  constexpr size_t kBlock = 1024 * 4;
  std::string course;  // by block: silent, softer, loud
  for (size_t at = 0; at + kBlock <= sound.size(); at += kBlock) {
    int peak = 0;
    for (size_t i = at; i < at + kBlock; i += 2) {
      int16_t v;
      std::memcpy(&v, sound.data() + i, 2);
      peak = std::max(peak, std::abs(v));
    }
    const char now = peak == 0 ? '0' : peak < 3000 ? '-' : '#';
    if (course.empty() || course.back() != now) course += now;
  }
  EXPECT_NE(course.find("#-0#-0"), course.npos) << course;
}

}  // namespace
}  // namespace engine
