// What the driver can read of a fight.
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/enum_names.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"

namespace game {

using engine::Json;

namespace {

Json Described(const FighterEntity& fighter) {
  Vec2 position = fighter.Owner().Position();
  Json statuses = Json::object();
  if (fighter.Statuses)
    for (const auto& status : fighter.Statuses->AppliedStatuses())
      if (status->Status) statuses[status->Status->Id()] = status->CurrentStacksAmount();
  return {
      {"name", fighter.Name()},
      {"team", engine::NameOf(fighter.Team)},
      {"position", {position.x, position.y}},
      {"facing", fighter.Direction ? engine::NameOf(fighter.Direction->CurrentDirectionType()) : ""},
      {"hp", fighter.CurrentHp()},
      {"maxHp", fighter.MaxHp()},
      {"shield", fighter.Attributes.GetCurrentAmount(AttributeType::Shield)},
      {"isDead", fighter.IsDead()},
      {"canMove", fighter.ActionsAuthorizer.CanPerform(FighterActionType::Move)},
      {"canCast", fighter.ActionsAuthorizer.CanPerform(FighterActionType::Cast)},
      {"skill", fighter.CurrentlyUsedSkill ? fighter.CurrentlyUsedSkill->Id() : ""},
      {"statuses", statuses},
  };
}

const engine::StateReport fighters("fighters", "who fights in this room, in the order of their coming",
                                   [](auto&) {
                                     Json all = Json::array();
                                     if (Managers::Fighters)
                                       for (const auto& fighter : Managers::Fighters->Fighters())
                                         if (fighter) all.push_back(Described(*fighter));
                                     return all;
                                   });

}  // namespace
}  // namespace game
