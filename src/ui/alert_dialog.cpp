/*
 * Builds a dark layer of screen size with the dialog's scene in its middle. Alert() and Confirm()
 * take the same path: create, fill in the texts, add the buttons, store the callback, and only
 * then open(), which puts the dialog into the running scene. The labelled buttons and the close
 * button share touchEvent(), so doClose() is the one way out and the place where the callbacks
 * run.
 */
#include "ui/alert_dialog.h"

#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/io/files.h"
#include "engine/scenefile/scenefile.h"
#include "ui/fit_text.h"
#include "ui/node_list.h"

namespace act = engine::act;

namespace {
constexpr int kZ = 99;
constexpr float kFade = 0.5f, kBetweenButtons = 12;
constexpr engine::Color kDark{0, 0, 0, 80};
}  // namespace

void AlertDialog::Alert(const std::string& title, const std::string& message, const std::string& iconFile,
                        AlertCallback callback) {
  AlertDialog* dialog = create();
  if (!dialog) return;
  dialog->setAttribs(title, message, iconFile);
  dialog->addButton("OK");
  dialog->alert_ = std::move(callback);
  dialog->open();
}

void AlertDialog::Confirm(const std::string& title, const std::string& message, const std::string& iconFile,
                          ConfirmCallback callback) {
  AlertDialog* dialog = create();
  if (!dialog) return;
  dialog->setAttribs(title, message, iconFile);
  dialog->addButton("Yes");
  dialog->addButton("No");
  dialog->confirm_ = std::move(callback);
  dialog->open();
}

// When this fails, Alert() and Confirm() return without calling back.
bool AlertDialog::init() {
  if (!engine::Layout::init()) return false;
  const engine::Size screen = engine::stage().design();
  setSize(screen);
  setFill(kDark);
  setTouchable(true);
  engine::Node* root = engine::loadScene("popup/message/AlertDialog.csb");
  if (!root) return false;
  root->setPosition({screen.w / 2, screen.h / 2});
  add(root);
  engine::Button* close = nullptr;
  if (!findNodes(root, "AlertDialog",
                 {{"dialog_icon", icon_},
                  {"dialog_title", title_},
                  {"text", message_},
                  {"button_container", buttons_},
                  {"close_button", close}}))
    return false;
  close->onTouch([this](engine::Widget* sender, engine::Touch phase) { touchEvent(sender, phase); });
  return true;
}

void AlertDialog::setAttribs(const std::string& title, const std::string& message, const std::string& iconFile) {
  title_->setText(title);
  fitText(message_, message);
  // Without a usable file the icon keeps the picture of the scene file.
  if (!iconFile.empty() && engine::files().exists(iconFile)) icon_->setPicture(iconFile);
}

void AlertDialog::addButton(const std::string& label) {
  engine::RefPtr<engine::Button> button =
      dynamic_cast<engine::Button*>(engine::loadScene("popup/message/AlertButton.csb"));
  if (!button) return;
  // doClose() hands this string to the confirm callback, so there the answer is "Yes" or "No".
  button->setCustom(label);
  button->setTitle(label);
  button->onTouch([this](engine::Widget* sender, engine::Touch phase) { touchEvent(sender, phase); });
  buttons_->add(button.get());
  const float pitch = button->size().w + kBetweenButtons;
  // Each new button lays out the whole row again, centred on 0. With buttons 100 wide the pitch is
  // 112: two stand at -56 and 56, three at -112, 0 and 112. The new button is already among the
  // children, so the unsigned size less 1 can't wrap.
  float x = -pitch * static_cast<float>(buttons_->children().size() - 1) / 2;
  for (const auto& b : buttons_->children()) {
    b->setX(x);
    x += pitch;
  }
}

void AlertDialog::open() {
  engine::Node* scene = engine::stage().running();
  // With no running scene the dialog is never shown and its callback never runs.
  if (!scene) return;
  setOpacity(128);
  scene->add(this, kZ);
  run(act::fadeIn(kFade));
}

void AlertDialog::touchEvent(engine::Widget* sender, engine::Touch phase) {
  if (phase == engine::Touch::Ended) doClose(sender);
}

// Only the first button counts; the others can still be pressed while the dialog fades.
void AlertDialog::doClose(engine::Widget* sender) {
  if (closing_) return;
  closing_ = true;
  run(act::seq({act::fadeOut(kFade), act::remove()}));
  // The answer goes out at once, while the dialog is still fading. Without a sender the title is
  // empty.
  if (confirm_) confirm_(sender, sender ? sender->custom() : std::string());
  if (alert_) alert_(sender);
}
