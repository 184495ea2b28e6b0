#pragma once

#include <string>

#include "engine/drawing/sprite.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/tables/data_table.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/describable.h"

namespace game {

enum class TechnicalInventoryItemType;

// Which tab of the inventory shows it.
enum class ItemCategoryType { None = 0, Resource = 1, Capsule = 2, Gear = 3, Currency = 4 };

// Milestones that whoever brought the player here is told of.
enum class AttributionEvents {
  None = 0,
  OneRunsFinished = 1,
  TwoRunsFinished = 2,
  ThreeRunsFinished = 3,
  FourRunsFinished = 4,
  FiveRunsFinished = 5,
  TenRunsFinished = 6,
  FifteenRunsFinished = 7,
  TwentyFiveRunsFinished = 8,
  FiftyRunsFinished = 9,
  AttemptedFirstBeginnerRun = 10,
  BeginnerJourneyFinished = 11,
  BeginnerRunEnded = 12,
  BossSlimeDefeated = 13,
  Chapter1Ended = 14,
  Chapter2Ended = 15,
  IAPPurchase = 16,
  SocialJoinChatServer = 17,
  TutorialEnd = 18,
  TutorialStart = 19,
  Chapter3Ended = 20
};

// Whatever can be given as a reward: items, battle pets and fixed pieces of gear.
class IRewardItem : public IDescribableItem, public IUniquelyIdentifiedObject {};
// Content names it like any other asset. What can't be granted is a mistake there.
void ReadAuthored(engine::AuthoredValue value, Ref<IRewardItem>& field, engine::TemplateLoader& loader);

// What can be owned: its id in saves and tables, and what it looks like.
class AInventoryItemConfig : public engine::Asset, public IRewardItem {
 public:
  AUTHORED(engine::Asset, _id, _name, _description, _descriptionTokenSource, _icon, _pixelIcon, _background,
           _category, _analyticsName, _sendSpecificAnalyticsEvent, _attributionEvent)

  virtual TechnicalInventoryItemType TechnicalItemType() const = 0;
  virtual bool CanBeGranted() const { return true; }  // as a reward

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string Name() const override { return Filled(_name.Text()); }
  std::string Description() const override { return Filled(_description.Text()); }
  std::string AnalyticsName() const override { return _analyticsName.empty() ? _id : _analyticsName; }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  const Ref<engine::Sprite>& PixelIcon() const { return _pixelIcon; }  // for the world; may be missing
  const Ref<engine::Sprite>& CustomBackground() const { return _background; }  // else that of its rarity
  ItemCategoryType Category() const { return _category; }

  bool SendSpecificAnalyticsEvent() const { return _sendSpecificAnalyticsEvent; }  // named like the item
  AttributionEvents AttributionEvent() const { return _attributionEvent; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (_name.Text().empty()) tell("it has no _name");
  }

 private:
  std::string _id;
  engine::LocalizedText _name, _description;
  Ref<IRewardItem> _descriptionTokenSource;  // whose name the texts can call {petName}; most have none
  Ref<engine::Sprite> _icon, _pixelIcon, _background;
  ItemCategoryType _category = ItemCategoryType::None;
  std::string _analyticsName;  // its id, if it has none
  bool _sendSpecificAnalyticsEvent = false;
  AttributionEvents _attributionEvent = AttributionEvents::None;

  std::string Filled(std::string text) const;
};

// Gear has its rarity from each piece, all else from its config.
class AItemOfRarityConfig : public AInventoryItemConfig {
 public:
  AUTHORED(AInventoryItemConfig, _rarity)
  RarityBaseEnum Rarity() const override { return _rarity; }

 private:
  RarityBaseEnum _rarity{};
};

// All but gear.
class InventoryItemsDataTable : public DataTable<AInventoryItemConfig> {
 public:
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// Looked for among the inventory items, then among the gears; empty when neither has it.
Ref<AInventoryItemConfig> FindItemConfig(const std::string& id);

}  // namespace game
