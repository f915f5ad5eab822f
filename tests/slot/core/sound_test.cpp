// What is heard of a machine, and what stays silent; and the pictures that it brings for its symbols.
#include "base/game_setting.h"
#include "base/sound_manager.h"
#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "engine/io/audio.h"
#include "slot/core/machine_fixture.h"
#include "tests/base/quiet_sound.h"

namespace {

using Plain = PlainMachine;
using Heard = std::vector<std::string>;

class MachineSounds : public MachineTest {
 protected:
  Plain* enterWith(const Heard& sounds, MachineSpec record = {}) {
    Plain* machine = enter<Plain>(std::move(record));
    engine::audio().setHeadless(true);
    GameSetting::getInstance()->setEnableSound(true);
    put("long.wav", quiet(60));
    std::string list;
    for (const std::string& key : sounds) list += (list.empty() ? "\"" : ",\"") + key + R"(":"long.wav")";
    put("demo/sound/list" + std::to_string(++lists_) + ".plist",
        R"({"name":"D","path":"demo","sound":{)" + list + "}}");
    EXPECT_TRUE(manager().load("demo/sound/list" + std::to_string(lists_) + ".plist"));
    return machine;
  }
  ~MachineSounds() override {
    SoundManager::destroyInstance();
    engine::audio().setHeadless(false);
  }
  static SoundManager& manager() { return *SoundManager::getInstance(); }
  static Heard heard() {
    Heard keys = manager().getPlayingEffect();
    std::sort(keys.begin(), keys.end());
    manager().stopAllEffect();
    return keys;
  }

 private:
  int lists_ = 0;
};

TEST_F(MachineSounds, NumbersThatAreMissingGiveWayToThePlainName) {
  struct Row {
    Heard loaded;
    int to;
    Heard sequence;
  };
  for (const Row& r : {Row{{"win1", "win2"}, 3, {"win1", "win2"}},
                       {{"win"}, 3, {"win"}},
                       {{"win1", "win3", "win4"}, 5, {"win1", "win3"}},
                       {{"other"}, 3, {}}}) {
    Plain* machine = enterWith(r.loaded);
    ASSERT_TRUE(machine);
    machine->sound.playSoundSequence("win", 1, r.to, 0.1f);
    h.frames(60);
    EXPECT_EQ(heard(), r.sequence);
    machine->removeFromParent();
  }
  Plain* machine = enterWith({"win", "win3"});
  ASSERT_TRUE(machine);
  machine->sound.playSound("win", 3);
  EXPECT_EQ(heard(), (Heard{"win3"}));
  machine->sound.playSound("win", 2);
  EXPECT_EQ(heard(), (Heard{"win"}));
  machine->getSlotLayer()->run(machine->sound.createSoundAction("win", 3, 3, 0.1f, true, false));
  machine->getSlotLayer()->run(machine->sound.createSoundAction2("win", 3, 3, 0.1f, true, false));
  h.frames(5);
  EXPECT_EQ(heard(), (Heard{"win", "win3"}));
}

TEST_F(MachineSounds, AHurriedSpinIsSilentUnlessItWon) {
  Plain* machine = enterWith({"ding"});
  ASSERT_TRUE(machine);
  for (const bool won : {false, true}) {
    answer(won ? win(20) : "");
    h.frames(5);
    machine->forceEndSpin();
    machine->sound.playSound("ding");
    EXPECT_EQ(heard().size(), won ? 1u : 0u);
    machine->playSound({.name = "ding", .forced = true});
    EXPECT_EQ(heard().size(), 1u);
    machine->sound.playSound("ding", true, false);
    EXPECT_EQ(heard().size(), 1u);
    EXPECT_TRUE(play(machine));
  }
}

TEST_F(MachineSounds, TheCountOfAWinEndsInSilence) {
  Plain* machine = enterWith({"win0", "win1", "win2", "win3", "win4"});
  ASSERT_TRUE(machine);
  answer(win(200));
  ASSERT_TRUE(h.until([&] { return machine->winCount.running(); }, 60 * 20));
  h.frames(30);
  EXPECT_EQ(manager().getPlayingEffect().size(), 5u);
  EXPECT_TRUE(play(machine));
  EXPECT_TRUE(manager().getPlayingEffect().empty());
}

TEST_F(MachineSounds, AFanfareTakesTheMusicsPlace) {
  Plain* machine = enterWith({"tune", "fanfare"});
  ASSERT_TRUE(machine);
  machine->sound.playBGMSound("tune");
  machine->playSound({.name = "fanfare", .music = true});
  EXPECT_EQ(manager().getPlayingEffect(), (Heard{"fanfare"}));
}

TEST_F(MachineSounds, ABoardWithoutASoundGetsOneUnlessATunePlays) {
  enum Tune { None, AsMusic, AsEffect };
  for (const Tune tune : {None, AsMusic, AsEffect}) {
    Plain* machine = enterWith({"tune", "luckywin_popup"});
    ASSERT_TRUE(machine);
    if (tune == AsMusic) machine->sound.playBGMSound("tune");
    if (tune == AsEffect) machine->sound.playSound("tune");
    machine->popups.show(Popup::Summary, nullptr);
    h.frames(30);
    EXPECT_EQ(manager().isPlayingEffect("luckywin_popup"), tune == None) << tune;
    machine->removeFromParent();
  }
}

TEST_F(MachineSounds, TheMusicOfASeriesWaitsForItsNews) {
  Plain* machine = enterWith({"room", "series"}, {.music = {.main = "room", .free = "series"}});
  ASSERT_TRUE(machine);
  answer(win(900) + R"(,"freespin":3)");
  for (const auto& [step, music] :
       {std::pair{Step::Count, "room"}, {Step::Notice, "series"}, {Step::Pause, "series"}}) {
    ASSERT_TRUE(
        h.until([&, now = step] { return machine->currentSpin() && machine->spin().getState() == now; }, 60 * 60));
    machine->sound.playFittingMusic();
    EXPECT_EQ(machine->sound.musicName(), music) << step;
  }
}

TEST_F(MachineSounds, AnEarlySpinWaitsForTheMusicUnlessItGoesOnWithASeries) {
  for (const auto& [spin, music] : {std::pair{R"("freespin":0)", ""}, {R"("freespin":5,"freeindx":2)", "series"}}) {
    Plain* machine =
        enterWith({"room", "series"}, {.music = {.main = "room", .free = "series", .after = 30, .atSpin = true}});
    ASSERT_TRUE(machine);
    answer(spin);
    ASSERT_TRUE(h.until([&] { return machine->currentSpin() && machine->spin().getState() == Step::Reels; }, 60));
    EXPECT_EQ(machine->sound.musicName(), music);
    machine->removeFromParent();
  }
}

TEST_F(MachineSounds, ASeriesThatThePlayerComesBackToHasItsMusic) {
  const struct {
    const char* left;
    bool intro;
    const char *first, *later;
  } cases[] = {{"0", false, "", "room"}, {"1", false, "", "series"}, {"1", true, "series", "series"}};
  for (const auto& [left, intro, first, later] : cases) {
    ASSERT_TRUE(SlotModel::getInstance()->setHttpSlotEnterJson(
        parse(engine::strf(R"({"payline":1,"paylines":[[0,1,2,3,4]],"betchans":[[10]],"freegame":%s})", left))));
    Plain* machine =
        enterWith({"room", "series"}, {.music = {.main = "room", .free = "series", .after = 2, .intro = intro}});
    ASSERT_TRUE(machine);
    h.frames(2);
    EXPECT_EQ(machine->sound.musicName(), first);
    h.frames(3 * 60);
    EXPECT_EQ(machine->sound.musicName(), later);
    machine->removeFromParent();
  }
}

// As the player switches the sound off and on in the settings.
TEST_F(MachineSounds, MusicThatBeganInSilenceIsThereWithTheSoundAsLoudAsItShouldBe) {
  Plain* machine = enterWith({"day", "night"});
  ASSERT_TRUE(machine);
  machine->sound.playBGMSound("day");
  GameSetting::getInstance()->setEnableSound(false);
  manager().stopBGM();
  machine->sound.playBGMSound("night");
  machine->sound.setBGMVolume(0.5f);
  EXPECT_FALSE(manager().isPlayingBGM());
  GameSetting::getInstance()->setEnableSound(true);
  engine::raise(StepEngine::kMusicEvent);
  EXPECT_EQ(manager().getPlayingEffect(), (Heard{"night"}));
  EXPECT_EQ(manager().getBGMVolume(), 0.5f);
}

TEST_F(MachineSounds, PicturesOfAddedSymbolsComeAndGoWithTheMachine) {
  Plain* machine = enter<Plain>();
  ASSERT_TRUE(machine);
  constexpr int kAdded = 1001;
  for (const auto& [delay, seconds] : {std::pair{0.0f, 0.5f}, {120.0f, 1.0f}, {0.1f, 0.1f}}) {
    EXPECT_TRUE(machine->art.addSlotSymbols("symbols", {{kAdded, "s03"}}, delay, true));
    const std::string& name = SlotModel::getInstance()->getSymbolName(kAdded);
    EXPECT_EQ(name, "s03");
    EXPECT_TRUE(engine::frames().get(name));
    const engine::Animation* animation = engine::animations().get(name);
    ASSERT_TRUE(animation);
    EXPECT_EQ(animation->frames().size(), 2u);
    EXPECT_FLOAT_EQ(animation->secondsPerFrame(), seconds);
  }
  EXPECT_FALSE(machine->art.addSlotSymbols("nowhere", {{kAdded, "s03"}}, 0, false));
  machine->removeFromParent();
  EXPECT_FALSE(engine::animations().get("s03"));
  EXPECT_FALSE(engine::frames().get("s03_00"));
}

}  // namespace
