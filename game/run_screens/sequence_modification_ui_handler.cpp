#include "game/run_screens/sequence_modification_ui_handler.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/managers.h"
#include "game/run_screens/sequence_modifier_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SequenceModificationUiHandler);

void SequenceModificationUiHandler::Initialize(SequenceModificationType modificationType,
                                               const AssetRef<SceneObject>& displayTemplate,
                                               const PlayerSequenceHandler& sequence) {
  StopAllRoutines();
  _animationEnded = false;
  _tapToCloseContainer->SetActive(false);
  // Taps describe what they hit.
  sequenceModifierUiHandler->InitializeSequenceModifier(displayTemplate, sequence, {}, {}, {}, {},
                                                        [this] { OnContinueButtonClicked(); }, {});
  StartRoutine(Highlight(FilledSlots(modificationType)));
}

std::vector<SequenceModificationUiHandler::Target> SequenceModificationUiHandler::FilledSlots(
    SequenceModificationType modificationType) const {
  std::vector<Target> targets;
  for (const auto& skill : sequenceModifierUiHandler->SkillSlots()) {
    if (!skill->SkillContext()) continue;
    switch (modificationType) {
      case SequenceModificationType::AllSkillsUpgrade:
        targets.push_back({skill, skill->SkillContext()->Rarity()});
        break;
      case SequenceModificationType::AllAffixesUpgrade:
        for (const auto& affix : skill->AffixesSlots())
          if (affix->AffixContext()) targets.push_back({affix, affix->AffixContext()->Rarity()});
        break;
      default:
        throw ArgumentOutOfRange("modificationType", modificationType);
    }
  }
  return targets;
}

Routine SequenceModificationUiHandler::Highlight(std::vector<Target> targets) {
  constexpr double WholeTime = 2;
  Sound::PlayOnce(_upgradeSoundEvent);
  for (const auto& [slot, rarity] : targets) {
    slot->PlayHighlight(rarity);
    co_await Seconds(WholeTime / static_cast<double>(targets.size()));
  }
  _animationEnded = true;
  _tapToCloseContainer->SetActive(true);
}

void SequenceModificationUiHandler::OnContinueButtonClicked() {
  if (_animationEnded) Managers::GlobalUi->CloseAllPopups();
}

}  // namespace game
