// What opens when, and what the player is told until then.
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_configs.h"
#include "game/progression/progression_state.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "tests/game/progression/progression_fixture.h"

namespace game {
namespace {

using namespace engine;

class MechanicsTest : public ProgressionTest {
 protected:
  void SetUp() override {
    Author({{"A", R"(TrackerConfig")"}, {"B", R"(TrackerConfig")"}, {"C", R"(TrackerConfig")"}});
    assets.AddJson("mechanics", R"({
      "Always": {"type": "UnlockableMechanicConfig", "_id": "Always"},
      "AfterAAndB": {"type": "UnlockableMechanicConfig", "_id": "AfterAAndB", "_requiredTrackers": ["A", "B"]},
      "UntilC": {"type": "UnlockableMechanicConfig", "_id": "UntilC", "_trackersPreventingUnlock": ["C"]}})");
  }
  bool IsUnlocked(const char* mechanic) {
    return assets.Load<UnlockableMechanicConfig>(mechanic)->IsUnlocked();
  }
};

TEST_F(MechanicsTest, WhatHasHappenedOpensAndClosesThem) {
  EXPECT_TRUE(IsUnlocked("Always"));
  Inventory().UpdateItemAmount("A", 1, false);
  EXPECT_FALSE(IsUnlocked("AfterAAndB"));
  Inventory().UpdateItemAmount("B", 0, false);  // having it counts, not how many
  EXPECT_TRUE(IsUnlocked("AfterAAndB"));
  EXPECT_TRUE(IsUnlocked("UntilC"));
  Inventory().UpdateItemAmount("C", 1, false);
  EXPECT_FALSE(IsUnlocked("UntilC"));
}

TEST_F(MechanicsTest, AnObjectAppearsTheMomentItsMechanicOpens) {
  assets.AddJson(
      "door",
      R"({"Door": {"components": [{"type": "DeactivateIfUmcNotUnlocked", "_unlockableMechanic": "AfterAAndB"}]}})");
  auto& door = world.Instantiate(*assets.Load<SceneObject>("Door"));
  EXPECT_FALSE(door.IsActive());
  Inventory().UpdateItemAmount("A", 1, false);
  EXPECT_FALSE(door.IsActive());
  Inventory().UpdateItemAmount("B", 1, false);
  EXPECT_TRUE(door.IsActive());
}

TEST_F(MechanicsTest, SchoolsComeInGroups) {
  assets.AddJson(
      "schools",
      R"({"Schools": {"type": "SchoolsConfig", "_starterSchools": ["Cosmos", "Light"], "_unlockableSchools": [
    {"SchoolsUnlockedUmc": "AfterAAndB", "Schools": ["Ice"]}, {"SchoolsUnlockedUmc": "UntilC", "Schools": ["Light", "Mist"]}]}})");
  auto schools = assets.Load<SchoolsConfig>("Schools");
  using enum School;
  EXPECT_EQ(schools->AvailableSchools(), (std::vector{Cosmos, Light, Light, Mist}));
  EXPECT_EQ(schools->GetUnlockableMechanicForSchool(Mist)->Id(), "UntilC");
  EXPECT_FALSE(schools->GetUnlockableMechanicForSchool(Cosmos));
}

TEST_F(MechanicsTest, ThePlayerIsToldWhatToDo) {
  assets.AddFolder("content");
  auto objectives = assets.Load<UmcToObjectiveDescriptionConfig>("Objectives");
  auto told = [&](const char* key) {
    return objectives->GetObjectiveDescription(*assets.Load<UnlockableMechanicConfig>(key));
  };
  EXPECT_EQ(told("CanUseTwinSkills"), "Finish chapter 2 of the story first.");
  EXPECT_EQ(told("CanUseGear"), "Fetch the pickles from the cellar first.");
  EXPECT_EQ(told("Always"), "Error - no description found");
}

// Bundles of gear.

TEST_F(MechanicsTest, AnAdOpensACapsuleOnceInEachPeriod) {
  assets.AddJson("capsules", R"({
    "Daily": {"type": "GearCapsuleConfig", "_id": "Daily", "_unlockAdOpeningUmc": "Always", "_adOpeningTracker": "A"},
    "Weekly": {"type": "GearCapsuleConfig", "_id": "Weekly", "_unlockAdOpeningUmc": "Always", "_adOpeningTracker": "A", "_adOpeningPeriod": "Weekly"},
    "Closed": {"type": "GearCapsuleConfig", "_id": "Closed", "_unlockAdOpeningUmc": "AfterAAndB", "_adOpeningTracker": "A"},
    "Never": {"type": "GearCapsuleConfig", "_id": "Never", "_adOpeningTracker": "A"}})");
  auto open = [&] {
    std::string names;
    for (const char* key : {"Daily", "Weekly", "Closed", "Never"})
      if (assets.Load<GearCapsuleConfig>(key)->CanBeOpenedWithAd()) names += key + std::string(" ");
    return names;
  };
  EXPECT_EQ(open(), "Daily Weekly ");
  now = DateTime(2024, 5, 7, 3);  // a Tuesday, before the day begins at four
  Inventory().UpdateItemAmount("A", 1, false);
  EXPECT_EQ(open(), "");
  now = DateTime(2024, 5, 7, 4);
  EXPECT_EQ(open(), "Daily ");
  now = DateTime(2024, 5, 8, 4);
  EXPECT_EQ(open(), "Daily Weekly ");
}

TEST_F(MechanicsTest, BestResultsAndOpenedCapsulesOutlastASave) {
  assets.AddJson("capsules", R"({
    "Bundle": {"type": "GearCapsuleConfig", "_id": "Bundle"}, "Lost": {"type": "GearCapsuleConfig", "_id": "Lost"},
    "TestProgression": {"components": [{"type": "ProgressionManager", "_capsulesConfig": ["Bundle"]}]}})");
  world.Instantiate(*assets.Load<SceneObject>("TestProgression"));

  ProgressionState state;
  EXPECT_EQ(state.RunExplorationProgressionState.AdventurerLevel(), 0);
  state.AttemptedRunsCount = 3;
  state.RunExplorationProgressionState.ClassesExplorationProgression = {
      {"hob", 2, 9}, {"ilka", 5, 0}, {"otto"}};
  for (const char* capsule : {"Bundle", "Lost", "Bundle"})
    state.CountOpening(assets.Load<GearCapsuleConfig>(capsule));

  auto saved = state.ToSerializable();
  ProgressionState loaded(&saved);
  EXPECT_EQ(loaded.AttemptedRunsCount, 3);
  EXPECT_EQ(loaded.RunExplorationProgressionState.MaxAscensionBeaten(), 5);
  EXPECT_EQ(loaded.RunExplorationProgressionState.ClassesExplorationProgression[0].MaxRoomReached, 9);
  EXPECT_EQ(loaded.OpenedAmountOf(*assets.Load<GearCapsuleConfig>("Bundle")), 2);
  EXPECT_EQ(loaded.ToSerializable().OpenedCapsulesAmountStates.size(), 1u) << "the other is no longer sold";
}

}  // namespace
}  // namespace game
