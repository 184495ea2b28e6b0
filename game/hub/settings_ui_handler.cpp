#include "game/hub/settings_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/text/languages.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SettingsUiHandler);

void SettingsUiHandler::OnStarted() {
  InitializeLocale();
  InitializeGameplay();
  InitializeSound();
  InitializeQuality();
  InitializeFloatingText();
  UiUtils::SetShown(_secretPanel, false);
  WriteOptions();
  LanguageTable::Current().Changed += {this, &SettingsUiHandler::WriteOptions};
}

// What is shown first is no choice of the player's.
void SettingsUiHandler::Bind(const Ref<Dropdown>& dropdown, int index, Handler<int> choose) {
  if (!dropdown) return;
  dropdown->Index = index;
  dropdown->Changed += std::move(choose);
}
void SettingsUiHandler::Bind(const Ref<LuiToggle>& toggle, bool isOn, Handler<bool> change) {
  if (!toggle) return;
  toggle->InitializeToggleState(isOn);
  toggle->OnValueChanged += std::move(change);
}
// A dragged slider is heard at once, and stored when it is let go.
void SettingsUiHandler::Bind(const Ref<Slider>& slider, float value, std::function<void(float)> store,
                             std::function<void(float)> preview) {
  if (!slider) return;
  slider->SetSilently(value);
  if (preview) slider->Changed += {this, std::move(preview)};
  slider->Settled += {this, std::move(store)};
}

void SettingsUiHandler::InitializeLocale() {
  const auto& languages = LanguageTable::Current().Languages;
  auto selected = std::ranges::find(languages, LanguageTable::Current().Selected(), &Language::Code);
  Bind(_locale, selected == languages.end() ? 0 : static_cast<int>(selected - languages.begin()),
       {this, [](int index) { Managers::Localization->SelectLocale(index); }});
}

void SettingsUiHandler::InitializeGameplay() {
  auto& settings = *Managers::Settings;
  Bind(_stickStyle, static_cast<int>(settings.GetPreferredStickStyle()),
       {this, &SettingsUiHandler::OnStickStyleSelected});
  Bind(_aimStyle, static_cast<int>(settings.GetPreferredAimStyle()),
       {this, &SettingsUiHandler::OnAimStyleSelected});
  Bind(_vibration, settings.GetVibrationStatus(), {this, &SettingsUiHandler::OnVibrationToggled});
  Bind(_skipLootAnimation, settings.GetSkipLootAnimationStatus(),
       {this, &SettingsUiHandler::OnSkipLootAnimationToggled});
  Bind(_colorblindMode, settings.GetColorblindMode(), {this, &SettingsUiHandler::OnColorblindModeToggled});
}
void SettingsUiHandler::OnStickStyleSelected(int index) {
  Managers::Settings->SetStickStyle(static_cast<StickStyle>(index));
}
void SettingsUiHandler::OnAimStyleSelected(int index) {
  Managers::Settings->SetAimStyle(static_cast<SkillAimStyle>(index));
}
void SettingsUiHandler::OnVibrationToggled(bool isOn) { Managers::Settings->SetVibrations(isOn); }
void SettingsUiHandler::OnSkipLootAnimationToggled(bool isOn) {
  Managers::Settings->SetSkipLootAnimationStatus(isOn);
}
void SettingsUiHandler::OnColorblindModeToggled(bool isOn) { Managers::Settings->SetColorblindMode(isOn); }

void SettingsUiHandler::InitializeSound() {
  Bind(
      _musicVolume, Managers::Settings->GetMusicVolume(),
      [](float volume) { Managers::Settings->SetMusicVolume(volume); },
      [](float volume) { Managers::SoundManager->SetMusicVolume(volume); });
  Bind(
      _fxVolume, Managers::Settings->GetFxVolume(),
      [](float volume) { Managers::Settings->SetFxVolume(volume); },
      [](float volume) { Managers::SoundManager->SetFxVolume(volume); });
}

namespace {
constexpr int FrameRates[] = {30, 60, 120};
constexpr int UsualFrameRate = 1;
}  // namespace

void SettingsUiHandler::InitializeQuality() {
  auto& settings = *Managers::Settings;
  const auto* fps = std::ranges::find(FrameRates, settings.GetFps());
  Bind(_fps, fps == std::end(FrameRates) ? UsualFrameRate : static_cast<int>(fps - FrameRates),
       {this, &SettingsUiHandler::OnFpsSelected});
  const auto& qualities = settings.GraphicsQualityConfigs;
  auto quality =
      std::ranges::find(qualities, settings.GetQualityLevel(), &GraphicsQualityConfig::qualityLevel);
  Bind(_quality, static_cast<int>(quality - qualities.begin()),
       {this, &SettingsUiHandler::OnQualitySelected});
  Bind(_resolution, static_cast<int>(settings.GetPreferredResolution()),
       {this, &SettingsUiHandler::OnResolutionSelected});
}
void SettingsUiHandler::OnFpsSelected(int index) { Managers::Settings->SetFps(FrameRates[index]); }
void SettingsUiHandler::OnQualitySelected(int index) {
  Managers::Settings->SetQuality(Managers::Settings->GraphicsQualityConfigs.at(index));
}
void SettingsUiHandler::OnResolutionSelected(int index) {
  Managers::Settings->SetResolution(static_cast<ResolutionStyle>(index));
}

void SettingsUiHandler::InitializeFloatingText() {
  Bind(_floatingTextSize, Managers::Settings->GetFloatingTextSize(),
       [](float size) { Managers::Settings->SetFloatingTextSize(size); });
  Bind(_floatingTextAlpha, Managers::Settings->GetFloatingTextAlpha(),
       [](float alpha) { Managers::Settings->SetFloatingTextAlpha(alpha); });
}

void SettingsUiHandler::WriteOptions() {
  auto write = [](const Ref<Dropdown>& dropdown, const auto& choices, auto nameOf) {
    if (!dropdown) return;
    dropdown->Options.clear();
    for (auto& choice : choices) dropdown->Options.push_back(nameOf(choice));
    dropdown->SetSilently(dropdown->Index);
  };
  auto& settings = *Managers::Settings;
  write(_locale, LanguageTable::Current().Languages, [](auto& language) { return language.Name; });
  write(_stickStyle, settings.StickStyleConfigs, [](auto& config) { return config.styleName.Text(); });
  write(_aimStyle, settings.AimStyleConfigs, [](auto& config) { return config.styleName.Text(); });
  write(_quality, settings.GraphicsQualityConfigs,
        [](auto& config) { return config.qualitySettingName.Text(); });
  write(_resolution, settings.ResolutionConfigs,
        [](auto& config) { return config.resolutionSettingName.Text(); });
  write(_fps, FrameRates, [](int rate) { return std::to_string(rate); });
}

}  // namespace game
