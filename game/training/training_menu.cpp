/*
 * Restores the player's settings and texts when the scene starts, then answers the menu and lets
 * objects in the room be read about. TrainingMenu waits for its two operations: Talk plays a
 * dialog sequence under a time stop, and Leave asks before the world quits. Curiosity hands its
 * authored icon, texts and rarity to the tooltip through IDescribableItem.
 */
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/settings_manager.h"
#include "game/combat/rarity.h"
#include "game/core/managers.h"
#include "game/core/texts/describable.h"
#include "game/core/texts/localization_manager.h"
#include "game/hub/dialogs/dialogs.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

// What the training room's menu does.

namespace game {

using namespace engine;

class TrainingMenu : public Component {
 public:
  AUTHORED(Component, _welcome, _dialog, _leaveQuestion)
  OPERATIONS(Component, Talk, Leave)

  // The game begins here: what the player chose the last time holds again.
  void OnStarted() override {
    if (Managers::Settings) Managers::Settings->HandlePlayerPrefs();
    // Comes before _welcome.Text() below, so that the greeting is looked up after the update.
    if (Managers::Localization) Managers::Localization->UpdateLocalization();
    if (!Managers::GlobalUi) return;
    Managers::GlobalUi->ToggleBlackOverlay(true, true);
    Managers::GlobalUi->ToggleBlackOverlay(false, false);
    Managers::GlobalUi->DisplayNotification(_welcome.Text());
    if (Managers::Localization) Managers::Localization->ShowMachineTranslatedSorryPopupIfNecessary();
  }

  // If the component is disabled before TalkInPeace reaches its own release, the time stop is let
  // go here.
  void OnDisabled() override { _timeStop.Set(false); }

  void Talk() { StartRoutine(TalkInPeace()); }

  void Leave() {
    // Quitting happens only inside the callback; opening the popup changes nothing yet.
    Managers::GlobalUi->OpenYesNoPopup(_leaveQuestion.Text(), [] { World::Current().Quit(); }, {});
  }

 private:
  LocalizedText _welcome, _leaveQuestion;
  Ref<DialogSequenceConfig> _dialog;
  TimeStop _timeStop;

  Routine TalkInPeace() {
    Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
    _timeStop.Set(true);  // whatever goes on in the room waits
    // The routine is suspended until the dialogs are over, so the release below comes after the
    // last of them.
    co_await Managers::GlobalUi->StartDialogs(_dialog, true);
    _timeStop.Set(false);
  }
};
REGISTER_TYPE(TrainingMenu);

// Something in the room that the player can read about.
class Curiosity : public Component, public IDescribableItem {
 public:
  AUTHORED(Component, _icon, _name, _description, _rarity)
  OPERATIONS(Component, Describe)

  std::string Name() const override { return _name.Text(); }
  Ref<Sprite> Icon() const override { return _icon; }
  std::string AnalyticsName() const override { return Owner().Name; }
  std::string Description() const override { return _description.Text(); }
  RarityBaseEnum Rarity() const override { return _rarity; }

  void Describe() { Managers::GlobalUi->DisplayStatusDescriptionTooltip(this, Owner()); }

 private:
  Ref<Sprite> _icon;
  LocalizedText _name, _description;
  RarityBaseEnum _rarity = RarityBaseEnum::Common;
};
REGISTER_TYPE(Curiosity);

}  // namespace game
