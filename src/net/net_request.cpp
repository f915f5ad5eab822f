#include "net/net_request.h"

#include "net/net_crypto.h"

void NetRequest::clear() {
  NetPacket::clear();
  staging_.skip(net::PacketHeader::kSize, true);
  built_ = false;
}

NetByteBuffer& NetRequest::getByteBuffer() {
  if (!built_) {
    const int data = staging_.position() - net::PacketHeader::kSize;
    staging_.skip(net::padFor(data), true);
    staging_.flip();
    header_ = net::finishPacket(staging_.getBufferPtr(0), getProtocol(), data);
    output_.skip(staging_.limit(), true);
    output_.flip();
    // Always a single packet: the server takes requests marked for compression as they are.
    const bool sealed =
        NetCrypto::getInstance()->encryptASE(staging_.getBufferPtr(0), output_.getBufferPtr(0), output_.limit());
    if (!sealed) output_.limit(0);
    built_ = true;
  }
  output_.position(0);
  return output_;
}
