#pragma once

#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// Who or what stands there, on a sign over it. Whoever speaks has his name beside his words.
class NameTitleUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _sign, _name, _title, _nameLocale, _titleLocale)
  void OnCreated() override;
  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override;

 private:
  Ref<engine::SceneObject> _sign;
  Ref<engine::Label> _name, _title;
  engine::LocalizedText _nameLocale, _titleLocale;
};

}  // namespace game
