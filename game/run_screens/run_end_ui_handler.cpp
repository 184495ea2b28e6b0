#include "game/run_screens/run_end_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/animation/tween.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/gear_items.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/icon_widgets.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(RunEndMechanicUnlockUiHandler);
REGISTER_TYPE(RunEndUiHandler);

namespace {

constexpr const char *FloatDefeatAnim = "EndRun_Defeat", *FloatVictoryAnim = "EndRun_Victory";
constexpr double BeforeIcons = 0.5, BetweenIcons = 0.1, ToSeeDoubledLoot = 2.5;  // seconds

using ItemPtr = std::shared_ptr<IInventoryItemController>;

RunSetupController& Run() { return *Managers::Run->RunSetup; }
InventoryController& Loot() { return *Managers::Player->InRunInventory; }

// What the run brings home. The rest was of use only below.
std::vector<ItemPtr> LootToShow() {
  std::vector<ItemPtr> loots;
  for (const auto& [id, item] : Loot().StackableItems)
    if (!std::ranges::count(Managers::Progression->DiscardedLootsFromRun(), id,
                            &InventoryItemResourceConfig::Id))
      loots.push_back(item);
  for (const auto& [id, gear] : Managers::Player->InRunGear->Gears) loots.push_back(gear);
  return loots;
}

template <class Added>
void AddToEachLoot(const Added& addedTo, const char* origin) {
  std::vector<std::pair<std::string, int>> amounts;
  for (const auto& [id, item] : Loot().StackableItems) amounts.emplace_back(id, item->Amount());
  for (const auto& [id, amount] : amounts) Loot().UpdateItemAmount(id, addedTo(amount), true, origin);
}

void ShowItem(DescribableItemIcon& icon, const ItemPtr& item) {
  if (auto* gear = dynamic_cast<IDescribableGear*>(item.get()))
    icon.InitializeWithGear(gear, false, {}, true);
  else
    icon.Initialize(item.get(), item->Amount());
}

}  // namespace

// What it opens with.

void RunEndUiHandler::OnCreated() {
  bool isVictory = Managers::Run->CurrentRunState() == CurrentRunState::Victory;
  _opensNewLevel = HasBeatenNewLevel();
  SetShown(_corruptionUnlockedParent, false);
  ShowLootBonuses();
  _titleAndCharacterView->Show(false, true);
  for (auto* unlock : _mechanicUnlocksParent->FindAll<RunEndMechanicUnlockUiHandler>())
    unlock->Owner().SetActive(false);
  ShowTitle(isVictory);
  ShowCharacterAndPet(isVictory);
  Managers::SoundManager->PlayEndOfRunMusic();
  _background->Color = isVictory ? Color(1, 1, 1, 1) : _defeatColor;
  if (isVictory && !Run().VictoryLoots.empty())
    GoToVictoryRewards();
  else
    GoToLoots();
}

void RunEndUiHandler::OnDestroyed() {
  if (OnDestroyCallback) OnDestroyCallback();
}

void RunEndUiHandler::ShowLootBonuses() {
  while (!_bonusLootParent->Children().empty()) Destroy(*_bonusLootParent->Children().front());
  for (const auto& [icon, increase] : Managers::Player->ActiveLootBonuses)
    Instantiate(_bonusLootUiPrefab.Load()->Owner(), _bonusLootParent.Get())
        .Get<BonusLootBuffUiHandler>()
        .Initialize(icon, RoundHalfEven(increase * 100));
}

void RunEndUiHandler::ShowTitle(bool isVictory) {
  int level = Run().DifficultyAscensionLevel, room = Run().TotalFightRoomsCleared + 1;
  const auto& best = Managers::Progression->GetCurrentCharacterExplorationProgression();
  SetShown(_newRecordText, level > best.MaxAscensionBeaten && room > best.MaxRoomReached);
  _areaReachedTitle->Text = isVictory ? _victoryTitle.Text()
                                      : fmt::format("{} - {} {}", Run().CurrentBiomeConfig()->BiomeName(),
                                                    TextOf(BasicCallToActions::Room), room);

  _corruptionLevelParent->SetActive(true);
  std::vector<Ref<Image>> digits;
  for (auto* image : _corruptionLevelParent->FindAll<Image>())
    if (&image->Owner() != _corruptionLevelParent.Get()) digits.emplace_back(image);
  Managers::GlobalUi->FillWithCorruptedNumbers(level + 1, digits);
}

void RunEndUiHandler::ShowCharacterAndPet(bool isVictory) {
  const auto* floats = isVictory ? FloatVictoryAnim : FloatDefeatAnim;
  _floatingCharacter->SetController(
      Managers::Progression->Guild->CurrentCharacter()->Config->ShowCaseAnimatorController.Load());
  _floatingCharacter->Play(floats);
  const auto& pet = Managers::Player->ActivePet;
  SetShown(_floatingPet, static_cast<bool>(pet));
  if (pet) {
    _floatingPet->SetController(pet->Config()->FullAnimator());
    _floatingPet->Play(floats);
  }
  for (const auto& particles : _victoryParticles) particles->SetActive(isVictory);
  for (const auto& particles : _defeatParticles) particles->SetActive(!isVictory);
}

// What the victory pays.

void RunEndUiHandler::GoToVictoryRewards() {
  _victoryLootsGridParent->SetActive(false);
  SetShown(_victoryLootsNextButton, false);
  _victoryRewardsView->Show(false, true);
  StartRoutine(HandleVictoryRewardsApparition());
}

Routine RunEndUiHandler::HandleVictoryRewardsApparition() {
  constexpr auto Origin = "Run victory rewards";
  std::vector<PlayerLootHandler::ItemAndAmount> gears, others;
  for (const auto& [item, amount] : Run().VictoryLoots) {
    bool isGear = dynamic_cast<InventoryItemGearConfig*>(item.Get());
    auto same = std::ranges::find(others, item, &PlayerLootHandler::ItemAndAmount::first);
    if (isGear)
      gears.emplace_back(item, amount);
    else if (same != others.end())
      same->second += amount;
    else
      others.emplace_back(item, amount);
  }
  auto loot = Managers::Player->Player()->Loot();
  auto lootedGears = loot->AddItemLootsToInRunInventory(gears, true, Origin);
  loot->AddItemLootsToInRunInventory(others, true, Origin);
  co_await Seconds(BeforeIcons);

  LayOutIcons(*_victoryLootsGridParent, others.size() + lootedGears.size(), 0);
  Sound::PlayOnce(_lootSound);
  size_t next = 0;
  for (const auto& [item, amount] : others) {
    auto& icon = *_lootIcons[next++];
    icon.Initialize(item, amount);
    PlayLootIconPunch(icon, 0);
    co_await Seconds(BetweenIcons);
  }
  for (const auto& gear : lootedGears) {
    auto& icon = *_lootIcons[next++];
    ShowItem(icon, gear);
    PlayLootIconPunch(icon, 0);
    co_await Seconds(BetweenIcons);
  }
  _victoryLootsNextButton->Owner().SetActive(true);
  _victoryLootsNextButton->Button()->Select();
}

void RunEndUiHandler::OnExitVictoryRewards() {
  if (!_victoryRewardsView->IsDisplayed()) return;
  _victoryRewardsView->Hide(false, true);
  GoToLoots();
}

// What comes home.

void RunEndUiHandler::GoToLoots() {
  for (auto* hidden : {&_lootsNextButton->Owner(), &_lootsDoubleRewardsButton->Owner(), _noLootText.Get(),
                       _lootsGridParent.Get()})
    hidden->SetActive(false);
  _lootsView->Show(false, true);

  float scaling = 0;
  for (const auto& bonus : Managers::Player->ActiveLootBonuses) scaling += bonus.IncreasePercentage;
  AddToEachLoot([&](int amount) { return Truncated(std::ceil(scaling * static_cast<float>(amount))); },
                "RunLootBonuses");
  StartRoutine(HandleLootsApparitionAnimation());
}

Routine RunEndUiHandler::HandleLootsApparitionAnimation() {
  auto loots = LootToShow();
  co_await Seconds(BeforeIcons);
  _noLootText->SetActive(loots.empty());
  if (!loots.empty()) {
    LayOutIcons(*_lootsGridParent, loots.size(), 0);
    co_await InitializeLootIcons(loots);
    _lootsDoubleRewardsButton->Owner().SetActive(true);
    _lootsDoubleRewardsButton->InitializeWatchAdsButton(TextOf(BasicCallToActions::RewardsX2), true);
  }
  _lootsNextButton->Owner().SetActive(true);
  _lootsNextButton->Button()->Select();
}

void RunEndUiHandler::LayOutIcons(SceneObject& grid, size_t amount, size_t alreadyShown) {
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(grid, _lootIconReference,
                                                                          static_cast<int>(amount));
  _lootIcons.assign(icons.begin(), icons.end());
  for (size_t i = alreadyShown; i < _lootIcons.size(); ++i) _lootIcons[i]->Owner().SetActive(false);
  grid.SetActive(true);
}

Routine RunEndUiHandler::InitializeLootIcons(std::vector<ItemPtr> loots) {
  Sound::PlayOnce(_lootSound);
  for (size_t i = 0; i < loots.size(); ++i) {
    ShowItem(*_lootIcons[i], loots[i]);
    PlayLootIconPunch(*_lootIcons[i], 0);
    co_await Seconds(BetweenIcons);
  }
}

void RunEndUiHandler::PlayLootIconPunch(DescribableItemIcon& lootIcon, float delay) {
  auto& object = lootIcon.Owner();
  object.SetActive(true);
  KillTweens(object);
  object.SetLocalScale({1, 1});
  Tween().AppendPause(delay).Append(PunchScale(object, Vec2{1, 1} * _lootIconPunchScale,
                                               _lootIconPunchDuration, _lootIconPunchVibrato,
                                               _lootIconPunchElasticity));
}

void RunEndUiHandler::SetLootButtonsUsable(bool usable) {
  _lootsNextButton->SetUsable(usable);
  _lootsDoubleRewardsButton->SetUsable(usable);
}

void RunEndUiHandler::OnDoubleLoots() {
  if (!_lootsDoubleRewardsButton->Interactable()) return;
  SetLootButtonsUsable(false);
  Managers::Ads->ShowRewardedAd(
      AdsManager::RunRewardsMultiplier,
      [screen = Ref(this)] {
        if (screen) screen->StartRoutine(screen->DoubleLoots());
      },
      [screen = Ref(this)] {
        if (screen) screen->SetLootButtonsUsable(true);
      });
}

Routine RunEndUiHandler::DoubleLoots() {
  AddToEachLoot([](int amount) { return amount; }, "Double run rewards");
  auto loots = LootToShow();
  Managers::Run->BookResult();  // whoever has watched an ad for it may leave as soon as he sees it
  LayOutIcons(*_lootsGridParent, loots.size(), _lootIcons.size());
  co_await InitializeLootIcons(loots);
  co_await Seconds(ToSeeDoubledLoot);
  co_await Until([] { return !Managers::GlobalUi->IsPopupOpen(); });  // somebody reads what he got
  ExitLoots();
}

void RunEndUiHandler::ExitLoots() {
  if (!_lootsView->IsDisplayed()) return;
  SetLootButtonsUsable(false);
  _inputs.TakeOver();
  _lootsView->Hide(false, true);
  StartRoutine(_opensNewLevel ? GoToUnlocks() : BackToHub());
}

// What it has opened.

bool RunEndUiHandler::HasBeatenNewLevel() const {
  int level = Run().DifficultyAscensionLevel;
  const auto& progression = *Managers::Progression;
  return Managers::Run->CurrentRunState() == CurrentRunState::Victory && Run().IsStoryMode() && level > 0 &&
         level > progression.MaxAscensionBeaten() && level < progression.Ascension->AscensionLevelsAmount();
}

RunEndMechanicUnlockUiHandler* RunEndUiHandler::UnlockedMechanic() const {
  const auto& rewards = Run().SpecificConfig->CompletionRewards();
  auto* tracker = rewards.empty()
                      ? nullptr
                      : dynamic_cast<InventoryItemTrackerConfig*>(rewards.front().RewardItem().Get());
  if (!tracker) return nullptr;
  auto unlocks = _mechanicUnlocksParent->FindAll<RunEndMechanicUnlockUiHandler>();
  auto found = std::ranges::find_if(unlocks, [&](const auto* unlock) {
    return std::ranges::count(unlock->Umc()->RequiredTrackers(), tracker->Id(),
                              &InventoryItemTrackerConfig::Id) > 0;
  });
  return found == unlocks.end() ? nullptr : *found;
}

Routine RunEndUiHandler::GoToUnlocks() {
  _corruptionUnlockedView->Show(false, true);
  _levelUiHandler->Initialize(Run().DifficultyAscensionLevel + 1);
  Sound::PlayOnce(_corruptionUnlockedSound);
  auto* mechanic = UnlockedMechanic();
  if (mechanic) {
    _mechanicUnlocksParent->SetActive(true);
    mechanic->Owner().SetActive(true);
  }
  co_await Seconds(0.8);
  Managers::Fx->DisplayBigHighlightRarityFx(*_corruptionFxParent, _corruptionFxParent->Position(),
                                            RarityBaseEnum::Mythic, false);
  co_await Seconds(mechanic ? 4 : 2);
  co_await BackToHub();
}

Routine RunEndUiHandler::BackToHub() {
  co_await Seconds(0.5);
  Managers::SoundManager->StopCurrentMusic();
  Managers::GlobalUi->FadeToBlack();
  Managers::Run->ValidateRunResult(false);
}

}  // namespace game
