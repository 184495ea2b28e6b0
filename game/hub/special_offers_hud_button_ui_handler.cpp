#include "engine/template.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/cash_shop_packs_tab.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_tabs_view.h"

namespace game {

using namespace engine;

// Has a button of the hub that leads to the shop's packs, as long as there is one to buy. It stands above
// both the HUD and the shop.
class SpecialOffersHudButtonUiHandler : public Component {
 public:
  AUTHORED(Component, _button, _specialOffersTab, _fracturePacksTab, _cashShopTabs, _packsTabs)
  OPERATIONS(Component, OnClick)

  void OnCreated() override {
    Managers::CashShop->OnCashShopStateUpdated += {this, &SpecialOffersHudButtonUiHandler::Refresh};
  }
  void OnEnabled() override { Refresh(); }
  void OnDestroyed() override {
    Managers::CashShop->OnCashShopStateUpdated -= {this, &SpecialOffersHudButtonUiHandler::Refresh};
  }

  void Refresh() {
    _button->SetActive(_specialOffersTab->HasPurchasablePacks() || _fracturePacksTab->HasPurchasablePacks());
  }

  void OnClick() {
    constexpr int Packs = 1, SpecialOffers = 0;
    Managers::GlobalUi->ShowSceneView(LuiViewType::CashShop);
    _cashShopTabs->ShowTab(Packs);
    _packsTabs->ShowTab(SpecialOffers);
  }

 private:
  Ref<SceneObject> _button;
  Ref<CashShopPacksTab> _specialOffersTab, _fracturePacksTab;
  Ref<BasicLuiTabsView> _cashShopTabs, _packsTabs;
};
REGISTER_TYPE(SpecialOffersHudButtonUiHandler);

}  // namespace game
