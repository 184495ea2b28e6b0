#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/floors/floor_generator.h"
#include "game/floors/interactables/room_reward.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

// What a cleared room gives.

namespace game {

using namespace engine;

namespace {
constexpr double DimmedBeforeRewards = 0.2, SeenBeforeGoingOn = 1.2, AfterLastChoice = 1;  // seconds
constexpr int ChoicesOfARunBonus = 2;

RunSetupController& Setup() { return *Managers::Run->RunSetup; }

// A twin skill takes runes of both its schools, and never the place of another.
bool HasSomethingToGive(const RoomRewardConfig& reward) {
  return reward.RewardType() != RoomRewardType::BiElem ||
         (Managers::Progression->HasUnlockedBiElem() && !CurrentPlayer()->Sequence->BiElemSlot &&
          !Managers::Player->PlayerBiElemConfigs()->GetPossibleBiElemConfigs().empty());
}
}  // namespace

void FloorGenerator::InstantiateRoomSetupRoomReward(bool playCelebrationAnimation,
                                                    bool useDefaultRewardSpawnPositions) {
  // The player stands still meanwhile, and must get away whatever happens to them.
  Guarded(this, "placing the rewards of a room", [&] {
    InstantiateRoomReward(Setup().CurrentRoom().SelectedOption->Rewards(), playCelebrationAnimation,
                          useDefaultRewardSpawnPositions);
  });
}

void FloorGenerator::InstantiateRoomReward(const std::vector<RoomRewardConfig>& rewards,
                                           bool playCelebrationAnimation,
                                           bool useDefaultRewardSpawnPositions) {
  if (rewards.empty())
    RoomController->OnAllRoomRewardsCollected();
  else
    StartRoutine(PlaceRewards(rewards, useDefaultRewardSpawnPositions, playCelebrationAnimation));
}

Routine FloorGenerator::PlaceRewards(std::vector<RoomRewardConfig> rewards,
                                     bool useDefaultRewardSpawnPositions, bool playApparitionAnimation) {
  if (playApparitionAnimation) {
    Managers::Fx->AnimateRoomGlobalLight({.Multiplier = 0.5f, .In = 0.1f, .Hold = 1.4f, .Out = 0.5f});
    co_await Seconds(DimmedBeforeRewards);
  }
  bool isExplained = rewards.front().ShowCutsceneWhenInstantiated() && Managers::Cutscenes;
  for (size_t i = 0; i < rewards.size(); ++i)
    Guarded(this, "placing a reward", [&] {
      if (!HasSomethingToGive(rewards[i])) return;
      PlaceReward(rewards[i], i, useDefaultRewardSpawnPositions, playApparitionAnimation);
      RoomRewardControllers.back()->Interactable->IsHeldBack = isExplained;
    });
  if (playApparitionAnimation) {
    Managers::Fx->HapticFeedback(HapticFeedbackType::Light);
    co_await Seconds(SeenBeforeGoingOn);
  }
  OpenRoomIfRewarded();
  if (!isExplained) co_return;
  Guarded(this, "explaining a reward",
          [&] { Managers::Cutscenes->PlayCutscene(rewards.front().CutsceneWhenInstantiated().Load(), {}); });
  for (const auto& reward : RoomRewardControllers)
    if (reward->Interactable) reward->Interactable->IsHeldBack = false;
}

void FloorGenerator::PlaceReward(const RoomRewardConfig& reward, size_t index,
                                 bool useDefaultRewardSpawnPositions, bool playApparitionAnimation) {
  auto& setup = Setup();
  auto school = setup.CurrentRoom().RewardSchool;
  if (school == School::None) {
    auto available = Managers::Progression->SchoolsConfig()->AvailableSchools();
    if (reward.RewardType() == RoomRewardType::Affix)
      school = GenerateSchoolForAffixes(reward.RewardSchool(), setup.CurrentAreaSetup(), available,
                                        reward.ValidRarities());
    else if (reward.RewardType() == RoomRewardType::Passive)
      school = GenerateSchoolForPassives(reward.RewardSchool(), setup.CurrentAreaSetup(), available);
  }

  const auto& places = Room->DefaultRewardSpawnPositions;
  auto* parent = places.empty() ? &Room->Owner() : places.front().Get();
  Vec2 first = places.empty() ? Room->EntranceDoor->WalkThroughArrivalPosition() : parent->Position();
  auto placeNear = [this](Vec2 center, Vec2 direction) {
    return TargetSelectionUtils::TryGetValidPositionAroundTarget(center, direction, center,
                                                                 _rewardSpawnParameters);
  };
  std::optional<Vec2> position;
  if (!useDefaultRewardSpawnPositions) {
    auto player = CurrentPlayerFighter();
    position = placeNear(player->Owner().Position(), player->Facing());
  }
  if (!position && index < places.size()) {
    parent = places[index].Get();
    position = parent->Position();
  }
  if (!position) position = placeNear(first, {0, 1});

  auto& object = World::Current().Instantiate(*_interactableRoomRewardPrefab, parent);
  object.SetPosition(position.value_or(first));
  auto& interactable = object.Get<InteractableRoomReward>();
  auto controller = std::make_shared<RoomRewardController>(reward, &interactable, school);
  interactable.Initialize(controller, nullptr, playApparitionAnimation);
  RoomRewardControllers.push_back(std::move(controller));
}

void FloorGenerator::GrantRoomReward(const std::shared_ptr<RoomRewardController>& reward) {
  bool isOnItsWay = false;
  Guarded(this, "granting a reward", [&] {
    Grant(reward);
    isOnItsWay = true;
  });
  if (!isOnItsWay) RewardGranted(*reward);
}

void FloorGenerator::Grant(const std::shared_ptr<RoomRewardController>& reward) {
  const auto& config = reward->Config;
  const auto& common = Setup().BlueprintCommonConfig();
  int lootsLevel = Setup().CurrentSubAreaConfig().LootsLevel();
  auto& loot = *CurrentPlayer()->Loot();
  auto done = [floor = Ref(this), reward] {
    if (floor) floor->RewardGranted(*reward);
  };
  // Whatever can't be found is as good as taken, or the doors would stay shut.
  auto place = [&](const ContextPtr& found) {
    if (found) return loot.ObtainCombatEffectsApplier(done, found);
    Log::Error(fmt::format("The room has nothing to give as {}", NameOf(config.RewardType())));
    done();
  };

  switch (config.RewardType()) {
    case RoomRewardType::Skill:
      if (config.ForceLootedSkill())
        place(std::make_shared<SkillContext>(CurrentPlayerFighter(), config.ForcedLootedSkill().Load(),
                                             lootsLevel, SkillType::WeaponSkill));
      else
        place(GetSkillToLoot(config.ValidRarities(), lootsLevel));
      return;
    case RoomRewardType::Affix:
      if (config.ForceLootedAffix())
        place(std::make_shared<AffixContext>(CurrentPlayerFighter(), config.ForcedAffixLoot(), lootsLevel));
      else
        place(GetAffixToLoot(config.ValidRarities(), lootsLevel, reward->RewardSchool));
      return;
    case RoomRewardType::Passive:
      return loot.ObtainPassive(done);
    case RoomRewardType::FullSequenceBuilder:
      return loot.ObtainFullSequenceBuilder(config.FullSequenceBuilderType(), done);
    case RoomRewardType::BiElem:
      return loot.ObtainBiElem(done);
    case RoomRewardType::MerchantGold:
      return loot.ObtainInventoryItemWithLootIndicator(
          common.MerchantGold()->Id(), Setup().CurrentAreaCommonConfig().MerchantGoldRewardAmount(), done,
          false, "");
    case RoomRewardType::MaxHp:
      return loot.ObtainMaxHp(common.HeartHpIncreaseAmount(), done);
    case RoomRewardType::Heal:
      return loot.ObtainHeal(common.PotionHealAmount(), done);
    case RoomRewardType::Chest:
      if (auto* pedestal = Room->Owner().FindInChildren<LootCapsulePedestal>()) {
        pedestal->Initialize(Setup().TreasureChestLoots);
        pedestal->DropLoot(done);
      } else {
        Log::Error(fmt::format("{} has no pedestal for its chest", Room->Name()));
        for (const auto& [item, amount] : Setup().TreasureChestLoots)
          loot.AddItemLootToInRunInventory(item, amount, false, "");
        done();
      }
      return;
    case RoomRewardType::Resource:
      return done();
    case RoomRewardType::RunBonus:
      return OfferRunBonuses(reward, config.RunBonusType(), RarityBaseEnum::Common);
    case RoomRewardType::RandomRunUpgrade:
      StartRoutine(OfferRandomUpgrades(reward));
      return;
    case RoomRewardType::AttributePillar:
      return OfferRunBonuses(reward, RunBonusType::AttributeBonus, RarityBaseEnum::Legendary);
    case RoomRewardType::SchoolBonusPillar:
      return OfferRunBonuses(reward, RunBonusType::SchoolDamageBonus, RarityBaseEnum::Legendary);
  }
  throw ArgumentOutOfRange("rewardType", config.RewardType());
}

void FloorGenerator::OfferRunBonuses(const std::shared_ptr<RoomRewardController>& reward, RunBonusType type,
                                     RarityBaseEnum rarity) {
  auto bonuses = CurrentPlayer()->Loot()->GetRunBonusLootChoices(type, ChoicesOfARunBonus, rarity);
  if (bonuses.empty()) {
    Log::Error(fmt::format("No run bonus of the type {} is left to choose", NameOf(type)));
    return RewardGranted(*reward);
  }
  Managers::Fighters->OpenLootChoices(
      {bonuses.begin(), bonuses.end()},
      [floor = Ref(this), reward] {
        if (floor) floor->RewardGranted(*reward);
      },
      0, false, RandomRunUpgradeCategory::SequenceElement);
}

Routine FloorGenerator::OfferRandomUpgrades(std::shared_ptr<RoomRewardController> reward) {
  auto& upgrades = *Setup().RunRandomUpgrades;
  const auto& entries = reward->Config.RandomRunUpgrades();
  for (size_t i = 0; i < entries.size(); ++i) {
    const auto& entry = entries[i];
    auto fighter = CurrentPlayerFighter();
    fighter->Halt();
    Managers::PlayerInputs->CancelActionButtonsUsage();
    fighter->Movement->StopMovement();

    bool isForced = entry.HasForcedRandomRunUpgrades();
    auto choices = isForced ? upgrades.GenerateForcedRunRandomUpgrades(entry.ForcedRandomRunUpgrades())
                            : upgrades.GenerateRunRandomUpgrades(entry.UpgradeCategory());
    if (choices.empty()) continue;
    bool hasLegendary = std::ranges::any_of(
        choices, [](const auto& choice) { return choice->Rarity() == RarityBaseEnum::Legendary; });
    const auto& rerollUmc = upgrades.Config().RerollUmc();
    bool mayReroll =
        !isForced && !hasLegendary && !upgrades.IsOfferRerolled() && (!rerollUmc || rerollUmc->IsUnlocked());
    int rerolls = mayReroll ? upgrades.RemainingRerolls : 0;

    auto isChosen = std::make_shared<bool>(false);
    Managers::Fighters->OpenLootChoices(
        std::move(choices), [isChosen] { *isChosen = true; }, rerolls, !entry.SkipRevealAnimation(),
        entry.UpgradeCategory());
    co_await Until([isChosen] { return *isChosen; });

    if (i + 1 == entries.size()) {
      co_await Managers::PlayerInputs->RestUiInputs(AfterLastChoice);
      break;
    }
    InputsHold rest;
    rest.TakeOver();
    co_await Until([] { return Managers::GlobalUi->CurrentSceneController()->IsDefaultViewDisplayed(); });
  }
  RewardGranted(*reward);
}

void FloorGenerator::RewardGranted(RoomRewardController& reward) {
  reward.HasBeenGranted = true;
  for (const auto& other : RoomRewardControllers) {  // what was taken first may leave a twin skill no place
    if (other->HasBeenGranted || HasSomethingToGive(other->Config)) continue;
    other->HasBeenGranted = true;
    if (other->Interactable) Destroy(other->Interactable->Owner());
  }
  OpenRoomIfRewarded();
}

void FloorGenerator::OpenRoomIfRewarded() {
  if (std::ranges::all_of(RoomRewardControllers, &RoomRewardController::HasBeenGranted))
    RoomController->OnAllRoomRewardsCollected();
}

}  // namespace game
