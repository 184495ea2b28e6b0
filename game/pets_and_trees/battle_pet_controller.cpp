#include "game/pets_and_trees/battle_pet_controller.h"

#include <algorithm>
#include <numeric>

#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/string_extensions.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/live/game_metrics.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/battle_pet_context.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/pet_records.h"

namespace game {

BattlePetController::BattlePetController(Ref<BattlePetConfig> config, Ref<PetsConfig> rules,
                                         const SerializableBattlePetState* saved)
    : _config(std::move(config)), _rules(std::move(rules)) {
  if (saved) _currentStarLevel = std::clamp<int>(saved->CurrentStarLevel, 0, MaxStarLevel());
}
SerializableBattlePetState BattlePetController::ToSerializable() const { return {_currentStarLevel}; }

const std::string& BattlePetController::Id() const { return _config->Id(); }
void BattlePetController::SetId(std::string id) { _config->SetId(std::move(id)); }
Ref<engine::Sprite> BattlePetController::Icon() const { return _config->Icon(); }
std::string BattlePetController::AnalyticsName() const { return _config->AnalyticsName(); }
std::string BattlePetController::Description() const { return _config->Description(); }
RarityBaseEnum BattlePetController::Rarity() const { return _config->Rarity(); }
std::string BattlePetController::Name() const { return _config->Name(); }

bool BattlePetController::IsUnlocked() const { return _config->Skin()->IsUnlocked(); }

// Stars.

int BattlePetController::MaxStarLevel() const {
  return static_cast<int>(_rules->BattlePetStarUpCosts.size());
}

bool BattlePetController::CanStarUp() const {
  return _currentStarLevel < MaxStarLevel() &&
         Managers::Progression->Inventory->HasEnoughCurrency(
             {_config->SpecificCurrency(), _rules->BattlePetStarUpCosts[_currentStarLevel]});
}

void BattlePetController::StarUp() {
  if (!CanStarUp()) return;
  auto& progression = *Managers::Progression;
  progression.Inventory->UpdateItemAmount(
      {_config->SpecificCurrency(), _rules->BattlePetStarUpCosts[_currentStarLevel]}, true, "PetStarUp");
  ++_currentStarLevel;
  Managers::GameMetrics->HandleEvent(GameMetricType::PetStarUp,
                                     PetStarUpGameMetricSpecifications(*this, _currentStarLevel));
  progression.Pets->TellOfChange();
}

int BattlePetController::GetCurrentShardSurplus() const {
  const auto& costs = _rules->BattlePetStarUpCosts;
  int64_t needed = std::accumulate(costs.begin() + _currentStarLevel, costs.end(), int64_t{0});
  return Saturated(Managers::Progression->Inventory->AmountOf(_config->SpecificCurrency()->Id()) - needed);
}

// What it does.

void BattlePetController::ApplyPetSpecificBonus() {
  if (auto player = CurrentPlayerFighter())
    player->Statuses->ApplyStatus(
        {.Caster = player, .Status = _config->StatusBonus().Load(), .ScalingLevel = _currentStarLevel});
}
void BattlePetController::RemovePetSpecificBonus() {
  if (auto player = CurrentPlayerFighter()) player->Statuses->RemoveStatus(*_config->StatusBonus().Load());
}

std::string BattlePetController::ValueAt(int starLevel) const {
  BattlePetContext context(const_cast<BattlePetController*>(this), starLevel);
  return DescriptionUtils::InsertTokens("{petEffectValue}",
                                        _config->StatusBonus()->DescriptionSubTokens(nullptr), &context);
}

std::string BattlePetController::Describe(const std::string& values) const {
  const auto& status = *_config->StatusBonus().Load();
  BattlePetContext context(const_cast<BattlePetController*>(this), _currentStarLevel);
  std::string text = ReplaceKeyword(_config->BonusDescription().Text(), "petEffectValue", values);
  text = DescriptionUtils::InsertTokens(std::move(text), status.DescriptionSubTokens(nullptr), &context);
  text = DescriptionUtils::InsertStatuses(std::move(text), status.GetLinkedStatuses(nullptr),
                                          status.ShowStatusFullNameInDescription());
  return DescriptionUtils::InsertAttributeNamesTokens(std::move(text));
}

std::string BattlePetController::GetDescription(Ref<FighterEntity>) const {
  std::string past, future;
  for (int star = 0; star < _currentStarLevel; ++star) past += ValueAt(star) + "/";
  for (int star = _currentStarLevel + 1; star <= MaxStarLevel(); ++star) future += "/" + ValueAt(star);
  if (!past.empty()) past = DescriptionUtils::UseTextColor(past, TextColorsType::DarkGrey);
  return Describe(past +
                  DescriptionUtils::UseTextColor(ValueAt(_currentStarLevel), TextColorsType::GearSetGreen) +
                  future);
}

std::string BattlePetController::GetShorterDescription() const {
  return Describe(DescriptionUtils::UseTextColor(ValueAt(_currentStarLevel), TextColorsType::AccentGold));
}

}  // namespace game
