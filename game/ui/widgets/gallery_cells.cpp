#include "engine/template.h"
#include "engine/ui/scroll_view.h"
#include "engine/world.h"
#include "game/core/texts/localization_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

// Fills the list of the gallery, where every element of the interface can be tried, with numbers.
class GalleryCells : public engine::Component, public engine::CellSource, public engine::CellDataSource {
 public:
  AUTHORED(engine::Component, Cell, Count)

  engine::AssetRef<engine::SceneObject> Cell;
  int Count = 0;

  void OnStarted() override {
    auto& list = Get<engine::RecyclingList>();
    list.Cells = this;
    list.Data = this;
    list.SetTotal(Count);
  }

  engine::SceneObject& GetObject(int) override {
    if (_pool.empty()) return engine::Instantiate(*Cell.Load());
    auto cell = _pool.back();
    _pool.pop_back();
    cell->SetActive(true);
    return *cell;
  }
  void ReturnObject(engine::SceneObject& cell) override {
    cell.SetActive(false);
    _pool.emplace_back(&cell);
  }
  void ProvideData(engine::SceneObject& cell, int index) override {
    cell.GetInChildren<engine::Label>().Text = std::to_string(index + 1);
  }

 private:
  std::vector<engine::Ref<engine::SceneObject>> _pool;
};
REGISTER_TYPE(GalleryCells, engine::RecyclingList);

// Offers something for a price, or for watching a film.
class GalleryPrice : public engine::Component {
 public:
  AUTHORED(engine::Component, Currency, Cost)
  std::string Currency;
  int Cost = 0;

  void OnStarted() override {
    if (Currency.empty())
      Get<LuiButton>().InitializeWatchAdsButton(TextOf(BasicCallToActions::Free), true);
    else
      Get<LuiButton>().InitializeContentWithTextAndCurrency(TextOf(BasicCallToActions::Purchase), Currency,
                                                            Cost, true, false);
  }
};
REGISTER_TYPE(GalleryPrice, LuiButton);

}  // namespace game
