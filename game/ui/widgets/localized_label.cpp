#include "game/ui/widgets/localized_label.h"

#include "engine/template.h"
#include "engine/text/languages.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LocalizedLabel, Label);

void LocalizedLabel::OnEnabled() {
  Write();
  LanguageTable::Current().Changed += {this, &LocalizedLabel::Write};
}
void LocalizedLabel::OnDisabled() { LanguageTable::Current().Changed -= {this, &LocalizedLabel::Write}; }

void LocalizedLabel::Write() {
  if (Text.IsSet()) Get<Label>().Text = Text.Text();
}

}  // namespace game
