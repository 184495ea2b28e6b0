// Two thumbs on the screen: one walks, one strikes.
#include "engine/ui/image.h"
#include "game/core/settings_manager.h"
#include "game/player/hud/on_screen_stick.h"
#include "game/player/hud/player_basic_inputs_ui_handler.h"
#include "game/player/hud/player_character_skill_cooldown_ui_handler.h"
#include "game/player/player_actions.h"
#include "game/player/player_manager.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class ThumbsTest : public ScreensTest {
 protected:
  static PlayerInputsManager& Inputs() { return *Managers::PlayerInputs; }
  static SceneObject& Hud(const std::string& path) {
    return *Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("safe/" + path);
  }
  static Vec2 Ring() { return MiddleOf(Hud("inputs/stick/ring")); }
};

// The left one.

TEST_F(ThumbsTest, EachStickWalksItsOwnWay) {
  struct Case {
    StickStyle style;
    bool comesToTheThumb, followsIt;
  };
  constexpr Vec2 Start{220, 200}, Far{420, 200};
  for (auto [style, comes, follows] : {Case{StickStyle::Basic, true, false},
                                       {StickStyle::Anchored, false, false},
                                       {StickStyle::Floating, true, true}}) {
    SCOPED_TRACE(NameOf(style));
    Managers::Settings->SetStickStyle(style);
    EXPECT_EQ(Hud("inputs/stick/ring").IsActive(), !comes);
    Vec2 rest = Ring();
    Touch(TouchPhase::Began, Start);
    EXPECT_LT(Distance(Ring(), comes ? Start : rest), 1);
    EXPECT_EQ(Inputs().MovementInput() == Vec2(), comes);

    Touch(TouchPhase::Moved, Far);
    Run(0.5);
    EXPECT_NEAR(Inputs().MovementInput().Length(), 1, 0.001);
    Vec2 ring = Ring();
    EXPECT_EQ(ring.x > Start.x + 1, follows);

    Touch(TouchPhase::Ended, Far);
    EXPECT_EQ(Inputs().MovementInput(), Vec2());
    Run(0.05);
    Touch(TouchPhase::Began, ring + Vec2{0, 30});  // a thumb that was lifted for a moment
    EXPECT_LT(Distance(Ring(), ring), 1);
    EXPECT_GT(Inputs().MovementInput().y, 0.3);
    Touch(TouchPhase::Ended, ring);
    Run(0.2);
  }
}

TEST_F(ThumbsTest, WhatLiesOverTheStickIsPressedInItsPlace) {
  auto& button = Show(
      R"({"template": "MenuButton", "with": [{"type": "LayoutRect", "Anchor": "BottomLeft", "Position": [150, 150]}]})");
  Touch(TouchPhase::Began, MiddleOf(button));
  Touch(TouchPhase::Moved, MiddleOf(button) + Vec2{0, 150});
  EXPECT_EQ(Inputs().MovementInput(), Vec2());
}

// Neither the key nor the thumb moves, whatever comes between.
TEST_F(ThumbsTest, WhatIsHeldRestsWithTheCharacterAndGoesOnWithHim) {
  auto expectRest = [this](const char* why) {
    Run(0.1);
    EXPECT_EQ(Inputs().MovementInput(), Vec2()) << why;
  };
  auto expectWayBack = [this](const char* after) {
    Run(0.5);
    EXPECT_LT(Inputs().MovementInput().x, -0.1f) << after;
  };
  auto checkAll = [&](bool isThumb) {
    expectWayBack("nothing");
    {
      InputsHold scene(UiInputsState::NoInputs, NoActions);
      expectRest("a scene");
    }
    expectWayBack("a scene");
    Ui().OpenSimplePopup("");
    expectRest("a popup");
    Run(1);
    Ui().CloseAllPopups();
    expectWayBack("a popup");
    if (!isThumb) return;
    Managers::Player->ToggleButtons(false);
    expectRest("nothing to hold");
    Managers::Player->ToggleButtons(true);
    expectWayBack("nothing to hold");
  };

  auto key = Control::Named("Keyboard/A");
  Input::Current().Set(key, {1, 0});
  checkAll(false);
  EXPECT_LT(HeroWalked(), -1);
  Input::Current().Set(key, {});

  Managers::Settings->SetStickStyle(StickStyle::Floating);
  Touch(TouchPhase::Began, {150, 200});
  Touch(TouchPhase::Moved, {500, 200});
  Run(0.5);
  Touch(TouchPhase::Moved, {220, 200});  // to the left of the ring that has followed
  checkAll(true);
}

TEST_F(ThumbsTest, WhatStandsNearIsShownToWhoeverPlays) {
  auto& inputs = *Managers::Player->BasicInputsUi;
  auto& hint = Hud("inputs/hint/shown/sign");
  inputs.ToggleInteractButton(true, PlayerInteractionType::Door);
  EXPECT_TRUE(hint.IsActive());
  EXPECT_EQ(hint.ChildAt("icon")->Get<Image>().Sprite->AssetName(), "UseDoor");
  EXPECT_EQ(Hud("inputs/use/icon").Get<Image>().Sprite->AssetName(), "UseDoor");
  Touch(TouchPhase::Began, {640, 500});
  EXPECT_FALSE(hint.IsActive());
  EXPECT_TRUE(Hud("inputs/use").IsActive());
  inputs.ToggleInteractButton(true, PlayerInteractionType::None);
  EXPECT_FALSE(Hud("inputs/use/icon").Get<Image>().Sprite);
  inputs.ToggleInteractButton(false, PlayerInteractionType::None);
  EXPECT_FALSE(Hud("inputs/use").IsActive());
}

// The right one.

struct Character : Object, IPlayerActions {
  std::string done;
  bool canCast = false;
  void Note(const std::string& what, Vec2 way) { done += fmt::format("{} {},{} ", what, way.x, way.y); }
  void MoveInDirection(Vec2 direction) override { Note("move", direction); }
  Vec2 CurrentDirection() const override { return {0, -1}; }
  SkillTargetingType TargetingType() const override { return {}; }
  void UseCurrentSkill(Vec2 direction) override { Note("cast", direction); }
  void UseCurrentSkill(Vec2 direction, SkillTargetingType) override { Note("late", direction); }
  bool TryUseCurrentSkill(Vec2 direction) override {
    if (canCast) Note("aimed", direction);
    return std::exchange(canCast, false);
  }
  void UseCharacterSkill(Vec2) override {}
  void UseBiElemSkill(Vec2) override {}
  void UseInteract() override {}
};
struct AimStick : Object, IPlayerStick {
  Vec2 direction, start;
  Vec2 Direction() const override { return direction; }
  void CancelUsage(bool) override {}
  void BeginAim(Vec2 position) override { start = position; }
  void UpdateAim(Vec2 position) override { direction = position - start; }
  void EndAim() override { direction = {}; }
};

TEST_F(ThumbsTest, AimingByHandCastsWhileItAimsAndOnceWhenItCouldNot) {
  auto& inputs = *Managers::PlayerInputs;
  Character character;
  AimStick stick;
  inputs.Player = &character;
  inputs.RegisterSkillAimJoystick(&stick);
  auto done = [&] { return std::exchange(character.done, ""); };

  EXPECT_TRUE(inputs.BeginMainActionPointer({}));
  EXPECT_FALSE(inputs.BeginMainActionPointer({}));  // a second finger
  EXPECT_TRUE(inputs.IsPressingMainActionButton());
  inputs.EndMainActionPointer({});
  EXPECT_EQ(done(), "cast 0,0 ");

  Managers::Settings->SetAimStyle(SkillAimStyle::Manual);
  inputs.BeginMainActionPointer({});
  inputs.EndMainActionPointer({});
  EXPECT_EQ(done(), "late 0,-1 ");  // where it looks

  inputs.BeginMainActionPointer({});
  inputs.UpdateMainActionPointer({1, 0});
  character.canCast = true;
  Run(0.05);
  inputs.EndMainActionPointer({1, 0});
  EXPECT_EQ(done(), "aimed 1,0 ");

  inputs.BeginMainActionPointer({});
  inputs.UpdateMainActionPointer({1, 0});
  inputs.EndMainActionPointer({0, 1});
  EXPECT_EQ(done(), "late 0,1 ");

  inputs.BeginMainActionPointer({});
  Managers::Settings->SetAimStyle(SkillAimStyle::AutoAim);
  Run(0.02);
  inputs.EndMainActionPointer({});
  EXPECT_EQ(done(), "");
}

TEST_F(ThumbsTest, AHeldButtonStrikesAgainAsSoonAsOneMay) {
  Character character;
  Inputs().Player = &character;
  auto strikes = [&] {
    character.done = "";
    Run(0.1);
    return character.done.find("cast") != std::string::npos;
  };
  auto comesBack = [&](const char* what) {
    {
      InputsHold scene(UiInputsState::Base, NoActions);
      EXPECT_FALSE(strikes()) << what;
      EXPECT_FALSE(Inputs().IsPressingMainActionButton()) << what;
    }
    EXPECT_TRUE(strikes()) << what;
    Inputs().SetCharacterActionsActive(false);
    Run(0.1);
    Inputs().SetCharacterActionsActive(true);
    EXPECT_TRUE(Inputs().IsPressingMainActionButton()) << what;
  };
  auto key = Control::Named("Keyboard/Space");
  Input::Current().Set(key, {1, 0});
  Run(0.1);
  comesBack("a key");
  Input::Current().Set(key, {});
  Run(0.1);
  EXPECT_FALSE(Inputs().IsPressingMainActionButton());

  Vec2 button = MiddleOf(Hud("fight/attack"));
  Touch(TouchPhase::Began, button);
  Touch(TouchPhase::Moved, button + Vec2{-300, 0});
  comesBack("a thumb");
  Touch(TouchPhase::Ended, button);
  EXPECT_FALSE(Inputs().IsPressingMainActionButton());
}

TEST_F(ThumbsTest, TheAimPointsWhereTheThumbIs) {
  Managers::Settings->SetAimStyle(SkillAimStyle::Manual);
  Character character;
  Inputs().Player = &character;
  Vec2 button = MiddleOf(Hud("fight/attack"));
  auto& knob = Hud("fight/aim/ring/knob");
  Touch(TouchPhase::Began, button + Vec2{3, 0});
  EXPECT_TRUE(knob.IsActive());
  EXPECT_FALSE(knob.ChildAt("pointer")->IsActive());
  EXPECT_FALSE(Inputs().IsAimingMainSkill());
  Touch(TouchPhase::Moved, button + Vec2{0, 200});
  EXPECT_TRUE(knob.ChildAt("pointer")->IsActive());
  EXPECT_NEAR(Inputs().MainSkillAimDirection().y, 1, 0.001);
  EXPECT_GT(MiddleOf(*knob.ChildAt("pointer")).y, MiddleOf(knob).y + 20);
  Touch(TouchPhase::Ended, button);
  EXPECT_FALSE(knob.IsActive());
}

TEST_F(ThumbsTest, OnlyTheThumbThatHoldsTheButtonLetsItGo) {
  Managers::Settings->SetAimStyle(SkillAimStyle::Manual);
  Character character;
  Inputs().Player = &character;
  auto& input = Input::Current();
  Vec2 button = MiddleOf(Hud("fight/attack"));

  input.SetPointer(button);
  input.Set(MouseControl::Left, {1, 0});
  Run(0.02);
  Press(MouseControl::Right);
  EXPECT_TRUE(Inputs().IsMainActionPointerHeld());
  Inputs().CancelMainActionInput();
  input.SetTouch(7, TouchPhase::Began, button);  // in the very next frame
  Run(0.02);
  EXPECT_TRUE(Inputs().IsMainActionPointerHeld());

  InputsHold cutscene(UiInputsState::NoInputs);  // and nobody strikes into a cutscene
  input.SetTouch(7, TouchPhase::Ended, button);
  Run(0.05);
  EXPECT_FALSE(Inputs().IsMainActionPointerHeld());
  EXPECT_EQ(character.done, "");
}

TEST_F(ThumbsTest, WhoTurnsAwayLetsGoOfEverything) {
  Character character;
  Managers::PlayerInputs->Player = &character;
  Input::Current().Set(Control::Named("Keyboard/W"), {1, 0});
  Run(0.1);
  EXPECT_NE(character.done, "");
  World::Current().FocusLost.Invoke();
  character.done = "";
  Run(0.1);
  EXPECT_EQ(character.done, "");
}

// Once there were several charges, they are counted.
TEST_F(ThumbsTest, ASkillTellsWhenItCanBeUsedAgain) {
  auto& button = Show(R"({"template": "ExtraSkillButton"})");
  auto& cooldown = button.Get<PlayerCharacterSkillCooldownUiHandler>();
  struct Case {
    int most, charges;
    float cooldown, left;
    std::string shown;
  };
  for (auto& [most, charges, seconds, left, shown] :
       {Case{1, 1, 10, -1, "0"}, Case{1, 0, 10, 4, "0.4 rim"}, Case{1, 0, 0, 0, "0 rim"},
        Case{2, 1, 10, 5, "0 charges 1 0.5"}, Case{1, 1, 10, 5, "0 charges 1 0"}}) {
    cooldown.UpdateCooldown(most, charges, seconds, left);
    auto fill = [&](const char* path) { return button.ChildAt(path)->Get<Image>().FillAmount; };
    std::string seen = fmt::format("{}", fill("clock"));
    if (button.ChildAt("rim")->IsActive()) seen += " rim";
    if (button.ChildAt("charges")->IsActive())
      seen += " charges " + button.ChildAt("charges/amount")->Get<Label>().Text +
              fmt::format(" {}", fill("charges/clock"));
    EXPECT_EQ(seen, shown);
  }
  button.SetActive(false);
  button.SetActive(true);
  EXPECT_FALSE(button.ChildAt("charges")->IsActive());
}

}  // namespace
}  // namespace game
