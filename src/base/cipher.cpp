#include "base/cipher.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <memory>

#include "engine/core/log.h"

namespace base {
namespace {

constexpr int kBlock = 16;  // AES block, and so the IV
constexpr int kShaBlock = 64;
constexpr char kHex[] = "0123456789abcdef";

const unsigned char* raw(std::string_view s) {
  return reinterpret_cast<const unsigned char*>(s.data());
}
unsigned char* raw(Bytes& s) {
  return reinterpret_cast<unsigned char*>(s.data());
}

// One context for each key size and thread, prepared once: that costs as much as encrypting a small packet.
EVP_CIPHER_CTX* context(bool large) {
  using Own = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
  const auto prepare = [](const EVP_CIPHER* kind) {
    Own c(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (c && EVP_CipherInit_ex(c.get(), kind, nullptr, nullptr, nullptr, 1) != 1) c.reset();
    return c;
  };
  thread_local const Own aes128 = prepare(EVP_aes_128_cbc()), aes256 = prepare(EVP_aes_256_cbc());
  return large ? aes256.get() : aes128.get();
}

std::string digest(const EVP_MD* kind, std::string_view data) {
  std::array<unsigned char, EVP_MAX_MD_SIZE> out{};
  unsigned size = 0;
  if (EVP_Digest(data.data(), data.size(), out.data(), &size, kind, nullptr) != 1) {
    engine::logf("the crypto library offers no digest");
    std::abort();  // every login, signature and checksum would be wrong
  }
  return {reinterpret_cast<char*>(out.data()), size};
}

bool isBase64(char c) {
  return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '+' || c == '/';
}

}  // namespace

std::optional<Bytes> aesCbc(bool encrypt, std::string_view key, std::string_view iv, std::string_view text) {
  if ((key.size() != 16 && key.size() != 32) || iv.size() != kBlock || text.size() % kBlock != 0) return std::nullopt;
  EVP_CIPHER_CTX* const c = context(key.size() == 32);
  if (!c || EVP_CipherInit_ex(c, nullptr, nullptr, raw(key), raw(iv), encrypt) != 1) return std::nullopt;
  EVP_CIPHER_CTX_set_padding(c, 0);
  Bytes out(text.size(), '\0');
  // The library counts in int: large texts go in pieces, the context keeps the chain.
  constexpr size_t kPiece = size_t{1} << 30;
  for (size_t at = 0; at < text.size(); at += kPiece) {
    const std::string_view piece = text.substr(at, kPiece);
    int done = 0;
    if (EVP_CipherUpdate(c, raw(out) + at, &done, raw(piece), static_cast<int>(piece.size())) != 1 ||
        static_cast<size_t>(done) != piece.size())
      return std::nullopt;
  }
  return out;
}

std::string md5(std::string_view data) {
  return digest(EVP_md5(), data);
}
std::string sha1(std::string_view data) {
  return digest(EVP_sha1(), data);
}

std::string hmacSha1(std::string_view key, std::string_view data) {
  std::string inner = key.size() > kShaBlock ? sha1(key) : std::string(key);
  inner.resize(kShaBlock, '\0');
  std::string outer = inner;
  for (char& c : inner) c ^= 0x36;
  for (char& c : outer) c ^= 0x5c;
  return sha1(outer + sha1(inner.append(data)));
}

std::string toHex(std::string_view bytes) {
  std::string out;
  out.reserve(bytes.size() * 2);
  for (const char c : bytes) {
    const auto b = static_cast<unsigned char>(c);
    out += kHex[b >> 4];
    out += kHex[b & 15];
  }
  return out;
}

std::optional<Bytes> fromHex(std::string_view hex) {
  if (hex.size() % 2 != 0) return std::nullopt;
  const auto value = [](char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
  };
  Bytes out;
  out.reserve(hex.size() / 2);
  for (size_t i = 0; i < hex.size(); i += 2) {
    const int high = value(hex[i]), low = value(hex[i + 1]);
    if (high < 0 || low < 0) return std::nullopt;
    out += static_cast<char>(high << 4 | low);
  }
  return out;
}

std::string toBase64(std::string_view bytes) {
  std::string out((bytes.size() + 2) / 3 * 4, '\0');
  EVP_EncodeBlock(raw(out), raw(bytes), static_cast<int>(bytes.size()));
  return out;
}

// The library lets blanks around the text and "=" inside it pass, and turns the padding into zeros.
std::optional<Bytes> fromBase64(std::string_view text) {
  const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=');
  if (text.size() > INT_MAX || !std::all_of(text.begin(), text.end() - padding, isBase64)) return std::nullopt;
  Bytes out(text.size() / 4 * 3, '\0');
  if (text.size() % 4 != 0 || EVP_DecodeBlock(raw(out), raw(text), static_cast<int>(text.size())) < 0)
    return std::nullopt;
  out.erase(out.size() - padding);
  return out;
}

uint32_t crc32(std::string_view bytes, uint32_t before) {
  return static_cast<uint32_t>(::crc32_z(before, raw(bytes), bytes.size()));
}

Bytes randomBytes(int count) {
  Bytes out(static_cast<size_t>(std::max(count, 0)), '\0');
  if (!out.empty() && RAND_bytes(raw(out), count) != 1) {
    engine::logf("the crypto library has no random numbers");
    std::abort();
  }
  return out;
}

}  // namespace base
