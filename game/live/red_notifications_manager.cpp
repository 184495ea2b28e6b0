#include "game/live/red_notifications_manager.h"

#include <algorithm>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/battle_pass_controller.h"
#include "game/live/idle_rewards_controller.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/dialogs/global_dialog_settings.h"
#include "game/story/dialogs/npc_dialogs.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;
using enum RedNotificationType;

REGISTER_TYPE(RedNotificationsConfig);
REGISTER_TYPE(RedNotificationsManager);
REGISTER_TYPE(RedNotificationUiHandler);

// Tasks.

bool RedNotificationConfig::IsUnlocked() const {
  return !UnlockableMechanic || UnlockableMechanic->IsUnlocked();
}

std::string RedNotificationConfig::GetDescription() const {
  const auto& character = *Managers::Progression->Guild->CurrentCharacter();
  return DescriptionUtils::FormatDialog(Task.Text({{"character", character.Config->Name()}}));
}

const RedNotificationConfig* RedNotificationsConfig::GetNotificationConfig(RedNotificationType type) const {
  auto found = std::ranges::find(Notifications, type, &RedNotificationConfig::Type);
  return found == Notifications.end() ? nullptr : &*found;
}

void RedNotificationsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& task : Notifications) {
    if (GetNotificationConfig(task.Type) != &task)
      tell(std::string(NameOf(task.Type)) + " stands there twice");
    if (!task.Task.IsSet()) tell(std::string(NameOf(task.Type)) + " needs a text");
  }
}

// What waits.

namespace {

bool IsUnlocked(const Ref<UnlockableMechanicConfig>& mechanic) { return !mechanic || mechanic->IsUnlocked(); }

// Without a network there is none, and what it would pay for waits for nobody.
bool HasAd() { return Managers::Ads->CanAccessAdButton(); }

bool CanBeOpened(const Ref<GearCapsuleConfig>& capsule) {
  return capsule && (Managers::Progression->Inventory->HasEnoughCurrency(capsule->PrimaryOpeningCost()) ||
                     (capsule->CanBeOpenedWithAd() && HasAd()));
}

// A place of the current character is empty, and there is something for it.
bool CanEquipGear() {
  const auto& character = *Managers::Progression->Guild->CurrentCharacter();
  auto empty = character.Config->AvailableGearSlots;
  for (const auto& gear : character.EquippedGears()) std::erase(empty, gear->Slot());
  return !empty.empty() && std::ranges::any_of(Managers::Progression->Gear->Gears, [&](const auto& owned) {
    return Contains(empty, owned.second->Slot());
  });
}

// What the player wears gets better there.
bool CanUpgradeGear() {
  return std::ranges::any_of(
      Managers::Progression->Guild->CurrentCharacter()->EquippedGears(),
      [](const auto& gear) { return Managers::Progression->Gear->CanBeUpgraded(*gear); });
}

// The board sells nothing of a school that is still closed.
bool CanUpgradeAffixes() {
  const auto& progression = *Managers::Progression;
  return std::ranges::any_of(progression.SchoolsConfig()->AvailableSchools(), [&](School school) {
    const auto* tree = progression.AffixesProgression->TechTrees.Find(school);
    return tree && (*tree)->CanCurrentUpgradeBePurchasedAndEnoughCurrency();
  });
}

bool IsFree(const Ref<CashShopItemConfig>& pack, const Ref<UnlockableMechanicConfig>& mechanic) {
  return pack && IsUnlocked(mechanic) &&
         Managers::CashShop->GetItemController(pack)->HasFreePurchaseNotification();
}
bool HasNew(const std::vector<Ref<CashShopItemConfig>>& packs) {
  return std::ranges::any_of(packs, [](const auto& pack) {
    return Managers::CashShop->GetItemController(pack)->HasNotSeenNotification();
  });
}

bool HasMissionToClaim(PeriodType period) {
  const auto* board = Managers::Progression->PeriodicMissionsGlobal->PeriodicMissions.Find(period);
  return board && (*board)->HasAnyMissionToClaim();
}

bool HasFreeIdleBoost() {
  const auto* cost = Managers::Progression->IdleRewards->GetNextBoostCost();
  return cost && cost->PurchaseMethod() == PurchaseMethod::WatchAd;
}

bool HasLoreDialog(CutsceneActor actor) {
  const auto& settings = Managers::GlobalUi->DialogSettings;
  const auto* npc = settings ? settings->GetNpcConfig(actor) : nullptr;
  return npc && npc->Dialogs() && npc->Dialogs()->GetLoreDialogToPlay();
}

bool HasFreeEventPack(const EventModeController& event) {
  const auto& packs = event.Config->EventPacks;
  auto free = std::ranges::find_if(packs, [](const auto& pack) {
    return !pack->CostConfig().empty() &&
           pack->CostConfig().front().PurchaseMethod() == PurchaseMethod::WatchAd;
  });
  return free != packs.end() && Managers::CashShop->GetItemController(*free)->HasFreePurchaseNotification();
}

bool CanLevelPetSlot() {
  return std::ranges::any_of(Managers::Progression->Pets->BattlePetSlots,
                             [](const auto& slot) { return slot->CanLevelUp(); });
}
bool CanStarUpPet() {
  return std::ranges::any_of(Managers::Progression->Pets->BattlePets, [](const auto& pet) {
    return pet.second->IsUnlocked() && pet.second->CanStarUp();
  });
}

// Whose news may change a dot.
enum Source : unsigned {
  Items = 1,
  Shop = 2,
  DaysTasks = 4,
  WeeksTasks = 8,
  Pass = 16,
  Journey = 32,
  Achievements = 64,
  Story = 128,
  Cracks = 256,
  Pot = 512,
  GearLevels = 1024,
  WornGear = 2048,
  Event = 4096,
  Pets = 8192,
  OwnedGear = 16384
};

}  // namespace

struct RedNotificationsManager::Dot {
  RedNotificationType Type;
  unsigned Sources;
  bool (*IsOn)(const RedNotificationsManager& news, const ProgressionManager& owned);
};

std::span<const RedNotificationsManager::Dot> RedNotificationsManager::Dots() {
  static constexpr Dot dots[] = {
      {OpenCapsule, Items,
       [](auto& news, auto&) { return std::ranges::any_of(news._gearCapsules, CanBeOpened); }},
      {EquipGear, Items | OwnedGear | WornGear, [](auto&, auto&) { return CanEquipGear(); }},
      {UpgradeGearslot, Items | WornGear | GearLevels, [](auto&, auto&) { return CanUpgradeGear(); }},
      {MergeGear, Items | OwnedGear, [](auto&, auto& owned) { return owned.Gear->HasMergeableGears(); }},
      {LevelUpCharacter, Items | WornGear,
       [](auto&, auto& owned) { return owned.Guild->CanStarUpCurrentCharacter(); }},
      {SkillTreeUpgrade, Items,
       [](auto&, auto& owned) {
         return static_cast<bool>(owned.SkillTreeProgression->HasUpgradeToPurchase());
       }},
      {UpgradeAffixes, Items, [](auto&, auto&) { return CanUpgradeAffixes(); }},

      {FreeDailyShardsAndCrystalsPack, Shop,
       [](auto& news, auto&) { return IsFree(news._freeShardsAndCrystalsPack, news._dailyPacksUmc); }},
      {FreeDailyHammersAndStabilizersPack, Shop,
       [](auto& news, auto&) { return IsFree(news._freeHammersAndStabilizersPack, news._dailyPacksUmc); }},
      {FreeDailySmallShardsPack, Shop,
       [](auto& news, auto&) { return IsFree(news._freeSmallShardsPack, news._dailyPacksUmc); }},
      {FreeDailyBiWeeklyPack, Shop,
       [](auto& news, auto& owned) {
         return IsFree(news._freeBiWeeklyPack, owned.BiWeeklyEvent->Config->Umc);
       }},
      {NewProgressionPack, Items | Shop, [](auto& news, auto&) { return HasNew(news._storyPacks); }},
      {NewFracturePack, Items | Shop, [](auto& news, auto&) { return HasNew(news._fracturePacks); }},
      {NewNightmarePack, Items | Shop, [](auto& news, auto&) { return HasNew(news._nightmarePacks); }},

      {DailyMissionReward, DaysTasks, [](auto&, auto&) { return HasMissionToClaim(PeriodType::Daily); }},
      {WeeklyMissionReward, WeeksTasks, [](auto&, auto&) { return HasMissionToClaim(PeriodType::Weekly); }},
      {BattlePassReward, Pass,
       [](auto&, auto& owned) { return owned.CurrentBattlePass->HasLevelRewardsToClaim(); }},
      {BeginnerJourneyReward, Journey,
       [](auto&, auto& owned) { return owned.BeginnerJourney->HasRewardsToClaim(); }},
      {StoryModeReward, Story,
       [](auto&, auto& owned) { return owned.StoryMode->HasStoryMissionRewardsToClaim(); }},
      {NightmareModeReward, Story,
       [](auto&, auto& owned) { return owned.StoryMode->HasNightmareMissionsRewardsToClaim(); }},
      {FractureModeReward, Cracks,
       [](auto&, auto& owned) { return owned.FractureMode->HasRewardsToClaim(); }},
      {AchievementReward, Achievements | Shop,
       [](auto&, auto& owned) { return owned.Achievements->HasRewardsToClaim(); }},
      {FreeIdleBoost, Pot, [](auto&, auto&) { return HasFreeIdleBoost(); }},
      {IdleRewardsFull, Pot, [](auto&, auto& owned) { return owned.IdleRewards->IdleRewardsFullyCharged(); }},

      {DialogWithGuildMaster, Items, [](auto&, auto&) { return HasLoreDialog(CutsceneActor::GuildMaster); }},
      {DialogWithCartographer, Items,
       [](auto&, auto&) { return HasLoreDialog(CutsceneActor::Cartographer); }},
      {DialogWithRunemancer, Items, [](auto&, auto&) { return HasLoreDialog(CutsceneActor::Runemancer); }},
      {DialogWithBlacksmith, Items, [](auto&, auto&) { return HasLoreDialog(CutsceneActor::Blacksmith); }},

      {EventProgressionRewardToClaim, Event,
       [](auto&, auto& owned) {
         return owned.EventMode->IsActive() && owned.EventMode->HasProgressionMissionToClaim();
       }},
      {EventModeMissionToClaim, Event,
       [](auto&, auto& owned) {
         return owned.EventMode->IsActive() && owned.EventMode->EventAchievements->HasRewardsToClaim();
       }},
      {EventFreePackToClaim, Event,
       [](auto&, auto& owned) { return owned.EventMode->IsActive() && HasFreeEventPack(*owned.EventMode); }},
      {EventCapsuleToOpen, Items, [](auto& news, auto&) { return CanBeOpened(news._eventCapsule); }},

      {PetsFreeCapsuleAvailable, Items | Pets,
       [](auto& news, auto& owned) {
         return IsUnlocked(news._petsUmc) && owned.Pets->IsFreeCapsuleDue() && HasAd();
       }},
      {PetsEmptySlotCanBeFilled, Pets,
       [](auto& news, auto& owned) {
         return IsUnlocked(news._petsUmc) && owned.Pets->CanEmptySlotBeFilled();
       }},
      {PetSlotCanBeLeveledUp, Items | Pets,
       [](auto& news, auto&) { return IsUnlocked(news._petsUmc) && CanLevelPetSlot(); }},
      {PetCanBeStarredUp, Items | Pets,
       [](auto& news, auto&) { return IsUnlocked(news._petsUmc) && CanStarUpPet(); }}};
  return dots;
}

void RedNotificationsManager::OnCreated() { Managers::RedNotifications = this; }

void RedNotificationsManager::Compute(unsigned sources) {
  for (const auto& dot : Dots())
    if (dot.Sources & sources)
      CurrentlyActiveNotifications[dot.Type] = dot.IsOn(*this, *Managers::Progression);
}

template <unsigned Source, class... Args>
void RedNotificationsManager::OnSourceUpdated(Args...) {
  Compute(Source);
  OnActiveNotificationsUpdate.Invoke(CurrentlyActiveNotifications);
}

// Some sources outlast the progression, and may have been followed before.
template <unsigned Source, class... Args>
void RedNotificationsManager::Follow(SafeAction<Args...>& source) {
  Handler<Args...> handler(this, &RedNotificationsManager::OnSourceUpdated<Source, Args...>);
  source -= handler;
  source += handler;
}

void RedNotificationsManager::Initialize() {
  Compute(~0u);

  auto& progression = *Managers::Progression;
  Follow<Items>(progression.Inventory->OnItemAmountUpdated);
  Follow<Shop>(Managers::CashShop->OnCashShopStateUpdated);
  Follow<Items | Pets | Pot>(Managers::Ads->OnAvailabilityUpdated);
  auto& boards = progression.PeriodicMissionsGlobal->PeriodicMissions;
  if (auto* daily = boards.Find(PeriodType::Daily)) Follow<DaysTasks>((*daily)->OnPeriodicMissionsUpdated);
  if (auto* weekly = boards.Find(PeriodType::Weekly))
    Follow<WeeksTasks>((*weekly)->OnPeriodicMissionsUpdated);
  Follow<Pass>(progression.CurrentBattlePass->OnBattlePassStateUpdated);
  Follow<Journey>(progression.BeginnerJourney->OnBeginnerJourneyStateUpdated);
  Follow<Achievements>(progression.Achievements->OnAchievementsUpdated);
  Follow<Story>(progression.StoryMode->OnStoryModeUpdated);
  Follow<Cracks>(progression.FractureMode->OnFractureModeUpdated);
  Follow<Pot>(progression.IdleRewards->OnIdleRewardsUpdated);
  Follow<GearLevels>(progression.Gear->OnGearSlotUpgraded);
  Follow<OwnedGear>(progression.Gear->OnGearsChanged);
  Follow<WornGear>(progression.OnCurrentCharacterGearChanged);
  Follow<Event>(progression.EventMode->OnEventModeUpdated);
  Follow<Pets>(progression.Pets->OnPetSystemUpdated);
}

std::vector<const RedNotificationConfig*> RedNotificationsManager::GetActiveNotificationsConfigs() const {
  std::vector<const RedNotificationConfig*> configs;
  for (auto [type, isOn] : CurrentlyActiveNotifications)
    if (const auto* config = isOn ? _config->GetNotificationConfig(type) : nullptr) configs.push_back(config);
  return configs;
}

// The dot.

void RedNotificationUiHandler::OnCreated() {
  auto& notifications = *Managers::RedNotifications;
  UpdateGraphics(notifications.CurrentlyActiveNotifications);
  notifications.OnActiveNotificationsUpdate += {this, &RedNotificationUiHandler::UpdateGraphics};
}

void RedNotificationUiHandler::UpdateGraphics(const RedNotificationsManager::Notifications& active) {
  if (_types.empty()) return;
  _notification->SetActive(std::ranges::any_of(_types, [&](auto type) {
    auto found = active.find(type);
    return found != active.end() && found->second;
  }));
}

}  // namespace game
