#pragma once

// The keys of the committed settings, whatever folder the tests run in.
#include <string>

#include "base/config.h"
#include "net/packet_codec.h"
#include "tests/paths.h"

inline const Config& settings() {
  static const Config c = loadConfig(sourceDir() + "/config/loopback.json");
  return c;
}

// The server's end of a link.
inline net::PacketCodec serverCodec() {
  return {settings().socket.key, settings().socket.iv};
}
