#include "ui/message_layer.h"

#include "ui/fit_text.h"

bool MessageLayer::init(MessageType type, const std::string& text, bool alertIcon) {
  engine::Text* message = nullptr;
  engine::Node *ok = nullptr, *yesNo = nullptr, *icon = nullptr;
  if (!PopupLayer::init() ||
      !build("popup/message/MessageLayer.csb",
             {{"message", message}, {"Ok_Layer", ok}, {"Yes_No_Layer", yesNo}, {"imgAlert", icon}}))
    return false;
  fitText(message, text);
  message->setY(alertIcon ? 4 : 38);
  icon->setVisible(alertIcon);
  ok->setVisible(type == Ok);
  yesNo->setVisible(type == YesNo);
  closeByButtons(ok);
  closeByButtons(yesNo);
  return true;
}

void showMessage(const std::string& text, PopupClosed closed) {
  presentPopup(MessageLayer::create(MessageLayer::Ok, text), std::move(closed));
}
