#pragma once

#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class UnlockableMechanicConfig;

// What the missions of a ladder have in common, as configs hold it.
enum class AchievementType {
  DefeatEnemies = 0,
  DefeatBosses = 1,
  LootRunes = 2,
  LootSkills = 3,
  SpendGoldMerchant = 4,
  GearLevelUp = 5,
  GearEquip = 6,
  GearEquipFive = 7,
  UseRunicHammers = 8,
  LevelUpCharacterTeral = 9,
  LevelUpCharacterSelwen = 10,
  LevelUpCharacterBrannic = 11,
  LevelUpCharacterMaruva = 12,
  FractureWin = 13,
  OpenCapsules = 14,
  LootPassives = 15,
  Revive = 16,
  ReforgeGears = 17,
  LevelUpCharacterReaper = 18,
  WinterEvent_WinEventRun = 100,
  WinterEvent_KillIceEnemies = 101,
  WinterEvent_EquipIceRunes = 102,
  WinterEvent_WinEventRunAtDifficulty = 103,
  WinterEvent_WinFractureWithIceRunes = 104,
  OpenPetCapsules = 200,
  LevelUpPets = 201,
  BiWeeklyEvent_PlayEventRun = 300,
  BiWeeklyEvent_WinWithTeralAtDifficulty = 301,
  BiWeeklyEvent_WinWithBrannicAtDifficulty = 302,
  BiWeeklyEvent_WinWithSelwenAtDifficulty = 303,
  BiWeeklyEvent_WinWithMaruvaAtDifficulty = 304,
  BiWeeklyEvent_WinWithReaperAtDifficulty = 305
};
}  // namespace game

template <>
inline constexpr int engine::HighestNamed<game::AchievementType> = 305;

namespace game {

struct AchievementMissions {
  AUTHORED(engine::None, achievementType, missions)
  AchievementType achievementType{};
  MissionConfigs missions;
};

class AchievementsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, achievementsUnlockedUmc, missionsByType)

  const Ref<UnlockableMechanicConfig>& UnlockedUmc() const { return achievementsUnlockedUmc; }  // none: open
  const std::vector<AchievementMissions>& MissionsByType() const { return missionsByType; }

 private:
  Ref<UnlockableMechanicConfig> achievementsUnlockedUmc;
  std::vector<AchievementMissions> missionsByType;
};

// Ladders of missions that take long.
class AchievementsController : public engine::Object {
 public:
  AchievementsController(const SerializableAchievementsState* saved, Ref<AchievementsConfig> config);
  void Dispose();
  SerializableAchievementsState ToSerializable() const;

  const Ref<AchievementsConfig> Config;
  engine::OrderedMap<AchievementType, Missions> MissionsByType;  // the easiest first
  Missions AllMissions() const;
  engine::SafeAction<> OnAchievementsUpdated;

  bool HasRewardsToClaim() const;
  void ClaimMission(const MissionPtr& mission);
  void ClaimMissions(const Missions& missions);  // that are there to be claimed

 private:
  bool IsUnlocked() const;
  void GameMetricsEventHandler(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context);
};

}  // namespace game
