#include "engine/drawing/drawing.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/room_light.h"
#include "engine/drawing/screen.h"
#include "engine/drawing/shadow_caster.h"

namespace engine {

Drawing::Drawing() {
  World::Current().At(FramePhase::Layout) += {this, &Drawing::MoveCameras};
  World::Current().At(FramePhase::Drawing) += {this, &Drawing::DrawFrame};
}

void Drawing::Add(Renderer& renderer) { _renderers.Add(renderer); }
void Drawing::Add(RoomLight& light) { _lights.Add(light); }
void Drawing::Add(ShadowCaster& caster) { _casters.Add(caster); }
void Drawing::Add(Camera& camera) { _cameras.Add(camera); }

Camera* Drawing::MainCamera() {
  Camera* latest = nullptr;
  _cameras.Walk([&](Component& camera) { latest = static_cast<Camera*>(&camera); });
  return latest;
}

void Drawing::MoveCameras() {
  _cameras.Walk([](Component& camera) { static_cast<Camera&>(camera).Follow(); });
}

void Drawing::DrawFrame() {
  if (DrawsEachFrame) return Draw();
  // Only a list that is walked forgets who is gone.
  for (auto* list : {&_renderers, &_lights, &_casters}) list->Walk([](Component&) {});
}

void Drawing::Draw() {
  Camera* camera = MainCamera();
  if (!camera) {
    if (Screen::Exists()) Screen::Current().Clear();
    return;
  }
  auto frame = camera->CurrentFrame();
  _canvas.Begin(frame.left, frame.top, frame.width, frame.height, camera->Background);

  _items.clear();
  _renderers.Walk([this](Component& component) {
    auto& renderer = static_cast<const Renderer&>(component);
    int64_t layer = renderer.SortingLayer.Index();
    float y = renderer.Owner().Position().y;
    _items.push_back({layer << 32 | (uint32_t(renderer.SortingOrder) ^ 0x80000000u), std::isfinite(y) ? y : 0,
                      static_cast<int>(_items.size()), &renderer});
  });
  std::sort(_items.begin(), _items.end(), [](const Item& a, const Item& b) {
    return std::tuple(a.layerAndOrder, -a.y, a.number) < std::tuple(b.layerAndOrder, -b.y, b.number);
  });
  for (const auto& item : _items) Guarded(item.renderer, "Draw", [&] { item.renderer->Draw(_canvas); });

  ApplyLights(camera->IsHdr);
  if (Screen::Exists()) Screen::Current().Show(_canvas.Image(), frame.corner, frame.scale);
}

void Drawing::ApplyLights(bool withGlow) {
  Color ambient{0, 0, 0, 1};
  bool hasLight = false;
  auto shine = [](const RoomLight& light) {
    float intensity = light.CurrentIntensity() * light.Color.a;
    return Color{light.Color.r * intensity, light.Color.g * intensity, light.Color.b * intensity, 1};
  };
  _lights.Walk([&](Component& component) {
    auto& light = static_cast<const RoomLight&>(component);
    hasLight = true;
    if (light.Radius > 0) return;
    Color color = shine(light);
    ambient = {ambient.r + color.r, ambient.g + color.g, ambient.b + color.b, 1};
  });
  if (hasLight) _canvas.SetAmbientLight(ambient);
  size_t casters = 0;
  _casters.Walk([&](Component& component) {
    if (casters == _outlines.size()) _outlines.emplace_back();
    auto& outline = _outlines[casters++];
    static_cast<const ShadowCaster&>(component).WriteOutline(outline);
    for (Vec2& point : outline) point = Vec2{point.x, -point.y} * PixelsPerUnit / Shadows::CellSize;
  });
  _outlines.resize(casters);
  _shadows.SetOutlines(_outlines);
  _lights.Walk([&](Component& component) {
    auto& light = static_cast<const RoomLight&>(component);
    if (light.Radius <= 0) return;
    _canvas.AddLight(ToPixels(light.Owner().DrawnPlace()).origin, light.Radius * PixelsPerUnit, shine(light));
  });
  _canvas.ApplyLight(withGlow);
}

}  // namespace engine
