#include "game/hub/menus/pet_shop.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/shop/cash_shop_screens.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/terms/rarity.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PetShopUiHandler);
REGISTER_TYPE(PetShardSurplusConversionPopup);
REGISTER_TYPE(PetCapsuleKeyRefillUiHandler);

namespace {
PetsController& Pets() { return *Managers::Progression->Pets; }
}  // namespace

// Treats.

void PetShopUiHandler::OnEnabled() {
  auto hungry = Pets().GetUnlockedBattlePets();
  std::erase_if(hungry, [](auto& pet) {
    return pet->CurrentStarLevel() >= pet->MaxStarLevel() || pet->GetCurrentShardSurplus() > 0;
  });
  std::ranges::stable_sort(hungry, std::ranges::greater(), [](auto& pet) { return OrderOf(pet->Rarity()); });
  std::vector<Ref<CashShopItemConfig>> weekly, forCrumbs;
  for (const auto& pet : hungry) {
    weekly.push_back(pet->Config()->WeeklyPetShards());
    forCrumbs.push_back(pet->Config()->PetShardsBoughtWithNeutralShards());
  }
  _weeklyShopTab->InitializeItemsToDisplay(weekly);
  _neutralShardsShopTab->InitializeItemsToDisplay(forCrumbs);
  SetShown(_nobodyIsHungry, hungry.empty());
  SetShown(_convertShardSurplusButton, !Pets().GetPetsWithShardSurplus().empty());
}

void PetShopUiHandler::OnConvertShardSurplus() {
  Managers::GlobalUi->InstantiatePopup(_conversionConfirmationPopup)
      .GetInChildren<PetShardSurplusConversionPopup>()
      .Initialize([button = _convertShardSurplusButton] { SetShown(button, false); });
}

void PetShardSurplusConversionPopup::Initialize(Action onConversionConfirmed) {
  _onConversionConfirmed = std::move(onConversionConfirmed);
  auto pets = Pets().GetPetsWithShardSurplus();
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *_convertedItemsParent, _convertedItemPrefabReference, static_cast<int>(pets.size()));
  for (size_t i = 0; i < icons.size(); ++i)
    icons[i]->Initialize(pets[i]->Config()->SpecificCurrency(), pets[i]->GetCurrentShardSurplus());
  _conversionReward->Initialize(Pets().Config->NeutralShardResource, Pets().GetNeutralShardsForSurplus());
}

void PetShardSurplusConversionPopup::OnConfirm() {
  Pets().ConvertShardSurplus();
  if (auto onConfirmed = std::exchange(_onConversionConfirmed, {})) onConfirmed();
}

// Whistles.

void PetCapsuleKeyRefillUiHandler::Initialize(int missingAmount, const CashShopItemCostConfig& price,
                                              OnConfirmRefill onConfirmRefill) {
  _missingAmount = missingAmount;
  _onConfirmRefill = std::move(onConfirmRefill);
  int total = price.PurchaseCost() * missingAmount;
  auto golden = [](int number) {
    return DescriptionUtils::UseTextColor(std::to_string(number), TextColorsType::AccentGold);
  };
  _description->Text = _descriptionLocale.Text(
      {{"missingKeysAmount", golden(missingAmount)}, {"crystalsCost", golden(total)}});
  _crystalsCost->Initialize(price.PurchaseCurrency(), total);
  _keysResult->Initialize(Pets().Config->PetCapsuleKey, missingAmount);
}

void PetCapsuleKeyRefillUiHandler::OnConfirm() {
  if (auto onConfirm = std::exchange(_onConfirmRefill, {})) onConfirm(_missingAmount);
}

}  // namespace game
