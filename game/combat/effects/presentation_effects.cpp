#include "game/combat/effects/presentation_effects.h"

#include "engine/template.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/feedback/floating_texts_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ActivateGraphicEffectCombatEffect);
REGISTER_TYPE(ApplyFxCombatEffect);
REGISTER_TYPE(GenerateFloatingTextCombatEffect);
REGISTER_TYPE(PlayAnimationCombatEffect);
REGISTER_TYPE(PlaySoundCombatEffect);
REGISTER_TYPE(ApplyOriginIdCombatEffect);

void ActivateGraphicEffectCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>&,
                                              const OriginPtr& origin) {
  constexpr float UntilItIsEnded = 999;
  if (!caster || !caster->Animations) return;
  bool isTimed = _endCondition == EndCondition::Duration;
  float time = isTimed ? _duration.Scaled(*origin) : UntilItIsEnded;
  caster->Animations->AddEffectTime(_effect, time, _applyOnWeapon);
  if (isTimed) _revokeGraphicEffectCoroutine = StartRoutine(RevokeGraphicEffectAfterDelay(caster, time));
}

Routine ActivateGraphicEffectCombatEffect::RevokeGraphicEffectAfterDelay(Ref<FighterEntity> caster,
                                                                         float delay) {
  co_await Seconds(delay);
  TakeBack(caster);
}

void ActivateGraphicEffectCombatEffect::TakeBack(const Ref<FighterEntity>& caster) {
  StopRoutine(_revokeGraphicEffectCoroutine);
  if (caster && caster->Animations) caster->Animations->RemoveEffect(_effect);
}

void ApplyFxCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                const OriginPtr&) {
  if (_screenShake != ScreenShakeType::None || _freezeFrame != FreezeFrameType::None)
    Managers::Fx->FreezeFramesThenScreenShake(_freezeFrame, _screenShake);
  if (_animateRoomLight)
    Managers::Fx->AnimateRoomGlobalLight({.Multiplier = _animateRoomLightMultiplier,
                                          .In = _animateRoomLightDurationIn,
                                          .Hold = _animateRoomLightDuration,
                                          .Out = _animateRoomLightDurationOut});
  if (_particles.empty() || !target) return;

  ParticleLook look{.Glow = _glow, .SortingLayer = _particleLayer};
  if (_instantiateInTargetTransform)
    return Managers::Fx->InstantiateStaticParticleInTransform(
        _particles, target->GraphicsCenterTransform(_targetHeight), look, {}, _protectParticle);

  const auto& turned = _spawnWithTargetRotation ? target : _spawnWithCasterRotation ? caster : nullptr;
  float rotation = turned ? MiscMath::AngleFromDown(turned->Facing()) : 0;
  Managers::Fx->InstantiateStaticParticleInWorldSpace(_particles, target->GraphicsCenter(_height), rotation,
                                                      look, {}, _protectParticle);
}

void GenerateFloatingTextCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                             const Ref<FighterEntity>& target, const OriginPtr&) {
  const auto& fighter = _floatingTextTarget == FloatingTextTarget::Caster ? caster : target;
  if (!Lives(fighter)) return;
  Managers::FloatingTexts->AddFloatingTextToQueue(
      FloatingTextColor(_floatingTextColor), _useLocalizedText ? _floatingText.Text() : _floatingTextString,
      _floatingTextSize, false, _graphicsHeight, fighter);
}

Routine GenerateFloatingTextCombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity> caster,
                                                                  Ref<ProjectileBehaviour> projectile,
                                                                  OriginPtr origin, Done onEffectEnd) {
  return ApplyEffect(caster, projectile->Caster(), origin, onEffectEnd);
}

void PlayAnimationCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>&,
                                      const OriginPtr&) {
  if (!caster || !caster->Animations) return;
  if (_useAnimatorEvent)
    caster->Animations->TriggerAnimationEvent(_fighterAnimationName, _weaponAnimationName);
  else
    caster->Animations->PlayAnimation(_fighterAnimationName, _weaponAnimationName, false);
}

void PlaySoundCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>&, const OriginPtr&) {
  bool playsOn = _soundEvent && _soundEvent->IsLooping();
  if (!_stopSoundIfInterrupted && !playsOn) return Sound::PlayOnce(_soundEvent);
  if (!Sound::Exists()) return;
  LetGo();
  _soundInstance = Sound::Current().Create(_soundEvent);
  if (_soundInstance) _soundInstance->Start();
}

void PlaySoundCombatEffect::LetGo() {
  if (_soundInstance) _soundInstance->LetGo();
  _soundInstance = {};
}

void PlaySoundCombatEffect::SkillInterrupted(Ref<FighterEntity>, Ref<FighterEntity>) {
  if (_soundInstance) _soundInstance->Stop();
  LetGo();
}

void ApplyOriginIdCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target,
                                      const OriginPtr& origin) {
  if (Lives(target)) target->AppliedOriginIds.push_back(origin->OriginId);
}

}  // namespace game
