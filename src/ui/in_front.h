#pragma once

// What the player sees in front of everything else.
#include <functional>

#include "engine/nodes/node.h"

class PopupLayer;

// Back to front, as it is drawn; hidden branches are left out. Null is accepted.
void walkVisible(engine::Node* from, const std::function<void(engine::Node*)>& see);

PopupLayer* frontPopup();  // null: none is open

// Touches the button that closes what lies in front, as the player would: its cross, the "no" of a question, or the
// only button that it has. False: nothing lies there.
bool touchCloseInFront();
