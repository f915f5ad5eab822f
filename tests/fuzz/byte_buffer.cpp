// Any order of calls with any numbers: the cursor stays inside the storage, and what does not fit throws.
#include <cstdlib>
#include <cstring>
#include <stdexcept>

#include "net/net_byte_buffer.h"

namespace {

void call(NetByteBuffer& b, int what, int n) {
  static char room[1 << 13];
  std::string text;
  const int small = n & 0x1FFF;
  switch (what % 24) {
    case 0:
      return b.clear();
    case 1:
      return b.rewind();
    case 2:
      b.flip();
      return;
    case 3:
      b.mark();
      return;
    case 4:
      b.reset();
      return;
    case 5:
      b.position(n);
      return;
    case 6:
      b.limit(n);
      return;
    case 7:
      b.capacity(small);
      return;
    case 8:
      b.skip(n, false);
      return;
    case 9:
      b.skip(small, true);
      return;
    case 10:
      return b.putInt(n);
    case 11:
      return b.putLongLong(n);
    case 12:
      b.putBytes(room, small);
      return;
    case 13:
      return b.putString(std::string(static_cast<size_t>(small) % 300, 'x'));
    case 14:
      b.putStringNoLength(n, true);
      return;
    case 15:
      b.getChar();
      return;
    case 16:
      b.getShort();
      return;
    case 17:
      b.getInt();
      return;
    case 18:
      b.getLongLong();
      return;
    case 19:
      b.getFloat();
      return;
    case 20:
      return b.getBytes(room, n < 0 ? n : small);
    case 21:
      return b.getString(text, n);
    case 22: {
      const char* p = b.getRawByte(n);
      std::memcpy(room, p, static_cast<size_t>(n) % sizeof room);
      return;
    }
    case 23:
      if (char* p = b.getBufferPtr(n); p && n < b.capacity()) *p = 1;
      return;
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  NetByteBuffer b;
  for (; size >= 5 && b.capacity() < 1 << 17; data += 5, size -= 5) {
    int n = 0;
    std::memcpy(&n, data + 1, sizeof n);
    try {
      call(b, data[0], n);
    } catch (const std::logic_error&) {
    } catch (const std::runtime_error&) {
    }
    if (b.position() < 0 || b.position() > b.limit() || b.limit() > b.capacity()) std::abort();
  }
  return 0;
}
