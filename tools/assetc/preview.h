#pragma once

// A machine's room as a picture, without the game: its cabinet, symbols and nodes, and what the room lays over them.
#include <filesystem>
#include <string>

namespace art {

std::string previewRoom(const std::filesystem::path& made, const std::string& machine);  // a PNG; throws Fault

}  // namespace art
