#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/routine.h"
#include "engine/vec.h"
#include "game/core/engine_types.h"

namespace game {

class CutsceneConfig;
class FighterEntity;
class NpcEntity;
enum class CutsceneActor;

// Somebody who plays a part now.
struct ActiveNpcActor {
  CutsceneActor Actor{};
  Ref<game::NpcEntity> NpcEntity;
};

// Plays scenes with actors, on marked places.
class CutscenesManager {
 public:
  virtual ~CutscenesManager() = default;
  virtual bool IsCutsceneRunning() const = 0;
  virtual std::optional<engine::Vec2> GetWaypoint(int waypoint) const = 0;  // none for one that isn't here
  virtual std::vector<Ref<FighterEntity>> GetActorFighters(CutsceneActor actor) const = 0;
  virtual void AddActiveNpcActor(const ActiveNpcActor& actor) = 0;  // who registers himself
  virtual void PlayCutscene(const Ref<CutsceneConfig>& cutscene, std::function<void()> onCutsceneOver) = 0;
};

// For whoever goes on afterwards. Where nothing plays cutscenes, or there is none, that is at once.
Routine PlayCutsceneToItsEnd(Ref<CutsceneConfig> cutscene);
bool IsCutsceneRunning();

}  // namespace game
