#include "engine/drawing/shadow_caster.h"

#include "engine/drawing/drawing.h"
#include "engine/physics/collider.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(ShadowCaster, PolygonCollider);
REGISTER_TYPE(CreateTilesShadowCasters, TileCollider);

std::vector<Vec2> ShadowCaster::Outline() const {
  auto outline = Get<PolygonCollider>().Points;
  Transform place = Owner().Place();
  for (Vec2& point : outline) point = place.Point(point);
  return outline;
}

void ShadowCaster::OnEnabled() {
  if (Drawing::Exists()) Drawing::Current().Add(*this);
}

void CreateTilesShadowCasters::OnStarted() {
  auto outlines = Get<TileCollider>().Outlines();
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
