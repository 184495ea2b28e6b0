#include "game/run_screens/sequence_displayer_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/managers.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SequenceDisplayerUiHandler);
REGISTER_TYPE(CurrentSequenceDisplayerUiHandler);

// Building.

void SequenceDisplayerUiHandler::InitializeSequenceDisplay(const Template& displayTemplate,
                                                           const PlayerSequenceHandler* sequence,
                                                           OnSkill onSkillClicked, OnAffix onAffixClicked,
                                                           OnPassive onPassiveClicked,
                                                           OnBiElem onBiElemClicked) {
  _onSkillClicked = std::move(onSkillClicked);
  _onAffixClicked = std::move(onAffixClicked);
  _onPassiveClicked = std::move(onPassiveClicked);
  _onBiElemClicked = std::move(onBiElemClicked);
  if (displayTemplate.Key() != _currentDisplayerReference) Build(displayTemplate);
  if (sequence) InitializeFromSequence(*sequence, MostPassives);
}

void SequenceDisplayerUiHandler::Build(const Template& displayTemplate) {
  while (!_sequenceContainerParent->Children().empty())
    Destroy(*_sequenceContainerParent->Children().front());
  const auto& slots = Instantiate(*displayTemplate.Load(), _sequenceContainerParent.Get());
  _currentDisplayerReference = displayTemplate.Key();
  auto refsTo = [](const auto& found) {
    return std::vector<Ref<std::remove_pointer_t<std::decay_t<decltype(found[0])>>>>(found.begin(),
                                                                                     found.end());
  };
  _skillSlots = refsTo(slots.FindAll<PlayerSequenceSlotUiHandler>(Include::Active));
  _passiveSlots = refsTo(slots.FindAll<PassiveSlotUiHandler>(Include::Active));
  _biElemSlot = &slots.GetInChildren<BiElemSlotUiHandler>();
}

PlayerSequenceSlotUiHandler& SequenceDisplayerUiHandler::SkillSlot(int skillIndex) const {
  if (skillIndex < 0 || skillIndex >= std::ssize(_skillSlots))
    throw OperationInvalid(fmt::format("'{}' shows no skill {}", _currentDisplayerReference, skillIndex));
  return *_skillSlots[skillIndex];
}

void SequenceDisplayerUiHandler::InitializeFromSequence(const PlayerSequenceHandler& sequence,
                                                        int passiveSlotsAmount) {
  _passiveSlotsAmount = passiveSlotsAmount;
  for (int i = 0; i < std::ssize(sequence.Skills); ++i) {
    const auto& [skill, affixes] = sequence.Skills[i];
    auto& slot = SkillSlot(i);
    slot.Initialize(
        i, static_cast<int>(affixes.size()),
        [this](int index, const SkillContextPtr& tapped) { OnSkillClicked(index, tapped); },
        [this](int index, int place, const AffixContextPtr& tapped) {
          OnAffixClicked(index, place, tapped);
        });
    slot.UpdateSkill(skill);
    for (int place = 0; place < std::ssize(affixes); ++place)
      slot.UpdateAffixSlot(place, affixes[place].AffixContext);
  }
  InitializePassives(sequence.PassiveSlots());
  InitializeBiElemConfig(sequence.BiElemSlot);
  ResetSelectableState();
}

void SequenceDisplayerUiHandler::InitializePassives(std::span<const Ref<PassiveConfig>> passives) {
  bool isUnlocked = Managers::Progression->HasUnlockedPassives();
  for (int i = 0; i < std::ssize(_passiveSlots); ++i) {
    auto& slot = *_passiveSlots[i];
    bool isShown = isUnlocked && i < _passiveSlotsAmount;
    slot.Owner().SetActive(isShown);
    if (!isShown) continue;
    slot.Initialize(i,
                    [this](int index, const Ref<PassiveConfig>& tapped) { OnPassiveClicked(index, tapped); });
    slot.EquipPassive(i < std::ssize(passives) ? passives[i] : Ref<PassiveConfig>());
  }
}

void SequenceDisplayerUiHandler::InitializeBiElemConfig(const SkillContextPtr& biElemContext) {
  bool isShown = Managers::Progression->HasUnlockedBiElem();
  _biElemSlot->Owner().SetActive(isShown);
  if (!isShown) return;
  _biElemSlot->Initialize(0, [this](const SkillContextPtr& tapped) { OnBiElemClicked(tapped); });
  _biElemSlot->EquipBiElem(biElemContext);
}

void SequenceDisplayerUiHandler::InitializeForClassDescriptionScreen(
    const PlayerInitialSequenceConfig& initialSequence, const std::vector<int>& additionalAffixesSlots) {
  const auto& slots = initialSequence.SkillSlots();
  for (int i = 0; i < std::ssize(slots); ++i) {
    auto additional = std::ranges::count(additionalAffixesSlots, i);
    SkillSlot(i).Initialize(i, static_cast<int>(std::ssize(slots[i].AffixSlots) + additional), {}, {});
    SkillSlot(i).UpdateSkill(nullptr);
  }
  InitializePassives({});
}

// Changes.

void SequenceDisplayerUiHandler::UpdateSkillSlot(int skillIndex, const SkillContextPtr& skillContext) {
  SkillSlot(skillIndex).UpdateSkill(skillContext);
}
void SequenceDisplayerUiHandler::UpdateAffixSlot(int skillIndex, int affixIndex,
                                                 const AffixContextPtr& affixContext) {
  SkillSlot(skillIndex).UpdateAffixSlot(affixIndex, affixContext);
}

void SequenceDisplayerUiHandler::SwapSequenceSlots(int firstSlotIndex, int secondSlotIndex) {
  if (firstSlotIndex == secondSlotIndex) return;
  auto &first = SkillSlot(firstSlotIndex), &second = SkillSlot(secondSlotIndex);
  int firstPlace = first.Owner().SiblingIndex(), secondPlace = second.Owner().SiblingIndex();
  if (firstPlace > secondPlace) {
    second.Owner().SetSiblingIndex(firstPlace);
    first.Owner().SetSiblingIndex(secondPlace);
  } else {
    first.Owner().SetSiblingIndex(secondPlace);
    second.Owner().SetSiblingIndex(firstPlace);
  }
  std::swap(first.SkillIndex, second.SkillIndex);
}

// Which places wait for a tap.

template <class IsSkillWanted, class IsAffixWanted>
void SequenceDisplayerUiHandler::SetSelectable(const IsSkillWanted& isSkillWanted,
                                               const IsAffixWanted& isAffixWanted, bool showsParticles) {
  _firstWaiting = nullptr;
  bool isOneEmpty = false;
  auto set = [&](SequenceSlot& slot, bool isWanted, bool isFilled) {
    slot.SetSelectable(isWanted);
    slot.ShowParticles(showsParticles && isWanted);
    if (!showsParticles || !isWanted || !slot.Owner().IsActive()) return;
    if (!_firstWaiting || (!isFilled && !isOneEmpty)) _firstWaiting = &slot.Button();
    isOneEmpty |= !isFilled;
  };
  for (const auto& skill : _skillSlots) {
    bool isFilled = skill->SkillContext() != nullptr;
    set(*skill, isSkillWanted(isFilled), isFilled);
    for (const auto& affix : skill->AffixesSlots()) {
      bool hasRune = affix->AffixContext() != nullptr;
      set(*affix, isAffixWanted(isFilled, hasRune), hasRune);
    }
  }
}
void SequenceDisplayerUiHandler::ShowPassiveParticles(bool isShown) {
  for (const auto& passive : _passiveSlots) passive->ShowParticles(isShown);
}
void SequenceDisplayerUiHandler::ShowBiElemParticles(bool isShown) { _biElemSlot->ShowParticles(isShown); }

namespace {
constexpr auto NoSkill = [](bool) { return false; };
constexpr auto NoAffix = [](bool, bool) { return false; };
}  // namespace

void SequenceDisplayerUiHandler::ResetSelectableState() {
  SetSelectable([](bool isFilled) { return isFilled; }, [](bool, bool isFilled) { return isFilled; }, false);
  ShowPassiveParticles(false);
  ShowBiElemParticles(false);
}
void SequenceDisplayerUiHandler::SetOnlySkillsSelectable(bool slotNeedsToBeFilled) {
  SetSelectable([=](bool isFilled) { return isFilled || !slotNeedsToBeFilled; }, NoAffix, true);
  ShowPassiveParticles(false);
  ShowBiElemParticles(false);
}
void SequenceDisplayerUiHandler::SetOnlyEmptySkillSlotsSelectable() {
  SetSelectable([](bool isFilled) { return !isFilled; }, NoAffix, true);
  ShowPassiveParticles(false);
  ShowBiElemParticles(false);
}
void SequenceDisplayerUiHandler::SetOnlyAffixesSelectable(bool associatedSkillNeedsToBeFilled,
                                                          bool slotNeedsToBeFilled) {
  SetSelectable(
      NoSkill,
      [=](bool isSkillFilled, bool isFilled) {
        return (isSkillFilled || !associatedSkillNeedsToBeFilled) && (isFilled || !slotNeedsToBeFilled);
      },
      true);
  ShowPassiveParticles(false);
  ShowBiElemParticles(false);
}
void SequenceDisplayerUiHandler::SetOnlyPassivesSelectable() {
  SetSelectable(NoSkill, NoAffix, false);
  ShowPassiveParticles(true);
  ShowBiElemParticles(false);
}
void SequenceDisplayerUiHandler::SetOnlyBiElemSelectable() {
  SetSelectable(NoSkill, NoAffix, false);
  ShowPassiveParticles(false);
  ShowBiElemParticles(true);
}
void SequenceDisplayerUiHandler::SetNothingSelectable() {
  for (const auto& skill : _skillSlots) {
    skill->SetSelectable(false);
    for (const auto& affix : skill->AffixesSlots()) affix->SetSelectable(false);
  }
}

// Taps.

void SequenceDisplayerUiHandler::OnSkillClicked(int skillIndex, const SkillContextPtr& skill) {
  if (_onSkillClicked)
    _onSkillClicked(skillIndex, skill);
  else
    DescribeSkill(skillIndex, skill);
}
void SequenceDisplayerUiHandler::OnAffixClicked(int skillIndex, int affixIndex,
                                                const AffixContextPtr& affix) {
  if (_onAffixClicked)
    _onAffixClicked(skillIndex, affixIndex, affix);
  else
    DescribeAffix(skillIndex, affixIndex, affix);
}
void SequenceDisplayerUiHandler::OnPassiveClicked(int passiveIndex, const Ref<PassiveConfig>& passive) {
  if (_onPassiveClicked)
    _onPassiveClicked(passiveIndex, passive);
  else
    DescribePassive(passiveIndex, passive);
}
void SequenceDisplayerUiHandler::OnBiElemClicked(const SkillContextPtr& biElem) {
  if (_onBiElemClicked)
    _onBiElemClicked(biElem);
  else
    DescribeBiElem(biElem);
}

void SequenceDisplayerUiHandler::DescribeSkill(int skillIndex, const SkillContextPtr& skill) const {
  Managers::GlobalUi->DisplaySkillDescriptionTooltip(skill.get(), SkillSlot(skillIndex).Button().Owner());
}
void SequenceDisplayerUiHandler::DescribeAffix(int skillIndex, int affixIndex,
                                               const AffixContextPtr& affix) const {
  Managers::GlobalUi->DisplayAffixDescriptionTooltip(
      affix.get(), SkillSlot(skillIndex).AffixesSlots().at(static_cast<size_t>(affixIndex))->Owner());
}
void SequenceDisplayerUiHandler::DescribePassive(int passiveIndex, const Ref<PassiveConfig>& passive) const {
  Managers::GlobalUi->DisplayPassiveDescriptionTooltip(
      passive.Get(), _passiveSlots.at(static_cast<size_t>(passiveIndex))->Owner());
}
void SequenceDisplayerUiHandler::DescribeBiElem(const SkillContextPtr& biElem) const {
  Managers::GlobalUi->DisplayBiElemDescriptionTooltip(biElem.get(), _biElemSlot->Owner());
}

void SequenceDisplayerUiHandler::SelectDefaultButton() {
  if (_skillSlots.empty()) return;
  (_firstWaiting ? *_firstWaiting : _skillSlots.front()->Button()).Button()->Select();
}

void SequenceDisplayerUiHandler::OnDisabled() { Managers::GlobalUi->HideAllTooltips(); }

// The sequence that the player has now.

void CurrentSequenceDisplayerUiHandler::OnEnabled() {
  InitializeSequenceDisplay(Managers::Player->GetPlayerSequenceUiPrefab(), CurrentPlayer()->Sequence.get());
  SelectDefaultButton();
}

}  // namespace game
