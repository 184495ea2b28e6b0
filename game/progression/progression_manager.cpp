#include "game/progression/progression_manager.h"

#include <algorithm>
#include <type_traits>

#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/tables/values_with_ranges_config.h"
#include "game/live/battle_pass_controller.h"
#include "game/live/daily_rewards_controller.h"
#include "game/live/idle_rewards_controller.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/hidden_missions_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/daily_mode_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_generators.h"
#include "game/progression/loadouts_controller.h"
#include "game/progression/progression_state.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/full_save.h"
#include "game/story/scenario_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ProgressionManager);

void ProgressionManager::OnCreated() { Managers::Progression = this; }

// Every controller, in the order in which they are built: each may ask those before it, and hears of progress
// after them. The same list disposes them and stores them. Beside each stand its record in the save and what
// else it is made from.
//
// A controller that isn't written yet stays empty, and its record is carried on as it is. Whoever writes it
// includes its header above.
template <class Self, class Save, class Visitor>
void ProgressionManager::VisitControllers(Self& self, Save& save, const Visitor& visit) {
  constexpr std::nullopt_t NotSaved = std::nullopt;
  visit(self.GlobalUpgrades, NotSaved);  // whoever gave some gives them again while it is built
  visit(self.Inventory, save.Inventory, InventoryType::Normal);
  visit(self.ProgressionState, save.Progression);
  visit(self.StoryMode, save.StoryMode);
  visit(self.FractureMode, save.FractureMode);
  visit(self.Ascension, NotSaved);
  visit(self.Gear, save.Gear, InventoryType::Normal);
  visit(self.BeginnerJourney, save.BeginnerJourney);
  visit(self.PeriodicMissionsGlobal, save.PeriodicMissions);
  visit(self.IdleRewards, save.IdleRewards);
  visit(self.CurrentBattlePass, save.BattlePass, self._battlePassConfig);
  visit(self.BiWeeklyEvent, save.BiWeeklyEvent);
  visit(self.DailyMode, NotSaved);
  visit(self.EventMode, save.CurrentEventMode);
  visit(self.Pets, save.Pets);
  visit(self.Guild, save.Guild);  // its characters wear the gear and keep the pets
  visit(self.Loadouts, save.Loadouts);
  visit(self.AffixesProgression, save.Affixes, self._affixesConfig);
  visit(self.SkillTreeProgression, save.SkillTree, self._skillTreeConfig);
  visit(self.Achievements, save.Achievements, self._achievementsConfig);
  visit(self.HiddenMissions, save.HiddenMissions);
  visit(self.DailyRewards, save.DailyRewards);
}

namespace {
template <class T>
constexpr bool IsWritten = requires { requires(sizeof(T) > 0) && !std::is_abstract_v<T>; };
}  // namespace

void ProgressionManager::Initialize(const SerializableFullSaveState& save) {
  _isInitializing = true;
  VisitControllers(*this, save, []<class T>(ControllerSlot<T>& slot, const auto&, const auto&...) {
    if constexpr (requires { slot->Dispose(); })
      if (slot) slot->Dispose();
  });
  // Nobody may ask the old ones while the new ones are built.
  VisitControllers(*this, save, [](auto& slot, const auto&, const auto&...) { slot = nullptr; });
  VisitControllers(*this, save,
                   []<class T>(ControllerSlot<T>& slot, const auto& record, const auto&... more) {
                     if constexpr (IsWritten<T>) {
                       if constexpr (requires { record.has_value(); })
                         slot = MakeShared<T>(record ? &*record : nullptr, more...);
                       else
                         slot = MakeShared<T>(more...);
                     }
                   });

  // What has come back while the game was closed.
  for (const auto& [id, item] : Inventory->StackableItems)
    if (auto* resource = dynamic_cast<InventoryItemRechargingResourceController*>(item.get()))
      resource->RechargeResourceIfNecessary();
  Managers::CashShop->Initialize(save.CashShop ? &*save.CashShop : nullptr);
  _isInitializing = false;
  UpdatePlayerAttributes();
}

void ProgressionManager::UpdatePlayerAttributes() {
  if (auto player = CurrentPlayer(); player && !_isInitializing) player->UpdatePlayerAttributes();
}

void ProgressionManager::StoreIn(SerializableFullSaveState& save) const {
  VisitControllers(*this, save, []<class T>(const ControllerSlot<T>& slot, auto& record, const auto&...) {
    if constexpr (requires { record = slot->ToSerializable(); })
      if (slot) record = slot->ToSerializable();
  });
  save.CashShop = Managers::CashShop->ToSerializable();
  if (Managers::Scenario) save.Scenario = Managers::Scenario->ToSerializable();
}

// One thing that fails costs the player nothing else.
void ProgressionManager::ProcessRunRewards() {
  for (const auto& [id, item] : Managers::Player->InRunInventory->StackableItems) {
    bool isDiscarded = Contains(_discardedLootsFromRun, id, [](auto& loot) { return loot->Id(); });
    if (!isDiscarded)
      Guarded(this, "taking home " + id, [&] { Inventory->UpdateItemAmount(id, item->Amount(), false); });
  }
  if (const auto& gear = Managers::Player->InRunGear)
    for (const auto& [id, piece] : gear->Gears) Gear->Gears.Set(id, piece);
}

// Rewards.

namespace {

class Granting {
 public:
  Granting(bool sendAnalyticsEvent, const std::string& origin)
      : _sendAnalyticsEvent(sendAnalyticsEvent), _origin(origin) {}

  void Grant(const Ref<IRewardItem>& reward, int amount) {
    if (auto* fixed = dynamic_cast<PreGeneratedInventoryItemGearConfig*>(reward.Get()))
      return GrantGear(amount, [&] { return Gear().LootGear(*fixed); });
    if (auto* model = dynamic_cast<InventoryItemGearConfig*>(reward.Get()))
      return GrantGear(amount, [&] { return Gear().LootGear(CommonRarity(), model); });
    if (auto* generator = dynamic_cast<InventoryItemRandomItemGeneratorConfig*>(reward.Get())) {
      for (const auto& [id, count] : generator->GetGeneratedItems(amount))
        GrantItem(FindItemConfig(id), count);
      return;
    }
    if (auto* idle = dynamic_cast<InventoryItemIdleRewardsGeneratorConfig*>(reward.Get())) {
      auto [id, count] = idle->GetGeneratedItem();
      return GrantItem(FindItemConfig(id), Saturated(int64_t{amount} * count));
    }
    GrantItem(reward, amount);
  }
  const ProgressionManager::Obtained& Obtained() const { return _obtained; }

 private:
  bool _sendAnalyticsEvent;
  const std::string& _origin;
  ProgressionManager::Obtained _obtained;

  static GearSystemController& Gear() { return *Managers::Progression->Gear; }
  static Ref<GearRarityConfig> CommonRarity() {
    for (const auto& rarity : Managers::DataTables->GearRarities->Data())
      if (rarity && rarity->Rarity == RarityBaseEnum::Common) return rarity;
    throw OperationInvalid("there is no common gear");
  }

  void GrantItem(const Ref<IRewardItem>& item, int amount) {
    Managers::Progression->Inventory->UpdateItemAmount(item->Id(), amount, _sendAnalyticsEvent, _origin);
    _obtained.emplace_back(item, amount);
  }
  template <class Loot>
  void GrantGear(int amount, const Loot& loot) {
    for (int i = 0; i < std::max(amount, 1); ++i) _obtained.emplace_back(loot().get(), amount);
  }
};

}  // namespace

ProgressionManager::Obtained ProgressionManager::GrantRewards(const std::vector<Reward>& rewards,
                                                              bool sendAnalyticsEvent,
                                                              const std::string& analyticsItemOrigin) {
  std::vector<Reward> merged;
  for (const auto& [item, amount] : rewards) {
    if (!item) {
      Log::Error("A reward is missing", analyticsItemOrigin);
      continue;
    }
    auto known = std::ranges::find(merged, item, &Reward::first);
    if (known == merged.end())
      merged.emplace_back(item, amount);
    else
      known->second = Saturated(int64_t{known->second} + amount);
  }

  Granting granting(sendAnalyticsEvent, analyticsItemOrigin);
  for (const auto& [item, amount] : merged)
    Guarded(this, "granting " + item->Id(), [&] { granting.Grant(item, amount); });
  return granting.Obtained();
}

Ref<LuiPopup> ProgressionManager::ClaimRewards(const std::vector<Reward>& rewards, bool sendAnalyticsEvent,
                                               const std::string& analyticsItemOrigin,
                                               bool showObtainedItemsPopup, bool showRarityFxInPopup) {
  auto obtained = GrantRewards(rewards, sendAnalyticsEvent, analyticsItemOrigin);
  if (!showObtainedItemsPopup || obtained.empty()) return {};
  return Managers::GlobalUi->OpenObtainedItemsPopup(obtained, {}, showRarityFxInPopup, "");
}

Ref<LuiPopup> ProgressionManager::ClaimRewards(const std::vector<RewardConfig>& rewards,
                                               bool sendAnalyticsEvent,
                                               const std::string& analyticsItemOrigin,
                                               bool showObtainedItemsPopup, bool showRarityFxInPopup) {
  std::vector<Reward> items;
  for (const auto& reward : rewards) items.emplace_back(reward.RewardItem(), reward.RewardAmount());
  return ClaimRewards(items, sendAnalyticsEvent, analyticsItemOrigin, showObtainedItemsPopup,
                      showRarityFxInPopup);
}

Ref<LuiPopup> ProgressionManager::ClaimReward(const RewardConfig& reward, bool sendAnalyticsEvent,
                                              const std::string& analyticsItemOrigin,
                                              bool showObtainedItemsPopup, bool showRarityFxInPopup) {
  return ClaimReward(reward.RewardItem(), reward.RewardAmount(), sendAnalyticsEvent, analyticsItemOrigin,
                     showObtainedItemsPopup, showRarityFxInPopup);
}

Ref<LuiPopup> ProgressionManager::ClaimReward(const Ref<IRewardItem>& reward, int amount,
                                              bool sendAnalyticsEvent, const std::string& analyticsItemOrigin,
                                              bool showObtainedItemsPopup, bool showRarityFxInPopup) {
  return ClaimRewards(std::vector{Reward(reward, amount)}, sendAnalyticsEvent, analyticsItemOrigin,
                      showObtainedItemsPopup, showRarityFxInPopup);
}

// What others ask.

CharacterExplorationProgressionState& ProgressionManager::GetCurrentCharacterExplorationProgression() {
  const std::string& id = Guild->CurrentCharacter()->Id();
  auto& all = ProgressionState->RunExplorationProgressionState.ClassesExplorationProgression;
  auto own = std::ranges::find(all, id, &CharacterExplorationProgressionState::CharacterId);
  return own != all.end() ? *own : all.emplace_back(CharacterExplorationProgressionState{.CharacterId = id});
}

int ProgressionManager::MaxAscensionBeaten() const {
  return ProgressionState->RunExplorationProgressionState.MaxAscensionBeaten();
}

Ref<SchoolsConfig> ProgressionManager::SchoolsConfig() const { return _schoolsConfig.Load(); }

bool ProgressionManager::HasUnlockedPassives() const { return _unlockedPassivesUmc->IsUnlocked(); }
bool ProgressionManager::HasUnlockedBiElem() const { return _unlockedBiElemUmc->IsUnlocked(); }

std::vector<std::string> ProgressionManager::EquippedPetSoundBanks() const {
  std::vector<std::string> banks;
  if (Pets && Pets->CurrentPetSkin) banks.push_back(Pets->CurrentPetSkin->PetSoundBank());
  if (!Guild) return banks;
  for (const auto& pet : Guild->CurrentCharacter()->CurrentBattlePets)
    if (pet) banks.push_back(pet->Config()->Skin()->PetSoundBank());
  return banks;
}

int CurrentAdventurerLevel() { return Managers::Progression->AdventurerLevel(); }

}  // namespace game
