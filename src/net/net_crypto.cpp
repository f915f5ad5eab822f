/*
 * Holds the client's keys in one shared object and applies them through the cipher helpers and
 * OpenSSL. Socket traffic runs through a single cipher whose state carries on from call to call,
 * so a connection starts with resetAesKey, and data must be encrypted and decrypted in stream
 * order. Key changes and both directions take the same lock. The hash and base64 functions keep no
 * state.
 */
#include "net/net_crypto.h"

#include <openssl/rsa.h>

#include <cstring>

#include "base/cipher.h"
#include "base/config.h"

namespace {

constexpr size_t kBlock = 16;
constexpr size_t kMaxRsaKey = 8192;

const unsigned char* raw(std::string_view s) {
  return reinterpret_cast<const unsigned char*>(s.data());
}

// A zero follows, for those who take it as a C string.
bool fill(NetByteBuffer& out, std::string_view bytes) {
  // Clearing first lifts the limit to the capacity, without which the buffer could not grow, and
  // supplies the zero that follows the bytes. On failure `out` stays empty of content.
  out.clear();
  const int size = static_cast<int>(bytes.size());
  if (bytes.empty() || !out.capacity(size + 1)) return false;
  std::memcpy(out.getBufferPtr(0), bytes.data(), bytes.size());
  out.limit(size);
  return true;
}

}  // namespace

NetCrypto* NetCrypto::getInstance() {
  static NetCrypto one;
  return &one;
}

// The cipher reads key_ and iv_, so these must stay declared before it in the class.
NetCrypto::NetCrypto()
    : key_(Config::config().socket.key),
      iv_(Config::config().socket.iv),
      webKey_(Config::config().web.key),
      cipher_(key_, iv_) {}

// Returns to the configured pair, not to the one last given to setAesKey.
void NetCrypto::resetAesKey() {
  setAesKey(key_, iv_);
}

bool NetCrypto::setAesKey(std::string_view key, std::string_view iv) {
  const std::lock_guard lock(lock_);
  return cipher_.restart(key, iv);
}

bool NetCrypto::encryptASE(const char* from, char* to, int len) {
  const std::lock_guard lock(lock_);
  return cipher_.encrypt(from, to, len);
}

bool NetCrypto::decryptASE(char* data, int len) {
  const std::lock_guard lock(lock_);
  return cipher_.decrypt(data, data, len);
}

bool NetCrypto::setRSAPublicKey(std::string_view base64) {
  const auto der = base::fromBase64(base64);
  if (!der || der->empty() || der->size() > kMaxRsaKey) return false;
  // d2i_PublicKey advances the pointer it is given, hence a separate variable. If parsing fails,
  // the previous key is gone; a text rejected above leaves it in place.
  const unsigned char* at = raw(*der);
  rsa_.reset(d2i_PublicKey(EVP_PKEY_RSA, nullptr, &at, static_cast<long>(der->size())));
  return rsa_ != nullptr;
}

std::string NetCrypto::encryptRSA(std::string_view data) const {
  const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
      rsa_ ? EVP_PKEY_CTX_new(rsa_.get(), nullptr) : nullptr, EVP_PKEY_CTX_free);
  EVP_PKEY_CTX* c = context.get();
  if (!c || EVP_PKEY_encrypt_init(c) <= 0 || EVP_PKEY_CTX_set_rsa_padding(c, RSA_PKCS1_PADDING) <= 0) return {};
  // Sized for the largest result, then cut to the real one. PKCS #1 padding takes at least 11
  // bytes, so a 2048-bit key accepts at most 245 bytes of data.
  std::string out(static_cast<size_t>(EVP_PKEY_get_size(rsa_.get())), '\0');
  size_t size = out.size();
  if (EVP_PKEY_encrypt(c, reinterpret_cast<unsigned char*>(out.data()), &size, raw(data), data.size()) <= 0) return {};
  out.resize(size);
  return out;
}

// Stores an AES IV followed by its key; no RSA is involved. Bytes after the first 32 are ignored,
// and a shorter input keeps the earlier pair.
bool NetCrypto::setRSAPublicKey2(std::string_view ivAndKey) {
  if (ivAndKey.size() < 2 * kBlock) return false;
  serverKey_ = ivAndKey.substr(0, 2 * kBlock);
  return true;
}

bool NetCrypto::encryptRequestCryptoKey(NetByteBuffer& buf) const {
  if (serverKey_.empty()) return false;
  // Pads to a full cipher block: position 20 skips 12 to reach 32, and the outer % 16 makes
  // position 32 skip 0. The flip then lets view cover everything from the start.
  buf.skip((16 - buf.position() % 16) % 16, true);
  buf.flip();
  const std::string_view server = serverKey_;
  const auto sealed = base::aesCbc(true, server.substr(kBlock), server.substr(0, kBlock), buf.view());
  if (!sealed) return false;
  std::memcpy(buf.getBufferPtr(0), sealed->data(), sealed->size());
  return true;
}

std::string NetCrypto::generateRandKey(int len) {
  return base::randomBytes(len);
}

bool NetCrypto::base64Encode(std::string_view data, NetByteBuffer& out) {
  return fill(out, base::toBase64(data));
}

bool NetCrypto::base64Decode(std::string_view text, NetByteBuffer& out) {
  const auto bytes = base::fromBase64(text);
  // A failed decode becomes an empty view, which fill answers with false.
  return fill(out, bytes ? std::string_view(*bytes) : std::string_view());
}

std::string NetCrypto::hashSHA1(std::string_view text) {
  return base::toHex(base::sha1(text));
}

std::string NetCrypto::hmacSHA1(std::string_view data, std::string_view key) {
  // The key comes first here but second in this function; both are string views, so the compiler
  // would not notice a swap.
  return base::toHex(base::hmacSha1(key, data));
}

// The result depends on the text alone, so the same text gives the same identifier.
std::string getUUID(std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (text.empty() || EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha512(), nullptr) != 1) return {};
  return base::toHex({reinterpret_cast<const char*>(digest), size});
}
