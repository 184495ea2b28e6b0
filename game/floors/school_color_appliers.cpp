#include "game/floors/school_color_appliers.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/tiles/tile_map_renderer.h"
#include "game/core/chance/random_picks.h"
#include "game/core/constants.h"
#include "game/core/misc_math.h"
#include "game/core/terms/color_themes.h"
#include "game/floors/floor_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HolesSchoolColorApplier, SpriteRenderer);
REGISTER_TYPE(SchoolColorSwapper);
REGISTER_TYPE(SchoolAnimatorSelector);

namespace {

TilemapType TypeOf(LayerSelector selector) {
  switch (selector) {
    case LayerSelector::Floor:
      return TilemapType::Floor;
    case LayerSelector::Walls:
      return TilemapType::Walls;
    case LayerSelector::Holes:
      return TilemapType::Holes;
    case LayerSelector::FloorDecorations:
      return TilemapType::FloorDecorations;
    case LayerSelector::DefaultLayer:
      return TilemapType::DefaultLayerDecorations;
    case LayerSelector::CeilingDecorations:
      return TilemapType::CeilingDecorations;
    case LayerSelector::FloorDecorationsTop:
      return TilemapType::FloorDecorationsTop;
  }
  throw ArgumentOutOfRange("layer", selector);
}

void Recolor(SpriteRenderer& renderer, School school) {
  Constants::ColorThemes().SetSingleSchool(renderer, school, true, false);
}

}  // namespace

School SchoolColorApplierBase::SelectSchool(const std::vector<School>& schools,
                                            const EnemiesBySchool& enemiesBySchool) const {
  auto& stream = DeterministicRandom::Generation;
  switch (_schoolSelectionRule) {
    case SchoolSelectionRule::First:
      return schools.front();
    case SchoolSelectionRule::Second:
      return schools.size() > 1 ? schools[1] : RandomElement(schools, &stream);
    case SchoolSelectionRule::MostEnemies:
      if (enemiesBySchool.empty()) return schools.front();
      return std::ranges::max_element(enemiesBySchool, {}, [](const auto& entry) { return entry.second; })
          ->first;
    case SchoolSelectionRule::RandomEnemyCountWeight: {
      if (enemiesBySchool.empty()) return RandomElement(schools, &stream);
      std::vector<std::pair<School, int>> entries(enemiesBySchool.begin(), enemiesBySchool.end());
      return RandomElementByWeight(entries, [](const auto& entry) { return entry.second; }, &stream).first;
    }
    case SchoolSelectionRule::Random:
      return RandomElement(schools, &stream);
  }
  throw ArgumentOutOfRange("_schoolSelectionRule", _schoolSelectionRule);
}

Ref<TileMapRenderer> SchoolColorApplierBase::GetLayer(LayerSelector selector) {
  return CurrentRoom()->FloorLayers.GetTilemap(TypeOf(selector));
}

const TileData* SchoolColorApplierBase::TileBelow(LayerSelector selector) const {
  auto layer = GetLayer(selector);
  if (!layer) return nullptr;
  auto [x, y] = MiscMath::ToTilemapPosition(Owner().Position() - layer->Owner().Position());
  return layer->DataAt(x, y);
}

void HolesSchoolColorApplier::Initialize() {
  const auto* hole = TileBelow(LayerSelector::Holes);
  if (!hole) return;
  _spriteRenderer = &Get<SpriteRenderer>();
  _spriteRenderer->Sprite = hole->Sprite;
}

void HolesSchoolColorApplier::SetSchool(const std::vector<School>& schools,
                                        const EnemiesBySchool& enemiesBySchool) {
  SetSchool(SelectSchool(schools, enemiesBySchool));
}

void HolesSchoolColorApplier::SetSchool(School school) {
  if (_spriteRenderer) Recolor(*_spriteRenderer, school);
}

void SchoolColorSwapper::SetSchool(const std::vector<School>& schools,
                                   const EnemiesBySchool& enemiesBySchool) {
  if (const auto* tile = TileBelow(_layer); tile && tile->Sprite) _spriteRenderer->Sprite = tile->Sprite;
  Recolor(*_spriteRenderer, SelectSchool(schools, enemiesBySchool));
}

void SchoolAnimatorSelector::SetSchool(const std::vector<School>& schools,
                                       const EnemiesBySchool& enemiesBySchool) {
  auto school = SelectSchool(schools, enemiesBySchool);
  std::vector<Ref<AnimatorController>> controllers;
  for (const auto& entry : _animatorsBySchool)
    if (entry.School == school) controllers.push_back(entry.AnimatorController);
  if (controllers.empty()) return;
  _animator->SetController(RandomElement(controllers, &DeterministicRandom::Generation));
  if (const auto* tile = TileBelow(_layer)) _spriteRenderer->Sprite = tile->Sprite;
}

void ApplySchoolColors(const SingleRoomConfig& room, const std::vector<School>& schools,
                       const EnemiesBySchool& enemiesBySchool) {
  if (schools.empty()) return;
  auto appliers = room.Owner().FindAll<SchoolColorApplierBase>();
  for (auto* applier : appliers)
    if (auto* hole = dynamic_cast<HolesSchoolColorApplier*>(applier)) hole->Initialize();
  for (auto* applier : appliers) applier->SetSchool(schools, enemiesBySchool);
}

}  // namespace game
