#pragma once

#include <vector>

#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace engine {
class Animator;
}

namespace game {

class CashShopItemConfig;
class CharacterProgressionConfig;
class DescribableItemIcon;
class DisplaySkillDetailsButton;
class LuiButton;
struct ClassPlayStyle;

// Five bars, each with the same number of pips.
class CharacterPlayStyleAttributesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _offenseParent, _survivabilityParent, _mobilityParent, _rangeParent,
           _complexityParent)
  void Initialize(const ClassPlayStyle& playStyle);

 private:
  Ref<engine::SceneObject> _offenseParent, _survivabilityParent, _mobilityParent, _rangeParent,
      _complexityParent;
};

// All about a character of the guild, and how one gets him.
class CharacterDetailsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _name, _title, _description, _splash, _showcase, _playStyleAttributes,
           _characterSkillDisplay, _passiveSkillDisplay, _purchaseParent, _fxContainer, _alreadyOwnedParent,
           _alreadyOwnedTitle, _otherObtainingMethodParent, _otherObtainingMethodTitle,
           _otherObtainingMethodDescription, _purchaseSingleButton, _purchaseSingleTitle,
           _purchaseSingleDescription, _purchaseSingleDescriptionText, _bundleRewards, _purchaseBundleButton,
           _purchaseBundleTitle, _purchaseBundleTitleText, _purchaseBundleDescription,
           _purchaseBundleDescriptionText)
  OPERATIONS(engine::Component, OnPurchaseSingle, OnPurchaseBundle)

  engine::SafeAction<bool> OnPurchaseProcessed;  // whether he was bought

  void Initialize(const Ref<CharacterProgressionConfig>& character);
  void OnPurchaseSingle();
  void OnPurchaseBundle();

  void OnCreated() override;

 private:
  Ref<engine::Label> _name, _title, _description;
  Ref<engine::Image> _splash;
  Ref<engine::Animator> _showcase;  // what he does below
  Ref<CharacterPlayStyleAttributesUiHandler> _playStyleAttributes;
  Ref<DisplaySkillDetailsButton> _characterSkillDisplay, _passiveSkillDisplay;

  // One of three.
  Ref<engine::SceneObject> _purchaseParent, _alreadyOwnedParent, _otherObtainingMethodParent;
  Ref<engine::Label> _alreadyOwnedTitle, _otherObtainingMethodTitle, _otherObtainingMethodDescription;

  Ref<engine::SceneObject> _fxContainer;
  Ref<LuiButton> _purchaseSingleButton;
  Ref<engine::Label> _purchaseSingleTitle, _purchaseSingleDescription;
  engine::LocalizedText _purchaseSingleDescriptionText;
  std::vector<Ref<DescribableItemIcon>> _bundleRewards;
  Ref<LuiButton> _purchaseBundleButton;
  Ref<engine::Label> _purchaseBundleTitle, _purchaseBundleDescription;
  engine::LocalizedText _purchaseBundleTitleText, _purchaseBundleDescriptionText;

  Ref<CharacterProgressionConfig> _character;

  bool IsOwned() const;
  void PlayShowcase();
  void ShowHowToGetHim();
  void ShowOffers();
  void ShowBundleRewards(const CashShopItemConfig& bundle);
  static void InitializePurchaseButton(const Ref<CashShopItemConfig>& item, LuiButton& button);
  void Purchase(const Ref<CashShopItemConfig>& item, bool celebrates);
};

}  // namespace game
