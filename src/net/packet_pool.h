#pragma once

// Packets that are used again, so that a long session makes only a few. Any thread.
#include <deque>
#include <memory>
#include <mutex>

template <class Packet>
class PacketPool {
 public:
  std::unique_ptr<Packet> take();  // cleared; null once the pool is closed
  void give(std::unique_ptr<Packet> packet);
  void close();      // deletes its packets, and from now on all that come back
  int made() const;  // and not yet deleted

 private:
  mutable std::mutex lock_;
  std::deque<std::unique_ptr<Packet>> free_;
  int made_ = 0;
  bool closed_ = false;
};

template <class Packet>
std::unique_ptr<Packet> PacketPool<Packet>::take() {
  std::unique_ptr<Packet> packet;
  {
    const std::lock_guard lock(lock_);
    if (closed_) return nullptr;
    if (free_.empty()) {
      ++made_;
    } else {
      packet = std::move(free_.front());
      free_.pop_front();
    }
  }
  if (!packet) return std::make_unique<Packet>();
  packet->clear();
  return packet;
}

template <class Packet>
void PacketPool<Packet>::give(std::unique_ptr<Packet> packet) {
  if (!packet) return;
  const std::lock_guard lock(lock_);
  if (closed_) {
    --made_;
  } else {
    free_.push_back(std::move(packet));
  }
}

template <class Packet>
void PacketPool<Packet>::close() {
  const std::lock_guard lock(lock_);
  closed_ = true;
  made_ -= static_cast<int>(free_.size());
  free_.clear();
}

template <class Packet>
int PacketPool<Packet>::made() const {
  const std::lock_guard lock(lock_);
  return made_;
}
