#include "engine/drawing/shadow_caster.h"

#include "engine/drawing/drawing.h"
#include "engine/physics/collider.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(ShadowCaster, PolygonCollider);
REGISTER_TYPE(CreateTilesShadowCasters, TileCollider);

void ShadowCaster::WriteOutline(std::vector<Vec2>& outline) const {
  outline = Get<PolygonCollider>().Points;
  Transform place = Owner().Place();
  for (Vec2& point : outline) point = place.Point(point);
}

void ShadowCaster::OnEnabled() {
  if (Drawing::Exists()) Drawing::Current().Add(*this);
}

namespace {
std::vector<std::vector<Vec2>> OutlinesOfTops(const RoomMap& room) {
  std::string tops = "#  wall\n\n";
  for (int y = room.Height() - 1; y >= 0; --y, tops += '\n')
    for (int x = 0; x < room.Width(); ++x) {
      TileKind below = room.At(x, y - 1);
      bool isFront = below == TileKind::Floor || below == TileKind::Hole;
      tops += room.At(x, y) == TileKind::Wall && !isFront ? '#' : ' ';
    }
  return RoomMap::Parse(tops)->Outlines({TileKind::Wall});
}
}  // namespace

void CreateTilesShadowCasters::OnStarted() {
  const auto& walls = Get<TileCollider>();
  if (!walls.Map) return;
  auto outlines = OutlinesOfTops(*walls.Map);
  for (size_t i = 0; i < outlines.size(); ++i) {
    auto& caster = Owner().AddChild("shadow_caster_" + std::to_string(i));
    caster.SetActive(false);
    auto& shape = caster.Add<PolygonCollider>();
    shape.Points = std::move(outlines[i]);
    shape.SetEnabled(false);  // nobody runs into it
    caster.Add<ShadowCaster>();
    caster.SetActive(true);
  }
}

}  // namespace engine
