#pragma once

// Where a reel's strip stands when the room opens: nothing there may look like a win that was not paid.
#include <vector>

class SlotMachine;

// `rows` entries are seen, after `hidden` others.
int quietStart(const SlotMachine& machine, const std::vector<int>& strip, int hidden, int rows);
