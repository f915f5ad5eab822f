#pragma once

// One machine of the catalogue, and its place in the ranking.
#include <cstdint>
#include <string>

#include "base/json.h"
#include "model/field.h"

class LobbyItem {
 public:
  void read(jsonw::From entry);

  FIELD(bool, checked_, getChecked, setChecked, false);  // in the list of machines to remove
  FIELD(uint64_t, jackpot_, getJackpot, setJackpot, 0);
  FIELD(bool, http_, getHttp, setHttp, false);                 // played over HTTP instead of the socket
  FIELD(bool, downPopup_, getDownPopup, setDownPopup, false);  // the player is still to be told that it is here
  FIELD(bool, downloading_, isDownloading, setDownloading, false);
  FIELD(std::string, badge_, getBadge, setBadge, {});  // "new", "hot", the file's or none
  SHOWN(std::string, fileBadge_, getFileBadge, {});
  SHOWN(std::string, name_, getName, {});
  SHOWN(std::string, image_, getImage, {});
  SHOWN(std::string, bg_, getBg, {});      // picture while it loads
  SHOWN(std::string, path_, getPath, {});  // folder or archive of its resources
  SHOWN(int, kind_, getKind, 0);
  SHOWN(bool, permanent_, isPermanent, true);  // ships with the game
  SHOWN(float, release_, getRelease, 0);
  SHOWN(bool, tutorial_, isTutorial, false);
  SHOWN(bool, markedNew_, isMarkedNew, false);  // by the file or the lobby
  void setNewSlot(bool on) { markedNew_ = on; }
  bool isNewSlot() const;  // the one that the server calls new
  std::string getResourceName() const { return path_; }

  // ---- kept for others: the game itself calls none of these ----
  SHOWN(std::string, imageBig_, getImageBig, {});
  SHOWN(std::string, imageNew_, getImageNew, {});
  SHOWN(std::string, title_, getTitle, {});
  SHOWN(std::string, loading_, getLoading, {});
  SHOWN(bool, rowSpan_, isRowSpan, false);

 private:
  friend class LobbyModel;
};

class SlotRank {
 public:
  SlotRank(int kind, uint64_t spins) : kind_(kind), spins_(spins) {}
  FIELD(int, kind_, getKind, setKind, 0);
  FIELD(uint64_t, spins_, getSpins, setSpins, 0);

  // ---- kept for others: the game itself calls none of these ----
  FIELD(int, order_, getOrder, setOrder, 0);
};
