#pragma once

// The cipher state of one end of a link: two AES-128-CBC streams, one per direction, each going on where its last block
// ended. Both start from the shared key and IV at every new connection.
#include <openssl/evp.h>

#include <memory>
#include <string_view>

namespace net {

class SocketCipher {
 public:
  SocketCipher(std::string_view key, std::string_view iv) { restart(key, iv); }
  bool restart(std::string_view key, std::string_view iv);  // 16 bytes each; else false and nothing changes

  // A positive multiple of 16 bytes; else false and nothing changes. `from` and `to` may be the same place.
  bool encrypt(const char* from, char* to, int size) { return run(send_.get(), from, to, size); }
  bool decrypt(const char* from, char* to, int size) { return run(receive_.get(), from, to, size); }

 private:
  struct Free {
    void operator()(EVP_CIPHER_CTX* c) const { EVP_CIPHER_CTX_free(c); }
  };
  using Stream = std::unique_ptr<EVP_CIPHER_CTX, Free>;
  static bool run(EVP_CIPHER_CTX* stream, const char* from, char* to, int size);
  Stream send_, receive_;
};

}  // namespace net
