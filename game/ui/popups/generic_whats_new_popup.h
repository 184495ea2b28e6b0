#pragma once

#include <string>

#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// What a new version of the game brings. Sections with nothing to tell are left out.
class GenericWhatsNewPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _title, _new, _progression, _balance, _monetization)

  void Initialize(const std::string& version, const std::string& newText, const std::string& progressionText,
                  const std::string& balanceText, const std::string& monetizationText);

 private:
  struct Section {
    AUTHORED(engine::None, Parent, Text)
    Ref<engine::SceneObject> Parent;
    Ref<engine::Label> Text;
    void Show(const std::string& text) const;
  };
  Ref<engine::Label> _title;  // with {version}
  Section _new, _progression, _balance, _monetization;
};

}  // namespace game
