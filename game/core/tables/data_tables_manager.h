#pragma once

#include "engine/assets.h"

namespace game {

class AffixesDataTable;
class CashShopItemsDataTable;
class ClassesProgressionConfigDataTable;
class EventModesDataTable;
class FighterPassivesDataTable;
class GearRaritiesDataTable;
class GearSetsDataTable;
class GearSlotsDataTable;
class GearsDataTable;
class InventoryItemsDataTable;
class ProgressionLootsConfigDataTable;
class RoomSetupsDataTable;
class RunBiomesConfigDataTable;
class RunBlueprintsConfigDataTable;
class RunSpecificsConfigDataTable;

// The tables that the whole game reads. Each is loaded when it is first used; one that is not authored is
// empty.
class DataTablesManager : public engine::Component {
 public:
  AUTHORED(engine::Component, ClassesProgressionConfig, Affixes, Passives, RunBlueprintsConfig,
           RunSpecificsConfig, ProgressionLootsConfig, RunBiomesConfig, RoomSetups, EventModes,
           InventoryItems, Gears, GearRarities, GearSlots, GearSets, CashShopItems)
  template <class Table>
  using Field = engine::AssetRef<Table>;

  Field<ClassesProgressionConfigDataTable> ClassesProgressionConfig;
  Field<AffixesDataTable> Affixes;
  Field<FighterPassivesDataTable> Passives;
  Field<RunBlueprintsConfigDataTable> RunBlueprintsConfig;
  Field<RunSpecificsConfigDataTable> RunSpecificsConfig;
  Field<ProgressionLootsConfigDataTable> ProgressionLootsConfig;
  Field<RunBiomesConfigDataTable> RunBiomesConfig;
  Field<RoomSetupsDataTable> RoomSetups;
  Field<EventModesDataTable> EventModes;
  Field<InventoryItemsDataTable> InventoryItems;
  Field<GearsDataTable> Gears;
  Field<GearRaritiesDataTable> GearRarities;
  Field<GearSlotsDataTable> GearSlots;
  Field<GearSetsDataTable> GearSets;
  Field<CashShopItemsDataTable> CashShopItems;

  void OnCreated() override;
};

}  // namespace game
