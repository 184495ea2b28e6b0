#include "game/app/start/shortcut.h"

#include "engine/app/app.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/start/start_screen_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/live/red_notifications_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/save/full_save.h"

namespace game {

using namespace engine;

REGISTER_TYPE(Shortcut);

Routine Shortcut::Take() {
  Managers::Settings->HandlePlayerPrefs();
  Managers::Localization->UpdateLocalization();
  co_await LoadProgress();  // at once, as long as nothing comes from a cloud
  Managers::Player->InitializePlayer();
  auto run = Managers::SaveManager->GetOngoingRunData();
  if (run && Managers::Run->ResumeRun(*run)) co_return;
  if (run) Managers::SaveManager->SetOngoingRunAside();
  World::Current().LoadScene(App::Current().FirstScene());
}

Routine Shortcut::LoadProgress() {
  auto& saves = *Managers::SaveManager;
  co_await saves.LoadSavedData();
  // The save of a newer game stays closed, and what is done without it is forgotten.
  Managers::Progression->Initialize(saves.FullSave ? *saves.FullSave : SerializableFullSaveState());
  Managers::RedNotifications->Initialize();
  if (!saves.FullSave) co_return;
  saves.HasInitializedProgressionObjects = true;
  StartScreenManager::ApplySaveUpgrades();
  Managers::CashShop->InitializeStore();
  saves.AllowSaving(SaveBlock::Upgrade);
  saves.WriteDefaultSaveFile();
}

}  // namespace game
