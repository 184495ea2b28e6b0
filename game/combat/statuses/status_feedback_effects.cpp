#include "game/combat/statuses/status_feedback_effects.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/floating_texts_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InterruptTargetStatusEffect);
REGISTER_TYPE(PlayAnimationStatusEffect);
REGISTER_TYPE(PlaySoundStatusEffect);
REGISTER_TYPE(ApplyFxStatusEffect);
REGISTER_TYPE(GenerateFloatingTextStatusEffect);
REGISTER_TYPE(ShowStatusFxBasedOnStackAmountStatusEffect);

namespace {
constexpr char NoParticleText[] =
    "Status stack particle FX on '{}' does not have a valid Addressable reference.";
}

void InterruptTargetStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                              const OriginPtr&) {
  target->InterruptCurrentAction(_forceInterrupt, false);
}

void PlayAnimationStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                            const OriginPtr&) {
  if (!target->Animations) return;
  if (_useAnimatorEvent) {
    target->Animations->TriggerAnimationEvent(_fighterAnimationName, _weaponAnimationName);
    return;
  }
  target->BreakOffCast();
  target->Animations->PlayAnimation(_fighterAnimationName, _weaponAnimationName, false);
}

void PlaySoundStatusEffect::ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) {
  Sound::PlayOnce(_soundEvent);
}

void ApplyFxStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&, const OriginPtr&) {
  if (_screenShake != ScreenShakeType::None || _freezeFrame != FreezeFrameType::None)
    Managers::Fx->FreezeFramesThenScreenShake(_freezeFrame, _screenShake);
  const auto& particle = _fxParticleParameters;
  if (particle.Animations.empty() || !target) return;
  auto look = particle.Look(School::None);
  if (particle.Space == SpawnParticleParameters::SpawnSpace::InTargetTransform)
    Managers::Fx->InstantiateStaticParticleInTransform(
        particle.Animations, target->GraphicsCenterTransform(particle.Height), look, {}, _protectParticle);
  else
    Managers::Fx->InstantiateStaticParticleInWorldSpace(
        particle.Animations, target->GraphicsCenter(particle.Height), 0, look, {}, _protectParticle);
}

void GenerateFloatingTextStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                                   const OriginPtr&) {
  Managers::FloatingTexts->AddFloatingTextToQueue(FloatingTextColor(_floatingTextColor), _floatingText.Text(),
                                                  _size, false, _graphicsHeight, target);
}

void ShowStatusFxBasedOnStackAmountStatusEffect::ApplyEffect(Ref<FighterEntity> target,
                                                             const StatusContextPtr& status,
                                                             const OriginPtr&) {
  _target = target;
  Show(status->CurrentStacksAmount());
}

void ShowStatusFxBasedOnStackAmountStatusEffect::UpdateParameters(StatusCore&, int newStacksAmount, int) {
  Show(newStacksAmount);
  _particleFx.UpdateStacks(newStacksAmount);
}

void ShowStatusFxBasedOnStackAmountStatusEffect::EndEffect(Ref<FighterEntity>, const StatusContextPtr&,
                                                           const OriginPtr&) {
  _particleFx.Stop();
}

void ShowStatusFxBasedOnStackAmountStatusEffect::ResetEffect() {
  _particleFx.Stop();
  _currentParticleFx = -1;
  _target = nullptr;
  StatusEffect::ResetEffect();
}

int ShowStatusFxBasedOnStackAmountStatusEffect::ChooseParticle(int stacks) const {
  auto chosen = std::ranges::find_if(_particleFxPerStack, [&](const auto& entry) {
    return entry.MinStackAmount <= stacks && stacks <= entry.MaxStackAmount;
  });
  return chosen == _particleFxPerStack.end() ? 0 : static_cast<int>(chosen - _particleFxPerStack.begin());
}

void ShowStatusFxBasedOnStackAmountStatusEffect::Show(int stacks) {
  int chosen = ChooseParticle(stacks);
  if (chosen == _currentParticleFx) return;
  _particleFx.Stop();
  _currentParticleFx = chosen;
  if (!_target) return;
  const auto& entry = _particleFxPerStack.at(chosen);
  if (!entry.ParticleFx.Load()) throw OperationInvalid(fmt::format(NoParticleText, Owner().Name));
  if (!Managers::PooledEntities)
    throw OperationInvalid(fmt::format(
        "Status stack particle FX on '{}' requires an initialized PooledEntitiesManager.", Owner().Name));

  _particleFx.Show(entry.ParticleFx, _target->GraphicsCenterTransform(_height), stacks);
  if (entry.PlaySound) Sound::PlayOnce(entry.Sound, _target->Owner().Position());
}

void ShowStatusFxBasedOnStackAmountStatusEffect::FindMistakes(
    const FunctionRef<const std::string&>& tell) const {
  if (_particleFxPerStack.empty()) tell("_particleFxPerStack is empty");
  for (const auto& entry : _particleFxPerStack)
    if (auto particle = entry.ParticleFx.Load(); !particle || !particle->Find<AStatusParticleFx>())
      tell(fmt::format(NoParticleText, Owner().Name));
}

}  // namespace game
