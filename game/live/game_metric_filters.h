#pragma once

#include <memory>
#include <typeindex>
#include <vector>

#include "engine/authored.h"
#include "game/core/engine_types.h"
#include "game/core/terms/game_mode.h"
#include "game/core/terms/school.h"
#include "game/core/texts/describable.h"
#include "game/live/game_metrics_manager.h"

namespace game {

class CharacterProgressionConfig;

// Which events of a type a mission counts. Each test has a switch; its description can name what is asked for
// in any case. Content names the filters by their types, which stand in the source file.
class IGameMetricTypeSpecificationsFilter : public engine::AuthoredObject {
 public:
  virtual bool Validates(const AGameMetricSpecifications& specifications) const = 0;
  virtual std::vector<DescriptionToken> DescriptionTokens() const { return {}; }

  virtual std::type_index SpecificationsClass() const = 0;  // of which it passes no other
  virtual int OwnedTrackersAmount() const { return 0; }     // of those that it waits for
};
using GameMetricFilterPtr = std::shared_ptr<IGameMetricTypeSpecificationsFilter>;

// One that passes all events of the type.
GameMetricFilterPtr NewFilterFor(GameMetricType type);

enum class PlayerSequenceFilterType { OnlyAffixesOfSpecificSchool = 0 };

// In which runs a mission counts. Unless told otherwise, in none whose seed was given, and not outside of
// runs.
class GameMetricContextFilter {
 public:
  AUTHORED(engine::None, filterClass, validClasses, filterAreaIndex, validAreaIndexes, filterAscensionLevel,
           minAscensionLevel, filterRandomSeed, shouldSeedBeRandom, filterGameMode, validGameModes,
           filterRunSpecifics, validRunSpecifics, filterPlayerSequence, sequenceFilterType, onlyValidSchool)

  bool Validates(const GameMetricContext* context) const;
  bool NeedsRun() const {
    return filterClass || filterAreaIndex || filterAscensionLevel || filterRandomSeed || filterGameMode ||
           filterRunSpecifics || filterPlayerSequence;
  }
  std::vector<DescriptionToken> DescriptionTokens() const;

 private:
  bool filterClass = false, filterAreaIndex = false, filterAscensionLevel = false, filterRandomSeed = true,
       filterGameMode = false, filterRunSpecifics = false, filterPlayerSequence = false;
  std::vector<Ref<CharacterProgressionConfig>> validClasses;
  std::vector<int> validAreaIndexes;  // from 0
  int minAscensionLevel = 0;
  bool shouldSeedBeRandom = true;
  std::vector<GameMode> validGameModes;
  std::vector<Ref<RunSpecificConfig>> validRunSpecifics;
  PlayerSequenceFilterType sequenceFilterType{};
  School onlyValidSchool{};

  bool IsPlayerSequenceValid() const;
};

}  // namespace game
