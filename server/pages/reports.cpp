// What the game tells without wanting anything back. This server keeps no statistics: it checks the sender and says
// that it has heard.
#include "server/pages/pages.h"

namespace server {
namespace {

Json heard(WebCall&) {
  return object();
}

const Pages kPages{
    {"/api/commonLog.php", heard, WebPage::Anybody},
    {"/api/tracker.php", heard, WebPage::Anybody},
    {"/slot/freespin_log.php", heard},
    {"/user/location.php", heard},
    {"/user/stats.php", heard, WebPage::Player, "proto userid kind num ts"},
    {"/user/update2.php", heard, WebPage::Player, "req userid liked ts 2"},
};

}  // namespace
}  // namespace server
