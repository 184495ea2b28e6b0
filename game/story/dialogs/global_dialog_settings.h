#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/animation/controller.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/terms/cutscene_actor.h"

namespace game {

class CharacterProgressionConfig;
class NpcUnlockableDialogsConfig;

enum class DialogPosition { DownLeft = 0, TopLeft = 1 };

// Somebody who speaks: one of the guild's characters, or anybody else.
class ActorDialogConfig {
 public:
  AUTHORED(engine::None, Actor, _characterProgressionConfig, _actorPrefabReference, _animatedPortrait, _name,
           _title, _dialogs)
  CutsceneActor Actor = CutsceneActor::Player;

  ActorDialogConfig() = default;
  explicit ActorDialogConfig(Ref<game::CharacterProgressionConfig> character)
      : _characterProgressionConfig(std::move(character)) {}

  bool IsPlayableCharacter() const { return static_cast<bool>(_characterProgressionConfig); }
  const Ref<game::CharacterProgressionConfig>& CharacterProgressionConfig() const {
    return _characterProgressionConfig;
  }
  std::string Name() const;
  std::string Title() const;
  Ref<engine::AnimatorController> AnimatedPortrait() const;

  // As whom cutscenes show anybody who is no character of the guild.
  const engine::AssetRef<engine::SceneObject>& ActorPrefabReference() const { return _actorPrefabReference; }
  const Ref<NpcUnlockableDialogsConfig>& Dialogs() const { return _dialogs; }  // there may be none

 private:
  Ref<game::CharacterProgressionConfig> _characterProgressionConfig;  // has all that follows of its own
  engine::AssetRef<engine::SceneObject> _actorPrefabReference;
  engine::AssetRef<engine::AnimatorController> _animatedPortrait;
  engine::LocalizedText _name, _title;
  Ref<NpcUnlockableDialogsConfig> _dialogs;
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
  const ActorDialogConfig* GetNpcWithDialogToPlay() const;  // who waits to tell the player something, or null
  std::optional<std::string> NameOf(CutsceneActor actor) const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
