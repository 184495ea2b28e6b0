// The player chooses one of several things, and reads about them.
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/player_skills_data_table.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_components_config.h"
#include "game/run/run_generation.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "game/run_screens/describable_item_tooltip_ui_handler.h"
#include "game/run_screens/linked_statuses_ui_handler.h"
#include "game/run_screens/loot_choices_ui_handler.h"
#include "tests/game/app/test_ads.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class LootChoicesTest : public ScreensTest {
 protected:
  static RunUpgrade Rune(const char* key) {
    return std::make_shared<AffixContext>(CurrentPlayerFighter(), Assets::Current().Load<AffixConfig>(key),
                                          0);
  }
  static SceneObject& View() { return Ui().GetSceneView(LuiViewType::LootChoices).Owner(); }
  static std::string Rarity() {
    return View().ChildAt("safe/cards/card/face/item/rank/rarity")->Get<Label>().Text;
  }
  static LuiButton& TakeButton(int card = 0) { return *Ui().ButtonOf("LootChoice_" + std::to_string(card)); }
  void Offer(RunUpgrades items, int rerolls = 0, std::function<void()> onChosen = {}) {
    Managers::Fighters->OpenLootChoices(std::move(items), std::move(onChosen), rerolls, true,
                                        RandomRunUpgradeCategory::RunBonus);
  }
};

TEST_F(LootChoicesTest, RaritiesClimbInRealTimeBeforeTheCardsTurnOver) {
  Offer({Rune("EmberRune"), Rune("PyreRune")});
  GameClock.scale = 0.1;
  struct Step {
    double seconds;
    const char* rarity;
  };
  for (auto [seconds, rarity] : {Step{0.3, "Common"}, Step{0.5, "Rare"}, Step{1, "Epic"}}) {
    Run(seconds);
    EXPECT_EQ(Rarity(), rarity);
    EXPECT_FALSE(TakeButton().Interactable());
  }
  GameClock.scale = 1;
  Run(2);
  EXPECT_EQ(Rarity(), "Rare");
  EXPECT_TRUE(TakeButton(1).Interactable());
}

TEST_F(LootChoicesTest, AnEmptyOfferEndsAtOnce) {
  int chosen = 0;
  Offer({}, 0, [&] { ++chosen; });
  Run(0.6);
  EXPECT_EQ(chosen, 1);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(LootChoicesTest, AScreenThatComesBetweenTakesNothingAway) {
  int chosen = 0;
  Offer({Rune("EmberRune"), Rune("PyreRune")}, 0, [&] { ++chosen; });
  auto hideFor = [this](double seconds) {
    View().SetActive(false);
    Run(seconds);
    View().SetActive(true);
  };
  Run(2.8);  // they have turned over, but can't be taken yet
  ASSERT_FALSE(TakeButton().Interactable());
  hideFor(1);
  Run(2);
  ASSERT_TRUE(TakeButton().Interactable());
  Tap(TakeButton().Owner());
  hideFor(1);
  Run(2);
  EXPECT_EQ(Screen(), "SkillOrAffixLoot");
}

TEST_F(LootChoicesTest, NobodyTakesACardUnseen) {
  Offer({Rune("EmberRune"), Rune("PyreRune"), Rune("FrostRune")});
  auto tap = [&] {
    Tap(TakeButton().Owner());
    Run(0.1);
  };
  for (int taps = 0; taps < 100 && !TakeButton().Interactable(); ++taps) tap();
  Run(1);
  EXPECT_TRUE(TakeButton().Interactable()) << "none is taken yet";
  tap();
  EXPECT_FALSE(TakeButton().Interactable()) << "what is lit hears";
}

TEST_F(LootChoicesTest, AFingerThatTapsOnThrowsNothingAway) {
  Offer({Rune("EmberRune"), Rune("PyreRune"), Rune("FrostRune")});
  Run(5);
  Vec2 place = MiddleOf(TakeButton(2).Owner());
  place.x -= TakeButton(2).Owner().Find<LayoutRect>()->CurrentSize().x / 4;
  for (int taps = 0; taps < 5; ++taps) {
    Touch(TouchPhase::Began, place);
    Run(0.05);
    Touch(TouchPhase::Ended, place);
    Run(0.15);
  }
  Run(1);
  EXPECT_EQ(Screen(), "SkillOrAffixLoot");
}

TEST_F(LootChoicesTest, AnAdBringsOtherCardsOnceOrGivesTheButtonsBack) {
  auto& assets = Assets::Current();
  RunComponentsConfig components(assets.Load<RunBlueprintConfig>("TwoAreas"),
                                 assets.Load<RunSpecificConfig>("Chapter2Run"),
                                 assets.Load<ARunBiomesPoolConfig>("CellarsThenWashHouse"));
  auto setup = std::make_shared<RunSetupController>(components, std::vector<RunModifierType>(),
                                                    Ref<ProgressionLootsConfig>());
  GenerateRun(*setup, *components.BiomesPool(), School::None);
  setup->SkillsLootPool = Managers::Progression->Guild->CurrentCharacter()->LootableSkills;
  auto& upgrades = *(setup->RunRandomUpgrades = std::make_shared<RunRandomUpgradesController>(
                         setup->BlueprintCommonConfig().RandomUpgradesConfig()));
  upgrades.RemainingRerolls = 2;
  Managers::Run->RunSetup = setup;
  TestAds ads;

  Offer({Rune("EmberRune"), Rune("FrostRune")}, 2);
  Run(4);
  Tap("others");
  EXPECT_FALSE(TakeButton().Interactable());
  ads.End();
  EXPECT_TRUE(TakeButton().Interactable());
  Run(0.2);
  Tap("others");
  Tap("others");
  EXPECT_EQ(ads.Shown, 2);
  ads.Reward();
  Run(3);
  EXPECT_EQ(upgrades.RemainingRerolls, 1);
  EXPECT_TRUE(TakeButton().Interactable());
  EXPECT_FALSE(View().ChildAt("safe/others")->IsActive());
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(LootChoicesTest, APanelTellsWhatItsKindHas) {
  auto fighter = CurrentPlayerFighter();
  auto& object = Show(R"({"template": "RunItemPanel"})");
  auto& panel = object.Get<DescribableItemTooltipUiHandler>();
  auto read = [&](const IDescribableItem& item) {
    panel.ShowItemDescription(item);
    std::string shown;
    for (const char* part : {"rank/rarity", "rank/cooldown"})
      shown += object.ChildAt(std::string("item/head/texts/") + part)->IsActive() ? "x" : ".";
    for (const char* part : {"first", "second"})
      shown += object.ChildAt(std::string("item/schools/") + part)->IsActive() ? "x" : ".";
    for (auto* button : object.FindAll<DisplayStatusDetailsButtonUiHandler>())
      shown += button->Owner().IsActive() ? "s" : "";
    return shown;
  };
  auto skill = [&](const char* key, SkillType type) {
    return SkillContext(fighter, Assets::Current().Load<SceneObject>(key)->Find<SkillCore>(), 0, type);
  };
  EXPECT_EQ(read(skill("DiceSkill", SkillType::WeaponSkill)), "x.x.ss");  // it names three
  EXPECT_EQ(read(skill("BlinkSkill", SkillType::CharacterAbility)), "....");
  EXPECT_EQ(read(*Assets::Current().Load<StatusCore>("BroadBack")), "....");
  auto twin = Managers::Player->PlayerBiElemConfigs()->GetBiElemConfig("Firedamp");
  EXPECT_EQ(read(SkillContext(fighter, twin->BiElemPrefab().Load(), 0, SkillType::BiElem)).substr(0, 4),
            "xxxx");
}

// Whatever the player can read about, in every language.
TEST_F(LootChoicesTest, EverythingHasAPictureAndNoTokenThatNobodyReplaced) {
  auto fighter = CurrentPlayerFighter();
  std::vector<std::string> left;
  auto check = [&](const IDescribableItem& item) {
    auto* ofFighter = dynamic_cast<const IDescribableFighterItem*>(&item);
    std::string text = ofFighter ? ofFighter->GetDescription(fighter) : item.Description();
    if (text.empty() || text.find_first_of("{}") != text.npos) left.push_back(item.Name() + ": " + text);
    if (!item.Icon()) left.push_back(item.Name() + " has no picture");
  };
  auto checkAll = [&](const std::vector<Ref<StatusCore>>& statuses) {
    for (const auto& status : statuses) check(*status);
  };
  for (int language : {0, 1}) {
    Managers::Localization->SelectLocale(language);
    for (const auto& [id, character] : Managers::Progression->Guild->Characters)
      for (const auto& skill : character->Config->InGameElementsReference.Load()->ClassSkills->Data()) {
        check(SkillContext(fighter, skill, 0, SkillType::WeaponSkill));
        checkAll(skill->GetLinkedStatuses(fighter));
      }
    for (const auto& rune : Managers::DataTables->Affixes.Load()->Data()) {
      AffixContext context(fighter, rune, 0);
      check(context);
      checkAll(context.Affix->GetLinkedStatuses(fighter));
    }
    for (const auto& passive : Managers::Player->PlayerPassiveConfig()->Passives()) {
      check(*passive);
      checkAll(passive->GetLinkedStatuses(fighter));
    }
    for (const auto& twin : Managers::Player->PlayerBiElemConfigs()->BiElemConfigs()) {
      check(*twin);
      check(SkillContext(fighter, twin->BiElemPrefab().Load(), 0, SkillType::BiElem));
    }
    for (const auto& [id, pet] : Managers::Progression->Pets->BattlePets) check(*pet);
  }
  EXPECT_EQ(left, std::vector<std::string>());
}

}  // namespace
}  // namespace game
