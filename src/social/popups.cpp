#include "social/popups.h"

#include "social/in_box_layer.h"

const std::vector<PopupEntry>& socialPopups() {
  static const std::vector<PopupEntry> all = {
      {"inbox", [](const PopupArgs&) { return InBoxLayer::create(); }},
  };
  return all;
}
