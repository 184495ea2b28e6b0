#pragma once

#include "engine/drawing/line_renderer.h"
#include "game/combat/areas/area_of_effects_behaviour.h"

namespace game {

// Joins enemies by lines, from each to the nearest that isn't linked yet.
class LinkAreaOfEffectsBehaviour : public AreaOfEffectsBehaviour {
 public:
  enum class LaserStart { Target = 0, Caster = 1, AreaObject = 2 };

  AUTHORED(AreaOfEffectsBehaviour, LinkedAmounts, MaxDistanceToLink, _laserStart, _laserStartIfOneTarget,
           _lineRendererPrefab)
  OPERATIONS(AreaOfEffectsBehaviour, ApplyOnHitEffects)

  void ApplyOnHitEffects();  // to all that are linked; a clip says when

  void OnCreated() override;
  void OnPoolRelease() override;

 protected:
  Routine Behaviour() override;
  void OnHit(engine::Collider&) override {}
  using AreaOfEffectsBehaviour::OnHit;

 private:
  SelectableScalingInt LinkedAmounts;
  SelectableScalingFloat MaxDistanceToLink;  // of each hop
  LaserStart _laserStart = LaserStart::Target;
  LaserStart _laserStartIfOneTarget = LaserStart::Caster;
  Ref<engine::LineRenderer> _lineRendererPrefab;  // a child, for each hop's line

  struct Line {
    Ref<engine::LineRenderer> Renderer;
    Ref<engine::SceneObject> From, To;
  };
  std::vector<Ref<FighterEntity>> _targets;
  std::vector<Line> _lines;

  void LinkTargets();
  Ref<FighterEntity> NearestUnlinked(Vec2 origin) const;
  Ref<engine::SceneObject> StartAnchor() const;
  void DrawLines();
};

// Holds one enemy. Whoever walks too far away is hit, and free.
class BreakableLinkAreaOfEffectsBehaviour : public AreaOfEffectsBehaviour {
 public:
  AUTHORED(AreaOfEffectsBehaviour, MaxDistanceToLink)

  void OnCreated() override;
  void OnPoolRelease() override;

 protected:
  Routine Behaviour() override;
  void OnHit(engine::Collider&) override {}
  using AreaOfEffectsBehaviour::OnHit;

 private:
  SelectableScalingFloat MaxDistanceToLink;
  Ref<engine::LineRenderer> _lineRenderer;
};

}  // namespace game
