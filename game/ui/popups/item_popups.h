#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/input/input_action.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"

// Popups that show what the player has got.

namespace game {

class CharacterStarUpgradeUi;
class DescribableItemIcon;
class GearCapsuleConfig;
class IDescribableItem;
class InventoryItemDescriptionUiHandler;
class LuiButton;

class ObtainedItemsPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _scrollView, _obtainedItemsParent, _itemTile, _defaultTitle, _titleText,
           _fxContainer, _checkRewardsControllerAction)
  using Action = std::function<void()>;
  using Items = std::vector<std::pair<Ref<IDescribableItem>, int>>;

  // At least one. An empty title is the usual one.
  void Initialize(const Items& items, Action onPopupClosed, bool showRarityFx, const std::string& title,
                  bool closeWhenClickingOverlay);

  void OnDestroyed() override;

 private:
  Ref<engine::ScrollView> _scrollView;
  Ref<engine::SceneObject> _obtainedItemsParent;
  engine::AssetRef<engine::SceneObject> _itemTile;
  engine::LocalizedText _defaultTitle;
  Ref<engine::Label> _titleText;
  Ref<engine::Image> _fxContainer;                         // rays, seen for something rare
  Ref<engine::InputAction> _checkRewardsControllerAction;  // has a gamepad look at the tiles

  std::vector<Ref<DescribableItemIcon>> _rewardIcons;
  std::string _screenName;

  void FillTiles(const Items& items);
  Routine ShowBeginning();
  void Celebrate(const Items& items, bool showRarityFx);
  void CheckRewardsDetails(const engine::InputContext& context);
};

class ObtainedSingleItemPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _itemDescription, _fxContainer)
  using Action = std::function<void()>;

  void Initialize(const Ref<IDescribableItem>& item, bool showRarityFx, int currentEquippedGearsOfSet,
                  Action onPopupClosed);

 private:
  Ref<InventoryItemDescriptionUiHandler> _itemDescription;
  Ref<engine::Image> _fxContainer;  // rays, seen for something rare

  void Describe(const Ref<IDescribableItem>& item, int currentEquippedGearsOfSet);
};

// Celebrates a character's new star.
class StarUpPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _starUpgradeUi, _fxParent)
  void Initialize(int starLevel, const std::string& text);

 private:
  Ref<CharacterStarUpgradeUi> _starUpgradeUi;
  Ref<engine::Image> _fxParent;
};

// Opens a bundle, unless the player has seen enough.
class LootCapsulePopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _capsuleParent, _skipButton)
  OPERATIONS(engine::Component, OnSkipAnimation)
  using Action = std::function<void()>;

  void Initialize(const Ref<GearCapsuleConfig>& capsule, Action onAnimationFinished);
  void OnSkipAnimation() { End(); }

  void OnDestroyed() override;

 private:
  Ref<engine::SceneObject> _capsuleParent;
  Ref<LuiButton> _skipButton;

  Ref<GearCapsuleConfig> _capsuleConfig;
  Action _onAnimationFinished;

  Routine OpenCapsule(Ref<engine::SceneObject> capsule);
  Routine LetSkip();
  void End();
};

}  // namespace game
