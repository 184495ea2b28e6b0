#include "game/run/run_setup.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/texts/string_extensions.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/boss_fight_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_components_config.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"

namespace game {

using namespace engine;

namespace {

template <class Config>
std::string IdOf(const Ref<Config>& config) {
  return config ? config->Id() : "";
}

template <class Table>
auto Needed(const AssetRef<Table>& table, const std::string& id) {
  auto config = table->GetDataById(id);
  if (!config) throw OperationInvalid("The saved run needs '" + id + "', which is gone");
  return config;
}

void TellThatItIsGone(const std::string& id) {
  Log::Warning("The saved run holds '" + id + "', which is gone");
}

// Its absence can be borne.
template <class Table>
typename Table::Entry Found(const AssetRef<Table>& table, const std::string& id) {
  if (IsBlank(id)) return {};
  auto config = table->GetDataById(id);
  if (!config) TellThatItIsGone(id);
  return config;
}

SerializableLoots Saved(const GeneratedLoots& loots) {
  SerializableLoots saved;
  for (const auto& [item, amount] : loots) saved.emplace_back(item->Id(), amount);
  return saved;
}
GeneratedLoots Restored(const SerializableLoots& saved) {
  GeneratedLoots loots;
  for (const auto& [id, amount] : saved)
    if (auto item = FindItemConfig(id))
      loots.push_back({item, amount});
    else
      TellThatItIsGone(id);
  return loots;
}

bool IsOfType(const Ref<RoomSetupConfig>& option, RoomType type) {
  return option && option->RoomType() == type;
}

}  // namespace

RunRoomSetupController::RunRoomSetupController(const SerializableRoomSetupState& saved)
    : SelectedOption(Found(Managers::DataTables->RoomSetups, saved.SelectedOption)),
      RewardSchool(saved.RewardSchool),
      ProgressionLoots(saved.ProgressionLoots),
      EnemiesLevel(saved.EnemiesLevel) {
  for (const auto& id : saved.RewardsOptions)
    if (auto option = Found(Managers::DataTables->RoomSetups, id)) RewardsOptions.push_back(option);
}

SerializableRoomSetupState RunRoomSetupController::ToSerializable() const {
  SerializableRoomSetupState state;
  for (const auto& option : RewardsOptions) state.RewardsOptions.push_back(option->Id());
  state.SelectedOption = IdOf(SelectedOption);
  state.EnemiesLevel = EnemiesLevel;
  state.RewardSchool = RewardSchool;
  state.ProgressionLoots = ProgressionLoots;
  return state;
}

bool RunRoomSetupController::IsFightRoom() const {
  return std::ranges::any_of(RewardsOptions, [](auto& option) { return option->IsFight(); });
}

int RunSubAreaSetupController::FightRoomsAmount() const {
  return static_cast<int>(std::ranges::count_if(RoomSetups, &RunRoomSetupController::IsFightRoom));
}

RunAreaSetupController::RunAreaSetupController(const RunAreaConfig& config, int originalIndex)
    : Config(&config), OriginalIndex(originalIndex) {
  for (const auto& subArea : config.SubAreas()) SubAreas.emplace_back(subArea);
}

SerializableAreaSetupState RunAreaSetupController::ToSerializable() const {
  SerializableAreaSetupState state{OriginalIndex, Schools, {}};
  for (const auto& subArea : SubAreas) {
    auto& rooms = state.SubAreaSetups.emplace_back().RoomSetups;
    for (const auto& room : subArea.RoomSetups) rooms.push_back(room.ToSerializable());
  }
  return state;
}

std::vector<School> RunAreaSetupController::NotMajorSchools() const {
  auto schools = FightRules::AvailableSchools();
  std::erase(schools, MajorSchool());
  return schools;
}

RunRoomSetupController* RunAreaSetupController::FirstRoom() {
  for (auto& subArea : SubAreas)
    if (!subArea.RoomSetups.empty()) return &subArea.RoomSetups.front();
  return nullptr;
}

RunSetupController::RunSetupController(const RunComponentsConfig& components,
                                       const std::vector<RunModifierType>& addedModifiers,
                                       Ref<ProgressionLootsConfig> progressionLootsOverride)
    : BlueprintConfig(components.Blueprint()),
      SpecificConfig(components.Specifics()),
      ProgressionLoots(progressionLootsOverride ? progressionLootsOverride
                                                : SpecificConfig->ProgressionLoots()),
      ActiveRunModifiers(SpecificConfig->RunModifiers()) {
  const auto& areas = BlueprintConfig->AreasConfig();
  for (size_t i = 0; i < areas.size(); ++i) {
    const auto& unlessOwned = areas[i].CommonConfig()->SkipIfTracker();
    if (!unlessOwned || !Managers::Progression->Inventory->HasTracker(unlessOwned->Id()))
      AreasSetups.emplace_back(areas[i], static_cast<int>(i));
  }
  for (auto school : FightRules::AvailableSchools()) SchoolsAffinities.Set(school, 0);

  std::ranges::copy(addedModifiers, std::back_inserter(ActiveRunModifiers));
  std::ranges::copy(MultipleRandomElements(SpecificConfig->RunModifiersPool(),
                                           SpecificConfig->AdditionalRandomModifiersAmount(),
                                           &DeterministicRandom::Generation),
                    std::back_inserter(ActiveRunModifiers));
}

RunSetupController::RunSetupController(const SerializableRunSetupState& saved)
    : BlueprintConfig(Needed(Managers::DataTables->RunBlueprintsConfig, saved.RunBlueprintId)),
      SpecificConfig(Needed(Managers::DataTables->RunSpecificsConfig, saved.SpecificConfigId)),
      ProgressionLoots(Found(Managers::DataTables->ProgressionLootsConfig, saved.ProgressionLootsConfigId)),
      RandomSeed(saved.RandomSeed),
      Seed(saved.Seed),
      MainRandomState(saved.MainRandomState.Words),
      DifficultyAscensionLevel(saved.DifficultyAscensionLevel),
      RewardsAscensionLevel(saved.RewardsAscensionLevel),
      CurrentAreaIndex(saved.CurrentAreaIndex),
      CurrentSubAreaIndex(saved.CurrentSubAreaIndex),
      CurrentRoomIndex(saved.CurrentRoomIndex),
      TotalFightRoomsCleared(saved.TotalFightRoomsCleared),
      UsedRevives(saved.UsedRevives),
      TreasureChestLoots(Restored(saved.TreasureChestLoots)),
      VictoryLoots(Restored(saved.VictoryLoots)),
      UsedFightRoomModels(saved.UsedFightRoomsModels),
      ActiveRunModifiers(saved.ActiveRunModifiers) {
  for (const auto& id : saved.SelectedBiomesIds)
    SelectedBiomes.push_back(Needed(Managers::DataTables->RunBiomesConfig, id));

  for (const auto& savedArea : saved.AreaSetups) {
    const auto& config = BlueprintConfig->AreasConfig().at(savedArea.OriginalIndex);
    auto& area = AreasSetups.emplace_back(config, savedArea.OriginalIndex);
    area.Schools = savedArea.Schools;
    for (size_t i = 0; i < savedArea.SubAreaSetups.size(); ++i)
      for (const auto& room : savedArea.SubAreaSetups[i].RoomSetups)
        area.SubAreas.at(i).RoomSetups.emplace_back(room);
  }
  if (SelectedBiomes.size() != AreasSetups.size())
    throw OperationInvalid("The saved run has areas without biome");
  if (!CurrentRoom().SelectedOption) throw OperationInvalid("The saved run stands in a room that is gone");
  DropRoomsWithoutOptions();

  SchoolsAffinities = saved.SchoolsAffinities;
}

// Nobody could enter them. The way so far stays as it was.
void RunSetupController::DropRoomsWithoutOptions() {
  for (int a = CurrentAreaIndex; a < static_cast<int>(AreasSetups.size()); ++a) {
    auto& subAreas = AreasSetups[a].SubAreas;
    bool isCurrent = a == CurrentAreaIndex;
    for (int s = isCurrent ? CurrentSubAreaIndex : 0; s < static_cast<int>(subAreas.size()); ++s) {
      auto& rooms = subAreas[s].RoomSetups;
      auto next = rooms.begin() + (isCurrent && s == CurrentSubAreaIndex ? CurrentRoomIndex + 1 : 0);
      rooms.erase(std::remove_if(next, rooms.end(), [](auto& room) { return room.RewardsOptions.empty(); }),
                  rooms.end());
    }
  }
}

SerializableRunSetupState RunSetupController::ToSerializable() const {
  SerializableRunSetupState state;
  state.RunBlueprintId = BlueprintConfig->Id();
  state.SpecificConfigId = SpecificConfig->Id();
  state.ProgressionLootsConfigId = IdOf(ProgressionLoots);
  for (const auto& biome : SelectedBiomes) state.SelectedBiomesIds.push_back(biome->Id());
  state.RandomSeed = RandomSeed;
  state.Seed = Seed;
  state.MainRandomState.Words = MainRandomState;
  state.DifficultyAscensionLevel = DifficultyAscensionLevel;
  state.RewardsAscensionLevel = RewardsAscensionLevel;
  state.CurrentAreaIndex = CurrentAreaIndex;
  state.CurrentSubAreaIndex = CurrentSubAreaIndex;
  state.CurrentRoomIndex = CurrentRoomIndex;
  state.TotalFightRoomsCleared = TotalFightRoomsCleared;
  state.UsedRevives = UsedRevives;
  for (const auto& area : AreasSetups) state.AreaSetups.push_back(area.ToSerializable());
  state.TreasureChestLoots = Saved(TreasureChestLoots);
  state.VictoryLoots = Saved(VictoryLoots);
  state.UsedFightRoomsModels = UsedFightRoomModels;
  state.SchoolsAffinities = SchoolsAffinities;
  if (RunRandomUpgrades) state.RunRandomUpgrades = RunRandomUpgrades->ToSerializable();
  state.ActiveRunModifiers = ActiveRunModifiers;
  return state;
}

const RunBlueprintCommonConfig& RunSetupController::BlueprintCommonConfig() const {
  return *BlueprintConfig->CommonConfig();
}
const RunAreaCommonConfig& RunSetupController::CurrentAreaCommonConfig() const {
  return *CurrentAreaSetup().Config->CommonConfig();
}
const RunSubAreaConfig& RunSetupController::CurrentSubAreaConfig() const {
  return *CurrentSubAreaSetup().Config->Config();
}
const RunRoomGroupsConfig& RunSetupController::CurrentSubAreaRoomGroups() const {
  return *CurrentSubAreaSetup().Config->RoomGroups();
}
RunRoomSetupController& RunSetupController::CurrentRoom() {
  return AreasSetups.at(CurrentAreaIndex).SubAreas.at(CurrentSubAreaIndex).RoomSetups.at(CurrentRoomIndex);
}
const SubBiomeConfig& RunSetupController::CurrentSubBiomeConfig() const {
  return CurrentBiomeConfig()->SubBiomes().at(CurrentSubAreaIndex);
}

Ref<BossFightConfig> RunSetupController::GetCurrentBiomeBossFightConfig() const {
  const auto& forced = CurrentRoom().SelectedOption->ForcedBoss();
  return forced ? forced : SpecificConfig->BossConfigsByBiome()->GetBossFightConfig(CurrentBiomeConfig());
}

bool RunSetupController::IsStoryMode() const {
  auto mode = SpecificConfig->GameMode();
  return mode == GameMode::Story || mode == GameMode::Fracture || mode == GameMode::StoryNightmare;
}

std::optional<RunSetupController::Position> RunSetupController::FirstRoomFrom(int area, int subArea) const {
  for (; area < static_cast<int>(AreasSetups.size()); ++area, subArea = 0)
    for (const auto& subAreas = AreasSetups[area].SubAreas; subArea < static_cast<int>(subAreas.size());
         ++subArea)
      if (!subAreas[subArea].RoomSetups.empty()) return Position{area, subArea, 0};
  return {};
}

std::optional<RunSetupController::Position> RunSetupController::NextPosition() const {
  if (CurrentRoomIndex + 1 < CurrentSubAreaRoomsAmount())
    return Position{CurrentAreaIndex, CurrentSubAreaIndex, CurrentRoomIndex + 1};
  return FirstRoomFrom(CurrentAreaIndex, CurrentSubAreaIndex + 1);
}

RunRoomSetupController* RunSetupController::NextRoom() {
  auto next = NextPosition();
  return next ? &AreasSetups[next->Area].SubAreas[next->SubArea].RoomSetups[next->Room] : nullptr;
}

const RunAreaSetupController& RunSetupController::NextRoomArea() const {
  auto next = NextPosition();
  return next ? AreasSetups[next->Area] : CurrentAreaSetup();
}

void RunSetupController::MoveToFirstRoom() {
  auto first = FirstRoomFrom(0, 0);
  if (!first) throw OperationInvalid("The run has no room");
  MoveTo(*first);
}

void RunSetupController::MoveToNextRoom() {
  auto next = NextPosition();
  if (!next) throw OperationInvalid("There is no room after the last one");
  if (next->Area != CurrentAreaIndex) UsedFightRoomModels.clear();
  MoveTo(*next);
  auto& room = CurrentRoom();
  if (!room.SelectedOption) room.SelectedOption = room.RewardsOptions.front();  // no door was chosen
}

void RunSetupController::MoveTo(const Position& position) {
  CurrentAreaIndex = position.Area;
  CurrentSubAreaIndex = position.SubArea;
  CurrentRoomIndex = position.Room;
}

int RunSetupController::CurrentFightRoomIndex() const {
  const auto& rooms = CurrentSubAreaSetup().RoomSetups;
  auto isFight = [](const auto& room) { return room.SelectedOption && room.SelectedOption->IsFight(); };
  return static_cast<int>(std::count_if(rooms.begin(), rooms.begin() + CurrentRoomIndex + 1, isFight)) - 1;
}

int RunSetupController::GetCurrentMerchantIndex() const {
  int merchants = 0;
  for (const auto& area : AreasSetups)
    for (const auto& subArea : area.SubAreas)
      for (const auto& room : subArea.RoomSetups) {
        if (&room == &CurrentRoom()) return merchants;
        merchants += IsOfType(room.SelectedOption, RoomType::Merchant);
      }
  return merchants;
}

int RunSetupController::TotalFightRoomsAmount() const {
  int fights = 0;
  for (const auto& area : AreasSetups)
    for (const auto& subArea : area.SubAreas) fights += subArea.FightRoomsAmount();
  return fights;
}

void RunSetupController::ComputeSchoolsAffinities() {
  for (auto& [school, affinity] : SchoolsAffinities) affinity = 0;
  for (const auto& skill : Managers::Player->Player()->Sequence->Skills)
    for (const auto& slot : skill.AffixSlots)
      if (const auto& affix = slot.AffixContext)
        SchoolsAffinities[affix->AffixConfig->School()] +=
            affix->Rarity() == RarityBaseEnum::None ? 0 : OrderOf(affix->Rarity());

  // Schools that count alike come in any order, but in the same one whenever the run is played like this.
  std::vector<std::pair<School, int>> ordered(SchoolsAffinities.begin(), SchoolsAffinities.end());
  Shuffle(ordered, &DeterministicRandom::Generation);
  std::ranges::stable_sort(ordered, std::greater(), &std::pair<School, int>::second);
  SchoolsAffinities.Clear();
  for (const auto& [school, affinity] : ordered) SchoolsAffinities.Set(school, affinity);
}

}  // namespace game
