#include "server/pages/pages.h"

#include <map>

namespace server {
namespace {

std::map<std::string_view, WebPage>& allPages() {
  static std::map<std::string_view, WebPage> pages;
  return pages;
}

std::vector<Section::Add>& sectionsOf(Section::Answer answer) {
  static std::map<Section::Answer, std::vector<Section::Add>> sections;
  return sections[answer];
}

}  // namespace

Pages::Pages(std::initializer_list<WebPage> pages) {
  for (const WebPage& page : pages) {
    if (!allPages().emplace(page.path, page).second) throw std::logic_error("two pages at " + std::string(page.path));
  }
}

const WebPage* Pages::at(std::string_view path) {
  const auto found = allPages().find(path);
  return found == allPages().end() ? nullptr : &found->second;
}

Section::Section(Answer answer, Add add) {
  sectionsOf(answer).push_back(add);
}

void Section::addAll(Answer answer, WebCall& call, Json& json) {
  for (const Add add : sectionsOf(answer)) add(call, json);
}

}  // namespace server
