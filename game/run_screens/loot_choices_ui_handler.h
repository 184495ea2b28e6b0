#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/sound/sound.h"
#include "engine/ui/events.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"

namespace game {

class DescribableItemTooltipUiHandler;
class IDescribableItem;
class LinkedStatusesUiHandler;
class LootChoicesUiHandler;
class LuiButton;
enum class RandomRunUpgradeCategory;

// One card: face down it tells its rarity only.
class LootChoiceUiHandler : public engine::Component,
                            public engine::SelectListener,
                            public engine::SubmitListener {
 public:
  AUTHORED(engine::Component, _smallIconFxParent, _bigFxParent, animator, _selectionButton, tooltip,
           _linkedStatuses)
  OPERATIONS(engine::Component, OnChoiceSelected, OnPlayRarityReveal, OnPlayItemReveal)
  using ItemPtr = std::shared_ptr<IDescribableItem>;

  void Initialize(RarityBaseEnum rarity, int index);
  void ShowLootChoice(int index, const ItemPtr& item, LootChoicesUiHandler& owner);
  void LockChoices();
  void UnlockChoices();
  const ItemPtr& Item() const { return _item; }  // null while it is face down

  void OnChoiceSelected();
  void OnPlayRarityReveal(RarityBaseEnum rarity);
  void OnPlayItemReveal(RarityBaseEnum rarity);

  void OnSelect() override;
  void OnDeselect() override;
  void OnSubmit() override;  // the whole card is selected, and its button takes it

 private:
  Ref<engine::SceneObject> _smallIconFxParent, _bigFxParent;
  Ref<engine::Animator> animator;
  Ref<LuiButton> _selectionButton;
  Ref<DescribableItemTooltipUiHandler> tooltip;
  Ref<LinkedStatusesUiHandler> _linkedStatuses;
  ItemPtr _item;
  Ref<LootChoicesUiHandler> _lootChoicesUiHandler;

  void SetId(int index);
};

// The player takes one of several things. How rare they are is told step by step, before they turn over.
class LootChoicesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _choicesParent, _watchAdButton, _remainingRerollsText, _wooshSound)
  OPERATIONS(engine::Component, OnWatchAdButtonClicked)
  using ItemPtr = LootChoiceUiHandler::ItemPtr;
  using Action = std::function<void()>;

  void Initialize(std::vector<ItemPtr> items, Action onChoiceSelected, int remainingRerolls,
                  bool playRevealAnimation, RandomRunUpgradeCategory category);
  bool OnChoiceSelected(const ItemPtr& selectedChoice);  // false when it isn't taken
  void OnWatchAdButtonClicked();                         // other cards, once for each offer
  static float GetRandomTimeBasedOnRarity(RarityBaseEnum rarity);

  void OnEnabled() override;

 private:
  Ref<engine::SceneObject> _choicesParent;
  Ref<LuiButton> _watchAdButton;
  Ref<engine::Label> _remainingRerollsText;
  Ref<engine::SoundEvent> _wooshSound;
  int _remainingRerollsAmount = 0;                  // of the player
  RarityBaseEnum _rarity = RarityBaseEnum::Common;  // of the first thing offered
  RandomRunUpgradeCategory _randomRunUpgradeCategory{};
  std::vector<Ref<LootChoiceUiHandler>> _choices;
  Action _onChoiceSelected;        // once the chosen thing is where it belongs
  std::vector<ItemPtr> _faceDown;  // until they can be taken
  ItemPtr _taken;                  // until it is handed on
  engine::RoutineHandle _display;

  Routine Display(std::vector<ItemPtr> items, bool playRevealAnimation);
  Routine ClimbRarities(RarityBaseEnum highest);
  void RevealRarity(RarityBaseEnum rarity);
  void SetLocked(bool isLocked);  // cards and rerolls together
  void Reroll();
  Routine HandOnTaken();
  void HandOn(const ItemPtr& choice);
};

}  // namespace game
