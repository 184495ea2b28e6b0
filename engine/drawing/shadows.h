#pragma once

#include <vector>

#include "engine/single.h"
#include "engine/vec.h"

namespace engine {

// Where the light of lamps comes to, and where something stands in its way. All is counted in the canvas's
// cells of light, from the middle of the world on, y down.
class Shadows : public Single<Shadows> {
 public:
  static constexpr int CellSize = 4;  // in pixels of the art

  // The lines around what stands in the way; around gaps in it they run the other way round.
  void SetOutlines(const std::vector<std::vector<Vec2>>& outlines);

  // Follows the light of one lamp, so far to all sides. Then each corner of a cell knows how much has come.
  void Follow(Vec2 lamp, int reach);
  float Reached(int column, int row) const {
    return _outlines.empty() ? 1
                             : _reached[size_t(row - _reachedTop) * _reachedSide + (column - _reachedLeft)];
  }

 private:
  std::vector<std::vector<Vec2>> _outlines;
  int _left = 0, _top = 0, _width = 0, _height = 0;  // of all obstacles
  std::vector<int> _obstacles;                       // for each cell there, 0 where is none
  int _reachedLeft = 0, _reachedTop = 0, _reachedSide = 0;
  std::vector<float> _reached;

  void FillOutlines();
  bool IsObstacle(int column, int row) const;
  float Shine(Vec2 lamp, int column, int row) const;
};

}  // namespace engine
