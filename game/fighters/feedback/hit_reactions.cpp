#include "game/fighters/feedback/hit_reactions.h"

namespace game {

constexpr HitstunPreset HitstunPreset::NoHitstun{HitstunPresetBaseEnum::NoHitstun, 0, 0, false};
constexpr HitstunPreset HitstunPreset::EnemySkill{HitstunPresetBaseEnum::EnemySkill, 0.3f, 0.05f, false};
constexpr HitstunPreset HitstunPreset::LightNoInterrupt{HitstunPresetBaseEnum::LightNoInterrupt, 0.5f, 0.5f,
                                                        false};
constexpr HitstunPreset HitstunPreset::Light{HitstunPresetBaseEnum::Light, 0.5f, 0.5f, true};
constexpr HitstunPreset HitstunPreset::Medium{HitstunPresetBaseEnum::Medium, 0.75f, 0.75f, true};
constexpr HitstunPreset HitstunPreset::Heavy{HitstunPresetBaseEnum::Heavy, 1, 1, true};
constexpr HitstunPreset HitstunPreset::DeprecatedHeavy1{HitstunPresetBaseEnum::DeprecatedHeavy1, 0.5f, 1.25f,
                                                        true};
constexpr HitstunPreset HitstunPreset::DeprecatedHeavy2{HitstunPresetBaseEnum::DeprecatedHeavy2, 0.5f, 1.25f,
                                                        true};
constexpr std::array<const HitstunPreset*, 8> HitstunPreset::All{
    &NoHitstun, &EnemySkill, &LightNoInterrupt, &Light,
    &Medium,    &Heavy,      &DeprecatedHeavy1, &DeprecatedHeavy2};

constexpr KnockbackPreset KnockbackPreset::NoKnockback{KnockbackPresetBaseEnum::None, 0, 0};
constexpr KnockbackPreset KnockbackPreset::Light{KnockbackPresetBaseEnum::Light, 0.15f, 0.05f};
constexpr KnockbackPreset KnockbackPreset::Medium{KnockbackPresetBaseEnum::Medium, 0.33f, 0.1f};
constexpr KnockbackPreset KnockbackPreset::Heavy{KnockbackPresetBaseEnum::Heavy, 0.66f, 0.25f};
constexpr KnockbackPreset KnockbackPreset::VeryHeavy{KnockbackPresetBaseEnum::VeryHeavy, 1.5f, 0.3f};
constexpr KnockbackPreset KnockbackPreset::Custom{KnockbackPresetBaseEnum::Custom, 0, 0};
constexpr std::array<const KnockbackPreset*, 6> KnockbackPreset::All{&NoKnockback, &Light,     &Medium,
                                                                     &Heavy,       &VeryHeavy, &Custom};

float KnockbackConfig::KnockbackDistance() const {
  return IsCustom() ? _customKnockbackDistance
                    : KnockbackPreset::GetFromBaseEnumValue(_knockbackPreset).KnockbackDistance;
}

float KnockbackConfig::KnockBackDuration() const {
  return IsCustom() ? _customKnockbackDuration
                    : KnockbackPreset::GetFromBaseEnumValue(_knockbackPreset).KnockbackDuration;
}

}  // namespace game
