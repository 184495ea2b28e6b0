#include "game/hub/hall/hub_props.h"

#include "engine/random.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/color_themes.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/pet_entity.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HubDisplayedPet);
REGISTER_TYPE(HubDisplayedPets);
REGISTER_TYPE(HubUnlockableElement);
REGISTER_TYPE(AffixTable);
REGISTER_TYPE(Bard);

// Pets.

void HubDisplayedPet::DisplayPet(const Ref<PetSkinConfig>& pet) {
  if (pet == _currentlyDisplayedPet) return;
  ReleaseDisplayedPet();
  _currentlyDisplayedPet = pet;
  if (!pet) return;
  auto& figure = World::Current().Instantiate(pet->PetPrefab().Load()->Owner(), Owner().Position(), &Owner());
  _displayedPetEntity = figure.Find<PetEntity>();
  _displayedPetEntity->InitializePetConfig(pet);
  _displayedPetEntity->StartAction(PetActionType::Wait);
  _displayedPetEntity->PlayAnimation("Resting");
}

void HubDisplayedPet::ReleaseDisplayedPet() {
  if (_displayedPetEntity) World::Current().Destroy(_displayedPetEntity->Owner());
  _displayedPetEntity = nullptr;
  _currentlyDisplayedPet = nullptr;
}

void HubDisplayedPets::OnCreated() {
  if (const auto& pets = Managers::Progression->Pets)
    pets->OnPetSystemUpdated += {this, &HubDisplayedPets::UpdateDisplayedPets};
}
void HubDisplayedPets::OnStarted() {
  if (const auto& pets = Managers::Progression->Pets) UpdateDisplayedPets(*pets);
}

void HubDisplayedPets::UpdateDisplayedPets(PetsController& pets) {
  const auto& team = Managers::Progression->Guild->CurrentCharacter()->CurrentBattlePets;
  for (size_t i = 0; i < _petSpots.size(); ++i) {
    Ref<PetSkinConfig> skin;
    if (i < team.size() && team[i]) skin = team[i]->Config()->Skin();
    _petSpots[i]->DisplayPet(skin == pets.CurrentPetSkin ? nullptr : skin);
  }
}

// What opens later.

void HubUnlockableElement::OnCreated() {
  SetUnlockedState();
  Managers::Progression->Inventory->OnItemAmountUpdated += {this, &HubUnlockableElement::OnItemAmountUpdated};
}

void HubUnlockableElement::SetUnlockedState() {
  bool isUnlocked = _unlockConfig->IsUnlocked();
  if (_lockedVersion) _lockedVersion->SetActive(!isUnlocked);
  if (_unlockedVersion) _unlockedVersion->SetActive(isUnlocked);
}

// The rest.

void AffixTable::ApplyRandomSchoolColor() {
  if (_availableSchools.empty())
    _availableSchools = Managers::Progression->SchoolsConfig()->AvailableSchools();
  auto next = _availableSchools.begin() + Random::Range(0, static_cast<int>(_availableSchools.size()));
  School school = *next;
  _availableSchools.erase(next);
  Assets::Current().Load<ColorThemes>("ColorThemes")->SetSingleSchool(Get<Renderer>(), school, true, true);
}

void Bard::OnUpdate() {
  constexpr float timeBetweenChecks = 0.5f;
  _lastMusicCheckTime += GameClock.delta;
  if (_lastMusicCheckTime <= timeBetweenChecks) return;
  _lastMusicCheckTime = 0;
  _animator->SetBool("PlayFlute", Managers::SoundManager->IsFlutePlayingInHub());
}

}  // namespace game
