#pragma once

// Answers of the socket server to the requests around a machine.
#include "base/json.h"
#include "engine/event.h"

inline bool isAccepted(engine::Event& event) {
  const auto* answer = event.data<jsonw::Document>();
  return answer && jsonw::getString(*answer, "rep") && jsonw::GetInt(*answer, "retcode") == 1;
}
