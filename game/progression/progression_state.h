#pragma once

#include <string>
#include <vector>

#include "engine/event.h"
#include "game/core/engine_types.h"
#include "game/progression/gear_capsule_config.h"
#include "game/save/progression_records.h"

namespace game {

class PreGeneratedInventoryItemGearConfig;

// The best that was done with one character; -1 for nothing yet.
struct CharacterExplorationProgressionState {
  std::string CharacterId;
  int MaxAscensionBeaten = -1;
  int MaxRoomReached = -1;  // on the levels above
};

struct RunExplorationProgressionState {
  std::vector<CharacterExplorationProgressionState> ClassesExplorationProgression;

  int MaxAscensionBeaten() const;  // with any character
  int AdventurerLevel() const { return MaxAscensionBeaten() + 1; }
};

struct OpenedCapsulesAmountState {
  Ref<GearCapsuleConfig> Capsule;
  int Amount = 0;
};

// What the player has done so far, in numbers.
class ProgressionState : public engine::Object {
 public:
  explicit ProgressionState(const SerializableProgressionState* saved = nullptr);
  SerializableProgressionState ToSerializable() const;

  int AttemptedRunsCount = 0;   // won or lost
  int FinishedRunsCount = 0;    // won
  int AttemptedRoomsCount = 0;  // with a fight
  game::RunExplorationProgressionState RunExplorationProgressionState;
  std::vector<OpenedCapsulesAmountState> OpenedCapsulesAmountStates;  // in the order of first opening

  int OpenedAmountOf(const GearCapsuleConfig& capsule);
  void CountOpening(const Ref<GearCapsuleConfig>& capsule);

 private:
  bool _haveAdsBeenInitialized = false;  // only carried on
  OpenedCapsulesAmountState* Find(const GearCapsuleConfig& capsule);
};

struct FirstCapsuleGearsConfig {
  AUTHORED(engine::None, Capsule, Gears)
  Ref<GearCapsuleConfig> Capsule;
  std::vector<Ref<PreGeneratedInventoryItemGearConfig>> Gears;
};

// What the first openings of a capsule give, in place of chance.
class FirstCapsulesGearsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _gearsByCapsule)
  // Of the next opening; ask before it is counted. None once they have all been given.
  Ref<PreGeneratedInventoryItemGearConfig> GetPreGeneratedGear(const GearCapsuleConfig& capsule) const;

 private:
  std::vector<FirstCapsuleGearsConfig> _gearsByCapsule;
};

}  // namespace game
