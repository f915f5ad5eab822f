#pragma once

// Runs the errands of the layers below, which do not know the web server's questions or each other: posts diagnostic
// lines, the device's facts and the install report, and tells the catalogue of machines which downloads have ended.
// Made once at the start.
#include "base/singleton.h"
#include "engine/core/event.h"

class WebErrands : public Singleton<WebErrands> {
 public:
  WebErrands();
  ~WebErrands();

 private:
  engine::Listeners listeners_;
};
