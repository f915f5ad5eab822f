// Puts the stand-ins together, and what several of them need.
#include <unistd.h>

#include <random>

#include "engine/app/app.h"
#include "engine/core/log.h"
#include "platform/stand_ins.h"

namespace platform {

Services& services() {
  static Services all{makeDevice(), makeAnalytics(), makePush(), makeBilling(), makeAds(), makeSocial()};
  return all;
}

void later(std::function<void()> f) {
  // Twice through the queue: asked by a touch, the first turn still belongs to the same frame.
  engine::onMain([f = std::move(f)]() mutable { engine::onMain(std::move(f)); });
}

std::string randomHex(int bytes) {
  std::string text;
  for (int i = 0; i < bytes; ++i) {
    uint8_t byte = 0;
    if (getentropy(&byte, 1) != 0) byte = static_cast<uint8_t>(std::random_device{}());
    text += engine::strf("%02x", byte);
  }
  return text;
}

}  // namespace platform
