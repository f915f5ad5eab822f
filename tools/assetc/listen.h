#pragma once

// Listens to the machines' tunes, as nobody can compare 71 by ear: how loud they are and which sound alike.
#include <filesystem>

namespace art {

int listen(const std::filesystem::path& assets, const std::filesystem::path& medley);  // ten tunes, unless it is ""

}  // namespace art
