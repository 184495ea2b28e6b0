#pragma once

#include <memory>
#include <optional>

#include "engine/navigation/surface.h"
#include "engine/scene_object.h"

namespace engine {

enum class NavKind { Grounded, Flyers };  // these go over holes too

// Walks its object the shortest way to a destination, around others. It stays on its surface whatever moves
// it.
class NavAgent : public Component {
 public:
  AUTHORED(Component, Kind, Speed, StoppingDistance, AutoBraking, Radius)

  NavKind Kind = NavKind::Grounded;  // may change at any time
  float Speed = 3;
  float StoppingDistance = 0;  // from the destination
  bool AutoBraking = true;     // slows down before it arrives
  float Radius = 0.3f;         // that others keep off; with 0 they pass through each other
  bool IsStopped = false;      // keeps its path, but does not follow it

  void SetDestination(Vec2 destination);  // or as near as it can get
  void ClearPath();
  bool HasPath() const { return _destination.has_value(); }
  bool HasCompletePath() const;  // one that leads all the way
  bool HasArrived() const;       // or stands as near to its destination as it gets

  float WayLeft() const;  // along its path, to as near as it gets; Surface::Anywhere without one

  bool CanReach(Vec2 place) const;  // from where it is

  void Warp(Vec2 position);  // stands there at once, on its surface if that is near
  bool IsOnSurface() const;

  // How it moves. A written velocity takes the place of the path for one physics step.
  Vec2 Velocity() const { return _velocity; }
  void SetVelocity(Vec2 velocity);  // refused when it is not finite

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class Navigation;

  // Where the path leads from the region that the agent is in.
  struct Path {
    const Surface* surface;
    int region;
    Vec2 goal;                                    // the nearest reachable point to the destination
    std::shared_ptr<const Surface::Route> route;  // once something is in the way
  };
  std::optional<Vec2> _destination;
  mutable std::optional<Path> _path;  // found when it is first needed after a change
  Path* FindPath() const;             // null without a destination, and off the surface

  Vec2 _velocity;
  bool _isVelocityWritten = false;
};

}  // namespace engine
