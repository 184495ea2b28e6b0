#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/component.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/combat/effects/applier_context.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"
#include "game/run/upgrades/run_bonus_controllers.h"

namespace game {

class AInventoryItemConfig;
class AddAffixSlotHandler;
class AffixConfig;
class BiElemConfig;
class IInventoryItemController;
class PassiveConfig;
class PlayerEntity;
class PlayerSequenceConfig;
class SkillContext;
class SkillCore;
class UpgradeAffixSlotHandler;
class UpgradeSkillSlotHandler;
enum class FullSequenceBuilderLoot;

// Tells beside the player what he got. Its animation ends it.
class PlayerLootIndicator : public engine::Component {
 public:
  AUTHORED(engine::Component, _text, _icon, _maxText)
  using Action = std::function<void()>;

  Ref<AInventoryItemConfig> ItemConfig;  // of an item
  int LootAmount = 0;

  void InitializeForHp(int hpAmount, Action onDestroy, bool isMaxHp);
  void InitializeForCurrency(const Ref<AInventoryItemConfig>& itemConfig, int amount, Action onDestroy);
  void DestroyIndicator();  // clips call it

  void OnDestroyed() override;

 private:
  Ref<engine::Label> _text;
  Ref<engine::Image> _icon;
  Ref<engine::SceneObject> _maxText;
  Action _onDestroy;

  void Show(int amount, const Ref<engine::Sprite>& icon, Action onDestroy);
};

// Takes what the player gets during a run: gives it to him, asks where it belongs, and then tells whoever
// gave it that it is processed.
class PlayerLootHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _addAffixSlotHandler, _upgradeSkillSlotHandler, _upgradeAffixSlotHandler,
           _lootIndicatorPrefab, _lootIndicatorParent)
  using Action = std::function<void()>;
  using ItemAndAmount = std::pair<Ref<AInventoryItemConfig>, int>;

  void ObtainHeal(int healPercentage, Action onLootProcessed);
  void ObtainMaxHp(int hpAmount, Action onLootProcessed);

  // Into the in-run inventory, or the in-run gear. Null for what can't be stacked.
  std::shared_ptr<IInventoryItemController> AddItemLootToInRunInventory(
      const Ref<AInventoryItemConfig>& itemConfig, int amount, bool sendAnalyticsEvent,
      const std::string& analyticsItemOrigin);
  std::vector<std::shared_ptr<IInventoryItemController>> AddItemLootsToInRunInventory(
      const std::vector<ItemAndAmount>& items, bool sendAnalyticsEvent,
      const std::string& analyticsItemOrigin);
  virtual void ObtainInventoryItemWithLootIndicator(const std::string& itemId, int amount,
                                                    Action onLootProcessed, bool sendAnalyticsEvent,
                                                    const std::string& analyticsItemOrigin);
  void ObtainInventoryItemsWithPopup(const std::vector<std::pair<std::string, int>>& items,
                                     Action onLootProcessed, bool showRarityPopup, bool sendAnalyticsEvent,
                                     const std::string& analyticsItemOrigin, const std::string& customTitle);

  // What is found leaves no choice.
  void ObtainPassive(Action onLootProcessed);
  void EquipPassive(const Ref<PassiveConfig>& passive, Action onLootProcessed);
  void ObtainBiElem(Action onLootProcessed);
  void EquipBiElem(const std::shared_ptr<SkillContext>& biElem, Action onLootProcessed);

  // A skill or a rune, for which the player finds a place.
  void ObtainCombatEffectsApplier(Action onLootProcessed, const ContextPtr& applierContext);
  void EquipCombatEffectsApplier(int skillIndex, int affixIndex, const ContextPtr& applierContext,
                                 Action onLootProcessed);
  void DiscardCombatEffectsApplier(const ContextPtr& applierContext, Action onLootProcessed);

  void ObtainFullSequenceBuilder(FullSequenceBuilderLoot type, Action onLootProcessed);
  void ConfirmSequenceBuilt(const Action& onLootProcessed);

  std::vector<RunBonusPtr> GetRunBonusLootChoices(RunBonusType runBonusType, int bonusAmount,
                                                  RarityBaseEnum rarity);
  void GrantRunBonus(const RunBonusPtr& runBonus, Action onRunBonusGranted);

  void RemoveLootIndicatorIfPossible(const PlayerLootIndicator* indicator);

  // What developers want to try.
  void DevCheatEquipPassive(const Ref<PassiveConfig>& passive);
  void DevCheatEquipSkill(const Ref<SkillCore>& skill, int skillIndex, int skillLevel);
  void DevCheatEquipAffix(const Ref<AffixConfig>& affix, int skillIndex, int affixIndex, int affixLevel);
  void DevCheatEquipBiElem(const Ref<BiElemConfig>& biElem);
  // Leaves out the places that the character doesn't have.
  void DevCheatEquipSequence(const PlayerSequenceConfig& sequence, bool equipLowerRarityRunes);

  void OnStarted() override;

 private:
  Ref<AddAffixSlotHandler> _addAffixSlotHandler;
  Ref<UpgradeSkillSlotHandler> _upgradeSkillSlotHandler;
  Ref<UpgradeAffixSlotHandler> _upgradeAffixSlotHandler;
  Ref<engine::SceneObject> _lootIndicatorPrefab, _lootIndicatorParent;
  Ref<PlayerEntity> _player;
  std::vector<Ref<PlayerLootIndicator>> _spawnedLootIndicators;

  PlayerLootIndicator& NewIndicator();
  Routine Grant(RunBonusPtr runBonus, Action onRunBonusGranted);
};

}  // namespace game
