#pragma once

// What the player sees in front of everything else.
#include <functional>

#include "engine/nodes/node.h"

class PopupLayer;

// Back to front, as it is drawn; hidden branches are left out. Null is accepted.
void walkVisible(engine::Node* from, const std::function<void(engine::Node*)>& see);

PopupLayer* frontPopup();  // null: none is open

// The back key over a popup, a sheet or an ad: presses what closes it, else its no, else the button that takes what it
// gives. Nothing happens where there is none yet, as while a win is counted. False: only the scene itself is there.
bool leaveWhatIsInFront();

// Something within `room` takes all touches and has no button for the back key: one of a machine's own games.
bool playsInFront(const engine::Node* room);
