#include "net/aes256.h"

#include <algorithm>
#include <istream>
#include <iterator>
#include <ostream>
#include <stdexcept>

#include "base/cipher.h"

using Block = AES256_Base::Block;

namespace {

constexpr size_t kAesBlock = 16;
constexpr size_t kKey = 32;

void mix(Block& b, const Block& with) {
  for (size_t i = 0; i < kAesBlock; ++i) b[i] ^= with[i];
}

void increment(Block& counter) {  // the first byte is the lowest
  for (unsigned char& digit : counter) {
    if (++digit != 0) return;
  }
}

void append(std::string& out, const Block& b, size_t n = kAesBlock) {
  out.append(reinterpret_cast<const char*>(b.data()), n);
}

Block padded(std::string_view data, AES256::Padding_Mode mode) {
  Block b{};
  std::copy_n(data.begin(), std::min(data.size(), kAesBlock), b.begin());
  if (data.size() >= kAesBlock) return b;
  const auto pad = static_cast<unsigned char>(kAesBlock - data.size());
  if (mode == AES256::PKCS7) std::fill(b.begin() + data.size(), b.end(), pad);
  if (mode == AES256::AnsiX923) b.back() = pad;
  if (mode == AES256::Iso7816) b[data.size()] = 0x80;
  return b;
}

// How much of a last block is data; -1 when its padding is garbled.
int dataLength(const Block& b, AES256::Padding_Mode mode) {
  const auto zero = [](unsigned char c) { return c == 0; };
  const int pad = b.back();
  const int fromZeros = static_cast<int>(std::find_if_not(b.rbegin(), b.rend(), zero).base() - b.begin());
  if (mode == AES256::Zeros) return fromZeros;
  if (mode == AES256::Iso7816) return fromZeros > 0 && b[fromZeros - 1] == 0x80 ? fromZeros - 1 : -1;
  if (pad < 1 || pad > static_cast<int>(kAesBlock)) return -1;
  const int filler = mode == AES256::PKCS7 ? pad : 0;
  const bool sound = std::all_of(b.end() - pad, b.end() - 1, [filler](unsigned char c) { return c == filler; });
  return sound ? static_cast<int>(kAesBlock) - pad : -1;
}

std::string readAll(std::istream& in, const std::ostream& out, bool failedToo) {
  if (in.bad() || out.bad() || (failedToo && (in.fail() || out.fail())))
    throw std::invalid_argument("Bad input or output stream");
  return {std::istreambuf_iterator<char>(in), {}};
}

std::ostream& writeAll(std::ostream& out, const std::string& text) {
  out.write(text.data(), static_cast<std::streamsize>(text.size()));
  if (out.bad()) throw std::invalid_argument("Bad input or output stream");
  return out;
}

NetByteBuffer& fillWith(NetByteBuffer& out, std::string_view text) {
  out.clear();
  for (; !text.empty(); text.remove_prefix(std::min<size_t>(text.size(), NetByteBuffer::kMaxRun)))
    out.putBytes(text.data(), static_cast<int>(std::min<size_t>(text.size(), NetByteBuffer::kMaxRun)));
  return out.flip();
}

}  // namespace

// ---- One block

AES256_Base& AES256_Base::operator=(const AES256_Base& o) {
  set_key(std::string(o.key_));
  return *this;
}

void AES256_Base::set_key(std::string_view key) {
  if (key.size() < kKey) throw std::invalid_argument("Key must contain at least 32 bytes of data");
  key_ = key.substr(0, kKey);
  for (Context* context : {&encrypt_, &decrypt_}) {
    context->reset(EVP_CIPHER_CTX_new());
    EVP_CipherInit_ex(context->get(), EVP_aes_256_ecb(), nullptr, reinterpret_cast<const unsigned char*>(key_.data()),
                      nullptr, context == &encrypt_);
    EVP_CIPHER_CTX_set_padding(context->get(), 0);
  }
}

void AES256_Base::run(EVP_CIPHER_CTX* context, Block& b) {
  int done = 0;
  EVP_CipherUpdate(context, b.data(), &done, b.data(), kAesBlock);
}

// ---- Random bytes

AES256_PRNG::AES256_PRNG(std::string_view seed, std::string_view key)
    : cipher_(key.empty() ? base::randomBytes(kKey) : std::string(key)) {
  reseed(seed.empty() ? base::randomBytes(kAesBlock) : std::string(seed));
}

void AES256_PRNG::reseed(std::string_view seed) {
  if (seed.size() < kAesBlock) throw std::invalid_argument("Seed must consist of (at least) 16 bytes");
  std::copy_n(seed.begin(), kAesBlock, counter_.begin());
  pool_.clear();
}

std::string AES256_PRNG::get(int count) {
  const auto size = static_cast<size_t>(std::max(count, 0));
  while (pool_.size() < size) {
    Block b = counter_;
    cipher_.encrypt(b);
    increment(counter_);
    append(pool_, b);
  }
  const std::string bytes = pool_.substr(0, size);
  pool_.erase(0, size);
  return bytes;
}

// ---- Messages

AES256::AES256(std::string_view key, Chaining_Mode chaining, Padding_Mode padding) : cipher_(key), padding_(padding) {
  set_chaining_mode(chaining);
}

void AES256::set_chaining_mode(Chaining_Mode mode) {
  if (mode < ECB || mode > CTR) throw std::invalid_argument("Invalid chaining mode requested");
  mode_ = mode;
}

void AES256::set_IV(std::string_view iv) {
  if (iv.empty()) return;
  if (iv.size() < kAesBlock) throw std::invalid_argument("IV must contain at least 16 bytes of data");
  std::copy_n(iv.begin(), kAesBlock, iv_.begin());
}

// `n`: the bytes of data in the block, which only CFB-8 asks for.
void AES256::encryptBlock(Block& b, size_t n) {
  const Block plain = b;
  switch (mode_) {
    case ECB:
      return cipher_.encrypt(b);
    case CBC:
    case PCBC:
      mix(b, iv_);
      cipher_.encrypt(b);
      iv_ = b;
      if (mode_ == PCBC) mix(iv_, plain);
      return;
    case CFB128:
      cipher_.encrypt(iv_);
      mix(b, iv_);
      iv_ = b;
      return;
    case CFB8:
      return feedBytes(b, n, true);
    case OFB:
    case CTR:
      return mixKeyStream(b);
  }
}

void AES256::decryptBlock(Block& b, size_t n) {
  const Block sealed = b;
  switch (mode_) {
    case ECB:
      return cipher_.decrypt(b);
    case CBC:
    case PCBC:
      cipher_.decrypt(b);
      mix(b, iv_);
      iv_ = sealed;
      if (mode_ == PCBC) mix(iv_, b);
      return;
    case CFB128:
      cipher_.encrypt(iv_);
      mix(b, iv_);
      iv_ = sealed;
      return;
    case CFB8:
      return feedBytes(b, n, false);
    case OFB:
    case CTR:
      return mixKeyStream(b);
  }
}

void AES256::feedBytes(Block& b, size_t n, bool encrypting) {
  for (size_t i = 0; i < n; ++i) {
    Block key = iv_;
    cipher_.encrypt(key);
    const unsigned char before = b[i];
    b[i] ^= key[0];
    std::copy(iv_.begin() + 1, iv_.end(), iv_.begin());
    iv_.back() = encrypting ? b[i] : before;
  }
}

void AES256::mixKeyStream(Block& b) {
  Block key = iv_;
  cipher_.encrypt(key);
  if (mode_ == OFB) iv_ = key;
  if (mode_ == CTR) increment(iv_);
  mix(b, key);
}

std::string AES256::encryptBlocks(std::string_view text, bool last) {
  std::string out;
  out.reserve(text.size() + kAesBlock);
  const bool whole = uses_padding() && !last;  // a full last block is followed by one of padding
  for (size_t at = 0; at < text.size() || (at == text.size() && whole); at += kAesBlock) {
    const std::string_view data = text.substr(at, kAesBlock);
    Block b = padded(data, padding_);
    encryptBlock(b, data.size());
    append(out, b);
  }
  return out;
}

std::string AES256::decryptBlocks(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (size_t at = 0; at < text.size(); at += kAesBlock) {
    const std::string_view data = text.substr(at, kAesBlock);
    Block b = padded(data, padding_);
    decryptBlock(b, data.size());
    append(out, b, data.size());
  }
  return out;
}

void AES256::checkLength(size_t size, bool last) const {
  const bool chained = mode_ == CBC || mode_ == PCBC;
  const size_t least = chained && !last ? 2 * kAesBlock : kAesBlock;
  if (size < least || (uses_padding() && size % kAesBlock != 0))
    throw std::invalid_argument("Length of string to decrypt is incorrect");
}

std::string AES256::withoutPadding(std::string text, bool last) const {
  if (!uses_padding() || last || text.empty()) return text;
  const size_t before = text.size() - kAesBlock;
  const int data = dataLength(padded(std::string_view(text).substr(before), padding_), padding_);
  if (data < 0) throw std::invalid_argument("String to decrypt is garbled");
  text.erase(before + static_cast<size_t>(data));
  return text;
}

std::string AES256::encrypt(std::string_view text, bool last) {
  std::string out = encryptBlocks(text, last);
  if (!uses_padding()) out.resize(text.size());
  return out;
}

std::string AES256::decrypt(std::string_view text, bool last) {
  checkLength(text.size(), last);
  return withoutPadding(decryptBlocks(text), last);
}

std::ostream& AES256::encrypt(std::istream& in, std::ostream& out, bool last) {
  return writeAll(out, encrypt(readAll(in, out, true), last));
}

std::ostream& AES256::decrypt(std::istream& in, std::ostream& out, bool last) {
  const std::string text = readAll(in, out, false);
  if (uses_padding() && text.size() % kAesBlock != 0) throw std::invalid_argument("Bad input stream");
  return writeAll(out, withoutPadding(decryptBlocks(text), last));
}

NetByteBuffer& AES256::encrypt(const char* bytes, int count, NetByteBuffer& out, bool last) {
  return fillWith(out, encryptBlocks({bytes, static_cast<size_t>(std::max(count, 0))}, last));
}

NetByteBuffer& AES256::decrypt(const char* bytes, int count, NetByteBuffer& out, bool last) {
  const std::string_view text(bytes, static_cast<size_t>(std::max(count, 0)));
  checkLength(text.size(), last);
  std::string plain = decryptBlocks(text);
  if (uses_padding() && !last && padding_ == PKCS7) {
    const size_t pad = static_cast<unsigned char>(plain.back());
    plain.erase(plain.size() - std::min(pad, kAesBlock));
  }
  return fillWith(out, plain);
}
