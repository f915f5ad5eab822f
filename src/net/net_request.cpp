/*
 * Collects a body behind room for its header, then pads, seals and encrypts it once, when the
 * bytes are first asked for.
 */
#include "net/net_request.h"

#include "net/net_crypto.h"

void NetRequest::clear() {
  NetPacket::clear();
  // Reserves the 24 header bytes that generateCRC32 fills in later.
  staging_.skip(net::PacketHeader::kSize, true);
  built_ = false;
}

// Always a single packet: the server takes requests marked for compression as they are.
void NetRequest::generateCRC32() {
  const int data = staging_.position() - net::PacketHeader::kSize;
  // A body of 20 bytes gets 4 of padding, for 48 in all.
  staging_.skip(net::padFor(data), true);
  staging_.flip();
  header_ = net::finishPacket(staging_.getBufferPtr(0), getProtocol(), data);
}

bool NetRequest::encryptPacket() {
  output_.skip(staging_.limit(), true);
  output_.flip();
  return NetCrypto::getInstance()->encryptASE(staging_.getBufferPtr(0), output_.getBufferPtr(0), output_.limit());
}

NetByteBuffer& NetRequest::getByteBuffer() {
  if (!built_) {
    generateCRC32();
    // A failed encryption leaves nothing to send, and built_ prevents another attempt.
    if (!encryptPacket()) output_.limit(0);
    built_ = true;
  }
  output_.position(0);
  return output_;
}
