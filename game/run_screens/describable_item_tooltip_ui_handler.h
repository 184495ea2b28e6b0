#pragma once

#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"

namespace game {

class IDescribableItem;
class LinkedStatusesUiHandler;
class RarityPips;

// A picture for each kind of thing that a run has.
struct SpritesByItemKind {
  AUTHORED(engine::None, Generic, Skill, BiElem, Affix, Passive)
  Ref<engine::Sprite> Generic, Skill, BiElem, Affix, Passive;

  const Ref<engine::Sprite>& Of(const IDescribableItem& item) const;
};

// A panel that describes anything a run offers or holds. What its screen never shows can be missing.
class DescribableItemTooltipUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _itemType, _mainTooltipParent, _icon, _background, _iconBackground,
           _iconFxParent, _name, _description, _imagesToTintWithRarityColor, _rarity, _pips, _firstSchoolText,
           _secondSchoolText, _schoolBadges, _linkedStatuses, _cooldownParent, _cooldownText, _backgrounds,
           _iconSlots, _unknownIcon)

  void ShowItemDescription(const IDescribableItem& item);  // fills the panel, and shows nothing by itself
  void ShowUnknownDescription(RarityBaseEnum rarity);      // of what is still face down
  void SetRarity(RarityBaseEnum rarity);

  void PlayRarityRevealAnimation(RarityBaseEnum rarity);
  void PlayItemRevealAnimation(RarityBaseEnum rarity);
  const Ref<engine::SceneObject>& IconFxParent() const { return _iconFxParent; }

 private:
  Ref<engine::Label> _itemType;
  Ref<engine::SceneObject> _mainTooltipParent;  // hidden while a linked status is shown
  Ref<engine::Image> _icon, _background, _iconBackground;
  Ref<engine::SceneObject> _iconFxParent;
  Ref<engine::Label> _name, _description;
  std::vector<Ref<engine::Image>> _imagesToTintWithRarityColor;
  Ref<engine::Label> _rarity;
  Ref<RarityPips> _pips;
  Ref<engine::Label> _firstSchoolText, _secondSchoolText;  // or how a skill hits
  std::vector<Ref<engine::Image>> _schoolBadges;
  Ref<LinkedStatusesUiHandler> _linkedStatuses;
  Ref<engine::SceneObject> _cooldownParent;
  Ref<engine::Label> _cooldownText;
  SpritesByItemKind _backgrounds, _iconSlots;
  Ref<engine::Sprite> _unknownIcon;

  void ShowPicture(const Ref<engine::Sprite>& icon, const Ref<engine::Sprite>& background,
                   const Ref<engine::Sprite>& slot);
  void HideDetails();
  void ShowSchool(size_t place, School school);
  void PulseIcon();
};

}  // namespace game
