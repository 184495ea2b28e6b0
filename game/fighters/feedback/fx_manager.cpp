#include "game/fighters/feedback/fx_manager.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/input/input.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/ui/label.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/pools/fx_pooled_entity.h"
#include "game/core/settings_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/color_themes.h"
#include "game/core/time/time_scale_manager.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/feedback/fx_particle.h"
#include "game/fighters/feedback/ui_particle.h"
#include "game/fighters/fight/fight_floor.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FxManager);

void FxManager::OnCreated() {
  Managers::Fx = this;
  if (!Managers::PooledEntities) return;
  auto& pools = *Managers::PooledEntities;
  _fxParticlePoolHandler = pools.RegisterPoolHandle<FxParticle>(_fxParticlePooledEntityConfig);
  for (auto* effects : {&_smallFxByRarity, &_bigHighlightFxByRarity, &_fullscreenHighlightFxByRarity})
    for (auto& effect : *effects)
      effect.PoolHandler = pools.RegisterPoolHandle<FxPooledEntity>(effect.PooledEntityConfig);
}

void FxManager::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (int type = 1; !NameOf(FreezeFrameType{type}).empty(); ++type)
    if (!Contains(_freezeFrameSetup, FreezeFrameType{type}, &FreezeFrameTypeSetup::Type))
      tell(fmt::format("there is no set-up for the freeze frame {}", NameOf(FreezeFrameType{type})));
}

void FxManager::TellOnce(const std::string& problem) {
  if (Contains(_told, problem)) return;
  _told.push_back(problem);
  Log::Error(problem, Name());
}

template <class Call>
bool FxManager::TryTo(const char* what, const Call& call) {
  try {
    call();
    return true;
  } catch (const std::exception& error) {
    TellOnce(fmt::format("{} could not be shown: {}", what, error.what()));
    return false;
  }
}

void FxManager::PlayStatic(const AnimationClips& clips, const ParticleLook& look, Done onEnded,
                           bool isProtected, FunctionRef<FxParticle&> place) {
  auto clip = RandomElement(clips);
  FxParticle* shown = nullptr;
  if (clip)
    TryTo("a particle", [&] {
      shown = _fxParticlePoolHandler.TryCheckout(isProtected, [&](FxParticle& particle) {
        place(particle);
        particle.InitializeStaticParticle(clip, look, onEnded);
      });
    });
  if (!shown && onEnded) onEnded();  // also when all particles are taken
}

void FxManager::InstantiateStaticParticleInWorldSpace(const AnimationClips& clips, Vec2 position,
                                                      float rotation, const ParticleLook& look, Done onEnded,
                                                      bool isProtected) {
  PlayStatic(clips, look, std::move(onEnded), isProtected, [&](FxParticle& particle) {
    particle.Owner().SetPosition(position);
    particle.Owner().SetRotation(rotation);
  });
}

void FxManager::InstantiateStaticParticleInTransform(const AnimationClips& clips, SceneObject& parent,
                                                     const ParticleLook& look, Done onEnded,
                                                     bool isProtected) {
  // On what is off it would never play, and never come back.
  if (!parent.IsActive()) return onEnded ? onEnded() : void();
  PlayStatic(clips, look, std::move(onEnded), isProtected, [&](FxParticle& particle) {
    particle.Owner().SetParent(&parent);
    particle.Owner().SetLocalPosition({});
    particle.Owner().SetLocalRotation(0);
  });
}

void FxManager::InstantiateTargetedParticle(const SpawnParticleParameters& parameters,
                                            Ref<SceneObject> target, Vec2 position, float rotation,
                                            Done onParticleArrived, School school, Done onEnded) {
  // Protected: it may carry a blow, or the stacks of a status.
  FxParticle* flying = nullptr;
  TryTo("a flying particle", [&] {
    flying = _fxParticlePoolHandler.TryCheckout(true, [&](FxParticle& particle) {
      particle.Owner().SetPosition(position);
      particle.Owner().SetRotation(rotation);
      particle.InitializeTargetedFxParticle(parameters, target, school, onParticleArrived, onEnded);
    });
  });
  if (!flying && onParticleArrived) onParticleArrived();
}

void FxManager::ShowRune(School school, Vec2 place) {
  InstantiateStaticParticleInWorldSpace({_runeParticle}, place, 0, {.Glow = false, .School = school});
}

void FxManager::FreezeFramesThenScreenShake(FreezeFrameType freezeFrameType,
                                            ScreenShakeType screenShakeType) {
  StartRoutine(Freeze(freezeFrameType, screenShakeType));
}

Routine FxManager::Freeze(FreezeFrameType freezeFrameType, ScreenShakeType screenShakeType) {
  if (freezeFrameType != FreezeFrameType::None && freezeFrameType >= _currentFreezeFrameType) {
    auto setup = std::ranges::find(_freezeFrameSetup, freezeFrameType, &FreezeFrameTypeSetup::Type);
    if (setup == _freezeFrameSetup.end()) {
      TellOnce(fmt::format("there is no set-up for the freeze frame {}", NameOf(freezeFrameType)));
    } else {
      _currentFreezeFrameType = freezeFrameType;
      if (setup->Delay > 0) co_await RealSeconds(setup->Delay);  // else the blow itself is frozen
      if (setup->Haptics) HapticFeedback(*setup->Haptics);
      int freeze = Managers::TimeScale->AddTimeScaleModification(0, setup->Timescale);
      co_await RealSeconds(setup->Duration);
      Managers::TimeScale->RemoveTimeScaleModification(freeze);
      _currentFreezeFrameType = FreezeFrameType::None;
    }
  }
  if (Managers::Cameras) Managers::Cameras->ScreenShake(screenShakeType);
}

Routine FxManager::PulseRoomLight(RoomLightPulse pulse) {
  constexpr double Patience = 5, AfterTheWayOut = 0.1;
  co_await UntilOrRealSeconds([this] { return !_roomLightIsBeingAnimated; }, Patience);
  auto room = FightFloor::Room();
  if (_roomLightIsBeingAnimated || !room) co_return;
  FightFloor::FadeLights(room, pulse.Multiplier, pulse.In);
  if (pulse.Out < 0) co_return;
  _roomLightIsBeingAnimated = true;
  co_await RealSeconds(pulse.In + pulse.Hold);
  if (room) {
    FightFloor::FadeLights(room, 1, pulse.Out);
    co_await RealSeconds(pulse.Out + AfterTheWayOut);
  }
  _roomLightIsBeingAnimated = false;
}

void FxManager::PlayFxByRarity(std::vector<FxByRarity>& effects, SceneObject& parent, Vec2 position,
                               RarityBaseEnum rarity, float sizeOnScreen) {
  if (LayoutRect::Of(parent))
    return Instantiate(*_screenHighlight.Load(), &parent)
        .Get<UiHighlight>()
        .Initialize(Constants::ColorThemes().GetTextRarityColor(rarity), sizeOnScreen);
  auto effect = std::ranges::find_if(
      effects, [&](const FxByRarity& entry) { return Contains(entry.Rarities, rarity); });
  if (effect == effects.end())
    return TellOnce(fmt::format("there is no highlight for the rarity {}", NameOf(rarity)));
  TryTo("a highlight", [&] { effect->PoolHandler.Checkout(parent, position); });
}

namespace {
constexpr float SmallOnScreen = 300, BigOnScreen = 480, WholeOnScreen = 1500;  // units
}  // namespace

void FxManager::DisplaySmallHighlightRarityFx(SceneObject& parent, Vec2 position, RarityBaseEnum rarity) {
  PlayFxByRarity(_smallFxByRarity, parent, position, rarity, SmallOnScreen);
}

void FxManager::DisplayBigHighlightRarityFx(SceneObject& parent, Vec2 position, RarityBaseEnum rarity,
                                            bool playSound) {
  PlayFxByRarity(_bigHighlightFxByRarity, parent, position, rarity, BigOnScreen);
  if (playSound) Managers::SoundManager->PlayRewardRaritySound(rarity);
}

void FxManager::DisplayFullscreenHighlightRarityFx(SceneObject& parent, Vec2 position, RarityBaseEnum rarity,
                                                   bool playSound) {
  PlayFxByRarity(_fullscreenHighlightFxByRarity, parent, position, rarity, WholeOnScreen);
  if (playSound) Managers::SoundManager->PlayRewardRaritySound(rarity);
}

Tween FxManager::AnimateTextValue(Label& text, int start, int end, float duration, bool playSound,
                                  std::string prefix, std::string suffix) {
  if (playSound) Managers::SoundManager->PlayStackingSound();
  return TweenTo(
      text, [start] { return start; },
      [&text, prefix, suffix](int value) { text.Text = fmt::format("{}{}{}", prefix, value, suffix); }, end,
      duration);
}

void FxManager::HapticFeedback(HapticFeedbackType type) {
  switch (type) {
    case HapticFeedbackType::Light:
      return Rumble(0.3f, 0.03f);
    case HapticFeedbackType::Medium:
      return Rumble(0.6f, 0.05f);
    case HapticFeedbackType::Heavy:
      return Rumble(1, 0.08f);
  }
}

void FxManager::Rumble(float strength, float seconds) {
  if (!Input::Exists() || !Managers::Settings->GetVibrationStatus()) return;
  if (!Input::Current().Rumble(strength, seconds)) TellOnce("Haptic feedback not supported on this device");
}

void FxManager::SetGraphicalEffect(Renderer& renderer, GraphicEffectType effectType, float value) {
  switch (effectType) {
    case GraphicEffectType::DamageTaken:
      return renderer.OwnMaterial().Set("_HitEffectBlend", value);
    case GraphicEffectType::Outline:
      return renderer.OwnMaterial().Set("_OutlineAlpha", value);
  }
  throw ArgumentOutOfRange("effectType", effectType);
}

}  // namespace game
