#include "tests/paths.h"

std::string sourceDir() {
  return SOURCE_DIR;
}

std::string assetsDir() {
  return ASSETS_DIR;
}
