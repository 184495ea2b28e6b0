#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/component.h"
#include "game/core/engine_types.h"
#include "game/core/terms/cutscene_actor.h"
#include "game/core/terms/cutscenes_waypoint.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

class CutsceneConfig;
class FighterEntity;
class FighterNavMeshMovementHandler;
class GrantedImmunity;
class InventoryItemCutsceneUnlockerConfig;
class LuiView;
class NpcEntity;

// Somebody who plays a part now.
struct ActiveNpcActor {
  CutsceneActor Actor{};
  Ref<game::NpcEntity> NpcEntity;
};

// Who stands in this scene anyway, and hides while somebody plays the part.
class NpcActorSetup {
 public:
  AUTHORED(engine::None, Actor, _actorInScene)
  CutsceneActor Actor = CutsceneActor::Player;
  const Ref<engine::SceneObject>& ActorInScene() const { return _actorInScene; }

 private:
  Ref<engine::SceneObject> _actorInScene;
};

// Plays cutscenes, one after the other, and knows who takes part in them, and where. Meanwhile the player can
// do nothing, and nothing can happen to him. Each scene has one; when the scene goes, the player gets
// everything back.
class CutscenesManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _hudView, _npcActorSetup, _playableCharacterNpcEntityPrefab)
  using Action = std::function<void()>;

  void PlayCutscene(const Ref<CutsceneConfig>& cutscene, Action onCutsceneOver = {});
  // Counts as watched before the game is saved.
  void PlayCutscene(const Ref<InventoryItemCutsceneUnlockerConfig>& unlocker, Action onCutsceneOver = {});
  Routine HandleCutsceneActions(Ref<CutsceneConfig> cutscene);  // its steps only
  bool IsCutsceneRunning() const { return !_running.empty(); }
  virtual void ToggleHudAndButtons(bool show);
  // Steps change what the player can do, for as long as one is played.
  void HoldInputs(UiInputsState state, CharacterActions permitted = NoActions);

  std::optional<Vec2> GetWaypoint(CutscenesWaypoint waypoint);  // none for one that isn't here

  // Null for who isn't here. Bosses are those of the room, in the order of their coming.
  Ref<FighterEntity> GetActorFighter(CutsceneActor actor) const;
  std::vector<Ref<FighterEntity>> GetActorFighters(CutsceneActor actor) const;  // several for RoomEnemies
  Ref<engine::SceneObject> GetActorGameObject(CutsceneActor actor) const;
  // What a scene can't do without: an error names who or what is missing.
  Vec2 PlaceHere(CutscenesWaypoint waypoint);
  FighterEntity& FighterHere(CutsceneActor actor) const;

  const ActiveNpcActor* GetActiveNpc(CutsceneActor actor) const;
  const NpcActorSetup* GetActorCurrentSceneSetup(CutsceneActor actor) const;

  Ref<NpcEntity> SpawnNpcActor(CutsceneActor actor, Vec2 position);
  void AddActiveNpcActor(const ActiveNpcActor& actor) { _activeNpcActors.push_back(actor); }
  virtual void CleanupActiveNpc(const ActiveNpcActor& actor);

  // Over when the actor has arrived, or can't. Another walk of the same actor takes its place.
  Routine StartMoveActorToWaypoints(CutsceneActor actor, std::vector<Vec2> waypoints, float speed,
                                    float endStoppingDistance);

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  Ref<LuiView> _hudView;
  std::vector<NpcActorSetup> _npcActorSetup;
  Ref<engine::SceneObject> _playableCharacterNpcEntityPrefab;

  struct Running {
    Ref<CutsceneConfig> Cutscene;
    std::shared_ptr<GrantedImmunity> Immunity;
  };
  std::vector<Running> _running;  // the first is played, the others wait for its end
  InputsHold _inputs;
  std::vector<ActiveNpcActor> _activeNpcActors;
  std::optional<std::map<CutscenesWaypoint, Ref<engine::SceneObject>>> _waypoints;  // once one was asked for
  std::map<CutsceneActor, engine::RoutineHandle> _actorsCurrentMovement;

  Routine HandleCutscene(Ref<CutsceneConfig> cutscene, Ref<InventoryItemCutsceneUnlockerConfig> unlocker,
                         Action onCutsceneOver);
  Routine OnCutsceneStart(Ref<CutsceneConfig> cutscene);
  Routine OnCutsceneEnd(Ref<CutsceneConfig> cutscene);
  void StopMovements();

  Routine MoveActorToWaypoints(CutsceneActor actor, std::vector<Vec2> waypoints, float speed,
                               float endStoppingDistance);
  Routine MoveFighterToWaypoints(Ref<FighterNavMeshMovementHandler> walker, std::vector<Vec2> waypoints,
                                 float speed, float endStoppingDistance);
};

// In a room of a run.
class RunCutscenesManager : public CutscenesManager {
 public:
  AUTHORED(CutscenesManager)
};

// In the hub, where people stand when they play no part.
class HubCutscenesManager : public CutscenesManager {
 public:
  AUTHORED(CutscenesManager)
  void CleanupActiveNpc(const ActiveNpcActor& actor) override;
  void OnHandbookAndAchievementsMenuClosed();  // somebody may have waited for that
};

// For whoever goes on afterwards. Where nothing plays cutscenes, or there is none, that is at once.
Routine PlayCutsceneToItsEnd(Ref<CutsceneConfig> cutscene);
bool IsCutsceneRunning();

}  // namespace game
