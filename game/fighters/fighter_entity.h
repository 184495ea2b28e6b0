#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/drawing/sprite_renderer.h"
#include "engine/event.h"
#include "engine/physics/collider.h"
#include "game/combat/effects/effects_origin.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/enemies/enemy_types.h"
#include "game/fighters/fight/damage_types.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_attributes_handler.h"
#include "game/fighters/fighter_authorizers.h"
#include "game/fighters/fighter_team.h"
#include "game/fighters/graphics_height.h"

namespace game {

class AFighterMovementHandler;
class FighterAnimationsHandler;
class FighterDirectionHandler;
class FighterHealthBarHandler;
class FighterSkillsHandler;
class FighterStatusesHandler;
class FighterStatusIconsHandler;
class KnockbackConfig;
class SkillCore;

struct ReceivedHit {
  Ref<FighterEntity> Caster;
  game::DamageType DamageType;
  game::DamageChannel DamageChannel;
  bool IsCriticalHit;
  int Amount;
};

struct LandedDamage {
  Ref<FighterEntity> Caster, Target;
  game::DamageType DamageType;
  game::DamageChannel DamageChannel;
  bool IsCriticalHit;
  int Damage;
  int HealthPart;  // 0 or less when the shield took it all
  std::vector<School> Schools;
};

struct AppliedStatus {
  Ref<FighterEntity> Caster, Target;
  Ref<StatusCore> Status;
  int Stacks;  // that were given, not the total
  game::DamageChannel DamageChannel;
};

// Changes damage before it lands: reductions, and what keeps its fighter from dying.
struct DamageModifier {
  Ref<engine::Object> Owner;  // skipped once that is gone
  std::function<int(int damage)> Modify;
};

// Anybody who fights: the player's character, an enemy, a summon, a crate.
class FighterEntity : public engine::Component {
 public:
  AUTHORED(engine::Component, AnalyticsName, Team, BodySprite, WeaponContainer, Shadow,
           FighterMovementCollider, TerrainMovementCollider, _torsoPosition, _headPosition, _feetPosition,
           _cameraAnchor, _HpBarParent, _canBeInterruptedFromHitstun, _statusImmunities,
           _destroyFighterOnDeath)

  std::string AnalyticsName;  // under which its damage is counted
  FighterTeam Team = FighterTeam::None;
  game::School School = School::None;
  int ScalingLevel = 0;
  FighterIdentity Identity() const;

  float MaxHp() const { return Attributes[AttributeType::Hp]; }
  float CurrentHp() const { return Attributes.GetCurrentAmount(AttributeType::Hp); }

  // Its parts. Some fighters lack some of them.
  FighterAttributesHandler Attributes;
  FighterActionsAuthorizer ActionsAuthorizer;
  FighterHarmAuthorizer HarmAuthorizer;
  Ref<FighterAnimationsHandler> Animations;
  Ref<FighterDirectionHandler> Direction;
  Ref<FighterSkillsHandler> Skills;
  Ref<AFighterMovementHandler> Movement;
  Ref<FighterStatusesHandler> Statuses;
  Ref<FighterStatusIconsHandler> StatusIcons;
  Ref<FighterHealthBarHandler> HpBar;

  Ref<engine::SpriteRenderer> BodySprite, Shadow, WeaponSprite;
  Ref<engine::SceneObject> WeaponContainer, Weapon;
  Ref<engine::Collider> FighterMovementCollider, TerrainMovementCollider;

  void InitializeEnemyFighter(EnemyShieldCategory shieldCategory, game::School school, int scalingLevel,
                              int ascensionLevel, const game::Attributes& attributes);
  void InitializeWeapon(Ref<engine::SceneObject> weapon = {});
  void ToggleFighterGraphics(bool on);
  void ToggleTargetIndicator(bool on);

  // Where effects, texts and aims go by.
  engine::SceneObject& GraphicsCenterTransform(GraphicsHeight height) const;
  Vec2 GraphicsCenter(GraphicsHeight height) const;  // in the world
  Vec2 LocalGraphicsCenter(GraphicsHeight height) const;
  Vec2 Torso() const { return GraphicsCenter(GraphicsHeight::Torso); }
  Vec2 Facing() const;  // where it looks; zero for one that can't
  const Ref<engine::SceneObject>& CameraAnchor() const { return _cameraAnchor; }

  // Among those that its team fights.
  Ref<FighterEntity> TryGetTarget(float minDistance, float maxDistance, LineOfSightType lineOfSightType,
                                  Vec2 preferredDirection) const;

  // What it is doing. Whoever does something through it adds to the interrupter how that is cancelled.
  Ref<SkillCore> CurrentlyUsedSkill;
  engine::SafeAction<> CurrentActionInterrupter;
  void InterruptCurrentAction(bool forced, bool cancelAllMovements);
  void Halt() { InterruptCurrentAction(true, true); }  // whatever it is doing
  // Whoever plays another clip over that of a cast ends the cast: its own would never say that it is over.
  void BreakOffCast();
  void StartedNewAction() { OnActionStarted.Invoke(); }
  void FinishCurrentAction(const ContextPtr& skillContext);
  float SkillTrackingRotationSpeed = 0;  // degrees in a second, while a skill follows its target

  bool IsDead() const { return _isDead; }
  void SetIsDead(bool isDead) { _isDead = isDead; }  // for those who stand up again
  void ApplyDeath();                                 // once
  void ReceiveHeal(float amount);
  void ApplyKnockback(const KnockbackConfig& config, Vec2 direction);
  Routine ReceiveDisplacement(Vec2 direction, float speed, float duration);
  bool CanBeInterruptedFromHitstun() const { return _canBeInterruptedFromHitstun; }
  void HandlePostHitBlink();

  // What it takes more of than others.
  float PhysicalDamageReceivedMultiplier = 1, MagicalDamageReceivedMultiplier = 1;
  std::map<game::School, float> SchoolAdditionalMagicalDamageReceived;
  float GetSchoolAdditionalMagicalDamageReceived(const std::vector<game::School>& schools) const;
  float AdditionalReceivedCritChance = 0, AdditionalReceivedCritDamage = 0;
  std::vector<DamageModifier> ModifyDamageReceivedFunctions;  // one after another

  std::vector<Ref<StatusCore>> StatusImmunities;  // by their ids, each as often as it was granted
  void AddStatusImmunity(Ref<StatusCore> status) { StatusImmunities.push_back(status); }
  void RemoveStatusImmunity(const Ref<StatusCore>& status);
  std::vector<std::string> AppliedOriginIds;  // of what may touch it only once

  // Until when the particle of a magical and of a physical hit keeps others away, in real time.
  std::array<double, 2> OnHitParticleEnd{};

  engine::SafeAction<const ReceivedHit&> OnHitReceived;  // also without damage, and on the dead
  engine::SafeAction<const LandedDamage&> OnDamageReceived, OnDamageDealt;
  engine::SafeAction<const AppliedStatus&> OnStatusAppliedByFighter, OnStatusAppliedOnFighter;
  engine::SafeAction<Ref<FighterEntity>, Ref<FighterEntity>> OnProjectileDestroyed;  // by it; whose it was
  engine::SafeAction<> OnActionStarted;
  engine::SafeAction<const ContextPtr&> OnCurrentActionFinished;  // a skill; not when it was interrupted
  engine::SafeAction<> OnDeath;                                   // one frame after its death

  void OnCreated() override;
  void OnDisabled() override;

 private:
  Ref<engine::SceneObject> _torsoPosition, _headPosition, _feetPosition, _cameraAnchor, _HpBarParent;
  bool _canBeInterruptedFromHitstun = true;
  std::vector<StatusPicker> _statusImmunities;
  bool _destroyFighterOnDeath = true;
  bool _isDead = false;
  bool _hasToTellDeath = false;

  Routine Die();
  void TellDeath();
};

// False for nobody, too.
inline bool Lives(const Ref<FighterEntity>& fighter) { return fighter && !fighter->IsDead(); }

}  // namespace game
