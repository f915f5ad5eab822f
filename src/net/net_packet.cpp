/*
 * Returns a packet to its empty state, both buffers zeroed.
 */
#include "net/net_packet.h"

void NetPacket::clear() {
  header_ = {};
  compress_ = false;
  staging_.clear();
  output_.clear();
  startTime_ = endTime_ = 0;
}
