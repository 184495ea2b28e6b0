#include "game/hub/start_run/school_stabilization_ui_handler.h"

#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/floors/interactables/sequence_alteration_effects.h"
#include "game/progression/inventory_item_config.h"
#include "game/progression/schools_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SchoolStabilizationUiHandler);

void SchoolStabilizationUiHandler::OnCreated() {
  _schoolsConfig = Assets::Current().Load<SchoolsConfig>("SchoolsConfig");
}

void SchoolStabilizationUiHandler::Stabilize(School school) {
  constexpr float CurrencyScale = 0.75f, SchoolScale = 0.5f;
  StabilizedSchool = school;
  _buttonIcon->Sprite = HasStabilized() ? Constants::UiSchoolIconColor(school) : _stabilizerCurrency->Icon();
  float scale = HasStabilized() ? SchoolScale : CurrencyScale;
  _buttonIcon->Owner().SetLocalScale({scale, scale});
  OnStabilizationUpdated.Invoke();
}

void SchoolStabilizationUiHandler::OnStabilizerButtonClicked() {
  if (HasStabilized()) return ResetStabilization();
  Managers::GlobalUi->OpenSchoolSelection(
      [self = Ref(this)](const auto& result) {
        if (self) self->OnSchoolSelected(result);
      },
      [self = Ref(this)] {
        if (self) self->ResetStabilization();
      },
      _schoolsConfig->AvailableSchools());
}

void SchoolStabilizationUiHandler::OnSchoolSelected(const SequenceAlterationRequiredInputResult& result) {
  if (auto* selected = dynamic_cast<const SelectSchoolResult*>(&result)) Stabilize(selected->School);
}

}  // namespace game
