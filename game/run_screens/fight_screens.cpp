#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/run_screens/boss_title_ui_handler.h"
#include "game/run_screens/loot_choices_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

// What the scene's screens show for a fight.

namespace game {

void FightersManager::OpenLootChoices(std::vector<std::shared_ptr<IDescribableItem>> items,
                                      std::function<void()> onChoiceSelected, int remainingRerolls,
                                      bool playRevealAnimation, RandomRunUpgradeCategory category) {
  Managers::GlobalUi->ShowSceneView(LuiViewType::LootChoices);
  Managers::GlobalUi->GetSceneView(LuiViewType::LootChoices)
      .Get<LootChoicesUiHandler>()
      .Initialize(std::move(items), std::move(onChoiceSelected), remainingRerolls, playRevealAnimation,
                  category);
}

void FightersManager::ShowBossName(const std::string& name) {
  auto& title = Managers::GlobalUi->CurrentSceneController()->Owner().GetInChildren<BossTitleUiHandler>();
  title.Owner().SetActive(true);
  title.Initialize(name);
}

}  // namespace game
