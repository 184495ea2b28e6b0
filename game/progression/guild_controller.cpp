#include "game/progression/guild_controller.h"

#include <algorithm>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/app/shop/cash_shop_item_config.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/skills/player_skills_data_table.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_items.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/guild_records.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GuildConfig);
REGISTER_TYPE(CharacterProgressionConfig);
REGISTER_TYPE(CharacterInGameElements);
REGISTER_TYPE(PlayerInitialSequenceConfig);
REGISTER_TYPE(PlayerSequenceConfig);
REGISTER_TYPE(ClassesProgressionConfigDataTable);

void GuildConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!DefaultCharacter) return tell("nobody can be played from the start");
  if (DefaultCharacter->UnlockerItem) tell("who is played from the start has to be unlocked first");
  if (DefaultCharacter->StarUpgrades.size() != StarUpCosts.AmountPerStar.size())
    tell("there are not as many prices as stars");
}

Ref<AnimatorController> CharacterProgressionConfig::NpcAnimator() const {
  if (_overriddenNpcAnimator.HasKey()) return _overriddenNpcAnimator.Load();
  return InGameElementsReference.Load()->AnimatorController;
}

bool CharacterInGameElements::CanBeLooted(const SkillCore& skill) const {
  return std::ranges::none_of(NonLootableSkills,
                              [&](const auto& kept) { return kept.Load()->Id() == skill.Id(); });
}

void CharacterInGameElements::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!ClassSkills) return;
  for (const auto& skill : ClassSkills->Data())
    if (skill) {
      if (skill->Rarity() == RarityBaseEnum::None && CanBeLooted(*skill))
        tell("no run would ever offer " + skill->Id() + ", which has no _lootRarity");
      if (AnimatorController) skill->CheckItsClip(*AnimatorController, tell);
    }
}

GuildController::GuildController(const SerializableGuildState* saved)
    : Config(Assets::Current().Load<GuildConfig>("GuildConfig")) {
  for (const auto& config : Managers::DataTables->ClassesProgressionConfig->Data()) {
    const auto* own = saved ? saved->Characters.Find(config->Id()) : nullptr;
    Characters.Set(config->Id(), MakeShared<CharacterProgressionController>(config, own));
  }
  const auto* chosen = saved ? Characters.Find(saved->CurrentlyEquippedCharacter) : nullptr;
  _currentCharacter = chosen ? *chosen : Characters.At(Config->DefaultCharacter->Id());
  _currentCharacter->EquipCharacter();
}

SerializableGuildState GuildController::ToSerializable() const {
  SerializableGuildState state;
  state.CurrentlyEquippedCharacter = (_stashedCharacter ? _stashedCharacter : _currentCharacter)->Id();
  for (const auto& [id, character] : Characters) state.Characters.Set(id, character->ToSerializable());
  return state;
}

void GuildController::EquipCharacter(const CharacterPtr& character, bool isTemporary) {
  if (isTemporary && !_stashedCharacter) _stashedCharacter = _currentCharacter;
  Ref<PlayerEntity> player = CurrentPlayer();
  if (player) player->UnequipCurrentCharacter();
  _currentCharacter->UnequipCharacter();
  _currentCharacter = character;
  _currentCharacter->EquipCharacter();
  if (player) player->EquipCharacter(*_currentCharacter);
  Managers::Progression->OnCurrentCharacterGearChanged.Invoke(*_currentCharacter);  // he wears other things
}

void GuildController::RestoreCharacter() {
  if (auto own = std::exchange(_stashedCharacter, nullptr)) EquipCharacter(own, false);
}

void GuildController::DevCheatFullLevelUp() {
  for (const auto& [id, character] : Characters) {
    character->UnlockCharacter();
    character->DevCheatFullStarUp();
  }
}

// For those who balance the game.
int GuildController::GetEstimatedCurrentCharacterPower() const {
  const auto& progression = *Managers::Progression;
  float power = 200.0f * static_cast<float>(_currentCharacter->CurrentStarLevel) + 100;
  if (progression.SkillTreeProgression)
    power += static_cast<float>(progression.SkillTreeProgression->GetCurrentPowerLevel());
  if (progression.AffixesProgression)
    power += static_cast<float>(progression.AffixesProgression->GetCurrentPowerLevel());
  for (const auto& gear : _currentCharacter->EquippedGears())
    power += gear->GetMainAttribute(gear->CurrentLevel()).second +
             20 * static_cast<float>(OrderOf(gear->Rarity()));
  if (progression.Pets)
    for (const auto& slot : progression.Pets->CurrentlyFilledBattlePetSlots()) {
      auto pet = slot->EquippedBattlePet();
      power += slot->GetCurrentLevelAttributeBonus().second +
               static_cast<float>(OrderOf(pet->Config()->Rarity()) * (50 * pet->CurrentStarLevel() + 50));
    }
  return Truncated(power);
}

}  // namespace game
