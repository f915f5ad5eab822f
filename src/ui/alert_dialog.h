#pragma once

// A question or notice that needs no popup around it: fades in over the running scene and out at any button.
#include <functional>
#include <string>

#include "engine/widgets/widgets.h"

class AlertDialog : public engine::Layout {
 public:
  using AlertCallback = std::function<bool(engine::Widget* button)>;  // the answers are not used
  using ConfirmCallback = std::function<bool(engine::Widget* button, const std::string& title)>;

  static void Alert(const std::string& title, const std::string& message, const std::string& iconFile,
                    AlertCallback callback);  // OK

  static AlertDialog* create() { return engine::make<AlertDialog>(); }
  bool init() override;
  void setAttribs(const std::string& title, const std::string& message, const std::string& iconFile);
  void addButton(const std::string& label);
  void touchEvent(engine::Widget* sender, engine::Touch phase);
  void doClose(engine::Widget* sender);

  // ---- kept for others: the game itself calls none of these ----
  static void Confirm(const std::string& title, const std::string& message, const std::string& iconFile,
                      ConfirmCallback callback);  // Yes, No

 private:
  void open();

  AlertCallback alert_;
  ConfirmCallback confirm_;
  engine::ImageView* icon_ = nullptr;
  engine::Text *title_ = nullptr, *message_ = nullptr;
  engine::Node* buttons_ = nullptr;
  bool closing_ = false;
};
