#pragma once

#include "game/combat/effects/applier_context.h"

namespace game {

class BattlePetConfig;
class PetsConfig;
struct SerializableBattlePetState;

// A battle pet. It also exists while the player doesn't have it.
class BattlePetController : public engine::Object, public ICombatEffectsApplier {
 public:
  BattlePetController(Ref<BattlePetConfig> config, Ref<PetsConfig> rules,
                      const SerializableBattlePetState* saved = nullptr);
  SerializableBattlePetState ToSerializable() const;

  const Ref<BattlePetConfig>& Config() const { return _config; }
  bool IsUnlocked() const;

  // It shows one star more than it has gained.
  int CurrentStarLevel() const { return _currentStarLevel; }
  int MaxStarLevel() const;
  bool CanStarUp() const;
  void StarUp();                       // in fights it is felt once the player's attributes are built anew
  int GetCurrentShardSurplus() const;  // negative while it needs more
  void DevCheatMaxLevel() { _currentStarLevel = MaxStarLevel(); }

  void ApplyPetSpecificBonus();  // to the player
  void RemovePetSpecificBonus();

  // What it does, with the values of all its stars.
  std::string GetDescription(Ref<FighterEntity> fighter) const override;
  std::string GetShorterDescription() const;  // only with the present one

  const std::string& Id() const override;
  void SetId(std::string id) override;
  std::vector<School> Schools() const override { return {}; }
  Ref<engine::Sprite> Icon() const override;
  std::string AnalyticsName() const override;
  std::string Description() const override;
  RarityBaseEnum Rarity() const override;
  std::string Name() const override;

 private:
  Ref<BattlePetConfig> _config;
  Ref<PetsConfig> _rules;
  int _currentStarLevel = 0;

  std::string ValueAt(int starLevel) const;
  std::string Describe(const std::string& values) const;
};

}  // namespace game
