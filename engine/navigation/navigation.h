#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/navigation/nav_agent.h"
#include "engine/single.h"
#include "engine/tiles/room_map.h"

namespace engine {

// Makes the tiles of its room walkable while it is enabled. Its object may stand anywhere, but not turned.
class NavSurface : public Component {
 public:
  AUTHORED(Component, Map, AgentRadius)
  Ref<RoomMap> Map;
  float AgentRadius = 0.3f;  // below half a tile

  void OnEnabled() override;
  void OnDisabled() override;
  // A room that can't be walked.
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override;
  void FindMistakesOf(const RoomMap& map, const FunctionRef<const std::string&>& tell) const;
};

// Moves all agents over the room's surfaces.
class Navigation : public Object, public Single<Navigation> {
 public:
  Navigation();

  // Makes the surfaces anew from the room that was enabled last. Agents go on by themselves.
  void Bake();
  // The nearest point that somebody can stand on.
  std::optional<Vec2> Nearest(Vec2 point, float distance) const;

 private:
  friend class NavAgent;
  friend class NavSurface;

  // An agent in this step, with its velocity before and now. A written velocity leads it in place of its
  // path; then it passes through others.
  struct Mover {
    NavAgent* agent;
    const Surface* surface;
    Vec2 start, position;
    Vec2 before, velocity;
    bool isLed;
    Vec2 wanted = {};  // by its path
    bool IsFlung() const { return isLed && velocity != Vec2{}; }
  };

  struct Neighbour {
    Vec2 way, velocity;
    float reach;  // from middle to middle, when they touch
  };

  std::vector<NavSurface*> _rooms;   // the last one counts
  std::array<Surface, 2> _surfaces;  // by NavKind
  std::vector<NavAgent*> _agents;
  std::vector<Mover> _movers;  // room to work in, as is the next
  std::vector<Neighbour> _near;

  const Surface& SurfaceOf(const NavAgent& agent) const { return _surfaces[static_cast<int>(agent.Kind)]; }
  void Step();
  void ListMovers();
  Vec2 FollowPath(const Mover& mover) const;
  std::shared_ptr<const Surface::Route> RouteTo(Vec2 goal, const Surface& surface) const;
  static bool MeetHeadOn(const Mover& a, const Mover& b);
  Vec2 GoAround(const Mover& mover);
  void Separate();
};

}  // namespace engine
