#include "net/packet_crc.h"

#include <algorithm>

#include "base/cipher.h"

#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace net {

#ifdef __x86_64__
namespace {

// x^n modulo the CRC's polynomial, in the bit order (lowest power on top) and at the place that folding needs.
constexpr long long power(int n) {
  uint32_t v = 0x80000000;
  while (n-- > 0) v = v >> 1 ^ (v & 1 ? 0xEDB88320 : 0);
  return static_cast<long long>(v) << 1;
}

#define FOLDING [[gnu::target("pclmul,sse4.1")]]

FOLDING __m128i load(const char* p) {
  return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p));
}
// Moves `v` forward over as many bits as `by` was made for, onto `next`.
FOLDING __m128i fold(__m128i v, __m128i by, __m128i next) {
  const __m128i low = _mm_clmulepi64_si128(v, by, 0x00), high = _mm_clmulepi64_si128(v, by, 0x11);
  return _mm_xor_si128(_mm_xor_si128(low, high), next);
}

// Shortens a run of 64 bytes or more to one of 16 to 31 with the same remainder.
FOLDING std::string_view foldRun(std::string_view bytes, char* rest) {
  const __m128i by512 = _mm_set_epi64x(power(512 - 32), power(512 + 32));
  const __m128i by128 = _mm_set_epi64x(power(128 - 32), power(128 + 32));
  const char* p = bytes.data();
  const char* end = p + bytes.size();
  __m128i v[4] = {_mm_xor_si128(load(p), _mm_cvtsi32_si128(-1)), load(p + 16), load(p + 32), load(p + 48)};
  for (p += 64; end - p >= 64; p += 64) {
    for (int i = 0; i < 4; ++i) v[i] = fold(v[i], by512, load(p + 16 * i));
  }
  __m128i all = fold(fold(fold(v[0], by128, v[1]), by128, v[2]), by128, v[3]);
  for (; end - p >= 16; p += 16) all = fold(all, by128, load(p));
  _mm_storeu_si128(reinterpret_cast<__m128i*>(rest), all);
  std::copy(p, end, rest + 16);
  return {rest, 16 + static_cast<size_t>(end - p)};
}

}  // namespace

uint32_t packetCrc(std::string_view bytes) {
  static const bool able = __builtin_cpu_supports("pclmul") && __builtin_cpu_supports("sse4.1");
  if (!able || bytes.size() < 64) return base::crc32(bytes);
  char rest[31];
  return base::crc32(foldRun(bytes, rest), 0xFFFFFFFF);  // the start value is folded in already
}

#else

uint32_t packetCrc(std::string_view bytes) {
  return base::crc32(bytes);
}

#endif

}  // namespace net
