/*
 * Runs the life of a projectile from checkout to release. Initialize() must come first, as it
 * restores the object and fills in the flight; OnPoolCheckout() then starts the routine that
 * waits, flies and perhaps returns to the caster. The stage moves forward from Waiting through
 * Flying, Returning and Bursting to Over, a return being optional, and checks on it make late or
 * repeated calls harmless. Hits run the effects, which may end this very use, so code that goes on
 * after them compares the checkout first.
 */
#include "game/combat/projectiles/projectile_behaviour.h"

#include <algorithm>
#include <limits>

#include "engine/animation/checks.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/areas/touched.h"
#include "game/core/collections.h"
#include "game/core/misc_math.h"
#include "game/core/pools/pool_checkout.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ProjectileBehaviour);

namespace {
constexpr double GivesUpReturningAfter = 1;  // seconds without coming any nearer
}

int HitAmountByFighter::GetHitAmountForFighter(const Ref<FighterEntity>& fighter) const {
  // A linear search, with one entry for each fighter hit.
  for (const auto& [hit, amount] : _hits)
    if (hit == fighter) return amount;
  return 0;
}

void HitAmountByFighter::AddHitForFighter(const Ref<FighterEntity>& fighter) {
  for (auto& [hit, amount] : _hits)
    if (hit == fighter) return void(++amount);
  _hits.emplace_back(fighter, 1);
}

// The entry stays with a lower count, and 0 reads the same as no entry. A fighter whom Reset() has
// already removed is left alone.
void HitAmountByFighter::RemoveHitForFighter(const Ref<FighterEntity>& fighter) {
  for (auto& [hit, amount] : _hits)
    if (hit == fighter) --amount;
}

// From one use to the next.

void ProjectileBehaviour::CacheInitialState() {
  // Taken once, before the first use changes anything. A later reading would record a burst or
  // half-turned projectile as the initial state.
  if (_initialState) return;
  _animator = Find<engine::Animator>();
  _body = Find<Body>();
  auto& initial = _initialState.emplace();
  initial.Scale = Owner().LocalScale();
  initial.Rotation = Owner().LocalRotation();
  if (_body) {
    initial.FreezesPosition = _body->FreezePosition;
    initial.FreezesRotation = _body->FreezeRotation;
    initial.IsSimulated = _body->IsEnabled();
  }
  for (auto* collider : Owner().FindAll<Collider>())
    initial.Enabled.emplace_back(collider, collider->IsEnabled());
  for (auto* sprite : Owner().FindAll<SpriteRenderer>())
    initial.Enabled.emplace_back(sprite, sprite->IsEnabled());
  initial.IsWallDetectorActive = _wallDetector && _wallDetector->Owner().IsActiveSelf();
  auto* sprite = Find<SpriteRenderer>();
  // Saved only when the burst will remove the outline and the material has such a value; otherwise
  // the optional stays empty and nothing is written back.
  if (_removeOutlineOnDestroyAnimation && sprite && sprite->OwnMaterial().Has("_OutlineAlpha"))
    initial.OutlineAlpha = sprite->OwnMaterial().Float("_OutlineAlpha");
}

void ProjectileBehaviour::RestoreInitialState() {
  Owner().SetLocalScale(_initialState->Scale);
  Owner().SetLocalRotation(_initialState->Rotation);
  if (_body) {
    _body->FreezePosition = _initialState->FreezesPosition;
    _body->FreezeRotation = _initialState->FreezesRotation;
    _body->SetEnabled(_initialState->IsSimulated);
    // A pooled body would otherwise carry the motion of its last flight into the next.
    _body->SetVelocity({});
    _body->SetAngularVelocity(0);
  }
  // A component may have been destroyed since its state was saved.
  for (auto& [component, isEnabled] : _initialState->Enabled)
    if (component) component->SetEnabled(isEnabled);
  if (_wallDetector && &_wallDetector->Owner() != &Owner())
    _wallDetector->Owner().SetActive(_initialState->IsWallDetectorActive);
  if (_initialState->OutlineAlpha)
    Get<SpriteRenderer>().OwnMaterial().Set("_OutlineAlpha", *_initialState->OutlineAlpha);
}

void ProjectileBehaviour::Initialize(const ProjectileFlight& flight) {
  CacheInitialState();
  RestoreInitialState();
  _stage = Stage::Waiting;
  auto effects = Owner().FindAll<CombatEffect>();
  // Collected anew for each use, since a release or a forced destruction empties the list.
  _effects.assign(effects.begin(), effects.end());

  _flight = flight;
  // From here until the release the counter is there, which is how HasActiveProjectileState()
  // knows an initialized projectile.
  if (!_flight.HitAmountByFighter) _flight.HitAmountByFighter = std::make_shared<HitAmountByFighter>();
  // What the slow start loses is made up for: it comes as far as it would without.
  bool rampsUp = _flight.SpeedRampUpDuration > 0 && _flight.Lifetime > 0;
  // Speed() takes 0 as no ramp and skips its division.
  if (!rampsUp) _flight.SpeedRampUpDuration = 0;
  // With a speed of 10, a ramp of 1 and a lifetime of 5 the factor is 1.1. The top speed is 11,
  // and the flight covers 5.5 + 44 = 49.5, close to the 50 of a constant 10.
  if (rampsUp) _flight.Speed *= 1 + _flight.SpeedRampUpDuration * 0.5f / _flight.Lifetime;
}

void ProjectileBehaviour::OnPoolCheckout() {
  ++_poolCheckoutVersion;
  // The caster can be gone between the shot and the checkout; then it bursts without flying.
  if (Lives(Caster()))
    StartRoutine(Start());
  else
    StartDestructionAnimation();
}

void ProjectileBehaviour::OnPoolRelease() {
  // One released without ever being initialized has no saved state yet, and RestoreInitialState()
  // needs it.
  CacheInitialState();
  // Comes before the flight is emptied, because waiting routines such as TakeHitBack() still use
  // its hit counter.
  StopAllRoutines();
  _behaviour = {};
  _flight = {};
  _effects.clear();
  _stage = Stage::Waiting;
  RestoreInitialState();
  if (_animator) _animator->Rebind();
}

void ProjectileBehaviour::OnStarted() {
  // A pool makes the checkout call itself; one that belongs to no pool gets it here.
  if (IsPoolBound()) return;
  CacheInitialState();
  OnPoolCheckout();
}

bool ProjectileBehaviour::HasActiveProjectileState() const {
  return _flight.HitAmountByFighter && (!IsPoolBound() || IsCheckedOut());
}

FighterTeam ProjectileBehaviour::Team() const { return Caster() ? Caster()->Team : FighterTeam::None; }

// The flight.

Routine ProjectileBehaviour::Start() {
  if (!StartBehaviourImmediately && StartBehaviourDelay > 0) co_await Seconds(StartBehaviourDelay);
  if (_stage != Stage::Waiting) co_return;  // it has hit already
  // Asked again, as the caster may have gone during the delay.
  if (!Caster()) {
    StartDestructionAnimation();
    co_return;
  }
  _stage = Stage::Flying;
  // Speed() measures its ramp from this moment, so it has to be set before the behaviour runs.
  _startBehaviourTime = GameClock.now;
  if (_delayWallDetectorActivation && _wallDetector) StartRoutine(DelayWallDetector());
  _behaviour = StartRoutine(Behaviour());
}

// One on the projectile's own object goes without it: nothing would switch that on again.
Routine ProjectileBehaviour::DelayWallDetector() {
  bool isOwn = &_wallDetector->Owner() == &Owner();
  auto toggle = [&](bool on) {
    isOwn ? _wallDetector->SetEnabled(on) : _wallDetector->Owner().SetActive(on);
  };
  toggle(false);
  co_await Seconds(_wallDetectorActivationDelay);
  if (_wallDetector) toggle(true);
}

Routine ProjectileBehaviour::Behaviour() {
  co_await Seconds(_flight.Lifetime);
  FinishBehaviour();
}

void ProjectileBehaviour::FinishBehaviour() {
  // Time, walls and fighters can all ask for the end; the first one counts.
  if (_stage >= Stage::Returning) return;
  StopFlight();
  if (!ReturnToCasterAfterBehaviourEnd) return StartDestructionAnimation();
  _stage = Stage::Returning;
  _behaviour = StartRoutine(ReturnToCaster());
}

Routine ProjectileBehaviour::ReturnToCaster() {
  if (DelayBeforeReturn > 0) {
    SetVelocity({});
    // The wait is cut short when the caster comes within half a unit.
    auto isThere = [this] { return !Caster() || Distance(Position(), Aim(Caster())) <= 0.5f; };
    co_await UntilOrSeconds(isThere, DelayBeforeReturn);
  }
  // Without this, fighters hit on the way out are not hit again on the way back.
  if (ResetHitListBeforeReturn) {
    ResetHitFighters();
    if (Ref<Collider> collider = Find<Collider>()) {  // meets those anew whom it touches already
      collider->SetEnabled(false);
      co_await NextFrame();
      collider->SetEnabled(true);
    }
  }
  // Infinity makes the first distance count as progress.
  float nearest = std::numeric_limits<float>::infinity();
  double nearestAt = GameClock.now;
  while (Caster()) {
    Vec2 way = Aim(Caster()) - Position();
    float left = way.Length(), step = Speed() * std::max(GameClock.delta, Clock::PhysicsStep);
    // A step at speed 20 over 0.02 seconds is 0.4, so a catch distance of 0.3 is widened to 0.4. A
    // distance of zero also ends here, so the direction below is never taken from a zero vector.
    if (left <= std::max(DistanceToCatch, step)) break;  // the next one would fly past
    if (left < nearest) {
      nearest = left;
      nearestAt = GameClock.now;
    } else if (GameClock.now - nearestAt > GivesUpReturningAfter) {
      break;  // something is in its way, or its caster is faster
    }
    SetVelocity(way.Normalized() * Speed());
    // Down is what Forward() gives at rotation 0. Measuring from up instead turns the result by
    // half a circle.
    TurnTo(MiscMath::AngleWithVector(way, ReturnProjectileForReturn ? Vec2{0, -1} : Vec2{0, 1}));
    co_await NextFrame();
  }
  StartDestructionAnimation();
}

void ProjectileBehaviour::FinishReturning() {
  // Ignored in any other stage, so a late call cannot cut off a flight or repeat a burst.
  if (_stage == Stage::Returning) StartDestructionAnimation();
}

void ProjectileBehaviour::OnUpdate() {
  if (!HasActiveProjectileState()) return;
  if (!Caster()) return StartDestructionAnimation();  // it outlived its room
  if (_animator && _body && _stage <= Stage::Flying)
    _animator->SetFloat("Direction", static_cast<float>(MiscMath::DirectionFromVector(Velocity())));
}

float ProjectileBehaviour::Speed() const {
  if (_flight.SpeedRampUpDuration == 0) return _flight.Speed;
  // A quarter second into a ramp of half a second gives half the speed; the clamp holds it at full
  // speed afterwards.
  double part = (GameClock.now - _startBehaviourTime) / _flight.SpeedRampUpDuration;
  return _flight.Speed * static_cast<float>(std::clamp(part, 0., 1.));
}

void ProjectileBehaviour::SetVelocity(Vec2 velocity) {
  if (_body) _body->SetVelocity(velocity);
}

void ProjectileBehaviour::StopSimulation() {
  if (_body) _body->SetEnabled(false);
}

Vec2 ProjectileBehaviour::Aim(const Ref<FighterEntity>& fighter) const {
  return fighter->GraphicsCenter(_flight.Height);
}

float ProjectileBehaviour::Bearing(Vec2 point) const { return MiscMath::AngleFromDown(point - Position()); }

// By its angle alone, since a mirrored one flies forward too.
Vec2 ProjectileBehaviour::Forward() const {
  auto* parent = Owner().Parent();
  return Vec2{0, -1}.Rotated(Owner().LocalRotation() + (parent ? parent->Rotation() : 0));
}

// The end.

void ProjectileBehaviour::StartDestructionAnimation() {
  if (_stage >= Stage::Bursting) return;
  // Set before anything else, so that calls coming back in from the steps below return at once.
  _stage = Stage::Bursting;
  if (_body) {
    _body->SetVelocity({});
    _body->SetAngularVelocity(0);
    _body->FreezeRotation = true;
  }
  auto* sprite = Find<SpriteRenderer>();
  if (_removeOutlineOnDestroyAnimation && sprite)
    FxManager::DeactivateGraphicalEffect(*sprite, GraphicEffectType::Outline);
  StopFlight();
  // With an animation, its clip has to call OnDestructionAnimationFinished(); without one the end
  // follows directly.
  if (_animator && HasDestructionAnimation)
    _animator->SetTrigger("StartDestruction");
  else
    OnDestructionAnimationFinished();
}

void ProjectileBehaviour::OnDestructionAnimationFinished() {
  // The object may outlast its burst, so it is hidden; the saved states show it again at the next
  // use.
  for (auto* sprite : Owner().FindAll<SpriteRenderer>(Include::Active)) sprite->SetEnabled(false);
  _stage = Stage::Over;
  DestroyIfProjectileIsFinished();
}

void ProjectileBehaviour::DestroyIfProjectileIsFinished() {
  // Does nothing before the burst is over, so the end of each effect run can call it. An object
  // that does not go back to a pool is destroyed.
  if (_stage == Stage::Over && !ReleaseToPool()) Destroy(Owner());
}

void ProjectileBehaviour::ForceProjectileDestruction(const Ref<FighterEntity>& destroyer) {
  if (!HasActiveProjectileState() || IsBeingDestroyed()) return;
  // Copied first, since the burst may release the projectile at once and empty its flight.
  auto caster = Caster();
  for (auto* collider : Owner().FindAll<Collider>()) collider->SetEnabled(false);
  _effects.clear();  // its burst hurts nobody, whatever its clip asks for
  StartDestructionAnimation();
  if (destroyer) destroyer->OnProjectileDestroyed.Invoke(destroyer, caster);
}

// Hits.

void ProjectileBehaviour::ResetHitFighters() {
  if (_flight.HitAmountByFighter) _flight.HitAmountByFighter->Reset();
}

bool ProjectileBehaviour::IsTargetValid(const Ref<FighterEntity>& fighter) const {
  return TargetSelectionUtils::IsTargetValid(Caster(), fighter, ValidTargets(), _flight.Origin->OriginId);
}

void ProjectileBehaviour::OnHit(Collider& other) {
  if (!HasActiveProjectileState() || !Caster() || (_stage > Stage::Flying && !CanHitAfterBehaviourEnd))
    return;
  auto isProjectiles = [](ValidTargetsType type) { return type == ValidTargetsType::EnemyProjectiles; };
  // Walls and fighters do not matter to one that aims at projectiles alone. An empty list counts
  // as that too, because all_of is true for no elements.
  if (!std::ranges::all_of(ValidTargets(), isProjectiles)) {
    if (auto fighter = Touched::Fighter(other)) return HitFighter(fighter);
    if (Touched::IsProjectileWall(other)) return OnWallHit();
  }
  if (auto projectile = Touched::Projectile(other))
    if (projectile->HasActiveProjectileState() && !projectile->IsBeingDestroyed())
      OnProjectileHit(projectile);
}

void ProjectileBehaviour::HitFighter(const Ref<FighterEntity>& fighter) {
  auto hits = _flight.HitAmountByFighter;
  // Projectiles that share a counter also share this check: a fighter hit by one is passed over by
  // the others.
  if (hits->GetHitAmountForFighter(fighter) > 0 || !IsTargetValid(fighter)) return;
  bool stopsHere =  // asked first, since the effects may make it immune
      _flight.DestroyOnFighterCollision && fighter->HarmAuthorizer.CanReceive(FighterHarmType::Hit);
  // Counted before the effects run, so that a second contact during them does not hit again.
  hits->AddHitForFighter(fighter);
  if (CanHitSameFighterMultipleTimes)
    if (float delay = _delayBeforeCanHitFighterAgain.Scaled(*_flight.Origin); delay > 0)
      StartRoutine(TakeHitBack(fighter, delay));
  // The effects may release the projectile and even see it reused; FinishBehaviour() would then
  // end somebody else's flight.
  uint32_t version = _poolCheckoutVersion;
  ApplyEffects(fighter);
  if (stopsHere && IsCurrentCheckout(version)) FinishBehaviour();
}

Routine ProjectileBehaviour::TakeHitBack(Ref<FighterEntity> fighter, float delay) {
  co_await Seconds(delay);
  _flight.HitAmountByFighter->RemoveHitForFighter(fighter);
}

void ProjectileBehaviour::OnWallHit() {
  uint32_t version = _poolCheckoutVersion;
  // A wall is no fighter, so the effects run without one.
  if (_applyEffectsOnWallCollision) ApplyEffects({});
  if (_flight.DestroyOnWallCollision && IsCurrentCheckout(version)) FinishBehaviour();
}

void ProjectileBehaviour::OnCollisionEnter(Collider& other) {
  if (HasActiveProjectileState() && Touched::IsProjectileWall(other)) OnWallHit();
}

void ProjectileBehaviour::OnProjectileHit(const Ref<ProjectileBehaviour>& projectile) {
  bool isWanted = Contains(ValidTargets(), ValidTargetsType::EnemyProjectiles) &&
                  TargetSelectionUtils::IsOppositeTeam(Team(), projectile->Team());
  if (isWanted) RunEffects({Caster(), {}, _flight.Origin, projectile}, {});
}

void ProjectileBehaviour::ApplyEffects(const Ref<FighterEntity>& fighter, Done onEffectsApplied) {
  if (!HasActiveProjectileState()) return;
  // The callback may destroy the projectile, which is why the reference is tested after it and not
  // before.
  RunEffects({Caster(), fighter, _flight.Origin, {}}, [self = Ref(this), onEffectsApplied] {
    if (onEffectsApplied) onEffectsApplied();
    if (self) self->DestroyIfProjectileIsFinished();
  });
}

// What an effect reports late means nothing to the next use.
void ProjectileBehaviour::RunEffects(EffectApplication application, Done onEffectsApplied) {
  // Remembers this checkout. The chain gets the test as well, and the final callback is dropped
  // once the projectile has moved on to another use.
  auto isSameUse = [checkout = PoolCheckout(*this)] { return checkout.IsCurrent(); };
  auto onEnd = [isSameUse, onEffectsApplied] {
    if (onEffectsApplied && isSameUse()) onEffectsApplied();
  };
  EffectChain::Run(*this, _effects, std::move(application), isSameUse, onEnd);
}

void ProjectileBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  // The stage would stay at Bursting, and neither the pool nor Destroy() would ever get the
  // object.
  if (HasDestructionAnimation && !ClipsCall(Owner(), "OnDestructionAnimationFinished"))
    tell("stays for ever: no clip calls OnDestructionAnimationFinished");
}

}  // namespace game
