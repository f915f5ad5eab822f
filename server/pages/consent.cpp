// The player's consent to terms and privacy rules: every login asks for it until it is stored.
#include "server/debug/switches.h"
#include "server/pages/pages.h"

namespace server {
namespace {

constexpr char kAgreement[] = "GDPR";

const Tables kTables{"consent", {"CREATE TABLE consent(user INTEGER PRIMARY KEY, time INTEGER NOT NULL)"}};
const Interruption kConsent{"consent"};

Json agree(WebCall& c) {
  if (c.text("agreement") != kAgreement) return object({{"retcode", "fail"}});
  c.core.database.run("INSERT OR IGNORE INTO consent VALUES(?, ?)", c.player.id, c.core.now());
  return object({{"retcode", "ok"}});
}

void addOpenTerms(WebCall& c, Json& answer) {
  const bool given = c.core.database.select("SELECT 1 FROM consent WHERE user = ?", c.player.id).next();
  std::vector<std::string> open;
  if (!given && kConsent.allowed(c.core)) open.emplace_back(kAgreement);
  answer.add("m_consenting", open);
}

const Pages kPages{{"/api/post_checker.php", agree}};
const Section kAtLogin{Section::Login, addOpenTerms};

}  // namespace
}  // namespace server
