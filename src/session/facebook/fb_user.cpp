#include "session/facebook/fb_user.h"

#include "base/times.h"
#include "model/take.h"

bool FBUser::init(const jsonw::Value& value, bool fromFacebook, bool me) {
  me_ = me;
  return fromFacebook ? initFBUser(value) : initDVUser(value);
}

bool FBUser::initFBUser(const jsonw::Value& value) {
  take::text(jsonw::getObject(jsonw::getObject(value, "picture"), "data"), "url", pictureUrl_);
  const size_t slash = pictureUrl_.rfind('/'), query = pictureUrl_.rfind('?');
  if (query != std::string::npos && slash < query) pictureName_ = pictureUrl_.substr(slash + 1, query - slash - 1);
  return take::text(value, "id", id_) && take::text(value, "name", name_) &&
         take::text(value, "first_name", firstName_) && take::text(value, "last_name", lastName_);
}

bool FBUser::initDVUser(const jsonw::Value& value) {
  coin_ = jsonw::GetUInt64(value, "coin");
  level_ = jsonw::GetInt(value, "level");
  return take::text(value, "userid", id_) && take::text(value, "firstname", firstName_) &&
         take::text(value, "lastname", lastName_) && jsonw::getUInt64(value, "coin") && jsonw::getInt(value, "level");
}

bool FBUser::isEnableSendGift(int64_t now) const {
  constexpr uint64_t kPause = 21600;
  if (me_) return false;
  return lastGiftTime_ == 0 || static_cast<uint64_t>(now ? now : getTimeSec()) - lastGiftTime_ >= kPause;
}
