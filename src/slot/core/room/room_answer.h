#pragma once

// Answers of the socket server to the requests around a machine.
#include "base/json.h"

inline bool checkSlotRetCode(const jsonw::Document* answer) {
  return answer && jsonw::getString(*answer, "rep") && jsonw::GetInt(*answer, "retcode") == 1;
}
