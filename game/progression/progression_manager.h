#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"

namespace game {

class AchievementsConfig;
class AchievementsController;
class AffixesProgressionConfig;
class AffixesProgressionController;
class AscensionController;
class BattlePassConfig;
class BattlePassController;
class BeginnerJourneyController;
class BiWeeklyEventsController;
class CharacterProgressionController;
class DailyModeController;
class DailyRewardsController;
class EventModeController;
class FirstCapsulesGearsConfig;
class FractureModeController;
class GearCapsuleConfig;
class GearSecondaryAttributesConfig;
class GearSystemController;
class GlobalUpgradesController;
class GuildController;
class HiddenMissionsController;
class IdleRewardsController;
class InventoryController;
class InventoryItemResourceConfig;
class IDescribableItem;
class IRewardItem;
class LoadoutsController;
class LuiPopup;
class PeriodicMissionsGlobalController;
class PetsController;
class ProgressionState;
class RewardConfig;
class SchoolsConfig;
class SkillTreeProgressionConfig;
class SkillTreeProgressionController;
class StoryModeController;
class UnlockableMechanicConfig;
class UpgradeDescriptionsConfig;
struct CharacterExplorationProgressionState;
struct SerializableFullSaveState;

// Holds one of the controllers. Until the save is loaded there is none: it tests as empty then, and using it
// is an error like any other.
template <class T>
class ControllerSlot {
 public:
  ControllerSlot& operator=(std::shared_ptr<T> controller) {
    _controller = std::move(controller);
    return *this;
  }
  explicit operator bool() const { return _controller != nullptr; }
  T* operator->() const {
    if (!_controller) throw engine::NullReference(typeid(T));
    return _controller.get();
  }
  T& operator*() const { return *operator->(); }
  const std::shared_ptr<T>& Shared() const { return _controller; }

 private:
  std::shared_ptr<T> _controller;
};

// All that the player has and has achieved, outside of a run. It is built anew from each save that is loaded:
// keep no controller longer than a moment.
class ProgressionManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _affixesConfig, _skillTreeConfig, _achievementsConfig, _battlePassConfig,
           _capsulesConfig, _firstGearsConfig, _gearSecondaryAttributesConfig, _upgradeDescriptionsConfig,
           _discardedLootsFromRun, _shardsCurrency, _unlockedPassivesUmc, _unlockedBiElemUmc,
           _loadoutDefaultName)
  template <class T>
  using Slot = ControllerSlot<T>;

  Slot<GlobalUpgradesController> GlobalUpgrades;
  Slot<InventoryController> Inventory;
  Slot<game::ProgressionState> ProgressionState;
  Slot<StoryModeController> StoryMode;
  Slot<FractureModeController> FractureMode;
  Slot<AscensionController> Ascension;
  Slot<GearSystemController> Gear;
  Slot<BeginnerJourneyController> BeginnerJourney;
  Slot<PeriodicMissionsGlobalController> PeriodicMissionsGlobal;
  Slot<IdleRewardsController> IdleRewards;
  Slot<BattlePassController> CurrentBattlePass;
  Slot<BiWeeklyEventsController> BiWeeklyEvent;
  Slot<DailyModeController> DailyMode;
  Slot<EventModeController> EventMode;
  Slot<PetsController> Pets;
  Slot<GuildController> Guild;
  Slot<LoadoutsController> Loadouts;
  Slot<AffixesProgressionController> AffixesProgression;
  Slot<SkillTreeProgressionController> SkillTreeProgression;
  Slot<AchievementsController> Achievements;
  Slot<HiddenMissionsController> HiddenMissions;
  Slot<DailyRewardsController> DailyRewards;

  // Builds them all. What was there before hears of nothing any more.
  void Initialize(const SerializableFullSaveState& save);
  // Puts their records into the save. Where there is no controller, what the save holds stays.
  void StoreIn(SerializableFullSaveState& save) const;

  // Takes home what the run has brought.
  void ProcessRunRewards();

  // Everything that the player gets outside of runs comes through here. Nothing is saved. Gives the popup
  // that shows it all, if any.
  using Reward = std::pair<Ref<IRewardItem>, int>;
  using Obtained = std::vector<std::pair<Ref<IDescribableItem>, int>>;  // what the player gets to see
  Obtained GrantRewards(const std::vector<Reward>& rewards, bool sendAnalyticsEvent,
                        const std::string& analyticsItemOrigin);
  Ref<LuiPopup> ClaimRewards(const std::vector<Reward>& rewards, bool sendAnalyticsEvent,
                             const std::string& analyticsItemOrigin = "", bool showObtainedItemsPopup = true,
                             bool showRarityFxInPopup = false);
  Ref<LuiPopup> ClaimRewards(const std::vector<RewardConfig>& rewards, bool sendAnalyticsEvent,
                             const std::string& analyticsItemOrigin = "", bool showObtainedItemsPopup = true,
                             bool showRarityFxInPopup = false);
  Ref<LuiPopup> ClaimReward(const RewardConfig& reward, bool sendAnalyticsEvent,
                            const std::string& analyticsItemOrigin = "", bool showObtainedItemsPopup = true,
                            bool showRarityFxInPopup = false);
  Ref<LuiPopup> ClaimReward(const Ref<IRewardItem>& reward, int amount, bool sendAnalyticsEvent,
                            const std::string& analyticsItemOrigin = "", bool showObtainedItemsPopup = true,
                            bool showRarityFxInPopup = false);

  // What the player's attributes are built from has changed. While all this is being built it is done once,
  // at the end.
  void UpdatePlayerAttributes();

  // The best of the current character; begun when there is none yet.
  CharacterExplorationProgressionState& GetCurrentCharacterExplorationProgression();
  int MaxAscensionBeaten() const;  // with any character; -1 for none
  int AdventurerLevel() const { return MaxAscensionBeaten() + 1; }

  bool HasUnlockedPassives() const;
  bool HasUnlockedBiElem() const;

  // Of the pet that follows, then of the current character's battle pets. Some may be blank.
  std::vector<std::string> EquippedPetSoundBanks() const;

  Ref<game::SchoolsConfig> SchoolsConfig() const;
  const std::vector<Ref<GearCapsuleConfig>>& CapsulesConfig() const { return _capsulesConfig; }
  const Ref<FirstCapsulesGearsConfig>& FirstGearsConfig() const { return _firstGearsConfig; }
  const Ref<GearSecondaryAttributesConfig>& SecondaryAttributesConfig() const {
    return _gearSecondaryAttributesConfig;
  }
  const Ref<UpgradeDescriptionsConfig>& UpgradeDescriptions() const { return _upgradeDescriptionsConfig; }
  const std::vector<Ref<InventoryItemResourceConfig>>& DiscardedLootsFromRun() const {
    return _discardedLootsFromRun;
  }
  const Ref<InventoryItemResourceConfig>& ShardsCurrency() const { return _shardsCurrency; }
  std::string LoadoutDefaultName() const { return _loadoutDefaultName.Text(); }

  engine::SafeAction<CharacterProgressionController&> OnCurrentCharacterGearChanged;

  void OnCreated() override;

 private:
  Ref<AffixesProgressionConfig> _affixesConfig;
  Ref<SkillTreeProgressionConfig> _skillTreeConfig;
  Ref<AchievementsConfig> _achievementsConfig;
  engine::AssetRef<BattlePassConfig> _battlePassConfig;
  std::vector<Ref<GearCapsuleConfig>> _capsulesConfig;
  Ref<FirstCapsulesGearsConfig> _firstGearsConfig;
  Ref<GearSecondaryAttributesConfig> _gearSecondaryAttributesConfig;
  Ref<UpgradeDescriptionsConfig> _upgradeDescriptionsConfig;
  std::vector<Ref<InventoryItemResourceConfig>> _discardedLootsFromRun;  // worth nothing outside
  Ref<InventoryItemResourceConfig> _shardsCurrency;
  Ref<UnlockableMechanicConfig> _unlockedPassivesUmc, _unlockedBiElemUmc;
  engine::LocalizedText _loadoutDefaultName;

  engine::AssetRef<game::SchoolsConfig> _schoolsConfig{"SchoolsConfig"};
  bool _isInitializing = false;

  template <class Self, class Save, class Visitor>
  static void VisitControllers(Self& self, Save& save, const Visitor& visit);
};

}  // namespace game
