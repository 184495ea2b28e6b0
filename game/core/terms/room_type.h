#pragma once

namespace game {

enum class RoomType {
  Starting = 0,
  Fight = 1,
  EndOfArea = 2,
  Boss = 3,
  Merchant = 4,
  Alchemist = 5,
  AttributePillar = 6,
  MoneyRoom = 7,
  Peace = 8,
  DestructibleShardsRoom = 10,
  Cutscene = 11,
  EndOfFractureArea = 12,
  Fountain = 13,
  StartingWithBiomeTransition = 14,
  EndOfAreaWithFountain = 15
};

}  // namespace game
