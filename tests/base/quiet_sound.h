#pragma once

// A sound file of silence.
#include <cstdint>
#include <string>

inline std::string quiet(uint32_t seconds) {  // 8000 bytes a second
  const auto number = [](uint32_t n) { return std::string(reinterpret_cast<const char*>(&n), 4); };
  const uint32_t size = seconds * 8000;
  return "RIFF" + number(36 + size) + "WAVEfmt " + number(16) + std::string("\1\0\1\0", 4) + number(8000) +
         number(8000) + std::string("\1\0\10\0", 4) + "data" + number(size) + std::string(size, '\x80');
}
