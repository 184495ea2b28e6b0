#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/controller.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/hub/cutscenes/cutscene_actor.h"

namespace game {

enum class DialogPosition { DownLeft = 0, TopLeft = 1 };

// How somebody who speaks is shown.
struct ActorDialogConfig {
  AUTHORED(engine::None, Actor, Name, Title, AnimatedPortrait)
  CutsceneActor Actor = CutsceneActor::Player;
  engine::LocalizedText Name, Title;
  Ref<engine::AnimatorController> AnimatedPortrait;
};

struct DialogPositionPrefab {
  AUTHORED(engine::None, Position, Popup)
  DialogPosition Position = DialogPosition::DownLeft;
  engine::AssetRef<engine::SceneObject> Popup;  // with a DialogUi
};

// Who can speak, and where lines are shown.
class GlobalDialogSettings : public engine::Asset {
 public:
  AUTHORED(engine::Asset, NpcConfig, DialogPositionPrefabs)

  std::vector<ActorDialogConfig> NpcConfig;
  std::vector<DialogPositionPrefab> DialogPositionPrefabs;

  const ActorDialogConfig* GetNpcConfig(CutsceneActor actor) const;  // null for who never speaks
  std::optional<std::string> NameOf(CutsceneActor actor) const;
};

}  // namespace game
