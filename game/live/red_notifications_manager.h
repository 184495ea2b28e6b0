#pragma once

#include <map>
#include <span>
#include <vector>

#include "engine/assets.h"
#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"

namespace game {

class CashShopItemConfig;
class CutsceneConfig;
class GearCapsuleConfig;
class UnlockableMechanicConfig;

// What waits for the player somewhere in the menus.
enum class RedNotificationType {
  OpenCapsule = 0,
  EquipGear = 1,
  UpgradeGearslot = 2,
  MergeGear = 3,
  LevelUpCharacter = 100,
  SkillTreeUpgrade = 101,
  UpgradeAffixes = 201,
  FreeDailyShardsAndCrystalsPack = 301,
  NewProgressionPack = 302,
  NewFracturePack = 303,
  FreeDailyHammersAndStabilizersPack = 304,
  FreeDailySmallShardsPack = 305,
  NewNightmarePack = 306,
  FreeDailyBiWeeklyPack = 307,
  DailyMissionReward = 400,
  WeeklyMissionReward = 401,
  BattlePassReward = 402,
  BeginnerJourneyReward = 403,
  StoryModeReward = 404,
  NightmareModeReward = 405,
  FractureModeReward = 406,
  AchievementReward = 407,
  FreeIdleBoost = 408,
  IdleRewardsFull = 409,
  DialogWithGuildMaster = 500,
  DialogWithCartographer = 501,
  DialogWithRunemancer = 502,
  DialogWithBlacksmith = 503,
  EventProgressionRewardToClaim = 600,
  EventModeMissionToClaim = 601,
  EventFreePackToClaim = 602,
  EventCapsuleToOpen = 603,
  PetsFreeCapsuleAvailable = 700,
  PetsEmptySlotCanBeFilled = 701,
  PetSlotCanBeLeveledUp = 702,
  PetCanBeStarredUp = 703
};
}  // namespace game

template <>
inline constexpr int engine::HighestNamed<game::RedNotificationType> = 703;

namespace game {

// How the handbook says it, and the scene that leads there.
class RedNotificationConfig {
 public:
  AUTHORED(engine::None, Type, Cutscene, Task, Priority, UnlockableMechanic)
  RedNotificationType Type{};
  engine::AssetRef<CutsceneConfig> Cutscene;  // there may be none
  engine::LocalizedText Task;                 // with the token "character"
  int Priority = 0;                           // the highest stands above
  Ref<UnlockableMechanicConfig> UnlockableMechanic;

  bool IsUnlocked() const;
  std::string GetDescription() const;
};

class RedNotificationsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Notifications)
  std::vector<RedNotificationConfig> Notifications;

  const RedNotificationConfig* GetNotificationConfig(RedNotificationType type) const;  // or null
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// Knows where the red dots belong. Nothing watches the clock: what only time changes is seen when its source
// tells of something.
class RedNotificationsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _config, _gearCapsules, _dailyPacksUmc, _freeShardsAndCrystalsPack,
           _freeHammersAndStabilizersPack, _freeSmallShardsPack, _freeBiWeeklyPack, _storyPacks,
           _nightmarePacks, _fracturePacks, _eventCapsule, _petsUmc)
  using Notifications = std::map<RedNotificationType, bool>;

  Notifications CurrentlyActiveNotifications;  // each from its first computation on
  engine::SafeAction<const Notifications&> OnActiveNotificationsUpdate;

  // Once progression is built, and again whenever it was built anew.
  void Initialize();
  std::vector<const RedNotificationConfig*> GetActiveNotificationsConfigs() const;

  void OnCreated() override;

 private:
  using Pack = Ref<CashShopItemConfig>;
  Ref<RedNotificationsConfig> _config;
  std::vector<Ref<GearCapsuleConfig>> _gearCapsules;
  Ref<UnlockableMechanicConfig> _dailyPacksUmc;
  Pack _freeShardsAndCrystalsPack, _freeHammersAndStabilizersPack, _freeSmallShardsPack, _freeBiWeeklyPack;
  std::vector<Pack> _storyPacks, _nightmarePacks, _fracturePacks;
  Ref<GearCapsuleConfig> _eventCapsule;  // there may be none
  Ref<UnlockableMechanicConfig> _petsUmc;

  struct Dot;
  static std::span<const Dot> Dots();

  void Compute(unsigned sources);
  template <unsigned Source, class... Args>
  void Follow(engine::SafeAction<Args...>& source);
  template <unsigned Source, class... Args>
  void OnSourceUpdated(Args...);
};

// The dot itself, on whatever leads to one of these.
class RedNotificationUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _notification, _types)
  void UpdateGraphics(const RedNotificationsManager::Notifications& active);

  void OnCreated() override;

 private:
  Ref<engine::SceneObject> _notification;
  std::vector<RedNotificationType> _types;
};

}  // namespace game
