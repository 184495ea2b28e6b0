#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/component.h"
#include "engine/event.h"
#include "engine/sound/sound.h"
#include "game/combat/skills/skill_context.h"
#include "game/core/engine_types.h"
#include "game/player/player_actions.h"
#include "game/player/player_interaction.h"
#include "game/player/player_sequence_handler.h"

namespace engine {
class NavAgent;
}

namespace game {

class CharacterProgressionConfig;
class CharacterProgressionController;
class FighterEntity;
class FighterNavMeshMovementHandler;
class GrantedImmunity;
class FighterRbMovementHandler;
class IRunBonusController;
class PlayerInitialSequenceConfig;
class PlayerLootHandler;
class RunReviveConfig;
class RunSetupController;
class RunSpecificConfig;
class SkillCore;
struct SerializableOngoingRunState;

// The player's character: it turns what the player wants into casts, and wears the character that the guild
// has chosen. There is one, for the whole game.
class PlayerEntity : public engine::Component, public IPlayerActions {
 public:
  AUTHORED(engine::Component, _characterAnimator, _timeToBufferAction, _infusionFxParticle, _affixFxParticle,
           _fountainFxParticle, _upgradeParticle, _reviveShieldParticle, _roomEndCelebrationSound,
           _characterSwapSound)
  using CharacterPtr = std::shared_ptr<CharacterProgressionController>;
  using Clip = Ref<engine::AnimationClip>;

  const Ref<FighterEntity>& Fighter() const { return _fighter; }
  const Ref<PlayerLootHandler>& Loot() const { return _loot; }

  // What the player fights with, and the place in it that comes next.
  std::shared_ptr<PlayerSequenceHandler> Sequence;
  int SequenceCurrentIndex = 0;
  engine::SafeAction<int> OnSequenceIndexUpdated;  // with the place to show as the next
  void UpdatePlayerSequenceIndex(int newSequenceIndex, bool isCurrentlyCastingSkill);
  void GoToNextPlayerSequenceIndex() { UpdatePlayerSequenceIndex(GetNextSequenceIndex(), false); }
  int GetNextSequenceIndex() const;

  // What this run has given for good.
  std::vector<std::shared_ptr<IRunBonusController>> CurrentRunBonuses;

  // Casts. Without a direction they go where the character looks.
  void UseCurrentSkill(Vec2 direction) override { UseCurrentSkill(direction, TargetingType()); }
  void UseCurrentSkill(Vec2 direction, SkillTargetingType targetingType) override;
  bool TryUseCurrentSkill(Vec2 direction) override;
  void UseCharacterSkill(Vec2 direction) override;
  void UseBiElemSkill(Vec2 direction) override;
  bool TryUseSkill(const SkillContextPtr& skillContext, Vec2 direction,
                   std::optional<SkillTargetingType> targetingTypeOverride = {});
  SkillTargetingType TargetingType() const override;
  Vec2 CurrentDirection() const override;

  // The skill of the character, and the one of two schools: they need charges, which come back one by one.
  SkillContextPtr CharacterSkill, BiElemSkill;  // there may be none
  float CharacterSkillCooldown = 0, BiElemSkillCooldown = 0;
  float CharacterSkillCurrentCooldown = -1, BiElemSkillCurrentCooldown = -1;  // until the next charge
  int CharacterSkillCharges = 0, BiElemSkillCharges = 0;                      // at most, by themselves
  int AvailableCharacterSkillCharges = 0, AvailableBiElemSkillCharges = 0;
  engine::SafeAction<> OnCharacterSkillEquipped, OnBiElemSkillEquipped;
  void UpdateCharacterSkill(const CharacterProgressionController& character);
  void RefreshCharacterSkillCooldownAndCharges();
  void EquipBiElemSkill(const SkillContextPtr& biElemSkill);
  void ObtainCharacterSkillCharge(int amount) { AvailableCharacterSkillCharges += amount; }
  void ReduceCharacterSkillCurrentCooldown(float amount);
  void ResetCharacterSkillCharges();
  void ResetBiElemSkillCharges();

  // Who shows the sign of being aimed at.
  void SetIndicatorTarget(const Ref<FighterEntity>& target);

  // How it moves: steered by the player, or on its own way in scenes that tell something.
  void ChangeMovementHandlerToRb();
  void ChangeMovementHandlerToNavmesh();
  void MoveInDirection(Vec2 direction) override;
  void SetSprintState(bool isSprinting);  // outside of fights it hurries
  void SetInitialLevelPosition(Vec2 position);

  // The guild's character.
  void EquipCharacter(CharacterProgressionController& newCharacter);
  void UnequipCurrentCharacter();
  void UpdateCharacterStatuses(const CharacterProgressionController& character);
  void UpdatePlayerAttributes();  // takes all statuses off: give it those of the run again
  void InitializeAttributes();
  void UpdateGearSetBonuses();
  void UpdateBattlePetsBonuses();

  void InitializeForHub();
  void InitializeForNewRun(const RunSpecificConfig& runSpecifics);
  void RestoreCurrentRunState(const SerializableOngoingRunState& saved, const RunSetupController& runSetup);
  void InitializeSequenceForRun(const RunSpecificConfig& runSpecifics);
  void InitializeClassSequence(const CharacterProgressionController& character);
  void InitializeSequenceFromSavedState(const SerializableOngoingRunState& saved,
                                        const RunSpecificConfig& runSpecifics);

  // What the player stands near, the newest first: the button does that.
  void RegisterNewInteractAction(const engine::Handler<>& action, PlayerInteractionType interactionType);
  void RemoveSimilarInteractActions(const engine::Handler<>& action, bool updateButton);
  void UpdateInteractButton();
  void ClearInteractActions();
  void UseInteract() override;

  // Short scenes that rooms ask of it.
  void PlayInfusionAnimation(School school);
  void PlayAffixLootAnimation(School school);
  void PlaySkillLootAnimation();
  void PlayUpgradeLootAnimation();
  void PlayGenericLootAnimation();
  void PlayFountainAnimation();
  Routine PrepareForFight(bool playTakeWeaponAnimation);
  Routine StopPlayerActions();
  Routine HandleRoomEndAnimation();
  void SwapPlayerAnimator(const Ref<engine::AnimatorController>& controller);
  Routine SwapPlayerAnimator(Ref<CharacterProgressionConfig> character, bool playAnimation);
  Routine ResetPlayerAnimator(bool playAnimation);
  CharacterPtr CurrentCutscenePlayerCharacter() const;

  // Pays what the revive costs, if anything, in the moment in which it is saved.
  void RevivePlayer(const RunReviveConfig& reviveConfig, float delay, std::function<void()> pay = {});
  bool IsReviving() const { return !_revive.expired(); }
  void CancelRevive();

  void OnCreated() override;
  void OnStarted() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisabled() override { SetIndicatorTarget(nullptr); }

 private:
  Ref<engine::Animator> _characterAnimator;
  float _timeToBufferAction = 0.4f;  // seconds of real time
  Clip _infusionFxParticle, _affixFxParticle, _fountainFxParticle, _upgradeParticle, _reviveShieldParticle;
  Ref<engine::SoundEvent> _roomEndCelebrationSound, _characterSwapSound;

  Ref<FighterEntity> _fighter;
  Ref<FighterRbMovementHandler> _rbMovement;
  Ref<FighterNavMeshMovementHandler> _navMeshMovement;
  Ref<engine::NavAgent> _navMeshAgent;
  Ref<PlayerLootHandler> _loot;

  // One cast that was asked for a little early.
  struct PlayerAction {
    double TimeOfUse;
    SkillContextPtr SkillContext;
    Vec2 Direction;
    SkillTargetingType TargetingType;
  };
  std::optional<PlayerAction> _bufferedAction;
  bool _waitsToStrike = false;  // the main action was asked for, and couldn't be done
  Ref<FighterEntity> _indicatorTarget;
  engine::RoutineHandle _characterSkillCooldownHandler, _biElemSkillCooldownHandler, _revive;
  std::shared_ptr<GrantedImmunity> _reviveProtection;
  CharacterPtr _swappedCharacter;  // whom a cutscene shows in its place
  std::vector<InteractionButtonAction> _interactionActions;

  Vec2 GetMainSkillDirection(const SkillCore& skill, SkillTargetingType targetingType, Vec2 direction) const;
  bool BufferActionIfRelevant(const SkillContextPtr& skillContext, Vec2 direction,
                              SkillTargetingType targetingType);
  SkillContextPtr CurrentSkill() const;  // null when its place is empty
  bool IsEmptySlot(int index) const;
  int NextFilledSlot(int after) const;
  void UseExtraSkill(const SkillContextPtr& skill, int charges, Vec2 direction);
  void CurrentActionFinishedBehaviour(const ContextPtr& finished);
  void HandleTargetIndicator();
  Routine StartCharacterSkillCooldown();
  Routine StartBiElemSkillCooldown();

  void ApplyOwnStatus(const Ref<StatusCore>& status, int level = 0);
  void ApplyRunStatuses(const RunSpecificConfig& runSpecifics);
  void MakeSequence(const RunSpecificConfig& runSpecifics);
  void ForgetInteractActions(const std::string&) { _interactionActions.clear(); }
  void PlayLootAnimation(const char* animation, const Clip& particle, std::optional<School> tint);
  Routine ShowCharacter(Ref<engine::AnimatorController> controller, bool playAnimation);
  void DestroyWeapon();
  Routine HandleRevive(RunReviveConfig revive, float delay, std::function<void()> pay);
};

}  // namespace game
