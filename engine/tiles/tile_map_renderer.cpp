#include "engine/tiles/tile_map_renderer.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"

namespace engine {

REGISTER_TYPE(TileMapRenderer);

bool TileMapRenderer::IsLaid(int x, int y) const {
  TileKind kind = Map->At(std::clamp(x, 0, Map->Width() - 1), std::clamp(y, 0, Map->Height() - 1));
  return (kind == Kind && (Marker.empty() || IsMarked(x, y))) || (Beyond > 0 && kind == TileKind::Nothing);
}

bool TileMapRenderer::IsMarked(int x, int y) const {
  RoomMap::Marker wanted{Marker, {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}};
  return std::ranges::any_of(Map->Markers(), [&](const auto& marker) {
    return marker.Name == wanted.Name && marker.Position == wanted.Position;
  });
}

void TileMapRenderer::OnCreated() {
  _width = Map ? Map->Width() + 2 * Beyond : 0;
  _height = Map ? Map->Height() + 2 * Beyond : 0;
  _places.resize(size_t(_width) * _height);
  for (int y = 0; y < _height; ++y)
    for (int x = 0; x < _width; ++x)
      if (IsLaid(x - Beyond, y - Beyond)) _places[size_t(y) * _width + x].tile = Tile;
  Refresh();
}

const Tile* TileMapRenderer::TileAt(int x, int y) const {
  if (_places.empty()) return nullptr;
  x = std::clamp(x + Beyond, 0, _width - 1), y = std::clamp(y + Beyond, 0, _height - 1);
  return _places[size_t(y) * _width + x].tile.Get();
}

const TileData* TileMapRenderer::DataAt(int x, int y) const {
  x += Beyond, y += Beyond;
  if (x < 0 || y < 0 || x >= _width || y >= _height) return nullptr;
  const auto& place = _places[size_t(y) * _width + x];
  return place.tile ? &place.data : nullptr;
}

void TileMapRenderer::Refresh() {
  _picture = {};
  for (int y = _height - 1; y >= 0; --y)
    for (int x = 0; x < _width; ++x) {
      auto& place = _places[size_t(y) * _width + x];
      if (!place.tile) continue;
      auto before = std::exchange(place.data, {}).Object;
      place.tile->GetData(*this, x - Beyond, y - Beyond, place.data);
      if (place.data.Object == before) continue;
      if (place.object) Destroy(*place.object);
      place.object = nullptr;
      if (!place.data.Object) continue;
      Vec2 middle{static_cast<float>(x - Beyond) + 0.5f, static_cast<float>(y - Beyond) + 0.5f};
      place.object =
          &World::Current().Instantiate(*place.data.Object, Owner().Place().Point(middle), &Owner());
    }
}

void TileMapRenderer::Paint() const {
  _picture = Picture(_width * PixelsPerUnit + 2 * Margin, _height * PixelsPerUnit + 2 * Margin);
  for (int y = _height - 1; y >= 0; --y)  // the lower ones may cover the upper ones
    for (int x = 0; x < _width; ++x)
      if (const auto& data = _places[size_t(y) * _width + x].data; data.Sprite) Stamp(data, x, y);
}

void TileMapRenderer::Stamp(const TileData& data, int x, int y) const {
  const Picture& image = data.Sprite->Image();
  int middleX = Margin + x * PixelsPerUnit + PixelsPerUnit / 2;
  int middleY = Margin + (_height - 1 - y) * PixelsPerUnit + PixelsPerUnit / 2;
  int pivotX = static_cast<int>(data.Sprite->Pivot().x), pivotY = static_cast<int>(data.Sprite->Pivot().y);
  for (int row = 0; row < image.Height; ++row)
    for (int column = 0; column < image.Width; ++column) {
      Pixel pixel = image.Row(row)[column];
      int right = column - pivotX, down = row - pivotY;
      for (int turn = data.QuarterTurns & 3; turn > 0; --turn) right = std::exchange(down, -right - 1);
      int targetX = middleX + right, targetY = middleY + down;
      if (pixel >> 24 != 0 && _picture.Contains(targetX, targetY)) _picture.Row(targetY)[targetX] = pixel;
    }
}

void TileMapRenderer::Draw(Canvas& canvas) const {
  if (_picture.Pixels.empty()) Paint();
  Transform place = ToPixels(Owner().Place());
  auto beyond = static_cast<float>(Beyond * PixelsPerUnit);
  Vec2 corner{-Margin - beyond, beyond - static_cast<float>(_height * PixelsPerUnit + Margin)};
  canvas.Draw(_picture, {place.right, place.up, place.Point(corner)}, PaintWith({}));
}

}  // namespace engine
