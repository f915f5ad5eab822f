#pragma once

// The desktop has no phone, no store and no ad network. These stand in, each answering as a quiet real one would.
#include <functional>
#include <memory>
#include <string>

#include "platform/platform.h"

namespace platform {

std::shared_ptr<Device> makeDevice();
std::shared_ptr<Analytics> makeAnalytics();
std::shared_ptr<Push> makePush();
std::shared_ptr<Billing> makeBilling();
std::shared_ptr<Ads> makeAds();
std::shared_ptr<Social> makeSocial();

void later(std::function<void()> f);       // on the main thread, not before the next frame
std::string randomHex(int bytes);          // unguessable
bool startOpener(const std::string& url);  // the system's program for addresses; no shell in between

}  // namespace platform
