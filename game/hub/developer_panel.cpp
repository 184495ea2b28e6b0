#include "engine/clock.h"
#include "engine/template.h"
#include "engine/ui/controls.h"
#include "game/app/cheat_manager.h"
#include "game/app/push_notifications_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/texts/number_in_text.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/missions/hidden_missions_controller.h"
#include "game/player/player_manager.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

// For whoever works on the game: what one needn't play for. Without the service behind it nothing happens.
class DeveloperPanelUiHandler : public Component {
 public:
  AUTHORED(Component, _levelInput, _timescaleInput)
  OPERATIONS(Component, OnDevCheatTutorialSkip, OnDevCheatSkipLevels, OnDevCheatSkipReaperIntroduction,
             OnDevCheatSkipToEndGame, OnDevCheatCurrency, OnDevCheatGears, OnDevCheatHeal, OnDevCheatDoubleHp,
             OnDevCheatDoubleDamage, OnDevCheatResetDamageAndHpBonuses, OnDevCheatSetTimescale,
             OnDevCheatResetTimescale, IncreaseAttackSpeed, DecreaseAttackSpeed, OnDevCheatBackToMenu,
             OnTestNotification)

  void OnDevCheatTutorialSkip() { Do(&CheatManager::SkipTutorial); }
  void OnDevCheatSkipLevels() {
    if (auto level = NumberIn(_levelInput->Text)) Do(&CheatManager::SkipToLevel, *level);
  }
  void OnDevCheatSkipReaperIntroduction() { Do(&CheatManager::SkipReaperIntroduction, true); }
  void OnDevCheatSkipToEndGame() { Do(&CheatManager::SkipToEndGame); }
  void OnDevCheatCurrency(int amount) { Do(&CheatManager::DevCheatItems, amount); }
  void OnDevCheatGears() { Do(&CheatManager::DevCheatGetAllGears); }

  void OnDevCheatHeal() { Do(&CheatManager::HealBackToFull); }
  void OnDevCheatDoubleHp() { Do(&CheatManager::DoubleHp); }
  void OnDevCheatDoubleDamage() { Do(&CheatManager::DoubleDamage); }
  void OnDevCheatResetDamageAndHpBonuses() { Do(&CheatManager::ResetDamageAndHpBonuses); }
  void OnDevCheatSetTimescale() {
    if (auto timescale = NumberIn(_timescaleInput->Text)) Do(&CheatManager::SetTimescale, *timescale);
  }
  void OnDevCheatResetTimescale() { Do(&CheatManager::ResetTimescale); }
  void IncreaseAttackSpeed() { ChangeAttackSpeed(10); }
  void DecreaseAttackSpeed() { ChangeAttackSpeed(-10); }

  void OnDevCheatBackToMenu() {
    if (!Managers::CheatManager) return;
    Managers::SaveManager->SaveCurrentProgressionInLocal();
    Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
    Managers::SceneLoad->LoadSceneAsync("StartScreen", true);
  }

  // One of each kind, soon. The third takes the place of the first.
  void OnTestNotification() {
    using Type = PushNotificationType;
    using Period = PushReminderPeriod;
    auto schedule = [](auto type, auto period, double seconds) {
      auto time = GameClock.LocalNow() + Duration::OfSeconds(seconds);
      Managers::PushNotifications->ScheduleNotification(type, period, time);
    };
    schedule(Type::IdleRewardsFull, Period::None, 15);
    schedule(Type::DailyRewardAvailable, Period::Day1RandomReminder, 30);
    schedule(Type::WeeklyChallengeUpdated, Period::Day2RandomReminder, 60);
    schedule(Type::ExplorePortal, Period::Day5RandomReminder, 75);
  }

 private:
  Ref<TextInput> _levelInput, _timescaleInput;

  static void ChangeAttackSpeed(float change) {
    if (!Managers::CheatManager) return;
    CurrentPlayerFighter()->Attributes.AddToAdditiveModifiers(AttributeType::AttackSpeed, change,
                                                              ModifierLifetime::Temporary);
  }

  template <class... Arguments, class... Given>
  static void Do(void (CheatManager::*cheat)(Arguments...), Given... arguments) {
    if (Managers::CheatManager) ((*Managers::CheatManager).*cheat)(arguments...);
  }
};
REGISTER_TYPE(DeveloperPanelUiHandler);

// Missions that nobody sees, one after the other.
class DebugHiddenMissionUi : public Component {
 public:
  AUTHORED(Component, button)
  OPERATIONS(Component, OnButtonClicked)

  void OnEnabled() override { Initialize(); }
  void OnButtonClicked() {
    auto mission = Managers::Progression->HiddenMissions->CurrentMission();
    if (!Managers::CheatManager || !mission) return;
    mission->DevCheatValidateMission();
    mission->ClaimRewards("AutoClaim", false, false);
    Initialize();
  }

 private:
  Ref<LuiButton> button;

  void Initialize() {
    if (auto mission = Managers::Progression->HiddenMissions->CurrentMission())
      button->InitializeContentWithText("HiddenMission Claim : " + mission->Config->AssetName() + " ",
                                        !mission->AreRewardsClaimed());
  }
};
REGISTER_TYPE(DebugHiddenMissionUi);

}  // namespace game
