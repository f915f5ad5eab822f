#pragma once

// What every event named "FB::EVENT::..." carries.
#include <string>

struct FacebookResult {
  int code = 0;  // 0 success or an answer, 1 failed, refused or cancelled
  std::string data{};
};
