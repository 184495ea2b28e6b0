#include "engine/drawing/shadows.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

void Shadows::SetOutlines(const std::vector<std::vector<Vec2>>& outlines) {
  if (outlines == _outlines) return;  // walls seldom move
  _outlines = outlines;
  if (!_outlines.empty()) FillOutlines();
}

void Shadows::FillOutlines() {
  Vec2 min = _outlines.front().front(), max = min;
  for (const auto& outline : _outlines)
    for (Vec2 point : outline) min = Min(min, point), max = Max(max, point);
  _left = static_cast<int>(std::floor(min.x)), _top = static_cast<int>(std::floor(min.y));
  _width = static_cast<int>(std::ceil(max.x)) - _left + 1;
  _height = static_cast<int>(std::ceil(max.y)) - _top + 1;
  _obstacles.assign(size_t(_width) * _height, 0);

  // A cell lies where its middle lies. Each line changes the side for all cells to its right.
  auto firstBehind = [](float place) { return static_cast<int>(std::ceil(place - 0.5f)); };
  for (const auto& outline : _outlines)
    for (size_t i = 0; i < outline.size(); ++i) {
      Vec2 start = outline[i], end = outline[(i + 1) % outline.size()];
      int side = start.y < end.y ? 1 : -1;
      if (side < 0) std::swap(start, end);
      for (int row = firstBehind(start.y); row < firstBehind(end.y); ++row) {
        float part = (static_cast<float>(row) + 0.5f - start.y) / (end.y - start.y);
        int column = firstBehind(Lerp(start.x, end.x, part));
        _obstacles[size_t(row - _top) * _width + (column - _left)] += side;
      }
    }
  for (int row = 0; row < _height; ++row)
    for (int column = 1; column < _width; ++column)
      _obstacles[size_t(row) * _width + column] += _obstacles[size_t(row) * _width + column - 1];
}

bool Shadows::IsObstacle(int column, int row) const {
  column -= _left, row -= _top;
  return column >= 0 && row >= 0 && column < _width && row < _height &&
         _obstacles[size_t(row) * _width + column] != 0;
}

// What has come to the corners before this one on the way, unless something stands between them.
float Shadows::Shine(Vec2 lamp, int column, int row) const {
  float right = static_cast<float>(column) - lamp.x, down = static_cast<float>(row) - lamp.y;
  int backX = right > 0 ? column - 1 : column + 1, backY = down > 0 ? row - 1 : row + 1;
  if (IsObstacle(std::min(column, backX), std::min(row, backY))) return 0;
  right = std::abs(right), down = std::abs(down);
  float straight = right > down ? Reached(backX, row) : Reached(column, backY);
  return Lerp(straight, Reached(backX, backY), std::min(right, down) / std::max(right, down));
}

void Shadows::Follow(Vec2 lamp, int reach) {
  if (_outlines.empty()) return;
  int nearX = static_cast<int>(std::floor(lamp.x)), nearY = static_cast<int>(std::floor(lamp.y));
  _reachedLeft = nearX - reach, _reachedTop = nearY - reach, _reachedSide = 2 * reach + 2;
  _reached.assign(size_t(_reachedSide) * _reachedSide, 1);
  auto shine = [&](int column, int row) {
    _reached[size_t(row - _reachedTop) * _reachedSide + (column - _reachedLeft)] = Shine(lamp, column, row);
  };
  for (int ring = 1; ring <= reach; ++ring) {
    int left = nearX - ring, right = nearX + 1 + ring, top = nearY - ring, bottom = nearY + 1 + ring;
    for (int column = left + 1; column < right; ++column) shine(column, top), shine(column, bottom);
    for (int row = top + 1; row < bottom; ++row) shine(left, row), shine(right, row);
    for (int row : {top, bottom}) shine(left, row), shine(right, row);
  }
}

}  // namespace engine
