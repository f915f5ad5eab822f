#include "session/requests/topic.h"

#include "net/game_web.h"
#include "net/net_crypto.h"

namespace requests {

bool post(const WebRow& row, Text tag, std::initializer_list<WebFact> arguments, WebBody body) {
  const jsonw::Document* json = body.fill(row, arguments);
  if (!json) return false;
  if (tag.null()) tag = row.tag;
  GameWeb& web = *GameWeb::getInstance();
  switch (row.form) {
    case WebRow::Data:
      return web.sendPost(row.path, *json, tag);
    case WebRow::OldWay:
      return web.sendPostSignedRequestOldWay(row.path, *json, tag);
    default:
      return web.sendPostSignedRequest(row.path, *json, tag);
  }
}

std::string signedWith(const std::string& text) {
  return NetCrypto::getInstance()->hmacSHA1(text);
}

}  // namespace requests
