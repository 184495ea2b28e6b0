#include "game/save/run_records.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace game {

std::optional<SerializableOwnedRunBonus::AnyBonus> SerializableOwnedRunBonus::NewBonus(RunBonusType type) {
  switch (type) {
    case RunBonusType::AttributeBonus:
      return SerializableRunBonusAttributeState();
    case RunBonusType::SchoolDamageBonus:
      return SerializableRunBonusSchoolDamageState();
    case RunBonusType::AddAffixSlot:
      return SerializableRunBonusAddAffixSlotState();
    case RunBonusType::UpgradeAffixSlot:
      return SerializableRunBonusAffixSlotUpgradeState();
    case RunBonusType::UpgradeSkillSlot:
      return SerializableRunBonusSkillSlotUpgradeState();
    case RunBonusType::Heal:
      return SerializableRunBonusState();
  }
  return std::nullopt;
}

std::string SerializableRandomState::ToJson() const {
  return fmt::format(R"({{"s0":{},"s1":{},"s2":{},"s3":{}}})", Words[0], Words[1], Words[2], Words[3]);
}

// Older files may hold the words as signed numbers.
std::optional<SerializableRandomState> SerializableRandomState::FromJson(const std::string& json) {
  auto object = nlohmann::json::parse(json, nullptr, /*allow_exceptions=*/false);
  SerializableRandomState state;
  for (int i = 0; i < 4; ++i) {
    auto word = object.is_object() ? object.find(fmt::format("s{}", i)) : object.end();
    if (word == object.end() || !word->is_number_integer()) return std::nullopt;
    auto value = word->get<int64_t>();
    if (value < INT32_MIN || value > UINT32_MAX) return std::nullopt;
    state.Words[i] = static_cast<uint32_t>(value);
  }
  return state;
}

}  // namespace game
