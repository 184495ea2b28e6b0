/*
 * Lets the player leaf through an authored list of trials and try the chosen one on himself or on
 * the enemies. Show picks an entry and writes the texts that Describe finds for it; Begin takes
 * the same entry and carries out the fields that are set in it, through MakeOffer, the equipping
 * helpers and the status handlers. Affixes, passives, rests and lasting statuses on the player
 * work as switches, so beginning them again undoes them. TrainingRoom polls IsResting between
 * waves.
 */
#include "game/training/training_trials.h"

#include <algorithm>
#include <ranges>

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/managers.h"
#include "game/core/texts/description_utils.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"

using namespace engine;

namespace game {

REGISTER_TYPE(TrainingTrials);

void TrainingTrials::OnStarted() {
  // Wraps an operation in a handler that listens to the Started phase alone, so the other phases
  // of the same press do not trigger it again.
  auto onPress = [this](void (TrainingTrials::*operation)()) {
    return Handler<const InputContext&>(this, [this, operation](const InputContext& input) {
      bool isMeantForIt = Managers::GlobalUi->CurrentUiInputsState == UiInputsState::Base;  // and no dialog
      if (input.Phase == InputPhase::Started && isMeantForIt) (this->*operation)();
    });
  };
  _nextKey->Changed += onPress(&TrainingTrials::Next);
  _beginKey->Changed += onPress(&TrainingTrials::Begin);
  Show(0);
}

void TrainingTrials::Show(size_t index) {
  // Wraps around at both ends. With 5 trials, Next from 4 gives 5 % 5 = 0, and Previous from 0
  // gives (0 + 5 - 1) % 5 = 4; adding the size first keeps the unsigned index from going below
  // zero. The list must not be empty.
  _chosen = index % _trials.size();
  auto [name, description] = Describe(_trials[_chosen]);
  _name->Text = name;
  _description->Text = description;
}

std::pair<std::string, std::string> TrainingTrials::Describe(const Trial& trial) {
  Ref<FighterEntity> player = Managers::Player->Player()->Fighter();
  // The first field that is set names the trial, so one with both a skill and a character is shown
  // as the skill.
  if (trial.Skill) {
    SkillContext skill(player, trial.Skill, 0, SkillType::WeaponSkill);
    return {skill.Name(), skill.GetDescription(player)};
  }
  if (trial.Character) return {trial.Character->Name(), trial.Character->Description.Text()};
  if (trial.Passive) return {trial.Passive->Name(), trial.Passive->GetDescription(player)};
  if (trial.BiElem) return {trial.BiElem->Name(), trial.BiElem->GetDescription(player)};
  if (trial.IsRest || trial.Offer != TrainingOffer::None)
    return {trial.Name.Text(), trial.Description.Text()};
  if (auto status = trial.Status.GetStatus(player)) {
    auto description = status->GetDescription(player);
    auto tokens = status->DescriptionSubTokens(player);
    if (std::ranges::count(tokens, "setEffectValue", &DescriptionToken::TokenName))
      description = DescriptionUtils::InsertGearSetEffects(description, tokens, *status, 2);  // as it is worn
    return {status->Name(), description};
  }
  // Reached when nothing above applied, so the trial must then have an affix; at(0) throws
  // otherwise.
  AffixContext affix(player, trial.Affixes.at(0), 0);
  return {affix.AffixConfig->Name(), affix.GetDescription(player)};
}

void TrainingTrials::Begin() {
  const auto& trial = _trials[_chosen];
  auto& player = *Managers::Player->Player();
  const auto& fighter = player.Fighter();
  if (trial.IsRest) _isResting = !_isResting;
  // Called for every trial, since None returns at once.
  MakeOffer(trial.Offer);
  // The character comes before the skill: Become clears and rebuilds the sequence, which would
  // throw out a skill equipped earlier.
  if (trial.Character) Become(*trial.Character);
  if (trial.Skill) EquipSkill(trial.Skill);
  if (trial.BiElem) EquipBiElem(trial.BiElem);
  if (trial.Passive) {
    // Asked before the passives are removed, since afterwards the answer would be lost.
    bool isHeld = player.Sequence->HasPassive(*trial.Passive);
    player.Sequence->RemovePassives();
    if (!isHeld) player.Sequence->ApplyPassive(0, trial.Passive);
  }
  auto status = trial.Status.GetStatus(fighter);
  // Only a status on the player without an end counts as worn. One with a duration of 5 is applied
  // anew each time instead of being removed.
  bool isWorn =
      status && !trial.IsForEnemies && status->Duration() <= 0 && fighter->Statuses->IsStatusApplied(*status);
  // A worn status takes its affixes along: the empty list makes EquipAffixes clear the slots.
  if (!trial.Affixes.empty()) EquipAffixes(isWorn ? Affixes() : trial.Affixes);
  if (isWorn) return fighter->Statuses->RemoveStatus(*status);
  if (!status) return;
  auto receivers = trial.IsForEnemies ? FoesOf(FighterTeam::Player) : std::vector{fighter};
  for (const auto& receiver : receivers)
    if (receiver && receiver->Statuses)
      receiver->Statuses->ApplyStatus({.Caster = fighter, .Status = status, .Stacks = trial.Stacks});
}

void TrainingTrials::Become(const CharacterProgressionConfig& character) {
  auto& guild = *Managers::Progression->Guild;
  auto& player = *Managers::Player->Player();
  // Choosing the present character again keeps the sequence as the player has built it.
  if (guild.CurrentCharacter()->Id() == character.Id()) return;
  // Whatever the fighter is doing is broken off before the sequence is emptied and replaced.
  player.Fighter()->InterruptCurrentAction(true, true);
  guild.EquipCharacter(guild.Characters.At(character.Id()), false);
  player.Sequence->ClearSequence();
  player.InitializeClassSequence(*guild.CurrentCharacter());
}

// What is set in already is taken out.
void TrainingTrials::EquipAffixes(const Affixes& affixes) {
  auto& player = *Managers::Player->Player();
  auto& sequence = *player.Sequence;
  const auto& first = sequence.Skills.at(0).AffixSlots;
  // Looking at the first skill is enough for sets equipped here, as the loop below fills all
  // skills alike. Only as many slots are compared as there are affixes, and an empty slot counts
  // as null, which matches no real affix.
  bool isHeld = !affixes.empty() &&
                std::ranges::equal(affixes, first | std::views::take(affixes.size()), {}, {},
                                   [](const AffixSlot& slot) {
                                     return slot.AffixContext ? slot.AffixContext->AffixConfig : nullptr;
                                   });
  auto& fighter = *player.Fighter();
  if (isHeld || affixes.empty())
    Managers::Fx->DisplaySmallHighlightRarityFx(fighter.Owner(), fighter.Torso(), RarityBaseEnum::None);
  else
    Managers::Fx->DisplayBigHighlightRarityFx(fighter.Owner(), fighter.Torso(), affixes.front()->Rarity(),
                                              true);
  for (int skill = 0; skill < std::ssize(sequence.Skills); ++skill)
    for (size_t slot = 0; slot < sequence.Skills[skill].AffixSlots.size(); ++slot) {
      // Stays null when the set is being taken out and for slots past its end: with 1 affix and 3
      // slots, slot 0 gets it and slots 1 and 2 get null.
      AffixContextPtr affix;
      if (!isHeld && slot < affixes.size()) {
        affix = std::make_shared<AffixContext>(player.Fighter(), affixes[slot], 0);
        affix->InstantiateApplier();
      }
      sequence.EquipAffix(skill, static_cast<int>(slot), affix);
    }
}

// In all places of the sequence, so that the next blow is this one.
void TrainingTrials::EquipSkill(const Ref<SkillCore>& skill) {
  auto& player = *Managers::Player->Player();
  for (int slot = 0; slot < std::ssize(player.Sequence->Skills); ++slot) {
    // Each place gets a context and an applier of its own, so the places do not share one.
    auto own = std::make_shared<SkillContext>(player.Fighter(), skill, 0, SkillType::WeaponSkill);
    own->InstantiateApplier();
    player.Sequence->EquipSkill(slot, own);
  }
  Managers::Fx->DisplaySmallHighlightRarityFx(player.Fighter()->Owner(), player.Fighter()->Torso(),
                                              RarityBaseEnum::None);
}

// Not a switch like the affixes: beginning the trial again equips the same one again.
void TrainingTrials::EquipBiElem(const Ref<BiElemConfig>& biElem) {
  auto& player = *Managers::Player->Player();
  player.Sequence->EquipBiElem(biElem);
  Managers::Fx->DisplayFullscreenHighlightRarityFx(player.Fighter()->Owner(), player.Fighter()->Torso(),
                                                   biElem->Rarity(), true);
}

}  // namespace game
