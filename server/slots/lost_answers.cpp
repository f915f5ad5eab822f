#include "server/slots/lost_answers.h"

#include <algorithm>
#include <sstream>

namespace server {
namespace {

constexpr int64_t kRepeatAfter = 2;  // seconds; sooner it is another request of the same second

}  // namespace

LostAnswers::LostAnswers(Database& d) : database_(d) {
  auto r = d.select("SELECT max(number) FROM answer");  // a receipt names one answer for ever
  if (r.next()) last_ = r.number(0);
}

std::optional<LostAnswers::Owed> LostAnswers::repeat(int64_t user, const std::string& request, const Stamp& stamp) {
  Owed owed;
  {
    auto r = database_.select("SELECT number, request, answers, gone, ts, time FROM answer WHERE user = ?", user);
    if (!r.next()) return std::nullopt;
    owed.receipt = {user, r.number(0)};
    const auto arrived = gone_.find(user);
    const bool gone = r.number(3) != 0 || (arrived != gone_.end() && arrived->second == r.number(0));
    const bool same = r.text(1) == request;
    const bool repeated = same && stamp.ts != 0 && stamp.ts == r.number(4) && stamp.now - r.number(5) >= kRepeatAfter;
    if (gone && !repeated) return std::nullopt;
    std::istringstream lines(same ? r.text(2) : "");
    for (std::string line; std::getline(lines, line);) owed.answers.push_back(line);
  }
  if (!owed.answers.empty()) return owed;
  database_.run("UPDATE answer SET gone = 1 WHERE user = ?", user);
  return std::nullopt;
}

Receipt LostAnswers::keep(int64_t user, const std::string& request, const std::vector<std::string>& answers,
                          const Stamp& stamp) {
  std::string lines;  // compact JSON has no line break of its own
  for (const std::string& answer : answers) lines += answer + '\n';
  database_.run("INSERT OR REPLACE INTO answer VALUES(?, ?, ?, ?, 0, ?, ?)", user, ++last_, request, lines, stamp.ts,
                stamp.now);
  return {user, last_};
}

void LostAnswers::unread(const Receipt& r) {
  std::erase_if(gone_, [&r](const auto& gone) { return gone.first == r.player && gone.second == r.number; });
  database_.run("UPDATE answer SET gone = 0 WHERE user = ? AND number = ?", r.player, r.number);
}

void LostAnswers::flush() {
  if (gone_.empty()) return;
  Transaction all(database_);
  for (const auto& [user, number] : gone_) {
    database_.run("UPDATE answer SET gone = 1 WHERE user = ? AND number = ?", user, number);
  }
  all.commit();
  gone_.clear();
}

}  // namespace server
