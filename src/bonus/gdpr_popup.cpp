#include "bonus/gdpr_popup.h"

#include "base/config.h"
#include "platform/platform.h"

namespace {
void openPage(const char* path) {
  platform::services().device->openUrl(Config::config().webBase() + path);
}
}  // namespace

bool GDPRPopup::init() {
  return PopupLayer::init() && build("popup/gdpr/GDPRPopup.csb", {{"accept_btn", [this] { closePopup(false); }},
                                                                  {"terms_btn", [] { openPage("/terms.php"); }},
                                                                  {"privacy_btn", [] { openPage("/privacy.php"); }}});
}
