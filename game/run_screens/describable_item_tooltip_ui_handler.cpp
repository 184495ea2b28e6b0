#include "game/run_screens/describable_item_tooltip_ui_handler.h"

#include "engine/template.h"
#include "game/combat/color_themes.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/texts/describable.h"
#include "game/core/texts/localization_manager.h"

namespace game {

REGISTER_TYPE(DescribableItemTooltipUiHandler);

void DescribableItemTooltipUiHandler::ShowItemDescription(const IDescribableItem& item) {
  _icon->Sprite = item.Icon();
  _name->Text = item.Name();
  _description->Text = item.Description();
  if (_itemType) _itemType->Text = Managers::Localization->GetLootChoiceTypeLocalizedName(&item);
  SetRarity(item.Rarity());
}

void DescribableItemTooltipUiHandler::SetRarity(RarityBaseEnum rarity) {
  engine::Color color = Constants::ColorThemes().GetTextRarityColor(rarity);
  _rarity->Text = Managers::Localization->GetRarityLocalizedName(rarity);
  _rarity->Color = color;
  for (auto& image : _imagesToTintWithRarityColor) image->Color = color;
}

}  // namespace game
