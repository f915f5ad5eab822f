// The player's settings over a restart, a full disk and a broken file.
#include "engine/io/store.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <bit>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <thread>

#include "engine/core/log.h"
#include "engine/io/files.h"

namespace engine {
namespace {

// Puts settings into a Store, has them written and reads the file with a second Store, so that
// what counts is what reached the disk. flush() writes before it returns, while save() leaves the
// writing to go on beside the game; either way a change stays owed until it is written. Each test
// works on a file in a fresh folder, which is removed afterwards, and some tests spoil the disk or
// the file on purpose.
class StoreTest : public testing::Test {
 protected:
  void SetUp() override {
    // mkdtemp() writes the real name over the X's, so this has to be an array of its own and not a
    // pointer to a literal.
    char name[] = "/tmp/store_test.XXXXXX";
    folder_ = mkdtemp(name);
    file_ = folder_ + "/settings.json";
    s_.open(file_);
  }
  void TearDown() override { std::filesystem::remove_all(folder_); }
  std::string folder_, file_;
  Store s_;
};

TEST_F(StoreTest, ComesBackBitByBit) {
  using F = std::numeric_limits<float>;
  using D = std::numeric_limits<double>;
  // Values are compared by their bits, for NaN equals nothing and -0 equals 0. The bits also make
  // the keys.
  const float floats[] = {0.1f, -0.f, F::denorm_min(), F::max(), F::infinity(), std::bit_cast<float>(0x7fc01234)};
  const double doubles[] = {0.1, -0., D::denorm_min(), D::max(), std::bit_cast<double>(0xfff8000000001234)};
  // Texts that look like numbers must stay texts. The one with a zero inside needs its length
  // given, and the last is not valid UTF-8.
  const std::string texts[] = {"", "0", "9223372036854775807", "\"\\\n\t\x01 ö", std::string("a\0b", 3), "\xff\xfe"};
  for (const float f : floats) s_.setFloat(strf("f%x", std::bit_cast<uint32_t>(f)), f);
  for (const double d : doubles) s_.setDouble(strf("d%lx", std::bit_cast<uint64_t>(d)), d);
  for (size_t i = 0; i < std::size(texts); ++i) s_.setText(strf("t%zu", i), texts[i]);
  s_.setInt("low", INT32_MIN);
  s_.setBool("on", true);
  s_.setBool("off", false);
  ASSERT_TRUE(s_.flush());

  Store again;
  again.open(file_);
  for (const float f : floats) {
    const auto bits = std::bit_cast<uint32_t>(f);
    // The fallback 7 is none of the stored values, so a lost key can't pass for a good one.
    EXPECT_EQ(std::bit_cast<uint32_t>(again.getFloat(strf("f%x", bits), 7)), bits);
  }
  for (const double d : doubles) {
    const auto bits = std::bit_cast<uint64_t>(d);
    EXPECT_EQ(std::bit_cast<uint64_t>(again.getDouble(strf("d%lx", bits), 7)), bits);
  }
  for (size_t i = 0; i < std::size(texts); ++i) EXPECT_EQ(again.getText(strf("t%zu", i), "none"), texts[i]);
  EXPECT_EQ(again.getInt("low"), INT32_MIN);
  EXPECT_TRUE(again.getBool("on"));
  // With true as the fallback, false can only come from the file.
  EXPECT_FALSE(again.getBool("off", true));
  EXPECT_FALSE(again.changed());
}

TEST_F(StoreTest, AnotherTypeIsAsGoodAsNothing) {
  s_.setInt("n", 1);
  EXPECT_FALSE(s_.getBool("n"));
  EXPECT_EQ(s_.getFloat("n", 2), 2);
  EXPECT_EQ(s_.getText("n", "none"), "none");
  // Setting another type replaces the value, and the key no longer answers as a number.
  s_.setText("n", "1");
  EXPECT_EQ(s_.getInt("n", 3), 3);
}

TEST_F(StoreTest, OnlyThePlayerReadsItAndOnlyChangesAreWritten) {
  s_.setText("guestUserId", "MTIz");
  EXPECT_TRUE(s_.changed());
  ASSERT_TRUE(s_.flush());
  struct stat st;
  ASSERT_EQ(stat(file_.c_str(), &st), 0);
  // Reading and writing for the owner, nothing for anybody else.
  EXPECT_EQ(st.st_mode & 0777, 0600u);
  s_.setText("guestUserId", "MTIz");
  EXPECT_FALSE(s_.changed());
  // An empty text under a new key is a change too, as the key itself was not there.
  s_.setText("empty", "");
  EXPECT_TRUE(s_.changed());
}

TEST_F(StoreTest, AFullDiskKeepsTheGuest) {
  s_.setText("guestUserId", "MTIz");
  ASSERT_TRUE(s_.flush());
  s_.setText("big", std::string(50'000, 'x'));

  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // Writing past the limit raises this signal, which would end the process. Ignored, it lets the
  // write fail with an error, as on a full disk.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit is lowered; with the hard one untouched it can be raised again below.
  const rlimit small{1000, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  EXPECT_FALSE(s_.flush());
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);

  Store again;
  again.open(file_);
  // The failed write must leave the earlier file whole, not cut off at 1000 bytes.
  EXPECT_EQ(again.getText("guestUserId"), "MTIz");
  EXPECT_TRUE(s_.flush()) << "still owed, and there is room now";
  again.open(file_);
  EXPECT_EQ(again.getText("big").size(), 50'000u);
}

TEST_F(StoreTest, WhatIsWrittenBesideTheGameIsOwedUntilItStands) {
  for (int n = 1; n <= 5; ++n) {  // the disk is slower than the changes
    s_.setInt("n", n);
    EXPECT_TRUE(s_.save());
  }
  ASSERT_TRUE(s_.flush());
  Store again;
  again.open(file_);
  EXPECT_EQ(again.getInt("n"), 5);

  // With its folder gone the file can't be written. The loop ends once save() returns false, and
  // the 6 is still owed, so flush() writes it when the folder is back.
  std::filesystem::rename(folder_, folder_ + "-away");
  s_.setInt("n", 6);
  EXPECT_TRUE(s_.save());
  while (s_.save()) std::this_thread::yield();
  std::filesystem::rename(folder_ + "-away", folder_);
  ASSERT_TRUE(s_.flush());
  again.open(file_);
  EXPECT_EQ(again.getInt("n"), 6);
}

TEST_F(StoreTest, ABrokenFileIsSetAside) {
  // The text breaks off in the middle of a value. The store then starts empty, and the old content
  // must still be in the .broken file after a new one is written.
  ASSERT_TRUE(files().write(file_, R"({"guestUserId": ["t", "MTI)"));
  s_.open(file_);
  EXPECT_EQ(s_.getText("guestUserId", "0"), "0");
  s_.setInt("n", 1);
  ASSERT_TRUE(s_.flush());
  EXPECT_NE(files().read(file_ + ".broken").value_or("").find("MTI"), std::string::npos);
  // This is sound JSON with faulty entries: no list, no value, no number, an unknown type. They
  // are passed over one by one, so "d" still gives 5.
  ASSERT_TRUE(files().write(file_, R"({"a": 1, "b": ["i"], "c": ["i", "x"], "d": ["i", "5"], "e": ["long", "5"]})"));
  s_.open(file_);
  EXPECT_EQ(s_.getInt("c", 9), 9);
  EXPECT_EQ(s_.getInt("d"), 5);
}

}  // namespace
}  // namespace engine
