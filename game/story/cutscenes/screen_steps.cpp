#include "engine/animation/clip.h"
#include "engine/template.h"
#include "engine/text/localized_text.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
#include "game/player/npc_entity.h"
#include "game/story/cutscenes/cutscene_action.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"

// Steps that change what the player sees. It stays so until another step changes it back.

namespace game {

using namespace engine;

// The overlay.

class FadeToBlackCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _wait, _changeColor, _color)
  Routine ExecuteAction() override {
    constexpr float Fading = 0.3f;  // seconds
    if (_changeColor) Managers::GlobalUi->SetBlackOverlayColor(_color);
    Managers::GlobalUi->FadeToBlack();
    if (_wait) co_await Seconds(Fading);
  }

 private:
  bool _wait = false, _changeColor = false;
  Color _color;
};
CUTSCENE_ACTION(FadeToBlack, FadeToBlackCutsceneActionConfig);

class FadeFromBlackCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _wait, _changeColor, _color)
  Routine ExecuteAction() override {
    constexpr float Fading = 0.5f;  // seconds
    Managers::GlobalUi->FadeFromBlack();
    if (_wait || _changeColor) co_await Seconds(Fading);
    if (_changeColor) Managers::GlobalUi->SetBlackOverlayColor(_color);  // of the next fade
  }

 private:
  bool _wait = false, _changeColor = false;
  Color _color;
};
CUTSCENE_ACTION(FadeFromBlack, FadeFromBlackCutsceneActionConfig);

// A line over the whole screen.

class ShowForegroundTextActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _text)
  Routine ExecuteAction() override {
    Managers::GlobalUi->ShowForegroundText(_text.Text());
    co_return;
  }

 private:
  LocalizedText _text;
};
CUTSCENE_ACTION(ShowForegroundText, ShowForegroundTextActionConfig);

class HideForegroundTextActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)
  Routine ExecuteAction() override {
    Managers::GlobalUi->HideForegroundText();
    co_return;
  }
};
CUTSCENE_ACTION(HideForegroundText, HideForegroundTextActionConfig);

// The camera.

namespace {

constexpr float PanTime = 1;  // seconds

SceneObject& CameraTargetOf(CutsceneActor actor) {
  auto fighter = Managers::Cutscenes->GetActorFighter(actor);
  if (fighter && fighter->CameraAnchor()) return *fighter->CameraAnchor();
  auto* npc = Managers::Cutscenes->GetActiveNpc(actor);
  if (!npc)
    throw OperationInvalid(fmt::format("The camera can't look at {}: nobody is there", NameOf(actor)));
  return npc->NpcEntity->Owner();
}

}  // namespace

class PanCameraToActorCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor, _removePlayerFromTarget)
  Routine ExecuteAction() override {
    auto& cameras = *Managers::Cameras;
    if (_actor == CutsceneActor::Player)
      cameras.AddPlayerToTargetGroup(true, PanTime);
    else
      cameras.EaseInMemberToTargetGroup(CameraTargetOf(_actor), PanTime, 1, 1);
    if (_removePlayerFromTarget)
      cameras.EaseOutMemberFromTargetGroup(CameraTargetOf(CutsceneActor::Player), PanTime);
    co_return;
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
  bool _removePlayerFromTarget = false;
};
CUTSCENE_ACTION(AddActorToTargetGroup, PanCameraToActorCutsceneActionConfig);

class PanCameraToPlayerCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _previouslyTargetedActor, _addPlayerBack)
  Routine ExecuteAction() override {
    constexpr float PlayerWeight = 1.5f;
    auto& cameras = *Managers::Cameras;
    if (_addPlayerBack)
      cameras.EaseInMemberToTargetGroup(CameraTargetOf(CutsceneActor::Player), PanTime, PlayerWeight, 1);
    if (_previouslyTargetedActor == CutsceneActor::Player)
      cameras.RemovePlayerFromTargetGroup();
    else
      cameras.EaseOutMemberFromTargetGroup(CameraTargetOf(_previouslyTargetedActor), PanTime);
    co_return;
  }

 private:
  CutsceneActor _previouslyTargetedActor = CutsceneActor::Player;
  bool _addPlayerBack = false;
};
CUTSCENE_ACTION(RemoveActorFromTargetGroup, PanCameraToPlayerCutsceneActionConfig);

class ShakeScreenCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _freezeFrameType, _screenShakeType)
  Routine ExecuteAction() override {
    Managers::Fx->FreezeFramesThenScreenShake(_freezeFrameType, _screenShakeType);
    co_return;
  }

 private:
  FreezeFrameType _freezeFrameType = FreezeFrameType::None;
  ScreenShakeType _screenShakeType = ScreenShakeType::None;
};
CUTSCENE_ACTION(ShakeScreen, ShakeScreenCutsceneActionConfig);

// The room.

class AnimateRoomLightCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _duration, _intensity)
  Routine ExecuteAction() override {
    constexpr float ItStays = -1;
    Managers::Fx->AnimateRoomGlobalLight(
        {.Multiplier = _intensity, .In = _duration, .Hold = ItStays, .Out = ItStays});
    co_return;
  }

 private:
  float _duration = 0, _intensity = 0;
};
CUTSCENE_ACTION(AnimateRoomLight, AnimateRoomLightCutsceneActionConfig);

class SpawnFxParticleCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _particle, _waypoint, _sortingLayer, _sortingLayerId)
  Routine ExecuteAction() override {
    Managers::Fx->InstantiateStaticParticleInWorldSpace(
        {_particle.Load()}, Managers::Cutscenes->PlaceHere(_waypoint), 0,
        {.Glow = false, .SortingLayer = _sortingLayer, .SortingOrder = _sortingLayerId});
    co_return;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_particle.HasKey()) tell("_particle is missing");
  }

 private:
  AssetRef<AnimationClip> _particle;
  CutscenesWaypoint _waypoint{};
  FxSpawnSortingLayer _sortingLayer = FxSpawnSortingLayer::FX;
  int _sortingLayerId = 0;
};
CUTSCENE_ACTION(SpawnFxParticle, SpawnFxParticleCutsceneActionConfig);

// After the room has changed.
class BakeNavmeshCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)
  Routine ExecuteAction() override {
    Managers::Floor->FloorGenerator->BakeNavMesh();
    co_return;
  }
};
CUTSCENE_ACTION(BakeNavmesh, BakeNavmeshCutsceneActionConfig);

class ToggleChildrenOfGameObjectsWithTagCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _toggleObject, _tag)
  Routine ExecuteAction() override {
    for (const auto& object : World::Current().Objects()) ToggleBelow(*object);
    co_return;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (_tag.empty()) tell("_tag is missing");
  }

 private:
  bool _toggleObject = false;
  std::string _tag;

  void ToggleBelow(SceneObject& object) const {
    if (object.Tag == _tag)
      for (const auto& child : object.Children()) child->SetActive(_toggleObject);
    for (const auto& child : object.Children()) ToggleBelow(*child);
  }
};
CUTSCENE_ACTION(ToggleChildrenOfGameObjectsWithTag, ToggleChildrenOfGameObjectsWithTagCutsceneActionConfig);

}  // namespace game
