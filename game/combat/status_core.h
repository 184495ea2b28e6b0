#pragma once

#include <vector>

#include "engine/animation/clip.h"
#include "engine/text/localized_text.h"
#include "game/combat/status_context.h"
#include "game/combat/status_picker.h"
#include "game/combat/value_scaling.h"
#include "game/core/generic_pooled_entity.h"
#include "game/fighters/fighter_authorizers.h"
#include "game/fighters/graphics_height.h"

namespace game {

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
  SelectableScalingInt MaxStackAmount;  // after a refresh; the first application has no limit
  bool ShowParticleSystemFx = false;
  engine::AssetRef<engine::SceneObject> FxParticleSystemAsset;
  GraphicsHeight FxParticleSystemHeight = GraphicsHeight::Torso;
  bool ShowFxOnStatusApply = false, ShowFxOnStatusReapply = false;
  std::vector<Ref<engine::AnimationClip>> FxClips;
  GraphicsHeight FxClipHeight = GraphicsHeight::Torso;
  float DelayBetweenTwoFxClips = 0.3f;

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string AnalyticsName() const override { return _analyticsName; }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string Name() const override { return _name.Text(); }
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::None; }
  School StatusSchool() const { return _school; }
  int DescriptionSpriteIndex() const { return _descriptionSpriteIndex; }
  float Duration() const { return _duration; }
  bool BenefitsFromBonusStatusDuration() const { return _benefitsFromBonusStatusDuration; }
  bool RemoveStatusOnFighterDeath() const { return _removeStatusOnFighterDeath; }
  const std::vector<FighterHarmType>& StatusHarmTypes() const { return _statusHarmTypes; }

  std::vector<Ref<StatusCore>> GetLinkedStatuses(Ref<FighterEntity> fighter) const;
  bool ShowStatusFullNameInDescription() const { return _showStatusFullNameInDescription; }

  const StatusContextPtr& Context() const { return _context; }  // of an instance in use
  // As if the player's fighter had it: for descriptions, which only read values from it.
  ContextPtr DescribedOnPlayer(int scalingLevel) const;

 private:
  std::string _id, _analyticsName;
  engine::LocalizedText _name, _description;
  int _descriptionSpriteIndex = 0;
  Ref<engine::Sprite> _icon;
  School _school = School::None, _secondarySchool = School::None;
  float _duration = 0;  // in seconds; 0 or less has no end
  bool _benefitsFromBonusStatusDuration = false, _removeStatusOnFighterDeath = false;
  std::vector<StatusPicker> _linkedStatus;  // that the description names
  bool _showStatusFullNameInDescription = true;
  std::vector<FighterHarmType> _statusHarmTypes;  // who is immune to one of them is immune to the status
  bool _usePooledEntitiesForStatus = false;       // then this one only names the template to be used
  engine::AssetRef<engine::SceneObject> _statusAssetReference;

  StatusContextPtr _context;
};

}  // namespace game
