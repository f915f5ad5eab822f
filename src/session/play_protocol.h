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

class SlotProtocol : public PlayProtocol {
 public:
  static constexpr char kEnter[] = "slotEnterEvent", kPayLines[] = "slotPayLinesEvent", kSpin[] = "slotSpinEvent";
  static constexpr char kBetChange[] = "slotBetChangeEvent", kLeave[] = "slotLeaveEvent";
  static constexpr char kError[] = "slotErrorEvent";  // with a std::string

  SlotProtocol() : PlayProtocol(names()) {}
  int getProtocol() const override { return 60007; }

  // ---- kept for others: the game itself calls none of these ----
  void dispacheSlotEvent(const std::string& rep, jsonw::Document* answer) const { dispatch(rep, answer); }
  void dispatchSlotErrorEvent(const std::string& text) const { dispatchError(text); }

 private:
  static const Names& names();
};

class VideoPokerProtocol : public PlayProtocol {
 public:
  static constexpr char kInit[] = "videoPokerInitEvent", kLeave[] = "videoPokerLeaveEvent";
  static constexpr char kPayTable[] = "videoPokerPayTableEvent", kDeal[] = "videoPokerDealEvent";
  static constexpr char kDraw[] = "videoPokerDrawEvent", kDouble[] = "videoPokerDoubleEvent";
  static constexpr char kHighLow[] = "videoPokerHighlowEvent", kCollect[] = "videoPokerCollectEvent";
  static constexpr char kError[] = "videoPokerErrorEvent";  // with a std::string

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
