#pragma once

// The four deals that run for a while, as the coin shop's special tab shows them. A deal that runs out on show keeps
// its place, with a dead button.
#include <functional>
#include <string>

#include "engine/nodes/node.h"

namespace special_deals {

using Buy = std::function<void(const std::string& productId)>;

// `type`: of GameUser::getSpecialDealType. Null: no such deal, or its scene file is missing.
engine::Node* create(int type, const Buy& buy);

void initMvpLayer(engine::Node* layer, const Buy& buy);  // also for the offer's own popup

}  // namespace special_deals
