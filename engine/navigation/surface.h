#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "engine/vec.h"

namespace engine {

// Where the middle of an agent can be: the walkable tiles, less a margin as wide as the agent is thick. The
// margin cuts each tile into three columns and rows, so that a cell is free or not as a whole.
//
// A shortest way bends only at corners that reach into the free area. Which corners see each other is found
// once; a goal then costs one search from its side, and whoever walks looks for the best corner in sight.
class Surface {
 public:
  static constexpr float Anywhere = std::numeric_limits<float>::infinity();
  static constexpr float Near = 0.5f;  // who is no farther off counts as standing on it

  // How far it is to a goal from each corner. Agents with the same goal share one.
  struct Route {
    Vec2 goal;
    std::vector<float> lengths;
  };

  Surface() = default;
  Surface(int width, int height, Vec2 origin, float margin,
          const std::function<bool(int x, int y)>& isWalkable);

  int RegionAt(Vec2 point) const;  // two points of one region can reach each other; 0 is no region
  // The nearest free point; in any region, unless one is asked for.
  std::optional<Vec2> Nearest(Vec2 point, float distance, int region = 0) const;
  bool IsStraight(Vec2 from, Vec2 to) const;  // nothing is in the way
  Vec2 Slide(Vec2 from, Vec2 to) const;       // as far as it goes, along borders

  std::shared_ptr<const Route> RouteTo(Vec2 goal) const;
  struct Lead {
    Vec2 next;     // to be walked to in a straight line
    float length;  // from here to the goal
  };
  Lead Follow(const Route& route, Vec2 from) const;

 private:
  struct Corner {
    Vec2 place, away;                         // from what it goes around
    std::vector<std::pair<int, float>> seen;  // other corners, and how far they are
  };

  int _columns = 0, _rows = 0;
  Vec2 _origin;
  float _margin = 0;
  std::vector<int> _regions;  // of each cell
  std::vector<Corner> _corners;
  mutable std::vector<std::pair<float, int>> _candidates;  // room to work in

  int Region(int column, int row) const {
    bool isInside = column >= 0 && row >= 0 && column < _columns && row < _rows;
    return isInside ? _regions[row * _columns + column] : 0;
  }
  int Line(float along) const;  // the cell of a coordinate, counted along its axis
  float Start(int line) const;  // where that cell begins
  float GoAlong(float from, float to, const std::function<bool(int line)>& isFree) const;
  void FindRegions();
  void FindCorners();
  static bool BendsAt(const Corner& corner, Vec2 other);
};

}  // namespace engine
