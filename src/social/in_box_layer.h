#pragma once

// The inbox: gifts from the casino, from friends, and a video ad that pays. The server books each gift when the player
// takes it; one that could not be taken waits on.
#include <vector>

#include "social/in_box_table_view_controller.h"
#include "ui/popup_layer.h"
#include "ui/progressing_layer.h"

class InBoxLayer : public PopupLayer {
 public:
  static InBoxLayer* create() { return engine::make<InBoxLayer>(); }
  bool init() override;
  void reloadInBox();    // forgets the list and asks the server again
  bool isEmpty() const;  // false while an answer is still to come

 private:
  using Answer = const jsonw::Document*;  // null: an empty one
  using Table = InBoxTableViewController;

  bool addTable(engine::Node* view);
  void listen();

  // The list.
  void onPiluGiftCountCallback(Answer answer);
  void onPiluGiftGetCallback(Answer answer);
  void onFriendGiftList(Answer answer);
  void refreshInBoxState();
  void offerRetry();

  // Taking gifts, one at a time or all of the friends' together.
  void onTouchCollectBtn(const engine::Widget* button);
  void onTouchCollectAllBtn();
  void collectPiluGift(Gift& gift);
  void collectFriendGifts(const std::vector<Gift*>& gifts);
  void startGiftCollect(std::vector<Gift*> gifts);
  void onPiluGiftAckCallback(Answer answer);
  void onPiluCouponCallback(Answer answer);
  void onFriendGiftGet(Answer answer);
  void onAdsResult(Answer answer);
  void completeGift(bool paid);
  void setFBGiftLimitedState(Gift& gift);
  void checkFbGift();
  void waitingForNetwork(bool on);

  Table::Gifts gifts_;
  std::vector<Gift*> collecting_;  // the server is being asked to pay these
  int piluGiftCount_ = 0, fbGiftCount_ = 0;
  int answeredLoads_ = 0;
  bool fbGiftLimited_ = false;  // no more friend gifts today
  engine::Node *emptyNode_ = nullptr, *collectAllButton_ = nullptr;
  engine::RefPtr<Table> table_;
  ProgressingLayer* progressLayer_ = nullptr;
};
