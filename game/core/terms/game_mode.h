#pragma once

namespace game {

enum class GameMode {
  Story = 0,
  Fracture = 1,
  Introduction = 3,
  LoreRun = 5,
  BiWeeklyEvent = 6,
  TestRun = 10,
  Event = 11,
  StoryNightmare = 12
};

}  // namespace game
