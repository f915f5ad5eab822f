#pragma once

// A packet from the game server: collects the bytes as they arrive, then its body is read field by field. It may be a
// bundle of several packets, which `hasNextPacket` walks through.
#include <string>

#include "net/net_packet.h"

class NetResponse : public NetPacket {
 public:
  static constexpr int kMaxLength = 16 << 20;  // of a body, packed or not

  NetResponse() { clear(); }
  void clear() override;
  NetByteBuffer& getByteBuffer() override { return output_; }

  int getRemainingSize() const;            // how much may be read next without touching the following packet
  bool putBytes(const char* data, int n);  // false: the stream is unusable
  bool isComplete() const { return complete_; }
  void increaseRC() { ++receiveCount_; }

  // Readers of the body; they throw std::logic_error (or a class derived from it) past its end.
  char getChar() { return output_.getChar(); }
  short getShort() { return output_.getShort(); }
  int getInt() { return output_.getInt(); }
  unsigned int getUInt() { return output_.getUInt(); }
  long long getLongLong() { return output_.getLongLong(); }
  unsigned long long getULongLong() { return output_.getULongLong(); }
  float getFloat() { return output_.getFloat(); }
  void getBytes(char* dst, int n) { output_.getBytes(dst, n); }
  void getString(char* dst, int n) { output_.getString(dst, n); }
  void getString(std::string& out, int fieldLength) { output_.getString(out, fieldLength); }
  const char* getRawByte(int n) { return output_.getRawByte(n); }
  int remaining() const { return output_.remaining(); }
  bool flip() { return output_.position(0) == 0; }  // read it from the start once more

  // For bundles (`isCompress`): steps to the next packet, whose body is then read as above.
  bool hasNextPacket();
  int getNextProtocol() const { return current_.protocol; }

  // ---- kept for others: the game itself calls none of these ----
  bool isValidHeader() const { return headerRead_; }
  int getCurrentSize() const { return staging_.position(); }
  int getRecevieCount() const { return receiveCount_; }
  int getBeforeProtocol() const { return beforeProtocol_; }
  void setBeforeProtocol(int number) { beforeProtocol_ = number; }

 private:
  bool decryptPacket();
  bool unCompress();

  bool complete_ = false, headerRead_ = false;
  int decrypted_ = 0;  // bytes of the staging buffer
  int beforeProtocol_ = -1, receiveCount_ = 0;
  net::PacketHeader current_;  // of the packet in the bundle that is being read
  int next_ = 0;               // where the following one begins
};
