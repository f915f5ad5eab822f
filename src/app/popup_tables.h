#pragma once

// Puts the popup tables of all folders together, so that any screen can open them by name.
void registerAllPopups();
