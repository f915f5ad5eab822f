// One picture in the part of every ad network. It covers the screen for three seconds, counts them down, and
// always pays.
#include <cmath>

#include "engine/app/stage.h"
#include "engine/core/timers.h"
#include "engine/scenefile/scenefile.h"
#include "engine/widgets/widgets.h"
#include "platform/stand_ins.h"

namespace platform {
namespace {

constexpr int kNetworks = 4;
constexpr float kSeconds = 3, kSoon = 2 * engine::kStep;  // soon: a later frame, whoever asks
constexpr int kInFront = 1 << 20;                         // above popups and overlays

// The states of an ad, as the game counts them.
constexpr int kLoading = 2, kLoaded = 3, kPlaying = 4, kReward = 5, kClosed = 6, kGone = 7;

class PictureAds final : public Ads {
 public:
  void start(Report r) override { report_ = std::move(r); }
  bool enable(int network) override {
    if (network < 0 || network >= kNetworks) return false;
    if (network_ < 0) network_ = network;
    return true;
  }
  int ready() override { return network_; }
  bool load(const std::string& key, const std::string& type) override {
    if (network_ < 0) return false;
    takeDown();  // a new ad replaces the one that runs
    timers_.cancelAll();
    timers_.once("show", kSoon, [this, key, type](float) {
      putUp();
      for (const int state : {kLoading, kLoaded, kPlaying}) tell(state, key, type);
    });
    timers_.once("end", kSeconds, [this, key, type](float) {
      takeDown();
      for (const int state : {kReward, kClosed, kGone}) tell(state, key, type);
    });
    return true;
  }
  bool loadNext() override { return false; }
  void changeState(int) override {}
  void clear() override {}  // the picture on show ends by itself

 private:
  void tell(int state, const std::string& key, const std::string& type) {
    const Report report = report_;  // the call may replace it
    if (report) report(network_, state, key, type, "");
  }

  void putUp() {
    engine::Scene* scene = engine::stage().running();
    if (!scene) return;
    const engine::Size all = engine::stage().design();
    engine::Layout* picture = engine::Layout::create();
    picture->setName("advertisement");
    picture->setSize(all);
    picture->setFill({24, 32, 64, 255});
    picture->setTouchable(true);  // nothing below is pressed meanwhile
    if (engine::Node* poster = engine::loadScene("popup/ads/video/Poster.csb")) {
      poster->setPosition({all.w / 2, all.h / 2});
      picture->add(poster);
      if (engine::Timeline* movement = engine::Timeline::create("popup/ads/video/Poster.csb")) {
        poster->run(movement);
        movement->playRange("show", true);
      }
      countDown(poster);
    }
    scene->add(picture, kInFront);
    picture_ = picture;
  }

  static void countDown(engine::Node* poster) {
    poster->timers().every("countdown", engine::kStep, [poster, shown = kSoon](float elapsed) mutable {
      shown += elapsed;
      const int left = static_cast<int>(std::ceil(std::max(kSeconds - shown, engine::kStep)));
      engine::setText(poster->child("seconds"), std::to_string(left));
      if (auto* bar = poster->child<engine::LoadingBar>("bar")) bar->setPercent(shown / kSeconds * 100);
    });
  }

  void takeDown() {
    if (engine::Node* picture = picture_.get()) picture->removeFromParent();
    picture_ = {};
  }

  Report report_;
  int network_ = -1;                    // the first one that the game has enabled
  engine::Weak<engine::Node> picture_;  // owned by its scene
  engine::Timers timers_;
};

}  // namespace

std::shared_ptr<Ads> makeAds() {
  return std::make_shared<PictureAds>();
}

}  // namespace platform
