#include "server/pages/support.h"

#include "base/strings.h"

namespace server {
namespace {

const Tables kTables{"support", {R"sql(
CREATE TABLE IF NOT EXISTS letter(
  id INTEGER PRIMARY KEY, user INTEGER NOT NULL, text TEXT NOT NULL, time INTEGER NOT NULL,
  answered INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS letter_user ON letter(user);
)sql"}};

const Rule kAnswer{"support", [](const Figures& f) { return f.object("support").neededText("answer"); }};

constexpr size_t kMaxLength = 4100;  // bytes of a message: a thousand letters, and where help was needed
constexpr int64_t kMaxWaiting = 20;

std::string fieldOf(std::string_view form, std::string_view name) {
  while (!form.empty()) {
    const std::string_view pair = form.substr(0, form.find('&'));
    if (pair.starts_with(name) && pair.substr(name.size()).starts_with('=')) {
      return UriDecode(std::string(pair.substr(name.size() + 1)));
    }
    form.remove_prefix(std::min(form.size(), pair.size() + 1));
  }
  return {};
}

int64_t waiting(Core& core, int64_t player) {
  auto r = core.database.select("SELECT count(*) FROM letter WHERE user = ? AND answered = 0", player);
  return r.next() ? r.number(0) : 0;
}

}  // namespace

bool keepSupportMessage(Core& core, std::string_view form) {
  const std::string text = fieldOf(form, "msg");
  Transaction whole(core.database);
  const std::optional<Account> from = core.accounts.find(fieldOf(form, "userid"));
  if (!from || text.empty() || text.size() > kMaxLength || waiting(core, from->id) >= kMaxWaiting) return false;
  core.database.run("INSERT INTO letter(user, text, time) VALUES(?, ?, ?)", from->id, text, core.now());
  whole.commit();
  return true;
}

std::string supportReply(const WebCall& c) {
  if (waiting(c.core, c.player.id) == 0) return {};
  c.core.database.run("UPDATE letter SET answered = 1 WHERE user = ?", c.player.id);
  return UriEncode(kAnswer(c.core));
}

}  // namespace server
