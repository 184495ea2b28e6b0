#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/controls.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"

namespace game {

struct SequenceAlterationRequiredInputResult;

// A popup with a button for each school that can be chosen.
class SchoolSelectionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _buttonsParent, _schoolButtonPrefab)
  OPERATIONS(engine::Component, OnCancelButtonClicked)
  using OnSelected = std::function<void(const SequenceAlterationRequiredInputResult& result)>;

  void Initialize(OnSelected onSelected, std::function<void()> onCanceled,
                  const std::vector<School>& validSchools);
  void OnSchoolClicked(School school);
  void OnCancelButtonClicked();

 private:
  Ref<engine::SceneObject> _buttonsParent;
  engine::AssetRef<engine::SceneObject> _schoolButtonPrefab;  // its second image is the school's sign
  OnSelected _onSelected;
  std::function<void()> _onCanceled;

  bool CanAnswer() const;
};

}  // namespace game
