#include "game/run_screens/run_map.h"

#include <algorithm>
#include <utility>

#include "engine/animation/tween.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/ui/ui.h"
#include "engine/world.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/terms/game_mode.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MapSchoolIconByBiomeConfig);
REGISTER_TYPE(BiomeIllustrationConfig);
REGISTER_TYPE(RunProgressionUiHandler);

namespace {
constexpr auto RoomScene = "Run";
constexpr float FramingTime = 2.5f, StoryWalk = 3, FractureWalk = 1;  // seconds

std::vector<Ref<SceneObject>> PointsBelow(const Ref<SceneObject>& parent) {
  std::vector<Ref<SceneObject>> points;
  if (parent)
    for (const auto& child : parent->Children())
      if (child->IsActiveSelf()) points.push_back(child.get());
  return points;
}

// Whatever the rooms of the coming area may need, beginning with what all of them do.
std::vector<AssetRef<SceneObject>> PartsOfRooms(const RunSetupController& run) {
  std::vector<AssetRef<SceneObject>> parts{AssetRef<SceneObject>(RoomScene)};
  const auto& biome = *run.CurrentBiomeConfig();
  for (const auto& room : biome.GenericRooms())
    parts.insert(parts.end(), {room.SingleDoorRoom(), room.DoubleDoorRoom()});
  for (const auto& subBiome : biome.SubBiomes())
    for (const auto& room : subBiome.FightRooms())
      parts.insert(parts.end(), {room.SingleDoorModel(), room.DoubleDoorModel()});
  for (const auto* archetypes : {&biome.BiomeEnemies(), &run.BlueprintCommonConfig().GlobalEnemyArchetypes()})
    for (const auto& archetype : *archetypes)
      for (const auto& enemy : archetype->EnemyArchetypeVariants)
        if (enemy->School() == School::None || Contains(run.CurrentAreaSetup().Schools, enemy->School()))
          parts.push_back(enemy->EnemyPrefabReference());
  return parts;
}

void FadeTo(Image& image, float alpha, float seconds) {
  TweenTo(image, &Image::Color, Color(1, 1, 1, alpha), seconds, Ease::SineInOut).OnRealTime();
}

void SetActive(const Ref<SceneObject>& object, bool isActive) {
  if (object) object->SetActive(isActive);
}
}  // namespace

Ref<Sprite> MapSchoolIconByBiomeConfig::GetSprite(School school) const {
  for (const auto& entry : _mapSchoolSprites)
    if (entry._school == school)
      if (auto sprite = entry._icon.Load()) return sprite;
  throw ArgumentInvalid(fmt::format("No sprite found for school: {}", NameOf(school)));
}

void BiomeIllustrationConfig::Initialize(const SceneObject& map) {
  CameraPath = PointsBelow(_cameraPathParent);
  auto path = [&](const Ref<SceneObject>& parent) {
    std::vector<Vec2> places;
    for (const auto& point : PointsBelow(parent))
      places.push_back(map.Place().InversePoint(point->Position()));
    return places;
  };
  PathToArea = path(_pathToAreaParent);
  PathThroughArea = path(_pathThroughAreaParent);
}

void BiomeIllustrationConfig::SetSchoolIcons(const Ref<Sprite>& icon) {
  for (const auto& image : _schoolIcons) {
    image->Sprite = icon;
    image->Owner().SetActive(true);
  }
}
void BiomeIllustrationConfig::DeactivateSchoolIcons() {
  for (const auto& image : _schoolIcons) image->Owner().SetActive(false);
}

void BiomeIllustrationConfig::SetColor(bool useRedColor) {
  if (_redOverlay) _redOverlay->Color = {1, 1, 1, useRedColor ? 1.f : 0.f};
  if (_normalOverlay) _normalOverlay->Color = {1, 1, 1, useRedColor ? 0.f : 1.f};
}

void BiomeIllustrationConfig::TransitionToAreaColor() {
  if (_redOverlay) FadeTo(*_redOverlay, 0, 1);
  if (_normalOverlay) FadeTo(*_normalOverlay, 1, 1);
}

void RunProgressionUiHandler::OnStarted() {
  Ui::Current().Layout();  // the paths are read from where things stand
  const auto& run = *Managers::Run->RunSetup;
  auto mode = run.SpecificConfig->GameMode();
  _isFractureMode = mode == GameMode::Fracture || mode == GameMode::TestRun;
  for (const auto* illustrations : {&_storyModeBiomeIllustrations, &_fractureModeBiomeIllustrations})
    for (const auto& illustration : *illustrations) illustration->Initialize(*_mapContainer);
  SetUpScreen();
  if (Managers::Run->CurrentRunState() != CurrentRunState::InRun) return InitializeForRunEnd();

  StartRoutine(MakeRooms());
  StartRoutine(ShowTitle());
  auto current = IllustrationOf(run.CurrentAreaIndex);
  if (!current) return LoadRunScene();
  auto previous = run.CurrentAreaIndex > 0 ? IllustrationOf(run.CurrentAreaIndex - 1) : nullptr;
  StartRoutine(_isFractureMode ? FractureTransition(previous, current) : StoryTransition(previous, current));
}

RunProgressionUiHandler::Illustration RunProgressionUiHandler::IllustrationOf(int area) const {
  const auto& biomes = Managers::Run->RunSetup->SelectedBiomes;
  if (area < 0 || area >= std::ssize(biomes)) return nullptr;
  Illustration found;  // the last one holds
  for (const auto& illustration : CurrentIllustrations())
    for (const auto& biome : illustration->Biomes())
      if (biome && *biome == *biomes[area]) found = illustration;
  if (!found) Log::Error(fmt::format("Nobody drew {} on the map", biomes[area]->Id()));
  return found;
}

void RunProgressionUiHandler::SetUpScreen() {
  const auto& run = *Managers::Run->RunSetup;
  SetActive(_bordersParent, !_isFractureMode);
  SetActive(_fractureBordersParent, _isFractureMode);

  for (int area = 0; area < std::ssize(run.AreasSetups); ++area) {
    auto illustration = IllustrationOf(area);
    const auto& setup = run.AreasSetups[area];
    if (!illustration ||
        (setup.Config->CommonConfig()->IsLastBossArea() && illustration->Biomes().size() > 2))
      continue;
    Ref<Sprite> icon;  // without one the way goes on all the same
    if (!setup.Schools.empty())
      Guarded(this, "the school's icon on the map", [&] {
        if (auto icons = run.SelectedBiomes[area]->MapSchoolIconByBiomeConfig().Load())
          icon = icons->GetSprite(setup.MajorSchool());
      });
    icon ? illustration->SetSchoolIcons(icon) : illustration->DeactivateSchoolIcons();
  }

  _areaTitle->Text = run.CurrentBiomeConfig()->BiomeName();
  _continueButton->SetUsable(false);
  auto school = run.CurrentAreaSetup().MajorSchool();
  _firstSchoolTitleSphere->Owner().SetActive(school != School::None);
  _schoolName->Owner().SetActive(school != School::None);
  if (school != School::None) {
    _firstSchoolTitleSphere->Sprite = Constants::UiSphereSchoolIcon(school);
    _schoolName->Text = Managers::Localization->GetSchoolLocalizedName(school);
  }
  _characterPortrait->Sprite = Managers::Progression->Guild->CurrentCharacter()->Config->CharacterPortrait;
  Sound::PlayOnce(_paperSound);
  for (const auto& illustration : CurrentIllustrations()) {
    SetActive(illustration->EntrancePortal(), false);
    SetActive(illustration->ExitPortal(), false);
  }
}

void RunProgressionUiHandler::InitializeForRunEnd() {
  if (auto reached = IllustrationOf(Managers::Run->RunSetup->CurrentAreaIndex)) {
    PositionScreen(*reached->MainCameraPosition());
    PutMarker(reached->PathThroughArea);
  }
  Managers::GlobalUi->FadeFromBlack();
  Managers::GlobalUi->ShowSceneView(LuiViewType::RunEnd);
}

Routine RunProgressionUiHandler::ShowTitle() {
  Color clear(1, 1, 1, 0), full(1, 1, 1, 1);
  _areaTitle->Color = clear;
  _areaTitleBackground->Color = clear;
  _firstSchoolTitleSphere->Color = clear;
  _schoolName->Color = clear;
  co_await Seconds(2);
  TweenTo(*_areaTitle, &Label::Color, full, 0.5f);
  TweenTo(*_areaTitleBackground, &Image::Color, full, 0.5f);
  TweenTo(*_firstSchoolTitleSphere, &Image::Color, full, 0.5f);
  TweenTo(*_schoolName, &Label::Color, full, 0.5f);
}

void RunProgressionUiHandler::PositionScreen(const SceneObject& point) {
  _mapContainer->SetPosition(_mapContainer->Position() + _masterCanvas->Position() - point.Position());
}

void RunProgressionUiHandler::FollowCameraPath(const BiomeIllustrationConfig& illustration) {
  const auto& path = illustration.CameraPath;
  if (path.size() < 2) return;
  float seconds = FramingTime / static_cast<float>(path.size() - 1);
  Vec2 start = _mapContainer->Position() + _masterCanvas->Position();
  Tween way;
  for (size_t i = 1; i < path.size(); ++i)
    way.Append(MoveTo(*_mapContainer, start - path[i]->Position(), seconds, Ease::SineInOut));
  way.OnRealTime();
}

void RunProgressionUiHandler::PutMarker(const std::vector<Vec2>& path) {
  if (!path.empty()) _marker->SetLocalPosition(path.front());
}

void RunProgressionUiHandler::MoveMarker(const std::vector<Vec2>& path, float seconds) {
  if (!path.empty()) MoveLocalAlong(*_marker, path, seconds, Ease::SineInOut).OnRealTime();
}

void RunProgressionUiHandler::LetContinue() {
  _continueButtonClickable = true;
  _continueButton->SetUsable(true);
  _continueButton->Button()->Select();
  for (const auto& illustration : CurrentIllustrations()) illustration->TransitionToAreaColor();
}

Routine RunProgressionUiHandler::StoryTransition(Illustration previous, Illustration current) {
  std::vector<Vec2> path = previous ? previous->PathThroughArea : std::vector<Vec2>();
  path.insert(path.end(), current->PathToArea.begin(), current->PathToArea.end());
  for (const auto& illustration : CurrentIllustrations()) illustration->SetColor(true);
  if (!current->CameraPath.empty()) PositionScreen(*current->CameraPath.front());
  PutMarker(path);
  co_await Seconds(0.25);

  Sound::PlayOnce(current->Sound());
  Managers::GlobalUi->FadeFromBlack();
  co_await Seconds(0.5);

  FollowCameraPath(*current);
  MoveMarker(path, StoryWalk);
  co_await Seconds(1.5);
  LetContinue();
  co_await Seconds(4);
  LoadRunScene();
}

Routine RunProgressionUiHandler::FractureTransition(Illustration previous, Illustration current) {
  for (const auto& illustration : CurrentIllustrations()) illustration->SetColor(true);
  SetActive(current->EntrancePortal(), true);
  auto& ui = *Managers::GlobalUi;

  if (previous) {
    previous->SetColor(false);
    SetActive(previous->ExitPortal(), true);
    PositionScreen(*previous->MainCameraPosition());
    PutMarker(previous->PathThroughArea);
    co_await Seconds(0.25);
    ui.FadeFromBlack();
    MoveMarker(previous->PathThroughArea, FractureWalk);
    co_await Seconds(1.5);
    ui.FadeToBlack();
    co_await Seconds(0.3);
  }
  PositionScreen(*current->MainCameraPosition());
  PutMarker(current->PathToArea);
  if (!previous) co_await Seconds(0.25);
  ui.FadeFromBlack();
  if (previous) co_await Seconds(0.3);

  Sound::PlayOnce(current->Sound());
  co_await Seconds(0.5);
  MoveMarker(current->PathToArea, FractureWalk);
  co_await Seconds(1.5);
  LetContinue();
  co_await Seconds(3);
  LoadRunScene();
}

void RunProgressionUiHandler::OnContinueButtonClicked() {
  if (_continueButtonClickable) LoadRunScene();
}

// They take longer to make than a frame lasts, and here nobody waits for them.
Routine RunProgressionUiHandler::MakeRooms() {
  const auto& run = *Managers::Run->RunSetup;
  for (const auto& part : PartsOfRooms(run)) {
    co_await NextFrame();
    part.Load();
  }
}

void RunProgressionUiHandler::LoadRunScene() {
  if (!std::exchange(_hasLoadedScene, true)) StartRoutine(LeaveMap());
}

Routine RunProgressionUiHandler::LeaveMap() {
  Managers::GlobalUi->FadeToBlack();
  co_await Seconds(0.5);
  Managers::SceneLoad->LoadSceneAsync(RoomScene, true);
}

}  // namespace game
