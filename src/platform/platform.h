#pragma once

// What the machine around the game offers: device, store, ads, social, push. Stand-ins fill it on the desktop.
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {
using Texts = std::map<std::string, std::string>;

class Device {  // any thread
 public:
  // Events, each with a text for the player.
  static constexpr char kNoBrowser[] = "Device::NoBrowser", kMessage[] = "Device::Message";

  virtual ~Device() = default;
  virtual std::string id() = 0;
  virtual std::string osText() = 0;
  virtual float osVersion() = 0;
  virtual std::string advertisingId() = 0;
  virtual std::string country() = 0;                        // "US"
  virtual std::string language() = 0;                       // "en"
  virtual int network() = 0;                                // 0 none, 1 Wi-Fi, 3 and 4 mobile
  virtual int64_t freeSpace() = 0;                          // bytes; 0: unknown
  virtual std::string accounts(std::string_view type) = 0;  // joined by "|"
  virtual std::string infoJson() = 0;
  virtual std::string appLink() = 0;  // query string, "" when none
  virtual bool openUrl(const std::string& url) = 0;
  virtual void message(std::string_view title, std::string_view text) = 0;
  virtual void ask(std::string_view title, std::string_view text, const std::vector<std::string>& buttons,
                   std::function<void(int)> pressed) = 0;  // index of the button, on the main thread
  virtual void sms(std::string_view to, std::string_view text) = 0;
  virtual void mail(std::string_view to, std::string_view subject, std::string_view body) = 0;
  virtual void notifyIn(int seconds, std::string_view title, std::string_view text) = 0;
  virtual void cancelNotifications() = 0;
};
class Analytics {
 public:
  virtual ~Analytics() = default;
  virtual void screen(std::string_view name) = 0;
  virtual void event(std::string_view name, float value, const Texts& more) = 0;
  virtual void purchase(float amount, std::string_view currency, const Texts& more) = 0;
  virtual std::string installId() = 0;
};
class Push {
 public:
  struct Listener {
    std::function<void(std::string userId, std::string token)> ids{};
    std::function<void(std::string json)> received{}, opened{};
  };
  virtual ~Push() = default;
  virtual bool start(Listener l) = 0;
  virtual void askIds() = 0;
  virtual void subscribe(bool on) = 0;
};
class Billing {
 public:
  using Result = std::function<void(int code, std::string text)>;  // 0: paid
  virtual ~Billing() = default;
  virtual bool start(const Texts& developerInfo, Result r) = 0;  // false: no store
  virtual void pay(const Texts& product) = 0;                    // "IAPId", "IAPSecKey"
  virtual void finish(const std::string& orderOrToken) = 0;
  virtual std::string unfinished() = 0;  // text of a paid purchase, or ""
};
class Ads {
 public:
  using Report = std::function<void(int network, int state, std::string key, std::string type, std::string message)>;
  virtual ~Ads() = default;
  virtual void start(Report r) = 0;
  virtual bool enable(int network) = 0;
  virtual int ready() = 0;  // negative: none
  virtual bool load(const std::string& key, const std::string& type) = 0;
  virtual bool loadNext() = 0;
  virtual void changeState(int state) = 0;
  virtual void clear() = 0;
};
class Social {
 public:
  using Outcome = std::function<void(bool ok, std::string message)>;
  struct Listener {
    Outcome login{}, permission{}, invite{}, sendGift{}, askGift{}, share{};
    std::function<void(std::string tag, std::string answer)> graph{};
  };
  struct Share {
    int kind = 1;
    std::string link{}, title{}, text{}, image{};
  };
  using Ids = std::vector<std::string>;
  virtual ~Social() = default;
  virtual void listen(Listener l) = 0;
  virtual void login() = 0;
  virtual void logout() = 0;
  virtual bool loggedIn() = 0;
  virtual std::string token() = 0;
  virtual std::string userId() = 0;
  virtual Ids permissions() = 0;
  virtual void askPermission(const std::string& name) = 0;
  virtual void graph(const std::string& path, const std::string& method, const Texts& params,
                     const std::string& tag) = 0;
  virtual void sendGift(const Ids& to, const std::string& title, const std::string& text, const std::string& data) = 0;
  virtual void askGift(const Ids& to, const std::string& title, const std::string& text) = 0;
  virtual void invite(const Ids& to, const std::string& title, const std::string& text) = 0;
  virtual void share(const Share& s) = 0;
};
struct Services {
  std::shared_ptr<Device> device;
  std::shared_ptr<Analytics> analytics;
  std::shared_ptr<Push> push;
  std::shared_ptr<Billing> billing;
  std::shared_ptr<Ads> ads;
  std::shared_ptr<Social> social;
};
Services& services();  // filled with the stand-ins at the first call; tests replace members

// What the program was opened with, as "quillora://open?name=value": its query becomes the device's appLink().
void setAppLink(std::string_view address);

}  // namespace platform
