// The lucky vaults' popups over the game's own scene files: what each vault offers, and what the server's answers
// change. With LOOK set to a folder, pictures of all of them go there.
#include "bonus/lucky_vault_cong_layer.h"
#include "bonus/lucky_vault_help_layer.h"
#include "bonus/lucky_vault_info_layer.h"
#include "bonus/lucky_vault_main_layer.h"
#include "bonus/lucky_vault_purchase_info_layer.h"
#include "engine/core/event.h"
#include "engine/headless_fixture.h"
#include "model/ads_zones.h"
#include "model/game_user.h"
#include "model/lucky_vault_data.h"
#include "ui/message_layer.h"

namespace {

class LuckyVaults : public engine::HeadlessTest {
 protected:
  ~LuckyVaults() override {
    AdsZones::ClearAdsTypeList();
    LuckyVaultData::destroyInstance();
    GameUser::destroyInstance();
  }
  static LuckyVaultData& model() { return *LuckyVaultData::getInstance(); }
  static jsonw::Document json(const std::string& text) {
    jsonw::Document d;
    EXPECT_TRUE(jsonw::parse(d, text));
    return d;
  }
  static void hold(const std::string& vaults) {
    const std::string rules =
        R"("openTime_wood":3600,"winToUp_wood":50000,"openTime_gold":43200,"winToUp_gold":100000)";
    EXPECT_TRUE(model().setLuckyVaultData(json("{" + vaults + "," + rules + "}"), true));
  }
  static void answer(const std::string& text) {
    jsonw::Document d = json(text);
    engine::raise("WEB_RES_CLAIM_LUCKYVAULT_MAIN", d);
  }
  template <class T>
  T* shown(T* popup, const std::string& name) {
    if (popup) popup->showPopup(scene());
    h.frames(60);
    look(name);
    return popup;
  }
  void look(const std::string& name) {
    if (const char* folder = std::getenv("LOOK")) h.shot(std::string(folder) + "/" + name + ".png");
  }
  static engine::Node* part(engine::Node* popup, const std::string& path) {
    return popup->children().front()->find(path);
  }
  template <class T>
  static T* on(engine::Node* parent) {
    for (const auto& n : parent->children())
      if (auto* found = dynamic_cast<T*>(n.get())) return found;
    return nullptr;
  }
};

TEST_F(LuckyVaults, EachOffersWhatCanBeDone) {
  const struct {
    const char *name, *vaults;
    std::array<const char*, 3> shows;
  } cases[] = {
      {"busy",
       R"("vault1":1,"vault1_remain":3599,"vault1_open":1,"vault2":4,"vault3":0)",
       {"btnAdsOpen", "infoLocked", "infoEmpty"}},
      {"ready", R"("vault1":2,"vault2":1,"vault2_open":1,"vault3":3)", {"infoLocked", "btnOpen", "infoLocked"}},
      {"waiting", R"("vault1":1,"vault2":4,"vault3":0)", {"infoTapToUnlock", "infoTapToUnlock", "infoEmpty"}},
  };
  auto* main = shown(LuckyVaultMainLayer::create(), "");
  ASSERT_TRUE(main);
  for (const auto& c : cases) {
    hold(c.vaults);
    h.frames(61);
    look(std::string("vaults_") + c.name);
    for (size_t i = 0; i < 3; ++i) {
      const std::string slot = "vaultSlot" + std::to_string(i + 1) + "/";
      for (const char* node : {"btnAdsOpen", "btnOpen", "infoTapToUnlock", "infoLocked", "infoEmpty"})
        EXPECT_EQ(part(main, slot + node)->visible(), std::string_view(node) == c.shows[i]) << c.name << slot << node;
    }
  }
  h.tap(part(main, "vaultSlot3/btnLuckyVault"));
  h.frames(100);
  look("vaults_hint");
  h.tap(part(main, "vaultSlot3/btnLuckyVault"));
  h.frames(170);
  EXPECT_TRUE(part(main, "infoObtainVault")->visible()) << "three seconds from the last tap";
  h.frames(20);
  EXPECT_FALSE(part(main, "infoObtainVault")->visible());
  h.tap(part(main, "vaultSlot1/btnLuckyVault"));
  h.frames(60);
  look("vault_wood");
  auto* info = on<LuckyVaultInfoLayer>(main);
  ASSERT_TRUE(info);
  EXPECT_TRUE(part(info, "btnStartUnlock")->visible());
  EXPECT_FALSE(part(info, "btnAdsOpen")->visible());
  hold(cases[1].vaults);
  h.frames(61);
  EXPECT_TRUE(on<LuckyVaultInfoLayer>(main)) << "another vault is ready";
  EXPECT_EQ("Another vault is ready to open.", dynamic_cast<engine::Label*>(part(info, "imgAnotherVault"))->text());
  hold(R"("vault1":1,"vault1_open":1,"vault2":0,"vault3":0)");
  h.frames(61);
  EXPECT_TRUE(on<LuckyVaultInfoLayer>(main)) << "it is ready meanwhile, and the player has not chosen";
  h.tap(part(info, "btnClose"));
  h.frames(60);

  AdsZones::addAdsType({.type = "luckyvault"});  // watched, all of them
  hold(cases[0].vaults);
  h.frames(61);
  look("vaults_no_video");
  EXPECT_FALSE(part(main, "vaultSlot1/btnAdsOpen")->visible());
  h.tap(part(main, "vaultSlot1/btnLuckyVault"));
  h.frames(60);
  look("vault_no_video");
  info = on<LuckyVaultInfoLayer>(main);
  EXPECT_FALSE(part(info, "btnAdsOpen")->visible());
  EXPECT_EQ("No more videos today.", dynamic_cast<engine::Label*>(part(info, "imgAnotherVault"))->text());
}

TEST_F(LuckyVaults, OnlyAGoodAnswerChangesAnything) {
  GameUser::getInstance()->setCoin(500);
  hold(R"("vault1":1,"vault1_open":1,"vault2":4,"vault3":0)");
  auto* main = shown(LuckyVaultMainLayer::create(), "");
  ASSERT_TRUE(main);
  jsonw::Document foreign = json(R"({"errorCode":0,"rewardType":"luckyvault"})");
  engine::raise("ADS::EVENT::POPUP::RESULT", foreign);
  EXPECT_FALSE(on<MessageLayer>(scene())) << "no claim for an ad that somebody else has started";
  for (const char* bad : {"{}", R"({"rc":-1,"GameWebHttpResponseCode":500})"}) {
    answer(bad);
    EXPECT_EQ(model().getVaultKind(1), 1) << bad;
    EXPECT_FALSE(on<LuckyVaultCongLayer>(main)) << bad;
    auto* told = on<MessageLayer>(scene());
    ASSERT_TRUE(told) << bad;
    told->closePopup();
    h.frames(2);
  }
  answer(R"({"vault1":0,"vault2":4,"vault3":0,"paycoin":50000,"usercoin":50500})");
  EXPECT_EQ(GameUser::getInstance()->getCoin(), 500u) << "it has not been opened yet";
  EXPECT_TRUE(part(main, "vaultSlot2/infoTapToUnlock")->visible()) << "its turn, at once";
  auto* opened = on<LuckyVaultCongLayer>(main);
  ASSERT_TRUE(opened);
  h.frames(60);
  EXPECT_FALSE(part(opened, "btnClaim")->visible());
  h.frames(60);
  look("vault_opened");
  EXPECT_FALSE(model().getClaim());
  h.tap(part(opened, "btnClaim"));
  EXPECT_TRUE(model().getClaim());
  EXPECT_EQ(GameUser::getInstance()->getCoin(), 50500u);
  h.frames(30);
  look("vault_collected");
  h.frames(65);
  EXPECT_FALSE(on<LuckyVaultCongLayer>(main));
}

TEST_F(LuckyVaults, HelpTurnsItsPages) {
  auto* help = shown(LuckyVaultHelpLayer::create(), "vault_help1");
  ASSERT_TRUE(help);
  const auto state = [&] {
    std::string s;
    for (const char* arrow : {"btnNaviLeft", "btnNaviRight"})
      s += dynamic_cast<engine::Widget*>(part(help, arrow))->enabled() ? '+' : '-';
    for (const char* dot : {"page1/dot", "page2/dot", "page3/dot"}) s += part(help, dot)->visible() ? 'o' : '.';
    return s;
  };
  EXPECT_EQ(state(), "-+o..");
  for (const char* expected : {"++.o.", "+-..o", "+-..o"}) {
    h.tap(part(help, "btnNaviRight"));
    h.frames(60);
    look(std::string("vault_help") + expected);
    EXPECT_EQ(state(), expected);
  }
  EXPECT_TRUE(shown(LuckyVaultPurchaseInfoLayer::create(), "vault_gems"));
}

}  // namespace
