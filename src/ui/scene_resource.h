#pragma once

// Finds the game's own layer in whatever scene is running. Every scene of the game holds exactly one, put there by
// ParentScene::setChildRootLayer.
#include "base/singleton.h"

class ParentScene;

class SceneResource : public Singleton<SceneResource> {
 public:
  static constexpr char kSceneName[] = "LobbyScene";                         // of every scene of the game
  static constexpr char kRootLayerName[] = "_SCENE_ROOT_LAYER_DROVANTICA_";  // of its layer

  bool init() { return true; }
  ParentScene* getCurrentScene() const;  // null: no scene is running, or none of the game
  bool isLoadingScene() const;
};
