#pragma once

// Reads one kind of answer of the game server and tells the game of it. Handlers keep nothing between answers.
#include <string>

#include "net/net_response.h"

class AbstractProtocol {
 public:
  virtual ~AbstractProtocol() = default;
  virtual int getProtocol() const = 0;              // the number of the answer
  virtual bool process(NetResponse* response) = 0;  // false: not understood

 protected:
  // The next text, up to its first zero. A field width above 0: the text lies in a field that wide.
  static std::string text(NetResponse& response, int width = 0);
};
