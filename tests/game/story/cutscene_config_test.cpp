#include "game/story/cutscenes/cutscene_config.h"

#include <array>

#include "engine/content_check.h"
#include "engine/template.h"
#include "tests/game/core/game_fixture.h"

namespace {

using namespace engine;
using namespace game;

class CutsceneConfigTest : public GameTest {
 protected:
  // The content check refuses these steps, and says this.
  bool IsRefused(const std::string& steps, std::string_view because) {
    assets.AddJson("scene.json",
                   R"({"Scene": {"type": "CutsceneConfig", "_cutsceneActions": [)" + steps + "]}}");
    auto mistakes = FindContentMistakes();
    return mistakes.size() == 1 && mistakes[0].find(because) != std::string::npos;
  }
};

TEST_F(CutsceneConfigTest, AKindOfStepThatNothingPerformsIsRefused) {
  EXPECT_TRUE(IsRefused(R"({"_actionType": 27})", "no step that cutscenes can have"));
}

// It may stop the time in which the next step waits, and nobody could close it.
TEST_F(CutsceneConfigTest, WhatOpensAPopupIsFollowedByItsEnd) {
  std::string scenes = R"({"Soap": {"type": "InventoryItemResourceConfig"})";
  auto add = [&](const std::string& key, const std::string& isShown, const std::string& next) {
    scenes += ", \"" + key + R"(": {"type": "CutsceneConfig", "_cutsceneActions": [
      {"_actionType": "GiveReward", "_reward": {"_rewardItem": "Soap"}, "_displayPopup": )" +
              isShown + "}" + next + "]}";
  };
  add("Alone", "true", "");
  add("Hurried", "true", R"(, {"_actionType": "Wait"})");
  add("Mistaken", "true", R"(, {"_actionType": "WaitForScriptEvent", "_scriptEventName": "Open"})");
  add("Right", "true", R"(, {"_actionType": "WaitForScriptEvent", "_scriptEventName": "Close"})");
  add("Silent", "false", "");
  assets.AddJson("scenes.json", scenes + "}");
  auto mistakes = FindContentMistakes();
  std::erase_if(mistakes, [](auto& mistake) { return mistake.find("json: Soap") != mistake.npos; });
  ASSERT_EQ(mistakes.size(), 3u);
  for (int i = 0; i < 3; ++i) {
    EXPECT_NE(mistakes[i].find(std::array{"Alone", "Hurried", "Mistaken"}[i]), std::string::npos);
    EXPECT_NE(mistakes[i].find("must be followed by a WaitForScriptEvent"), std::string::npos);
  }
}

// Else whoever plays by thumb never gets on.
TEST_F(CutsceneConfigTest, AControlThatIsWaitedForCanBeReached) {
  assets.AddJson("scenes.json", R"({
    "Over": {"type": "DialogSequenceConfig", "Dialogs": [{"NextDialogButton": "JoystickUse"}]},
    "Walk": {"type": "DialogSequenceConfig", "Dialogs": [{"NextDialogButton": "JoystickUse", "Position": "TopLeft"}]},
    "Hidden": {"type": "CutsceneConfig", "_hideButtonsAndHud": true, "_cutsceneActions": [{"_actionType": "Dialog", "_dialogs": "Walk"}]},
    "TooSoon": {"type": "CutsceneConfig", "_cutsceneActions": [{"_actionType": "Dialog", "_dialogs": "Walk"}, {"_actionType": "Wait"}]},
    "Right": {"type": "CutsceneConfig", "_cutsceneActions": [{"_actionType": "Wait"}, {"_actionType": "Dialog", "_dialogs": "Walk"}]}})");
  auto mistakes = FindContentMistakes();
  std::erase_if(mistakes,
                [](auto& mistake) { return mistake.find("says and shows nothing") != mistake.npos; });
  ASSERT_EQ(mistakes.size(), 3u) << testing::PrintToString(mistakes);
  EXPECT_NE(mistakes[0].find("_hideButtonsAndHud takes away"), std::string::npos);
  EXPECT_NE(mistakes[1].find("lies over the stick"), std::string::npos);
  EXPECT_NE(mistakes[2].find("no step can follow"), std::string::npos);
}

}  // namespace
