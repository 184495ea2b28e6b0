#pragma once

#include <string>

#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "tests/game/combat/effects_fixture.h"

namespace game {

// A hero and a foe with 100 health each, who can have statuses.
class StatusHoldersTest : public EffectsTest {
 protected:
  FighterEntity& AddHolder(const char* name, FighterTeam team, Vec2 position = {}, const char* more = "") {
    auto& fighter = AddFighter(team, position,
                               std::string(R"("layer": "HurtBox", "children": [{"components": [)") +
                                   R"({"type": "FighterStatusesHandler"})" + more + "]}]");
    fighter.AnalyticsName = name;
    fighter.Attributes.OverrideAttributeValue(AttributeType::Hp, 100);
    fighter.Attributes.SetCurrentAmount(AttributeType::Hp, 100);
    Managers::Fighters->RegisterFighter(fighter);
    return fighter;
  }
  // The first one has the key and id "Reaction1". `fields` are further ones of its core and begin with a
  // comma.
  Ref<StatusCore> Status(const std::string& components, const std::string& fields = "") {
    std::string key = "Reaction" + std::to_string(++_statuses);
    assets.AddJson(key, "{\"" + key + R"(": {"components": [{"type": "StatusCore", "_id": ")" + key + "\"" +
                            fields + "}, " + components + "]}}");
    return assets.Load<StatusCore>(key);
  }
  void Hurt(FighterEntity& target, int amount, Ref<FighterEntity> caster = {},
            DamageChannel channel = DamageChannel::BasicDamage) {
    Managers::Fighters->DealDamagesToFighter(
        {.Caster = caster, .Target = &target, .Amount = amount, .DamageChannel = channel});
  }

  FighterEntity &hero = AddHolder("hero", FighterTeam::Player),
                &foe = AddHolder("foe", FighterTeam::Enemy, {3, 0});

 private:
  int _statuses = 0;
};

}  // namespace game
