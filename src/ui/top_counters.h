#pragma once

// The figures of the top bar: coins, gems, level. Coins and gems fly to their counter, which counts up to what the
// player has now. A total that a caller gives counts only where the server sends no wallets; see model/balance.h.
#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "engine/widgets/widgets.h"

class ParentScene;
class TopBar;
namespace engine {
class ParticleSystem;
}

class TopCounters {
 public:
  using Counted = std::function<void(uint64_t amount, bool done)>;
  enum class Currency { Coin, Gem };

  TopCounters(ParentScene& scene, const TopBar& bar);
  ~TopCounters();

  void refreshCoin();
  void refreshCash();
  void refreshLevel();
  void showLevelXP(float percent);
  // Shows what an answer has brought and nobody else has shown: its screen was gone, or had no counter in mind.
  void followBalance();

  // Counts up to the balance. `added` other than 0: refused unless it leads from the present total to the new one.
  bool credit(Currency currency, uint64_t total, uint64_t added, float seconds, const Counted& counted = {});
  // False: nothing flies and nothing changes. From the middle of the screen; the counter counts on arrival.
  bool fly(Currency currency, uint64_t total, uint64_t added, float seconds, const Counted& counted);
  // Along the top bar; the counter counts at once.
  bool flyAlongTop(Currency currency, uint64_t total, uint64_t added, const Counted& counted);
  void removeParticleTemp();  // ends all flights

 private:
  struct Flight;
  void flyOn(Flight flight);
  void land(const Flight& flight);
  engine::BitmapText* label(Currency currency) const;
  const engine::Node* slotPanel() const;
  engine::Vec2 placeOf(engine::Node* topNode) const;
  engine::ParticleSystem* addParticle(std::string_view file, engine::Vec2 at, int z, bool gems);
  void endParticle(engine::ParticleSystem* particle);

  ParentScene& scene_;
  const TopBar& bar_;
  std::vector<engine::RefPtr<engine::ParticleSystem>> particles_;  // of the flights on their way
};
