#include "game/run/upgrades/run_bonus_controllers.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/attribute_type.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/floors/interactables/room_reward.h"
#include "game/player/player_entity.h"
#include "game/run/run_manager.h"
#include "game/run/upgrades/run_bonuses_config.h"

namespace game {

using namespace engine;

namespace {

const RunBonusesConfig& Amounts() { return *Managers::Run->RunBonusesConfig(); }

void Raise(PlayerEntity& player, const AttributeType& attribute, int amount) {
  player.Fighter()->Attributes.AddToAdditiveModifiers(attribute, static_cast<float>(amount),
                                                      ModifierLifetime::Permanent);
}

// The reward that the player is taking shows what was chosen.
template <class Show>
void ForTakenReward(const Show& show) {
  if (!Managers::Floor || !Managers::Floor->FloorGenerator) return;
  for (const auto& reward : Managers::Floor->FloorGenerator->RoomRewardControllers)
    if (reward->IsBeingTaken() && reward->Interactable->RoomReward) show(*reward->Interactable->RoomReward);
}

}  // namespace

RunBonusType ARunBonusController::BonusType() const { return _config->RunBonusType(); }
std::string ARunBonusController::Name() const { return InsertTokens(_config->Name()); }
std::string ARunBonusController::Description() const { return InsertTokens(_config->Description()); }
Ref<Sprite> ARunBonusController::Icon() const { return _config->Icon(); }

std::string ARunBonusController::AnalyticsName() const {
  return fmt::format("RunBonus_{}_{}", NameOf(BonusType()), NameOf(_rarity));
}

RunBonusAttributeController::RunBonusAttributeController(const RunBonusConfig& config,
                                                         const SerializableRunBonusAttributeState& saved)
    : ARunBonusController(config, saved), Attribute(saved.AttributeType) {}

Ref<Sprite> RunBonusAttributeController::Icon() const { return Constants::UiAttributeIconWhite(Attribute); }

std::string RunBonusAttributeController::AnalyticsName() const {
  return fmt::format("{}_{}", ARunBonusController::AnalyticsName(), NameOf(Attribute));
}

std::string RunBonusAttributeController::InsertTokens(std::string text) const {
  auto amount = fmt::format("{}%", Amounts().AttributeBonus(Rarity(), Attribute));
  return DescriptionUtils::InsertTokens(std::move(text),
                                        {SimpleDescriptionToken("statType", LocalizedNameOf(Attribute)),
                                         SimpleDescriptionToken("statAmount", amount)});
}

SerializableOwnedRunBonus RunBonusAttributeController::ToSerializable() const {
  return Saved(SerializableRunBonusAttributeState{{}, Attribute});
}

void RunBonusAttributeController::ApplyTo(PlayerEntity& player) const {
  Raise(player, AttributeType::GetFromBaseEnumValue(Attribute),
        Amounts().AttributeBonus(Rarity(), Attribute));
  ForTakenReward([](RoomReward& reward) { reward.SetAnimationTrigger("Activate"); });
}

Ref<Sprite> RunBonusSchoolDamageController::Icon() const { return Constants::UiSchoolIconColor(School); }

std::string RunBonusSchoolDamageController::AnalyticsName() const {
  return fmt::format("{}_{}", ARunBonusController::AnalyticsName(), NameOf(School));
}

std::string RunBonusSchoolDamageController::InsertTokens(std::string text) const {
  std::string school, damage;
  if (School != game::School::None) {
    school = Managers::Localization->GetSchoolLocalizedName(School);
    if (const auto* attribute = AttributeType::GetSchoolDamageBonusAttributeFromSchool(School))
      damage = attribute->LocalizedName();
  }
  auto amount = std::to_string(Amounts().SchoolDamageBonus(Rarity()));
  return DescriptionUtils::InsertTokens(
      std::move(text),
      {SimpleDescriptionToken("attributeSchool", school), SimpleDescriptionToken("attribute", damage),
       SimpleDescriptionToken("attributeIncreaseAmount", amount)});
}

SerializableOwnedRunBonus RunBonusSchoolDamageController::ToSerializable() const {
  return Saved(SerializableRunBonusSchoolDamageState{{}, School});
}

void RunBonusSchoolDamageController::ApplyTo(PlayerEntity& player) const {
  Raise(player, *AttributeType::GetSchoolDamageBonusAttributeFromSchool(School),
        Amounts().SchoolDamageBonus(Rarity()));
  ForTakenReward([&](RoomReward& reward) {
    reward.SetAnimationTrigger("Activate");
    reward.SetSchool(School);
  });
}

std::string RunBonusHealController::InsertTokens(std::string text) const {
  auto amount = std::to_string(Amounts().HealAmount(Rarity()));
  return DescriptionUtils::InsertTokens(std::move(text), {SimpleDescriptionToken("healAmount", amount)});
}

void RunBonusHealController::ApplyTo(PlayerEntity& player) const {
  const auto& hero = player.Fighter();
  double heal = std::floor(hero->Attributes[AttributeType::Hp] *
                           static_cast<double>(Amounts().HealAmount(Rarity())) / 100);
  Managers::Fighters->Heal(hero, hero, static_cast<float>(heal), nullptr);
}

void RunBonusAddAffixSlotController::ApplyTo(PlayerEntity& player) const {
  player.Sequence->AddAffixSlot(SkillIndex);
}
void RunBonusAffixSlotUpgradeController::ApplyTo(PlayerEntity& player) const {
  player.Sequence->UpdateAffixLevel(SkillIndex, AffixIndex);
}
void RunBonusSkillSlotUpgradeController::ApplyTo(PlayerEntity& player) const {
  player.Sequence->UpdateSkillLevel(SkillIndex);
}

const RunBonusConfig& ConfigOf(RunBonusType type) {
  const auto* config = Amounts().GetBonusConfig(type);
  if (!config) throw ArgumentOutOfRange("type", type);
  return *config;
}

namespace {

template <class Controller, class State>
RunBonusPtr Restored(const SerializableOwnedRunBonus& saved) {
  return std::make_shared<Controller>(ConfigOf(saved.Type), std::get<State>(saved.Bonus));
}

}  // namespace

RunBonusPtr RestoreRunBonus(const SerializableOwnedRunBonus& saved) {
  switch (saved.Type) {
    case RunBonusType::AttributeBonus:
      return Restored<RunBonusAttributeController, SerializableRunBonusAttributeState>(saved);
    case RunBonusType::SchoolDamageBonus:
      return Restored<RunBonusSchoolDamageController, SerializableRunBonusSchoolDamageState>(saved);
    case RunBonusType::AddAffixSlot:
      return Restored<RunBonusAddAffixSlotController, SerializableRunBonusAddAffixSlotState>(saved);
    case RunBonusType::UpgradeAffixSlot:
      return Restored<RunBonusAffixSlotUpgradeController, SerializableRunBonusAffixSlotUpgradeState>(saved);
    case RunBonusType::UpgradeSkillSlot:
      return Restored<RunBonusSkillSlotUpgradeController, SerializableRunBonusSkillSlotUpgradeState>(saved);
    case RunBonusType::Heal:
      return Restored<RunBonusHealController, SerializableRunBonusState>(saved);
  }
  throw ArgumentOutOfRange("Type", saved.Type);
}

}  // namespace game
