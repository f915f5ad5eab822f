#pragma once

// The sections of a machine's model file, one record each: names of nodes in the machine's scene, and the few numbers
// that go with them. Only SlotModel fills them.
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/json.h"

using Names = std::vector<std::string>;

// Tells the log what is wrong with the machine's model file. Always false, for the caller to return.
bool badModel(const std::string& what);
bool badModel(const std::string& key, const char* what);

// Only a whole number is taken over.
void readInt(const jsonw::Value& holder, const char* key, int& out);

class SlotProgressive {  // "progressive": the jackpot figures
 public:
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  int getType() const { return type_; }
  const std::vector<Names>& getUI() const { return ui_; }    // one group of texts per figure
  const Names& getBetChange() const { return betChange_; }   // keys in the bet answer
  const std::vector<int>& getSpin() const { return spin_; }  // indexes into "freewheel"; the last figure has none
  int getProgressiveCount() const { return static_cast<int>(ui_.size()); }

  // ---- kept for others: the game itself calls none of these ----
  const std::vector<int>& getBuck() const { return buck_; }

 private:
  int type_ = 0;
  std::vector<Names> ui_;
  Names betChange_;
  std::vector<int> spin_, buck_;
};

class SlotFreeSpin {  // "freespin"
 public:
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  bool getLastView() const { return lastView_; }        // false: the closing display shows the last free spin's pays
  bool getFreeSpinRequest() const { return request_; }  // won games must be asked for
  const std::string& getCSB() const { return csb_; }
  const std::string& getExtraCSB() const { return extraCsb_; }
  const std::string& getEffect() const { return effect_; }
  const Names& getBackgroundList() const { return background_; }
  const std::string& getNoticeLayer() const { return noticeLayer_; }
  const Names& getNoticeButton() const { return noticeButtons_; }
  const std::string& getDisplayLayer() const { return displayLayer_; }
  const Names& getDisplayCountText() const { return countText_; }
  const Names& getMultiplyText() const { return multiplyText_; }
  const std::string& getExtraLayer() const { return extraLayer_; }
  const std::map<std::string, std::string>& getMultiply() const { return multiply_; }
  const std::string* getMultiply(const std::string& option) const;  // null: that option has none
  const std::map<std::string, int>& getCount() const { return count_; }
  int getCount(const std::string& option) const;

  // ---- kept for others: the game itself calls none of these ----
  int getDefaultCount() const { return defaultCount_; }

 private:
  bool initNotice(const jsonw::Value& section);
  bool initDisplay(const jsonw::Value& section);

  bool lastView_ = true, request_ = false;
  std::string csb_, extraCsb_, effect_, noticeLayer_, displayLayer_, extraLayer_;
  Names background_, noticeButtons_, countText_, multiplyText_;
  std::map<std::string, std::string> multiply_;
  std::map<std::string, int> count_;
  int defaultCount_ = 0;
};

class SlotCongratulation {  // "congratulation": the sum of a free-spin series
 public:
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  const std::string& getCSB() const { return csb_; }
  const std::string& getLayer() const { return layer_; }
  const Names& getCoinText() const { return coinText_; }
  const std::string& getCloseButton() const { return closeButton_; }
  const std::string& getShareButton() const { return shareButton_; }
  const std::string& getCollectButton() const { return collectButton_; }
  const std::string& getCompleteLayer() const { return completeLayer_; }
  const std::string& getCompleteCSB() const { return completeCsb_; }
  const std::string& getCompleteCloseButton() const { return completeCloseButton_; }
  const std::map<int, std::string>& getTitles() const { return titles_; }

  // ---- kept for others: the game itself calls none of these ----
  std::string getTitle(int type) const;

 private:
  std::string csb_, layer_, closeButton_, shareButton_, collectButton_;
  std::string completeLayer_, completeCsb_, completeCloseButton_;
  Names coinText_;
  std::map<int, std::string> titles_;
};

class SlotBigWin {  // "bigwin"
 public:
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  const std::string& getCSB() const { return csb_; }
  const std::string& getLayer() const { return layer_; }
  const Names& getCoinText() const { return coinText_; }
  const Names& getMulText() const { return mulText_; }
  const std::string& getCloseButton() const { return closeButton_; }
  const std::string& getShareButton() const { return shareButton_; }
  const std::string& getCollectButton() const { return collectButton_; }
  const std::map<int, std::string>& getTitles() const { return titles_; }

  // ---- kept for others: the game itself calls none of these ----
  std::string getTitle(int type) const;

 private:
  std::string csb_, layer_, closeButton_, shareButton_, collectButton_;
  Names coinText_, mulText_;
  std::map<int, std::string> titles_;
};

class SlotJackpot {  // "jackpot"
 public:
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  const std::string& getCSB() const { return csb_; }
  const std::string& getNoticeLayer() const { return noticeLayer_; }
  const Names& getCoinText() const { return coinText_; }
  const std::string& getCloseButton() const { return closeButton_; }
  const std::string& getShareButton() const { return shareButton_; }
  const std::string& getCollectButton() const { return collectButton_; }

 private:
  std::string csb_, noticeLayer_, closeButton_, shareButton_, collectButton_;
  Names coinText_;
};

class SlotPayTable {  // "paytable"
 public:
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  int getType() const { return type_; }  // 0: pictures side by side, else the pages of `getResource`
  const std::string& getResource() const { return resource_; }
  const std::string& getLayer() const { return layer_; }
  const std::string& getDisplay() const { return display_; }
  const Names& getImages() const { return images_; }
  const std::string& getBackButton() const { return back_; }
  const std::string& getCloseButton() const { return close_; }
  const std::string& getNextButton() const { return next_; }

 private:
  int type_ = 0;
  std::string resource_, layer_, display_, back_, close_, next_;
  Names images_;
};

class SlotPayLine {  // "payLine"
 public:
  enum PayLineType { Line = 0, Rect = 1 };  // a line through the symbols, or frames around them
  bool init(const jsonw::Value& section);
  void clear() { *this = {}; }
  const std::string& getLayer() const { return layer_; }
  bool isDrawAll() const { return drawAll_; }
  bool isDrawNegative() const { return drawNegative_; }  // pays on no line too
  PayLineType getType() const { return type_; }

 private:
  std::string layer_;
  bool drawAll_ = false, drawNegative_ = false;
  PayLineType type_ = Line;
};

class SymbolTexture {  // one sheet of symbol pictures
 public:
  SymbolTexture(std::string plist, std::string texture) : plist_(std::move(plist)), texture_(std::move(texture)) {}
  const std::string& getPlist() const { return plist_; }
  const std::string& getTexture() const { return texture_; }
  void setTexture(std::string file) { texture_ = std::move(file); }

  // ---- kept for others: the game itself calls none of these ----
  void setPlist(std::string file) { plist_ = std::move(file); }

 private:
  std::string plist_, texture_;
};

class SlotGreatWinOffer {
 public:
  void clear() { *this = {}; }
  long long getRemainTime() const { return remainTime_; }
  void setRemainTime(long long seconds) { remainTime_ = seconds; }
  bool isGreatWin(uint64_t value) const { return value >= multiLine_; }

  // ---- kept for others: the game itself calls none of these ----
  uint64_t getMultiLine() const { return multiLine_; }
  void setMultiLine(uint64_t n) { multiLine_ = n; }
  bool getGreatSlot() const { return greatSlot_; }
  void setGreatSlot(bool on) { greatSlot_ = on; }

 private:
  uint64_t multiLine_ = 0;
  bool greatSlot_ = false;
  long long remainTime_ = 0;
};
