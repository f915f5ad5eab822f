#include "server/web/portraits.h"

#include "platform/neighbours.h"
#include "server/web/content.h"

namespace server {

WebAnswer portrait(const std::string& assets, std::string_view path) {
  if (!path.ends_with("/picture")) return {404};
  size_t number = 0;  // the one that all real players have
  for (size_t i = 0; i < std::size(platform::kNeighbours); ++i) {
    if (path.starts_with(std::to_string(platform::kNeighbours[i].id) + "/")) number = i + 1;
  }
  WebAnswer answer = contentFile(assets, "popup/friends/portrait_" + std::to_string(number) + ".png", std::nullopt);
  answer.type = "image/png";
  return answer;
}

}  // namespace server
