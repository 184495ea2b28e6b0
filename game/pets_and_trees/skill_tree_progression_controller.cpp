/*
 * Holds the authored tree of upgrades, checks it, and keeps what the player bought of it. Progress
 * is stored as a list of bought ids; whether an upgrade is locked, open or affordable is worked
 * out when asked, by one walk over the tree with the player's level and inventory. A purchase adds
 * the id, hands the effect to the global upgrades and then takes the price. Loading hands the
 * effects out again, so the global upgrades have to exist before the controller is built.
 */
#include "game/pets_and_trees/skill_tree_progression_controller.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/save/guild_records.h"

namespace game {

using namespace engine;
using enum SkillTreeUpgradePosition;

REGISTER_TYPE(SkillTreeProgressionConfig);

namespace {
constexpr SkillTreeUpgradePosition Positions[] = {Top, Middle, Bottom};
ResourcesCostConfig PriceOf(const SkillTreeProgressionUpgrade& upgrade) {
  return {upgrade.Currency, upgrade.Cost};
}
}  // namespace

// The tree.

const SkillTreeProgressionUpgrade& SkillTreeProgressionStep::GetUpgrade(
    SkillTreeUpgradePosition position) const {
  switch (position) {
    case Top:
      return TopUpgrade;
    case Middle:
      return MiddleUpgrade;
    case Bottom:
      return BottomUpgrade;
  }
  throw ArgumentOutOfRange("position", position);
}

bool SkillTreeProgressionStep::ContainsUpgrade(const std::string& id) const {
  // A missing upgrade has an empty id, so without this check an empty id would be found on any
  // step with a gap.
  return !id.empty() &&
         std::ranges::any_of(Positions, [&](auto position) { return GetUpgrade(position).Id == id; });
}

SkillTreeUpgradePosition SkillTreeProgressionStep::GetUpgradePosition(const std::string& id) const {
  for (auto position : Positions)
    if (GetUpgrade(position).Id == id) return position;
  throw ArgumentInvalid("Upgrade with id " + id + " not found in step.");
}

std::vector<const SkillTreeProgressionUpgrade*> SkillTreeProgressionStep::GetAllUpgrades() const {
  std::vector<const SkillTreeProgressionUpgrade*> upgrades;
  for (auto position : Positions)
    if (HasUpgrade(position)) upgrades.push_back(&GetUpgrade(position));
  return upgrades;
}

// The pointers lead into this config's tiers and last only while those stay unchanged. A step's
// index here is what GetAllStepsId returns.
std::vector<const SkillTreeProgressionStep*> SkillTreeProgressionConfig::AllSteps() const {
  std::vector<const SkillTreeProgressionStep*> steps;
  for (const auto& tier : _skillTreeTiers)
    for (const auto& step : tier.UpgradeRewards) steps.push_back(&step);
  return steps;
}

// The cost runs on from tier to tier, while the increase grows by the multiplier at each new one.
// With a multiplier of 10 and two tiers of two steps, the first with 5 extra and the second with
// none, the steps cost 15, 25, 45 and 65.
std::vector<int> SkillTreeProgressionConfig::StepCosts() const {
  std::vector<int> costs;
  int cost = 0, increase = 0;
  for (const auto& tier : _skillTreeTiers) {
    cost += tier.ExtraBaseCost;
    increase += _tierCostMultiplier;
    for (size_t step = 0; step < tier.UpgradeRewards.size(); ++step) costs.push_back(cost += increase);
  }
  return costs;
}

void SkillTreeProgressionConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  std::set<std::string> ids;
  auto costs = StepCosts();
  // Costs and steps come from the same walk over the tiers, so one iterator keeps pace, even past
  // a step without upgrades.
  for (auto cost = costs.begin(); const auto* step : AllSteps()) {
    if (step->GetAllUpgrades().empty()) tell("nobody gets past a step without upgrades");
    for (const auto* upgrade : step->GetAllUpgrades()) {
      // Purchases are kept by id: with a shared one, buying either upgrade would mark both as
      // bought.
      if (!ids.insert(upgrade->Id).second) tell("two upgrades have the id " + upgrade->Id);
      if (!upgrade->Currency || !upgrade->Upgrade)
        tell(upgrade->Id + " needs a currency and something to give");
      // The authored cost is what the player pays; the formula only checks it, and asks the same
      // of all upgrades on a step.
      if (upgrade->Cost != *cost) tell(upgrade->Id + " should cost " + std::to_string(*cost));
    }
    ++cost;
  }
}

// What of it was bought.

SkillTreeProgressionController::SkillTreeProgressionController(
    const SerializableSkillTreeProgressionState* saved, Ref<SkillTreeProgressionConfig> config)
    : Config(std::move(config)) {
  if (saved) PurchasedUpgrades = saved->PurchasedUpgrades;
  // Walks the tree, not the saved list, so a saved id that the tree doesn't have gives nothing but
  // stays in the list. Grant would add the ids a second time.
  for (const auto* step : Config->AllSteps())
    for (const auto* upgrade : step->GetAllUpgrades())
      if (IsPurchased(*upgrade))
        Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades({upgrade->Upgrade});
}

SerializableSkillTreeProgressionState SkillTreeProgressionController::ToSerializable() const {
  return {PurchasedUpgrades};
}

bool SkillTreeProgressionController::IsPurchased(const Upgrade& upgrade) const {
  return Contains(PurchasedUpgrades, upgrade.Id);
}

// Goes by the id, so a copy of an upgrade is found as well. StepCount is 1 for the first step, one
// more than its index over all flights.
SkillTreeProgressionController::Place SkillTreeProgressionController::Find(const Upgrade& upgrade) const {
  const auto& tiers = Config->SkillTreeTiers();
  for (int tier = 0; tier < std::ssize(tiers); ++tier)
    for (int step = 0; step < std::ssize(tiers[tier].UpgradeRewards); ++step)
      if (const auto& own = tiers[tier].UpgradeRewards[step]; own.ContainsUpgrade(upgrade.Id))
        return {tier, step, GetAllStepsId(tier, step) + 1, own.GetUpgradePosition(upgrade.Id)};
  throw ArgumentInvalid("Upgrade with id " + upgrade.Id + " not found in the tree.");
}

SkillTreeUpgradeState SkillTreeProgressionController::GetUpgradeState(const Upgrade& upgrade) const {
  auto place = Find(upgrade);
  return GetUpgradeState(upgrade, place.Tier, place.Step, place.Position);
}

// The upgrade itself isn't looked at; the place decides. A place outside the tree, or one without
// an upgrade, is Locked.
SkillTreeUpgradeState SkillTreeProgressionController::GetUpgradeState(const Upgrade&, int tier, int step,
                                                                      Position position) const {
  auto state = State::Locked;
  FirstPlace([&](const Place& place, State itsState) {
    bool isIt = place.Tier == tier && place.Step == step && place.Position == position;
    if (isIt) state = itsState;
    return isIt;
  });
  return state;
}

// Each position is a line that is bought in order, and a step opens with anything on the one before.
SkillTreeProgressionController::Place SkillTreeProgressionController::FirstPlace(const IsIt& isIt) const {
  const auto& tiers = Config->SkillTreeTiers();
  auto stateOf = [this](const Upgrade& upgrade, bool isNext) {
    if (IsPurchased(upgrade)) return State::Purchased;
    if (!isNext) return State::Locked;
    bool isAffordable = Managers::Progression->Inventory->HasEnoughCurrency(PriceOf(upgrade));
    return isAffordable ? State::Purchasable : State::Available;
  };
  // A rank of 0 opens the first tier only. It bars just what is still to buy: what was bought
  // stays Purchased.
  int rank = Managers::Progression->AdventurerLevel();
  Place place;
  bool isStepOpen = true;
  std::map<Position, bool> isLineCut;
  for (place.Tier = 0; place.Tier < std::ssize(tiers); ++place.Tier) {
    const auto& steps = tiers[place.Tier].UpgradeRewards;
    for (place.Step = 0; place.Step < std::ssize(steps); ++place.Step) {
      ++place.StepCount;
      bool hasPurchase = false;
      for (auto position : Positions) {
        place.Position = position;
        auto state = State::Locked;
        if (steps[place.Step].HasUpgrade(position)) {
          // Say the first step has Top and Middle, and only Top is bought. The second step is open
          // and its Top comes next, but its Middle stays locked behind the first one. A Bottom
          // there would be open, since a step without one cuts nothing.
          bool isNext = place.Tier <= rank && isStepOpen && !isLineCut[position];
          state = stateOf(steps[place.Step].GetUpgrade(position), isNext);
          hasPurchase |= state == State::Purchased;
          // Set after the state is known, so the first upgrade not yet bought on a line can still
          // be open and those after it are not.
          isLineCut[position] |= state != State::Purchased;
        }
        // Empty positions are passed on as well, as Locked.
        if (isIt(place, state)) return place;
      }
      // Counts across the border of two tiers, too.
      isStepOpen = hasPurchase;
    }
  }
  // Nothing matched: the place is false, yet StepCount tells how many steps the tree has.
  return {.StepCount = place.StepCount};
}

SkillTreeProgressionController::Place SkillTreeProgressionController::FirstUpgradeInState(
    std::initializer_list<State> states) const {
  return FirstPlace([&](const Place&, State state) { return Contains(states, state); });
}

void SkillTreeProgressionController::PurchaseUpgrade(const Upgrade& upgrade) {
  auto& inventory = *Managers::Progression->Inventory;
  if (IsPurchased(upgrade))
    return Log::Error("Upgrade with id " + upgrade.Id + " has already been purchased.");
  if (!inventory.HasEnoughCurrency(PriceOf(upgrade))) return;
  Grant(upgrade);  // first: whoever hears of the price asks what is left to buy
  inventory.UpdateItemAmount(PriceOf(upgrade), true, "skillTree");
}

// Takes no price and doesn't look for duplicates. Both callers check IsPurchased first, or the
// effect would be given twice.
void SkillTreeProgressionController::Grant(const Upgrade& upgrade) {
  PurchasedUpgrades.push_back(upgrade.Id);
  Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades({upgrade.Upgrade});
}

// The way through it.

int SkillTreeProgressionController::GetAllStepsId(int tier, int step) const {
  // With tiers of 3 and 4 steps, step 2 of tier 1 gets 3 + 2 = 5.
  for (int before = 0; before < tier; ++before)
    step += static_cast<int>(Config->SkillTreeTiers()[before].UpgradeRewards.size());
  return step;
}

const SkillTreeProgressionStep* SkillTreeProgressionController::GetPreviousStep(
    const Upgrade& upgrade) const {
  // StepCount starts at 1, so this is the step's own index, and 0 means that nothing comes before
  // it. GetNextStep uses StepCount as it is, which is already the index after.
  int id = Find(upgrade).StepCount - 1;
  return id > 0 ? Config->AllSteps()[id - 1] : nullptr;
}
const SkillTreeProgressionStep* SkillTreeProgressionController::GetNextStep(const Upgrade& upgrade) const {
  auto steps = Config->AllSteps();
  int next = Find(upgrade).StepCount;
  return next < std::ssize(steps) ? steps[next] : nullptr;
}

std::vector<const SkillTreeProgressionUpgrade*>
SkillTreeProgressionController::GetPreviousRewardsAtSamePosition(int allStepsId, Position position) const {
  std::vector<const Upgrade*> upgrades;
  auto steps = Config->AllSteps();
  // Leaves out the step itself. The id may be at most the number of steps.
  for (int id = 0; id < allStepsId; ++id)
    if (steps[id]->HasUpgrade(position)) upgrades.push_back(&steps[id]->GetUpgrade(position));
  return upgrades;
}
std::vector<const SkillTreeProgressionUpgrade*>
SkillTreeProgressionController::GetFollowingRewardsAtSamePosition(int allStepsId, Position position) const {
  std::vector<const Upgrade*> upgrades;
  auto steps = Config->AllSteps();
  for (int id = allStepsId + 1; id < std::ssize(steps); ++id)
    if (steps[id]->HasUpgrade(position)) upgrades.push_back(&steps[id]->GetUpgrade(position));
  return upgrades;
}

int SkillTreeProgressionController::GetCurrentPowerLevel() const {
  int power = 0;
  for (const auto* step : Config->AllSteps())
    for (const auto* upgrade : step->GetAllUpgrades()) {
      if (!IsPurchased(*upgrade)) continue;
      const auto* given = upgrade->Upgrade.get();
      // Made whole before it is doubled, so fractions are dropped per upgrade and not from the
      // sum. Kinds other than these two add nothing.
      if (auto* percent = dynamic_cast<const GlobalPercentAttributeCharactersUpgradeConfig*>(given))
        power += 2 * Truncated(percent->IncreaseAmount());
      else if (auto* flat = dynamic_cast<const GlobalFlatAttributeCharactersUpgradeConfig*>(given))
        power += Truncated(flat->IncreaseAmount());
    }
  return power;
}

void SkillTreeProgressionController::DevCheatPurchaseAllUpgradesUntilAscensionLevel(int tiers,
                                                                                    bool useResources) {
  auto& inventory = *Managers::Progression->Inventory;
  const auto& all = Config->SkillTreeTiers();
  // A count, not an index: 2 covers tiers 0 and 1, and a number beyond the tree covers all of it.
  for (int tier = 0; tier < std::min<int>(tiers, static_cast<int>(all.size())); ++tier)
    for (const auto& step : all[tier].UpgradeRewards)
      for (const auto* upgrade : step.GetAllUpgrades()) {
        if (IsPurchased(*upgrade)) continue;
        if (useResources) {
          // One that is too dear is passed over and the walk goes on, so cheaper ones behind it
          // can still be bought, whether or not their line and step are open.
          if (!inventory.HasEnoughCurrency(PriceOf(*upgrade))) continue;
          inventory.UpdateItemAmount(PriceOf(*upgrade), false);
        }
        Grant(*upgrade);
      }
}

}  // namespace game
