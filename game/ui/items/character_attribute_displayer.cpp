#include "game/ui/items/character_attribute_displayer.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/errors.h"
#include "engine/number_text.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/attribute_type.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CharacterAttributeDisplayer);

namespace {

// Without decimals when it is whole, else with one.
std::string DecimalText(float number) { return FixedText(number, number == std::round(number) ? 0 : 1); }

const char* SuffixOf(const AttributeType& type) { return type.DisplayPercentageSign() ? "%" : ""; }

// Of damage by schools one reads only what is more than usual.
float NotTold(const AttributeType& type) {
  constexpr float Usual = 100;
  return type.IsElementalDamage() ? Usual : 0;
}

FighterAttributesHandler& PlayersAttributes() { return CurrentPlayerFighter()->Attributes; }

}  // namespace

void CharacterAttributeDisplayer::OnCreated() {
  const auto& type = AttributeType::GetFromBaseEnumValue(_attributeToDisplay);
  if (_showAttributeName) _name->Text = type.LocalizedName();
  PlayersAttributes().AddAttributeChangedCallback(type, {this, &CharacterAttributeDisplayer::UpdateWithFx});
}
void CharacterAttributeDisplayer::OnEnabled() {
  Initialize(PlayersAttributes()[AttributeType::GetFromBaseEnumValue(_attributeToDisplay)]);
}
void CharacterAttributeDisplayer::OnDestroyed() {
  if (CurrentPlayerFighter())
    PlayersAttributes().RemoveAttributeChangedCallback(
        AttributeType::GetFromBaseEnumValue(_attributeToDisplay),
        {this, &CharacterAttributeDisplayer::UpdateWithFx});
}

void CharacterAttributeDisplayer::Initialize(float finalValue) {
  _shownValue = finalValue;
  const auto& type = AttributeType::GetFromBaseEnumValue(_attributeToDisplay);
  _icon->Sprite = Constants::UiAttributeIconWhite(_attributeToDisplay);
  float shown = finalValue - NotTold(type);
  UiUtils::SetShown(_bonus, _displayStyle == DisplayStyle::FinalValueWithDetails);
  switch (_displayStyle) {
    case DisplayStyle::FinalValueWithDetails:
      if (_bonus) _bonus->Text = DetailsText(shown);
      [[fallthrough]];
    case DisplayStyle::FinalValue:
      _value->Text = fmt::format("{}{}", RoundHalfEven(shown), SuffixOf(type));
      return;
    case DisplayStyle::CharacterBaseValue:
      _value->Text = BaseValueText();
      return;
  }
  throw ArgumentOutOfRange("_displayStyle", _displayStyle);
}

std::string CharacterAttributeDisplayer::BaseValueText() const {
  const auto& type = AttributeType::GetFromBaseEnumValue(_attributeToDisplay);
  const auto& upgrades = Managers::Progression->GlobalUpgrades->Characters;
  const auto& character = Managers::Progression->Guild->CurrentCharacter()->Id();
  auto ownUpgrade = [&](const auto& upgradesOfCharacters) -> float {
    const auto* own = upgradesOfCharacters.Find(character);
    auto amount = own ? own->find(_attributeToDisplay) : AttributeBonuses::const_iterator();
    return own && amount != own->end() ? amount->second : 0;
  };
  float base = PlayersAttributes().GetBaseAttribute(type) +
               ownUpgrade(upgrades.SpecificCharacterFlatAttributeUpgrades);
  float percent = ownUpgrade(upgrades.SpecificCharacterPercentAttributeUpgrades);
  bool isFlat = type.ModificationStyle == AttributeModificationStyle::FlatAttributes;
  return DecimalText(isFlat ? base * (percent / 100 + 1) : base + percent) + SuffixOf(type);
}

// What the player came with, and what the run or the guild has added.
std::string CharacterAttributeDisplayer::DetailsText(float shownValue) const {
  const auto& type = AttributeType::GetFromBaseEnumValue(_attributeToDisplay);
  if (Managers::Run && Managers::Run->CurrentRunState() != CurrentRunState::None) {
    float before = PlayersAttributes().GetAttributeWithFlatAndPercentBonuses(type) - NotTold(type);
    return fmt::format("({}+{})", DecimalText(before), DecimalText(shownValue - before));
  }
  return fmt::format("({}+{}%)",
                     DecimalText(PlayersAttributes().GetAttributesWithFlatBonuses(type) - NotTold(type)),
                     DecimalText(PlayersAttributes().GetPercentageBonus(type)));
}

// Compared with what one has seen: whoever is set up anew is told to have had his new value before.
void CharacterAttributeDisplayer::UpdateWithFx(const AttributeChange& change) {
  float before = _shownValue;
  Initialize(change.NewValue);
  float largest = std::max(std::abs(before), std::abs(change.NewValue));
  float tolerance = std::max(0.000001f * largest, 8 * std::numeric_limits<float>::denorm_min());
  if (_showFxOnStatChange && IsActiveAndEnabled() && std::abs(change.NewValue - before) >= tolerance)
    Managers::Fx->DisplaySmallHighlightRarityFx(_value->Owner(), _value->Owner().Position(),
                                                RarityBaseEnum::Common);
}

}  // namespace game
