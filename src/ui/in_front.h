#pragma once

// What the player sees in front of everything else.
#include <functional>

#include "engine/nodes/node.h"

class PopupLayer;

// A popup that is one of these stands in place of the scene's view, not in front of it: the back key is the scene's.
struct InPlaceOfView {};

// Back to front, as it is drawn; hidden branches are left out. Null is accepted.
void walkVisible(engine::Node* from, const std::function<void(engine::Node*)>& see);

PopupLayer* frontPopup();  // null: none is open
bool popupOpens();         // one has been asked for: it is hidden until it grows in
// As soon as none is open or opens: now, or later by an action of `node`.
void afterPopups(engine::Node* node, const std::function<void()>& f);

// A popup; or what else keeps all touches from the scene: a machine's cheers, an event's sheet, an ad. Null: nothing.
engine::Node* inFront();

// The back key over a popup, a sheet or an ad: presses what closes it, else its no, else the button that takes what it
// gives. Nothing happens where there is none yet, as while a win is counted. False: only the scene itself is there.
bool leaveWhatIsInFront();
void leaveIfInFront(const engine::Node* sheet);  // the same for this one alone

// Presses the one button that can be pressed in there. False: there is none, or a choice.
bool pressOnly(engine::Node* sheet);
bool pressWayOut(engine::Node* sheet);  // what closes it, or takes what it gives. False: there is none yet.

// Something within `room` takes all touches and has no button for the back key: one of a machine's own games.
bool playsInFront(const engine::Node* room);
// Something that is no part of `room` keeps all touches from it, or is about to.
bool isCovered(const engine::Node* room);
