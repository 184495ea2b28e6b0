#include "game/progression/unlockable_mechanic_config.h"

#include <algorithm>

#include "engine/scene_object.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LocalizationManager);
REGISTER_TYPE(UnlockableMechanicConfig);
REGISTER_TYPE(DeactivateIfUmcNotUnlocked);
REGISTER_TYPE(UmcToObjectiveDescriptionConfig);

bool UnlockableMechanicConfig::IsUnlocked() const {
  const auto& inventory = *Managers::Progression->Inventory;
  auto isOwned = [&](const auto& tracker) { return inventory.HasTracker(tracker->Id()); };
  return std::ranges::all_of(_requiredTrackers, isOwned) &&
         std::ranges::none_of(_trackersPreventingUnlock, isOwned);
}

std::string UnlockableMechanicConfig::ObjectiveDescription() const {
  const auto& descriptions = Managers::Localization->UmcToObjectiveDescription();
  return descriptions ? descriptions->TryGetObjectiveDescription(*this) : "";
}

void DeactivateIfUmcNotUnlocked::SetState() { Owner().SetActive(_unlockableMechanic->IsUnlocked()); }

void DeactivateIfUmcNotUnlocked::OnCreated() {
  if (!_unlockableMechanic->IsUnlocked())
    Managers::Progression->Inventory->OnItemAmountUpdated +=
        {this, &DeactivateIfUmcNotUnlocked::OnItemAmountUpdated};
  SetState();
}

namespace {
template <class Entry>
const Entry* EntryOf(const std::vector<Entry>& entries, const UnlockableMechanicConfig& mechanic) {
  auto isMeant = [&](const auto& other) { return other->Id() == mechanic.Id(); };
  auto found = std::ranges::find_if(
      entries, [&](const Entry& entry) { return std::ranges::any_of(entry.UnlockableMechanics, isMeant); });
  return found == entries.end() ? nullptr : &*found;
}
}  // namespace

std::string UmcToObjectiveDescriptionConfig::TryGetObjectiveDescription(
    const UnlockableMechanicConfig& mechanic) const {
  if (const auto* chapter = EntryOf(_unlockableMechanicsAndChapterRequirement, mechanic)) {
    auto text = _chapterObjectiveText.Text({{"chapterId", std::to_string(chapter->ChapterIdRequired + 1)}});
    if (!text.empty()) return text;
  }
  const auto* described = EntryOf(_unlockableMechanicAndDescriptions, mechanic);
  return described ? described->ObjectiveDescription.Text() : "";
}

std::string UmcToObjectiveDescriptionConfig::GetObjectiveDescription(
    const UnlockableMechanicConfig& mechanic) const {
  std::string text = TryGetObjectiveDescription(mechanic);
  return text.empty() ? "Error - no description found" : text;
}

}  // namespace game
