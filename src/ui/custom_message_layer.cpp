/*
 * Fills a scene that has a group for one button and a group for two, and shows the one that suits
 * the labels. Both groups get their titles and are set to close the popup.
 */
#include "ui/custom_message_layer.h"

#include "engine/io/files.h"
#include "ui/fit_text.h"

const char* CustomMessageLayer::networkError() {
  return engine::files().diskFull() ? "Your disk is full.\nPlease make some room,\nthen try again."
                                    : "Network error.\nPlease check your network connection.";
}

bool CustomMessageLayer::init(const std::string& text, const std::string& label1, const std::string& label2) {
  engine::Text* message = nullptr;
  engine::Node *one = nullptr, *two = nullptr;
  engine::Button *only = nullptr, *first = nullptr, *second = nullptr;
  // Without labels there would be nothing to press, so this fails before anything is built.
  if ((label1.empty() && label2.empty()) || !PopupLayer::init() ||
      !build("popup/message/CustomMessageLayer.csb", {{"message", message},
                                                      {"oneButtonNode", one},
                                                      {"oneButtonNode/btn1", only},
                                                      {"twoButtonNode", two},
                                                      {"twoButtonNode/btn1", first},
                                                      {"twoButtonNode/btn2", second}}))
    return false;
  fitText(message, text);
  only->setTitle(label1);
  first->setTitle(label1);
  second->setTitle(label2);
  // The second label alone decides: with only label2 given, the pair shows and its first button
  // has an empty title.
  one->setVisible(label2.empty());
  two->setVisible(!label2.empty());
  closeByButtons(one);
  closeByButtons(two);
  return true;
}
