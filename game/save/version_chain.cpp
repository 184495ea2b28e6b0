#include "game/save/version_chain.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/guid.h"
#include "game/save/full_save.h"
#include "game/save/unlock_type.h"
#include "game/save/version_chain_forms.h"

namespace game {
namespace {

using namespace history;

constexpr std::string_view LastLostVersion = "0.7.2";  // its saves, and older ones, were never carried on
constexpr std::string_view FirstVersion = "1.0.0", FormOfFirstVersion = "1.1.0";

template <size_t N>
bool IsOneOf(const std::string_view (&ids)[N], std::string_view id) {
  return std::find(ids, ids + N, id) != ids + N;
}

// Missions.

constexpr Form Mission = Record<Int, Flag>;  // progress, rewards claimed
constexpr Form Missions = DictionaryOf<Text, Mission>;
constexpr Form OldMission = Record<Flag, DictionaryOf<Text, Int>>;  // rewards claimed, progress by goal
constexpr Form Achievements = ListOf<OldMission>;
constexpr Form HiddenMissions = Record<Until<"3.1.0", ListOf<OldMission>>, Since<"4.0.0", Missions>>;

// Where the missions of a period start over, their time goes back a month, so that new ones are due at once.
void GenerationTime(Step& step) {
  auto time = step.Old.Read<int64_t>();
  bool startsOver = step.From == "2.0.0" || step.From == "2.3.0" || step.From == "3.1.0";
  step.New.Write(startsOver ? step.Now.AddMonths(-1).Ticks() : time);
}
constexpr Form FirstPeriodMissions = Record<OldMission, ListOf<Record<Text, Int, Flag>>>;
constexpr Form PeriodMissions =
    Record<GenerationTime, Until<"2.0.0", FirstPeriodMissions>, Held<"2.1.0", "2.3.0", FirstPeriodMissions>,
           Held<"2.4.0", "3.1.0", Record<OldMission, ListOf<OldMission>>>,
           Since<"4.0.0", Record<Missions, Missions>>>;
constexpr Form PeriodicMissions = DictionaryOf<Int, PeriodMissions>;
constexpr Form FirstPeriodicMissions = DictionaryOf<Text, Record<Int, Long, ListOf<Text>, Flag>>;

constexpr Form BeginnerJourneyStep = Record<DictionaryOf<Text, Int>, Flag>;
constexpr Form BeginnerJourney =
    Record<Until<"3.1.0", Record<Int, ListOf<BeginnerJourneyStep>>>, Since<"4.0.0", Missions>>;

// Game modes.

constexpr Form Chapters = ListOf<ListOf<Mission>>;
constexpr Form StoryMode =
    Record<Until<"3.1.0", ListOf<ListOf<OldMission>>>, Since<"4.0.0", Record<Chapters, Chapters>>>;

constexpr Form Ascension = ListOf<Optional<OldMission>>;

constexpr Form FractureMode =
    Record<Until<"3.1.0", ListOf<Record<OldMission, ListOf<OldMission>>>>, Since<"4.0.0", ListOf<Missions>>>;

constexpr Form EventMode = Record<Until<"3.1.0", OldMission>, Held<"4.0.0", "4.2.0", Mission>,
                                  Since<"4.3.0", Missions>, Achievements>;

constexpr Form BiWeeklyEvent = Record<Long, Achievements>;

constexpr Form WeeklyRunCharacter = Record<Text, Int, Float, Until<"2.0.0", ListOf<Int>>>;
constexpr Form WeeklyRun = Record<Int, ListOf<Int>, Long, ListOf<WeeklyRunCharacter>>;

void WatchedCutscenes(Step& step) {
  int32_t count = step.Copy<int32_t>();
  bool hasWatchedFirst = false;
  for (int32_t i = 0; i < count; ++i) hasWatchedFirst |= step.Copy<int32_t>() == 0;
  if (step.From == "1.2.0") step.Found.Set("1.2.0_hasWatchedFirstCutscene", hasWatchedFirst);
}
constexpr Form Scenario = Until<"1.2.0", WatchedCutscenes>;

// Timed rewards.

constexpr Form DailyRewards = Record<Int, Flag, Long>;
constexpr Form IdleRewards = Record<Long, Int, Long, DictionaryOf<Text, Long>>;

// The battle pass that saves took into 2.1.0 belongs to no season, so the current one starts afresh.
void Season(Step& step) {
  if (step.To() == "2.1.0")
    step.New.Write(-1);
  else
    Int(step);
}
constexpr Form FirstBattlePassLevel = Record<DictionaryOf<Text, Flag>, DictionaryOf<Text, Flag>>;
constexpr Form BattlePassLevel = Record<ListOf<Flag>, ListOf<Flag>>;  // free and premium rewards claimed
constexpr Form BattlePass =
    Record<Held<"1.2.0", "2.0.0", Int>, Until<"2.0.0", DictionaryOf<Text, FirstBattlePassLevel>>,
           Since<"2.1.0", Record<Season, ListOf<BattlePassLevel>>>>;

// Cash shop.

// What the player had seen counts as shown when offers began to pop up.
void SeenAndShown(Step& step) {
  bool isSeen = step.Copy<bool>();
  if (step.To() == "2.4.35")
    step.New.Write(isSeen);
  else
    Since<"2.4.35", Flag>(step);
}
constexpr Form ShopItem = Record<Text, Long, Since<"2.4.35", Long>, Int, SeenAndShown>;
constexpr Form PopupOffers = Record<Int, DictionaryOf<Text, Long>>;
constexpr Form CashShop =
    Record<Until<"2.0.0", Long>, Until<"1.3.0", ListOf<Record<Text, Flag>>>,
           Held<"2.0.0", "2.0.0", ListOf<ShopItem>>, Since<"2.0.0", ListOf<ShopItem>>,
           Since<"2.1.0", DictionaryOf<Text, ListOf<Long>>>, Since<"2.4.35", Optional<PopupOffers>>>;

// Upgrade trees.

constexpr Form Affixes = Record<Until<"1.2.0", Int>, ListOf<Text>>;
constexpr Form SkillTree = ListOf<Text>;

// The upgrades of the exploration tree are paid back in shards.
void ExplorationUpgrade(Step& step) {
  static const engine::OrderedMap<std::string, int32_t> Shards = {
      {"fd119794-0ce4-43b5-a0a3-1f2e53be531e", 100},  {"2f237e01-db21-4cf6-bb64-e01bfa0d82f3", 150},
      {"4d509b37-57e6-4034-ad7b-743028f7e206", 150},  {"99ebf6e5-5990-46e5-9cb4-8352dd6cfabf", 500},
      {"f4eb4bf4-e226-4c24-82bd-351f730746a2", 500},  {"d5868cc4-d4de-47c8-9eac-966bd0227038", 500},
      {"a8b4672e-104a-4cda-b1f4-0d7ef2bbbc4e", 1500}, {"bd05fae1-2506-48f2-9e38-e0a3d84e5af3", 1000},
      {"df86e539-36ce-4455-895b-e2dfb345497d", 1000}, {"01e454db-9595-4523-b5b6-4e1ff554e32d", 3000},
      {"09f1c586-b6c5-483d-b439-b437e9334158", 2000}, {"19d0bab4-697e-4e43-8d94-354fc4ac1bd7", 2000},
      {"3137dbc4-b724-483a-a95a-7f4affd2ab84", 5000}};
  auto id = step.Copy<std::string>();
  if (step.From != "2.0.0") return;
  if (auto* shards = Shards.Find(id)) step.Found.AddInt("2.0.0_ShardsRefund", *shards);
}
constexpr Form Exploration = Record<Until<"1.2.0", Int>, ListOf<ExplorationUpgrade>>;

// Progression.

void CurrentCharacter(Step& step) {
  auto id = step.Copy<std::string>();
  if (step.From == "3.1.0") step.Found.Set("CurrentCharacterId", id);
}
constexpr Form CharacterResults = Record<Text, Int, Int>;
constexpr Form DailyBossKill = Record<Int, Int, Text, Long>;
constexpr Form OpenedCapsules = Record<Text, Int>;
constexpr Form Progression =
    Record<Until<"1.2.0", Record<Flag, Flag>>, Int, Int, Int, Until<"1.2.0", Flag>, ListOf<CharacterResults>,
           Until<"1.2.0", ListOf<DailyBossKill>>, ListOf<OpenedCapsules>, Until<"3.1.0", CurrentCharacter>,
           Until<"2.0.0", ListOf<Int>>, Flag>;

void UnlockableMechanic(Step& step) {
  auto type = step.Copy<int32_t>();
  auto isUnlocked = step.Copy<bool>(), isCutsceneWatched = step.Copy<bool>();
  if (step.From != "1.2.0") return;
  auto name = engine::NameOf(static_cast<UnlockType>(type));
  auto key = "1.2.0_" + (name.empty() ? std::to_string(type) : std::string(name));
  step.Found.Set(key + "_isUnlocked", isUnlocked);
  step.Found.Set(key + "_hasUnlockCutsceneBeenWatched", isCutsceneWatched);
}

// Inventory and gear.

void CountCharacterScrolls(Step& step, std::string_view id, int32_t amount) {
  if (step.From == "3.1.0" && id == "d464c211-d8ad-4c9e-9171-ebe53a32c587")
    step.Found.AddInt("3.1.0_CharacterScrollsAmount", amount);
}

void PlainItem(Step& step) {
  constexpr std::string_view Scrolls[] = {
      "b1abac2f-20cf-4d4f-ad0b-9d5a6a7dcc32", "b5b29f74-9911-42c7-95cc-e27ba837b1b5",
      "65a95f36-d851-4993-add3-ea8f213a2974", "35740be7-e120-43ff-97fa-1ef10aa49862"};
  constexpr std::string_view Resources[] = {"4a871875-eb70-4962-bed9-a1bf75755773",
                                            "3e7015a1-b227-4b90-a4de-a66d697cd93a"};
  auto id = step.Copy<std::string>();
  auto amount = step.Copy<int32_t>();
  if (step.From == "2.0.0" && IsOneOf(Scrolls, id)) step.Found.AddInt("2.0.0_RemovedScrollsAmount", amount);
  if (step.From == "2.0.0" && IsOneOf(Resources, id))
    step.Found.Set("2.0.0_RemovedResourcesAmount_" + id, amount);
  CountCharacterScrolls(step, id, amount);
}

void Item(Step& step) {
  using enum TechnicalInventoryItemType;
  auto kind = step.Copy<TechnicalInventoryItemType>();
  bool isNewer = kind == RechargingResource || kind == CutsceneUnlocker;
  bool isKnown = kind == Capsule || kind == Resource || kind == Tracker || (isNewer && step.From >= "1.3.0");
  if (!isKnown) step.Old.Fail(fmt::format("an item of the unknown kind {}", static_cast<int>(kind)));
  PlainItem(step);
  if (kind == Tracker || kind == RechargingResource) Long(step);  // when it was obtained or last recharged
  if (kind == CutsceneUnlocker) Flag(step);                       // whether the cutscene was watched
}

bool IsRefunded(std::string_view gear) {
  constexpr std::string_view Sets[] = {"Alchemist",        "Barbarian",   "ElementalConjurer", "Hasty",
                                       "MasterOfElements", "Retribution", "Specialist",        "Tactitian"};
  auto set = gear.substr(0, gear.find('_')), piece = gear.substr(set.size());
  return IsOneOf(Sets, set) && (piece == "_Monocle" || piece == "_Chestpiece");
}

void Gear(Step& step) {
  constexpr int32_t MagicDamage = 11;

  auto id = step.Old.Read<std::string>();
  auto amount = step.Old.Read<int32_t>();
  auto instance = step.Old.Read<std::string>();
  auto level = step.From <= "4.1.0" ? step.Old.Read<int32_t>() : 0;
  auto rarity = step.Old.Read<std::string>();
  auto mainAttribute = step.Old.Read<int32_t>();

  if (step.From == "2.0.0" && IsRefunded(id)) step.Found.AddInt("2.0.0_GearToRefund_" + rarity, 1);
  if (step.From == "2.3.0" && mainAttribute != MagicDamage) {
    for (size_t ring = 0; (ring = id.find("Ring", ring)) != std::string::npos;) id.replace(ring, 4, "Gloves");
  }
  CountCharacterScrolls(step, id, amount);
  if (step.From == "4.1.0") step.Found.Set(fmt::format("4.1.0|gearLevel|{}|{}", id, instance), level);

  step.New.Write(id);
  step.New.Write(amount);
  step.New.Write(instance);
  if (step.From < "4.1.0") step.New.Write(level);
  step.New.Write(rarity);
  step.New.Write(mainAttribute);
  Record<ListOf<Int>, ListOf<Int>, Since<"2.4.30", Flag>>(step);  // secondary and polish attributes, locked
}

// Until 4.1.0 the gear lay in the inventory, behind the items; since then it is a record with the levels of
// the gear slots and the preferred set.
void InventoryAndGear(Step& step) {
  bool isPresent = step.Copy<bool>();
  if (isPresent) ListOf<Item>(step);
  if (step.To() == "4.2.0") step.New.Write(isPresent);
  if (step.From >= "4.2.0") isPresent = step.Copy<bool>();
  if (isPresent) Record<ListOf<Gear>, Since<"4.2.0", Record<DictionaryOf<Text, Int>, Text>>>(step);
}

// Characters and pets.

// The star level, then, until 3.1.0, the level within it. Each character, and each pet, leaves
// its fact under a key of its own.
void CharacterLevels(Step& step) {
  auto stars = step.Old.Read<int32_t>();
  if (step.From >= "4.0.0") return step.New.Write(stars);
  auto level = step.Old.Read<int32_t>();
  if (step.From == "2.0.0") {
    // Ten levels a star became twenty, and three old levels two new ones.
    auto total = 2 * (10 * int64_t(stars) + level) / 3;
    stars = static_cast<int32_t>(total / 20);
    level = static_cast<int32_t>(total % 20);
  }
  step.New.Write(stars);
  if (step.From == "3.1.0")
    step.Found.Set("3.1.0_OldCharacterLevel_" + engine::NewGuid(),
                   static_cast<int32_t>(level + 20 * int64_t(stars)));
  else
    step.New.Write(level);
}
constexpr Form Character = Record<DictionaryOf<Text, Text>, Since<"4.0.0", ListOf<Text>>, CharacterLevels>;

// Until 3.1.0 the characters alone; since then behind a presence flag and the equipped character.
void Guild(Step& step) {
  if (step.To() == "4.0.0") step.New.Write(true);
  if (step.From >= "4.0.0" && !step.Copy<bool>()) return;
  Record<Since<"4.0.0", Text>, DictionaryOf<Text, Character>>(step);
}

void PetLevels(Step& step) {
  auto stars = step.Copy<int32_t>();
  if (step.From < "4.1.0") Int(step);
  if (step.From == "4.1.0")
    step.Found.Set("4.1.0_petLevel_" + engine::NewGuid(),
                   fmt::format("{}_{}", stars, step.Old.Read<int32_t>()));
}
void PetSlots(Step& step) {
  if (step.To() == "4.2.0")
    for (int32_t value : {3, 0, 0, 0}) step.New.Write(value);  // three slots of level 0
  else
    ListOf<Int>(step);
}
constexpr Form PetBanner = Record<DictionaryOf<Text, Int>, Since<"4.0.0", ListOf<Record<Text, Long>>>>;
constexpr Form Pets =
    Record<Text, Until<"3.1.0", ListOf<Text>>, PetBanner, Since<"4.1.0", PetBanner>,
           DictionaryOf<Text, Record<Until<"3.1.0", Flag>, PetLevels>>, Since<"4.2.0", PetSlots>>;

constexpr Form Loadouts = ListOf<Record<Text, Text, ListOf<Text>, ListOf<Text>>>;

// The whole save.

// clang-format off
constexpr Form Records = Record<
    Optional<Progression>,
    Since<"1.3.0", Optional<StoryMode>>,
    Held<"1.3.0", "2.0.0", Optional<Ascension>>,
    Since<"2.1.0", Optional<FractureMode>>,
    Until<"1.2.0", ListOf<UnlockableMechanic>>,
    InventoryAndGear,
    Optional<Scenario>,
    Guild,
    Since<"3.1.0", Optional<Pets>>,
    Since<"4.1.0", Optional<Loadouts>>,
    Optional<Affixes>,
    Until<"2.0.0", Optional<Exploration>>,
    Until<"1.2.0", Optional<BeginnerJourney>>,  // started over
    Since<"1.3.0", Optional<BeginnerJourney>>,
    Until<"1.2.0", Optional<FirstPeriodicMissions>>,
    Since<"1.3.0", Optional<PeriodicMissions>>,
    Since<"2.1.0", Optional<IdleRewards>>,
    Optional<BattlePass>,
    Optional<CashShop>,
    Held<"1.2.0", "3.1.0", Optional<WeeklyRun>>,
    Since<"4.0.0", Optional<BiWeeklyEvent>>,
    Since<"3.1.0", Optional<EventMode>>,
    Since<"2.1.0", Optional<SkillTree>>,
    Since<"2.1.0", Optional<Achievements>>,
    Since<"2.1.0", Optional<HiddenMissions>>,
    Since<"2.3.0", Optional<DailyRewards>>>;
// clang-format on

bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n") == text.npos; }

// Nothing when the text is no version.
std::optional<std::vector<unsigned>> NumbersOf(std::string_view version) {
  std::vector<unsigned> numbers;
  for (const char *at = version.data(), *end = at + version.size();; ++at) {
    auto [next, error] = std::from_chars(at, end, numbers.emplace_back());
    if (error != std::errc() || (next != end && *next != '.')) return std::nullopt;
    if (next == end) return numbers;
    at = next;
  }
}

}  // namespace

bool IsOlderVersion(std::string_view version, std::string_view than) {
  if (IsBlank(version) || IsBlank(than)) return IsBlank(version) && !IsBlank(than);
  auto numbers = NumbersOf(version), thanNumbers = NumbersOf(than);
  if (!numbers || !thanNumbers) throw engine::ArgumentInvalid("a text to compare is no version");
  return *numbers < *thanNumbers;
}

std::string ReadVersion(Reader& body) {
  auto version = body.Read<std::string>();
  if (!NumbersOf(version)) body.Fail("it does not begin with a version");
  return version;
}

Bytes UpgradeToNextVersion(std::span<const uint8_t> body, engine::DateTime now, Facts& found) {
  Reader old(body);
  Writer next;
  auto version = ReadVersion(old);
  if (version == FirstVersion) {
    found.Set("1.0.0_updateBeginnerJourney", true);
    found.Set("1.0.0_upgraded", true);
    version = FormOfFirstVersion;
  }
  if (!IsOlderVersion(LastLostVersion, version)) {
    next.Write(CurrentSaveVersion);
    next.Write(SerializableFullSaveState());
    return next.ToBytes();
  }
  auto last = std::end(SaveVersions) - 1, name = std::find(std::begin(SaveVersions), last, version);
  if (name == last) old.Fail("no save ever had the version " + version);

  next.Write(name[1]);
  Step step{Version(name - SaveVersions), old, next, found, now};
  try {
    Records(step);
    if (old.Remaining() > 0) old.Fail(fmt::format("{} bytes follow the last record", old.Remaining()));
  } catch (ReadError& error) {
    error.AddOuter("records of " + version);
    throw;
  }

  found.Set(version + "_upgraded", true);
  return next.ToBytes();
}

Bytes UpgradeSaveFile(Bytes body, engine::DateTime now, Facts& found, std::vector<SaveBackup>& backups) {
  for (;;) {
    Reader reader(body);
    auto version = ReadVersion(reader);
    if (version == CurrentSaveVersion) return body;
    backups.push_back({version == FirstVersion ? std::string(FormOfFirstVersion) : version, body});
    body = UpgradeToNextVersion(body, now, found);
  }
}

}  // namespace game
