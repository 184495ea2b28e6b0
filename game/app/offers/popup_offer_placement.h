#pragma once

#include <vector>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class PopupOfferCategoryConfig;

// A page that offers may follow.
class IPopupOfferPlacementDataProvider {
 public:
  virtual ~IPopupOfferPlacementDataProvider() = default;
  // Whether what the player did there calls for one. Asking makes the page forget it.
  virtual bool CanDisplayPopupOffer() = 0;

 protected:
  static bool IsStrict();  // only those who have just run out of something
};

struct PopupOfferPlacementOption {
  AUTHORED(engine::None, DataProviderParent, OfferCategory)
  Ref<engine::SceneObject> DataProviderParent;
  Ref<PopupOfferCategoryConfig> OfferCategory;
  Ref<IPopupOfferPlacementDataProvider> DataProvider;
};

// Belongs to a view. When the player closes it, something that fits may be offered.
class PopupOfferPlacement : public engine::Component {
 public:
  AUTHORED(engine::Component, _options)
  void OnCreated() override;
  void OnDisabled() override;

 private:
  std::vector<PopupOfferPlacementOption> _options;

  bool IsClosedByPlayer() const;
};

}  // namespace game
