/*
 * Spreads one room map over the components of an object that lack their own, and fits the view to
 * the floor.
 */
#include "engine/tiles/room_ground.h"

#include "engine/navigation/navigation.h"
#include "engine/physics/collider.h"
#include "engine/template.h"
#include "engine/tiles/tile_map_renderer.h"

namespace engine {

REGISTER_TYPE(RoomGround);

namespace {
template <class T>
void GiveMap(const RoomGround& ground) {
  for (T* part : ground.Owner().FindAll<T>())
    if (!part->Map) part->Map = ground.Map;
}
}  // namespace

void RoomGround::OnCreated() {
  if (!Map) return;
  GiveMap<TileMapRenderer>(*this);
  GiveMap<TileCollider>(*this);
  GiveMap<NavSurface>(*this);
  if (!View) return;
  Rect floor = FloorArea();
  View->Offset = floor.Center();
  // The margin lies on both sides: a floor from (1, 1) to (6, 3) with AroundFloor 4 gives the
  // center (3.5, 2) and the size (13, 10).
  View->Size = floor.Size() + Vec2{2, 2} * AroundFloor;
}

Rect RoomGround::FloorArea() const {
  auto areas = Map->Areas({TileKind::Floor, TileKind::Hole});
  if (areas.empty()) return {};
  Rect all = areas[0];
  for (const Rect& area : areas) all = {Min(all.min, area.min), Max(all.max, area.max)};
  return all;
}

void RoomGround::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!Map) return;  // of a template for many rooms
  // Only surfaces without a map are checked, since those are the ones that OnCreated gives this
  // map to.
  for (auto* surface : Owner().FindAll<NavSurface>())
    if (!surface->Map) surface->FindMistakesOf(*Map, tell);
}

}  // namespace engine
