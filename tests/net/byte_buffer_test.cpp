// What the socket's peers rely on byte for byte, and what no length from outside may do.
#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

#include "base/cipher.h"
#include "net/net_byte_buffer.h"

namespace {

std::string written(NetByteBuffer b) {
  return base::toHex(b.flip().view());
}

template <class Exception>
std::string thrown(const std::function<void()>& f) {
  try {
    f();
  } catch (const Exception& e) {
    return e.what();
  }
  return "nothing";
}

TEST(ByteBuffer, WritesNumbersBigEndianAndTextsWithTheirZero) {
  const struct {
    std::function<void(NetByteBuffer&)> write;
    const char* bytes;
  } cases[] = {
      {[](auto& b) { b.putInt(1); }, "00000001"},
      {[](auto& b) { b.putShort(-2); }, "fffe"},
      {[](auto& b) { b.putFloat(1.0f); }, "3f800000"},
      {[](auto& b) { b.putLongLong(-2); }, "fffffffffffffffe"},
      {[](auto& b) { b.putULongLong(0x0102030405060708); }, "0102030405060708"},
      {[](auto& b) { b.putString(""); }, "0000000100"},
      {[](auto& b) { b.putString(std::string()); }, "00000000"},
      {[](auto& b) { b.putString(std::string("abc")); }, "0000000461626300"},
      {[](auto& b) { b.putStringNoLength("ab", true); }, "616200"},
      {[](auto& b) { b.putStringNoLength("", false); }, ""},
      {[](auto& b) { b.putStringNoLength(uint64_t{18446744073709551615u}, false); },
       "3138343436373434303733373039353531363135"},
      {[](auto& b) { b.putStringNoLength(-7, false); }, "2d37"},
  };
  for (const auto& c : cases) {
    NetByteBuffer b;
    c.write(b);
    EXPECT_EQ(written(b), c.bytes);
  }
}

TEST(ByteBuffer, ReadsBackWhatWasWritten) {
  NetByteBuffer b;
  b.putChar(-1);
  b.putShort(-3);
  b.putUInt(4000000000u);
  b.putFloat(-2.5f);
  b.putLongLong(-5);
  b.putString("abc");
  b.putBytes("xyz", 3);
  b.flip();
  EXPECT_EQ(b.getChar(), -1);
  EXPECT_EQ(b.getShort(), -3);
  EXPECT_EQ(b.getUInt(), 4000000000u);
  EXPECT_EQ(b.getFloat(), -2.5f);
  EXPECT_EQ(b.getLongLong(), -5);
  std::string text;
  b.getString(text, 0);
  EXPECT_EQ(text, std::string("abc\0", 4));
  EXPECT_EQ(std::string(b.getRawByte(3), 3), "xyz");
  EXPECT_FALSE(b.hasRemaining());
}

TEST(ByteBuffer, ATextMayLieInAWiderField) {
  NetByteBuffer b;
  b.putString("abc");
  b.skip(20, true);
  b.flip();
  std::string text;
  b.getString(text, 10);
  EXPECT_EQ(b.position(), 14);
}

TEST(ByteBuffer, GrowsInLargeStepsAndKeepsWhatItHolds) {
  NetByteBuffer b;
  EXPECT_EQ(b.capacity(), 4096);
  const std::string run(4097, 'r');
  b.putBytes(run.data(), 4097);
  EXPECT_EQ(b.capacity(), 10240);
  const std::string longer(40000, 's');  // more than 1.5 times the capacity
  b.putBytes(longer.data(), 40000);
  EXPECT_EQ(b.flip().view(), run + longer);
  EXPECT_EQ(thrown<std::out_of_range>([&] { b.limit(2), b.position(2), b.putChar(1); }),
            "void NetByteBuffer::putChar(char)");  // turned to reading, it no longer grows

  std::fill_n(b.getBufferPtr(0), 2, 'w');
  b.clear();
  EXPECT_EQ(b.view(), std::string(static_cast<size_t>(b.capacity()), '\0'));

  const std::string large(NetByteBuffer::kMaxRun + 1, 'l');
  NetByteBuffer other;
  EXPECT_TRUE(other.putBytes(large.data(), NetByteBuffer::kMaxRun));
  EXPECT_EQ(thrown<std::out_of_range>([&] { other.putBytes(large.data(), NetByteBuffer::kMaxRun + 1); }),
            "bool NetByteBuffer::putBytes(const char *, int)");
  EXPECT_EQ(thrown<std::out_of_range>([&] { other.putString(large); }), "void NetByteBuffer::putString(const char *)");
}

TEST(ByteBuffer, TheMarkFallsWithThePosition) {
  NetByteBuffer b;
  const auto reset = [&] { return thrown<std::runtime_error>([&] { b.reset(); }); };
  EXPECT_EQ(reset(), "Mark is negative");
  b.position(8);
  b.mark();
  b.position(20);
  EXPECT_EQ(b.reset().position(), 8);
  b.position(7);
  EXPECT_EQ(reset(), "Mark is negative");
  EXPECT_EQ(b.position(b.limit()), 4096);
  for (const int wrong : {4097, -1})
    EXPECT_EQ(thrown<std::invalid_argument>([&] { b.position(wrong); }), "New Position Error");
  EXPECT_EQ(thrown<std::invalid_argument>([&] { b.limit(4097); }), "New Limit Error");
}

TEST(ByteBuffer, NoLengthLeadsOutOfIt) {
  for (const int length : {0x7FFFFFFF, 0x7FFFFFFA, 5, 4}) {  // 3 bytes follow the length word
    NetByteBuffer b;
    b.putInt(length);
    b.putBytes("abc", 3);
    b.flip();
    std::string text;
    char out[8];
    EXPECT_EQ(thrown<std::out_of_range>([&] { b.getString(text, 0); }),
              "void NetByteBuffer::getString(std::string &, int)");
    EXPECT_EQ(thrown<std::out_of_range>([&] { b.getRawByte(length); }), "const char *NetByteBuffer::getRawByte(int)");
    EXPECT_EQ(thrown<std::out_of_range>([&] { b.getBytes(out, length); }),
              "void NetByteBuffer::getBytes(char *const, int)");
    EXPECT_EQ(thrown<std::invalid_argument>([&] { b.skip(length, false); }), "New Position Error");
    EXPECT_EQ(b.position(), 4);
  }
  NetByteBuffer b;
  b.putInt(-1);
  b.flip();
  std::string text;
  EXPECT_EQ(thrown<std::invalid_argument>([&] { b.getString(text, 0); }), "len is zero or negative");
  EXPECT_EQ(thrown<std::out_of_range>([&] { b.getShort(); }), "short NetByteBuffer::getShort()");
}

}  // namespace
