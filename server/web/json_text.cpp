#include "server/web/json_text.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace server {

Json::Json(std::string_view text) {
  rapidjson::StringBuffer buffer;
  rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
  writer.String(text.data() ? text.data() : "", static_cast<rapidjson::SizeType>(text.size()));
  text_.assign(buffer.GetString(), buffer.GetSize());
}

Json Json::raw(std::string text) {
  Json j;
  j.text_ = std::move(text);
  return j;
}

Json& Json::add(std::string_view name, const Json& value) {
  text_.pop_back();
  if (text_.size() > 1) text_ += ',';
  text_ += Json(name).text_ + ':' + value.text_ + '}';
  return *this;
}

Json object(std::initializer_list<std::pair<std::string_view, Json>> members) {
  Json j = Json::raw("{}");
  for (const auto& [name, value] : members) j.add(name, value);
  return j;
}

}  // namespace server
