#pragma once

#include "engine/enum_names.h"
#include "game/core/managers.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_modifiers_config.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"

namespace game {

// A run as long as it exists. What it changes of its fights stands in its set-up.
struct TestRun : RunManager {
  TestRun() { Managers::Run = this; }
  ~TestRun() override { Managers::Run = _before; }

  game::CurrentRunState State = game::CurrentRunState::InRun;
  Ref<game::RunBonusesConfig> Bonuses;
  Ref<game::RunModifiersConfig> Modifiers;

  // Makes a set-up of one room. `specifics` are further fields of the run's own config.
  RunSetupController& Make(const std::string& specifics = R"("_id": "TestRun")") {
    auto& assets = engine::Assets::Current();
    assets.AddJson("test_run", R"({"TestRun": {"type": "RunSpecificConfig", )" + specifics + R"(},
        "TestWay": {"type": "RunBlueprintConfig", "_commonConfig": "TestRules",
          "_areasConfig": [{"_commonConfig": "TestArea", "_subAreas": [{}]}]},
        "TestArea": {"type": "RunAreaCommonConfig"},
        "TestRules": {"type": "RunBlueprintCommonConfig", "_additionalEnemyHpPercentPerScalingLevel": [0, 40, 80],
          "_additionalEnemyHpPercentPerLevelAfterMax": 30}})");
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("TestWay"),
                                   assets.Load<RunSpecificConfig>("TestRun"), {});
    RunSetup = std::make_shared<RunSetupController>(components, std::vector<RunModifierType>(), nullptr);
    RunSetup->AreasSetups[0].SubAreas[0].RoomSetups.emplace_back(std::vector<Ref<RoomSetupConfig>>());
    return *RunSetup;
  }

  // "Spitter 14", "Skill Bolt 50"
  std::vector<std::string> Counted() const {
    std::vector<std::string> all;
    auto add = [&](const std::string& source, int amount) {
      all.push_back(source + " " + std::to_string(amount));
    };
    for (const auto& [enemy, damage] : RunStats.RoomDamageByEnemy) add(enemy, damage);
    for (const auto* counts : {&RunStats.RoomDamageByPlayer, &RunStats.StatusStacksAppliedByPlayer})
      for (const auto& [source, amount] : *counts)
        add(std::string(engine::NameOf(source.DamageSourceType)) + " " + source.DamageSourceName, amount);
    return all;
  }

  game::CurrentRunState CurrentRunState() const override { return State; }
  const Ref<game::RunBonusesConfig>& RunBonusesConfig() const override { return Bonuses; }
  const Ref<game::RunModifiersConfig>& RunModifiersConfig() const override { return Modifiers; }
  void RunEndDefeat(bool) override { State = CurrentRunState::Defeat; }
  void ApplyPlayerRunModifierStatuses() override {}

 private:
  Ref<RunManager> _before = Managers::Run;
};

}  // namespace game
