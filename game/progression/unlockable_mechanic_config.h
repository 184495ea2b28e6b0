#pragma once

#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/tables/identified_config.h"

namespace game {

class IInventoryItemController;
class InventoryItemTrackerConfig;

// A part of the game that the player reaches only later: what has happened opens it.
class UnlockableMechanicConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, _requiredTrackers, _trackersPreventingUnlock)

  bool IsUnlocked() const;
  std::string ObjectiveDescription() const;  // what to do for it

  const std::vector<Ref<InventoryItemTrackerConfig>>& RequiredTrackers() const { return _requiredTrackers; }

 private:
  std::vector<Ref<InventoryItemTrackerConfig>> _requiredTrackers, _trackersPreventingUnlock;
};

// Hides its object until the player is so far.
class DeactivateIfUmcNotUnlocked : public engine::Component {
 public:
  AUTHORED(engine::Component, _unlockableMechanic)
  void SetState();
  void OnCreated() override;

 private:
  Ref<UnlockableMechanicConfig> _unlockableMechanic;
  void OnItemAmountUpdated(const IInventoryItemController&, int) { SetState(); }
};

struct UnlockableMechanicsAndChapterRequirement {
  AUTHORED(engine::None, UnlockableMechanics, ChapterIdRequired)
  std::vector<Ref<UnlockableMechanicConfig>> UnlockableMechanics;
  int ChapterIdRequired = 0;  // from 0, though the player counts from 1
};
struct UnlockableMechanicsAndDescription {
  AUTHORED(engine::None, UnlockableMechanics, ObjectiveDescription)
  std::vector<Ref<UnlockableMechanicConfig>> UnlockableMechanics;
  engine::LocalizedText ObjectiveDescription;
};

// What the player reads where something is still locked.
class UmcToObjectiveDescriptionConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _unlockableMechanicsAndChapterRequirement, _chapterObjectiveText,
           _unlockableMechanicAndDescriptions)

  std::string TryGetObjectiveDescription(const UnlockableMechanicConfig& mechanic) const;  // empty: none
  std::string GetObjectiveDescription(const UnlockableMechanicConfig& mechanic) const;

 private:
  std::vector<UnlockableMechanicsAndChapterRequirement> _unlockableMechanicsAndChapterRequirement;
  engine::LocalizedText _chapterObjectiveText;  // with {chapterId}
  std::vector<UnlockableMechanicsAndDescription> _unlockableMechanicAndDescriptions;
};

}  // namespace game
