#pragma once

// How long the other side of a transfer has been silent. The library's own limit is on the average speed: it lets a
// server that has said something be silent for longer.
#include <curl/curl.h>

#include <chrono>
#include <utility>

namespace engine {

class Silence {
 public:
  Silence(CURL* transfer, std::chrono::seconds longest) : transfer_(transfer), longest_(longest) {}

  void begin() { since_ = Clock::now(); }  // there is a connection
  // Asked at least once a second, with the bytes of the bodies so far.
  bool tooLong(curl_off_t got, curl_off_t sent) {
    const auto now = Clock::now();
    long head = 0;
    curl_easy_getinfo(transfer_, CURLINFO_HEADER_SIZE, &head);
    const curl_off_t moved = head + got + sent;
    if (std::exchange(moved_, moved) != moved) since_ = now;
    return now > since_ && now - since_ >= longest_;
  }

 private:
  using Clock = std::chrono::steady_clock;
  CURL* transfer_;
  std::chrono::seconds longest_;
  Clock::time_point since_ = Clock::time_point::max();
  curl_off_t moved_ = 0;
};

}  // namespace engine
