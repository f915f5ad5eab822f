#include "server/web/forms.h"

#include <openssl/crypto.h>

#include <cctype>
#include <sstream>

#include "base/cipher.h"

namespace server {
namespace {

constexpr size_t kDigest = 40;  // hex digits
constexpr std::string_view kSigned = "signed_request=", kData = "data=", kOldWay = "&pv=oldway", kLog = "kind=";

constexpr std::string_view kLogSigns = "userid sessid code data ts";

bool fits(std::string_view text, std::string_view digest, std::string_view key) {
  const std::string right = base::toHex(base::hmacSha1(key, text));
  return digest.size() == kDigest && CRYPTO_memcmp(digest.data(), right.data(), kDigest) == 0;
}

// The members that are there, one text after the other. A digit stands for itself.
std::string joined(const jsonw::Value& json, std::string_view members) {
  std::string text;
  std::istringstream words{std::string(members)};
  for (std::string word; words >> word;) {
    const char* name = word.c_str();
    const jsonw::Value* v = jsonw::getValue(json, name);
    if (v) text += v->IsString() ? jsonw::GetString(json, name) : jsonw::toJsonString(*v);
    if (std::isdigit(static_cast<unsigned char>(*name))) text += name;
  }
  return text;
}

void readSigned(std::string_view body, std::string_view key, WebForm& form) {
  const std::string text = base::fromBase64(body).value_or("");
  if (text.size() <= kDigest || text[text.size() - kDigest - 1] != '=') return;
  const std::string_view json(text.data(), text.size() - kDigest - 1);
  form.signature = text.substr(json.size() + 1);
  form.genuine = fits(json, form.signature, key);
  jsonw::parse(form.json, json);
}

void readLog(std::string_view body, std::string_view key, WebForm& form) {
  const size_t data = body.find("&data=");
  if (data == body.npos) return;
  jsonw::Document list;
  jsonw::parse(list, body.substr(data + 6));
  if (!list.IsArray() || list.Empty()) return;
  jsonw::parse(form.json, base::fromBase64(jsonw::GetString(list[0], "signed_request")).value_or(""));
  form.genuine = fits(joined(form.json, kLogSigns), jsonw::GetString(form.json, "signed"), key);
}

}  // namespace

WebForm readForm(std::string_view body, std::string_view signs, std::string_view key) {
  WebForm form;
  if (body.starts_with(kSigned)) {
    if (body.ends_with(kOldWay)) body.remove_suffix(kOldWay.size());
    readSigned(body.substr(kSigned.size()), key, form);
  } else if (body.starts_with(kData)) {
    form.kind = WebForm::Kind::Data;
    jsonw::parse(form.json, base::fromBase64(body.substr(kData.size())).value_or(""));
    form.signature = jsonw::GetString(form.json, "code");
    form.genuine = !signs.empty() && fits(joined(form.json, signs), form.signature, key);
  } else if (body.starts_with(kLog)) {
    form.kind = WebForm::Kind::Log;
    readLog(body, key, form);
  } else {
    form.kind = WebForm::Kind::Plain;
  }
  return form;
}

std::string webBody(const std::string& json) {
  return std::string(kSigned) + base::toBase64(json);
}

}  // namespace server
