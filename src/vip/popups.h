#pragma once

// The popups of this folder, for registerPopups.
#include "ui/popups.h"

const std::vector<PopupEntry>& vipPopups();
