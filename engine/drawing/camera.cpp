#include "engine/drawing/camera.h"

#include <algorithm>
#include <cmath>

#include "engine/clock.h"
#include "engine/drawing/canvas.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/drawing/sprite.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Camera);

namespace {
// Neither jumps nor ever repeats.
float Noise(double time) {
  return static_cast<float>(std::sin(time * 31) * 0.5 + std::sin(time * 53.3) * 0.3 +
                            std::sin(time * 97.1) * 0.2);
}
}  // namespace

void Camera::OnEnabled() {
  Follow();
  _isSnapping = true;  // whom it follows may be told only now
  if (Drawing::Exists()) Drawing::Current().Add(*this);
}

CameraTarget* Camera::FindTarget(const SceneObject& object) {
  auto isIt = [&](const CameraTarget& target) { return target.Object.Id() == object.Id(); };
  auto found = std::find_if(_targets.begin(), _targets.end(), isIt);
  return found == _targets.end() ? nullptr : &*found;
}

void Camera::AddTarget(SceneObject& object, float weight, float radius) {
  auto* target = FindTarget(object);
  if (!target) target = &_targets.emplace_back();
  *target = {&object, weight, radius};
}

void Camera::RemoveTarget(const SceneObject& object) {
  std::erase_if(_targets, [&](const CameraTarget& target) { return target.Object.Id() == object.Id(); });
}

const CameraTarget* Camera::MainTarget() const {
  auto importance = [](const CameraTarget& target) { return std::pair(target.Weight, target.Radius); };
  auto main = std::ranges::max_element(_targets, {}, importance);
  return main == _targets.end() ? nullptr : &*main;
}

void Camera::Follow() {
  std::erase_if(_targets, [](const CameraTarget& target) { return !target.Object; });
  Vec2 sum;
  float weight = 0;
  for (const auto& target : _targets) {
    sum += target.Object->DrawnPlace().origin * target.Weight;
    weight += target.Weight;
  }
  Vec2 from = Owner().Position(), to = weight > 0 ? WithMain(sum / weight) : from;
  bool isDamped = Damping > 0 && !std::exchange(_isSnapping, false);
  constexpr float AlmostThere = 4.6f;  // 99 % of the way
  if (isDamped) to = Lerp(from, to, 1 - std::exp(-AlmostThere * GameClock.delta / Damping));
  to = Confined(to);
  if (to != from) Owner().SetPosition(to);

  double time = GameClock.realNow * ShakeFrequency;
  FindCenter(Vec2{Noise(time), Noise(time + 40)} * ShakeAmplitude);
}

// Rounded by itself, the picture would tremble around a target that it follows: it keeps a distance of whole
// pixels.
void Camera::FindCenter(Vec2 shake) {
  auto* main = MainTarget();
  Transform target = main ? Transform{.origin = main->Object->DrawnPlace().origin} : Transform();
  Vec2 lead = (Owner().Position() + shake - target.origin) * engine::PixelsPerUnit;
  constexpr float Reluctance = 0.75f;
  if (std::abs(lead.x - _lead.x) > Reluctance) _lead.x = std::floor(lead.x + 0.5f);
  if (std::abs(lead.y - _lead.y) > Reluctance) _lead.y = std::floor(lead.y + 0.5f);
  _center = ToPixels(target).origin + Vec2{_lead.x, -_lead.y};
}

Vec2 Camera::Seen() const { return Screen::CurrentSize() / (2 * PixelScale() * engine::PixelsPerUnit); }

// Two that fight far apart would both be lost at the edges. A quarter of the picture is room enough: the
// other three are left for whomever it fights.
Vec2 Camera::WithMain(Vec2 center) const {
  auto* main = MainTarget();
  if (main->Radius <= 0) return center;
  Vec2 half = Seen(), place = main->Object->DrawnPlace().origin;
  Vec2 way = half - Min(half / 2, {main->Radius, main->Radius});
  return Max(place - way, Min(place + way, center));
}

Vec2 Camera::Confined(Vec2 center) const {
  if (!_box) return center;
  Vec2 half = Seen();
  auto confined = [](float value, float half, float min, float max) {
    return max - min <= 2 * half ? (min + max) / 2 : std::clamp(value, min + half, max - half);
  };
  return {confined(center.x, half.x, _box->min.x, _box->max.x),
          confined(center.y, half.y, _box->min.y, _box->max.y)};
}

float Camera::PixelScale() const {
  float whole =
      std::max(1.f, std::floor(Screen::CurrentSize().y / static_cast<float>(std::max(1, ReferenceHeight))));
  return whole * static_cast<float>(std::max(1, PixelsPerUnit)) / engine::PixelsPerUnit;
}

Camera::Frame Camera::CurrentFrame() const {
  Vec2 size = Screen::CurrentSize();
  float scale = PixelScale();
  int width = static_cast<int>(std::ceil(size.x / scale)),
      height = static_cast<int>(std::ceil(size.y / scale));
  auto rounded = [](float value) { return static_cast<int>(std::floor(value + 0.5f)); };
  Vec2 drawn = Vec2{static_cast<float>(width), static_cast<float>(height)};
  Vec2 corner = (size - drawn * scale) / 2;
  return {rounded(_center.x - drawn.x / 2),
          rounded(_center.y - drawn.y / 2),
          width,
          height,
          scale,
          {std::floor(corner.x), std::floor(corner.y)}};
}

float Camera::OrthographicSize() const { return Seen().y; }

Rect Camera::View() const {
  Vec2 size = Screen::CurrentSize(), lowerLeft = ScreenToWorld({}), upperRight = ScreenToWorld(size);
  return {lowerLeft, upperRight};
}

Vec2 Camera::WorldToScreen(Vec2 point) const {
  Frame frame = CurrentFrame();
  Vec2 pixel{point.x * engine::PixelsPerUnit - static_cast<float>(frame.left),
             -point.y * engine::PixelsPerUnit - static_cast<float>(frame.top)};
  pixel = pixel * frame.scale + frame.corner;
  return {pixel.x, Screen::CurrentSize().y - pixel.y};
}

Vec2 Camera::ScreenToWorld(Vec2 pixel) const {
  Frame frame = CurrentFrame();
  pixel = (Vec2{pixel.x, Screen::CurrentSize().y - pixel.y} - frame.corner) / frame.scale;
  return Vec2{pixel.x + static_cast<float>(frame.left), -pixel.y - static_cast<float>(frame.top)} /
         engine::PixelsPerUnit;
}

}  // namespace engine
