/*
 * Stacks a popup from single parts: the board at -10, the picture at -1, buttons from 1 upwards
 * and the texts at 101. create() adds the picture before the texts, because the title's place
 * depends on it. A released button stores its tag as the result and then calls back. The text
 * setters need the labels that setTextInit() makes.
 */
#include "ui/dialog_layer.h"

DialogLayer* DialogLayer::create(engine::Sprite* board, engine::Sprite* image) {
  auto* dialog = engine::make<DialogLayer>();
  if (!dialog) return nullptr;
  dialog->setBackgroundBorard(board);
  dialog->setBackgroundImage(image);
  dialog->setTextInit();
  return dialog;
}

bool DialogLayer::onInit() {
  childOrder_ = 1;
  image_ = nullptr;
  return true;
}

void DialogLayer::setBackgroundBorard(engine::Sprite* board) {
  if (!board) return;
  board->setPosition({});
  add(board, -10);
}

void DialogLayer::setBackgroundImage(engine::Sprite* image) {
  if (image_ || !image) return;
  image_ = image;
  image->setPosition({});
  add(image, -1);
}

// Title and buttons already placed stay where they are.
void DialogLayer::setBackgroundImagePosition(engine::Vec2 p) {
  if (image_) image_->setPosition(p);
}

void DialogLayer::setTextInit() {
  title_ = engine::Text::create("", static_cast<float>(titleFont_.px));
  title_->setColor({0, 0, 0});
  // The title sits 40 below the picture's top edge: at y 160 for a picture 400 high.
  if (image_) title_->setPosition({0, image_->size().h / 2 - 40});
  message_ = engine::Text::create("", static_cast<float>(messageFont_.px));
  message_->setPosition({0, 20});
  for (engine::Text* text : {title_, message_}) add(text, childOrder_ + 100);
}

void DialogLayer::addButton(const char* normal, const char* selected, const char* disabled, engine::Vec2 offset,
                            const std::string& title, ButtonTag tag) {
  // Read at the moment of adding, so move the picture before adding buttons. Without a picture the
  // offset counts from the middle.
  const engine::Vec2 from = image_ ? image_->position() : engine::Vec2{};
  engine::Button* button = engine::Button::create(normal, selected, disabled);
  if (!button) return;
  button->setTitle(title);
  button->setPosition({from.x + offset.x, from.y + offset.y});
  button->setTag(tag);
  button->onTouch([this](engine::Widget* sender, engine::Touch phase) { onBtnClickCallbackFnc(sender, phase); });
  add(button, childOrder_++);
}

void DialogLayer::onBtnClickCallbackFnc(engine::Widget* sender, engine::Touch phase) {
  // Only the release counts as a press, not the phases before it.
  if (phase != engine::Touch::Ended || !sender) return;
  setResult(sender->tag());
  onCallBackFunc();
}

void DialogLayer::setFontSizeTitle(int px) {
  titleFont_.px = px;
  // Name and size are set in one call, so the stored font supplies the half that doesn't change.
  title_->setFont(titleFont_.name, static_cast<float>(px));
}

void DialogLayer::setFontNameTitle(const std::string& font) {
  titleFont_.name = font;
  setFontSizeTitle(titleFont_.px);
}

void DialogLayer::setFontSizeMsg(int px) {
  messageFont_.px = px;
  message_->setFont(messageFont_.name, static_cast<float>(px));
}

void DialogLayer::setFontNameMsg(const std::string& font) {
  messageFont_.name = font;
  setFontSizeMsg(messageFont_.px);
}
