#pragma once

// The few cryptographic tools that files and connections share; thin wrappers over the crypto library.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace base {

using Bytes = std::string;  // raw bytes

// AES in CBC mode without padding; key of 16 or 32 bytes, IV of 16, text a multiple of 16. Empty when any length is
// wrong.
std::optional<Bytes> aesCbc(bool encrypt, std::string_view key, std::string_view iv, std::string_view text);

std::string md5(std::string_view data);                             // 16 bytes
std::string sha1(std::string_view data);                            // 20 bytes
std::string hmacSha1(std::string_view key, std::string_view data);  // 20 bytes

std::string toHex(std::string_view bytes);  // lower case
std::optional<Bytes> fromHex(std::string_view hex);
std::string toBase64(std::string_view bytes);                 // "+", "/", padded
std::optional<Bytes> fromBase64(std::string_view text);       // strict: null for any other character or a wrong length
uint32_t crc32(std::string_view bytes, uint32_t before = 0);  // the zlib one
Bytes randomBytes(int count);                                 // from the crypto library

}  // namespace base
