#pragma once

// The client's keys: the cipher state of its socket, the signatures of its web requests. Any thread.
#include <openssl/evp.h>

#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "net/net_byte_buffer.h"
#include "net/socket_cipher.h"

class NetCrypto {
 public:
  static NetCrypto* getInstance();  // keys from the configuration

  // The socket. Both directions start anew with the given key; every connection begins with `resetAesKey`.
  void resetAesKey();
  bool setAesKey(std::string_view key, std::string_view iv);  // 16 bytes each
  bool encryptASE(char* data, int len) { return encryptASE(data, data, len); }
  bool encryptASE(const char* from, char* to, int len);
  bool decryptASE(char* data, int len);

  // A key of the session's own; the server in use does not ask for one.
  std::string encryptRSA(std::string_view data) const;     // "" without a key or when it fails
  bool setRSAPublicKey2(std::string_view ivAndKey);        // 32 bytes or more
  bool encryptRequestCryptoKey(NetByteBuffer& buf) const;  // what was written, under the key set above
  static std::string generateRandKey(int len);

  // 40 lower-case hex digits.
  static std::string hmacSHA1(std::string_view data, std::string_view key);
  std::string hmacSHA1(std::string_view data) const { return hmacSHA1(data, webKey_); }  // with the web key

  // ---- kept for others: the game itself calls none of these ----
  bool setRSAPublicKey(std::string_view base64);
  EVP_PKEY* getRSAPublicKey() const { return rsa_.get(); }
  // `out` is cleared first and stands ready to be read. False for an empty text or one that is not base64.
  static bool base64Encode(std::string_view data, NetByteBuffer& out);
  static bool base64Decode(std::string_view text, NetByteBuffer& out);
  static std::string hashSHA1(std::string_view text);  // 40 lower-case hex digits

 private:
  NetCrypto();
  struct Free {
    void operator()(EVP_PKEY* k) const { EVP_PKEY_free(k); }
  };

  const std::string key_, iv_, webKey_;
  std::mutex lock_;
  net::SocketCipher cipher_;
  std::string serverKey_;  // IV and key, 16 bytes each
  std::unique_ptr<EVP_PKEY, Free> rsa_;
};

// Identifies a reward request: SHA-512 in 128 hex digits, "" for "".
std::string getUUID(std::string_view text);
