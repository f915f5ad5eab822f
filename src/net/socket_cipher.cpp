#include "net/socket_cipher.h"

namespace net {
namespace {

const unsigned char* rawBytes(const char* p) {
  return reinterpret_cast<const unsigned char*>(p);
}

}  // namespace

bool SocketCipher::restart(std::string_view key, std::string_view iv) {
  if (key.size() != 16 || iv.size() != 16) return false;
  for (Stream* stream : {&send_, &receive_}) {
    if (!*stream) stream->reset(EVP_CIPHER_CTX_new());
    EVP_CIPHER_CTX* c = stream->get();
    if (!c || EVP_CipherInit_ex(c, EVP_aes_128_cbc(), nullptr, rawBytes(key.data()), rawBytes(iv.data()),
                                stream == &send_) != 1)
      return false;
    EVP_CIPHER_CTX_set_padding(c, 0);
  }
  return true;
}

bool SocketCipher::run(EVP_CIPHER_CTX* stream, const char* from, char* to, int size) {
  if (!stream || size <= 0 || size % 16 != 0) return false;
  int done = 0;
  return EVP_CipherUpdate(stream, reinterpret_cast<unsigned char*>(to), &done, rawBytes(from), size) == 1 &&
         done == size;
}

}  // namespace net
