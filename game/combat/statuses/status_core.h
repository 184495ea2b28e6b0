#pragma once

#include <vector>

#include "engine/animation/clip.h"
#include "engine/text/localized_text.h"
#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_context.h"
#include "game/combat/statuses/status_particle_fx.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/terms/rarity.h"
#include "game/fighters/fighter_authorizers.h"
#include "game/fighters/graphics_height.h"

namespace game {

class StatusBehaviour;

// What a second application of the same status does.
enum class StatusRefreshBehaviour {
  RefreshWithBest = 0,
  RefreshWithBestAndAddStacks = 1,
  ParallelStacking = 2,
  Replace = 3,
  DoNothing = 4
};

// A condition that a fighter is in for a while, in stacks. Two with the same id are the same status.
class StatusCore : public GenericPooledEntity, public ICombatEffectsApplier, public IDescribableSubItem {
 public:
  AUTHORED(GenericPooledEntity, _id, _analyticsName, _name, _description, _descriptionSpriteIndex, _icon,
           _school, _secondarySchool, ShowStatusAboveFighter, StopOnActionStarted, InterruptedOnHitReceived,
           RefreshBehaviour, MaxStackAmount, ShowParticleSystemFx, FxParticleSystemAsset,
           FxParticleSystemHeight, ShowFxOnStatusApply, ShowFxOnStatusReapply, FxClips, FxClipHeight,
           DelayBetweenTwoFxClips, RemoveStatusOnRoomStart, _duration, _benefitsFromBonusStatusDuration,
           _removeStatusOnFighterDeath, _linkedStatus, _showStatusFullNameInDescription, _statusHarmTypes,
           _usePooledEntitiesForStatus, _statusAssetReference)

  bool ShowStatusAboveFighter = false;
  bool StopOnActionStarted = false, InterruptedOnHitReceived = false, RemoveStatusOnRoomStart = false;
  StatusRefreshBehaviour RefreshBehaviour = StatusRefreshBehaviour::RefreshWithBest;
  SelectableScalingInt MaxStackAmount{1};  // after a refresh; the first application has no limit
  bool ShowParticleSystemFx = false;
  engine::AssetRef<engine::SceneObject> FxParticleSystemAsset;
  GraphicsHeight FxParticleSystemHeight = GraphicsHeight::Torso;
  bool ShowFxOnStatusApply = false, ShowFxOnStatusReapply = false;
  std::vector<Ref<engine::AnimationClip>> FxClips;
  GraphicsHeight FxClipHeight = GraphicsHeight::Torso;
  float DelayBetweenTwoFxClips = 0.3f;

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string AnalyticsName() const override { return _analyticsName.empty() ? _id : _analyticsName; }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string Name() const override { return _name.Text(); }
  std::string Description() const override;
  // With the numbers of the player, who reads it.
  std::string GetDescription(Ref<FighterEntity> fighter) const override {
    return Describe(fighter, true, DescribedOnPlayer(0).get());
  }
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::None; }
  std::vector<School> Schools() const override;
  School StatusSchool() const { return _school; }
  bool UsePooledEntitiesForStatus() const { return _usePooledEntitiesForStatus; }
  const engine::AssetRef<engine::SceneObject>& StatusAsset() const { return _statusAssetReference; }
  int DescriptionSpriteIndex() const { return _descriptionSpriteIndex; }
  float Duration() const { return _duration; }
  bool BenefitsFromBonusStatusDuration() const { return _benefitsFromBonusStatusDuration; }
  bool RemoveStatusOnFighterDeath() const { return _removeStatusOnFighterDeath; }
  // For parts of a status that act only when its fighter dies.
  static void CheckThatItOutlivesItsFighter(const engine::Component& part,
                                            const engine::FunctionRef<const std::string&>& tell);
  // For what is given to the player for a whole run.
  static void CheckThatItLasts(const engine::AssetRef<StatusCore>& status,
                               const engine::FunctionRef<const std::string&>& tell);
  const std::vector<FighterHarmType>& StatusHarmTypes() const { return _statusHarmTypes; }

  std::vector<Ref<StatusCore>> GetLinkedStatuses(Ref<FighterEntity> fighter) const;
  // With the numbers of the context, if there is one. Linked statuses are named, or only their sprites shown.
  std::string Describe(Ref<FighterEntity> fighter, bool withFullNames,
                       const ICombatEffectsApplierContext* context = nullptr) const;
  bool ShowStatusFullNameInDescription() const { return _showStatusFullNameInDescription; }
  // A context as if the player's fighter had the status. Only descriptions may use it.
  ContextPtr DescribedOnPlayer(int scalingLevel) const;

  // Called by the FighterStatusesHandler of its target, in this order.
  void InitializeInstance(const StatusContextPtr& context);  // puts it below its target
  void ApplyStatus(const OriginPtr& origin);
  void UpdateParameters(const OriginPtr& origin);  // its stacks were refreshed
  void TellOfLostStacks();                         // some ran out or were taken away, and others are left
  void UpdateParticleSystemFx();
  void RemoveStatus();
  void ReleaseStatus();  // after that

  const StatusContextPtr& Context() const { return _context; }  // of an instance in use
  bool IsApplied() const { return _isApplied; }
  bool IsApplicationActive(int applicationGeneration) const {
    return _isApplied && applicationGeneration == _applicationGeneration && _context;
  }

  void OnPoolCheckout() override;
  void OnPoolRelease() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::string _id, _analyticsName;  // the second only where they differ
  engine::LocalizedText _name, _description;
  int _descriptionSpriteIndex = 0;
  Ref<engine::Sprite> _icon;
  School _school = School::None, _secondarySchool = School::None;
  float _duration = 0;  // in seconds; 0 or less has no end
  bool _benefitsFromBonusStatusDuration = false, _removeStatusOnFighterDeath = false;
  std::vector<StatusPicker> _linkedStatus;  // that the description names
  bool _showStatusFullNameInDescription = true;
  std::vector<FighterHarmType> _statusHarmTypes;  // who is immune to one of them is immune to the status
  bool _usePooledEntitiesForStatus = false;       // then only _statusAssetReference is ever instantiated
  engine::AssetRef<engine::SceneObject> _statusAssetReference;

  StatusContextPtr _context;
  bool _isApplied = false;
  int _applicationGeneration = 0;  // never reset: a pooled instance is never taken for an earlier application
  int _toldStacks = 0;             // that its behaviours know of
  std::vector<Ref<StatusBehaviour>> _behaviours;
  ShownStatusParticleFx _particleSystem;
  double _lastFxOnStatusApplyTime = 0;

  void StartApplication(const OriginPtr& origin, int generation);
  using StacksNews = bool (StatusBehaviour::*)(int newStacksAmount, int newScalingLevel);
  bool TellBehaviours(StacksNews news);
  void ReportFailure(const char* what, const std::string& more = "") const;  // the exception being handled
  void ShowParticles(const FighterEntity& target);
  void PlayFxClips();
};

}  // namespace game
