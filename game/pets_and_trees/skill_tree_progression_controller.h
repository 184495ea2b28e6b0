#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "engine/event.h"
#include "game/pets_and_trees/upgradable_elements.h"

namespace game {

struct SerializableSkillTreeProgressionState;

struct SkillTreeProgressionUpgrade {
  AUTHORED(engine::None, Id, Currency, Cost, Upgrade)
  std::string Id;  // no other in the tree has it
  Ref<InventoryItemResourceConfig> Currency;
  int Cost = 0;
  GlobalUpgradePtr Upgrade;
};

enum class SkillTreeUpgradePosition { Top = 0, Middle = 1, Bottom = 2 };
enum class SkillTreeUpgradeState {
  Locked = 0,
  Available = 1,    // but too dear
  Purchasable = 2,  // and affordable
  Purchased = 3
};

// Up to three upgrades. One without an id isn't there.
class SkillTreeProgressionStep {
 public:
  AUTHORED(engine::None, TopUpgrade, MiddleUpgrade, BottomUpgrade)
  SkillTreeProgressionUpgrade TopUpgrade, MiddleUpgrade, BottomUpgrade;

  const SkillTreeProgressionUpgrade& GetUpgrade(SkillTreeUpgradePosition position) const;
  bool HasUpgrade(SkillTreeUpgradePosition position) const { return !GetUpgrade(position).Id.empty(); }
  bool ContainsUpgrade(const std::string& id) const;
  SkillTreeUpgradePosition GetUpgradePosition(const std::string& id) const;
  std::vector<const SkillTreeProgressionUpgrade*> GetAllUpgrades() const;  // from above
};

struct SkillTreeTier {
  AUTHORED(engine::None, ExtraBaseCost, UpgradeRewards)
  int ExtraBaseCost = 0;
  std::vector<SkillTreeProgressionStep> UpgradeRewards;
};

// The stairs: flights that open with the player's rank, with up to three upgrades on each step.
class SkillTreeProgressionConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _tierCostMultiplier, _skillTreeTiers)
  const std::vector<SkillTreeTier>& SkillTreeTiers() const { return _skillTreeTiers; }
  std::vector<const SkillTreeProgressionStep*> AllSteps() const;

  // What each step should cost: every one is dearer than the last, more so from flight to flight.
  std::vector<int> StepCosts() const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  int _tierCostMultiplier = 0;
  std::vector<SkillTreeTier> _skillTreeTiers;
};

class SkillTreeProgressionController : public engine::Object {
 public:
  using Upgrade = SkillTreeProgressionUpgrade;
  using Position = SkillTreeUpgradePosition;
  using State = SkillTreeUpgradeState;

  SkillTreeProgressionController(const SerializableSkillTreeProgressionState* saved,
                                 Ref<SkillTreeProgressionConfig> config);
  SerializableSkillTreeProgressionState ToSerializable() const;

  const Ref<SkillTreeProgressionConfig> Config;
  std::vector<std::string> PurchasedUpgrades;  // in the order of purchase

  State GetUpgradeState(const Upgrade& upgrade) const;
  State GetUpgradeState(const Upgrade& upgrade, int tier, int step, Position position) const;
  // Asks only for the price: which upgrades are open is told by their state.
  void PurchaseUpgrade(const Upgrade& upgrade);

  struct Place {
    int Tier = -1, Step = -1;  // none
    int StepCount = 0;         // of the whole tree, up to this one
    SkillTreeUpgradePosition Position = SkillTreeUpgradePosition::Top;
    explicit operator bool() const { return Tier >= 0; }
  };
  Place FirstUpgradeInState(std::initializer_list<State> states) const;
  Place HasUpgradeToPurchase() const { return FirstUpgradeInState({State::Purchasable}); }
  Place HasUpgradeAvailable() const { return FirstUpgradeInState({State::Purchasable, State::Available}); }

  // Steps are counted over all flights.
  int GetAllStepsId(int tier, int step) const;
  const SkillTreeProgressionStep* GetPreviousStep(const Upgrade& upgrade) const;  // null before the first
  const SkillTreeProgressionStep* GetNextStep(const Upgrade& upgrade) const;      // and after the last
  std::vector<const Upgrade*> GetPreviousRewardsAtSamePosition(int allStepsId, Position position) const;
  std::vector<const Upgrade*> GetFollowingRewardsAtSamePosition(int allStepsId, Position position) const;

  int GetCurrentPowerLevel() const;
  void DevCheatPurchaseAllUpgradesUntilAscensionLevel(int tiers, bool useResources);

 private:
  using IsIt = std::function<bool(const Place& place, State state)>;
  Place FirstPlace(const IsIt& isIt) const;
  bool IsPurchased(const Upgrade& upgrade) const;
  Place Find(const Upgrade& upgrade) const;
  void Grant(const Upgrade& upgrade);
};

}  // namespace game
