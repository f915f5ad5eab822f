#include "slot/core/features/particles.h"

#include "engine/gfx/draw.h"

void runParticles(engine::Node* node, bool on) {
  auto* particles = dynamic_cast<engine::ParticleSystem*>(node);
  if (!particles) return;
  particles->setVisible(on);
  on ? particles->restart() : particles->stop();
}

void runParticlesIn(const engine::Node* parent, bool on) {
  if (!parent) return;
  for (const auto& child : parent->children()) runParticles(child.get(), on);
}
