#include "game/run_screens/describable_item_tooltip_ui_handler.h"

#include "engine/animation/tween.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_context.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/describable.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_manager.h"
#include "game/run_screens/linked_statuses_ui_handler.h"
#include "game/run_screens/rarity_pips.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(DescribableItemTooltipUiHandler);

namespace {
constexpr const char* Unknown = "???";

void Write(const Ref<Label>& label, const std::string& text) {
  if (label) label->Text = text;
}
void Write(const Ref<Label>& label, const std::string& text, Color color) {
  if (!label) return;
  label->Owner().SetActive(true);
  label->Text = text;
  label->Color = color;
}
}  // namespace

const Ref<Sprite>& SpritesByItemKind::Of(const IDescribableItem& item) const {
  if (auto* skill = dynamic_cast<const SkillContext*>(&item))
    return skill->SkillType == SkillType::BiElem ? BiElem : Skill;
  if (dynamic_cast<const AffixContext*>(&item)) return Affix;
  return dynamic_cast<const PassiveConfig*>(&item) ? Passive : Generic;
}

void DescribableItemTooltipUiHandler::ShowPicture(const Ref<Sprite>& icon, const Ref<Sprite>& background,
                                                  const Ref<Sprite>& slot) {
  _icon->Sprite = icon;
  if (_background && background) _background->Sprite = background;
  if (_iconBackground && slot) _iconBackground->Sprite = slot;
}

void DescribableItemTooltipUiHandler::HideDetails() {
  SetShown(_mainTooltipParent, true);
  SetShown(_firstSchoolText, false);
  SetShown(_secondSchoolText, false);
  SetShown(_cooldownParent, false);
  for (const auto& badge : _schoolBadges) SetShown(badge, false);
}

void DescribableItemTooltipUiHandler::ShowItemDescription(const IDescribableItem& item) {
  ShowPicture(item.Icon(), _backgrounds.Of(item), _iconSlots.Of(item));
  Write(_itemType, Managers::Localization->GetLootChoiceTypeLocalizedName(&item));
  _name->Text = item.Name();
  auto* ofFighter = dynamic_cast<const IDescribableFighterItem*>(&item);
  _description->Text = ofFighter ? ofFighter->GetDescription(CurrentPlayerFighter()) : item.Description();
  HideDetails();
  SetRarity(item.Rarity());

  if (auto* skill = dynamic_cast<const SkillContext*>(&item)) {
    if (skill->SkillType == SkillType::CharacterAbility) {
      SetShown(_rarity, false);
      SetShown(_pips, false);
    } else if (skill->SkillType == SkillType::WeaponSkill) {
      Write(_firstSchoolText, Managers::Localization->GetHitTypeLocalizedName(skill->Skill->HitType()),
            Constants::ColorThemes().GetTextColor(TextColorsType::PrimaryWhite));
    } else if (auto biElem = skill->BiElemSkillCore()) {
      const auto& config = *biElem->BiElemConfig();
      ShowSchool(0, config.Schools().at(0));
      ShowSchool(1, config.Schools().at(1));
      SetShown(_cooldownParent, true);
      Write(_cooldownText, std::to_string(config.SkillCooldown()));
    }
  } else if (auto* affix = dynamic_cast<const AffixContext*>(&item)) {
    ShowSchool(0, affix->AffixConfig->School());
  }

  SetShown(_linkedStatuses, true);
  if (_linkedStatuses) _linkedStatuses->Initialize(&item, _mainTooltipParent);
}

void DescribableItemTooltipUiHandler::ShowSchool(size_t place, School school) {
  Write(place == 0 ? _firstSchoolText : _secondSchoolText,
        Managers::Localization->GetSchoolLocalizedName(school),
        Constants::ColorThemes().ThemeOf(school).PrimaryLight);
  if (place >= _schoolBadges.size()) return;
  _schoolBadges[place]->Owner().SetActive(true);
  _schoolBadges[place]->Sprite = Constants::UiSchoolIconColor(school);
}

void DescribableItemTooltipUiHandler::ShowUnknownDescription(RarityBaseEnum rarity) {
  Write(_itemType, Unknown);
  _name->Text = Unknown;
  _description->Text = Unknown;
  HideDetails();
  if (_linkedStatuses) _linkedStatuses->HideStatusDetails();
  SetShown(_linkedStatuses, false);
  ShowPicture(_unknownIcon, _backgrounds.Generic, _iconSlots.Generic);
  SetRarity(rarity);
}

void DescribableItemTooltipUiHandler::SetRarity(RarityBaseEnum rarity) {
  Color color = Constants::ColorThemes().GetTextRarityColor(rarity);
  for (auto& image : _imagesToTintWithRarityColor) image->Color = color;
  if (_pips) _pips->Show(rarity);
  bool hasRarity = rarity != RarityBaseEnum::None;
  SetShown(_rarity, hasRarity);
  if (hasRarity) Write(_rarity, Managers::Localization->GetRarityLocalizedName(rarity), color);
}

void DescribableItemTooltipUiHandler::PlayRarityRevealAnimation(RarityBaseEnum rarity) {
  SetRarity(rarity);
  Managers::Fx->DisplaySmallHighlightRarityFx(*_iconFxParent, _iconFxParent->Position(), rarity);
  PulseIcon();
}
void DescribableItemTooltipUiHandler::PlayItemRevealAnimation(RarityBaseEnum rarity) {
  Managers::Fx->DisplayBigHighlightRarityFx(*_iconFxParent, _iconFxParent->Position(), rarity, false);
  PulseIcon();
}

void DescribableItemTooltipUiHandler::PulseIcon() {
  constexpr float Grown = 1.1f, GrowingTime = 0.3f, ShrinkingTime = 0.2f;
  auto scale = [this](float to, float seconds) {
    Tween both = ScaleTo(_icon->Owner(), to, seconds, Ease::QuadInOut);
    if (_iconBackground) both.Join(ScaleTo(_iconBackground->Owner(), to, seconds, Ease::QuadInOut));
    return both;
  };
  scale(Grown, GrowingTime).Append(scale(1, ShrinkingTime)).OnRealTime();
}

}  // namespace game
