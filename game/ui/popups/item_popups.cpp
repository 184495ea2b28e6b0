#include "game/ui/popups/item_popups.h"

#include <algorithm>

#include "engine/animation/animator.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_items.h"
#include "game/progression/progression_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/inventory_item_description_ui_handler.h"
#include "game/ui/items/star_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ObtainedItemsPopup);
REGISTER_TYPE(ObtainedSingleItemPopup);
REGISTER_TYPE(StarUpPopup);
REGISTER_TYPE(LootCapsulePopup);

namespace {
// Rays behind the popup, and the world around it shines.
void ShowHighlight(Graphic& rays, RarityBaseEnum rarity, bool playSound = true) {
  constexpr float Alpha = 0.35f;
  rays.Color = Constants::ColorThemes().GetTextRarityColor(rarity).WithAlpha(Alpha);
  rays.Owner().SetActive(true);
  auto* camera = Drawing::Exists() ? Drawing::Current().MainCamera() : nullptr;
  if (camera)
    Managers::Fx->DisplayFullscreenHighlightRarityFx(camera->Owner(), camera->Owner().Position(), rarity,
                                                     playSound);
}
LuiPopup& FrameOf(const Component& content) { return *content.Owner().FindInParents<LuiPopup>(); }

void CallWhenClosed(LuiPopup& popup, std::function<void()> call) {
  if (call) popup.OnPopupClosedCallback += {&popup, std::move(call)};
}
}  // namespace

// Several.

void ObtainedItemsPopup::Initialize(const Items& items, Action onPopupClosed, bool showRarityFx,
                                    const std::string& title, bool closeWhenClickingOverlay) {
  FillTiles(items);
  StartRoutine(ShowBeginning());
  CallWhenClosed(FrameOf(*this), std::move(onPopupClosed));
  FrameOf(*this).CloseWhenClickingOverlay = closeWhenClickingOverlay;
  _titleText->Text = title.empty() ? _defaultTitle.Text() : title;
  Celebrate(items, showRarityFx);
  _screenName = UiUtils::GetParentScreenName(Owner());
  Managers::PlayerInputs->RegisterControllerUiAction(_screenName, _checkRewardsControllerAction,
                                                     {this, &ObtainedItemsPopup::CheckRewardsDetails});
}

void ObtainedItemsPopup::FillTiles(const Items& items) {
  auto tiles = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(*_obtainedItemsParent, _itemTile,
                                                                          static_cast<int>(items.size()));
  for (size_t i = 0; i < tiles.size(); ++i) {
    auto& [item, amount] = items[i];
    if (auto* gear = dynamic_cast<IDescribableGear*>(item.Get()))
      tiles[i]->InitializeWithGear(gear, false, {}, true);
    else
      tiles[i]->Initialize(item, amount);
    tiles[i]->Owner().FindOrAdd<LuiScrollRectCellNavigation>();
    _rewardIcons.emplace_back(tiles[i]);
  }
}

Routine ObtainedItemsPopup::ShowBeginning() {
  co_await NextFrame();
  _scrollView->SetVerticalPosition(1);
}

void ObtainedItemsPopup::Celebrate(const Items& items, bool showRarityFx) {
  auto orderOf = [](auto& entry) {
    auto rarity = entry.first->Rarity();
    return rarity == RarityBaseEnum::None ? -1 : OrderOf(rarity);
  };
  auto rarest =
      items.empty() ? RarityBaseEnum::None : std::ranges::max_element(items, {}, orderOf)->first->Rarity();
  if (showRarityFx && rarest != RarityBaseEnum::None)
    ShowHighlight(*_fxContainer, rarest);
  else
    Managers::SoundManager->PlayRewardObtainedSound();
  Managers::Fx->HapticFeedback(HapticFeedbackType::Light);
}

void ObtainedItemsPopup::CheckRewardsDetails(const InputContext& context) {
  auto* button = _rewardIcons.empty() ? nullptr : _rewardIcons.front()->Find<Button>();
  if (button && context.Phase == InputPhase::Performed) button->Select();
}

void ObtainedItemsPopup::OnDestroyed() {
  Managers::PlayerInputs->UnregisterControllerUiAction(_screenName, _checkRewardsControllerAction,
                                                       {this, &ObtainedItemsPopup::CheckRewardsDetails});
}

// One.

void ObtainedSingleItemPopup::Initialize(const Ref<IDescribableItem>& item, bool showRarityFx,
                                         int currentEquippedGearsOfSet, Action onPopupClosed) {
  CallWhenClosed(FrameOf(*this), std::move(onPopupClosed));
  Describe(item, currentEquippedGearsOfSet);
  if (showRarityFx && item->Rarity() != RarityBaseEnum::None) ShowHighlight(*_fxContainer, item->Rarity());
}

void ObtainedSingleItemPopup::Describe(const Ref<IDescribableItem>& item, int currentEquippedGearsOfSet) {
  auto* object = item.Get();
  if (auto* gear = dynamic_cast<IDescribableGear*>(object)) {
    auto player = Managers::Player->Player();
    _itemDescription->ShowGearDescription(player ? player->Fighter() : Ref<FighterEntity>(), gear,
                                          currentEquippedGearsOfSet);
  } else if (auto* pet = dynamic_cast<BattlePetController*>(object)) {
    _itemDescription->ShowBattlePetDescription(*pet);
  } else if (auto* config = dynamic_cast<BattlePetConfig*>(object)) {
    _itemDescription->ShowBattlePetDescription(*Managers::Progression->Pets->BattlePets.At(config->Id()));
  } else if (auto* slot = dynamic_cast<BattlePetSlotController*>(object); slot && slot->EquippedBattlePet()) {
    _itemDescription->ShowBattlePetSlotDescription(*slot);
  } else {
    _itemDescription->ShowItemDescription(item);
  }
}

// A star.

void StarUpPopup::Initialize(int starLevel, const std::string& text) {
  _starUpgradeUi->Initialize(starLevel, true, text);
  ShowHighlight(*_fxParent, RarityBaseEnum::Rare, false);
  Managers::SoundManager->PlayCelebrateSound();
}

// A bundle.

void LootCapsulePopup::Initialize(const Ref<GearCapsuleConfig>& capsule, Action onAnimationFinished) {
  _capsuleConfig = capsule;
  _onAnimationFinished = std::move(onAnimationFinished);
  _skipButton->Owner().SetActive(false);
  StartRoutine(LetSkip());
  StartRoutine(OpenCapsule(&Instantiate(*capsule->AnimatedCapsuleUi(), _capsuleParent.Get())));
}

Routine LootCapsulePopup::LetSkip() {
  co_await RealSeconds(1);
  _skipButton->Owner().SetActive(true);
  if (ShowsFocus()) _skipButton->Button()->Select();
}

Routine LootCapsulePopup::OpenCapsule(Ref<SceneObject> capsule) {
  constexpr const char* OPEN_CAPSULE_ANIMATION_NAME = "decorruption";
  constexpr double Overlap = 0.5;  // with what comes out
  co_await RealSeconds(1);
  auto& animator = capsule->GetInChildren<Animator>();
  animator.Play(OPEN_CAPSULE_ANIMATION_NAME);
  co_await RealSeconds(animator.StateLength() - Overlap);
  End();
}

void LootCapsulePopup::End() {
  if (auto onFinished = std::exchange(_onAnimationFinished, {})) onFinished();
  StopAllRoutines();
  FrameOf(*this).CloseWhenAllowed();
}

void LootCapsulePopup::OnDestroyed() {
  if (_capsuleConfig) _capsuleConfig->ReleaseCapsuleAssetReference();
}

}  // namespace game
