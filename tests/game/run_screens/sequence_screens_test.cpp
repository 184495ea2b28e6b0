// The player finds places for skills and runes, builds a sequence and changes it.
#include <algorithm>

#include "engine/ui/label.h"
#include "game/app/saves/save_manager.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/player/sequence_modifiers.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run_screens/full_sequence_builder_ui_handler.h"
#include "game/run_screens/linked_statuses_ui_handler.h"
#include "game/run_screens/loot_element_screens.h"
#include "game/run_screens/sequence_modification_ui_handler.h"
#include "game/run_screens/sequence_modifier_ui_handler.h"
#include "game/run_screens/sequence_swap_ui_handler.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class SequenceScreensTest : public RoomTest {
 protected:
  static PlayerSequenceHandler& Sequence() { return *CurrentPlayer()->Sequence; }
  static SkillContextPtr Skill(const char* key) {
    auto skill = Assets::Current().Load<SceneObject>(key)->Find<SkillCore>();
    return std::make_shared<SkillContext>(CurrentPlayerFighter(), skill, 0, SkillType::WeaponSkill);
  }
  static AffixContextPtr Rune(const char* key) {
    return std::make_shared<AffixContext>(CurrentPlayerFighter(), Assets::Current().Load<AffixConfig>(key),
                                          0);
  }
  static void Equip(int slot, const SkillContextPtr& skill) {
    skill->InstantiateApplier();
    Sequence().EquipSkill(slot, skill);
  }
  static void Equip(int slot, int place, const AffixContextPtr& rune) {
    rune->InstantiateApplier();
    Sequence().EquipAffix(slot, place, rune);
  }
  // By the first letters of their names, "-" for an empty place: "Cle.Emb Bol.-".
  static std::string Build() {
    std::string build;
    for (const auto& [skill, runes] : Sequence().Skills) {
      build += (build.empty() ? "" : " ") + (skill ? skill->AnalyticsName().substr(0, 3) : "-");
      for (const auto& [rune] : runes) build += "." + (rune ? rune->AnalyticsName().substr(0, 3) : "-");
    }
    return build;
  }
  static size_t AppliersOfPlayer() { return CurrentPlayerFighter()->Skills->Owner().Children().size(); }

  template <class Screen>
  Screen& Open(LuiViewType type) {
    Ui().ShowSceneView(type);
    auto& screen = Ui().GetSceneView(type).Owner().GetInChildren<Screen>();
    return screen;
  }
  SequenceModifierUiHandler& Editor(LuiViewType type = LuiViewType::SequenceModifier) {
    return Ui().GetSceneView(type).Get<SequenceModifierUiHandler>();
  }
  void TapSkill(SequenceModifierUiHandler& editor, size_t slot) {
    Tap(editor.SkillSlots().at(slot)->Button().Owner());
    Run(0.15);
  }
  void TapRune(SequenceModifierUiHandler& editor, size_t slot, size_t place) {
    Tap(editor.SkillSlots().at(slot)->AffixesSlots().at(place)->Owner());
    Run(0.15);
  }
};

TEST_F(SequenceScreensTest, AFoundSkillTakesThePlaceThatWasTappedLast) {
  auto bolt = Skill("BoltSkill");
  auto equipped = std::make_shared<std::vector<int>>();
  int discarded = 0;
  CurrentPlayer()->CurrentRunBonuses.push_back(
      NewRunBonus<RunBonusSkillSlotUpgradeController>(RarityBaseEnum::Common));
  std::static_pointer_cast<RunBonusSkillSlotUpgradeController>(CurrentPlayer()->CurrentRunBonuses.back())
      ->SkillIndex = 2;
  Sequence().UpdateSkillLevel(2);
  Open<LootSequenceElementSelectionUiHandler>(LuiViewType::SkillOrAffixLoot)
      .InitializeSelection(
          bolt,
          [=](int slot, int rune) {
            equipped->push_back(slot);
            EXPECT_EQ(rune, -1);
            Equip(slot, bolt);
          },
          [&] { ++discarded; });
  Run(0.5);
  auto& editor = Editor(LuiViewType::SkillOrAffixLoot);
  EXPECT_FALSE(editor.ValidateButton().Interactable());
  TapSkill(editor, 2);
  EXPECT_EQ(bolt->ScalingLevel(), 1);  // the place is a better one
  TapSkill(editor, 0);
  EXPECT_EQ(editor.SkillSlots()[2]->SkillContext(), Sequence().Skills[2].SkillContext);
  Tap("validate");
  Tap("validate");
  Tap("cancel");
  Run(1.5);
  EXPECT_EQ(*equipped, std::vector{0});
  EXPECT_EQ(discarded, 0);
  EXPECT_EQ(Build(), "Bol.- Cle.- Cle.-");
  EXPECT_EQ(Sequence().Skills[0].SkillContext->ScalingLevel(), 0);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SequenceScreensTest, ANewSkillMustFillAnEmptyPlace) {
  Sequence().UnequipSkill(1, true);
  Open<LootSequenceElementSelectionUiHandler>(LuiViewType::SkillOrAffixLoot)
      .InitializeSelection(Skill("BoltSkill"), {}, {});
  Run(0.5);
  auto& editor = Editor(LuiViewType::SkillOrAffixLoot);
  EXPECT_FALSE(editor.CancelButton().Interactable());
  TapSkill(editor, 0);
  EXPECT_FALSE(editor.ValidateButton().Interactable());
  TapSkill(editor, 1);
  EXPECT_TRUE(editor.ValidateButton().Interactable());
}

TEST_F(SequenceScreensTest, NoSkillGetsTheSameRuneTwice) {
  Sequence().AddAffixSlot(0);
  Equip(0, 0, Rune("EmberRune"));
  Open<LootSequenceElementSelectionUiHandler>(LuiViewType::SkillOrAffixLoot)
      .InitializeSelection(Rune("EmberRune"), {}, {});
  Run(0.5);
  auto& editor = Editor(LuiViewType::SkillOrAffixLoot);
  auto canPlace = [&](size_t slot, size_t place) {
    TapRune(editor, slot, place);
    return editor.ValidateButton().Interactable();
  };
  EXPECT_FALSE(canPlace(0, 1));
  EXPECT_TRUE(canPlace(1, 0));
  EXPECT_TRUE(canPlace(0, 0));  // in place of itself
}

TEST_F(SequenceScreensTest, WhatMovesInTheBuilderLeavesItsOldPlace) {
  auto passives = Managers::Player->PlayerPassiveConfig()->Passives();
  Sequence().AddAffixSlot(0);
  Equip(0, 0, Rune("EmberRune"));
  Sequence().ApplyPassive(1, passives[0]);
  size_t appliers = AppliersOfPlayer();
  size_t statuses = CurrentPlayerFighter()->Statuses->AppliedStatuses().size();

  auto& builder = Open<FullSequenceBuilderUiHandler>(LuiViewType::FullSequenceBuilder);
  int built = 0;
  auto bolt = Skill("BoltSkill");
  builder.InitializeWithPools(
      {bolt->Skill}, {Assets::Current().Load<AffixConfig>("EmberRune")}, {passives[0]}, {}, [&] { ++built; },
      0, 3);
  auto& validate = Editor(LuiViewType::FullSequenceBuilder).ValidateButton();
  EXPECT_FALSE(validate.Interactable()) << "all of it would be left behind";
  builder.OnPoolAffixSelected(Rune("EmberRune"));
  builder.OnSequenceAffixSelected(0, 1);
  EXPECT_TRUE(validate.Interactable());
  builder.OnPoolPassiveSelected(passives[0]);
  builder.OnSequencePassiveSelected(0);
  EXPECT_EQ(Build(), "Cle.Emb.- Cle.- Cle.-");  // so far it is a plan
  builder.OnValidateBuild();
  builder.OnValidateBuild();
  Run(0.6);
  EXPECT_EQ(built, 1);
  EXPECT_EQ(Build(), "Cle.-.Emb Cle.- Cle.-");
  EXPECT_EQ(Sequence().PassiveSlots()[0], passives[0]);
  EXPECT_FALSE(Sequence().PassiveSlots()[1]);
  EXPECT_EQ(AppliersOfPlayer(), appliers);
  EXPECT_EQ(CurrentPlayerFighter()->Statuses->AppliedStatuses().size(), statuses);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(SequenceScreensTest, AnEmptyPlaceHoldsTheBuilderOnlyWhileSomethingCanFillIt) {
  Sequence().UnequipSkill(0, true);
  Sequence().UnequipSkill(1, true);
  auto& builder = Open<FullSequenceBuilderUiHandler>(LuiViewType::FullSequenceBuilder);
  auto& validate = Editor(LuiViewType::FullSequenceBuilder).ValidateButton();
  auto bolt = Skill("BoltSkill");
  builder.InitializeWithPools({bolt->Skill}, {}, {}, {}, {}, 0, 3);
  EXPECT_FALSE(validate.Interactable());
  builder.OnPoolSkillSelected(bolt);
  builder.OnSequenceSkillSelected(1);
  EXPECT_TRUE(validate.Interactable());
  builder.OnReset();
  EXPECT_FALSE(validate.Interactable());
  builder.InitializeWithPools({}, {}, {}, {}, {}, 0, 3);
  EXPECT_TRUE(validate.Interactable());
}

TEST_F(SequenceScreensTest, AHammerSwapsTwoOnceAndNothingIfOneChangesOnesMind) {
  Managers::Progression->Inventory->UpdateItemAmount("Hammer", 2, false);
  Equip(2, Skill("BoltSkill"));
  std::vector<std::pair<int, int>> swapped;
  auto open = [&] {
    Open<SequenceSwapUiHandler>(LuiViewType::SequenceSwapSelection)
        .InitializeSwapSelection([&](int first, int second) { swapped.emplace_back(first, second); }, {});
    Run(0.5);
    Tap("skills");
    Run(0.5);
  };
  auto hammers = [] { return Managers::Progression->Inventory->AmountOf("Hammer"); };
  open();
  TapSkill(Editor(), 0);
  Tap("cancel");
  Run(0.6);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(hammers(), 2);
  open();
  auto& editor = Editor();
  TapSkill(editor, 1);
  TapSkill(editor, 1);
  EXPECT_FALSE(editor.ValidateButton().Interactable());
  TapSkill(editor, 2);
  TapSkill(editor, 0);  // in place of the first
  Tap("validate");
  Tap("validate");
  Run(0.6);
  EXPECT_EQ(hammers(), 1);
  EXPECT_EQ(swapped, (std::vector{std::pair(0, 2)}));
  EXPECT_EQ(Build(), "Bol.- Cle.- Cle.-");
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SequenceScreensTest, KeysBeginWhereSomethingCanBeChosenAndLeadBackFromAHammer) {
  PlugGamepad();
  auto isFirstRuneSelected = [](SequenceModifierUiHandler& editor, size_t skill) {
    return editor.SkillSlots()[skill]->AffixesSlots()[0]->Button().Button()->IsSelected();
  };
  Equip(0, 0, Rune("FrostRune"));
  Open<LootSequenceElementSelectionUiHandler>(LuiViewType::SkillOrAffixLoot)
      .InitializeSelection(Rune("EmberRune"), {}, [] {});
  Run(0.5);
  EXPECT_TRUE(isFirstRuneSelected(Editor(LuiViewType::SkillOrAffixLoot), 1)) << "where nothing is lost";
  Press(Escape());  // a find isn't left by accident
  Run(0.6);
  EXPECT_EQ(Screen(), "SkillOrAffixLoot");
  Press(GamepadControl::South);
  EXPECT_EQ(Selected(), "validate");
  Tap("cancel");
  Run(0.6);

  Managers::Progression->Inventory->UpdateItemAmount("Hammer", 1, false);
  Sequence().UnequipAffix(0, 0, true);
  Equip(1, 0, Rune("FrostRune"));
  Equip(2, 0, Rune("EmberRune"));
  Open<SequenceSwapUiHandler>(LuiViewType::SequenceSwapSelection).InitializeSwapSelection({}, {});
  Run(0.5);
  Tap("runes");
  Run(0.5);
  EXPECT_TRUE(isFirstRuneSelected(Editor(), 1));
  for (auto control : {GamepadControl::South, GamepadControl::DpadRight, GamepadControl::South})
    Press(control);
  EXPECT_EQ(Selected(), "validate");
  Press(GamepadControl::South);  // a hand that trembles spends no hammer
  Press(Escape());
  Run(0.6);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(Managers::Progression->Inventory->AmountOf("Hammer"), 1);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SequenceScreensTest, WhatAHammerSwappedIsSwappedAfterAKill) {
  Enter("FightForCoins");
  Managers::Progression->Inventory->UpdateItemAmount("Hammer", 2, false);
  Equip(1, Skill("BoltSkill"));
  Managers::SaveManager->SaveOngoingRunState();
  Sequence().AddAffixSlot(0);  // newer than the save
  Equip(0, 1, Rune("EmberRune"));
  Equip(1, 0, Rune("FrostRune"));
  auto swap = [&](const char* what, const auto& choose) {
    Open<SequenceSwapUiHandler>(LuiViewType::SequenceSwapSelection)
        .InitializeSwapSelection([](int, int) {}, [](int, int, int, int) {});
    Run(0.5);
    Tap(what);
    Run(0.5);
    choose(Editor());
    Tap("validate");
    Run(0.6);
  };
  swap("runes", [&](auto& editor) {
    TapRune(editor, 0, 1);
    TapRune(editor, 1, 0);
  });
  swap("skills", [&](auto& editor) {
    TapSkill(editor, 0);
    TapSkill(editor, 1);
  });
  auto saved = Managers::SaveManager->GetOngoingRunData();
  ASSERT_TRUE(saved);
  EXPECT_EQ(saved->SequenceState.SerializableSkillSlots[0].SkillId, "Bolt");
  EXPECT_EQ(saved->SequenceState.SerializableSkillSlots[1].SkillId, "Cleave");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SequenceScreensTest, APlaceForARuneIsAddedOnceAndNeverAFourth) {
  Sequence().AddAffixSlot(0);
  Sequence().AddAffixSlot(0);
  auto& handler =
      Show(
          R"({"components": [{"type": "AddAffixSlotHandler", "_tooManyAffixSlotsErrorMessageText": "RunScreens/TooManyRuneSlots"}]})")
          .Get<AddAffixSlotHandler>();
  int discarded = 0;
  handler.Initialize([](int slot) { Sequence().AddAffixSlot(slot); }, [&] { ++discarded; });
  Run(0.5);
  auto& editor = Editor();
  auto places = [&] {
    std::string amounts;
    for (const auto& skill : editor.SkillSlots()) amounts += std::to_string(skill->AffixSlotsAmount);
    return amounts;
  };
  TapSkill(editor, 1);
  EXPECT_EQ(places(), "321");
  TapSkill(editor, 0);
  EXPECT_EQ(places(), "311");
  EXPECT_FALSE(editor.ValidateButton().Interactable());
  TapSkill(editor, 2);
  EXPECT_EQ(places(), "312");
  Tap("validate");
  Tap("validate");
  Tap("cancel");
  Run(2);
  EXPECT_EQ(Build(), "Cle.-.-.- Cle.- Cle.-.-");
  EXPECT_EQ(discarded, 0);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(SequenceScreensTest, AnUpgradeCountsForNoPlaceUntilOneIsChosen) {
  auto levels = [] {
    std::string levels;
    for (int slot = 0; slot < 3; ++slot) {
      Sequence().UpdateSkillLevel(slot);
      levels += std::to_string(Sequence().Skills[slot].SkillContext->ScalingLevel());
    }
    return levels;
  };
  int granted = 0;
  auto grant = [&] {
    CurrentPlayer()->Loot()->GrantRunBonus(
        NewRunBonus<RunBonusSkillSlotUpgradeController>(RarityBaseEnum::Common), [&] { ++granted; });
    Run(1.2);
    EXPECT_EQ(Screen(), "SequenceModifier");
    EXPECT_EQ(levels(), "000");
  };
  grant();
  Tap("cancel");
  Run(1);
  EXPECT_EQ(levels(), "000");
  EXPECT_EQ(Screen(), "Hud");
  grant();
  TapSkill(Editor(), 1);
  Tap("validate");
  Run(2.5);
  EXPECT_EQ(levels(), "010");
  EXPECT_EQ(granted, 2);
  EXPECT_EQ(Screen(), "Hud");
  Equip(1, Skill("BoltSkill"));  // the place keeps it
  EXPECT_EQ(levels(), "010");

  CurrentPlayer()->Loot()->GrantRunBonus(
      NewRunBonus<RunBonusSkillSlotUpgradeController>(RarityBaseEnum::Common), {});
  Run(1.2);
  TapSkill(Editor(), 1);
  EXPECT_FALSE(Editor().ValidateButton().Interactable()) << "it would be lost on what has grown";
  TapSkill(Editor(), 2);
  EXPECT_TRUE(Editor().ValidateButton().Interactable());
}

TEST_F(SequenceScreensTest, LootThatCannotBeTakenHoldsNobodyUp) {
  auto& loot = *CurrentPlayer()->Loot();
  const auto& passives = Managers::Player->PlayerPassiveConfig()->Passives();
  for (int slot = 0; slot < 3; ++slot) Sequence().ApplyPassive(slot, passives.front());
  int processed = 0;
  auto count = [&] { ++processed; };
  loot.ObtainPassive(count);
  loot.ObtainInventoryItemWithLootIndicator("Forgotten", 1, count, false, "");
  loot.ObtainInventoryItemsWithPopup({{"Forgotten", 1}}, count, false, false, "", "");
  EXPECT_EQ(processed, 3);
  Run(0.5);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(SequenceScreensTest, TheCelebrationEndsWhateverThereIsToShow) {
  for (auto type :
       {SequenceModificationType::AllSkillsUpgrade, SequenceModificationType::AllAffixesUpgrade}) {
    Ui().OpenSequenceModificationPopup(type);
    Run(2.5);
    Tap("okay");
    Run(0.6);
    EXPECT_EQ(Screen(), "Hud");
  }
}

TEST_F(SequenceScreensTest, PlacesAreShownBeforeARunAndMoveOnTheScreen) {
  auto& shown = Open<CurrentSequenceDisplayerUiHandler>(LuiViewType::CurrentSequencePreview);
  auto places = [&] {
    std::string text;
    for (const auto& skill : shown.SkillSlots()) {
      text += (skill->SkillContext() ? " skill" : " -") + std::to_string(skill->AffixSlotsAmount);
      EXPECT_EQ(skill->SkillIndex, skill->Owner().SiblingIndex());
    }
    return text;
  };
  shown.InitializeForClassDescriptionScreen(
      *Assets::Current().Load<PlayerInitialSequenceConfig>("HobSequence"), {1, 1});
  EXPECT_EQ(places(), " -1 -3 -1");

  shown.InitializeFromSequence(Sequence(), 2);
  shown.AddAffixSlot(0);
  shown.UpdateAffixSlot(0, 1, Rune("EmberRune"));
  shown.RemoveAffixSlot(0, 0);
  EXPECT_TRUE(shown.SkillSlots()[0]->AffixesSlots()[0]->AffixContext()) << "it moved up";
  shown.SwapSequenceSlots(0, 2);
  EXPECT_EQ(shown.SkillSlots()[0]->SkillIndex, 2);
  EXPECT_EQ(places(), " skill1 skill1 skill1");
  EXPECT_TRUE(shown.SkillSlots()[0]->Button().IsToggleable);
  shown.SetNothingSelectable();
  EXPECT_FALSE(shown.SkillSlots()[0]->Button().IsToggleable);
}

TEST_F(SequenceScreensTest, AStatusIsToldInFullOrInShort) {
  auto& object = Show(R"({
    "components": [{"type": "DescribableStatusTooltipUiHandler", "_icon": "icon", "_name": "name", "_description": "details", "_detailsParent": "details",
      "_minimizedParent": "short", "_showDetailsText": "minimize", "_minimizeButton": "minimize", "_closeButton": "close"}],
    "children": [{"name": "icon", "components": [{"type": "Image"}]}, {"name": "name", "components": [{"type": "Label", "Text": ""}]},
      {"name": "details", "components": [{"type": "Label", "Text": ""}]}, {"name": "short"},
      {"name": "minimize", "components": [{"type": "Label", "Text": ""}]}, {"name": "close"}]})");
  auto& panel = object.Get<DescribableStatusTooltipUiHandler>();
  auto shown = [&] {
    std::string names;
    for (const auto& child : object.Children())
      if (child->IsActiveSelf()) names += child->Name + " ";
    return names + object.ChildAt("minimize")->Get<Label>().Text;
  };
  auto chill = Assets::Current().Load<StatusCore>("Chill");
  panel.ShowItemDescription(chill, {}, true);
  EXPECT_EQ(shown(), "icon name short minimize +");
  panel.ToggleDetails();
  EXPECT_EQ(shown(), "icon name details minimize -");
  int closed = 0;
  panel.ShowItemDescription(chill, [&] { ++closed; }, false);
  EXPECT_EQ(shown(), "icon name details close -");
  EXPECT_EQ(object.ChildAt("name")->Get<Label>().Text, "Chill");
  panel.Close();
  EXPECT_EQ(closed, 1);
}

TEST_F(SequenceScreensTest, TwoSkillsOfADisplayChangePlaces) {
  auto& display = Open<CurrentSequenceDisplayerUiHandler>(LuiViewType::CurrentSequencePreview);
  auto &first = *display.SkillSlots().at(0), &last = *display.SkillSlots().at(2);
  int left = first.Owner().SiblingIndex(), right = last.Owner().SiblingIndex();
  for (auto [a, b] : {std::pair(0, 2), {0, 2}, {2, 0}, {1, 1}}) display.SwapSequenceSlots(a, b);
  EXPECT_EQ(first.Owner().SiblingIndex(), right);
  EXPECT_EQ(last.Owner().SiblingIndex(), left);
  EXPECT_EQ(first.SkillIndex, 2);
  EXPECT_EQ(last.SkillIndex, 0);
}

TEST_F(SequenceScreensTest, TheDisplayIsKeptAndHidesWhatIsLocked) {
  auto& preview = Open<CurrentSequenceDisplayerUiHandler>(LuiViewType::CurrentSequencePreview);
  auto first = preview.SkillSlots().at(0);
  EXPECT_FALSE(preview.PassiveSlots().at(0)->Owner().IsActiveSelf());
  Run(0.5);
  Press(Escape());
  Run(0.6);
  Managers::Progression->Inventory->UpdateItemAmount("BeatChapter1", 1, false);
  Open<CurrentSequenceDisplayerUiHandler>(LuiViewType::CurrentSequencePreview);
  EXPECT_EQ(preview.SkillSlots().at(0), first);
  EXPECT_TRUE(preview.PassiveSlots().at(0)->Owner().IsActiveSelf());
}

}  // namespace
}  // namespace game
