#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/input/input_action.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/combat/statuses/status_picker.h"
#include "game/training/training_offers.h"

namespace game {

class AffixConfig;
class BiElemConfig;
class CharacterProgressionConfig;
class PassiveConfig;
class SkillCore;

// A list of what one can meet in the training room: the player's skills, statuses for the player or for all
// enemies, and what else one can fight with.
class TrainingTrials : public engine::Component {
 public:
  using Affixes = std::vector<Ref<AffixConfig>>;
  struct Trial {
    AUTHORED(engine::None, Status, IsForEnemies, Stacks, Affixes, Character, Skill, Passive, BiElem, Name,
             Description, IsRest, Offer)
    StatusPicker Status;  // one on the player that has no end is taken away the second time
    bool IsForEnemies = false;
    int Stacks = 1;
    TrainingTrials::Affixes Affixes;  // for all skills; a status may need them

    // In place of a status.
    Ref<CharacterProgressionConfig> Character;  // whom to be, and who has the skill
    Ref<SkillCore> Skill;                       // for all places of the sequence
    Ref<PassiveConfig> Passive;                 // laid aside the second time, like affixes
    Ref<BiElemConfig> BiElem;
    engine::LocalizedText Name, Description;
    bool IsRest = false;  // nobody new comes until the next time
    TrainingOffer Offer = TrainingOffer::None;
  };
  AUTHORED(engine::Component, _trials, _nextKey, _beginKey, _name, _description)
  OPERATIONS(engine::Component, Next, Previous, Begin)

  void Next() { Show(_chosen + 1); }
  void Previous() { Show(_chosen + _trials.size() - 1); }
  void Begin();
  bool IsResting() const { return _isResting; }  // nobody new may come

  void OnStarted() override;

 private:
  std::vector<Trial> _trials;
  Ref<engine::InputAction> _nextKey, _beginKey;
  Ref<engine::Label> _name, _description;

  size_t _chosen = 0;
  bool _isResting = false;

  void Show(size_t index);
  static std::pair<std::string, std::string> Describe(const Trial& trial);  // its name and what it does
  static void Become(const CharacterProgressionConfig& character);
  static void EquipAffixes(const Affixes& affixes);
  static void EquipSkill(const Ref<SkillCore>& skill);
  static void EquipBiElem(const Ref<BiElemConfig>& biElem);
};

}  // namespace game
