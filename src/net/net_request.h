#pragma once

// A packet to the game server: set the protocol number, write the body, hand it to `GameSocket::sendRequest`.
#include <string>

#include "net/net_packet.h"

class NetRequest : public NetPacket {
 public:
  NetRequest() { clear(); }
  void clear() override;

  void putChar(char v) { staging_.putChar(v); }
  void putShort(short v) { staging_.putShort(v); }
  void putInt(int v) { staging_.putInt(v); }
  void putUInt(unsigned int v) { staging_.putUInt(v); }
  void putLongLong(long long v) { staging_.putLongLong(v); }
  void putULongLong(unsigned long long v) { staging_.putULongLong(v); }
  void putFloat(float v) { staging_.putFloat(v); }
  bool putBytes(const char* src, int n) { return staging_.putBytes(src, n); }
  void putString(const char* text) { staging_.putString(text); }
  void putString(const std::string& text) { staging_.putString(text); }

  // The first call finishes and encrypts the packet, so requests must go out in the order of their first calls.
  NetByteBuffer& getByteBuffer() override;
  void pack() { getByteBuffer(); }  // encrypts at once, before the caller changes the keys

 private:
  void generateCRC32();  // pads the body and writes the header before it
  bool encryptPacket();  // into the buffer that is sent

  bool built_ = false;
};
