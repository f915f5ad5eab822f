#include "model/event_news.h"

#include "base/times.h"
#include "engine/core/event.h"
#include "model/take.h"

void EventNews::setAchievement(jsonw::From object) {
  take::integer(object, "propid", achievement_.propId);
  if (take::integer(object, "remain", achievement_.remain)) achievement_.stampTime = getTimeSec();
  std::string completed;
  if (take::text(object, "is_completed", completed)) achievement_.completed = completed == "Y";
  engine::raise(kAchievement, achievement_);
}

void EventNews::setBingo(const jsonw::Value& object) {
  jsonw::copyDocument(object, bingo_);
  engine::raise(kBingo, bingo_);
}
