#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/ui/image.h"
#include "game/combat/skills/skill_context.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/describable.h"
#include "game/ui/widgets/lui_button.h"

// The places of the player's sequence, as screens show them.

namespace game {

class AffixContext;
class PassiveConfig;
class RarityPips;

// A frame that is empty, or lit in the colour of a rarity around an icon.
class SequenceSlot : public engine::Component {
 public:
  AUTHORED(engine::Component, _button, _emptyBackground, _filledBackground, _icon, _pips, _upgradedSlotIcon,
           _particlesParent, _checkmarkParent)

  LuiButton& Button() const { return *_button; }
  void ShowParticles(bool isShown);  // it waits for a tap
  void ShowCheckmark(bool isShown);  // what it holds is in use already
  void PlaySocketAnimation();
  void PlayHighlight(RarityBaseEnum rarity);

  // Whether a tap toggles it on. Now it is off.
  void SetSelectable(bool isSelectable);

 protected:
  void Show(const IDescribableItem* item, int level = 0);  // none: it is empty

 private:
  Ref<LuiButton> _button;
  Ref<engine::SceneObject> _emptyBackground;
  Ref<engine::Image> _filledBackground, _icon;
  Ref<RarityPips> _pips;
  Ref<engine::SceneObject> _upgradedSlotIcon;                   // skills and runes have it
  Ref<engine::SceneObject> _particlesParent, _checkmarkParent;  // may be missing
};

class AffixSlotUiHandler : public SequenceSlot {
 public:
  AUTHORED(SequenceSlot)
  OPERATIONS(SequenceSlot, OnClick, OnHoldLongPress, OnReleaseLongPress)
  using AffixPtr = std::shared_ptr<game::AffixContext>;
  using OnAffix = std::function<void(int skillIndex, int affixIndex, const AffixPtr& affix)>;

  const AffixPtr& AffixContext() const { return _affix; }
  void Initialize(int skillIndex, int affixIndex, OnAffix clickCallback);
  void SetAffix(const AffixPtr& affixContext);

  void OnClick();
  void OnHoldLongPress() {}
  void OnReleaseLongPress() {}

 private:
  AffixPtr _affix;
  int _skillIndex = 0, _affixIndex = 0;
  OnAffix _clickCallback;
};

// A skill with the places for its runes, of which it shows as many as it has.
class PlayerSequenceSlotUiHandler : public SequenceSlot {
 public:
  AUTHORED(SequenceSlot, _affixesSlots)
  OPERATIONS(SequenceSlot, OnClick)
  using OnSkill = std::function<void(int skillIndex, const SkillContextPtr& skill)>;

  const SkillContextPtr& SkillContext() const { return _skill; }
  const std::vector<Ref<AffixSlotUiHandler>>& AffixesSlots() const { return _affixesSlots; }
  int SkillIndex = 0;
  int AffixSlotsAmount = 0;  // that are shown

  void Initialize(int skillIndex, int affixesAmount, OnSkill skillClickedCallback,
                  const AffixSlotUiHandler::OnAffix& affixClickedCallback);
  void UpdateSkill(const SkillContextPtr& skillContext);
  void UpdateAffixSlot(int affixIndex, const AffixSlotUiHandler::AffixPtr& affixContext);
  void AddAffixSlot();
  void RemoveAffixSlot(int affixIndex);  // those behind it move up

  void OnClick();

 private:
  std::vector<Ref<AffixSlotUiHandler>> _affixesSlots;
  SkillContextPtr _skill;
  OnSkill _clickCallback;
};

class PassiveSlotUiHandler : public SequenceSlot {
 public:
  AUTHORED(SequenceSlot)
  OPERATIONS(SequenceSlot, OnPassiveClicked)
  using OnPassive = std::function<void(int index, const Ref<PassiveConfig>& passive)>;

  const Ref<PassiveConfig>& Passive() const { return _passive; }
  void Initialize(int index, OnPassive onPassiveSelected);
  void EquipPassive(const Ref<PassiveConfig>& passive);
  void UnequipPassive() { EquipPassive(nullptr); }

  void OnPassiveClicked();

 private:
  Ref<PassiveConfig> _passive;
  int _index = 0;
  OnPassive _onPassiveSelected;
};

class BiElemSlotUiHandler : public SequenceSlot {
 public:
  AUTHORED(SequenceSlot)
  OPERATIONS(SequenceSlot, OnBiElemClicked)
  using OnBiElem = std::function<void(const SkillContextPtr& biElem)>;

  const SkillContextPtr& BiElemContext() const { return _biElem; }
  int Index() const { return _index; }
  void Initialize(int index, OnBiElem onBiElemSelected);
  void EquipBiElem(const SkillContextPtr& biElemContext);
  void UnequipBiElem() { EquipBiElem(nullptr); }

  void OnBiElemClicked();

 private:
  SkillContextPtr _biElem;
  int _index = 0;
  OnBiElem _onBiElemSelected;
};

}  // namespace game
