#pragma once

// Hears what the web server says about a player who has run out of coins, and brings an offer.
#include "base/json.h"
#include "base/singleton.h"
#include "engine/core/event.h"

class GameEvent : public Singleton<GameEvent> {
 public:
  GameEvent();

 private:
  void onWebResponseAllinLog(const jsonw::Document* answer);

  engine::Listeners listeners_;
};
