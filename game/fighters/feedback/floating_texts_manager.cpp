#include "game/fighters/feedback/floating_texts_manager.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/floating_text.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FloatingTextConfig);
REGISTER_TYPE(FloatingTextsManager);

const FloatingTextSizeSetup& FloatingTextConfig::GetSizeSetup(FloatingTextSize size) const {
  switch (size) {
    case FloatingTextSize::Xs:
      return _extraSmallSizeSetup;
    case FloatingTextSize::S:
      return _smallSizeSetup;
    case FloatingTextSize::M:
      return _mediumSizeSetup;
    case FloatingTextSize::L:
      return _largeSizeSetup;
  }
  throw ArgumentOutOfRange("size", size);
}

void FloatingTextConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (auto size : {FloatingTextSize::Xs, FloatingTextSize::S, FloatingTextSize::M, FloatingTextSize::L}) {
    const auto& setup = GetSizeSetup(size);
    auto places = static_cast<size_t>(setup.MaxConcurrentPerFighter);
    if (setup.MaxConcurrentPerFighter < 1 || setup.XOffsets.size() < places || setup.YOffsets.size() < places)
      tell(fmt::format("texts of size {} have no place for each", NameOf(size)));
    if (!setup.Font) tell(fmt::format("texts of size {} have no font", NameOf(size)));
  }
}

void FloatingTextsManager::OnCreated() {
  Managers::FloatingTexts = this;
  _floatingTextPoolHandler =
      Managers::PooledEntities->RegisterPoolHandle<FloatingText>(_floatingTextPooledEntityConfig);
}

void FloatingTextsManager::AddFloatingTextToQueue(const FloatingTextColor& color, std::string text,
                                                  FloatingTextSize size, bool isCrit, GraphicsHeight height,
                                                  Ref<FighterEntity> fighterEntity) {
  _queue.push_back({color, std::move(text), size, isCrit, height, fighterEntity});
}

void FloatingTextsManager::OnUpdate() {
  // What has flown off, or went with its room.
  std::erase_if(_activeFloatingTexts,
                [](const auto& active) { return !active.Text || !active.Text->IsCheckedOut(); });
  std::erase_if(_queue, [](const auto& element) { return !element.Fighter; });
  if (_queue.empty()) return;
  if (!FightFloor::Exists()) return _queue.clear();

  std::ranges::stable_sort(_queue, std::ranges::greater(), &QueueElement::Size);
  for (int i = 0; i < Config->MaxFloatingTextsHandledPerFrame && !_queue.empty(); ++i) {
    auto element = std::move(_queue.front());
    _queue.erase(_queue.begin());
    Admit(element);
  }
}

// What finds no room is dropped.
void FloatingTextsManager::Admit(const QueueElement& element) {
  const auto& setup = Config->GetSizeSetup(element.Size);
  auto& active = _activeFloatingTexts;
  auto isAlike = [&](const ActiveText& other) {
    return other.Fighter == element.Fighter && other.Size == element.Size;
  };
  if (std::ranges::count_if(active, isAlike) >= setup.MaxConcurrentPerFighter) {
    auto oldest = std::ranges::find_if(active, [&](const ActiveText& other) {
      return isAlike(other) && other.Age() >= setup.DurationBeforeDespawnAllowed;
    });
    if (oldest == active.end()) return;
    int position = oldest->Position;
    Replace(oldest);
    return Spawn(element, setup, position);
  }

  if (static_cast<int>(active.size()) >= Config->GrandTotalMaxConcurrentFloatingTexts) {
    auto smallest = active.end();
    for (auto other = active.begin(); other != active.end(); ++other) {
      bool mayGo = other->Size <= element.Size &&
                   other->Age() > Config->GetSizeSetup(other->Size).DurationBeforeDespawnAllowed;
      if (mayGo && (smallest == active.end() || other->Size < smallest->Size)) smallest = other;
    }
    if (smallest == active.end()) return;
    Replace(smallest);
  }
  Spawn(element, setup, ChoosePosition(element, setup));
}

void FloatingTextsManager::Replace(std::vector<ActiveText>::iterator old) {
  auto text = old->Text;
  _activeFloatingTexts.erase(old);
  text->ReleaseToPool();
}

// Texts that follow each other closely stand beside each other.
int FloatingTextsManager::ChoosePosition(const QueueElement& element,
                                         const FloatingTextSizeSetup& setup) const {
  int largest = -1;
  bool isStartTaken = false, isRecent = false;
  for (const auto& other : _activeFloatingTexts) {
    if (other.Fighter != element.Fighter || other.Size != element.Size) continue;
    largest = std::max(largest, other.Position);
    isStartTaken |= other.Position == setup.StartingTextIndex;
    isRecent = other.Age() <= setup.DurationBeforePositionResetAllowed;  // the last one is the newest
  }
  if (!isStartTaken && !isRecent) return setup.StartingTextIndex;
  return (largest + 1) % std::max(1, setup.MaxConcurrentPerFighter);
}

namespace {
// Below the player's own numbers, and not over the edges.
Vec2 InView(Vec2 place) {
  auto* camera = Drawing::Exists() ? Drawing::Current().MainCamera() : nullptr;
  if (!camera) return place;
  constexpr float Header = 1.9f, Edge = 0.8f;
  Rect view = camera->View();
  return Max(view.min + Vec2{Edge, Edge}, Min(view.max - Vec2{Edge, Header}, place));
}
}  // namespace

// Where fighters stand close together, their numbers cover each other less.
Vec2 FloatingTextsManager::AboveOthers(Vec2 place, const Ref<FighterEntity>& fighter) const {
  constexpr Vec2 Room{0.6f, 0.5f};
  constexpr int HighestPile = 5;
  auto isInTheWay = [&](const ActiveText& other) {
    return other.Fighter != fighter && std::abs(other.Place.x - place.x) < Room.x &&
           std::abs(other.Place.y - place.y) < Room.y;
  };
  for (int i = 0; i < HighestPile && std::ranges::any_of(_activeFloatingTexts, isInTheWay); ++i)
    place.y += Room.y;
  return place;
}

void FloatingTextsManager::Spawn(const QueueElement& element, const FloatingTextSizeSetup& setup,
                                 int position) {
  auto place = static_cast<size_t>(position);
  Vec2 offset{setup.XOffsets.at(place), setup.YOffsets.at(place)};
  auto* parent = FightFloor::FloatingTextsParent(element.Size);
  Vec2 rest = InView(AboveOthers(element.Fighter->GraphicsCenter(element.Height) + offset, element.Fighter));
  auto& text = _floatingTextPoolHandler.Checkout(parent ? *parent : Owner(), rest);
  text.Initialize(element.Color, element.Text, element.IsCrit, offset.x < 0, setup);
  _activeFloatingTexts.push_back({&text, element.Fighter, element.Size, position, rest, GameClock.now});
}

}  // namespace game
