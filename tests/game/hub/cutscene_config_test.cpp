#include "game/hub/cutscenes/cutscene_config.h"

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

}  // namespace
