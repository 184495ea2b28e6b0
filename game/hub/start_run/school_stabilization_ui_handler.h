#pragma once

#include "engine/event.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"

namespace game {

class AInventoryItemConfig;
class LuiButton;
class SchoolsConfig;
struct SequenceAlterationRequiredInputResult;

// Lets the player choose the school that a run begins with. That costs one of its currency, which the screen
// takes that starts the run. The choice lasts as long as the screen is open.
class SchoolStabilizationUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _stabilizeSchoolButton, _buttonIcon, _stabilizerCurrency)
  OPERATIONS(engine::Component, OnStabilizerButtonClicked)

  School StabilizedSchool = School::None;
  engine::SafeAction<> OnStabilizationUpdated;
  bool HasStabilized() const { return StabilizedSchool != School::None; }
  const Ref<AInventoryItemConfig>& StabilizerCurrency() const { return _stabilizerCurrency; }

  void OnStabilizerButtonClicked();  // chooses, or takes the choice back
  void OnSchoolSelected(const SequenceAlterationRequiredInputResult& result);
  void ResetStabilization() { Stabilize(School::None); }

  void OnCreated() override;
  void OnEnabled() override { ResetStabilization(); }

 private:
  Ref<LuiButton> _stabilizeSchoolButton;
  Ref<engine::Image> _buttonIcon;  // of the currency, then of the school
  Ref<AInventoryItemConfig> _stabilizerCurrency;
  Ref<SchoolsConfig> _schoolsConfig;

  void Stabilize(School school);
};

}  // namespace game
