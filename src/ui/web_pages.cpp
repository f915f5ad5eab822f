#include "ui/web_pages.h"

#include "base/config.h"
#include "platform/platform.h"

void openWebPage(const std::string& path) {
  platform::services().device->openUrl(Config::config().webBase() + path);
}

void openCommunityPage() {
  const Config& config = Config::config();
  platform::services().device->openUrl(config.address(config.social.community));
}

void openStorePage() {
  openWebPage("/update");
}
