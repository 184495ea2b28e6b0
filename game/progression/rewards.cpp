#include "game/progression/rewards.h"

#include "engine/template.h"
#include "game/progression/item_kinds.h"

namespace game {

using namespace engine;

void ReadAuthored(AuthoredValue value, RewardConfig& field, TemplateLoader& loader) {
  loader.ReadRecord(value, field);
  if (field.RewardAmount() < 1) throw ContentError("there is no reward without an amount");
}

void ReadAuthored(AuthoredValue value, ResourcesCostConfig& field, TemplateLoader& loader) {
  loader.ReadRecord(value, field);
  if (field.Cost() < 1) throw ContentError("a price has to be above 0");
}

}  // namespace game
