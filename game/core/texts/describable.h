#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/object.h"

namespace game {

class FighterEntity;
class ICombatEffectsApplierContext;
enum class RarityBaseEnum;

// A loot choice says what kind of thing it is.
enum class LootChoiceKind { RunBonus, Affix, Skill, BiElem, Passive };

class INamedItem {
 public:
  virtual ~INamedItem() = default;
  virtual std::string Name() const = 0;  // in the player's language, like all that describes something
};

// Anything that menus show.
class IDescribableItem : public INamedItem {
 public:
  virtual engine::Ref<engine::Sprite> Icon() const = 0;
  virtual std::string AnalyticsName() const = 0;
  virtual std::string Description() const = 0;
  virtual RarityBaseEnum Rarity() const = 0;
  virtual LootChoiceKind LootChoice() const { return LootChoiceKind::RunBonus; }
};

class IDescribableFighterItem {
 public:
  virtual ~IDescribableFighterItem() = default;
  virtual std::string GetDescription(engine::Ref<FighterEntity> fighter) const = 0;
};

// In a description, "{name}" becomes the value for whoever shows it. There may be no context.
struct DescriptionToken {
  std::string TokenName;
  std::function<std::string(const ICombatEffectsApplierContext* context)> GetValue;
};
DescriptionToken SimpleDescriptionToken(std::string name, std::string value);

// A component that gives a token to the description of its object.
class IDescriptionToken {
 public:
  virtual ~IDescriptionToken() = default;
  virtual const std::string& TokenName() const = 0;
  virtual std::string GetValue(const ICombatEffectsApplierContext* context) const = 0;
};
DescriptionToken TokenOf(engine::Ref<IDescriptionToken> source);

// A part of a described object that has tokens of its own.
class IDescribableSubItem {
 public:
  virtual ~IDescribableSubItem() = default;
  virtual std::vector<DescriptionToken> DescriptionSubTokens(engine::Ref<FighterEntity> fighter) const = 0;
};

// The templates that it spawns, such as a projectile, belong to the description too.
class IDescriptionTokenPrefabSource {
 public:
  virtual ~IDescriptionTokenPrefabSource() = default;
  virtual std::vector<engine::Ref<engine::SceneObject>> DescriptionTokenPrefabs() const = 0;
};

// All tokens of the templates and of what these spawn.
std::vector<DescriptionToken> CollectDescriptionTokens(
    const std::vector<engine::Ref<engine::SceneObject>>& roots, const engine::Ref<FighterEntity>& fighter);

// One whose tokens are all those of what it spawns.
class DescribedByPrefabs : public IDescribableSubItem, public IDescriptionTokenPrefabSource {
 public:
  std::vector<DescriptionToken> DescriptionSubTokens(engine::Ref<FighterEntity> fighter) const override {
    return CollectDescriptionTokens(DescriptionTokenPrefabs(), fighter);
  }
};

}  // namespace game
