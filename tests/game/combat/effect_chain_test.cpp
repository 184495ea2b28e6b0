// Effects that follow each other, whatever happens to one of them.
#include "game/combat/effects/effect_chain.h"

#include "engine/template.h"
#include "tests/game/combat/telling_effect.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

class EffectChainTest : public FighterTest {
 protected:
  bool isOver = false;

  SceneObject& Run(const std::string& effects, std::function<bool()> goesOn = {}) {
    TellingEffect::Told = "";
    auto& runner = AddFighter(FighterTeam::Player, {}, R"("children": [{"components": [)" + effects + "]}]");
    EffectChain::Effects all;
    for (auto* effect : runner.Owner().FindAll<CombatEffect>()) all.push_back(effect);
    EffectChain::Run(runner, all, {&runner, {}, {}, {}}, std::move(goesOn), [this] { isOver = true; });
    return runner.Owner();
  }
};

TEST_F(EffectChainTest, EachWaitsForTheOneBefore) {
  Run(R"({"type": "TellingEffect", "Says": "a"}, {"type": "TellingEffect", "Says": "b", "Delay": 0.5},
         {"type": "TellingEffect", "Says": "c"})");
  EXPECT_EQ(TellingEffect::Told, "ab");
  EXPECT_FALSE(isOver);
  RunFor(0.6);
  EXPECT_EQ(TellingEffect::Told, "abc");
  EXPECT_TRUE(isOver);
}

TEST_F(EffectChainTest, WhatFailsEndsIt) {
  for (const char* delay : {"0", "0.1"}) {
    isOver = false;
    Run(std::string(R"({"type": "TellingEffect", "Says": "a", "Fails": true, "Delay": )") + delay +
        R"(}, {"type": "TellingEffect", "Says": "b"})");
    RunFor(0.3);
    EXPECT_EQ(TellingEffect::Told, "a");
    EXPECT_TRUE(isOver) << "its owner goes on";
  }
  EXPECT_EQ(Logged("it went wrong"), 2);
}

TEST_F(EffectChainTest, WhoeverNoLongerWantsItIsAskedEachTime) {
  bool goesOn = true;
  Run(R"({"type": "TellingEffect", "Says": "a", "Delay": 0.2}, {"type": "TellingEffect", "Says": "b"})",
      [&] { return goesOn; });
  goesOn = false;
  RunFor(0.4);
  EXPECT_EQ(TellingEffect::Told, "a");
  EXPECT_TRUE(isOver);
}

}  // namespace
