#pragma once

// The CRC-32 of packets, the same value as base::crc32. Table look-ups take half as long as the cipher itself; here the
// processor's carry-less multiplication does most of the work, where it has one.
#include <cstdint>
#include <string_view>

namespace net {

uint32_t packetCrc(std::string_view bytes);

}  // namespace net
