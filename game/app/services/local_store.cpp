// A till without money: it asks whether to pay, and remembers what was "bought".
#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/assets.h"
#include "engine/errors.h"
#include "engine/guid.h"
#include "engine/number_text.h"
#include "engine/template.h"
#include "engine/text/localized_text.h"
#include "game/app/services/local_services.h"
#include "game/app/services/stand_in.h"
#include "game/app/services/store_services.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/popups/simple_popups.h"

namespace game {

namespace {

// What isn't in the list isn't sold here.
class LocalStorePrices : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Currency, Sign, Prices)
  std::string Currency, Sign;
  engine::OrderedMap<std::string, double> Prices;  // by product
};
REGISTER_TYPE(LocalStorePrices);

// The file can answer instead of the player:
//
//   {"store": {"buy": {"answer": "paid", "after": 5}}}   // late
//   "refused"; "twice": told two times; "restart": paid, but told only when the game has started again
class LocalStore : public StandIn, public IStore {
 public:
  LocalStore() : StandIn("store") {}

  std::string DefaultStoreName() const override { return "LocalStore"; }
  std::string Describe() const override {
    return fmt::format("LocalStore with {} products and {} orders", _products.size(), Orders().size());
  }
  void ProcessPendingOrdersOnFetch(bool isOn) override { _tellsPendingOrders = isOn; }
  void Connect() override {
    Note("connect");
    bool fails = Fails("connect");
    Answer("connect",
           [=, this] { fails ? Disconnected.Invoke("there is no connection") : Connected.Invoke(); });
  }

  void FetchProducts(const std::vector<ProductDefinition>& products) override {
    Note("fetchProducts", {{"amount", products.size()}});
    bool fails = Fails("fetchProducts");
    Answer("fetchProducts", [=, this] {
      if (!fails) {
        _products = products;
        return ProductsFetched.Invoke();
      }
      std::vector<std::string> ids;
      for (const auto& product : products) ids.push_back(product.Id);
      ProductsFetchFailed.Invoke("InternalError", ids);
    });
  }
  std::optional<StoreProduct> GetProduct(const std::string& id) const override {
    auto prices = engine::Assets::Current().Load<LocalStorePrices>("LocalStorePrices");
    auto product = std::ranges::find(_products, id, &ProductDefinition::Id);
    auto* price = prices->Prices.Find(id);
    if (product == _products.end() || !price) return {};
    return StoreProduct{.Id = id,
                        .Type = product->Type,
                        .StoreId = id,
                        .LocalizedPrice = *price,
                        .LocalizedPriceText = prices->Sign + engine::FixedText(*price, 2),
                        .IsoCurrency = prices->Currency};
  }

  void FetchPurchases() override {
    Note("fetchPurchases");
    bool fails = Fails("fetchPurchases");
    Answer("fetchPurchases", [=, this] {
      fails ? PurchasesFetchFailed.Invoke("InternalError", "nobody answers") : TellPurchases();
    });
  }

  void Buy(const std::string& productId) override {
    Note("buy", {{"product", productId}});
    if (!GetProduct(productId))
      throw engine::ArgumentInvalid("this store has no product '" + productId + "'");
    auto answer = Fails("buy") ? Json("refused") : AnswerOf("buy", {});
    Answer("buy", [=, this] { answer.is_null() ? AskPlayer(productId) : End(productId, answer); });
  }

  void Confirm(const StoreOrder& order) override {
    Note("confirm", {{"transaction", order.TransactionId}});
    if (Fails("confirm")) return;
    Json orders = Orders();
    for (auto& known : orders)
      if (known["transaction"] == order.TransactionId) known["isConfirmed"] = true;
    Remember(orders);
  }

  void RestoreTransactions(std::function<void(bool, const std::string&)> onOver) override {
    Note("restoreTransactions");
    bool fails = Fails("restoreTransactions");
    Answer("restoreTransactions", [=, this] {
      if (!fails) TellPurchases();
      if (onOver) onOver(!fails, fails ? "InternalError" : "");
    });
  }

 private:
  std::vector<ProductDefinition> _products;
  bool _tellsPendingOrders = false;

  Json Orders() const {
    return RememberedRecords({{"transaction", ""}, {"product", ""}, {"isConfirmed", false}});
  }

  StoreOrder OrderOf(const std::string& productId) const {
    StoreOrder order;
    order.Cart.push_back(GetProduct(productId).value_or(StoreProduct{}));
    order.Cart.front().Id = productId;
    return order;
  }
  StoreOrder OrderOf(const Json& known) const {
    auto order = OrderOf(known["product"].get<std::string>());
    order.TransactionId = known["transaction"];
    if (known["isConfirmed"] == true) order.State = StoreOrder::OrderState::Confirmed;
    return order;
  }

  void TellPurchases() {
    std::vector<StoreOrder> orders;
    for (const auto& known : Orders()) orders.push_back(OrderOf(known));
    PurchasesFetched.Invoke(orders);
    for (const auto& order : orders)
      if (_tellsPendingOrders && order.State == StoreOrder::OrderState::Pending) OrderPending.Invoke(order);
  }

  void AskPlayer(const std::string& productId) {
    auto& popup = Managers::GlobalUi->InstantiatePopup("YesNoPopup");
    auto isPaid = std::make_shared<bool>(false);
    engine::LocalizedText question("Services", "LocalStore");
    popup.GetInChildren<YesNoPopup>().Initialize(question.Format(GetProduct(productId)->LocalizedPriceText),
                                                 [isPaid] { *isPaid = true; }, {});
    popup.Get<LuiPopup>().OnPopupClosedCallback +=
        {this, [=, this] { End(productId, *isPaid ? "paid" : "refused"); }};
  }

  void End(const std::string& productId, const std::string& answer) {
    if (answer == "refused") return PurchaseFailed.Invoke(OrderOf(productId), "UserCancelled");
    Json order{{"transaction", engine::NewGuid()}, {"product", productId}, {"isConfirmed", false}};
    Json orders = Orders();
    orders.push_back(order);
    Remember(orders);
    if (answer == "restart") return;
    OrderPending.Invoke(OrderOf(order));
    if (answer == "twice") OrderPending.Invoke(OrderOf(order));
  }
};

}  // namespace

void LocalServices::AddStore(Services& services) { services.Store = std::make_shared<LocalStore>(); }

}  // namespace game
