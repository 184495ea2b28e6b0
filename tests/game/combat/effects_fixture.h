#pragma once

#include "engine/physics/collider.h"
#include "game/combat/effects/effect_chain.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "tests/game/combat/telling_effect.h"
#include "tests/game/combat/test_context.h"
#include "tests/game/fighters/fighter_fixture.h"

namespace game {

// Fighters that can be hit, and a caster whose one effect the test gives.
class EffectsTest : public FighterTest {
 protected:
  EffectsTest() {
    Add<FightersManager>();
    Add<PooledEntitiesManager>();
    TellingEffect::Told = "";
  }

  FighterEntity& AddTarget(Vec2 position, const char* name, FighterTeam team = FighterTeam::Enemy) {
    auto& fighter = AddFighter(team, position, R"("layer": "HurtBox")");
    auto& skin = fighter.Owner().Add<engine::CircleCollider>();
    skin.IsTrigger = true;
    skin.Radius = 0.3f;
    skin.Reshape();
    fighter.AnalyticsName = name;
    Managers::Fighters->RegisterFighter(fighter);
    return fighter;
  }
  FighterEntity& AddCaster(const std::string& effect, Vec2 position = {}) {
    auto& caster =
        AddFighter(FighterTeam::Player, position, R"("children": [{"components": [)" + effect + "]}]");
    Managers::Fighters->RegisterFighter(caster);
    return caster;
  }
  void Apply(FighterEntity& caster, Ref<FighterEntity> target = {}) {
    EffectChain::Run(caster, {caster.Owner().FindInChildren<CombatEffect>()}, {&caster, target, origin, {}},
                     {}, [this] { ++ended; });
  }
  template <class T>
  std::vector<T*> Active() const {  // of what pools hold
    std::vector<T*> active;
    for (auto& object : world.Objects())
      for (auto* found : object->FindAll<T>())
        if (found->Owner().IsActive()) active.push_back(found);
    return active;
  }
  static std::string Told() { return TellingEffect::TakeTold(); }

  OriginPtr origin =
      std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{std::make_shared<TestContext>(0)});
  int ended = 0;
};

}  // namespace game
