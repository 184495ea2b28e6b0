// Effects that follow each other, whatever happens to one of them.
#include "game/combat/effect_chain.h"

#include "engine/template.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

std::string told;  // by the effects, in order

class TellingEffect : public CombatEffect {
 public:
  AUTHORED(CombatEffect, Says, Delay, Fails)
  std::string Says;
  float Delay = 0;
  bool Fails = false;

  Routine ApplyEffect(Ref<FighterEntity>, Ref<FighterEntity>, OriginPtr, Done onEffectEnd) override {
    told += Says;
    if (Delay > 0) co_await Seconds(Delay);
    if (Fails) throw OperationInvalid("it went wrong");
    onEffectEnd();
    onEffectEnd();  // once too often
  }
};
REGISTER_TYPE(TellingEffect);

class EffectChainTest : public FighterTest {
 protected:
  bool isOver = false;

  SceneObject& Run(const std::string& effects, std::function<bool()> goesOn = {}) {
    told = "";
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
  EXPECT_EQ(told, "ab");
  EXPECT_FALSE(isOver);
  RunFor(0.6);
  EXPECT_EQ(told, "abc");
  EXPECT_TRUE(isOver);
}

TEST_F(EffectChainTest, WhatFailsEndsIt) {
  for (const char* delay : {"0", "0.1"}) {
    isOver = false;
    Run(std::string(R"({"type": "TellingEffect", "Says": "a", "Fails": true, "Delay": )") + delay +
        R"(}, {"type": "TellingEffect", "Says": "b"})");
    RunFor(0.3);
    EXPECT_EQ(told, "a");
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
  EXPECT_EQ(told, "a");
  EXPECT_TRUE(isOver);
}

}  // namespace
