#include "game/fighters/attribute_type.h"

#include "engine/enum_names.h"
#include "engine/text/localized_text.h"

namespace game {

std::string LocalizedNameOf(AttributeTypeBaseEnum attribute) {
  return engine::LocalizedText("Fighter", std::string(engine::NameOf(attribute))).Text();
}

}  // namespace game
