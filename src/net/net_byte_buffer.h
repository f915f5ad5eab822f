#pragma once

// A growing run of bytes with a cursor: numbers go in and out big-endian, texts behind their length. Reads and writes
// that do not fit throw std::out_of_range, bad arguments std::invalid_argument; `what()` names the operation.
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class NetByteBuffer {
 public:
  static constexpr int kFirstCapacity = 4096;
  static constexpr int kMaxRun = 0x400000;  // bytes in one putBytes

  NetByteBuffer() : bytes_(kFirstCapacity) {}

  // Writing goes from `position` to `limit`; `flip` turns to reading what was written.
  NetByteBuffer& mark();
  NetByteBuffer& reset();  // back to the mark; std::runtime_error without one
  void clear();            // ready to write; every byte zero
  void rewind();
  NetByteBuffer& flip();
  int remaining() const { return limit_ - position_; }
  int position() const { return position_; }
  int limit() const { return limit_; }
  int capacity() const { return static_cast<int>(bytes_.size()); }
  int position(int n);
  int limit(int n);
  bool capacity(int n);               // at least n bytes; false for a flipped buffer or when memory runs out
  bool checkIndex(int n, bool grow);  // is there room for n more bytes?
  int skip(int n, bool grow);
  char* getBufferPtr(int i);  // null outside 0 to limit
  std::string_view view() const { return {bytes_.data() + position_, static_cast<size_t>(remaining())}; }

  void putChar(char v);
  void putShort(short v);
  void putInt(int v);
  void putUInt(unsigned int v);
  void putLongLong(long long v);
  void putULongLong(unsigned long long v);
  void putFloat(float v);
  bool putBytes(const char* src, int n);    // false when there is nothing to write
  void putBytes(NetByteBuffer& src);        // all of src up to its limit
  void putString(const char* text);         // length and text, both with the final zero
  void putString(const std::string& text);  // the same; an empty one is the length 0 alone
  bool putStringNoLength(const char* text, bool terminator);
  bool putStringNoLength(const std::string& text, bool terminator) {
    return putStringNoLength(text.c_str(), terminator);
  }
  template <std::integral Number>
  bool putStringNoLength(Number value, bool terminator) {  // in decimal
    return putStringNoLength(std::to_string(value).c_str(), terminator);
  }

  char getChar();
  short getShort();
  int getInt();
  unsigned int getUInt();
  long long getLongLong();
  unsigned long long getULongLong();
  float getFloat();
  void getBytes(char* dst, int n);
  void getString(char* dst, int n) { getBytes(dst, n); }
  // The text keeps the final zero that its length counts. A field length above 0: the text lies in a field that wide.
  void getString(std::string& out, int fieldLength);
  const char* getRawByte(int n);  // the next n bytes in place, until the buffer grows or is cleared

  // ---- kept for others: the game itself calls none of these ----
  bool hasRemaining() const { return position_ < limit_; }
  char* getPositionBufferPtr() { return getBufferPtr(position_); }
  void putStringTerminator() { putChar(0); }

 private:
  int moveTo(int64_t n);
  void put(uint64_t v, int width, const char* who);  // `who` is named when it does not fit
  uint64_t get(int width, const char* who);
  const char* take(int n, const char* who);
  bool resize(int64_t n);

  std::vector<char> bytes_;
  int position_ = 0, limit_ = kFirstCapacity, mark_ = -1;
  int used_ = 0;  // from here on every byte is zero, so that clearing a large buffer costs no more than its use
};

// Between this machine's byte order and the network's.
float htonf(float v);
uint64_t htonll(uint64_t v);

// ---- kept for others: the game itself calls none of these ----
float ntohf(float v);
uint64_t ntohll(uint64_t v);
