#include "game/run/room_setup_config.h"

#include <algorithm>
#include <array>

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/terms/attribute_type.h"
#include "game/player/player_manager.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/boss_fight_config.h"
#include "game/save/run_records.h"
#include "game/story/cutscenes/cutscene_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RoomModelConfig);
REGISTER_TYPE(RoomSetupConfig);
REGISTER_TYPE(RoomSetupPoolConfig);
REGISTER_TYPE(RoomSetupsDataTable);

bool RoomRewardConfig::ShowCutsceneWhenInstantiated() const {
  return _showCutsceneWhenInstantiated &&
         (!_preventCutsceneShowingUmc || !_preventCutsceneShowingUmc->IsUnlocked());
}

bool RoomSetupConfig::IsUnlocked() const {
  if (_requiresUmc && !_umcRequired->IsUnlocked()) return false;
  switch (_runConditionType) {
    case RunConditionType::None:
      return true;
    case RunConditionType::BiElem:
      return !Managers::Player->PlayerBiElemConfigs()->GetPossibleBiElemConfigs().empty();
  }
  throw ArgumentOutOfRange("_runConditionType", _runConditionType);
}

Ref<CutsceneConfig> RoomSetupConfig::GetCutsceneToPlay() const {
  bool isFirstTime = _hasDifferentFirstTimeCutscene &&
                     !Managers::Progression->Inventory->HasTracker(_hasSeenFirstTimeCutsceneTracker->Id());
  return (isFirstTime ? _firstTimeCutscene : _roomEntranceCutscene).Load();
}

bool RoomSetupConfig::HasCutsceneWithOwnMusic() const {
  auto cutscene = GetCutsceneToPlay();
  return cutscene && cutscene->PlayCutsceneMusic();
}

void RoomSetupConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Id().empty()) tell("a room setup needs an _id");
  if (!_model) tell("_model is missing: no door could show it");
  if (_requiresUmc && !_umcRequired) tell("_umcRequired is missing");
  if (_hasDifferentFirstTimeCutscene && !_hasSeenFirstTimeCutsceneTracker)
    tell("_hasSeenFirstTimeCutsceneTracker is missing");
  // Runs are made before any school counts in them.
  if (_runConditionType == RunConditionType::BiElem) tell("the condition BiElem is never met");
  if (_forceRoomModel && !_forcedRoom.HasKey()) tell("_forcedRoom is missing");
  for (const auto& reward : _rewards) {
    if (!reward.RewardObject().HasKey()) tell("a reward needs its _rewardObject: nobody could take it");
    if (reward.ForceLootedSkill() && !reward.ForcedLootedSkill().HasKey())
      tell("_forcedLootedSkill is missing");
    if (reward.ForceLootedAffix() && !reward.ForcedAffixLoot()) tell("_forcedAffixLoot is missing");
    using enum RewardSchool;
    if (reward.RewardType() == RoomRewardType::Affix && !reward.ForceLootedAffix() &&
        !Contains(std::array{AnySchool, MainSchool, InBuild, NotInBuild}, reward.RewardSchool()))
      tell(fmt::format("no rune can be found by the rule {}", NameOf(reward.RewardSchool())));
    for (const auto& set : reward.RandomRunUpgrades())
      for (const auto& forced : set.ForcedRandomRunUpgrades())
        if (forced.Category() == ForcedRandomRunUpgradeCategory::Affix && !forced.ForceSpecific() &&
            forced.SequenceElementSchoolType() == RewardSchool::AnySchool)
          tell("a forced rune needs the rule for its school");
  }
}

}  // namespace game
