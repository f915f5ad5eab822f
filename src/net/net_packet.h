#pragma once

// What requests and answers of the game socket share.
#include <cstdint>

#include "net/net_byte_buffer.h"
#include "net/packet_codec.h"

class NetPacket {
 public:
  virtual ~NetPacket() = default;
  virtual void clear();
  virtual NetByteBuffer& getByteBuffer() = 0;  // of a request: what to send; of an answer: what to read

  int getProtocol() const { return header_.protocol; }
  void setProtocol(int number) { header_.protocol = number; }
  bool isCompress() const { return compress_; }
  void setCompress(bool on) { compress_ = on; }
  int64_t getStartTime() const { return startTime_; }  // milliseconds of a steady clock
  void setStartTime(int64_t ms) { startTime_ = ms; }
  int64_t getEndTime() const { return endTime_; }
  void setEndTime(int64_t ms) { endTime_ = ms; }

  // ---- kept for others: the game itself calls none of these ----
  int getBodyLength() const { return header_.bodyLength; }

 protected:
  net::PacketHeader header_;
  bool compress_ = false;
  NetByteBuffer staging_;  // requests: header and body as written; answers: what has arrived
  NetByteBuffer output_;   // requests: the encrypted packet; answers: the body
  int64_t startTime_ = 0, endTime_ = 0;
};
