#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "game/core/tables/unique_id.h"
#include "game/core/terms/school.h"
#include "game/fighters/attributes.h"
#include "game/fighters/enemies/enemy_archetype.h"

namespace game {

// An enemy as rooms order it.
class EnemyConfig : public engine::Asset, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(engine::Asset, _id, _localizedName, _archetype, _additionalArchetypes, _school, _shieldCategory,
           _initialAttributes, _enemyPrefabReference, _soundBank, _hasApparitionAnimation,
           _hideHpBarAfterApparition, _summonDefaultLayerAnimation, _summonFloorLayerAnimation)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string Name() const { return _localizedName.Text(); }

  const Ref<EnemyArchetype>& Archetype() const { return _archetype; }  // may be missing
  std::vector<Ref<EnemyArchetype>> Archetypes() const;                 // all that it belongs to
  int Weight() const { return _archetype ? _archetype->Weight : 0; }
  game::EnemyType EnemyType() const { return _archetype->EnemyType(); }

  game::School School() const { return _school; }
  EnemyShieldCategory ShieldCategory() const { return _shieldCategory; }
  const Ref<Attributes>& InitialAttributes() const { return _initialAttributes; }
  const engine::AssetRef<engine::SceneObject>& EnemyPrefabReference() const { return _enemyPrefabReference; }
  const std::string& SoundBank() const { return _soundBank; }

  // How it comes into a room.
  bool HasApparitionAnimation() const { return _hasApparitionAnimation; }
  bool HideHpBarAfterApparition() const { return _hideHpBarAfterApparition; }
  const engine::AssetRef<engine::AnimationClip>& SummonDefaultLayerAnimation() const {
    return _summonDefaultLayerAnimation;
  }
  const engine::AssetRef<engine::AnimationClip>& SummonFloorLayerAnimation() const {
    return _summonFloorLayerAnimation;
  }

 private:
  std::string _id;
  engine::LocalizedText _localizedName;
  Ref<EnemyArchetype> _archetype;
  std::vector<Ref<EnemyArchetype>> _additionalArchetypes;
  game::School _school = game::School::None;
  EnemyShieldCategory _shieldCategory = EnemyShieldCategory::None;
  Ref<Attributes> _initialAttributes;
  engine::AssetRef<engine::SceneObject> _enemyPrefabReference;
  std::string _soundBank;
  bool _hasApparitionAnimation = false, _hideHpBarAfterApparition = false;
  engine::AssetRef<engine::AnimationClip> _summonDefaultLayerAnimation, _summonFloorLayerAnimation;
};

}  // namespace game
