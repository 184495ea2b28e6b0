#pragma once

#include "engine/assets.h"
#include "engine/text/localized_text.h"

// What the player can choose, as the settings store holds it, and what the settings screen offers.

namespace game {

enum class QualityLevel { Low = 0, High = 2 };
enum class ResolutionStyle { Native = 0, Downscaled = 1 };
enum class StickStyle { Basic = 0, Anchored = 1, Floating = 2 };
enum class SkillAimStyle { AutoAim = 0, Manual = 1 };
enum class LoginType { HalcyonAccount = 0, Guest = 1, None = 100 };
enum class StoryDifficultyMode { Normal = 0, Nightmare = 1 };

struct GraphicsQualityConfig {
  AUTHORED(engine::None, qualityLevel, qualitySettingName)
  QualityLevel qualityLevel = QualityLevel::Low;
  engine::LocalizedText qualitySettingName;
};

struct ResolutionConfig {
  AUTHORED(engine::None, resolutionStyle, resolutionSettingName)
  ResolutionStyle resolutionStyle = ResolutionStyle::Native;
  engine::LocalizedText resolutionSettingName;
};

struct StickStyleConfig {
  AUTHORED(engine::None, stickStyle, styleName)
  StickStyle stickStyle = StickStyle::Basic;
  engine::LocalizedText styleName;
};

struct AimStyleConfig {
  AUTHORED(engine::None, aimStyle, styleName)
  SkillAimStyle aimStyle = SkillAimStyle::AutoAim;
  engine::LocalizedText styleName;
};

}  // namespace game
