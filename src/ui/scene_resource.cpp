#include "ui/scene_resource.h"

#include "engine/app/stage.h"
#include "ui/parent_scene.h"

ParentScene* SceneResource::getCurrentScene() const {
  engine::Scene* scene = engine::stage().running();
  return scene ? scene->child<ParentScene>(kRootLayerName) : nullptr;
}

bool SceneResource::isLoadingScene() const {
  const ParentScene* layer = getCurrentScene();
  return layer && layer->isLoadingScene();
}
