#pragma once

#include <vector>

#include "engine/animation/animator.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/ordered_map.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"

namespace engine {
class TileMapRenderer;
struct TileData;
}  // namespace engine

namespace game {

class SingleRoomConfig;
enum class SchoolSelectionRule {
  First = 0,
  Second = 1,
  MostEnemies = 2,
  RandomEnemyCountWeight = 3,
  Random = 4
};

// Which of a room's tile maps is asked what lies there.
enum class LayerSelector {
  Floor = 0,
  Walls = 1,
  Holes = 2,
  FloorDecorations = 3,
  DefaultLayer = 5,
  CeilingDecorations = 7,
  FloorDecorationsTop = 8
};

using EnemiesBySchool = engine::OrderedMap<School, int>;

// A part of a room that wears the colours of one of the run's schools.
class SchoolColorApplierBase : public engine::Component {
 public:
  AUTHORED(engine::Component, _schoolSelectionRule)
  virtual void SetSchool(const std::vector<School>& schools, const EnemiesBySchool& enemiesBySchool) = 0;

 protected:
  School SelectSchool(const std::vector<School>& schools, const EnemiesBySchool& enemiesBySchool) const;
  static Ref<engine::TileMapRenderer> GetLayer(LayerSelector selector);  // none when the room has none
  const engine::TileData* TileBelow(LayerSelector selector) const;       // null where no tile lies

 private:
  SchoolSelectionRule _schoolSelectionRule = SchoolSelectionRule::First;
};

// Covers a hole with its own picture.
class HolesSchoolColorApplier : public SchoolColorApplierBase {
 public:
  AUTHORED(SchoolColorApplierBase)
  void Initialize();  // once the room's tiles lie
  void SetSchool(const std::vector<School>& schools, const EnemiesBySchool& enemiesBySchool) override;
  void SetSchool(School school);

 private:
  Ref<engine::SpriteRenderer> _spriteRenderer;  // none where there is no hole
};

// Covers any other tile, or shows something of its own.
class SchoolColorSwapper : public SchoolColorApplierBase {
 public:
  AUTHORED(SchoolColorApplierBase, _layer, _spriteRenderer)
  void SetSchool(const std::vector<School>& schools, const EnemiesBySchool& enemiesBySchool) override;

 private:
  LayerSelector _layer = LayerSelector::Floor;
  Ref<engine::SpriteRenderer> _spriteRenderer;
};

// Moves as the school does.
class SchoolAnimatorSelector : public SchoolColorApplierBase {
 public:
  struct AnimatorBySchool {
    AUTHORED(engine::None, School, AnimatorController)
    game::School School = game::School::None;
    Ref<engine::AnimatorController> AnimatorController;
  };

  AUTHORED(SchoolColorApplierBase, _layer, _spriteRenderer, _animatorsBySchool, _animator)
  void SetSchool(const std::vector<School>& schools, const EnemiesBySchool& enemiesBySchool) override;

 private:
  LayerSelector _layer = LayerSelector::Floor;
  Ref<engine::SpriteRenderer> _spriteRenderer;
  std::vector<AnimatorBySchool> _animatorsBySchool;
  Ref<engine::Animator> _animator;
};

// Dresses a whole room. Where the run knows no schools it stays as it was drawn.
void ApplySchoolColors(const SingleRoomConfig& room, const std::vector<School>& schools,
                       const EnemiesBySchool& enemiesBySchool);

}  // namespace game
