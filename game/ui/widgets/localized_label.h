#pragma once

#include "engine/text/localized_text.h"
#include "engine/ui/label.h"

namespace game {

// Writes a text into the label on its object, and again when the player chooses another language.
class LocalizedLabel : public engine::Component {
 public:
  AUTHORED(engine::Component, Text)
  engine::LocalizedText Text;  // none: somebody else writes there

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Write();
};

}  // namespace game
