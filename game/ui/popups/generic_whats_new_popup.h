#pragma once

#include <string>

#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// What this version of the game brings. Sections with nothing to tell are left out.
class GenericWhatsNewPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _title, _new, _progression, _balance, _monetization)

  void Initialize(const std::string& version, const std::string& newText, const std::string& progressionText,
                  const std::string& balanceText, const std::string& monetizationText);
  void OnStarted() override;

 private:
  struct Section {
    AUTHORED(engine::None, Parent, Text, News)
    Ref<engine::SceneObject> Parent;
    Ref<engine::Label> Text;
    engine::LocalizedText News;
    void Show(const std::string& text) const;
  };
  Ref<engine::Label> _title;  // with {version}
  Section _new, _progression, _balance, _monetization;
};

}  // namespace game
