#include <algorithm>

#include "engine/errors.h"
#include "engine/random.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/hub/hub_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/story/cutscenes/cutscene_action.h"

// The guild's characters in the hub: what they do when nobody needs them, and how the player chooses one.

namespace game {

using namespace engine;

namespace {
constexpr float SelectionZoom = 2, CameraEaseTime = 0.5f;

const CharacterPtr& EquippedCharacter() { return Managers::Progression->Guild->CurrentCharacter(); }
}  // namespace

void HubManager::InitializeGuildCharacters() {
  for (const auto& entity : _allClassGuildEntities) entity->Owner().SetActive(false);
  _classesList.clear();
  _selectableClassGuildEntities.clear();
  for (const auto& [id, character] : Managers::Progression->Guild->Characters) {
    auto isItsDouble = [&](const auto& entity) {
      return entity->Character->Id() == id && entity->ClassUnlocked();
    };
    if (character->Config->IsPlayableClass && std::ranges::any_of(_allClassGuildEntities, isItsDouble))
      _classesList.push_back(character);
  }
  for (const auto& entity : _allClassGuildEntities) {
    auto isShown = [&](const CharacterPtr& character) { return character->Id() == entity->Character->Id(); };
    if (std::ranges::none_of(_classesList, isShown)) continue;
    _selectableClassGuildEntities.push_back(entity);
    // The player's own figure stands for the one that is played.
    if (entity->Character->Id() != EquippedCharacter()->Id()) entity->Owner().SetActive(true);
  }
  for (auto& interaction : _guildInteractions) interaction.InitializeNextPlayTime();
}

SelectableCharacterGuildEntity& HubManager::EntityOf(const CharacterProgressionController& character) const {
  for (const auto& entity : _selectableClassGuildEntities)
    if (entity->Character->Id() == character.Id()) return *entity;
  throw OperationInvalid(character.Id() + " has no double in the hub");
}

// Choosing a character.

void HubManager::StartCharacterSelection() {
  _isSelectingCharacter = true;
  CurrentPlayerFighter()->ToggleFighterGraphics(false);
  Managers::Cameras->ChangeZoom(SelectionZoom, CameraEaseTime);
  Managers::Cameras->EaseInMemberToTargetGroup(*_guildCameraAnchor, CameraEaseTime, 0.5f, 1);
  Managers::Cameras->RemovePlayerFromTargetGroup();
  for (const auto& entity : _selectableClassGuildEntities) {
    entity->Owner().SetActive(true);
    entity->ToggleSelection(entity->Character->Id() == EquippedCharacter()->Id());
  }
}

HubManager::CharacterPtr HubManager::SelectNextCharacter(const CharacterPtr& currentlySelectedCharacter) {
  auto isCurrent = [&](const CharacterPtr& one) { return one->Id() == currentlySelectedCharacter->Id(); };
  auto next = TakeNextOneInList(_classesList, isCurrent);
  EntityOf(*next).ToggleSelection(true);
  if (!isCurrent(next)) EntityOf(*currentlySelectedCharacter).ToggleSelection(false);
  return next;
}

HubManager::CharacterPtr HubManager::SelectPreviousCharacter(const CharacterPtr& currentlySelectedCharacter) {
  auto isCurrent = [&](const CharacterPtr& one) { return one->Id() == currentlySelectedCharacter->Id(); };
  EntityOf(*currentlySelectedCharacter).ToggleSelection(false);
  auto previous = TakePreviousOneInList(_classesList, isCurrent);
  EntityOf(*previous).ToggleSelection(true);
  return previous;
}

void HubManager::SelectCharacter() { Managers::Cameras->RemovePlayerFromTargetGroup(); }

void HubManager::ExitCharacterSelection(const CharacterPtr& currentlyDisplayedCharacter) {
  CurrentPlayerFighter()->ToggleFighterGraphics(true);
  EntityOf(*currentlyDisplayedCharacter).ToggleSelection(false);
  EntityOf(*EquippedCharacter()).Owner().SetActive(false);
  Managers::Cameras->RemoveMemberFromTargetGroup(*_guildCameraAnchor);
  Managers::Cameras->AddPlayerToTargetGroup(false, 1);
  Managers::Cameras->ResetZoomToBaseValue(CameraEaseTime);
  _isSelectingCharacter = false;
  for (auto& interaction : _guildInteractions)
    if (interaction.UsesCurrentlyEquippedCharacter()) interaction.PlayAnimationTrigger("Idle");
}

// What they do together.

bool HubManager::SelectableCharacterInteractions::IsPlayable() const {
  return NextPlayTime < 0 && std::ranges::all_of(_characters, [](auto& one) { return one->ClassUnlocked(); });
}
bool HubManager::SelectableCharacterInteractions::UsesCurrentlyEquippedCharacter() const {
  return std::ranges::any_of(_characters,
                             [](auto& one) { return one->Character->Id() == EquippedCharacter()->Id(); });
}

void HubManager::SelectableCharacterInteractions::InitializeNextPlayTime() {
  NextPlayTime = Random::Range(0.5f * _animationDuration, 1.5f * _animationDuration);
}
void HubManager::SelectableCharacterInteractions::PlayPreparation() {
  NextPlayTime = Random::Range(1.5f * _animationDuration, 2.5f * _animationDuration);
  PlayAnimationTrigger("Preparation");
}
void HubManager::SelectableCharacterInteractions::PlayAnimationTrigger(const std::string& trigger) {
  for (const auto& character : _characters) character->PlayAnimationTrigger(trigger);
}

Routine HubManager::HandleGuildInteractions() {
  co_await Seconds(Random::Range(1.f, 2.f));
  while (true) {
    co_await NextFrame();
    for (auto& interaction : _guildInteractions)
      interaction.NextPlayTime -= static_cast<float>(GameClock.delta);
    auto* next = NextInteraction();
    if (!next) continue;
    next->PlayPreparation();
    co_await Seconds(next->PreparationDuration());
    next->PlayInteraction();
  }
}

// By chance, among those that are due. Null when there is none.
HubManager::SelectableCharacterInteractions* HubManager::NextInteraction() {
  std::vector<SelectableCharacterInteractions*> due;
  for (auto& interaction : _guildInteractions)
    if (interaction.IsPlayable() && (_isSelectingCharacter || !interaction.UsesCurrentlyEquippedCharacter()))
      due.push_back(&interaction);
  return due.empty() ? nullptr : due[Random::Range(0, static_cast<int>(due.size()))];
}

// In scenes.

class InitializeGuildCharactersCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)
  Routine ExecuteAction() override {
    if (Managers::Hub) Managers::Hub->InitializeGuildCharacters();
    co_return;
  }
};
CUTSCENE_ACTION(InitializeGuildCharacters, InitializeGuildCharactersCutsceneActionConfig);

}  // namespace game
