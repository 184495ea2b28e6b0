#include "game/player/player_loot_handler.h"

#include <cmath>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/player/player_sequence_handler.h"
#include "game/player/sequence_modifiers.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_configs.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_upgrade_categories.h"
#include "game/run_screens/full_sequence_builder_ui_handler.h"
#include "game/run_screens/loot_element_screens.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerLootIndicator);
REGISTER_TYPE(PlayerLootHandler);

namespace {

constexpr float BreathBeforeSlots = 0.5;  // before the player is asked for a place in the sequence

void Do(const PlayerLootHandler::Action& action) {
  if (action) action();
}

RunSetupController& Setup() { return *Managers::Run->RunSetup; }
// In the hub there may have been none yet.
void CountSchoolsOfBuild() {
  if (const auto& setup = Managers::Run->RunSetup) setup->ComputeSchoolsAffinities();
}

// Shows a view of the scene and gives what handles it.
template <class Screen>
Screen& Open(LuiViewType type) {
  auto& screen = Managers::GlobalUi->GetSceneView(type).Owner().GetInChildren<Screen>();
  Managers::GlobalUi->ShowSceneView(type);
  return screen;
}

// Null, and told, for what the game doesn't know.
template <class... Tables>
Ref<AInventoryItemConfig> FindLoot(const std::string& id, const Tables&... tables) {
  Ref<AInventoryItemConfig> found;
  if (!id.empty()) ((found = tables->GetDataById(id)) || ...);
  if (!found) Log::Warning(fmt::format("There is no item '{}' to obtain", id));
  return found;
}

// Affinities in the order of the run's table, for schools that the player may use.
std::vector<std::pair<School, int>> AvailableAffinities() {
  auto available = Managers::Progression->SchoolsConfig()->AvailableSchools();
  std::vector<std::pair<School, int>> affinities;
  for (const auto& [school, affinity] : Setup().SchoolsAffinities)
    if (Contains(available, school)) affinities.emplace_back(school, affinity);
  return affinities;
}

// What the player finds leaves no choice. These are null when there is nothing left to find.

// Of the school that counts most in the build and has one to give.
Ref<PassiveConfig> DrawPassive(const PlayerSequenceHandler& sequence) {
  auto available = sequence.PassiveSchoolsToOffer();
  std::vector<Ref<PassiveConfig>> valid;
  for (const auto& passive : Managers::Player->PlayerPassiveConfig()->Passives())
    if (Contains(available, passive->School())) valid.push_back(passive);

  std::vector<std::pair<School, int>> inBuild;
  std::vector<School> others;
  for (const auto& [school, affinity] : Setup().SchoolsAffinities) {
    if (!Contains(valid, school, &PassiveConfig::School)) continue;
    if (affinity > 0)
      inBuild.emplace_back(school, affinity);
    else
      others.push_back(school);
  }
  std::ranges::stable_sort(inBuild, std::greater(), &std::pair<School, int>::second);
  Shuffle(others, &DeterministicRandom::Loots);
  if (inBuild.empty() && others.empty()) return {};
  auto school = inBuild.empty() ? others.front() : inBuild.front().first;

  std::erase_if(valid, [&](const auto& passive) { return passive->School() != school; });
  return RandomElement(valid, &DeterministicRandom::Loots);
}

// The one whose schools count most in the build.
Ref<BiElemConfig> FindBiElem() {
  auto possible = Managers::Player->PlayerBiElemConfigs()->GetPossibleBiElemConfigs();
  auto weight = [](const Ref<BiElemConfig>& biElem) {
    int sum = 0;
    for (auto school : biElem->Schools())
      if (const auto* affinity = Setup().SchoolsAffinities.Find(school)) sum += std::max(0, *affinity);
    return sum;
  };
  return possible.empty() ? Ref<BiElemConfig>() : *std::ranges::max_element(possible, {}, weight);
}

}  // namespace

void PlayerLootIndicator::Show(int amount, const Ref<Sprite>& icon, Action onDestroy) {
  LootAmount = amount;
  _text->Text = amount > 0 ? fmt::format("+{}", amount) : std::to_string(amount);
  _icon->Sprite = icon;
  _onDestroy = std::move(onDestroy);
}

void PlayerLootIndicator::InitializeForHp(int hpAmount, Action onDestroy, bool isMaxHp) {
  Show(hpAmount, Constants::UiAttributeIconColor(AttributeTypeBaseEnum::Hp), std::move(onDestroy));
  _maxText->SetActive(isMaxHp);
}

void PlayerLootIndicator::InitializeForCurrency(const Ref<AInventoryItemConfig>& itemConfig, int amount,
                                                Action onDestroy) {
  ItemConfig = itemConfig;
  Show(amount, itemConfig->Icon(), std::move(onDestroy));
  _maxText->SetActive(false);
}

void PlayerLootIndicator::DestroyIndicator() { Destroy(Owner()); }

void PlayerLootIndicator::OnDestroyed() {
  if (_onDestroy) std::exchange(_onDestroy, {})();
}

void PlayerLootHandler::OnStarted() { _player = Owner().FindInParents<PlayerEntity>(); }

PlayerLootIndicator& PlayerLootHandler::NewIndicator() {
  return World::Current()
      .Instantiate(*_lootIndicatorPrefab, _lootIndicatorParent.Get())
      .Get<PlayerLootIndicator>();
}

void PlayerLootHandler::ObtainHeal(int healPercentage, Action onLootProcessed) {
  auto& attributes = _player->Fighter()->Attributes;
  int heal = Truncated(std::floor(attributes[AttributeType::Hp] * static_cast<double>(healPercentage) / 100));
  attributes.UpdateCurrentAmount(AttributeType::Hp, static_cast<float>(heal));
  NewIndicator().InitializeForHp(heal, {}, false);
  Do(onLootProcessed);
}

void PlayerLootHandler::ObtainMaxHp(int hpAmount, Action onLootProcessed) {
  auto& attributes = _player->Fighter()->Attributes;
  float before = attributes[AttributeType::Hp];
  attributes.AddToAdditiveModifiers(AttributeType::Hp, static_cast<float>(hpAmount),
                                    ModifierLifetime::Permanent);
  NewIndicator().InitializeForHp(Truncated(attributes[AttributeType::Hp] - before), {}, true);
  Do(onLootProcessed);
}

std::shared_ptr<IInventoryItemController> PlayerLootHandler::AddItemLootToInRunInventory(
    const Ref<AInventoryItemConfig>& itemConfig, int amount, bool sendAnalyticsEvent,
    const std::string& analyticsItemOrigin) {
  auto& player = *Managers::Player;
  if (auto* gear = dynamic_cast<InventoryItemGearConfig*>(itemConfig.Get())) {
    for (const auto& rarity : Managers::DataTables->GearRarities.Load()->Data())
      if (rarity->Rarity == RarityBaseEnum::Common) return player.InRunGear->LootGear(rarity, gear);
    throw OperationInvalid("there is no common gear rarity");
  }
  player.InRunInventory->UpdateItemAmount(itemConfig->Id(), amount, sendAnalyticsEvent, analyticsItemOrigin);
  const auto* stack = player.InRunInventory->StackableItems.Find(itemConfig->Id());
  return stack ? *stack : nullptr;
}

std::vector<std::shared_ptr<IInventoryItemController>> PlayerLootHandler::AddItemLootsToInRunInventory(
    const std::vector<ItemAndAmount>& items, bool sendAnalyticsEvent,
    const std::string& analyticsItemOrigin) {
  std::vector<std::shared_ptr<IInventoryItemController>> added;
  for (const auto& [item, amount] : items)
    added.push_back(AddItemLootToInRunInventory(item, amount, sendAnalyticsEvent, analyticsItemOrigin));
  return added;
}

void PlayerLootHandler::ObtainInventoryItemWithLootIndicator(const std::string& itemId, int amount,
                                                             Action onLootProcessed, bool sendAnalyticsEvent,
                                                             const std::string& analyticsItemOrigin) {
  auto config =
      FindLoot(itemId, Managers::DataTables->InventoryItems.Load(), Managers::DataTables->Gears.Load());
  if (!config) return Do(onLootProcessed);
  AddItemLootToInRunInventory(config, amount, sendAnalyticsEvent, analyticsItemOrigin);

  // Coins that come one after another count up in one place.
  auto shown = std::ranges::find_if(_spawnedLootIndicators, [&](const auto& indicator) {
    return indicator && indicator->ItemConfig && indicator->ItemConfig->Id() == itemId;
  });
  if (shown != _spawnedLootIndicators.end()) {
    auto former = *shown;
    _spawnedLootIndicators.erase(shown);
    amount += former->LootAmount;
    former->DestroyIndicator();
  }
  auto& indicator = NewIndicator();
  indicator.InitializeForCurrency(config, amount, [handler = Ref(this), shown = &indicator] {
    if (handler) handler->RemoveLootIndicatorIfPossible(shown);
  });
  _spawnedLootIndicators.push_back(&indicator);
  Do(onLootProcessed);
}

void PlayerLootHandler::RemoveLootIndicatorIfPossible(const PlayerLootIndicator* indicator) {
  std::erase_if(_spawnedLootIndicators,
                [&](const auto& shown) { return !shown || shown.Get() == indicator; });
}

void PlayerLootHandler::ObtainInventoryItemsWithPopup(const std::vector<std::pair<std::string, int>>& items,
                                                      Action onLootProcessed, bool showRarityPopup,
                                                      bool sendAnalyticsEvent,
                                                      const std::string& analyticsItemOrigin,
                                                      const std::string& customTitle) {
  GlobalUiManager::ObtainedItems shown;
  std::vector<std::pair<std::string, int>> known;
  for (const auto& [id, amount] : items)
    if (auto item = FindLoot(id, Managers::DataTables->InventoryItems.Load())) {
      shown.emplace_back(item, amount);
      known.emplace_back(id, amount);
    }
  if (known.empty()) return Do(onLootProcessed);
  auto take = [=] {
    for (const auto& [id, amount] : known)
      Managers::Player->InRunInventory->UpdateItemAmount(id, amount, sendAnalyticsEvent, analyticsItemOrigin);
    Do(onLootProcessed);
  };
  Managers::GlobalUi->OpenObtainedItemsPopup(shown, take, showRarityPopup, customTitle);
}

void PlayerLootHandler::ObtainPassive(Action onLootProcessed) {
  if (!_player->Sequence->HasFreePassiveSlot()) return Do(onLootProcessed);
  auto offered = DrawPassive(*_player->Sequence);
  if (!offered) return Do(onLootProcessed);
  Open<PassiveLootUiHandler>(LuiViewType::PassiveLoot)
      .Initialize(offered, [handler = Ref(this), onLootProcessed](const Ref<PassiveConfig>& passive) {
        handler->EquipPassive(passive, onLootProcessed);
      });
}

void PlayerLootHandler::EquipPassive(const Ref<PassiveConfig>& passive, Action onLootProcessed) {
  _player->Sequence->ApplyPassiveInFirstFreeSlot(passive);
  Managers::GameMetrics->HandleEvent(GameMetricType::EquippedPassive,
                                     EquippedPassivesGameMetricSpecifications());
  Do(onLootProcessed);
}

void PlayerLootHandler::ObtainBiElem(Action onLootProcessed) {
  auto offered = FindBiElem();
  if (!offered) return Do(onLootProcessed);
  auto context = std::make_shared<SkillContext>(
      _player->Fighter(), Ref<SkillCore>(offered->BiElemPrefab().Load()->Owner().Find<SkillCore>()), 0,
      SkillType::BiElem);
  Open<BiElemLootUiHandler>(LuiViewType::BiElemLoot)
      .Initialize(context, [handler = Ref(this), onLootProcessed](const SkillContextPtr& biElem) {
        handler->EquipBiElem(biElem, onLootProcessed);
      });
}

void PlayerLootHandler::EquipBiElem(const SkillContextPtr& biElem, Action onLootProcessed) {
  biElem->InstantiateApplier();
  _player->Sequence->EquipBiElem(biElem);
  Managers::GameMetrics->HandleEvent(GameMetricType::EquippedBiElem,
                                     EquippedBiElemGameMetricSpecifications());
  Do(onLootProcessed);
}

void PlayerLootHandler::ObtainCombatEffectsApplier(Action onLootProcessed, const ContextPtr& applierContext) {
  Open<LootSequenceElementSelectionUiHandler>(LuiViewType::SkillOrAffixLoot)
      .InitializeSelection(
          applierContext,
          [handler = Ref(this), applierContext, onLootProcessed](int skillIndex, int affixIndex) {
            handler->EquipCombatEffectsApplier(skillIndex, affixIndex, applierContext, onLootProcessed);
          },
          [handler = Ref(this), applierContext, onLootProcessed] {
            handler->DiscardCombatEffectsApplier(applierContext, onLootProcessed);
          });
}

void PlayerLootHandler::EquipCombatEffectsApplier(int skillIndex, int affixIndex,
                                                  const ContextPtr& applierContext, Action onLootProcessed) {
  _player->Fighter()->InterruptCurrentAction(true, false);
  if (auto skill = std::dynamic_pointer_cast<SkillContext>(applierContext)) {
    Managers::GameMetrics->HandleEvent(GameMetricType::EquippedSkill,
                                       EquippedSkillGameMetricSpecifications(*skill));
    skill->InstantiateApplier();
    _player->Sequence->EquipSkill(skillIndex, skill);
  } else if (auto affix = std::dynamic_pointer_cast<AffixContext>(applierContext)) {
    Managers::GameMetrics->HandleEvent(GameMetricType::EquippedAffix,
                                       EquippedAffixGameMetricSpecifications(*affix));
    affix->InstantiateApplier();
    _player->Sequence->EquipAffix(skillIndex, affixIndex, affix);
  }
  CountSchoolsOfBuild();
  Do(onLootProcessed);
}

void PlayerLootHandler::DiscardCombatEffectsApplier(const ContextPtr& applierContext,
                                                    Action onLootProcessed) {
  _player->Sequence->RememberDiscarded(applierContext->Applier()->Id());
  Do(onLootProcessed);
}

void PlayerLootHandler::ObtainFullSequenceBuilder(FullSequenceBuilderLoot type, Action onLootProcessed) {
  auto pools = Managers::Floor->FloorGenerator->GetFullSequenceBuilderSequencePools(type);
  auto onValidate = [handler = Ref(this), onLootProcessed] {
    handler->ConfirmSequenceBuilt(onLootProcessed);
  };
  Open<FullSequenceBuilderUiHandler>(LuiViewType::FullSequenceBuilder)
      .InitializeWithPools(pools.Skills, pools.Affixes, pools.Passives, pools.BiElems, onValidate, 0,
                           pools.FreePassiveSlots);
}

void PlayerLootHandler::ConfirmSequenceBuilt(const Action& onLootProcessed) {
  Do(onLootProcessed);
  CountSchoolsOfBuild();
}

std::vector<RunBonusPtr> PlayerLootHandler::GetRunBonusLootChoices(RunBonusType runBonusType, int bonusAmount,
                                                                   RarityBaseEnum rarity) {
  auto isFull = [&](const auto& choices) { return std::ssize(choices) >= bonusAmount; };
  std::vector<RunBonusPtr> choices;
  switch (runBonusType) {
    case RunBonusType::AttributeBonus: {
      using enum AttributeTypeBaseEnum;
      for (auto attribute :
           Shuffled(std::vector{Hp, Defense, PhysicalDamage, MagicDamage, CritChance, AttackSpeed},
                    &DeterministicRandom::Events)) {
        bool isHeld = Contains(OnlyOfKind<RunBonusAttributeController>(_player->CurrentRunBonuses), attribute,
                               &RunBonusAttributeController::Attribute);
        if (!isHeld && !isFull(choices))
          choices.push_back(NewRunBonus<RunBonusAttributeController>(rarity, attribute));
      }
      break;
    }
    case RunBonusType::SchoolDamageBonus: {
      auto affinities = Shuffled(AvailableAffinities(), &DeterministicRandom::Loots);
      std::ranges::stable_sort(affinities, std::greater(), &std::pair<School, int>::second);
      for (const auto& [school, affinity] : affinities)
        if (!isFull(choices)) choices.push_back(NewRunBonus<RunBonusSchoolDamageController>(rarity, school));
      break;
    }
    case RunBonusType::AddAffixSlot:
      choices.push_back(NewRunBonus<RunBonusAddAffixSlotController>(rarity));
      break;
    case RunBonusType::UpgradeAffixSlot:
      choices.push_back(NewRunBonus<RunBonusAffixSlotUpgradeController>(rarity));
      break;
    case RunBonusType::UpgradeSkillSlot:
      choices.push_back(NewRunBonus<RunBonusSkillSlotUpgradeController>(rarity));
      break;
    default:
      throw ArgumentOutOfRange("runBonusType", runBonusType);
  }
  return choices;
}

void PlayerLootHandler::GrantRunBonus(const RunBonusPtr& runBonus, Action onRunBonusGranted) {
  StartRoutine(Grant(runBonus, std::move(onRunBonusGranted)));
}

namespace {
// Nothing may be used until the screen opens: whoever gave the bonus would give another, and a door would
// lead away. The screen stops time: a story or a twin skill that came meanwhile would never end.
Routine WaitForPlayer() {
  co_await Managers::PlayerInputs->RestUiInputs(BreathBeforeSlots);
  while (IsCutsceneRunning()) {
    co_await Until([] { return !IsCutsceneRunning(); });
    co_await Managers::PlayerInputs->RestUiInputs(BreathBeforeSlots);
  }
}
}  // namespace

// What belongs to a place in the sequence has none until the player has chosen it, and never if he declines.
Routine PlayerLootHandler::Grant(RunBonusPtr runBonus, Action onRunBonusGranted) {
  constexpr int None = -1;
  _player->CurrentRunBonuses.push_back(runBonus);
  auto apply = [player = _player, runBonus, onRunBonusGranted] {
    runBonus->ApplyTo(*player);
    Do(onRunBonusGranted);
  };
  auto decline = [onRunBonusGranted] { Do(onRunBonusGranted); };

  if (auto newSlot = std::dynamic_pointer_cast<RunBonusAddAffixSlotController>(runBonus)) {
    newSlot->SkillIndex = None;
    co_await WaitForPlayer();
    _addAffixSlotHandler->Initialize(
        [newSlot, apply](int skillIndex) {
          newSlot->SkillIndex = skillIndex;
          apply();
        },
        decline);
  } else if (auto affixSlot = std::dynamic_pointer_cast<RunBonusAffixSlotUpgradeController>(runBonus)) {
    affixSlot->SkillIndex = affixSlot->AffixIndex = None;
    co_await WaitForPlayer();
    _upgradeAffixSlotHandler->Initialize(
        [affixSlot, apply](int skillIndex, int affixIndex) {
          affixSlot->SkillIndex = skillIndex;
          affixSlot->AffixIndex = affixIndex;
          apply();
        },
        decline);
  } else if (auto skillSlot = std::dynamic_pointer_cast<RunBonusSkillSlotUpgradeController>(runBonus)) {
    skillSlot->SkillIndex = None;
    co_await WaitForPlayer();
    _upgradeSkillSlotHandler->Initialize(
        [skillSlot, apply](int skillIndex) {
          skillSlot->SkillIndex = skillIndex;
          apply();
        },
        decline);
  } else {
    apply();
  }
}

// For developers.

void PlayerLootHandler::DevCheatEquipPassive(const Ref<PassiveConfig>& passive) { EquipPassive(passive, {}); }

void PlayerLootHandler::DevCheatEquipSkill(const Ref<SkillCore>& skill, int skillIndex, int skillLevel) {
  constexpr int None = -1;
  auto context =
      std::make_shared<SkillContext>(_player->Fighter(), skill, skillLevel, SkillType::WeaponSkill);
  EquipCombatEffectsApplier(skillIndex, None, context, {});
}

void PlayerLootHandler::DevCheatEquipAffix(const Ref<AffixConfig>& affix, int skillIndex, int affixIndex,
                                           int affixLevel) {
  auto context = std::make_shared<AffixContext>(_player->Fighter(), affix, affixLevel);
  EquipCombatEffectsApplier(skillIndex, affixIndex, context, {});
}

void PlayerLootHandler::DevCheatEquipBiElem(const Ref<BiElemConfig>& biElem) {
  Ref<SkillCore> skill = biElem->BiElemPrefab().Load();
  EquipBiElem(std::make_shared<SkillContext>(_player->Fighter(), skill, 0, SkillType::BiElem), {});
}

void PlayerLootHandler::DevCheatEquipSequence(const PlayerSequenceConfig& sequence,
                                              bool equipLowerRarityRunes) {
  const auto& config = *sequence.SequenceConfig;
  if (config.BiElemConfig()) DevCheatEquipBiElem(config.BiElemConfig());
  const auto& places = _player->Sequence->Skills;
  for (size_t i = 0; i < std::min(places.size(), config.SkillSlots().size()); ++i) {
    const auto& slot = config.SkillSlots()[i];
    auto skillIndex = static_cast<int>(i);
    if (slot.Skill.HasKey()) DevCheatEquipSkill(slot.Skill.Load(), skillIndex, slot.SkillLevel);
    for (size_t j = 0; j < std::min(places[i].AffixSlots.size(), slot.AffixSlots.size()); ++j)
      if (const auto& affix = slot.AffixSlots[j]; affix.Affix)
        DevCheatEquipAffix(affix.Affix, skillIndex, static_cast<int>(j), affix.AffixLevel);
  }
  if (equipLowerRarityRunes)
    for (const auto& lower : sequence.LowerRarityConfig) DevCheatEquipSequence(*lower, false);
}

}  // namespace game
