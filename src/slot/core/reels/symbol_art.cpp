#include "slot/core/reels/symbol_art.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/io/files.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

std::string inMachine(const std::string& file) {
  return model().getSearchPath() + (file.starts_with('/') ? "" : "/") + file;
}

// The sheet's picture, "" when there is none.
std::string pictureOf(const std::string& sheet) {
  for (const char* ending : {".png", ".webp"})
    if (engine::files().exists(inMachine(sheet) + ending)) return inMachine(sheet) + ending;
  return "";
}

float perFrame(float delay, size_t frames) {
  const float n = static_cast<float>(frames);
  return delay == 0 ? 1 / n : delay >= 60 ? delay / n / 60 : delay;
}

float units(const engine::Animation& a) {
  return static_cast<float>(a.frames().size());
}

bool fits(const SymbolMove& row, int id, When when) {
  if (row.when != when) return false;
  if (!row.ids.empty() && std::ranges::find(row.ids, id) == row.ids.end()) return false;
  const SlotModel& m = model();
  switch (row.role) {
    case Role::Any:
      return true;
    case Role::Scatter:
      return m.isScatterSymbol(id);
    case Role::Wild:
      return m.isWildSymbol(id);
    case Role::Bonus:
      return m.isBonusSymbol(id);
    case Role::Special:
      return m.isScatterSymbol(id) || m.isWildSymbol(id) || m.isBonusSymbol(id);
  }
  return false;
}

engine::Animation* clipOf(const SymbolMove& row, int id) {
  return engine::animations().get(row.clip.empty() ? model().getSymbolName(id) : row.clip);
}

engine::ActionPtr pulse(float seconds) {
  constexpr float kSwell = 1.1f;
  return act::seq({act::scaleBy(seconds / 2, kSwell), act::scaleBy(seconds / 2, 1 / kSwell)});
}

engine::ActionPtr repeated(engine::ActionPtr once, int times) {
  return times > 0 ? act::repeat(std::move(once), times) : act::forever(std::move(once));
}

}  // namespace

// ---- loading ----

bool SymbolArt::init() {
  if (!initSlotSymbols() || !initBlur()) return false;
  const MachineSpec& spec = machine_.spec;
  for (const IconRow& row : spec.symbols.icons) {
    const bool loaded = row.match.empty()
                            ? addSymbolAnimation(row.sheet, row.name, row.delay, row.firstAgain)
                            : addSymbolsAnimationPlist(row.sheet, row.match, row.name, row.delay, row.firstAgain);
    if (!loaded || row.id == 0) continue;
    model().setSymbolName(row.id, row.name);
    if (engine::SpriteFrame* rolling = engine::frames().get("blur_" + row.name)) blurred_[row.id] = rolling;
  }
  for (const auto& [name, seconds] : spec.symbols.seconds) {
    if (name != "*") {
      setAnimationDelayPerUnit(name, seconds);
      continue;
    }
    for (const auto& symbol : model().getSymbols()) setAnimationDelayPerUnit(symbol.second, seconds);
  }
  return true;
}

bool SymbolArt::initSlotSymbols() {
  std::vector<std::string> names;
  const std::vector<SymbolTexture>& sheets = model().getSymbolTexture();
  for (const SymbolTexture& sheet : sheets) {
    if (!engine::frames().addSheet(sheet.getPlist(), sheet.getTexture())) return false;
    sheets_.push_back(sheet.getPlist());
    const std::vector<std::string> more = engine::frames().names(sheet.getPlist());
    names.insert(names.end(), more.begin(), more.end());
  }
  std::ranges::sort(names);
  return !names.empty() && addSymbols(model().getSymbols(), names, 0, model().getFirstSymbolLastAppend());
}

bool SymbolArt::initBlur() {
  const BlurSpec& blur = machine_.spec.reel.blur;
  if (blur.sheet == "-") return true;
  if (!blur.sheet.empty()) {
    if (initSlotBlurSymbols(blur.frames, blur.sheet, kBlurred)) return true;
    engine::logf("Machine without its blurred symbols \"%s\"", blur.sheet.c_str());
    return false;
  }
  std::vector<std::string> names;
  if (!addSheet("blur", names)) return true;
  for (const auto& [id, name] : model().getSymbols())
    blurred_[id] = engine::frames().get(inMachine("blur.plist"), "blur_" + name);
  return true;
}

engine::SpriteFrame* SymbolArt::blurred(int id) const {
  const auto found = blurred_.find(id);
  return found == blurred_.end() ? nullptr : found->second.get();
}

bool SymbolArt::addSheet(const std::string& sheet, std::vector<std::string>& names) {
  const std::string list = inMachine(sheet) + ".plist", picture = pictureOf(sheet);
  if (!engine::files().exists(list) || picture.empty() || !engine::frames().addSheet(list, picture)) return false;
  sheets_.push_back(list);
  names = engine::frames().names(list);
  return true;
}

// A symbol's frames begin with its name: the first one is its still picture, the others its movement.
bool SymbolArt::addSymbols(const std::map<int, std::string>& symbols, const std::vector<std::string>& names,
                           float delay, bool firstLast) {
  for (const auto& [id, symbol] : symbols) {
    std::vector<engine::RefPtr<engine::SpriteFrame>> frames;
    for (auto name = std::ranges::lower_bound(names, symbol); name != names.end() && name->starts_with(symbol);
         ++name) {
      frames.emplace_back(engine::frames().get(*name));
      if (!frames.back()) return false;
    }
    if (symbol.empty() || frames.empty()) continue;
    const engine::RefPtr<engine::SpriteFrame> still = frames.front();
    engine::frames().alias(symbol, still.get());
    frames.erase(frames.begin());
    if (firstLast) frames.push_back(still);
    addSymbolAnimation(std::move(frames), symbol, delay, false);
  }
  return true;
}

bool SymbolArt::addSlotSymbols(const std::string& sheet, const std::map<int, std::string>& symbols, float delay,
                               bool firstLast) {
  std::vector<std::string> names;
  if (!addSheet(sheet, names) || names.empty() || !addSymbols(symbols, names, delay, firstLast)) return false;
  for (const auto& [id, symbol] : symbols) model().setSymbolName(id, symbol);
  return true;
}

bool SymbolArt::initSlotBlurSymbols(const std::vector<std::string>& names, const std::string& sheet, int baseId) {
  constexpr int kMax = 31;  // each name has a bit of its own
  if (sheet.empty() || baseId < kBlurred || names.empty() || names.size() > kMax) return false;
  if (!addSpriteFramesWithFile(inMachine(sheet) + ".plist", pictureOf(sheet))) return false;
  for (size_t n = 0; n < names.size(); ++n) {
    if (names[n].empty()) continue;
    if (!engine::frames().get(names[n])) return false;
    model().setSymbolName(baseId + (1 << n), names[n]);
    blurred_[1 << n] = engine::frames().get(names[n]);
  }
  return true;
}

bool SymbolArt::addSymbolAnimation(engine::Animation* animation, const std::string& name) {
  if (!animation) return false;
  engine::animations().add(name, animation);
  animations_.push_back(name);
  return true;
}

bool SymbolArt::addSymbolAnimation(engine::SpriteFrame* frame, const std::string& name) {
  return frame && addSymbolAnimation({engine::RefPtr<engine::SpriteFrame>(frame)}, name, 0, false);
}

bool SymbolArt::addSymbolAnimation(std::vector<engine::RefPtr<engine::SpriteFrame>> frames, const std::string& name,
                                   float delay, bool repeatFirst) {
  if (frames.empty()) return true;
  if (repeatFirst) {
    frames.push_back(frames.front());
    engine::frames().alias(name, frames.front().get());
  }
  const float seconds = perFrame(delay, frames.size());
  return addSymbolAnimation(engine::Animation::create(std::move(frames), seconds), name);
}

bool SymbolArt::addSymbolAnimation(const std::string& sheet, const std::string& name, float delay, bool repeatFirst) {
  return addSymbolsAnimationPlist(sheet, "", name, delay, repeatFirst);
}

bool SymbolArt::addSymbolsAnimationPlist(const std::string& sheet, const std::string& match, const std::string& name,
                                         float delay, bool repeatFirst) {
  std::vector<std::string> names;
  if (!addSheet(sheet, names)) return false;
  std::vector<engine::RefPtr<engine::SpriteFrame>> frames;
  for (const std::string& frame : names)
    if (frame.find(match) != std::string::npos) frames.emplace_back(engine::frames().get(frame));
  return !frames.empty() && addSymbolAnimation(std::move(frames), name, delay, repeatFirst);
}

bool SymbolArt::addSpriteFramesWithFile(const std::string& plist, const std::string& texture) {
  if (!engine::frames().addSheet(plist, texture)) return false;
  sheets_.push_back(plist);
  for (const std::string& name : engine::frames().names(plist)) kept_.emplace_back(engine::frames().get(plist, name));
  return true;
}

bool SymbolArt::addSpriteFrameWithFileAndLocalCache(const std::string& sheet,
                                                    std::map<std::string, engine::RefPtr<engine::SpriteFrame>>& out) {
  std::vector<std::string> names;
  if (!addSheet(sheet, names) || names.empty()) return false;
  for (const std::string& name : names)
    out.emplace(name.substr(name.rfind('/') + 1), engine::frames().get(inMachine(sheet) + ".plist", name));
  return true;
}

bool SymbolArt::addActionTimelineCache(const std::string& file) {
  if (file.empty() || !engine::SceneFile::load(inMachine(file))) return false;
  timelines_.push_back(inMachine(file));
  return true;
}

engine::Timeline* SymbolArt::createActionTimeline(const std::string& file) const {
  return file.empty() ? nullptr : engine::Timeline::create(inMachine(file));
}

void SymbolArt::release() {
  removeAnimation();
  removeSpriteFrame();
  removeActionTimeline();
  kept_.clear();
  blurred_.clear();
}

void SymbolArt::removeAnimation() {
  for (const std::string& name : std::exchange(animations_, {})) engine::animations().remove(name);
}

void SymbolArt::removeSpriteFrame() {
  for (const std::string& sheet : std::exchange(sheets_, {})) engine::frames().removeSheet(sheet);
}

void SymbolArt::removeActionTimeline() {
  for (const std::string& file : std::exchange(timelines_, {})) engine::dropSceneFile(file);
}

// ---- movement ----

engine::ActionPtr blinkOnce(float seconds) {
  constexpr int kDim = 100;
  return act::seq({act::fadeTo(seconds / 2, kDim), act::fadeTo(seconds / 2, 255)});
}

const SymbolMove* SymbolArt::moveOf(int id, When when) const {
  for (const SymbolMove& row : machine_.spec.symbols.moves)
    if (fits(row, id, when) && (row.move != Move::Play || clipOf(row, id))) return &row;
  return nullptr;
}

engine::ActionPtr SymbolArt::action(int id, When when) {
  const SymbolMove* row = moveOf(id, when);
  if (!row) {
    engine::Animation* own = engine::animations().get(model().getSymbolName(id));
    return own ? act::forever(act::animate(own)) : nullptr;
  }
  const int times = std::max(1, row->times);
  const float round = row->seconds > 0 ? row->seconds / static_cast<float>(times) : 1;
  switch (row->move) {
    case Move::Play:
      return repeated(act::animate(clipOf(*row, id)), row->times);
    case Move::Blink:
      return repeated(blinkOnce(round), row->times);
    case Move::Pulse:
      return repeated(pulse(round), row->times);
    case Move::None:
      break;
  }
  return nullptr;
}

Move SymbolArt::move(int id, When when) const {
  const SymbolMove* row = moveOf(id, when);
  return row ? row->move : Move::Play;
}

bool SymbolArt::landingSound(int id, int reel) {
  const SymbolMove* row = moveOf(id, When::Landed);
  if (!row || row->sound.name.empty()) return false;
  machine_.sound.play(row->sound, reel);
  return true;
}

bool SymbolArt::landsAlways(int id) const {
  const SymbolMove* row = moveOf(id, When::Landed);
  return row && row->always;
}

// ---- pace ----

void SymbolArt::setAnimationRate(float rate) {
  for (const auto& symbol : model().getSymbols()) setAnimationRate(symbol.second, rate);
}

void SymbolArt::setAnimationRate(const std::string& name, float rate) {
  engine::Animation* a = engine::animations().get(name);
  if (a && units(*a) == 2) a->setSecondsPerFrame(rate);
}

void SymbolArt::setAnimationDelayPerUnit(const std::string& name, float seconds) {
  engine::Animation* a = engine::animations().get(name);
  if (a && units(*a) > 0) a->setSecondsPerFrame(seconds / units(*a));
}
