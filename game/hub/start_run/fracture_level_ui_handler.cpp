#include "game/hub/start_run/fracture_level_ui_handler.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/live/modes/fracture_mode_config.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_biome_config.h"
#include "game/run_screens/run_modifier_list_ui_handler.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(FractureLevelUiHandler);

void FractureLevelUiHandler::Initialize(std::shared_ptr<FractureLevelController> level, bool isSelected) {
  _fractureLevel = std::move(level);
  RefreshBiomeIcons();
  RefreshRunModifiers();
  SetSelected(isSelected);
  UpdateInfo();
}

namespace {
// Those that are known before the run begins.
ARunBiomesPoolConfig::BiomeList KnownBiomes(const ARunBiomesPoolConfig* pool) {
  if (auto* preset = dynamic_cast<const PresetRunBiomesPoolConfig*>(pool)) return preset->Biomes();
  if (auto* seeded = dynamic_cast<const SetSeedRunBiomesPoolConfig*>(pool))
    return seeded->GetBiomeConfigs(seeded->BiomesAmount(), seeded->LastBiomeIsBoss());
  if (dynamic_cast<const RandomRunBiomesPoolConfig*>(pool)) return {};
  throw ArgumentOutOfRange("Biomes", pool ? pool->AssetName() : "none");
}
}  // namespace

void FractureLevelUiHandler::RefreshBiomeIcons() {
  auto biomes = KnownBiomes(_fractureLevel->Biomes().Get());
  for (size_t i = 0; i < _areaIcons.size(); ++i)
    _areaIcons[i]->Sprite = i < biomes.size() ? biomes[i]->BiomeIcon() : _unknownBiomeIcon;
}

void FractureLevelUiHandler::RefreshRunModifiers() {
  if (!_runModifiersParent) return;
  const auto& run = *_fractureLevel->Config->RunSpecifics;
  _runModifiersParent->Initialize(run.RunModifiers(), run.AdditionalRandomModifiersAmount());
  _runModifiersButtons.clear();
  for (auto* button : _runModifiersParent->Owner().FindAll<LuiButton>())
    _runModifiersButtons.emplace_back(button);
}

void FractureLevelUiHandler::SetSelected(bool isSelected) {
  _isSelected = isSelected;
  RefreshSelectionState();
  for (auto& button : _runModifiersButtons) {
    button->SetControllerInputActive(isSelected);
    button->Button()->Navigation.Mode = isSelected ? NavigationMode::Automatic : NavigationMode::None;
  }
}

void FractureLevelUiHandler::RefreshSelectionState() {
  bool isActivated = _isSelected && _isReachedAndUnlocked;
  if (_animator) _animator->SetBool("Activated", isActivated);
  SetShown(_areaIconsParent, isActivated);
  SetShown(_runModifiersParent, _isReachedAndUnlocked);
}

void FractureLevelUiHandler::UpdateInfo() {
  const auto& level = *_fractureLevel;
  _isReachedAndUnlocked = Managers::Progression->FractureMode->IndexOfCurrentLevel() >= level.Index;
  _checkmark->SetActive(level.IsCompleted());
  _unavailableGraphics->SetActive(!_isReachedAndUnlocked);
  SetShown(_objective, !level.IsUnlocked());
  if (!level.IsUnlocked()) _objective->Text = level.Config->UnlockLevelUmc->ObjectiveDescription();
  _adventurerLevelUiHandler->Initialize(level.Index);
  _name->Text = level.Config->RunSpecifics->Name();
  RefreshSelectionState();
}

void FractureLevelUiHandler::DevCheatCompletion() { _fractureLevel->CompleteLevel(); }

}  // namespace game
