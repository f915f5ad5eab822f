/*
 * Gathers a packet from the stream, decrypting whole blocks in place as they arrive. Once the
 * header is readable it fixes the total length, and when that many bytes are decrypted the body
 * moves to the output buffer, inflated if needed. A caller feeds putBytes with at most
 * getRemainingSize bytes, because completion needs an exact match. A bundle's packets are then
 * visited with hasNextPacket.
 */
#include "net/net_response.h"

#include <zlib.h>

#include <cstring>
#include <stdexcept>

#include "net/net_crypto.h"

using net::PacketHeader;

namespace {

// Room for exactly n bytes, to be filled from outside.
bool makeRoom(NetByteBuffer& buffer, int n) {
  // Clearing first also restores the limit, as a buffer with a lowered one refuses to grow.
  buffer.clear();
  if (!buffer.capacity(n)) return false;
  buffer.limit(n);
  return true;
}

}  // namespace

void NetResponse::clear() {
  NetPacket::clear();
  complete_ = headerRead_ = false;
  decrypted_ = receiveCount_ = next_ = 0;
  beforeProtocol_ = -1;
  current_ = {};
}

int NetResponse::getRemainingSize() const {
  // No packet is shorter than two cipher blocks, and these hold the header.
  const int size = headerRead_ ? PacketHeader::kSize + header_.bodyLength : 32;
  return size - staging_.position();
}

bool NetResponse::putBytes(const char* data, int n) {
  try {
    if (!staging_.putBytes(data, n) || !decryptPacket()) return false;
  } catch (const std::out_of_range&) {
    return false;  // no memory
  }
  if (!headerRead_ && decrypted_ >= PacketHeader::kSize) {
    header_ = PacketHeader::read(staging_.getBufferPtr(0));
    // Checked before bodyLength is used for any size.
    if (!header_.sound(kMaxLength)) return false;
    headerRead_ = true;
    compress_ = header_.magic == PacketHeader::kBundle;
  }
  if (!headerRead_ || decrypted_ != PacketHeader::kSize + header_.bodyLength) return true;
  return complete_ = unCompress();
}

bool NetResponse::decryptPacket() {
  // An incomplete block waits: with 50 bytes received and 32 decrypted, 16 are decrypted now and 2
  // stay.
  const int blocks = (staging_.position() - decrypted_) / 16 * 16;
  if (blocks == 0) return true;
  if (!NetCrypto::getInstance()->decryptASE(staging_.getBufferPtr(decrypted_), blocks)) return false;
  decrypted_ += blocks;
  return true;
}

bool NetResponse::unCompress() {
  const char* body = staging_.getBufferPtr(PacketHeader::kSize);
  const int packed = header_.bodyLength - header_.padLength;
  // A bundle whose packed size is not below its inflated size is taken as stored plain. This
  // branch copies the pad too, so remaining counts it.
  if (!compress_ || packed >= header_.dataLength) {
    if (!makeRoom(output_, header_.bodyLength)) return false;
    std::memcpy(output_.getBufferPtr(0), body, static_cast<size_t>(header_.bodyLength));
    return true;
  }
  if (!makeRoom(output_, header_.dataLength)) return false;
  uLongf size = static_cast<uLongf>(header_.dataLength);
  const int result = uncompress(reinterpret_cast<Bytef*>(output_.getBufferPtr(0)), &size,
                                reinterpret_cast<const Bytef*>(body), static_cast<uLong>(packed));
  // zlib sets size to what it really wrote; a body shorter than announced is a failure.
  return result == Z_OK && size == static_cast<uLongf>(header_.dataLength);
}

bool NetResponse::hasNextPacket() {
  if (!compress_ || !complete_ || next_ > output_.limit()) return false;
  // Starts from next_, so it does not matter how much of the previous body was read.
  output_.position(next_);
  // More than a header must be left, so a rest of 24 bytes or fewer ends the walk.
  if (output_.remaining() <= PacketHeader::kSize) return false;
  current_ = PacketHeader::read(output_.getRawByte(PacketHeader::kSize));
  const bool known = current_.magic == PacketHeader::kSingle || current_.magic == PacketHeader::kBundle;
  if (!known || current_.dataLength < 0 || current_.bodyLength < 0 || current_.bodyLength > output_.remaining()) {
    // Tells a malformed packet from the plain end, where the protocol of the last packet remains.
    current_.protocol = -1;
    return false;
  }
  // The header has been consumed by now: a first packet with a body of 40 gives 24 + 40 = 64.
  next_ = output_.position() + current_.bodyLength;
  return true;
}
