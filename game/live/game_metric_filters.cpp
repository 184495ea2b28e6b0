#include "game/live/game_metric_filters.h"

#include <algorithm>
#include <functional>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/live/game_metrics.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/live/period_config.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_items.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_specific_config.h"

namespace game {

using namespace engine;

namespace {

template <class Config>
bool HasId(const std::vector<Ref<Config>>& valid, const std::string& id) {
  return std::ranges::any_of(valid, [&](const auto& config) { return config->Id() == id; });
}

DescriptionToken Token(std::string name, int number) {
  return SimpleDescriptionToken(std::move(name), std::to_string(number));
}
DescriptionToken Token(std::string name, RarityBaseEnum rarity) {
  return SimpleDescriptionToken(std::move(name), Managers::Localization->GetRarityLocalizedName(rarity));
}

std::string NameOfValue(School school) { return Managers::Localization->GetSchoolLocalizedName(school); }
std::string NameOfValue(RarityBaseEnum rarity) {
  return Managers::Localization->GetRarityLocalizedName(rarity);
}
std::string NameOfValue(GameMode mode) { return Managers::Localization->GetGameModeLocalizedName(mode); }
std::string NameOfValue(int index) { return std::to_string(index + 1); }
std::string NameOfValue(const Ref<PeriodConfig>& period) { return period->LocalizedName(); }
template <class Config>
std::string NameOfValue(const Ref<Config>& config) {
  return config->Name();
}
template <class Value>
DescriptionToken Token(std::string name, const std::vector<Value>& values) {
  std::vector<std::string> names;
  for (const auto& value : values) names.push_back(NameOfValue(value));
  return SimpleDescriptionToken(std::move(name), Managers::Localization->ListToEnumeration(names));
}

template <class Specifications>
class SpecificationsFilter : public IGameMetricTypeSpecificationsFilter {
 public:
  bool Validates(const AGameMetricSpecifications& specifications) const final {
    const auto* own = dynamic_cast<const Specifications*>(&specifications);
    return own && Passes(*own);
  }
  std::type_index SpecificationsClass() const final { return typeid(Specifications); }

 protected:
  virtual bool Passes(const Specifications&) const { return true; }
};

}  // namespace

class RunFinishedSpecificationsFilter : public SpecificationsFilter<RunFinishedGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterVictory, requiresVictory, filterBlueprint, validRunBlueprints)

 private:
  bool filterVictory = false, requiresVictory = false;
  bool filterBlueprint = false;
  std::vector<Ref<RunBlueprintConfig>> validRunBlueprints;

  bool Passes(const RunFinishedGameMetricSpecifications& run) const override {
    return (!filterVictory || run.IsVictory == requiresVictory) &&
           (!filterBlueprint || (run.RunBlueprint && HasId(validRunBlueprints, run.RunBlueprint->Id())));
  }
};
REGISTER_TYPE(RunFinishedSpecificationsFilter);

class EnemyKilledSpecificationsFilter : public SpecificationsFilter<EnemyKilledGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterEnemy, validEnemies, filterArchetype, validArchetypes, filterSchool,
           validSchools, filterBoss, shouldBeABoss)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validEnemies", validEnemies), Token("validArchetypes", validArchetypes),
            Token("validSchools", validSchools)};
  }

 private:
  bool filterEnemy = false, filterArchetype = false, filterSchool = false;
  std::vector<Ref<EnemyConfig>> validEnemies;
  std::vector<Ref<EnemyArchetype>> validArchetypes;
  std::vector<School> validSchools;
  bool filterBoss = false, shouldBeABoss = false;

  bool Passes(const EnemyKilledGameMetricSpecifications& kill) const override {
    const auto& archetype = kill.EnemyArchetype;
    return (!filterEnemy || HasId(validEnemies, kill.EnemyConfig->Id())) &&
           (!filterArchetype || Contains(validArchetypes, archetype)) &&
           (!filterSchool || Contains(validSchools, kill.EnemyConfig->School())) &&
           (!filterBoss || shouldBeABoss == (archetype && archetype->EnemyType() == EnemyType::Boss));
  }
};
REGISTER_TYPE(EnemyKilledSpecificationsFilter);

class SpentResourceSpecificationsFilter : public SpecificationsFilter<SpentResourceMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterResource, validResources)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validResources", validResources)};
  }

 private:
  bool filterResource = false;
  std::vector<Ref<AInventoryItemConfig>> validResources;

  bool Passes(const SpentResourceMetricSpecifications& spent) const override {
    return !filterResource || HasId(validResources, spent.Resource.Id());
  }
};
REGISTER_TYPE(SpentResourceSpecificationsFilter);

class ObtainedResourceSpecificationsFilter
    : public SpecificationsFilter<ObtainedResourceMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterResource, validResources, filterInventoryType, validInventoryTypes)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validResources", validResources)};
  }
  int OwnedTrackersAmount() const override {
    return filterResource ? static_cast<int>(std::ranges::count_if(validResources, IsOwnedTracker)) : 0;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!filterInventoryType) tell("what a run brings counts twice unless it says which inventory it means");
  }

 private:
  bool filterResource = false;
  std::vector<Ref<AInventoryItemConfig>> validResources;
  bool filterInventoryType = false;
  std::vector<InventoryType> validInventoryTypes;

  bool Passes(const ObtainedResourceMetricSpecifications& obtained) const override {
    return (!filterResource || HasId(validResources, obtained.Resource.Id())) &&
           (!filterInventoryType || Contains(validInventoryTypes, obtained.InventoryType));
  }
  static bool IsOwnedTracker(const Ref<AInventoryItemConfig>& item) {
    return item->TechnicalItemType() == TechnicalInventoryItemType::Tracker &&
           Managers::Progression->Inventory->HasTracker(item->Id());
  }
};
REGISTER_TYPE(ObtainedResourceSpecificationsFilter);

class EquippedAffixSpecificationsFilter : public SpecificationsFilter<EquippedAffixGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterSchool, validSchools, filterRarity, validRarities)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validSchools", validSchools), Token("validRarities", validRarities)};
  }

 private:
  bool filterSchool = false, filterRarity = false;
  std::vector<School> validSchools;
  std::vector<RarityBaseEnum> validRarities;

  bool Passes(const EquippedAffixGameMetricSpecifications& equipped) const override {
    const AffixContext& affix = equipped.EquippedAffix;
    return (!filterSchool || Contains(validSchools, affix.AffixConfig->School())) &&
           (!filterRarity || Contains(validRarities, affix.Rarity()));
  }
};
REGISTER_TYPE(EquippedAffixSpecificationsFilter);

class EquippedSkillSpecificationsFilter : public SpecificationsFilter<EquippedSkillGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterRarity, validRarities)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validRarities", validRarities)};
  }

 private:
  bool filterRarity = false;
  std::vector<RarityBaseEnum> validRarities;

  bool Passes(const EquippedSkillGameMetricSpecifications& equipped) const override {
    return !filterRarity || Contains(validRarities, equipped.EquippedSkill.Rarity());
  }
};
REGISTER_TYPE(EquippedSkillSpecificationsFilter);

class UsedAttributePillarSpecificationsFilter
    : public SpecificationsFilter<UsedAttributePillarGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterSchool, validSchools)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validSchools", validSchools)};
  }

 private:
  bool filterSchool = false;
  std::vector<School> validSchools;

  bool Passes(const UsedAttributePillarGameMetricSpecifications& pillar) const override {
    return !filterSchool || Contains(validSchools, pillar.SelectedSchool);
  }
};
REGISTER_TYPE(UsedAttributePillarSpecificationsFilter);

class CharacterStarUpSpecificationsFilter
    : public SpecificationsFilter<CharacterStarUpGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterCharacter, validCharacters)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validCharacters", validCharacters)};
  }

 private:
  bool filterCharacter = false;
  std::vector<Ref<CharacterProgressionConfig>> validCharacters;

  bool Passes(const CharacterStarUpGameMetricSpecifications& starUp) const override {
    return !filterCharacter || HasId(validCharacters, starUp.CharacterId);
  }
};
REGISTER_TYPE(CharacterStarUpSpecificationsFilter);

class OpenCapsuleSpecificationsFilter : public SpecificationsFilter<OpenCapsuleMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterRarity, validRarities)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {filterRarity ? Token("rarity", validRarities) : SimpleDescriptionToken("rarity", "")};
  }

 private:
  bool filterRarity = false;
  std::vector<RarityBaseEnum> validRarities;

  bool Passes(const OpenCapsuleMetricSpecifications& opened) const override {
    return !filterRarity || Contains(validRarities, opened.CapsuleConfig->Rarity());
  }
};
REGISTER_TYPE(OpenCapsuleSpecificationsFilter);

class SimultaneousGearsEquippedSpecificationsFilter
    : public SpecificationsFilter<SimultaneousGearsEquippedMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterRarity, minimumRarityRequiredForAllGear, minimumRarity)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("rarity", minimumRarity)};
  }

 private:
  bool filterRarity = false, minimumRarityRequiredForAllGear = false;
  RarityBaseEnum minimumRarity{};

  bool Passes(const SimultaneousGearsEquippedMetricSpecifications& equipped) const override {
    auto isRareEnough = [&](auto rarity) { return OrderOf(rarity) >= OrderOf(minimumRarity); };
    return !filterRarity || minimumRarityRequiredForAllGear
               ? std::ranges::all_of(equipped.GearRarities, isRareEnough)
               : std::ranges::any_of(equipped.GearRarities, isRareEnough);
  }
};
REGISTER_TYPE(SimultaneousGearsEquippedSpecificationsFilter);

class PetStarUpSpecificationsFilter : public SpecificationsFilter<PetStarUpGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterPet, validPets)
  std::vector<DescriptionToken> DescriptionTokens() const override { return {Token("validPets", validPets)}; }

 private:
  bool filterPet = false;
  std::vector<Ref<BattlePetConfig>> validPets;

  bool Passes(const PetStarUpGameMetricSpecifications& starUp) const override {
    return !filterPet || Contains(validPets, starUp.Pet.Config());
  }
};
REGISTER_TYPE(PetStarUpSpecificationsFilter);

class UpdatedGearSpecificationsFilter : public SpecificationsFilter<UpdatedGearMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, requiresGearOfRarity, minimumRarity, gearOfRarityAmount,
           requiresGearWithLevel, minimumLevel, gearOfLevelAmount)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("minimumRarity", minimumRarity), Token("gearOfRarityAmount", gearOfRarityAmount),
            Token("minimumLevel", minimumLevel), Token("gearWithLevelAmount", gearOfLevelAmount)};
  }

 private:
  bool requiresGearOfRarity = false, requiresGearWithLevel = false;
  RarityBaseEnum minimumRarity{};
  int gearOfRarityAmount = 0, minimumLevel = 0, gearOfLevelAmount = 0;

  bool Passes(const UpdatedGearMetricSpecifications& worn) const override {
    auto isRareEnough = [&](auto& gear) { return OrderOf(gear->Rarity()) >= OrderOf(minimumRarity); };
    auto isHighEnough = [&](auto& gear) { return gear->CurrentLevel() >= minimumLevel; };
    return (!requiresGearOfRarity ||
            std::ranges::count_if(worn.CurrentGear, isRareEnough) >= gearOfRarityAmount) &&
           (!requiresGearWithLevel ||
            std::ranges::count_if(worn.CurrentGear, isHighEnough) >= gearOfLevelAmount);
  }
};
REGISTER_TYPE(UpdatedGearSpecificationsFilter);

class UpdatedBattlePetsSpecificationsFilter
    : public SpecificationsFilter<UpdatedBattlePetsMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, requiresPetsWithStarLevel, minimumStarLevel, petsWithStarLevelAmount,
           requiresPetsWithLevel, minimumLevel, petsWithLevelAmount)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("minimumStarLevel", minimumStarLevel + 1),
            Token("petsWithStarLevelAmount", petsWithStarLevelAmount), Token("minimumLevel", minimumLevel),
            Token("petsWithLevelAmount", petsWithLevelAmount)};
  }

 private:
  bool requiresPetsWithStarLevel = false, requiresPetsWithLevel = false;
  int minimumStarLevel = 0, petsWithStarLevelAmount = 0;  // stars count from 0
  int minimumLevel = 0, petsWithLevelAmount = 0;

  bool Passes(const UpdatedBattlePetsMetricSpecifications& team) const override {
    auto hasStars = [&](auto& slot) {
      auto pet = slot->EquippedBattlePet();
      return pet && pet->CurrentStarLevel() >= minimumStarLevel;
    };
    auto isHighEnough = [&](auto& slot) { return slot->CurrentLevel >= minimumLevel; };
    return (!requiresPetsWithStarLevel ||
            std::ranges::count_if(team.CurrentPetSlots, hasStars) >= petsWithStarLevelAmount) &&
           (!requiresPetsWithLevel ||
            std::ranges::count_if(team.CurrentPetSlots, isHighEnough) >= petsWithLevelAmount);
  }
};
REGISTER_TYPE(UpdatedBattlePetsSpecificationsFilter);

class CompletePeriodicMissionSpecificationsFilter
    : public SpecificationsFilter<CompletePeriodicMissionGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, filterPeriodType, validPeriods)
  std::vector<DescriptionToken> DescriptionTokens() const override {
    return {Token("validPeriodTypes", validPeriods)};
  }

 private:
  bool filterPeriodType = false;
  std::vector<Ref<PeriodConfig>> validPeriods;

  bool Passes(const CompletePeriodicMissionGameMetricSpecifications& completed) const override {
    auto isMeant = [&](const auto& period) { return period->PeriodType() == completed.PeriodType; };
    return !filterPeriodType || std::ranges::any_of(validPeriods, isMeant);
  }
};
REGISTER_TYPE(CompletePeriodicMissionSpecificationsFilter);

class WatchedNpcDialogCutsceneSpecificationsFilter
    : public SpecificationsFilter<WatchedNpcDialogCutsceneGameMetricSpecifications> {
 public:
  AUTHORED(SpecificationsFilter, cutsceneUnlocker)
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!cutsceneUnlocker) tell("it needs a cutsceneUnlocker");
  }
  int OwnedTrackersAmount() const override {
    return Managers::Progression->Inventory->HasWatchedCutscene(*cutsceneUnlocker);
  }

 private:
  Ref<InventoryItemCutsceneUnlockerConfig> cutsceneUnlocker;

  bool Passes(const WatchedNpcDialogCutsceneGameMetricSpecifications& watched) const override {
    return cutsceneUnlocker && watched.Config->Id() == cutsceneUnlocker->Id();
  }
};
REGISTER_TYPE(WatchedNpcDialogCutsceneSpecificationsFilter);

namespace {
template <class Filter>
GameMetricFilterPtr New() {
  return std::make_shared<Filter>();
}
template <class Specifications>
GameMetricFilterPtr Any() {
  return New<SpecificationsFilter<Specifications>>();
}
}  // namespace

GameMetricFilterPtr NewFilterFor(GameMetricType type) {
  using enum GameMetricType;
  switch (type) {
    case RunFinished:
      return New<RunFinishedSpecificationsFilter>();
    case ReachedArea:
      return Any<ReachedAreaGameMetricSpecifications>();
    case ClearedFightRoomNumber:
      return Any<ClearedFightRoomNumberGameMetricSpecifications>();
    case EnemyKilled:
      return New<EnemyKilledSpecificationsFilter>();
    case UsedCharacterSkill:
      return Any<UsedCharacterSkillGameMetricSpecifications>();
    case RunWithGears:
      return Any<RunWithGearsGameMetricSpecifications>();
    case Revive:
      return Any<ReviveGameMetricSpecifications>();
    case SpentResource:
      return New<SpentResourceSpecificationsFilter>();
    case ObtainedResource:
      return New<ObtainedResourceSpecificationsFilter>();
    case EquippedAffix:
      return New<EquippedAffixSpecificationsFilter>();
    case EquippedSkill:
      return New<EquippedSkillSpecificationsFilter>();
    case UsedAttributePillar:
      return New<UsedAttributePillarSpecificationsFilter>();
    case UseAlchemist:
      return Any<UseAlchemistGameMetricSpecifications>();
    case EquippedPassive:
      return Any<EquippedPassivesGameMetricSpecifications>();
    case EquippedBiElem:
      return Any<EquippedBiElemGameMetricSpecifications>();
    case StarUpCharacter:
      return New<CharacterStarUpSpecificationsFilter>();
    case OpenCapsule:
      return New<OpenCapsuleSpecificationsFilter>();
    case PetOpenCapsule:
      return Any<PetOpenCapsuleGameMetricSpecifications>();
    case SimultaneousGearsEquipped:
      return New<SimultaneousGearsEquippedSpecificationsFilter>();
    case GearMaxLevelUp:
      return Any<MaxGearLevelUpMetricSpecifications>();
    case ReforgeGear:
      return Any<ReforgeGearGameMetricSpecifications>();
    case SalvageGear:
      return Any<SalvageGearGameMetricSpecifications>();
    case LevelUpGear:
      return Any<LevelUpGearGameMetricSpecifications>();
    case BattlePetSlotLevelUp:
      return Any<BattlePetSlotLevelUpGameMetricSpecifications>();
    case PetStarUp:
      return New<PetStarUpSpecificationsFilter>();
    case UpdatedGear:
      return New<UpdatedGearSpecificationsFilter>();
    case UpdatedBattlePets:
      return New<UpdatedBattlePetsSpecificationsFilter>();
    case RerollGearSubstat:
      return Any<RerollGearSubstatGameMetricSpecifications>();
    case CompletePeriodicMission:
      return New<CompletePeriodicMissionSpecificationsFilter>();
    case WatchedNpcDialogCutscene:
      return New<WatchedNpcDialogCutsceneSpecificationsFilter>();
    case ClaimedIdleRewards:
      return Any<ClaimedIdleRewardsGameMetricSpecifications>();
    case UsedIdleRewardsBoosts:
      return Any<UsedIdleRewardsBoostGameMetricSpecifications>();
    case WatchAds:
      return Any<WatchedAdGameMetricSpecifications>();
  }
  throw ArgumentOutOfRange("metricType", type);
}

bool GameMetricContextFilter::Validates(const GameMetricContext* context) const {
  if (!context) return !NeedsRun();
  return (!filterClass || (context->Character && HasId(validClasses, context->Character->Id()))) &&
         (!filterAreaIndex || Contains(validAreaIndexes, context->AreaIndex)) &&
         (!filterRandomSeed || context->RandomSeed == shouldSeedBeRandom) &&
         (!filterAscensionLevel || context->AscensionLevel >= minAscensionLevel) &&
         (!filterGameMode || Contains(validGameModes, context->GameMode)) &&
         (!filterRunSpecifics ||
          (context->SpecificConfig && HasId(validRunSpecifics, context->SpecificConfig->Id()))) &&
         (!filterPlayerSequence || IsPlayerSequenceValid());
}

// As it is now. Empty places don't count against it.
bool GameMetricContextFilter::IsPlayerSequenceValid() const {
  auto player = CurrentPlayer();
  if (!player || sequenceFilterType != PlayerSequenceFilterType::OnlyAffixesOfSpecificSchool) return false;
  return std::ranges::all_of(player->Sequence->GetEquippedAffixes(), [&](const auto& affix) {
    return affix->AffixConfig->School() == onlyValidSchool;
  });
}

std::vector<DescriptionToken> GameMetricContextFilter::DescriptionTokens() const {
  int chapter = 0, fracture = 0;  // as players count them
  if (filterRunSpecifics && !validRunSpecifics.empty() && validRunSpecifics.front()) {
    const auto& progression = *Managers::Progression;
    const auto& run = *validRunSpecifics.front();
    chapter = progression.StoryMode->IndexOfChapter(run) + 1;
    fracture = progression.FractureMode->IndexOfLevel(run) + 1;
  }
  return {Token("validClasses", validClasses),
          Token("validAreaIndexes", validAreaIndexes),
          Token("minCorruptionLevel", minAscensionLevel + 1),
          Token("validGameModes", validGameModes),
          Token("onlyValidSchool", std::vector{onlyValidSchool}),
          Token("validRunSpecifics", validRunSpecifics),
          Token("chapterIndex", chapter),
          Token("fractureIndex", fracture)};
}

}  // namespace game
