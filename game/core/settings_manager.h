#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/date_time.h"
#include "engine/event.h"
#include "engine/input/input_action.h"
#include "game/core/terms/push_notification_type.h"
#include "game/core/terms/settings.h"

namespace game {

// The player's options and some small flags. They belong to the device, not to a save. What the store holds
// may be nonsense, and then reads as the default.
class SettingsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, GraphicsQualityConfigs, ResolutionConfigs, StickStyleConfigs, AimStyleConfigs,
           WhatsNewPopup, WhatsNewPopupVersion, ValidGamepadBindings, RebindableGamepadActions)

  // What the settings screen offers.
  std::vector<GraphicsQualityConfig> GraphicsQualityConfigs;  // one for each level
  std::vector<ResolutionConfig> ResolutionConfigs;
  std::vector<StickStyleConfig> StickStyleConfigs;
  std::vector<AimStyleConfig> AimStyleConfigs;
  engine::AssetRef<engine::SceneObject> WhatsNewPopup;
  std::string WhatsNewPopupVersion;  // blank when there is nothing new
  std::vector<std::string> ValidGamepadBindings;
  std::vector<engine::Ref<engine::InputAction>> RebindableGamepadActions;

  engine::SafeAction<QualityLevel> OnQualityLevelUpdated;
  engine::SafeAction<SkillAimStyle> OnAimStyleUpdated;
  engine::SafeAction<> OnActionRebind;

  void HandlePlayerPrefs();  // applies everything, and so writes the defaults at the first start

  // Setters store first, then apply.
  float GetMusicVolume() const;
  void SetMusicVolume(float volume);
  float GetFxVolume() const;
  void SetFxVolume(float volume);
  int GetFps() const;
  void SetFps(int fps);

  const GraphicsQualityConfig& GetPreferredQuality() const;
  QualityLevel GetQualityLevel() const { return GetPreferredQuality().qualityLevel; }
  void SetQuality(const GraphicsQualityConfig& config) { SetQuality(config.qualityLevel); }
  void SetQuality(QualityLevel level);
  static bool IsLowEndDevice();

  ResolutionStyle GetPreferredResolution() const;
  void SetResolution(ResolutionStyle style);

  StickStyle GetPreferredStickStyle() const;
  void SetStickStyle(StickStyle style);
  SkillAimStyle GetPreferredAimStyle() const;
  void SetAimStyle(SkillAimStyle style);

  bool GetVibrationStatus() const;
  void SetVibrations(bool isOn);
  bool GetSkipLootAnimationStatus() const;
  void SetSkipLootAnimationStatus(bool isOn);
  bool GetColorblindMode() const;
  void SetColorblindMode(bool isOn);

  void InitializeFloatingTextSettings();
  float GetFloatingTextAlpha() const { return _floatingTextAlpha; }
  void SetFloatingTextAlpha(float alpha);
  float GetFloatingTextSize() const { return _floatingTextSize; }
  void SetFloatingTextSize(float size);

  // What has been seen, asked and chosen before.
  bool HasGatheredConsent() const;
  void SetGatheredConsent();
  static bool HasSeenWhatsNewPopup(const std::string& version);
  static void SetHasSeenWhatsNewPopup(const std::string& version, bool seen);
  void SetHasSeenLatestWhatsNewPopup(bool seen) { SetHasSeenWhatsNewPopup(WhatsNewPopupVersion, seen); }
  LoginType GetLoginType() const;
  void SetLoginType(LoginType type);
  bool HasRequestedNotificationsPermission() const;
  void SetRequestedNotificationsPermission();
  bool HasSpecificNotificationPermission(PushNotificationType type) const;
  void SetSpecificNotificationPermission(PushNotificationType type, bool permission);
  engine::Duration TimeSinceLastReviewRequest() const;  // 99999 days when there was none
  void SetLastReviewRequestDate(engine::DateTime date);
  static StoryDifficultyMode GetCurrentStoryMenuMode();
  static void SetCurrentStoryMenuMode(StoryDifficultyMode mode);
  static std::optional<int> TryGetFractureSelectedLevel();
  static void SetFractureSelectedLevel(int level);

  void SyncProgressionData();
  void RestorePurchasedProducts();

  void OnCreated() override;
  void OnUpdate() override;

 private:
  // What they change outside: see game/app/chosen_settings.cpp.
  void ApplyStickStyle(StickStyle style);
  void ApplyAimStyle(SkillAimStyle style);
  void ApplyNotificationPermission(PushNotificationType type, bool permission);

  std::optional<engine::Vec2> _baseScreen;  // the size that the resolution was chosen for
  float _floatingTextAlpha = 1, _floatingTextSize = 1;
};

// How many pixels a style draws for a screen of the base size. Both sides are even.
struct ScaledResolution {
  ScaledResolution(ResolutionStyle style, int baseWidth, int baseHeight);
  int Width, Height;
};

// Shows its object only when the player wants that much.
class RequiredQualityLevel : public engine::Component {
 public:
  AUTHORED(engine::Component, qualityLevel)
  QualityLevel qualityLevel = QualityLevel::High;

  void OnCreated() override;

 private:
  void Refresh(QualityLevel current) { Owner().SetActive(current >= qualityLevel); }
};

}  // namespace game
