#include "session/web_body.h"

#include <algorithm>

#include "base/numbers.h"
#include "engine/core/log.h"
#include "net/game_web.h"
#include "net/net_crypto.h"

namespace {

constexpr char kCode[] = "code";

std::string_view takeWord(std::string_view& words) {
  const std::string_view word = words.substr(0, words.find(' '));
  words.remove_prefix(std::min(words.size(), word.size() + 1));
  return word;
}

}  // namespace

WebBody WebBody::over(const std::string& deviceJson) {
  WebBody body;
  jsonw::parse(body.json_, deviceJson);
  if (!body.json_.IsObject()) jsonw::setObject(body.json_);
  return body;
}

WebBody WebBody::over(const std::map<std::string, std::string>& appLink) {
  WebBody body;
  body.gives_ = true;
  for (const auto& [name, value] : appLink) jsonw::addString(body.json_, name, value, body.json_.GetAllocator());
  return body;
}

// The words of a row, see web_rows.h.
bool WebBody::read(const WebRow& row, const WebFact*& argument, const WebFact* end) {
  std::string_view words = row.members;
  while (!words.empty()) {
    std::string_view word = takeWord(words);
    const bool needed = word.ends_with('!');
    if (needed) word.remove_suffix(1);
    const size_t at = std::min(word.find_first_of("=:?"), word.size());
    const char sort = at < word.size() ? word[at] : '\0';
    Member& m = members_.emplace_back();
    m.name = word.substr(0, at);
    if (sort == '=') m.value = jsonw::Text(word.substr(at + 1));
    if (sort == ':') m.value = scanNumber<int>(word.substr(at + 1)).value_or(0);
    const bool given = sort == '?', fact = sort == '\0' && m.name != kCode;
    if (given ? argument == end : fact && !isWebFact(m.name)) {
      engine::logf("request %s: nobody says what \"%s\" is", row.path, m.name.c_str());
      return false;
    }
    if (given) {
      m.value = *argument++;
    } else if (fact) {
      m.value = webFact(m.name);
    }
    if (needed && m.value.text().empty()) return false;
  }
  return true;
}

// The server takes a request that it has seen before for a repeat. So one that equals an earlier one gets a later "ts".
void WebBody::stamp(const WebRow& row) {
  const auto ts = std::ranges::find(members_, "ts", &Member::name);
  if (ts == members_.end()) return;
  std::string request = row.path;
  for (const Member& m : members_) {
    if (&m != &*ts) request += ' ' + jsonw::toJsonString(m.value.json(json_.GetAllocator()));
  }
  const int64_t now = scanNumber<int64_t>(ts->value.text()).value_or(0);
  ts->value = WebFact(std::to_string(GameWeb::getInstance()->unusedSecond(request, now)));
}

std::string WebBody::code(std::string_view words, const WebFact* argument, const WebFact* end) const {
  std::string text;
  while (!words.empty()) {
    const std::string_view word = takeWord(words);
    const auto member =
        std::find_if(members_.begin(), members_.end(), [word](const Member& m) { return m.name == word; });
    if (member != members_.end()) {
      text += member->value.text();
    } else if (word != "?") {
      text += word;
    } else if (argument != end) {
      text += (argument++)->text();
    }
  }
  return NetCrypto::getInstance()->hmacSHA1(text);
}

const jsonw::Document* WebBody::fill(const WebRow& row, std::initializer_list<WebFact> arguments) {
  const WebFact *argument = arguments.begin(), *end = arguments.end();
  if (!read(row, argument, end)) return nullptr;
  stamp(row);
  const std::string sign = row.form == WebRow::Data ? code(row.signs, argument, end) : "";
  if (row.form == WebRow::Data && sign.empty()) return nullptr;
  jsonw::Allocator& a = json_.GetAllocator();
  for (const Member& m : members_) {
    if (gives_ && json_.HasMember(m.name)) json_.EraseMember(m.name);
  }
  for (const Member& m : members_) {
    const WebFact value = m.name == kCode && row.form == WebRow::Data ? WebFact(sign) : m.value;
    jsonw::Value json = value.json(a);
    if (value.known()) jsonw::addJsonObject(json_, m.name, json, a);
  }
  return &json_;
}
