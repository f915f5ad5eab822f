#include "session/abstract_protocol.h"

std::string AbstractProtocol::text(NetResponse& response, int width) {
  std::string text;
  response.getString(text, width);
  return text.substr(0, text.find('\0'));  // the length counts the final zero
}
