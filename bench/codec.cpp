// What framing and checksum add to the bare cipher: packets sent per second against the crypto library on the same
// bytes. From 1 kB up the ratio should be 0.7 or more.
#include <openssl/evp.h>

#include <algorithm>
#include <cstdio>
#include <string>

#include "base/config.h"
#include "bench/timing.h"
#include "net/net_request.h"
#include "net/packet_codec.h"
#include "tests/paths.h"

int main() {
  const Config& config = loadConfig(sourceDir() + "/config/loopback.json");
  const auto* key = reinterpret_cast<const unsigned char*>(config.socket.key.data());
  const auto* iv = reinterpret_cast<const unsigned char*>(config.socket.iv.data());
  net::PacketCodec codec(config.socket.key, config.socket.iv);
  NetRequest request;
  EVP_CIPHER_CTX* bare = EVP_CIPHER_CTX_new();
  EVP_EncryptInit_ex(bare, EVP_aes_128_cbc(), nullptr, key, iv);

  std::printf("%8s %12s %14s %14s\n", "bytes", "cipher MB/s", "server's ratio", "client's ratio");
  for (const int size : {100, 1000, 16000, 256000}) {
    const std::string data(static_cast<size_t>(size), 'd');
    const int whole = net::PacketHeader::kSize + size + net::padFor(size);
    std::string block(static_cast<size_t>(whole), 'd');
    auto* bytes = reinterpret_cast<unsigned char*>(block.data());
    double cipher = 1, server = 1, client = 1;
    for (int round = 0; round < 7; ++round) {  // in turns, so that all see the same machine; the best counts
      cipher = std::min(cipher, timed([&] {
                          int done = 0;
                          EVP_EncryptUpdate(bare, bytes, &done, bytes, whole);
                        }));
      server = std::min(server, timed([&] { codec.encode(60007, data); }));
      client = std::min(client, timed([&] {
                          request.clear();
                          request.setProtocol(60006);
                          request.putBytes(data.data(), size);
                          request.getByteBuffer();
                        }));
    }
    std::printf("%8d %12.0f %14.2f %14.2f\n", size, whole / cipher / 1e6, cipher / server, cipher / client);
  }
  EVP_CIPHER_CTX_free(bare);
}
