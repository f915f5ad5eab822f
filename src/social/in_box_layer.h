#pragma once

// The inbox: gifts from the casino, from friends, and a video ad that pays. The server books each gift when the player
// takes it; one that could not be taken waits on.
#include <deque>
#include <map>
#include <vector>

#include "session/facebook_result.h"
#include "social/in_box_table_view_controller.h"
#include "ui/popup_layer.h"
#include "ui/progressing_layer.h"

class InBoxLayer : public PopupLayer {
 public:
  static InBoxLayer* create() { return engine::make<InBoxLayer>(); }
  bool init() override;
  void reloadInBox();    // forgets the list and asks the server again
  void clear();          // forgets it only
  bool isEmpty() const;  // false while an answer is still to come
  void waitingForNetwork(bool on);
  void checkFbGift() { setEnabledCollectAllButton(waiting(Gift::Facebook) > 0 && !fbGiftLimited_); }
  void setEnabledCollectAllButton(bool on) { collectAllButton_->setVisible(on); }

  // ---- kept for others: the game itself calls none of these ----
  // Gifts that arrive as Facebook's own requests: a page of them, and the deletion of the one that is being taken. The
  // friend manager deletes them all before the inbox could list them.
  void onFBGiftCallback(const FacebookResult& requests);
  void onFBGiftDeleteCallback(const FacebookResult* result);
  void onFBGiftDelete2Callback(int, const std::string&) {}  // nothing follows these two
  void onFBDailyBonusCallback(int, const std::string&) {}
  static void onCloseScratchLayer(engine::Node*) { engine::raise(Gift::kCounted); }
  static void setGiftCollectedState(Gift& gift) { Table::setState(gift, Table::Collected); }
  bool startGiftCollect();  // only the wait for one; false: another one is being taken

 private:
  using Answer = const jsonw::Document*;  // null: an empty one
  using Table = InBoxTableViewController;
  static constexpr char kAck[] = "piluGiftAck", kCoupon[] = "dailyCouponEvent", kGiftPay[] = "giftPay";
  static constexpr char kFriendGet[] = "event_friend_gift_get", kFiveClick[] = "fc_dailybonus";

  // Gifts that the server was asked to pay. Every request gets one answer, in the order of asking, so an answer belongs
  // to the oldest claim of its event: also when the player has long stopped waiting for it.
  struct Claim {
    std::vector<Gift*> gifts{};
    bool awaited = false;
  };

  bool addTable(engine::Node* view);
  void listen();
  void onTouchCloseBtn();

  // The list.
  void onPiluGiftCountCallback(Answer answer);
  void onPiluGiftGetCallback(Answer answer);
  void onFriendGiftList(Answer answer);
  void showFriendGifts();
  int waiting(Gift::GiftType type) const;
  void refreshInBoxState();
  void offerRetry();

  // Taking gifts, one at a time or all of the friends' together.
  void onTouchCollectBtn(const engine::Widget* button);
  void startGiftCollect(std::vector<Gift*> gifts);
  bool claim(const char* event, bool asked);
  Claim answered(const char* event);
  void settle(const Claim& claim, bool paid);
  void completeGift();
  void onProgressingTimeoutCallback();
  bool isBusy() const { return !collecting_.empty(); }

  // From the casino.
  void collectPiluGift(Gift& gift);
  void onPiluGiftAckCallback(Answer answer);
  void onPiluCouponCallback(Answer answer);
  void onFiveClickDailyBonusCallback(Answer answer);
  void onAdsResult(Answer answer);

  // From friends.
  void collectFacebookGift2(Gift& gift);
  void collectFacebookGift(Gift& gift);  // that came as a request
  void onTouchCollectAllBtn();
  void collectFriendGifts(const std::vector<Gift*>& gifts, const char* touched);
  bool meetsDailyLimit(Gift& gift);
  void setFBGiftLimitedState(Gift& gift);
  void onFriendGiftGet(Answer answer);
  void onFBGiftPiluPayCallback(Answer answer);
  void sendBack(const Claim& claim);
  void onFBSendGiftCallback(const FacebookResult* result);

  Table::Gifts gifts_;
  std::vector<Gift*> collecting_;                         // the player waits for these
  std::map<std::string, std::deque<Claim>> claims_;       // by event
  std::deque<std::vector<std::string>> sendBackBatches_;  // of each request to Facebook that is still open
  bool piluListed_ = false, friendsAsked_ = false, friendsListed_ = false;
  bool fbGiftLimited_ = false;  // no more friend gifts today
  engine::Node *emptyNode_ = nullptr, *collectAllButton_ = nullptr;
  engine::RefPtr<Table> table_;
  ProgressingLayer* progressLayer_ = nullptr;
};
