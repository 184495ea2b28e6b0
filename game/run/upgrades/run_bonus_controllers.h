#pragma once

#include <memory>
#include <string>

#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"
#include "game/core/texts/describable.h"
#include "game/save/run_records.h"

// What the player gets for the rest of a run: more of an attribute or of a school, health, or a better place
// in the sequence.

namespace game {

class PlayerEntity;
class RunBonusConfig;
enum class AttributeTypeBaseEnum;

class IRunBonusController : public IDescribableItem {
 public:
  virtual SerializableOwnedRunBonus ToSerializable() const = 0;
  virtual void ApplyTo(PlayerEntity& player) const = 0;  // once its place in the sequence is chosen
};
using RunBonusPtr = std::shared_ptr<IRunBonusController>;

class ARunBonusController : public IRunBonusController {
 public:
  // The config is the one that RunBonusesConfig has for its kind.
  ARunBonusController(const RunBonusConfig& config, RarityBaseEnum rarity)
      : _config(&config), _rarity(rarity) {}
  ARunBonusController(const RunBonusConfig& config, const SerializableRunBonusState& saved)
      : ARunBonusController(config, saved.Rarity) {}

  const RunBonusConfig& Config() const { return *_config; }
  RunBonusType BonusType() const;

  std::string Name() const override;
  std::string Description() const override;
  Ref<engine::Sprite> Icon() const override;
  std::string AnalyticsName() const override;
  RarityBaseEnum Rarity() const override { return _rarity; }

 protected:
  virtual std::string InsertTokens(std::string text) const { return text; }

  // With the fields that every record has.
  template <class State>
  SerializableOwnedRunBonus Saved(State state) const {
    state.Rarity = _rarity;
    return {BonusType(), state};
  }

 private:
  const RunBonusConfig* _config;
  RarityBaseEnum _rarity;
};

class RunBonusAttributeController : public ARunBonusController {
 public:
  static constexpr auto Type = RunBonusType::AttributeBonus;
  RunBonusAttributeController(const RunBonusConfig& config, RarityBaseEnum rarity,
                              AttributeTypeBaseEnum attribute)
      : ARunBonusController(config, rarity), Attribute(attribute) {}
  RunBonusAttributeController(const RunBonusConfig& config, const SerializableRunBonusAttributeState& saved);

  const AttributeTypeBaseEnum Attribute;

  Ref<engine::Sprite> Icon() const override;
  std::string AnalyticsName() const override;
  SerializableOwnedRunBonus ToSerializable() const override;
  void ApplyTo(PlayerEntity& player) const override;

 protected:
  std::string InsertTokens(std::string text) const override;
};

class RunBonusSchoolDamageController : public ARunBonusController {
 public:
  static constexpr auto Type = RunBonusType::SchoolDamageBonus;
  RunBonusSchoolDamageController(const RunBonusConfig& config, RarityBaseEnum rarity, game::School school)
      : ARunBonusController(config, rarity), School(school) {}
  RunBonusSchoolDamageController(const RunBonusConfig& config,
                                 const SerializableRunBonusSchoolDamageState& saved)
      : ARunBonusController(config, saved), School(saved.School) {}

  const game::School School;

  Ref<engine::Sprite> Icon() const override;
  std::string AnalyticsName() const override;
  SerializableOwnedRunBonus ToSerializable() const override;
  void ApplyTo(PlayerEntity& player) const override;

 protected:
  std::string InsertTokens(std::string text) const override;
};

class RunBonusHealController : public ARunBonusController {
 public:
  static constexpr auto Type = RunBonusType::Heal;
  using ARunBonusController::ARunBonusController;
  SerializableOwnedRunBonus ToSerializable() const override { return Saved(SerializableRunBonusState()); }
  void ApplyTo(PlayerEntity& player) const override;

 protected:
  std::string InsertTokens(std::string text) const override;
};

// The places in the sequence are 0 until the player has chosen them.

class RunBonusAddAffixSlotController : public ARunBonusController {
 public:
  static constexpr auto Type = RunBonusType::AddAffixSlot;
  using ARunBonusController::ARunBonusController;
  RunBonusAddAffixSlotController(const RunBonusConfig& config,
                                 const SerializableRunBonusAddAffixSlotState& saved)
      : ARunBonusController(config, saved), SkillIndex(saved.SkillIndex) {}

  int SkillIndex = 0;

  SerializableOwnedRunBonus ToSerializable() const override {
    return Saved(SerializableRunBonusAddAffixSlotState{{}, SkillIndex});
  }
  void ApplyTo(PlayerEntity& player) const override;
};

class RunBonusAffixSlotUpgradeController : public ARunBonusController {
 public:
  static constexpr auto Type = RunBonusType::UpgradeAffixSlot;
  using ARunBonusController::ARunBonusController;
  RunBonusAffixSlotUpgradeController(const RunBonusConfig& config,
                                     const SerializableRunBonusAffixSlotUpgradeState& saved)
      : ARunBonusController(config, saved), SkillIndex(saved.SkillIndex), AffixIndex(saved.AffixIndex) {}

  int SkillIndex = 0, AffixIndex = 0;

  SerializableOwnedRunBonus ToSerializable() const override {
    return Saved(SerializableRunBonusAffixSlotUpgradeState{{}, SkillIndex, AffixIndex});
  }
  void ApplyTo(PlayerEntity& player) const override;
};

class RunBonusSkillSlotUpgradeController : public ARunBonusController {
 public:
  static constexpr auto Type = RunBonusType::UpgradeSkillSlot;
  using ARunBonusController::ARunBonusController;
  RunBonusSkillSlotUpgradeController(const RunBonusConfig& config,
                                     const SerializableRunBonusSkillSlotUpgradeState& saved)
      : ARunBonusController(config, saved), SkillIndex(saved.SkillIndex) {}

  int SkillIndex = 0;

  SerializableOwnedRunBonus ToSerializable() const override {
    return Saved(SerializableRunBonusSkillSlotUpgradeState{{}, SkillIndex});
  }
  void ApplyTo(PlayerEntity& player) const override;
};

// As the game's content shows its kind; throws when it has no such kind.
const RunBonusConfig& ConfigOf(RunBonusType type);

// One to be offered.
template <class Controller, class... Details>
std::shared_ptr<Controller> NewRunBonus(RarityBaseEnum rarity, Details... details) {
  return std::make_shared<Controller>(ConfigOf(Controller::Type), rarity, details...);
}

// As it was granted; what it did to the player is saved with the player.
RunBonusPtr RestoreRunBonus(const SerializableOwnedRunBonus& saved);

}  // namespace game
