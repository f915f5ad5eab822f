/*
 * Shrinks a label's font until its text fits.
 */
#include "ui/fit_text.h"

namespace {
constexpr float kSmallest = 10;
}

void fitText(engine::Text* label, const std::string& text, float height, float px) {
  label->setText(text);
  do {
    // Starting from 25, at most 16 sizes are tried; at 10 the loop ends even if the text is still
    // too high.
    label->setFont({}, px);
  } while (label->size().h > height && --px >= kSmallest);
}
