#include "game/ui/widgets/lui_scroll_helpers.h"

#include <algorithm>

#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiScrollViewAligner, ScrollView);
REGISTER_TYPE(LuiScrollViewEndGradient, Image);
REGISTER_TYPE(LuiCenteredMultilineDisplay);

namespace {
bool Fits(const ScrollView& scroll) {
  Vec2 room = scroll.View().CurrentSize() - scroll.Content->CurrentSize();
  return room.x >= 0 && room.y >= 0;
}
}  // namespace

void LuiScrollViewAligner::OnCreated() {
  auto& scroll = Get<ScrollView>();
  _initialHorizontal = scroll.IsHorizontal;
  _initialVertical = scroll.IsVertical;
}

void LuiScrollViewAligner::OnEnabled() { StartRoutine(Align()); }

Routine LuiScrollViewAligner::Align() {
  co_await EndOfFrame();
  auto& scroll = Get<ScrollView>();
  if (!std::exchange(_wasAligned, true) || _alignOnEveryEnable) scroll.SetHorizontalPosition(0);
  bool fits = Fits(scroll);
  scroll.IsHorizontal = _initialHorizontal && !fits;
  scroll.IsVertical = _initialVertical && !fits;
}

void LuiScrollViewEndGradient::OnLateUpdate() {
  auto* scroll = Owner().FindInParents<ScrollView>();
  const auto& [min, max, pivot] = LayoutRect::Of(Owner())->Anchor;
  Vec2 position = scroll->NormalizedPosition();
  constexpr float Begin = 0.01f, End = 0.99f;
  float value = Fits(*scroll)                      ? 1
                : min.x <= Begin && max.x <= Begin ? 1 - position.x
                : min.x >= End && max.x >= End     ? position.x
                : min.y <= Begin && max.y <= Begin ? 1 - position.y
                : min.y >= End && max.y >= End     ? position.y
                                                   : 0;
  Get<Image>().Color.a = 1 - 10 * std::clamp(value - 0.9f, 0.f, 0.1f);
}

}  // namespace game
