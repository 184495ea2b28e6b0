#include "game/core/settings_manager.h"

#include <SDL2/SDL_cpuinfo.h>

#include <algorithm>

#include "engine/app/app.h"
#include "engine/errors.h"
#include "engine/rounding.h"
#include "engine/settings_store.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SettingsManager);
REGISTER_TYPE(RequiredQualityLevel);

namespace {

// The keys of everything that outlives the game on this device, outside of the saves.
constexpr auto MusicVolume = "music-volume", FxVolume = "fx-volume", Fps = "fps",
               GraphicsQuality = "graphics-quality", GraphicsResolution = "graphics-resolution",
               Stick = "stick-style", SkillAim = "skill-aim-style", Vibration = "vibration-activated",
               SkipLootAnimation = "skip-loot-anim", Colorblind = "colorblind-mode",
               FloatingAlpha = "floating-alpha", FloatingSize = "floating-size", Login = "login-type",
               Consent = "has-gathered-consent", SeenWhatsNew = "has-seen-whats-new-",
               ReviewRequest = "review-request", StoryMode = "story-current-mode",
               FractureLevel = "fracture-selected-level",
               RequestedNotifications = "has-requested-notification-permission-v2";
constexpr auto SpecificNotification = "has-specifc-notification-permission-";  // players' stores spell it so

SettingsStore& Store() { return SettingsStore::Current(); }

bool IsOne(std::string_view key, int otherwise = 0) { return Store().GetInt(key, otherwise) == 1; }

template <class Choice>
Choice Chosen(std::string_view key, Choice otherwise) {
  auto choice = static_cast<Choice>(Store().GetInt(key, static_cast<int>(otherwise)));
  return NameOf(choice).empty() ? otherwise : choice;
}

float Share(std::string_view key) { return std::clamp(Store().GetFloat(key, 1), 0.f, 1.f); }

float ShareStoredOnFirstRead(std::string_view key) {
  if (!Store().Has(key)) Store().Set(key, 1.f);
  return Share(key);
}

std::string KeyOf(PushNotificationType type) {
  return SpecificNotification + std::to_string(static_cast<int>(type));
}

}  // namespace

void SettingsManager::OnCreated() { Managers::Settings = this; }

void SettingsManager::HandlePlayerPrefs() {
  SetStickStyle(GetPreferredStickStyle());
  SetMusicVolume(GetMusicVolume());
  SetFxVolume(GetFxVolume());
  SetFps(GetFps());
  SetQuality(GetPreferredQuality());
  SetResolution(GetPreferredResolution());
  SetVibrations(GetVibrationStatus());
  SetSkipLootAnimationStatus(GetSkipLootAnimationStatus());
  SetColorblindMode(GetColorblindMode());
  InitializeFloatingTextSettings();
  SetAimStyle(GetPreferredAimStyle());
}

float SettingsManager::GetMusicVolume() const { return ShareStoredOnFirstRead(MusicVolume); }
void SettingsManager::SetMusicVolume(float volume) {
  Store().Set(MusicVolume, volume);
  Managers::SoundManager->SetMusicVolume(volume);
}
float SettingsManager::GetFxVolume() const { return ShareStoredOnFirstRead(FxVolume); }
void SettingsManager::SetFxVolume(float volume) {
  Store().Set(FxVolume, volume);
  Managers::SoundManager->SetFxVolume(volume);
}

int SettingsManager::GetFps() const { return Store().GetInt(Fps, 60); }
void SettingsManager::SetFps(int fps) {
  Store().Set(Fps, fps);
  if (App::Exists()) App::Current().FrameRate = fps == 30 || fps == 120 ? fps : 60;
}

bool SettingsManager::IsLowEndDevice() { return SDL_GetSystemRAM() < 4096; }

const GraphicsQualityConfig& SettingsManager::GetPreferredQuality() const {
  auto level = Chosen(GraphicsQuality, IsLowEndDevice() ? QualityLevel::Low : QualityLevel::High);
  auto config = std::ranges::find(GraphicsQualityConfigs, level, &GraphicsQualityConfig::qualityLevel);
  if (config == GraphicsQualityConfigs.end()) throw OperationInvalid("a graphics quality is not offered");
  return *config;
}
void SettingsManager::SetQuality(QualityLevel level) {
  Store().Set(GraphicsQuality, static_cast<int>(level));
  OnQualityLevelUpdated.Invoke(level);
}

ResolutionStyle SettingsManager::GetPreferredResolution() const {
  return Chosen(GraphicsResolution, ResolutionStyle::Native);
}

ScaledResolution::ScaledResolution(ResolutionStyle style, int baseWidth, int baseHeight)
    : Width(baseWidth), Height(baseHeight) {
  constexpr int MostLines = 720;
  if (style == ResolutionStyle::Downscaled && baseHeight > MostLines) {
    Width = RoundHalfEven(static_cast<float>(baseWidth) / static_cast<float>(baseHeight) * MostLines);
    Height = MostLines;
  }
  Width += Width % 2;
  Height += Height % 2;
}

void SettingsManager::SetResolution(ResolutionStyle style) {
  Store().Set(GraphicsResolution, static_cast<int>(style));
  if (!Screen::Exists()) return;
  Vec2 base = Screen::Current().OutputSize();
  ScaledResolution scaled(style, static_cast<int>(base.x), static_cast<int>(base.y));
  Screen::Current().SetSize(scaled.Width, scaled.Height);
  _baseScreen = base;
}

// The player may pull at the window, or turn the phone.
void SettingsManager::OnUpdate() {
  if (_baseScreen && Screen::Exists() && *_baseScreen != Screen::Current().OutputSize())
    SetResolution(GetPreferredResolution());
}

StickStyle SettingsManager::GetPreferredStickStyle() const { return Chosen(Stick, StickStyle::Basic); }
void SettingsManager::SetStickStyle(StickStyle style) {
  Store().Set(Stick, static_cast<int>(style));
  ApplyStickStyle(style);
}

SkillAimStyle SettingsManager::GetPreferredAimStyle() const {
  return Chosen(SkillAim, SkillAimStyle::AutoAim);
}
void SettingsManager::SetAimStyle(SkillAimStyle style) {
  Store().Set(SkillAim, static_cast<int>(style));
  ApplyAimStyle(style);
  OnAimStyleUpdated.Invoke(style);
}

bool SettingsManager::GetVibrationStatus() const { return IsOne(Vibration, 1); }
void SettingsManager::SetVibrations(bool isOn) { Store().Set(Vibration, int(isOn)); }
bool SettingsManager::GetSkipLootAnimationStatus() const { return IsOne(SkipLootAnimation); }
void SettingsManager::SetSkipLootAnimationStatus(bool isOn) { Store().Set(SkipLootAnimation, int(isOn)); }
bool SettingsManager::GetColorblindMode() const { return IsOne(Colorblind); }
void SettingsManager::SetColorblindMode(bool isOn) { Store().Set(Colorblind, int(isOn)); }

void SettingsManager::InitializeFloatingTextSettings() {
  _floatingTextAlpha = ShareStoredOnFirstRead(FloatingAlpha);
  _floatingTextSize = ShareStoredOnFirstRead(FloatingSize);
}
void SettingsManager::SetFloatingTextAlpha(float alpha) {
  Store().Set(FloatingAlpha, alpha);
  _floatingTextAlpha = alpha;
}
void SettingsManager::SetFloatingTextSize(float size) {
  Store().Set(FloatingSize, size);
  _floatingTextSize = size;
}

bool SettingsManager::HasGatheredConsent() const { return IsOne(Consent); }
void SettingsManager::SetGatheredConsent() { Store().Set(Consent, 1); }

bool SettingsManager::HasSeenWhatsNewPopup(const std::string& version) {
  return IsOne(SeenWhatsNew + version);
}
void SettingsManager::SetHasSeenWhatsNewPopup(const std::string& version, bool seen) {
  Store().Set(SeenWhatsNew + version, int(seen));
}

LoginType SettingsManager::GetLoginType() const { return Chosen(Login, LoginType::None); }
void SettingsManager::SetLoginType(LoginType type) { Store().Set(Login, static_cast<int>(type)); }

bool SettingsManager::HasRequestedNotificationsPermission() const { return IsOne(RequestedNotifications); }
void SettingsManager::SetRequestedNotificationsPermission() { Store().Set(RequestedNotifications, 1); }

bool SettingsManager::HasSpecificNotificationPermission(PushNotificationType type) const {
  return IsOne(KeyOf(type), 1);
}
void SettingsManager::SetSpecificNotificationPermission(PushNotificationType type, bool permission) {
  Store().Set(KeyOf(type), int(permission));
  ApplyNotificationPermission(type, permission);
}

Duration SettingsManager::TimeSinceLastReviewRequest() const {
  std::string text = Store().GetText(ReviewRequest);  // 05-08-2024
  try {
    return GameClock.LocalNow() - DateTime::Parse(text.substr(6) + "-" + text.substr(0, 5) + " 00:00");
  } catch (const std::exception&) {  // none, or no day of any year
    return Duration::OfDays(99999);
  }
}
void SettingsManager::SetLastReviewRequestDate(DateTime date) {
  std::string text = date.ToString();  // 2024-05-08 04:00
  Store().Set(ReviewRequest, text.substr(5, 5) + "-" + text.substr(0, 4));
}

StoryDifficultyMode SettingsManager::GetCurrentStoryMenuMode() {
  return Chosen(StoryMode, StoryDifficultyMode::Normal);
}
void SettingsManager::SetCurrentStoryMenuMode(StoryDifficultyMode mode) {
  Store().Set(StoryMode, static_cast<int>(mode));
}
std::optional<int> SettingsManager::TryGetFractureSelectedLevel() {
  int level = Store().GetInt(FractureLevel, -1);
  return level < 0 ? std::nullopt : std::optional(level);
}
void SettingsManager::SetFractureSelectedLevel(int level) { Store().Set(FractureLevel, level); }

void RequiredQualityLevel::OnCreated() {
  Refresh(Managers::Settings->GetQualityLevel());
  Managers::Settings->OnQualityLevelUpdated += {this, &RequiredQualityLevel::Refresh};
}

}  // namespace game
