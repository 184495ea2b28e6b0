#pragma once

namespace game {

// A larger one overrides a smaller one.
enum class ScreenShakeType { None = 0, Small = 1, Medium = 2, Big = 3, Huge = 4 };

}  // namespace game
