#pragma once

#include <vector>

#include "engine/ordered_map.h"
#include "engine/sound/sound.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"
#include "game/run/run_biome_config.h"

// The map between two areas: a marker walks from where the run was to where it goes.

namespace game {

class LuiButton;

// The signs of the schools, in the colours of one place.
class MapSchoolIconByBiomeConfig : public engine::Asset {
 public:
  struct SpriteBySchool {
    AUTHORED(engine::None, _school, _icon)
    School _school = School::None;
    engine::AssetRef<engine::Sprite> _icon;
  };
  AUTHORED(engine::Asset, _mapSchoolSprites)
  Ref<engine::Sprite> GetSprite(School school) const;  // throws when there is none

 private:
  std::vector<SpriteBySchool> _mapSchoolSprites;
};

// One place on the map. Its paths are the objects below, in their order.
class BiomeIllustrationConfig : public engine::Component {
 public:
  AUTHORED(engine::Component, _biomes, _baseIllustration, _redOverlay, _normalOverlay, _schoolIcons,
           _cameraPathParent, _mainCameraPosition, _pathToAreaParent, _pathThroughAreaParent, _entrancePortal,
           _exitPortal, _sound)

  const std::vector<Ref<RunBiomeConfig>>& Biomes() const { return _biomes; }
  const Ref<engine::SceneObject>& MainCameraPosition() const { return _mainCameraPosition; }
  const Ref<engine::SceneObject>& EntrancePortal() const { return _entrancePortal; }
  const Ref<engine::SceneObject>& ExitPortal() const { return _exitPortal; }
  const Ref<engine::SoundEvent>& Sound() const { return _sound; }

  std::vector<Ref<engine::SceneObject>> CameraPath;
  std::vector<Vec2> PathToArea, PathThroughArea;  // in the space of the map

  void Initialize(const engine::SceneObject& map);
  void SetSchoolIcons(const Ref<engine::Sprite>& icon);
  void DeactivateSchoolIcons();
  void SetColor(bool useRedColor);  // of where one has not been yet
  void TransitionToAreaColor();

 private:
  std::vector<Ref<RunBiomeConfig>> _biomes;
  Ref<engine::Image> _baseIllustration, _redOverlay, _normalOverlay;
  std::vector<Ref<engine::Image>> _schoolIcons;
  Ref<engine::SceneObject> _cameraPathParent, _mainCameraPosition, _pathToAreaParent, _pathThroughAreaParent,
      _entrancePortal, _exitPortal;
  Ref<engine::SoundEvent> _sound;
};

class RunProgressionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _mapContainer, _masterCanvas, _bordersParent, _fractureBordersParent,
           _paperSound, _storyModeBiomeIllustrations, _fractureModeBiomeIllustrations,
           _firstSchoolTitleSphere, _schoolName, _areaTitle, _areaTitleBackground, _marker,
           _characterPortrait, _continueButton)
  OPERATIONS(engine::Component, OnContinueButtonClicked)

  void OnContinueButtonClicked();
  void OnStarted() override;

 private:
  using Illustration = Ref<BiomeIllustrationConfig>;

  Ref<engine::SceneObject> _mapContainer, _masterCanvas, _bordersParent, _fractureBordersParent;
  Ref<engine::SoundEvent> _paperSound;
  std::vector<Illustration> _storyModeBiomeIllustrations, _fractureModeBiomeIllustrations;
  Ref<engine::Image> _firstSchoolTitleSphere;
  Ref<engine::Label> _schoolName, _areaTitle;
  Ref<engine::Image> _areaTitleBackground;
  Ref<engine::SceneObject> _marker;
  Ref<engine::Image> _characterPortrait;
  Ref<LuiButton> _continueButton;

  bool _isFractureMode = false, _continueButtonClickable = false, _hasLoadedScene = false;

  const std::vector<Illustration>& CurrentIllustrations() const {
    return _isFractureMode ? _fractureModeBiomeIllustrations : _storyModeBiomeIllustrations;
  }
  Illustration IllustrationOf(int area) const;  // none, and a line in the log, when nobody drew it
  void SetUpScreen();
  void InitializeForRunEnd();
  void PositionScreen(const engine::SceneObject& point);
  void FollowCameraPath(const BiomeIllustrationConfig& illustration);
  void PutMarker(const std::vector<Vec2>& path);
  void MoveMarker(const std::vector<Vec2>& path, float seconds);
  void LetContinue();
  Routine ShowTitle();
  Routine StoryTransition(Illustration previous, Illustration current);
  Routine FractureTransition(Illustration previous, Illustration current);
  Routine MakeRooms();
  void LoadRunScene();
  Routine LeaveMap();
};

}  // namespace game
