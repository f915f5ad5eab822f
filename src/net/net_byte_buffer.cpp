/*
 * Keeps a byte vector with one cursor that serves both writing and reading. Numbers and byte runs
 * are stored after checkIndex has found or made room; reads go through take, which checks what
 * remains and then advances. Throughout, 0 <= position <= limit <= capacity, and the mark is -1 or
 * not beyond the position. A buffer is written, flipped, then read; while its limit lies below its
 * capacity it cannot grow, so it has to be cleared before it is filled afresh.
 */
#include "net/net_byte_buffer.h"

#include <bit>
#include <cstring>
#include <limits>
#include <new>
#include <stdexcept>

#include "engine/core/log.h"

NetByteBuffer& NetByteBuffer::mark() {
  mark_ = position_;
  return *this;
}

NetByteBuffer& NetByteBuffer::reset() {
  if (mark_ < 0) throw std::runtime_error("Mark is negative");
  position_ = mark_;
  return *this;
}

void NetByteBuffer::clear() {
  // Bytes from used_ on are zero already, so this leaves the whole buffer zero. Code that pads by
  // skipping relies on that.
  std::fill_n(bytes_.begin(), used_, '\0');
  position_ = used_ = 0;
  limit_ = capacity();
  mark_ = -1;
}

void NetByteBuffer::rewind() {
  position_ = 0;
  mark_ = -1;
}

NetByteBuffer& NetByteBuffer::flip() {
  // The limit has to take the old position before rewind sets it to 0.
  limit_ = position_;
  rewind();
  return *this;
}

// Takes 64 bits so that a sum such as position_ + n cannot wrap before the range check. The limit
// itself is a valid target; moving back past the mark drops the mark.
int NetByteBuffer::moveTo(int64_t n) {
  if (n < 0 || n > limit_) throw std::invalid_argument("New Position Error");
  position_ = static_cast<int>(n);
  if (mark_ > position_) mark_ = -1;
  return position_;
}

int NetByteBuffer::position(int n) {
  return moveTo(n);
}

// Lowering the limit pulls the position along and drops a mark beyond it. The bytes past it stay,
// and used_ still counts them for clear.
int NetByteBuffer::limit(int n) {
  if (n < 0 || n > capacity()) throw std::invalid_argument("New Limit Error");
  limit_ = n;
  if (position_ > n) position_ = n;
  if (mark_ > n) mark_ = -1;
  return n;
}

// Only the bytes before the position survive; those behind it are zero in the new block, hence
// used_ drops to the position. The old block is replaced last, so a failed allocation changes
// nothing. After success, pointers taken earlier are dead.
bool NetByteBuffer::resize(int64_t n) {
  if (n > std::numeric_limits<int>::max()) return false;
  try {
    std::vector<char> larger(static_cast<size_t>(n));
    std::copy_n(bytes_.begin(), position_, larger.begin());
    bytes_ = std::move(larger);
  } catch (const std::bad_alloc&) {
    return false;
  }
  limit_ = capacity();
  used_ = position_;
  engine::notef("Drovantica Resize Byte Buffer = %d", limit_);
  return true;
}

bool NetByteBuffer::capacity(int n) {
  if (n < capacity()) return true;
  // A limit below the capacity means that there is content to read or a bound to respect, and
  // resize would lose what lies past the position.
  return limit_ == capacity() && resize(n);
}

bool NetByteBuffer::checkIndex(int n, bool grow) {
  if (n <= remaining()) return true;
  if (!grow || limit_ != capacity()) return false;
  const int64_t now = capacity(), more = n;
  // Grows to two and a half times the capacity, plus two and a half times the request if that is
  // too little. From capacity 4096 and position 100, n = 5000 gives 10240, while n = 20000 gives
  // 10240 + 50000 = 60240. The sums need 64 bits; resize refuses a result beyond int.
  int64_t size = 2 * now + now / 2;
  if (size < position_ + more) size += 2 * more + more / 2;
  return resize(size);
}

// A negative n steps back. Missing room throws std::out_of_range with grow, but
// std::invalid_argument from moveTo without it. Skipped bytes are not written; in a cleared buffer
// they are zero.
int NetByteBuffer::skip(int n, bool grow) {
  if (grow && !checkIndex(n, true)) throw std::out_of_range("int NetByteBuffer::skip(int, bool)");
  return moveTo(int64_t{position_} + n);
}

// An index equal to the limit gives the end pointer. The pointer holds only until the buffer
// grows.
char* NetByteBuffer::getBufferPtr(int i) {
  if (i < 0 || i > limit_) return nullptr;
  used_ = std::max(used_, limit_);  // whoever asks may write there
  return bytes_.data() + i;
}

// Stores the low `width` bytes of v, highest first: 258 in width 4 becomes 0, 0, 1, 2. Negative
// values arrive sign-extended and lose only the surplus upper bytes, so putShort(-2) stores FF FE.
void NetByteBuffer::put(uint64_t v, int width, const char* who) {
  if (!checkIndex(width, true)) throw std::out_of_range(who);
  for (int shift = 8 * (width - 1); shift >= 0; shift -= 8) bytes_[position_++] = static_cast<char>(v >> shift);
  used_ = std::max(used_, position_);
}

void NetByteBuffer::putChar(char v) {
  put(static_cast<uint64_t>(v), 1, "void NetByteBuffer::putChar(char)");
}
void NetByteBuffer::putShort(short v) {
  put(static_cast<uint64_t>(v), 2, "void NetByteBuffer::putShort(short)");
}
void NetByteBuffer::putInt(int v) {
  put(static_cast<uint64_t>(v), 4, "void NetByteBuffer::putInt(int)");
}
void NetByteBuffer::putUInt(unsigned int v) {
  put(v, 4, "void NetByteBuffer::putUInt(unsigned int)");
}
void NetByteBuffer::putLongLong(long long v) {
  put(static_cast<uint64_t>(v), 8, "void NetByteBuffer::putLongLong(long long)");
}
void NetByteBuffer::putULongLong(unsigned long long v) {
  put(v, 8, "void NetByteBuffer::putULongLong(unsigned long long)");
}
void NetByteBuffer::putFloat(float v) {
  put(std::bit_cast<uint32_t>(v), 4, "void NetByteBuffer::putFloat(float)");
}

bool NetByteBuffer::putBytes(const char* src, int n) {
  if (!src || n <= 0) return false;
  if (n > kMaxRun || !checkIndex(n, true)) throw std::out_of_range("bool NetByteBuffer::putBytes(const char *, int)");
  std::memmove(bytes_.data() + position_, src, static_cast<size_t>(n));
  position_ += n;
  used_ = std::max(used_, position_);
  return true;
}

// Rewinds src and leaves it at position 0, whatever had been read from it. An empty src adds
// nothing.
void NetByteBuffer::putBytes(NetByteBuffer& src) {
  src.moveTo(0);
  if (!checkIndex(src.limit(), true)) throw std::out_of_range("void NetByteBuffer::putBytes(NetByteBuffer &)");
  putBytes(src.bytes_.data(), src.limit());
}

void NetByteBuffer::putString(const char* text) {
  if (!text) return;
  const size_t length = std::strlen(text);
  // Checked before the length goes out, so that an oversized text leaves no length without its
  // bytes.
  if (length >= kMaxRun) throw std::out_of_range("void NetByteBuffer::putString(const char *)");
  const int size = static_cast<int>(length) + 1;
  // "abc" takes 8 bytes: the number 4, then the three letters and the zero.
  putInt(size);
  putBytes(text, size);
}

void NetByteBuffer::putString(const std::string& text) {
  if (text.empty()) {
    putInt(0);
  } else {
    // Going through c_str, a text with a zero inside is cut there.
    putString(text.c_str());
  }
}

bool NetByteBuffer::putStringNoLength(const char* text, bool terminator) {
  if (!text) return false;
  const size_t length = std::strlen(text) + (terminator ? 1 : 0);
  // Capped before the cast, since a huge length could turn negative and come back as false instead
  // of throwing.
  return putBytes(text, static_cast<int>(std::min<size_t>(length, kMaxRun + 1)));  // above the limit it throws
}

// Callers must rule out a negative n: it would pass the check and move the position back.
const char* NetByteBuffer::take(int n, const char* who) {
  if (n > remaining()) throw std::out_of_range(who);  // never position + n, which may pass the range of int
  const char* at = bytes_.data() + position_;
  position_ += n;
  return at;
}

uint64_t NetByteBuffer::get(int width, const char* who) {
  const char* at = take(width, who);
  uint64_t v = 0;
  // Without the unsigned cast, a byte of 0x80 or more could be sign-extended and overwrite the
  // higher bytes with ones.
  for (int i = 0; i < width; ++i) v = v << 8 | static_cast<unsigned char>(at[i]);
  return v;
}

char NetByteBuffer::getChar() {
  return static_cast<char>(get(1, "char NetByteBuffer::getChar()"));
}
short NetByteBuffer::getShort() {
  return static_cast<short>(get(2, "short NetByteBuffer::getShort()"));
}
int NetByteBuffer::getInt() {
  return static_cast<int>(get(4, "int NetByteBuffer::getInt()"));
}
unsigned int NetByteBuffer::getUInt() {
  return static_cast<unsigned int>(get(4, "unsigned int NetByteBuffer::getUInt()"));
}
long long NetByteBuffer::getLongLong() {
  return static_cast<long long>(get(8, "long long NetByteBuffer::getLongLong()"));
}
unsigned long long NetByteBuffer::getULongLong() {
  return get(8, "unsigned long long NetByteBuffer::getULongLong()");
}
float NetByteBuffer::getFloat() {
  return std::bit_cast<float>(static_cast<uint32_t>(get(4, "float NetByteBuffer::getFloat()")));
}

void NetByteBuffer::getBytes(char* dst, int n) {
  if (!dst) throw std::invalid_argument("Buffer is null");
  if (n < 0) throw std::invalid_argument("len is zero or negative");
  std::memcpy(dst, take(n, "void NetByteBuffer::getBytes(char *const, int)"), static_cast<size_t>(n));
}

void NetByteBuffer::getString(std::string& out, int fieldLength) {
  const int n = getInt();
  if (n < 0) throw std::invalid_argument("len is zero or negative");
  out.clear();
  const int64_t start = position_;
  out.assign(take(n, "void NetByteBuffer::getString(std::string &, int)"), static_cast<size_t>(n));
  // The field is measured from behind the length: with fieldLength 32 and a text of 5 bytes the
  // cursor ends 32 past start. A field no wider than the text is ignored.
  if (fieldLength > n) moveTo(start + fieldLength);
}

const char* NetByteBuffer::getRawByte(int n) {
  if (n < 0) throw std::invalid_argument("len is zero or negative");
  return take(n, "const char *NetByteBuffer::getRawByte(int)");
}

uint64_t htonll(uint64_t v) {
  if constexpr (std::endian::native == std::endian::little) v = __builtin_bswap64(v);
  return v;
}
// Swapping bytes is its own inverse, so one function serves both directions.
uint64_t ntohll(uint64_t v) {
  return htonll(v);
}

// The swapped bits travel as a float here; they may spell a signalling NaN, so only copy such a value, never compute.
float htonf(float v) {
  uint32_t bits = std::bit_cast<uint32_t>(v);
  if constexpr (std::endian::native == std::endian::little) bits = __builtin_bswap32(bits);
  return std::bit_cast<float>(bits);
}
float ntohf(float v) {
  return htonf(v);
}
