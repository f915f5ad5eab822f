// What one frame of a large scene costs without drawing: 3,000 nodes, 300 of them moving.
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "engine/anim/action.h"
#include "engine/app/stage.h"

using namespace engine;

namespace {

struct Crowd : App {
  bool launch() override {
    Scene* scene = Scene::create();
    for (int g = 0; g < 30; ++g) {
      Node* group = Node::create();
      for (int i = 0; i < 99; ++i) {
        Node* n = Node::create();
        n->setPosition({static_cast<float>(i) * 10, static_cast<float>(g) * 20});
        if (i % 10 == 0) n->run(act::forever(act::seq({act::moveBy(0.5f, {40, 0}), act::moveBy(0.5f, {-40, 0})})));
        group->add(n);
      }
      scene->add(group);
    }
    return stage().run(scene);
  }
};

}  // namespace

int main() {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "quillora_bench_frame";
  AppConfig config;
  config.writable = folder.string();
  Crowd app;
  {
    Headless h(app, config);
    h.frames(60);
    constexpr int kFrames = 6000;
    const auto start = std::chrono::steady_clock::now();
    h.frames(kFrames);
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
    std::printf("frame of 3000 nodes, 300 moving: %.4f ms\n", took.count() / kFrames);
  }
  std::error_code ignored;
  std::filesystem::remove_all(folder, ignored);
  return 0;
}
