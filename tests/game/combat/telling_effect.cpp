#include "tests/game/combat/telling_effect.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/fighters/fighter_entity.h"

namespace game {

REGISTER_TYPE(TellingEffect);

Routine TellingEffect::ApplyEffect(Ref<FighterEntity>, Ref<FighterEntity> target, OriginPtr,
                                   Done onEffectEnd) {
  Told += Says != "?" ? Says : target ? target->AnalyticsName : "nobody";
  if (Delay > 0) co_await engine::Seconds(Delay);
  if (Fails) throw engine::OperationInvalid("it went wrong");
  if (onEffectEnd) onEffectEnd();
  if (onEffectEnd) onEffectEnd();  // once too often
}

}  // namespace game
