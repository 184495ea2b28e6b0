#pragma once

#include "engine/component.h"

namespace game {

// Places that scenes and boss fights go by.
enum class CutscenesWaypoint {
  // The hub: where the player stands,
  PlayerPortal = 0,
  PlayerAffixes = 1,
  PlayerGuild = 2,
  PlayerMissionBoard = 3,
  PlayerSkillTree = 4,
  PlayerGuildClose = 5,
  PlayerPortalClose = 6,
  PlayerExploration = 7,
  PlayerStatue = 8,
  PlayerBlacksmith = 9,
  PlayerPortalLeft = 10,
  PlayerGuildUp = 11,
  PlayerPortalCloseLeft = 12,
  PlayerPetMaster = 13,
  // the portal itself,
  PortalLeft = 30,
  PortalMiddleLeft = 31,
  PortalMiddleRight = 32,
  PortalRight = 33,
  // where others stand,
  NpcPortal = 50,
  NpcAffixes = 51,
  NpcGuild = 52,
  NpcMissionBoard = 53,
  NpcSkillTree = 54,
  NpcExploration = 55,
  NpcStatue = 56,
  NpcBlacksmith = 57,
  NpcMaruvaAtStatue = 58,
  NpcGuildDown = 59,
  NpcPetMaster = 60,
  // and the way round.
  RoadTop = 70,
  RoadTopRight = 71,
  RoadRight = 72,
  RoadDown = 73,
  RoadLeft = 74,
  RoadTopLeft = 75,
  RoadExit = 76,

  // The doors of a run's room: every room has these by itself.
  RunEntranceDoorEnd = 90,
  RunExitDoorStart = 91,
  RunExitDoorEnd = 92,
  RunEntranceDoorStart = 93,
  RunEntranceDoorStartPet = 94,
  RunEntranceDoorEndPet = 95,

  // Places inside it.
  RunRoomWaypointZero = 100,
  RunRoomWaypointOne = 101,
  RunRoomWaypointTwo = 102,
  RunRoomWaypointThree = 103,
  RunRoomWaypointFour = 104,
  RunRoomWaypointFive = 105,
  RunRoomWaypointSix = 106,

  // Where somebody who joins the player comes in, and stands.
  RunNpcOneSpawnPoint = 120,
  RunNpcOneSpotOne = 121,
  RunNpcOneSpotTwo = 122,
  RunNpcOneSpotThree = 123,
  RunNpcOneSpotFour = 124,
  RunNpcOneSpotFive = 125,
  RunNpcTwoSpawnPoint = 130,
  RunNpcTwoSpotOne = 131,
  RunNpcTwoSpotTwo = 132,
  RunNpcTwoSpotThree = 133,
  RunNpcTwoSpotFour = 134,
  RunNpcTwoSpotFive = 135,
  RunNpcThreeSpawnPoint = 140,
  RunNpcThreeSpotOne = 141,
  RunNpcThreeSpotTwo = 142,
  RunNpcThreeSpotThree = 143,
  RunNpcThreeSpotFour = 144,
  RunNpcThreeSpotFive = 145,
  RunNpcFourSpawnPoint = 150,
  RunNpcFourSpotOne = 151,
  RunNpcFourSpotTwo = 152,
  RunNpcFourSpotThree = 153,
  RunNpcFourSpotFour = 154,
  RunNpcFourSpotFive = 155
};

// Marks the place where its object stands.
class CutsceneWaypoint : public engine::Component {
 public:
  AUTHORED(engine::Component, _type)
  CutscenesWaypoint Waypoint() const { return _type; }

 private:
  CutscenesWaypoint _type = CutscenesWaypoint::PlayerPortal;
};

}  // namespace game
