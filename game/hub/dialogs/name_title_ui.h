#pragma once

#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// Who or what stands there, in letters over it.
class NameTitleUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _name, _title, _nameLocale, _titleLocale)
  void OnEnabled() override;  // in the language that the player reads now

 private:
  Ref<engine::Label> _name, _title;
  engine::LocalizedText _nameLocale, _titleLocale;
};

}  // namespace game
