#include "game/live/red_notifications_manager.h"

#include <algorithm>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/template.h"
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

bool CanBeOpened(const Ref<GearCapsuleConfig>& capsule) {
  return capsule && (Managers::Progression->Inventory->HasEnoughCurrency(capsule->PrimaryOpeningCost()) ||
                     capsule->CanBeOpenedWithAd());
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

bool CanUpgradeGearSlot() {
  return std::ranges::any_of(Managers::DataTables->GearSlots->Data(), [](const auto& slot) {
    return Managers::Progression->Gear->CanGearSlotBeUpgraded(*slot);
  });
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
  return free != packs.end() && Managers::CashShop->GetItemController(*free)->IsAvailableToPurchase();
}

}  // namespace

bool RedNotificationsManager::IsOn(RedNotificationType type) const {
  const auto& progression = *Managers::Progression;
  const auto& event = *progression.EventMode;
  const auto& pets = *progression.Pets;
  switch (type) {
    case OpenCapsule:
      return std::ranges::any_of(_gearCapsules, CanBeOpened);
    case EquipGear:
      return CanEquipGear();
    case UpgradeGearslot:
      return CanUpgradeGearSlot();
    case MergeGear:
      return progression.Gear->HasMergeableGears();
    case LevelUpCharacter:
      return progression.Guild->CanStarUpCurrentCharacter();
    case SkillTreeUpgrade:
      return static_cast<bool>(progression.SkillTreeProgression->HasUpgradeToPurchase());
    case UpgradeAffixes:
      return CanUpgradeAffixes();

    case FreeDailyShardsAndCrystalsPack:
      return IsFree(_freeShardsAndCrystalsPack, _dailyPacksUmc);
    case FreeDailyHammersAndStabilizersPack:
      return IsFree(_freeHammersAndStabilizersPack, _dailyPacksUmc);
    case FreeDailySmallShardsPack:
      return IsFree(_freeSmallShardsPack, _dailyPacksUmc);
    case FreeDailyBiWeeklyPack:
      return IsFree(_freeBiWeeklyPack, progression.BiWeeklyEvent->Config->Umc);
    case NewProgressionPack:
      return HasNew(_storyPacks);
    case NewFracturePack:
      return HasNew(_fracturePacks);
    case NewNightmarePack:
      return HasNew(_nightmarePacks);

    case DailyMissionReward:
      return HasMissionToClaim(PeriodType::Daily);
    case WeeklyMissionReward:
      return HasMissionToClaim(PeriodType::Weekly);
    case BattlePassReward:
      return progression.CurrentBattlePass->HasLevelRewardsToClaim();
    case BeginnerJourneyReward:
      return progression.BeginnerJourney->HasRewardsToClaim();
    case StoryModeReward:
      return progression.StoryMode->HasStoryMissionRewardsToClaim();
    case NightmareModeReward:
      return progression.StoryMode->HasNightmareMissionsRewardsToClaim();
    case FractureModeReward:
      return progression.FractureMode->HasRewardsToClaim();
    case AchievementReward:
      return progression.Achievements->HasRewardsToClaim();
    case FreeIdleBoost:
      return HasFreeIdleBoost();
    case IdleRewardsFull:
      return progression.IdleRewards->IdleRewardsFullyCharged();

    case DialogWithGuildMaster:
      return HasLoreDialog(CutsceneActor::GuildMaster);
    case DialogWithCartographer:
      return HasLoreDialog(CutsceneActor::Cartographer);
    case DialogWithRunemancer:
      return HasLoreDialog(CutsceneActor::Runemancer);
    case DialogWithBlacksmith:
      return HasLoreDialog(CutsceneActor::Blacksmith);

    case EventProgressionRewardToClaim:
      return event.IsActive() && event.HasProgressionMissionToClaim();
    case EventModeMissionToClaim:
      return event.IsActive() && event.EventAchievements->HasRewardsToClaim();
    case EventFreePackToClaim:
      return event.IsActive() && HasFreeEventPack(event);
    case EventCapsuleToOpen:
      return CanBeOpened(_eventCapsule);

    case PetsFreeCapsuleAvailable:
      return IsUnlocked(_petsUmc) && pets.IsFreeCapsuleDue();
    case PetsEmptySlotCanBeFilled:
      return IsUnlocked(_petsUmc) && pets.CanEmptySlotBeFilled();
    case PetSlotCanBeLeveledUp:
      return IsUnlocked(_petsUmc) &&
             std::ranges::any_of(pets.BattlePetSlots, [](const auto& slot) { return slot->CanLevelUp(); });
    case PetCanBeStarredUp:
      return IsUnlocked(_petsUmc) && std::ranges::any_of(pets.BattlePets, [](const auto& pet) {
               return pet.second->IsUnlocked() && pet.second->CanStarUp();
             });
  }
  throw ArgumentOutOfRange("type", type);
}

// When that may have changed.

namespace {
constexpr RedNotificationType OfItems[] = {OpenCapsule,
                                           EquipGear,
                                           UpgradeGearslot,
                                           MergeGear,
                                           LevelUpCharacter,
                                           SkillTreeUpgrade,
                                           UpgradeAffixes,
                                           DialogWithGuildMaster,
                                           DialogWithRunemancer,
                                           DialogWithBlacksmith,
                                           DialogWithCartographer,
                                           PetSlotCanBeLeveledUp,
                                           PetCanBeStarredUp,
                                           EventCapsuleToOpen};
constexpr RedNotificationType OfShop[] = {FreeDailyShardsAndCrystalsPack,
                                          FreeDailyHammersAndStabilizersPack,
                                          FreeDailySmallShardsPack,
                                          FreeDailyBiWeeklyPack,
                                          NewProgressionPack,
                                          NewNightmarePack,
                                          NewFracturePack,
                                          AchievementReward};
constexpr RedNotificationType OfDay[] = {DailyMissionReward}, OfWeek[] = {WeeklyMissionReward},
                              OfPass[] = {BattlePassReward}, OfJourney[] = {BeginnerJourneyReward},
                              OfAchievements[] = {AchievementReward},
                              OfStory[] = {StoryModeReward, NightmareModeReward},
                              OfFractures[] = {FractureModeReward},
                              OfIdleRewards[] = {FreeIdleBoost, IdleRewardsFull},
                              OfGearSlots[] = {UpgradeGearslot}, OfWornGear[] = {EquipGear};
constexpr RedNotificationType OfEvent[] = {EventProgressionRewardToClaim, EventModeMissionToClaim,
                                           EventFreePackToClaim};
constexpr RedNotificationType OfPets[] = {PetsFreeCapsuleAvailable, PetsEmptySlotCanBeFilled,
                                          PetSlotCanBeLeveledUp, PetCanBeStarredUp};
}  // namespace

void RedNotificationsManager::OnCreated() { Managers::RedNotifications = this; }

void RedNotificationsManager::Compute(std::span<const RedNotificationType> types) {
  for (auto type : types) CurrentlyActiveNotifications[type] = IsOn(type);
}

template <const auto& Types, class... Args>
void RedNotificationsManager::OnSourceUpdated(Args...) {
  Compute(Types);
  OnActiveNotificationsUpdate.Invoke(CurrentlyActiveNotifications);
}

// Some sources outlast the progression, and may have been followed before.
template <const auto& Types, class... Args>
void RedNotificationsManager::Follow(SafeAction<Args...>& source) {
  Handler<Args...> handler(this, &RedNotificationsManager::OnSourceUpdated<Types, Args...>);
  source -= handler;
  source += handler;
}

void RedNotificationsManager::Initialize() {
  for (auto types : std::initializer_list<std::span<const RedNotificationType>>{
           OfItems, OfShop, OfDay, OfWeek, OfPass, OfJourney, OfAchievements, OfStory, OfFractures,
           OfIdleRewards, OfEvent, OfPets})
    Compute(types);

  auto& progression = *Managers::Progression;
  Follow<OfItems>(progression.Inventory->OnItemAmountUpdated);
  Follow<OfShop>(Managers::CashShop->OnCashShopStateUpdated);
  auto& boards = progression.PeriodicMissionsGlobal->PeriodicMissions;
  if (auto* daily = boards.Find(PeriodType::Daily)) Follow<OfDay>((*daily)->OnPeriodicMissionsUpdated);
  if (auto* weekly = boards.Find(PeriodType::Weekly)) Follow<OfWeek>((*weekly)->OnPeriodicMissionsUpdated);
  Follow<OfPass>(progression.CurrentBattlePass->OnBattlePassStateUpdated);
  Follow<OfJourney>(progression.BeginnerJourney->OnBeginnerJourneyStateUpdated);
  Follow<OfAchievements>(progression.Achievements->OnAchievementsUpdated);
  Follow<OfStory>(progression.StoryMode->OnStoryModeUpdated);
  Follow<OfFractures>(progression.FractureMode->OnFractureModeUpdated);
  Follow<OfIdleRewards>(progression.IdleRewards->OnIdleRewardsUpdated);
  Follow<OfGearSlots>(progression.Gear->OnGearSlotUpgraded);
  Follow<OfWornGear>(progression.OnCurrentCharacterGearChanged);
  Follow<OfEvent>(progression.EventMode->OnEventModeUpdated);
  Follow<OfPets>(progression.Pets->OnPetSystemUpdated);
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
