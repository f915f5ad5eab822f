/*
 * Asks through the device's own box and raises the code of the pressed button as an event.
 */
#include "ui/alert_view.h"

#include <vector>

#include "engine/core/event.h"
#include "platform/platform.h"

void AlertView::show() {
  std::vector<std::string> labels;
  std::vector<int> codes;
  // Labels and codes grow together, so the index finds the code: with only Positive and Neutral
  // labelled, button 1 gives 4. An index outside the list raises nothing.
  for (const auto& [label, code] : {std::pair(negative_, Negative), {positive_, Positive}, {neutral_, Neutral}}) {
    if (label.empty()) continue;
    labels.push_back(label);
    codes.push_back(code);
  }
  platform::services().device->ask(title_, message_, labels, [codes](int button) {
    if (button >= 0 && button < static_cast<int>(codes.size())) notify(codes[button]);
  });
}

void AlertView::notify(int button) {
  engine::raise("AlertViewNotification", button);
}
