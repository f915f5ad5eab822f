#include "server/web/site.h"

#include "base/strings.h"

namespace server {
namespace {

struct Page {
  std::string_view path, title, text;
};
constexpr Page kPages[] = {
    {"/terms.php", "Terms of service",
     "<p>Quillora is played for fun. Coins, gems and coupons have no cash value: they cannot be paid out, sold or "
     "exchanged for anything outside the game.</p><p>One account belongs to one player. What you win and buy stays in "
     "it, also when you change your device.</p><p>Luck in this game says nothing about luck with real money.</p>"},
    {"/privacy.php", "Your data",
     "<p>The server keeps your player's name, an id of your device, your balance and your messages to us. It needs "
     "them to find your account again and to answer you.</p>"},
    {"/community", "Community", "<p>News, gifts and fellow players will meet here. Come back soon!</p>"},
    {"/update", "Rate and update",
     "<p>Get the newest Quillora where you got this one. Your account waits for you.</p><p>Do you like the game? Tell "
     "us with SUPPORT in its menu: we read every message.</p>"},
    {"/profile", "A fellow player",
     "<p>The social network is a stand-in on this machine. Its people have no pages.</p>"},
    {"/user/clicker2.php/", "A friend's gift",
     "<p>Start Quillora with the address of this page, and the gift is yours.</p>"},
};

constexpr char kFrame[] = R"html(<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Quillora: $title</title>
<style>body{margin:0;padding:6vh 5vw;background:#131C55;color:#4A4F86;font:18px/1.6 sans-serif}
main{max-width:36em;margin:auto;padding:1em 2em;background:#FFF9EA;border-radius:28px}h1{color:#1E2C7C}</style></head>
<body><main><h1>$title</h1>$text</main></body></html>
)html";

}  // namespace

WebAnswer sitePage(std::string_view path) {
  for (const Page& page : kPages) {
    if (page.path != path) continue;
    std::string html = kFrame;
    replaceStr(html, "$title", std::string(page.title));
    replaceStr(html, "$text", std::string(page.text));
    return {200, html, "text/html"};
  }
  return {404};
}

}  // namespace server
