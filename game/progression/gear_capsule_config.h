#pragma once

#include <string>
#include <vector>

#include "engine/text/localized_text.h"
#include "game/core/tables/identified_config.h"
#include "game/core/time/period.h"
#include "game/progression/rewards.h"

namespace game {

class GearRarityLootPool;
class GearSetConfig;
class InventoryItemTrackerConfig;
class UnlockableMechanicConfig;

// A bundle of gear. The player owns what it is opened with, never the bundle itself.
class GearCapsuleConfig : public IdentifiedConfig, public INamedItem {
 public:
  AUTHORED(IdentifiedConfig, _name, _analyticsName, _icon, _rarity, _primaryOpeningCost, _fallbackOpeningCost,
           _unlockAdOpeningUmc, _adOpeningPeriod, _adOpeningTracker, _capsuleGearRarityLootPool,
           _overrideObtainableGearSets, _obtainableGearSets, _animatedCapsuleUiReference)

  std::string Name() const override { return _name.Text(); }
  const std::string& AnalyticsName() const { return _analyticsName.empty() ? Id() : _analyticsName; }
  const Ref<engine::Sprite>& Icon() const { return _icon; }
  RarityBaseEnum Rarity() const { return _rarity; }

  const ResourcesCostConfig& PrimaryOpeningCost() const { return _primaryOpeningCost; }
  // May lack a resource.
  const ResourcesCostConfig& FallbackOpeningCost() const { return _fallbackOpeningCost; }
  PeriodType AdOpeningPeriod() const { return _adOpeningPeriod; }
  const Ref<InventoryItemTrackerConfig>& AdOpeningTracker() const { return _adOpeningTracker; }
  bool CanBeOpenedWithAd() const;  // once in each period

  const Ref<GearRarityLootPool>& CapsuleGearRarityLootPool() const { return _capsuleGearRarityLootPool; }
  bool OverrideObtainableGearSets() const { return _overrideObtainableGearSets; }  // holds only its own sets
  const std::vector<Ref<GearSetConfig>>& ObtainableGearSets() const { return _obtainableGearSets; }

  // What moves on the screen while it is opened.
  Ref<engine::SceneObject> AnimatedCapsuleUi() const { return _animatedCapsuleUiReference.Load(); }
  void ReleaseCapsuleAssetReference() { _animatedCapsuleUiReference.Release(); }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  engine::LocalizedText _name;
  std::string _analyticsName;  // its id, if it has none
  Ref<engine::Sprite> _icon;
  RarityBaseEnum _rarity{};
  ResourcesCostConfig _primaryOpeningCost, _fallbackOpeningCost;
  Ref<UnlockableMechanicConfig> _unlockAdOpeningUmc;  // none: never for an ad
  PeriodType _adOpeningPeriod = PeriodType::Daily;
  Ref<InventoryItemTrackerConfig> _adOpeningTracker;  // tells when that was last done
  Ref<GearRarityLootPool> _capsuleGearRarityLootPool;
  bool _overrideObtainableGearSets = false;
  std::vector<Ref<GearSetConfig>> _obtainableGearSets;
  engine::AssetRef<engine::SceneObject> _animatedCapsuleUiReference;
};

}  // namespace game
