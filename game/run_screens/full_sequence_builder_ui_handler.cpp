#include "game/run_screens/full_sequence_builder_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/managers.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run_screens/sequence_modifier_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FullSequenceBuilderUiHandler);

namespace {

const std::string& IdOf(const SkillContextPtr& skill) { return skill->Skill->Id(); }
const std::string& IdOf(const AffixContextPtr& affix) { return affix->AffixConfig->Id(); }
const std::string& IdOf(const Ref<PassiveConfig>& passive) { return passive->Id(); }

// Two empty places hold the same.
template <class Element>
bool HoldSame(const Element& a, const Element& b) {
  return a && b ? IdOf(a) == IdOf(b) : !a && !b;
}

// As many places as the pool has things. An empty pool isn't shown.
template <class Slot, class Pool>
std::vector<Ref<Slot>> SlotsFor(SceneObject& parent, const Pool& pool) {
  parent.SetActive(!pool.empty());
  auto slots = UiUtils::EnsureChildrenElementsAmount<Slot>(parent, static_cast<int>(pool.size()));
  return {slots.begin(), slots.end()};
}

}  // namespace

void FullSequenceBuilderUiHandler::InitializeWithPools(const std::vector<Ref<SkillCore>>& skills,
                                                       const std::vector<Ref<AffixConfig>>& affixes,
                                                       const std::vector<Ref<PassiveConfig>>& passives,
                                                       const std::vector<Ref<BiElemConfig>>& biElemConfigs,
                                                       std::function<void()> onValidate, int scalingLevel,
                                                       int availablePassiveSlots) {
  _sequence = CurrentPlayer()->Sequence;
  _onValidate = std::move(onValidate);
  _isOver = false;
  sequenceModifierUiHandler->InitializeSequenceModifier(
      [this](int index, const SkillContextPtr&) { OnSequenceSkillSelected(index); },
      [this](int index, int place, const AffixContextPtr&) { OnSequenceAffixSelected(index, place); },
      [this](int index, const Ref<PassiveConfig>&) { OnSequencePassiveSelected(index); },
      [this](const SkillContextPtr& shown) { OnSequenceBiElemSelected(shown); },
      [this] { OnValidateBuild(); }, {});

  const auto& fighter = CurrentPlayerFighter();
  _availableSkills = SlotsFor<PlayerSequenceSlotUiHandler>(*_skillPoolParent, skills);
  for (int i = 0; i < std::ssize(skills); ++i) {
    _availableSkills[i]->Initialize(
        i, 0, [this](int, const SkillContextPtr& skill) { OnPoolSkillSelected(skill); }, {});
    _availableSkills[i]->UpdateSkill(
        std::make_shared<SkillContext>(fighter, skills[i], scalingLevel, SkillType::WeaponSkill));
  }
  _availableAffixes = SlotsFor<AffixSlotUiHandler>(*_affixesPoolParent, affixes);
  for (int i = 0; i < std::ssize(affixes); ++i) {
    _availableAffixes[i]->Initialize(
        0, i, [this](int, int, const AffixContextPtr& affix) { OnPoolAffixSelected(affix); });
    _availableAffixes[i]->SetAffix(std::make_shared<AffixContext>(fighter, affixes[i], scalingLevel));
  }
  _availablePassives = SlotsFor<PassiveSlotUiHandler>(*_passivesPoolParent, passives);
  for (int i = 0; i < std::ssize(passives); ++i) {
    _availablePassives[i]->Initialize(
        i, [this](int, const Ref<PassiveConfig>& passive) { OnPoolPassiveSelected(passive); });
    _availablePassives[i]->EquipPassive(passives[i]);
  }
  _availableBiElem = SlotsFor<BiElemSlotUiHandler>(*_biElemPoolParent, biElemConfigs);
  for (int i = 0; i < std::ssize(biElemConfigs); ++i) {
    _availableBiElem[i]->Initialize(i,
                                    [this](const SkillContextPtr& biElem) { OnPoolBiElemSelected(biElem); });
    _availableBiElem[i]->EquipBiElem(std::make_shared<SkillContext>(
        fighter, biElemConfigs[i]->BiElemPrefab().Load(), scalingLevel, SkillType::BiElem));
  }
  _availablePassiveSlots = availablePassiveSlots;
  OnReset();
  // Whoever confirmed at once would leave all of it behind.
  if (!skills.empty() || !affixes.empty() || !passives.empty() || !biElemConfigs.empty())
    sequenceModifierUiHandler->ValidateButton().SetUsable(false);
}

// Picking.

void FullSequenceBuilderUiHandler::Pick(SkillContextPtr skill, AffixContextPtr affix,
                                        Ref<PassiveConfig> passive, SkillContextPtr biElem) {
  _selectedSkill = std::move(skill);
  _selectedAffix = std::move(affix);
  _selectedPassive = passive;
  _selectedBiElem = std::move(biElem);
  sequenceModifierUiHandler->InitializeBiElemConfig(_selectedBiElem ? _selectedBiElem : _biElemCopy);
}

void FullSequenceBuilderUiHandler::OnPoolSkillSelected(const SkillContextPtr& skill) {
  Pick(skill, {}, {}, {});
  sequenceModifierUiHandler->ShowSkillTooltips(skill, nullptr, false);
  sequenceModifierUiHandler->SetOnlySkillsSelectable(false);
}
void FullSequenceBuilderUiHandler::OnPoolAffixSelected(const AffixContextPtr& affix) {
  Pick({}, affix, {}, {});
  sequenceModifierUiHandler->ShowAffixTooltips(affix, nullptr, false);
  sequenceModifierUiHandler->SetOnlyAffixesSelectable(false, false);
}
void FullSequenceBuilderUiHandler::OnPoolPassiveSelected(const Ref<PassiveConfig>& passive) {
  Pick({}, {}, passive, {});
  sequenceModifierUiHandler->ShowPassiveTooltip(passive);
  sequenceModifierUiHandler->SetOnlyPassivesSelectable();
}
void FullSequenceBuilderUiHandler::OnPoolBiElemSelected(const SkillContextPtr& biElem) {
  Pick({}, {}, {}, biElem);
  sequenceModifierUiHandler->SetOnlyBiElemSelectable();
}

// Placing.

void FullSequenceBuilderUiHandler::OnSequenceSkillSelected(int skillIndex) {
  if (_selectedSkill) {
    for (int i = 0; i < std::ssize(_sequenceCopy); ++i)
      if (auto& held = _sequenceCopy[i].SkillContext; held && HoldSame(held, _selectedSkill)) {
        held = nullptr;
        sequenceModifierUiHandler->UpdateSkillSlot(i, nullptr);
      }
    _sequenceCopy.at(static_cast<size_t>(skillIndex)).SkillContext = _selectedSkill;
    sequenceModifierUiHandler->UpdateSkillSlot(skillIndex, _selectedSkill);
    sequenceModifierUiHandler->ResetSelectableState();
  }
  UpdateCheckmarks();
}

void FullSequenceBuilderUiHandler::OnSequenceAffixSelected(int skillIndex, int affixIndex) {
  if (_selectedAffix) {
    for (int i = 0; i < std::ssize(_sequenceCopy); ++i)
      for (int place = 0; place < std::ssize(_sequenceCopy[i].AffixSlots); ++place)
        if (auto& held = _sequenceCopy[i].AffixSlots[place].AffixContext;
            held && HoldSame(held, _selectedAffix)) {
          held = nullptr;
          sequenceModifierUiHandler->UpdateAffixSlot(i, place, nullptr);
        }
    _sequenceCopy.at(static_cast<size_t>(skillIndex))
        .AffixSlots.at(static_cast<size_t>(affixIndex))
        .AffixContext = _selectedAffix;
    sequenceModifierUiHandler->UpdateAffixSlot(skillIndex, affixIndex, _selectedAffix);
    sequenceModifierUiHandler->ResetSelectableState();
  }
  UpdateCheckmarks();
}

void FullSequenceBuilderUiHandler::OnSequencePassiveSelected(int passiveIndex) {
  if (_selectedPassive) {
    for (auto& held : _passivesCopy)
      if (held && HoldSame(held, _selectedPassive)) held = nullptr;
    _passivesCopy.at(static_cast<size_t>(passiveIndex)) = _selectedPassive;
    sequenceModifierUiHandler->InitializePassives(_passivesCopy);
  }
  UpdateCheckmarks();
}

void FullSequenceBuilderUiHandler::OnSequenceBiElemSelected(const SkillContextPtr& shown) {
  if (_selectedBiElem) _biElemCopy = shown;
  sequenceModifierUiHandler->BiElemSlot()->EquipBiElem(_biElemCopy);
  UpdateCheckmarks();
}

void FullSequenceBuilderUiHandler::OnReset() {
  if (_isOver) return;
  _sequenceCopy = _sequence->GetSequenceCopy();
  _passivesCopy = _sequence->PassiveSlots();
  _biElemCopy = _sequence->BiElemSlot;
  sequenceModifierUiHandler->InitializeFromSequence(*_sequence, _availablePassiveSlots);
  sequenceModifierUiHandler->HideAllTooltips();
  Pick({}, {}, {}, {});
  auto unmark = [](const auto& slots) {
    for (const auto& slot : slots) slot->SetSelectable(true);
  };
  unmark(_availableSkills);
  unmark(_availableAffixes);
  unmark(_availablePassives);
  unmark(_availableBiElem);
  UpdateCheckmarks();
}

void FullSequenceBuilderUiHandler::UpdateCheckmarks() {
  auto isInBuild = [this](const SkillContextPtr& skill) {
    return std::ranges::any_of(_sequenceCopy,
                               [&](const SkillSlot& slot) { return HoldSame(slot.SkillContext, skill); });
  };
  for (const auto& slot : _availableSkills) slot->ShowCheckmark(isInBuild(slot->SkillContext()));
  for (const auto& slot : _availableAffixes)
    slot->ShowCheckmark(std::ranges::any_of(_sequenceCopy, [&](const SkillSlot& skill) {
      return std::ranges::any_of(skill.AffixSlots, [&](const AffixSlot& place) {
        return HoldSame(place.AffixContext, slot->AffixContext());
      });
    }));
  for (const auto& slot : _availablePassives)
    slot->ShowCheckmark(std::ranges::any_of(
        _passivesCopy, [&](const auto& held) { return HoldSame(held, slot->Passive()); }));
  for (const auto& slot : _availableBiElem) slot->ShowCheckmark(HoldSame(_biElemCopy, slot->BiElemContext()));
  sequenceModifierUiHandler->ValidateButton().SetUsable(CanValidate());
}

// An empty place is a mistake only while there is something to fill it with.
bool FullSequenceBuilderUiHandler::CanValidate() const {
  auto isFilled = [](const SkillSlot& slot) { return slot.SkillContext != nullptr; };
  if (_isOver) return false;
  return std::ranges::all_of(_sequenceCopy, isFilled) ||
         std::ranges::all_of(_availableSkills, [&](const auto& pool) {
           return std::ranges::any_of(_sequenceCopy, [&](const SkillSlot& slot) {
             return HoldSame(slot.SkillContext, pool->SkillContext());
           });
         });
}

// Confirming: only what is different changes.

void FullSequenceBuilderUiHandler::OnValidateBuild() {
  if (!CanValidate()) return;
  _isOver = true;
  sequenceModifierUiHandler->ValidateButton().SetUsable(false);
  for (int i = 0; i < std::ssize(_sequenceCopy); ++i) {
    ApplySkill(i);
    for (int place = 0; place < std::ssize(_sequenceCopy[i].AffixSlots); ++place) ApplyAffix(i, place);
  }
  ApplyPassives();
  if (_biElemCopy) _sequence->EquipBiElem(Ref(_biElemCopy->BiElemSkillCore()->BiElemConfig()));
  if (_onValidate) _onValidate();
  ViewOf(*this).Close();
}

void FullSequenceBuilderUiHandler::ApplySkill(int skillIndex) {
  const auto& wanted = _sequenceCopy[skillIndex].SkillContext;
  if (HoldSame(wanted, _sequence->Skills[skillIndex].SkillContext)) return;
  _sequence->UnequipSkill(skillIndex, true);
  if (!wanted) return;
  wanted->InstantiateApplier();
  _sequence->EquipSkill(skillIndex, wanted);
  Managers::GameMetrics->HandleEvent(GameMetricType::EquippedSkill,
                                     EquippedSkillGameMetricSpecifications(*wanted));
}

void FullSequenceBuilderUiHandler::ApplyAffix(int skillIndex, int affixIndex) {
  const auto& wanted = _sequenceCopy[skillIndex].AffixSlots[affixIndex].AffixContext;
  if (HoldSame(wanted, _sequence->Skills[skillIndex].AffixSlots[affixIndex].AffixContext)) return;
  _sequence->UnequipAffix(skillIndex, affixIndex, true);
  if (!wanted) return;
  wanted->InstantiateApplier();
  _sequence->EquipAffix(skillIndex, affixIndex, wanted);
  Managers::GameMetrics->HandleEvent(GameMetricType::EquippedAffix,
                                     EquippedAffixGameMetricSpecifications(*wanted));
}

// One that only moves would lose its status if it left its old place last.
void FullSequenceBuilderUiHandler::ApplyPassives() {
  std::vector<int> changed;
  for (int i = 0; i < std::ssize(_passivesCopy); ++i)
    if (!HoldSame(_passivesCopy[i], _sequence->PassiveSlots()[i])) changed.push_back(i);
  for (int i : changed) _sequence->RemovePassive(i);
  for (int i : changed)
    if (const auto& wanted = _passivesCopy[i]) {
      _sequence->ApplyPassive(i, wanted);
      Managers::GameMetrics->HandleEvent(GameMetricType::EquippedPassive,
                                         EquippedPassivesGameMetricSpecifications());
    }
}

}  // namespace game
