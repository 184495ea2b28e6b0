#include "engine/navigation/surface.h"

#include <algorithm>
#include <cmath>
#include <queue>

namespace engine {

namespace {
constexpr float Hair = 0.001f;       // off a border, to be safely inside
constexpr float CornerRoom = 0.01f;  // off a corner, so that ways along its sides are free
}  // namespace

Surface::Surface(int width, int height, Vec2 origin, float margin,
                 const std::function<bool(int x, int y)>& isWalkable)
    : _columns(3 * width), _rows(3 * height), _origin(origin), _margin(margin), _regions(_columns * _rows) {
  constexpr int Unknown = -1;
  auto reach = [](int line) { return std::pair(line / 3 - (line % 3 == 0), line / 3 + (line % 3 == 2)); };
  for (int row = 0; row < _rows; ++row)
    for (int column = 0; column < _columns; ++column) {
      auto [left, right] = reach(column);
      auto [bottom, top] = reach(row);
      bool isFree = true;
      for (int y = bottom; y <= top; ++y)
        for (int x = left; x <= right; ++x) isFree &= isWalkable(x, y);
      _regions[row * _columns + column] = isFree ? Unknown : 0;
    }
  FindRegions();
  FindCorners();
}

int Surface::Line(float along) const {
  float tile = std::floor(along), part = along - tile;
  return 3 * static_cast<int>(tile) + (part >= _margin) + (part >= 1 - _margin);
}

float Surface::Start(int line) const {
  int part = line % 3;
  return static_cast<float>(line / 3) + (part == 0 ? 0 : part == 1 ? _margin : 1 - _margin);
}

void Surface::FindRegions() {
  int region = 0;
  std::vector<int> open;
  for (int start = 0; start < _columns * _rows; ++start) {
    if (_regions[start] >= 0) continue;
    _regions[start] = ++region;
    open.push_back(start);
    while (!open.empty()) {
      int cell = open.back(), column = cell % _columns, row = cell / _columns;
      open.pop_back();
      for (auto [dx, dy] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
        if (Region(column + dx, row + dy) < 0) {
          _regions[cell + dy * _columns + dx] = region;
          open.push_back(cell + dy * _columns + dx);
        }
    }
  }
}

void Surface::FindCorners() {
  for (int row = 0; row <= _rows; ++row)
    for (int column = 0; column <= _columns; ++column) {
      int blocked = 0;
      Vec2 away;
      for (int side = 0; side < 4; ++side) {
        int dx = side % 2, dy = side / 2;
        if (Region(column - 1 + dx, row - 1 + dy) != 0) continue;
        ++blocked;
        away = {dx ? -1.f : 1.f, dy ? -1.f : 1.f};
      }
      if (blocked == 1) _corners.push_back({Vec2{Start(column), Start(row)} + away * CornerRoom, away, {}});
    }
  for (size_t a = 0; a < _corners.size(); ++a)
    for (size_t b = 0; b < a; ++b) {
      Vec2 from = _corners[a].place, to = _corners[b].place;
      if (!BendsAt(_corners[a], to) || !BendsAt(_corners[b], from) ||
          !IsStraight(from + _origin, to + _origin))
        continue;
      _corners[a].seen.push_back({b, Distance(from, to)});
      _corners[b].seen.push_back({a, Distance(from, to)});
    }
}

// A shortest way never comes to a corner from where it could pass it by.
bool Surface::BendsAt(const Corner& corner, Vec2 other) {
  Vec2 way = (other - corner.place) * corner.away;
  return way.x <= CornerRoom || way.y <= CornerRoom;
}

int Surface::RegionAt(Vec2 point) const {
  point -= _origin;
  return point.IsFinite() ? Region(Line(point.x), Line(point.y)) : 0;
}

std::optional<Vec2> Surface::Nearest(Vec2 point, float distance, int region) const {
  if (int own = RegionAt(point); own != 0 && (region == 0 || region == own)) return point;
  point -= _origin;
  if (!point.IsFinite()) return {};
  int left = 0, right = _columns - 1, bottom = 0, top = _rows - 1;
  if (distance < static_cast<float>(_columns + _rows)) {
    left = std::max(left, Line(point.x - distance)), right = std::min(right, Line(point.x + distance));
    bottom = std::max(bottom, Line(point.y - distance)), top = std::min(top, Line(point.y + distance));
  }
  std::optional<Vec2> nearest;
  for (int row = bottom; row <= top; ++row)
    for (int column = left; column <= right; ++column) {
      int found = Region(column, row);
      if (found == 0 || (region != 0 && found != region)) continue;
      Vec2 inside{std::clamp(point.x, Start(column) + Hair, Start(column + 1) - Hair),
                  std::clamp(point.y, Start(row) + Hair, Start(row + 1) - Hair)};
      float away = Distance(inside, point);
      if (away > distance) continue;
      distance = away;
      nearest = inside + _origin;
    }
  return nearest;
}

bool Surface::IsStraight(Vec2 from, Vec2 to) const {
  from -= _origin;
  to -= _origin;
  Vec2 way = to - from;
  int column = Line(from.x), row = Line(from.y), lastColumn = Line(to.x), lastRow = Line(to.y);
  while (Region(column, row) != 0) {
    if (column == lastColumn && row == lastRow) return true;
    bool isRight = column < lastColumn, isUp = row < lastRow;
    // The part of the way until it leaves the cell sideways, and up or down.
    float sideways = column == lastColumn ? Anywhere : (Start(column + isRight) - from.x) / way.x;
    float upright = row == lastRow ? Anywhere : (Start(row + isUp) - from.y) / way.y;
    if (sideways < upright)
      column += isRight ? 1 : -1;
    else
      row += isUp ? 1 : -1;
  }
  return false;
}

float Surface::GoAlong(float from, float to, const std::function<bool(int line)>& isFree) const {
  int line = Line(from), last = Line(to);
  while (line < last && isFree(line + 1)) ++line;
  while (line > last && isFree(line - 1)) --line;
  return line == last ? to : line < last ? Start(line + 1) - Hair : Start(line) + Hair;
}

Vec2 Surface::Slide(Vec2 from, Vec2 to) const {
  if (IsStraight(from, to)) return to;
  Vec2 start = from - _origin, end = to - _origin;
  auto goSideways = [&](Vec2 at) {
    int row = Line(at.y);
    return Vec2{GoAlong(at.x, end.x, [&](int column) { return Region(column, row) != 0; }), at.y};
  };
  auto goUpright = [&](Vec2 at) {
    int column = Line(at.x);
    return Vec2{at.x, GoAlong(at.y, end.y, [&](int row) { return Region(column, row) != 0; })};
  };
  Vec2 first = goUpright(goSideways(start)), second = goSideways(goUpright(start));
  return _origin + (Distance(first, end) <= Distance(second, end) ? first : second);
}

std::shared_ptr<const Surface::Route> Surface::RouteTo(Vec2 goal) const {
  auto route = std::make_shared<Route>(Route{goal, std::vector<float>(_corners.size(), Anywhere)});
  std::priority_queue<std::pair<float, int>, std::vector<std::pair<float, int>>, std::greater<>> open;
  auto reach = [&](int corner, float length) {
    if (length >= route->lengths[corner]) return;
    route->lengths[corner] = length;
    open.push({length, corner});
  };
  for (size_t i = 0; i < _corners.size(); ++i) {
    Vec2 place = _corners[i].place;
    if (BendsAt(_corners[i], goal - _origin) && IsStraight(goal, place + _origin))
      reach(static_cast<int>(i), Distance(goal - _origin, place));
  }
  while (!open.empty()) {
    auto [length, corner] = open.top();
    open.pop();
    if (length > route->lengths[corner]) continue;
    for (auto [next, distance] : _corners[corner].seen) reach(next, length + distance);
  }
  return route;
}

Surface::Lead Surface::Follow(const Route& route, Vec2 from) const {
  if (IsStraight(from, route.goal)) return {route.goal, Distance(from, route.goal)};
  _candidates.clear();
  for (size_t i = 0; i < _corners.size(); ++i) {
    float distance = Distance(from - _origin, _corners[i].place);
    if (distance > Hair && route.lengths[i] < Anywhere)  // it stands on one that it has reached
      _candidates.push_back({distance + route.lengths[i], static_cast<int>(i)});
  }
  auto isLonger = std::greater<std::pair<float, int>>();
  std::make_heap(_candidates.begin(), _candidates.end(), isLonger);
  while (!_candidates.empty()) {
    auto [length, corner] = _candidates.front();
    Vec2 next = _corners[corner].place + _origin;
    if (IsStraight(from, next)) return {next, length};
    std::pop_heap(_candidates.begin(), _candidates.end(), isLonger);
    _candidates.pop_back();
  }
  return {from, 0};
}

}  // namespace engine
