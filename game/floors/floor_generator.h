#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/component.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"
#include "game/fighters/fight/target_selection.h"
#include "game/floors/room_controller.h"
#include "game/floors/single_room_config.h"
#include "game/run/room_reward_config.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

class AffixContext;
class BiElemConfig;
class BiomeFightRoom;
class InteractableRoomReward;
class PassiveConfig;
class RoomRewardController;
class RoomSetupConfig;
class RunAreaSetupController;
class SkillContext;
struct SerializableFloorState;

// What the player builds a whole sequence from.
struct FullSequenceBuilderPools {
  std::vector<Ref<SkillCore>> Skills;
  std::vector<Ref<AffixConfig>> Affixes;
  std::vector<Ref<PassiveConfig>> Passives;
  int FreePassiveSlots = 0;
  std::vector<Ref<BiElemConfig>> BiElems;
};

// Builds the room that the run has come to, lets the player in, rewards him, and lets him out. Each room is
// a scene of its own.
class FloorGenerator : public engine::Component {
 public:
  AUTHORED(engine::Component, _interactableRoomRewardPrefab, _rewardSpawnParameters)

  const BiomeFightRoom* RoomVariant = nullptr;  // of the biome's fight rooms; null in all others
  Ref<SingleRoomConfig> Room;                   // null until it is built
  game::RoomType RoomType = game::RoomType::Starting;
  std::shared_ptr<ARoomController> RoomController;                           // null until it is built
  std::vector<std::shared_ptr<RoomRewardController>> RoomRewardControllers;  // in the order of their placing

  void BakeNavMesh();
  void RoomCleared(bool playCelebrationAnimation, bool useDefaultRewardSpawnPositions);
  void ClearRoom();  // without a fight, if one is under way
  void KillPlayer();
  SerializableFloorState ToSerializable() const;

  // Rewards. Once all are granted, the doors open.
  void InstantiateRoomSetupRoomReward(bool playCelebrationAnimation, bool useDefaultRewardSpawnPositions);
  void InstantiateRoomReward(const std::vector<RoomRewardConfig>& rewards, bool playCelebrationAnimation,
                             bool useDefaultRewardSpawnPositions);
  void GrantRoomReward(const std::shared_ptr<RoomRewardController>& reward);

  // The way out.
  void ActivateExitDoors();
  void HandlePlayerExit(ExitDoor& exitDoor, bool playMovementAnimation);

  // What a reward may be.
  std::shared_ptr<SkillContext> GetSkillToLoot(const std::vector<RarityBaseEnum>& validRarities,
                                               int scalingLevel);
  std::shared_ptr<AffixContext> GetAffixToLoot(const std::vector<RarityBaseEnum>& validRarities,
                                               int scalingLevel, School school);
  std::vector<Ref<SkillCore>> GetLootableSkills(const std::vector<RarityBaseEnum>& validRarities,
                                                const std::vector<std::string>& blacklist) const;
  std::vector<std::shared_ptr<SkillContext>> GetSkillsToLoot(const std::vector<RarityBaseEnum>& validRarities,
                                                             int scalingLevel, int amount);
  std::vector<std::shared_ptr<AffixContext>> GetAffixesToLoot(
      const std::vector<RarityBaseEnum>& validRarities, int scalingLevel, School school, int amount);
  School GenerateSchoolForAffixes(RewardSchool rule, const RunAreaSetupController& area,
                                  const std::vector<School>& validSchools,
                                  const std::vector<RarityBaseEnum>& validRarities);
  School GenerateSchoolForPassives(RewardSchool rule, const RunAreaSetupController& area,
                                   const std::vector<School>& validSchools);
  School GetPassiveMainSchool() const;  // the strongest of which a passive can still be had, or None
  FullSequenceBuilderPools GetFullSequenceBuilderSequencePools(FullSequenceBuilderLoot type);

  void OnCreated() override;
  void OnStarted() override;

 private:
  Ref<engine::SceneObject> _interactableRoomRewardPrefab;
  AroundTargetValidPositionParameters _rewardSpawnParameters;
  InputsHold _inputs;          // on the way in and out
  bool _goThroughDoor = true;  // the player walks in

  Routine StartRoom();
  Routine LetPlayerAct();
  void GenerateFloor();
  void PrepareRoom();
  Ref<engine::SceneObject> ChooseLayout(int exits);
  std::shared_ptr<ARoomController> MakeRoomController() const;
  void InitializeFloor();
  void InitializeFromSavedState();
  bool SkipsEntrance() const;
  Routine WalkIn();
  Routine ClearOnceAlive(bool playCelebrationAnimation, bool useDefaultRewardSpawnPositions);

  Routine PlaceRewards(std::vector<RoomRewardConfig> rewards, bool useDefaultRewardSpawnPositions,
                       bool playApparitionAnimation);
  void PlaceReward(const RoomRewardConfig& reward, size_t index, bool useDefaultRewardSpawnPositions,
                   bool playApparitionAnimation);
  void Grant(const std::shared_ptr<RoomRewardController>& reward);
  void OfferRunBonuses(const std::shared_ptr<RoomRewardController>& reward, RunBonusType type,
                       RarityBaseEnum rarity);
  Routine OfferRandomUpgrades(std::shared_ptr<RoomRewardController> reward);
  void RewardGranted(RoomRewardController& reward);
  void OpenRoomIfRewarded();

  School SchoolBehindDoor(const RoomSetupConfig& option, std::vector<School>& schools);
  Routine WalkOut(Ref<ExitDoor> exitDoor);
  void GoToNextRoom();
};

}  // namespace game
