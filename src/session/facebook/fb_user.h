#pragma once

// One friend: somebody whom Facebook names, or a player of the game server's add-me list.
#include <cstdint>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/core/ref.h"
#include "model/field.h"

class FBUser : public engine::Ref {
 public:
  using List = std::vector<engine::RefPtr<FBUser>>;

  // Null when a name, or one of a player's figures, is missing.
  static FBUser* create(const jsonw::Value& value, bool fromFacebook, bool me) {
    return engine::make<FBUser>(value, fromFacebook, me);
  }
  bool init(const jsonw::Value& value, bool fromFacebook, bool me);
  bool initFBUser(const jsonw::Value& value);
  bool initDVUser(const jsonw::Value& value);

  bool isEnableSendGift(int64_t now) const;  // one gift in six hours; 0: now
  bool isEnableInvitable() const { return !invite_; }

  SHOWN(std::string, id_, getId, {});
  SHOWN(std::string, name_, getName, {});
  SHOWN(std::string, firstName_, getFirstName, {});
  SHOWN(std::string, lastName_, getLastName, {});
  SHOWN(std::string, pictureName_, getPictureName, {});
  FIELD(uint64_t, lastGiftTime_, getLastGiftTime, setLastGiftTime, 0);  // from the player; 0: never
  FIELD(int, onLine_, getOnLine, setOnLine, 0);
  FIELD(uint64_t, login_, getLogin, setLogin, 0);
  FIELD(int, place_, getPlace, setPlace, 0);
  FIELD(std::string, roomId_, getRoomId, setRoomId, {});
  FIELD(int, level_, getLevel, setLevel, 0);
  FIELD(uint64_t, coin_, getCoin, setCoin, 0);
  FIELD(uint64_t, enter_, getEnter, setEnter, 0);
  FIELD(bool, invite_, getInvite, setInvite, false);
  FIELD(bool, checked_, getChecked, setChecked, false);  // in a table of the friends popup
  SHOWN(bool, me_, isMe, false);

  // ---- kept for others: the game itself calls none of these ----
  SHOWN(std::string, pictureUrl_, getPictureUrl, {});
  SHOWN(int, rank_, getRank, 0);
};
