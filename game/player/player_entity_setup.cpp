#include <algorithm>
#include <cmath>

#include "engine/log.h"
#include "engine/navigation/nav_agent.h"
#include "engine/world.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/scenes/collider_bridge.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/granted_immunity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/fighters/movement/fighter_rb_movement_handler.h"
#include "game/pets_and_trees/battle_pet_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/hud/player_basic_inputs_ui_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/player/randomized_player_sequence_handler.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/save/run_records.h"
#include "game/ui/framework/global_ui_manager.h"

// What the player's character wears, how it is made ready for the hub and for runs, and what it does in
// rooms.

namespace game {

using namespace engine;

namespace {
CharacterPtr CurrentCharacter() {
  const auto& progression = Managers::Progression;
  return progression && progression->Guild ? progression->Guild->CurrentCharacter() : nullptr;
}

const RunSpecificConfig* CurrentRunSpecifics() {
  bool isInRun = Managers::Run && Managers::Run->CurrentRunState() != CurrentRunState::None;
  return isInRun && Managers::Run->RunSetup ? Managers::Run->RunSetup->SpecificConfig.Get() : nullptr;
}
}  // namespace

// Movement.

void PlayerEntity::ChangeMovementHandlerToRb() {
  if (_fighter->Movement) _fighter->Movement->StopMovement();
  if (_navMeshAgent) _navMeshAgent->SetEnabled(false);
  if (_navMeshMovement) _navMeshMovement->SetEnabled(false);
  _rbMovement->SetEnabled(true);
  _fighter->Movement = _rbMovement;
}

void PlayerEntity::ChangeMovementHandlerToNavmesh() {
  if (_fighter->Movement) _fighter->Movement->StopMovement();
  _rbMovement->SetEnabled(false);
  _navMeshAgent->SetEnabled(true);
  _navMeshMovement->SetEnabled(true);
  _fighter->Movement = _navMeshMovement;
}

void PlayerEntity::MoveInDirection(Vec2 direction) {
  if (_fighter->IsDead()) return;  // rooms and cutscenes lift whatever blocked him
  _fighter->Movement->MoveInDirection(direction, direction);
}

void PlayerEntity::SetSprintState(bool isSprinting) {
  _fighter->Movement->IsSprinting = isSprinting;
  if (_fighter->Animations) _fighter->Animations->SetSprintState(isSprinting);
}

void PlayerEntity::SetInitialLevelPosition(Vec2 position) {
  _fighter->Movement->TeleportToPosition(position);
}

// The guild's character.

void PlayerEntity::ApplyOwnStatus(const Ref<StatusCore>& status, int level) {
  if (status) _fighter->Statuses->ApplyStatus({.Caster = _fighter, .Status = status, .ScalingLevel = level});
}

void PlayerEntity::DestroyWeapon() {
  while (!_fighter->WeaponContainer->Children().empty()) {
    auto& weapon = *_fighter->WeaponContainer->Children().front();
    weapon.SetActive(false);
    Destroy(weapon);
  }
}

void PlayerEntity::EquipCharacter(CharacterProgressionController& newCharacter) {
  _characterAnimator->SetController(newCharacter.InGameElements->AnimatorController);
  _swappedCharacter = nullptr;
  UpdateCharacterStatuses(newCharacter);
  UpdatePlayerAttributes();
  UpdateCharacterSkill(newCharacter);

  DestroyWeapon();
  auto& weapon =
      Instantiate(*newCharacter.InGameElements->WeaponPrefab.Load(), _fighter->WeaponContainer.Get());
  _fighter->InitializeWeapon(&weapon);
  _fighter->Animations->Initialize();
  auto blades = weapon.FindAll<ColliderBridge>();
  _fighter->Skills->HitBoxColliders.assign(blades.begin(), blades.end());
  SetSprintState(true);
  if (const auto& pets = Managers::Progression->Pets) pets->OnPetSystemUpdated.Invoke(*pets);
}

void PlayerEntity::UnequipCurrentCharacter() {
  for (const auto& status : CurrentCharacter()->Config->CharacterStatuses)
    _fighter->Statuses->RemoveStatus(*status.Load());
  if (CharacterSkill && CharacterSkill->Skill) Destroy(CharacterSkill->Skill->Owner());
  CharacterSkill = nullptr;
  _characterAnimator->SetController(nullptr);
  DestroyWeapon();
}

void PlayerEntity::UpdateCharacterStatuses(const CharacterProgressionController& character) {
  for (const auto& status : character.Config->CharacterStatuses) ApplyOwnStatus(status.Load());
}

void PlayerEntity::UpdatePlayerAttributes() {
  auto character = CurrentCharacter();
  if (!character) return;
  _fighter->Statuses->RemoveAllStatuses();
  InitializeAttributes();
  UpdateGearSetBonuses();
  UpdateBattlePetsBonuses();
  UpdateCharacterStatuses(*character);
}

void PlayerEntity::InitializeAttributes() {
  auto character = CurrentCharacter();
  if (!character) return;
  const auto& progression = *Managers::Progression;
  const auto& upgrades = progression.GlobalUpgrades->Characters;
  auto flat = upgrades.GetCharacterFlatAttributeUpgrades(character->Id());
  auto percent = upgrades.GetCharacterPercentAttributeUpgrades(character->Id());
  auto add = [](AttributeBonuses& sum, const AttributeBonuses& more) {
    for (const auto& [attribute, amount] : more) sum[attribute] += amount;
  };
  add(flat, character->GetCurrentGearMainAttributes());
  if (progression.Pets) add(flat, progression.Pets->GetBattlePetsAttributeBonuses());
  add(percent, character->GetCurrentGearSecondaryPolishAttributes());

  const auto* specifics = CurrentRunSpecifics();
  bool overrides = specifics && specifics->OverrideInitialAttributes();
  _fighter->Attributes.InitializeCharacterAttributes(
      *character->Config->StartingAttributes, flat, percent,
      overrides ? specifics->OverriddenAttributes() : std::vector<OverriddenAttribute>());
}

void PlayerEntity::UpdateGearSetBonuses() {
  if (auto character = CurrentCharacter())
    for (const auto& [status, level] : character->GetCurrentGearSetBonuses()) ApplyOwnStatus(status, level);
}
void PlayerEntity::UpdateBattlePetsBonuses() {
  if (auto character = CurrentCharacter())
    for (const auto& pet : character->CurrentBattlePets)
      if (pet) pet->ApplyPetSpecificBonus();
}

// The hub and runs.

void PlayerEntity::InitializeForHub() {
  CancelRevive();
  _fighter->SetIsDead(false);
  _fighter->Movement->StopMovement();
  CurrentRunBonuses.clear();
  Managers::PlayerInputs->CancelActionButtonsUsage();
  UpdatePlayerAttributes();
  _characterAnimator->SetController(CurrentCharacter()->InGameElements->AnimatorController);
  _swappedCharacter = nullptr;
  _fighter->Animations->PlayAnimation("Idle", "Idle", true);
  SetSprintState(true);
  _fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  SetInitialLevelPosition({0, 0});
}

void PlayerEntity::ApplyRunStatuses(const RunSpecificConfig& runSpecifics) {
  for (const auto& status : runSpecifics.PlayerStatuses()) ApplyOwnStatus(status.Load());
}

void PlayerEntity::InitializeForNewRun(const RunSpecificConfig& runSpecifics) {
  CancelRevive();
  Managers::Player->ResetInRunInventory();
  CurrentRunBonuses.clear();
  Managers::PlayerInputs->CancelActionButtonsUsage();
  SetSprintState(true);
  InitializeSequenceForRun(runSpecifics);
  ClearInteractActions();
  // Statuses change what is received: first all of them go, then it is set right, then the new ones come.
  _fighter->Statuses->RemoveAllStatuses();
  _fighter->PhysicalDamageReceivedMultiplier = _fighter->MagicalDamageReceivedMultiplier = 1;
  _fighter->AppliedOriginIds.clear();
  _fighter->SetIsDead(false);
  UpdatePlayerAttributes();
  ApplyRunStatuses(runSpecifics);
  UpdateCharacterSkill(*CurrentCharacter());
}

void PlayerEntity::RestoreCurrentRunState(const SerializableOngoingRunState& saved,
                                          const RunSetupController& runSetup) {
  CancelRevive();
  _fighter->SetIsDead(false);  // the room asks his health, and whether he gets up
  SetSprintState(true);
  Managers::Player->RestoreInRunInventory(saved.Inventory, saved.Gear);
  UpdatePlayerAttributes();
  _fighter->Attributes.RestoreModifiersAndAmounts(saved.PlayerAttributes);
  CurrentRunBonuses.clear();  // what they gave is in what was restored
  for (const auto& bonus : saved.RunBonusStates) CurrentRunBonuses.push_back(RestoreRunBonus(bonus));
  InitializeSequenceFromSavedState(saved, *runSetup.SpecificConfig);
  ApplyRunStatuses(*runSetup.SpecificConfig);
  UpdateCharacterSkill(*CurrentCharacter());
  // Passives and statuses that raise a maximum fill it up, too.
  for (auto* attribute : AttributeType::All)
    if (auto* amount = saved.PlayerAttributes.CurrentAmounts.Find(attribute->BaseValue());
        amount && std::isfinite(*amount) && *amount >= 0)
      _fighter->Attributes.SetCurrentAmount(*attribute, *amount);
}

void PlayerEntity::MakeSequence(const RunSpecificConfig& runSpecifics) {
  Sequence->ClearSequence();
  if (runSpecifics.RandomizeSkills())
    Sequence = std::make_shared<RandomizedPlayerSequenceHandler>(*this);
  else
    Sequence = std::make_shared<PlayerSequenceHandler>(*this);
}

void PlayerEntity::InitializeSequenceForRun(const RunSpecificConfig& runSpecifics) {
  MakeSequence(runSpecifics);
  auto character = CurrentCharacter();
  const auto* own = runSpecifics.OverrideInitialSequence()
                        ? runSpecifics.OverriddenInitialSequenceForCharacter(character->Id())
                        : nullptr;
  if (own)
    Sequence->InitializeFromConfig(*own->InitialSequence(), true);
  else
    InitializeClassSequence(*character);
}

void PlayerEntity::InitializeClassSequence(const CharacterProgressionController& character) {
  Sequence->InitializeFromConfig(*character.InGameElements->BaseSequence, true);
  for (int skill : Managers::Progression->GlobalUpgrades->Characters.GlobalAdditionalAffixSlots)
    Sequence->AddAffixSlot(skill);
}

void PlayerEntity::InitializeSequenceFromSavedState(const SerializableOngoingRunState& saved,
                                                    const RunSpecificConfig& runSpecifics) {
  MakeSequence(runSpecifics);
  Sequence->InitializeFromSavedState(saved.SequenceState, true);
  Sequence->RecentlyDiscardedSkills.clear();
  for (const auto& id : saved.RecentlyDiscardedSkills) Sequence->RememberDiscarded(id);
}

// What the player stands near.

void PlayerEntity::RegisterNewInteractAction(const Handler<>& action, PlayerInteractionType interactionType) {
  RemoveSimilarInteractActions(action, false);
  _interactionActions.insert(_interactionActions.begin(), {action, interactionType});
  UpdateInteractButton();
}

void PlayerEntity::RemoveSimilarInteractActions(const Handler<>& action, bool updateButton) {
  std::erase_if(_interactionActions,
                [&](const auto& known) { return known.Action == action || known.Action.IsDead(); });
  if (updateButton) UpdateInteractButton();
}

void PlayerEntity::UpdateInteractButton() {
  const auto& ui = Managers::Player->BasicInputsUi;
  if (!ui) return;
  bool has = !_interactionActions.empty();
  ui->ToggleInteractButton(
      has, has ? _interactionActions.front().InteractionType : PlayerInteractionType::Generic);
}

void PlayerEntity::ClearInteractActions() {
  _interactionActions.clear();
  UpdateInteractButton();
}

// Not while something is told, or on the way out: who leaves by one door must not open the next.
void PlayerEntity::UseInteract() {
  if (_fighter->IsDead()) return;
  std::erase_if(_interactionActions, [](const auto& known) { return known.Action.IsDead(); });
  if (_interactionActions.empty()) return;
  if (Managers::GlobalUi->CurrentUiInputsState == UiInputsState::NoInputs) return;
  auto action = _interactionActions.front().Action;  // it may leave the list
  action();
}

// Short scenes.

void PlayerEntity::PlayLootAnimation(const char* animation, const Clip& particle,
                                     std::optional<School> tint) {
  _fighter->Animations->PlayAnimation(animation, "", true);
  if (!particle || tint == School::None) return;
  // Its clips move it, from his feet upwards.
  Managers::Fx->InstantiateStaticParticleInTransform({particle}, _fighter->Owner(),
                                                     {.School = tint.value_or(School::None)});
}
void PlayerEntity::PlayInfusionAnimation(School school) {
  PlayLootAnimation("Float", _infusionFxParticle, school);
}
void PlayerEntity::PlayAffixLootAnimation(School school) {
  PlayLootAnimation("Interact", _affixFxParticle, school);
}
void PlayerEntity::PlaySkillLootAnimation() { PlayLootAnimation("Interact", nullptr, {}); }
void PlayerEntity::PlayUpgradeLootAnimation() { PlayLootAnimation("Interact", _upgradeParticle, {}); }
void PlayerEntity::PlayGenericLootAnimation() { PlayLootAnimation("Interact", nullptr, {}); }
void PlayerEntity::PlayFountainAnimation() { PlayLootAnimation("Float", _fountainFxParticle, {}); }

Routine PlayerEntity::PrepareForFight(bool playTakeWeaponAnimation) {
  if (playTakeWeaponAnimation) {
    _fighter->Halt();  // a held button strikes as soon as a cutscene is over
    _fighter->Animations->PlayAnimation("TakeWeapon", "", true);
    co_await Seconds(0.32);
  }
  _fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  _fighter->HarmAuthorizer.Reset();
  SetSprintState(false);
  _waitsToStrike = true;  // if he holds the button: a blow that was broken off never tells its end
}

Routine PlayerEntity::StopPlayerActions() {
  InputsHold rest(UiInputsState::Base, NoActions);
  co_await UntilOrSeconds([fighter = _fighter] { return !fighter || !fighter->CurrentlyUsedSkill; }, 2);
  _fighter->Halt();
  Managers::PlayerInputs->CancelActionButtonsUsage();
  _fighter->Movement->StopMovement();
}

Routine PlayerEntity::HandleRoomEndAnimation() {
  co_await Seconds(0.25);
  _fighter->Animations->TurnToDirection(FighterDirectionType::Down, false);
  _fighter->Animations->PlayAnimation("RoomEnd", "", true);
  Sound::PlayOnce(_roomEndCelebrationSound);
  co_await Seconds(0.9);
  _fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
}

// Cutscenes may show somebody else in the player's place.

void PlayerEntity::SwapPlayerAnimator(const Ref<AnimatorController>& controller) {
  _characterAnimator->SetController(controller);
}

CharacterPtr PlayerEntity::CurrentCutscenePlayerCharacter() const {
  return _swappedCharacter ? _swappedCharacter : CurrentCharacter();
}

Routine PlayerEntity::SwapPlayerAnimator(Ref<CharacterProgressionConfig> character, bool playAnimation) {
  if (character->Id() == CurrentCutscenePlayerCharacter()->Id()) co_return;
  _swappedCharacter = Managers::Progression->Guild->Characters.At(character->Id());
  co_await ShowCharacter(character->InGameElementsReference.Load()->AnimatorController, playAnimation);
}

Routine PlayerEntity::ResetPlayerAnimator(bool playAnimation) {
  if (!std::exchange(_swappedCharacter, nullptr)) co_return;
  co_await ShowCharacter(CurrentCharacter()->InGameElements->AnimatorController, playAnimation);
}

Routine PlayerEntity::ShowCharacter(Ref<AnimatorController> controller, bool playAnimation) {
  if (playAnimation) {
    if (Managers::Fx->CutsceneActorSmokeEffect())
      Managers::Fx->InstantiateStaticParticleInWorldSpace({Managers::Fx->CutsceneActorSmokeEffect()},
                                                          _fighter->Owner().Position(), 0, {});
    Sound::PlayOnce(_characterSwapSound);
    co_await Seconds(0.2);
  }
  _characterAnimator->SetController(controller);
  if (playAnimation) co_await Seconds(0.8);
}

}  // namespace game
