#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_call.h"
#include "game/core/engine_types.h"
#include "game/core/texts/describable.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class BattlePetConfig;
class BattlePetController;
class BattlePetSlotController;
class GearRarityConfig;
class GearSlotConfig;
class IDescribableGear;
class PetSkinConfig;
class StarUiComponent;

enum class OnClickBehaviourType { OpenItemDescription = 0, ScriptCallback = 1, HalcyonEvent = 2 };

// A square tile for anything that the player owns, wears or can win. Lists use their tiles again and again,
// so every way to fill one begins with an empty one. A template has as many of the marks as it needs.
class DescribableItemIcon : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _background, _rarityText, _amountParent, _amount, _highlightedGraphics,
           _checkmarkGraphics, _lockGraphics, _claimableParticles, _unavailableGraphics,
           _gearEquippedGraphics, _gearLockedGraphics, _notification, _petStars, _onClickBehaviour,
           _onClickHalcyonEvent)
  OPERATIONS(engine::Component, OnClick, OpenItemDescription)
  using OnItemClick = std::function<void(const Ref<IDescribableItem>&)>;
  using OnRewardClick = std::function<void(DescribableItemIcon&)>;

  Ref<IDescribableItem> Item;  // empty for an empty place
  RewardConfig Reward;

  // A click describes the item, unless the caller wants to hear of it.
  void Initialize(const Ref<IDescribableItem>& item, int amount, OnItemClick onClick = {});
  void InitializeWithGear(const Ref<IDescribableGear>& gear, bool isEquipped, OnItemClick onClick = {},
                          bool showAmount = false, const Ref<GearRarityConfig>& overriddenRarity = {});
  // With the level of the place; an empty one doesn't hear clicks.
  void InitializeWithGearSlot(const Ref<IDescribableGear>& gear, const GearSlotConfig& slot, bool isEquipped,
                              OnItemClick onClick = {}, const Ref<GearRarityConfig>& overriddenRarity = {});
  void InitializeWithBattlePet(BattlePetController& pet, bool isEquipped, bool isUnlocked,
                               OnItemClick onClick = {});
  void InitializeWithBattlePet(BattlePetConfig& pet, OnItemClick onClick = {});
  void InitializeWithBattlePetSlot(BattlePetSlotController& slot, const Ref<engine::Sprite>& emptySlotSprite,
                                   OnItemClick onClick = {});
  void InitializeWithPetSkin(const PetSkinConfig& skin, bool isEquipped, bool isUnlocked,
                             OnItemClick onClick = {});
  void InitializeWithReward(const RewardConfig& reward, RewardState state, OnRewardClick onClick,
                            bool showClaimableParticles);
  void DisplayEmpty(const Ref<engine::Sprite>& icon, OnItemClick onClick = {});

  void InitializeBottomInfo(const std::optional<std::string>& text);
  void UpdateAmount(int newAmount);
  void UpdateRewardState(RewardState state);
  void UpdateEquippedStatus(bool isEquipped);
  void UpdateGearLockedStatus(bool isLocked);
  void UpdateCheckmarkStatus(bool isChecked);
  void UpdateHighlightStatus(bool isHighlighted);
  void UpdateNotificationStatus(bool hasNews);
  void UpdateParticleStatus(bool isShown);
  void UpdateAvailableStatus(bool isAvailable);

  void OnClick();
  void OpenItemDescription();

 private:
  Ref<engine::Image> _icon, _background;
  Ref<engine::Label> _rarityText;  // its first letter, for those who can't tell the colours
  Ref<engine::SceneObject> _amountParent;
  Ref<engine::Label> _amount;
  Ref<engine::SceneObject> _highlightedGraphics, _checkmarkGraphics, _lockGraphics, _claimableParticles,
      _unavailableGraphics, _gearEquippedGraphics, _gearLockedGraphics, _notification;
  std::vector<Ref<StarUiComponent>> _petStars;  // below one parent, which is there for pets only
  OnClickBehaviourType _onClickBehaviour = OnClickBehaviourType::OpenItemDescription;
  std::vector<engine::UiCall> _onClickHalcyonEvent;

  OnItemClick _onClickScriptCallback;
  bool _showClaimableParticles = false;

  void Reset();
  void CommonInitialization(const Ref<IDescribableItem>& item, const std::optional<std::string>& itemInfo,
                            bool isEquipped, OnItemClick onClick);
  void ShowRarityLetter();
  void ShowStars(int starLevel);
  void ShowLevel(int level);
};

}  // namespace game
