// assetc [--only NAME] SOURCE OUT: makes the game's assets; assetc --listen ASSETS [MEDLEY]: compares their tunes. See
// docs/assets.md.
#include <clocale>
#include <cstdio>
#include <cstring>

#include "assetc/build.h"
#include "assetc/listen.h"

// The leak checker of a sanitized build asks for this: fontconfig keeps some bytes for each thread.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig";
}

int main(int argc, char** argv) {
  std::setlocale(LC_ALL, "C.UTF-8");
  std::setlocale(LC_NUMERIC, "C");
  if (argc > 2 && !std::strcmp(argv[1], "--listen")) return art::listen(argv[2], argc > 3 ? argv[3] : "");
  art::Order order;
  std::vector<std::string> names;
  for (int i = 1; i < argc; ++i) {
    if (!std::strcmp(argv[i], "--only") && i + 1 < argc)
      order.only = argv[++i];
    else
      names.emplace_back(argv[i]);
  }
  if (names.size() != 2) {
    std::fprintf(stderr, "usage: assetc [--only NAME] SOURCE OUT\n");
    return 2;
  }
  order.source = std::filesystem::absolute(names[0]).lexically_normal();
  order.out = std::filesystem::absolute(names[1] + "/.").lexically_normal().parent_path();
  return art::build(order);
}
