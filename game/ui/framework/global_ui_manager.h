#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/assets.h"
#include "engine/event.h"
#include "engine/ordered_map.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/selectable.h"
#include "game/core/engine_types.h"
#include "game/story/dialogs/global_dialog_settings.h"
#include "game/ui/framework/inputs_hold.h"
#include "game/ui/framework/lui_view.h"

namespace game {

class CharacterDetailsUiHandler;
class CharacterProgressionConfig;
class CashShopItemConfig;
class DescribableItemTooltipUiHandler;
class DialogSequenceConfig;
class GearCapsuleConfig;
class IDescribableItem;
class LuiButton;
class LuiPopup;
class NotificationUiHandler;
class RewardConfig;
enum class School;
enum class SequenceModificationType;
struct SequenceAlterationRequiredInputResult;

// An open screen, as both stacks know it.
struct LuiDisplayedScreen {
  Ref<ILuiScreen> Screen;
  std::optional<engine::Handler<>> SelectDefaultButton;  // in place of the screen's own
  std::optional<engine::Handler<>> AdditionalCloseBehaviour;
  bool BlockBackNavigation = false;
  Ref<engine::Selectable> LastSelectedButton;  // when another screen was opened over this one
};

// The panels that describe what was pressed, one for each kind of thing.
struct ContextualTooltips {
  AUTHORED(engine::None, Affix, Skill, Status, Passive, BiElem)
  Ref<DescribableItemTooltipUiHandler> Affix, Skill, Status, Passive, BiElem;
};

// All screens of the game go through it: which one has the focus, what the back action closes, who waits for
// a button. It also has the layers that lie over every scene.
class GlobalUiManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _baseEventSystem, _tutorialEventSystem, _noInputsEventSystem, _inputBlocker,
           _loader, _blackOverlay, _blackOverlayImage, _cutsceneBorders, _foregroundText, _notification,
           _popupCanvas, _debugText, _yesNoPopup, _simplePopup, _simpleBlockingPopup, _comingSoonPopup,
           _itemDescriptionPopup, _obtainedItemsPopup, _lootCapsulePopup, _starUpPopup,
           _sequenceModificationPopup, _schoolSelectionPopup, _attributesDetailsPopup, _characterDetailsPopup,
           _cashShopConfirmPurchasePopup, DialogSettings, _contextualTooltips, _contextualTooltipsBackground,
           _corruptedNumberSprites)
  OPERATIONS(engine::Component, HideAllTooltips, OnTooltipOverlayClicked, TriggerScriptEvent)
  using Action = std::function<void()>;

  // Views.
  void RegisterLuiController(LuiViewsController& controller, bool isGlobalController);
  const Ref<LuiViewsController>& GlobalController() const { return _globalController; }
  const Ref<LuiViewsController>& CurrentSceneController() const { return _currentSceneController; }
  void ShowSceneView(LuiViewType viewType, Action onViewClosed = {});
  LuiView& GetSceneView(LuiViewType viewType) const;

  // Open screens and the focus.
  void RegisterOpenedScreen(ILuiScreen& screen);
  void UnregisterClosedScreen(const ILuiScreen& screen);
  void RestoreFocus();        // to the control from which another screen was opened, else to the default
  bool CloseCurrentScreen();  // the back action; false when there was nothing to close
  LuiDisplayedScreen& CurrentDisplayedScreen() const;
  std::string CurrentScreenName() const;  // empty while none is open
  void RegisterLastSelectedButton();
  void ShowSelection();  // to whoever uses keys
  // These mean the screen that the page lies on, whatever covers it.
  void RegisterSelectDefaultButtonOverride(const engine::Component& page, engine::Handler<> select);
  void UnregisterSelectDefaultButtonOverride(const engine::Handler<>& select);
  void RegisterCloseScreenAdditionalBehaviour(const engine::Component& page, engine::Handler<> behaviour);
  void UnregisterCloseScreenAdditionalBehaviour(const engine::Handler<>& behaviour);

  // What it hears. Whoever wants it to hear less has an InputsHold.
  UiInputsState CurrentUiInputsState = UiInputsState::Base;
  void ChangeInputsHold(UiInputsState before, UiInputsState now);
  void LeavePauses();  // what stops time, and the player could leave

  // What scripts wait for. There is one listener for each name.
  void RegisterScriptEventCallback(const std::string& eventName, Action callback);
  void UnregisterScriptEventCallback(const std::string& eventName);
  void TriggerScriptEvent(const std::string& eventName);

  engine::OrderedMap<std::string, Ref<LuiButton>> ButtonsById;
  LuiButton* ButtonOf(const std::string& id) const;  // null when none is there

  // Over everything.
  void ToggleInputBlocker(bool toggle);
  void ToggleCutsceneBorders(bool toggle);
  // In real time. Behind the black nobody hears or opens anything.
  void FadeToBlack() { ToggleBlackOverlay(true, false); }
  void FadeFromBlack() { ToggleBlackOverlay(false, false); }
  virtual void ToggleBlackOverlay(bool toggle, bool instant);
  void SetBlackOverlayColor(engine::Color color);
  void ToggleLoader(bool toggle);
  void ShowForegroundText(const std::string& text);
  void HideForegroundText();
  void DisplayNotification(const std::string& text);  // they wait for each other

  // Popups.
  engine::SceneObject& InstantiatePopup(const engine::AssetRef<engine::SceneObject>& popup);
  engine::SceneObject& InstantiatePopup(const std::string& assetKey) {
    return InstantiatePopup(engine::AssetRef<engine::SceneObject>(assetKey));
  }
  void RegisterOpenedPopup(LuiPopup& popup);
  void PopupClosed(LuiPopup& popup);
  void CloseAllPopups();
  bool IsPopupOpen() const;
  bool IsMenuOpen() const;     // a popup or a view over the game
  LuiPopup* TopPopup() const;  // null while none is open
  const Ref<engine::SceneObject>& PopupCanvas() const { return _popupCanvas; }
  // What the player has just pressed for opens at once. Everything else waits in the queue until he has his
  // hands free, and for what came before it. An answer that took its time does so only if he has turned to
  // other things.
  void AddPopupOpenerToQueue(Action popupOpener);
  void OfferInThisScene(Action popupOpener);  // the same; whoever leaves before is asked when he is back
  void OpenNextPopupInQueue();                // without waiting for the last one
  void OpenLateAnswer(Action popupOpener);
  bool HasPlayerHandsFree() const;
  void ForgetPopups();  // they belong to a save that is left

  void OpenSimpleBlockingPopup(const std::string& message);
  virtual void OpenSimplePopup(const std::string& message, Action onOkay = {});
  void OpenYesNoPopup(const std::string& message, Action onYes, Action onNo);
  void OpenYesNoPopup(const std::string& message, Action onYes, Action onNo, const std::string& yesText,
                      const std::string& noText);
  void OpenComingSoonPopup() { InstantiatePopup(_comingSoonPopup); }

  // What the player has got, at least one thing. An empty title is the usual one.
  using ObtainedItems = std::vector<std::pair<Ref<IDescribableItem>, int>>;
  virtual Ref<LuiPopup> OpenObtainedItemsPopup(const ObtainedItems& items, Action onPopupClosed,
                                               bool showBigRarityFx, const std::string& customTitle);
  Ref<LuiPopup> OpenObtainedItemsPopup(const std::vector<RewardConfig>& rewards, Action onPopupClosed,
                                       bool showBigRarityFx, const std::string& customTitle);
  void OpenItemDescription(const RewardConfig& reward);
  void OpenItemDescription(const Ref<IDescribableItem>& item, bool showBigRarityFx,
                           int currentGearsOfSetAmount, Action onPopupClosed);
  // Opens a bundle, and then shows what was in it.
  void OpenLootCapsulePopup(const Ref<GearCapsuleConfig>& capsule, const ObtainedItems& gears);
  void OpenStarUpPopup(int starLevel, const std::string& starDescription);
  void OpenSequenceModificationPopup(SequenceModificationType modificationType);
  void OpenSchoolSelection(std::function<void(const SequenceAlterationRequiredInputResult&)> onSelected,
                           Action onCanceled, const std::vector<School>& validSchools);
  // It tells when he is bought there.
  Ref<CharacterDetailsUiHandler> OpenCharacterDetailsPopup(const Ref<CharacterProgressionConfig>& character);
  void OpenCashShopConfirmPurchasePopup(const Ref<CashShopItemConfig>& item);
  void OpenAttributesDetailsPopup() { InstantiatePopup(_attributesDetailsPopup); }

  // Tooltips, beside what was pressed. There is one at a time, and none for no item.
  void DisplaySkillDescriptionTooltip(const IDescribableItem* skill,
                                      const engine::SceneObject& pressPosition);
  void DisplayAffixDescriptionTooltip(const IDescribableItem* affix,
                                      const engine::SceneObject& pressPosition);
  void DisplayStatusDescriptionTooltip(const IDescribableItem* status,
                                       const engine::SceneObject& pressPosition);
  void DisplayPassiveDescriptionTooltip(const IDescribableItem* passive,
                                        const engine::SceneObject& pressPosition);
  void DisplayBiElemDescriptionTooltip(const IDescribableItem* biElem,
                                       const engine::SceneObject& pressPosition);
  void HideAllTooltips();
  void ToggleTooltipBlackBackground(bool toggle);
  void OnTooltipOverlayClicked() { HideAllTooltips(); }

  // Dialogs: see DialogPlayer.
  Routine StartDialogs(Ref<DialogSequenceConfig> dialogSequenceConfig, bool activateInputsAfterDialog);
  Ref<GlobalDialogSettings> DialogSettings;

  // A corrupted number, with a digit in each image, beginning with the highest. What has no room is left out,
  // and 0 takes one image only.
  void FillWithCorruptedNumbers(int number, const std::vector<Ref<engine::Image>>& images) const;

  engine::Json DescribeScreens() const;

  void OnCreated() override;
  void OnUpdate() override;

 private:
  using DisplayedScreenPtr = std::shared_ptr<LuiDisplayedScreen>;
  using Stack = std::vector<DisplayedScreenPtr>;

  Ref<engine::Dispatcher> _baseEventSystem, _tutorialEventSystem, _noInputsEventSystem;
  Ref<engine::SceneObject> _inputBlocker;
  Ref<LuiView> _loader, _blackOverlay, _cutsceneBorders;
  Ref<engine::Image> _blackOverlayImage;
  Ref<engine::Label> _foregroundText, _debugText;
  Ref<NotificationUiHandler> _notification;
  Ref<engine::SceneObject> _popupCanvas;
  engine::AssetRef<engine::SceneObject> _yesNoPopup, _simplePopup, _simpleBlockingPopup, _comingSoonPopup,
      _itemDescriptionPopup, _obtainedItemsPopup, _lootCapsulePopup, _starUpPopup, _sequenceModificationPopup,
      _schoolSelectionPopup, _attributesDetailsPopup, _characterDetailsPopup, _cashShopConfirmPurchasePopup;
  ContextualTooltips _contextualTooltips;
  Ref<engine::SceneObject> _contextualTooltipsBackground;
  std::vector<Ref<engine::Sprite>> _corruptedNumberSprites;  // by digit

  Ref<LuiViewsController> _globalController, _currentSceneController;
  Stack _navigableScreensStack;  // views and popups: the last one has the focus
  Stack _backNavigationStack;    // and tooltips: the last one is closed first
  std::vector<Ref<LuiPopup>> _openedPopups;
  engine::OrderedMap<std::string, Action> _scriptEventCallbacks;
  std::array<int, 3> _inputsHolds{};  // by state
  InputsHold _unseen;                 // behind the black overlay

  static void PutOnTop(Stack& stack, const DisplayedScreenPtr& displayed);
  LuiDisplayedScreen* ScreenOf(const engine::Component& page) const;  // null while it isn't open
  void FocusTopScreen();
  void LetTopScreenBeUsed();
  void LeaveScene(const std::string& scene);
  void ForgetSceneController(const std::string& scene);
  engine::Dispatcher& EventSystemOf(UiInputsState state) const;
  void SwitchEventSystem(UiInputsState state);
  template <class Content, class... Arguments>
  Ref<LuiPopup> OpenPopup(const engine::AssetRef<engine::SceneObject>& popup, Arguments&&... arguments);
  void DisplayTooltip(const Ref<DescribableItemTooltipUiHandler>& panel, const IDescribableItem* item,
                      const engine::SceneObject& pressPosition);
};

}  // namespace game
