#pragma once

// The answers of the games: one JSON text each, whose member "rep" repeats the request and names the event. The event
// carries the jsonw::Document, during the call only; whoever listens looks at "retcode".
#include <span>
#include <string>

#include "base/json.h"
#include "session/abstract_protocol.h"

class PlayProtocol : public AbstractProtocol {
 public:
  bool process(NetResponse* response) final;
  static std::string readText(NetResponse* response);  // "" also when it is cut short

 protected:
  struct Reply {
    const char *rep, *event;
  };
  struct Names {
    std::span<const Reply> replies;
    const char* error;  // the event of everything that cannot be passed on; its texts:
    std::string empty, noRep, unknown;
  };
  explicit PlayProtocol(const Names& names) : names_(names) {}
  bool dispatch(const std::string& rep, jsonw::Document* answer) const;
  bool dispatchError(std::string text) const;  // false

 private:
  const Names& names_;
};

// "slotEnterEvent", "slotPayLinesEvent", "slotSpinEvent", "slotBetChangeEvent", "slotLeaveEvent"; "slotErrorEvent" with
// a std::string.
class SlotProtocol : public PlayProtocol {
 public:
  SlotProtocol() : PlayProtocol(names()) {}
  int getProtocol() const override { return 60007; }

  // ---- kept for others: the game itself calls none of these ----
  void dispacheSlotEvent(const std::string& rep, jsonw::Document* answer) const { dispatch(rep, answer); }
  void dispatchSlotErrorEvent(const std::string& text) const { dispatchError(text); }

 private:
  static const Names& names();
};

// "videoPokerInitEvent", ...LeaveEvent, ...PayTableEvent, ...DealEvent, ...DrawEvent, ...DoubleEvent, ...HighlowEvent,
// ...CollectEvent; "videoPokerErrorEvent" with a std::string.
class VideoPokerProtocol : public PlayProtocol {
 public:
  VideoPokerProtocol() : PlayProtocol(names()) {}
  int getProtocol() const override { return 60001; }

  // ---- kept for others: the game itself calls none of these ----
  void dispacheVideoPokerEvent(const std::string& rep, jsonw::Document* answer) const { dispatch(rep, answer); }
  void dispatchVideoPokerErrorEvent(const std::string& text) const { dispatchError(text); }

 private:
  static const Names& names();
};

// News for any screen: the event is "fc_" and the answer's "kind".
class FiveClickProtocol : public AbstractProtocol {
 public:
  int getProtocol() const override { return 60003; }
  bool process(NetResponse* response) override;
};
