#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite_renderer.h"
#include "engine/sound/sound.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/terms/school.h"
#include "game/floors/interactables/action_button_interactable.h"

namespace game {

class AttributePillar;
class FighterEntity;

// One school that a pillar offers.
class StatPillarInfusion : public SingleUseActionButtonInteractable {
 public:
  AUTHORED(SingleUseActionButtonInteractable, _tooltip, _schoolImage, _textUi, _spriteRenderer)

  School InfusionSchool = School::None;
  bool IsMainSchool = false;

  using SingleUseActionButtonInteractable::Initialize;
  void Initialize(AttributePillar& pillar, School school, bool isMainSchool);
  void OnInfusionSelected(bool isTheOneSelected);  // and offers nothing any more

  void OnInteractedWith() override;
  void OnPlayerEnterInteractRange() override;
  void OnPlayerExitInteractRange() override;

 private:
  Ref<engine::SceneObject> _tooltip;
  Ref<engine::Image> _schoolImage;
  Ref<engine::Label> _textUi;
  Ref<engine::SpriteRenderer> _spriteRenderer;
  Ref<AttributePillar> _associatedPillar;
};

// Raises the damage of one school of the run for good, most of all that of the first. Later it reminds the
// player which one it was.
class AttributePillar : public SingleUseActionButtonInteractable {
 public:
  AUTHORED(SingleUseActionButtonInteractable, _infusions, _schoolFxSpriteRenderer,
           _schoolIconSpeechBubbleIcon, _mainSchoolDamageBonus, _secondarySchoolDamageBonus, _loopSound,
           _pillarInteractSound)

  void OnInfusionSelected(StatPillarInfusion& chosen);
  std::string GetAttributeIncreaseText(School school, bool isMainSchool) const;
  void GainAttributeFromSchool(FighterEntity& fighter, School school, bool isMainSchool) const;
  bool CanBeInteractedWith() const override { return _selectedSchool != School::None; }
  void OnInteractedWith() override;

  void OnCreated() override;
  void OnDestroyed() override { StopLoop(); }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<Ref<StatPillarInfusion>> _infusions;
  Ref<engine::SpriteRenderer> _schoolFxSpriteRenderer;
  Ref<engine::Image> _schoolIconSpeechBubbleIcon;
  float _mainSchoolDamageBonus = 0, _secondarySchoolDamageBonus = 0;  // in percent
  Ref<engine::SoundEvent> _loopSound, _pillarInteractSound;

  Ref<engine::SoundInstance> _loopSoundInstance;
  School _selectedSchool = School::None;
  std::vector<School> _availableSchools;

  float BonusOf(bool isMainSchool) const {
    return isMainSchool ? _mainSchoolDamageBonus : _secondarySchoolDamageBonus;
  }
  void StopLoop();
  Routine Infuse(Ref<StatPillarInfusion> chosen);
};

}  // namespace game
