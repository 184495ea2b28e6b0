#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/drawing/sprite_renderer.h"
#include "game/core/engine_types.h"

namespace game {

enum class HubReplacementType { Sprite = 0, Animator = 1 };

struct EventModeHubElementReplacementConfig {
  AUTHORED(engine::None, ReplacementType, SpriteToReplace, AnimatorToReplace, EventReplacement)
  HubReplacementType ReplacementType = HubReplacementType::Sprite;
  Ref<engine::SpriteRenderer> SpriteToReplace;
  Ref<engine::Animator> AnimatorToReplace;
  engine::AssetRef<engine::Asset> EventReplacement;  // a sprite or a controller

  void Apply() const;
};

struct EventModeHubElementAdditionConfig {
  AUTHORED(engine::None, Parents, ObjectToAdd)
  std::vector<Ref<engine::SceneObject>> Parents;
  engine::AssetRef<engine::SceneObject> ObjectToAdd;  // one for each of them
};

// How the hall looks while there is an event.
class EventModeHubConfig {
 public:
  AUTHORED(engine::None, EventName, HubReplacementConfig, HubAdditionConfig)
  std::string EventName;
  std::vector<EventModeHubElementReplacementConfig> HubReplacementConfig;
  std::vector<EventModeHubElementAdditionConfig> HubAdditionConfig;

  void Decorate() const;
};

}  // namespace game
