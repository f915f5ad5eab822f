#pragma once

// What the files of this folder share. Each holds one topic's rows (web_rows.h) and their builders, which put what only
// their callers know in the order of the row: `post(kAddMe, tag, {arguments})`.
#include "model/game_user.h"
#include "session/web_body.h"
#include "session/web_request.h"

namespace requests {

using Text = WebRequest::Text;

constexpr WebRow::Form Signed = WebRow::Signed, OldWay = WebRow::OldWay, Data = WebRow::Data;
constexpr const char* Caller = nullptr;  // the caller's tag, or no event
inline const WebFact kLeaveOut;

// False: something that the request needs is missing.
bool post(const WebRow& row, Text tag, std::initializer_list<WebFact> arguments, WebBody body = {});

inline uint64_t natural(int64_t n) {
  return static_cast<uint64_t>(n);
}
std::string signedWith(const std::string& text);

}  // namespace requests
