#pragma once

// Where the project lies. One small file knows it, so that all others compile alike in every clone.
#include <string>

std::string sourceDir();
std::string assetsDir();  // the made assets
