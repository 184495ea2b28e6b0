#include "game/hub/menus/skill_tree_ui_handler.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using enum SkillTreeUpgradePosition;
using State = SkillTreeUpgradeState;

REGISTER_TYPE(SkillTreeUpgradeUiHandler);
REGISTER_TYPE(SkillTreeUpgradeStepUiHandler);
REGISTER_TYPE(SkillTreeTierUiHandler);
REGISTER_TYPE(SkillTreeUiHandler);

namespace {
SkillTreeProgressionController& Stairs() { return *Managers::Progression->SkillTreeProgression; }
const ADescribedGlobalUpgradeConfig& Described(const SkillTreeProgressionUpgrade& upgrade) {
  return dynamic_cast<const ADescribedGlobalUpgradeConfig&>(*upgrade.Upgrade);
}
}  // namespace

// An upgrade.

void SkillTreeUpgradeUiHandler::Initialize(SkillTreeUiHandler& stairs, const SkillTreeProgressionStep& step,
                                           int tierIndex, int stepIndex, SkillTreeUpgradePosition position) {
  bool hasUpgrade = step.HasUpgrade(position);
  SetLinkState(hasUpgrade, tierIndex, stepIndex, position);
  _upgradeParent->SetActive(hasUpgrade);
  _skillTreeUiHandler = &stairs;
  _upgrade = hasUpgrade ? &step.GetUpgrade(position) : nullptr;
  if (!_upgrade) return;

  _state = Stairs().GetUpgradeState(*_upgrade, tierIndex, stepIndex, position);
  _icon->Sprite = Described(*_upgrade).Icon();
  _background->Sprite = _state == State::Purchased     ? _purchasedBackground
                        : _state == State::Purchasable ? _purchasableBackground
                                                       : _lockedBackground;
  _lockedParent->SetActive(_state == State::Locked);
  _purchasedParent->SetActive(_state == State::Purchased);
  _purchasableParent->SetActive(_state == State::Purchasable);
}

// A line goes on over steps that have nothing in it, up to where all is bought.
void SkillTreeUpgradeUiHandler::SetLinkState(bool hasUpgrade, int tierIndex, int stepIndex,
                                             SkillTreeUpgradePosition position) {
  int id = Stairs().GetAllStepsId(tierIndex, stepIndex);
  bool hasBegun = hasUpgrade || !Stairs().GetPreviousRewardsAtSamePosition(id, position).empty();
  auto following = Stairs().GetFollowingRewardsAtSamePosition(id, position);
  auto isPurchased = [](const auto* upgrade) {
    return Stairs().GetUpgradeState(*upgrade) == State::Purchased;
  };
  bool isShown = hasBegun && !std::ranges::all_of(following, isPurchased);
  _link->Owner().SetActive(isShown);
  if (isShown)
    _link->Sprite =
        Stairs().GetUpgradeState(*following.front()) == State::Locked ? _lockedLink : _unlockedLink;
}

void SkillTreeUpgradeUiHandler::OnUpgradeSelectionButtonClicked() {
  if (_upgrade) _skillTreeUiHandler->ShowDescription(*_upgrade, *this, _state);
}
void SkillTreeUpgradeUiHandler::Select() {
  _upgradeParent->Find<Selectable>()->Select();
  OnUpgradeSelectionButtonClicked();
}

// A step and a flight.

void SkillTreeUpgradeStepUiHandler::Initialize(SkillTreeUiHandler& stairs,
                                               const SkillTreeProgressionStep& step, int tierIndex,
                                               int stepIndex) {
  for (auto position : {Top, Middle, Bottom})
    GetUpgradeUiHandler(position)->Initialize(stairs, step, tierIndex, stepIndex, position);
}

Ref<SkillTreeUpgradeUiHandler> SkillTreeUpgradeStepUiHandler::GetUpgradeUiHandler(
    SkillTreeUpgradePosition position) const {
  switch (position) {
    case Top:
      return _topUiHandler;
    case Middle:
      return _midUiHandler;
    case Bottom:
      return _botUiHandler;
  }
  return {};
}

void SkillTreeTierUiHandler::Initialize(SkillTreeUiHandler& stairs, const SkillTreeTier& tier,
                                        int tierIndex) {
  _adventurerLevel->Initialize(tierIndex);
  auto steps = UiUtils::EnsureChildrenElementsAmount<SkillTreeUpgradeStepUiHandler>(
      *_stepsParent, _skillTreeUpgradeStepPrefab, static_cast<int>(tier.UpgradeRewards.size()));
  for (size_t i = 0; i < steps.size(); ++i)
    steps[i]->Initialize(stairs, tier.UpgradeRewards[i], tierIndex, static_cast<int>(i));
  Steps.assign(steps.begin(), steps.end());

  int level = Managers::Progression->AdventurerLevel();
  _lockedGraphicsParent->SetActive(level < tierIndex);
  _lockAndMessageParent->SetActive(tierIndex == level + 1);
  _unlockMessageText->Text =
      DescriptionUtils::InsertTokens(_unlockMessageLocalization.Text(),
                                     {SimpleDescriptionToken("corruptionLevel", std::to_string(level + 1))});
}

// All of them.

void SkillTreeUiHandler::OnEnabled() {
  Initialize();
  HideDescription();
  _scrollToCurrentProgressionCoroutine = StartRoutine(ScrollToCurrentProgression());
}
void SkillTreeUiHandler::OnDisabled() { StopRoutine(_scrollToCurrentProgressionCoroutine); }

void SkillTreeUiHandler::Initialize() {
  const auto& flights = Stairs().Config->SkillTreeTiers();
  auto tiers = UiUtils::EnsureChildrenElementsAmount<SkillTreeTierUiHandler>(
      *_tiersParent, _skillTreeUpgradeTierPrefab, static_cast<int>(flights.size()));
  for (size_t i = 0; i < tiers.size(); ++i) tiers[i]->Initialize(*this, flights[i], static_cast<int>(i));
  _tiers.assign(tiers.begin(), tiers.end());
  _descriptionParent->SetSiblingIndex(static_cast<int>(_tiersParent->Children().size()));  // over the flights
}

void SkillTreeUiHandler::InitializeDescription() {
  auto place = Stairs().HasUpgradeAvailable();
  if (!place) place = TryGetLastPurchasedUpgrade();
  if (place)
    _tiers.at(place.Tier)->Steps.at(place.Step)->GetUpgradeUiHandler(place.Position)->Select();
  else
    HideDescription();
}

void SkillTreeUiHandler::ShowDescription(const SkillTreeProgressionUpgrade& upgrade,
                                         SkillTreeUpgradeUiHandler& cell, SkillTreeUpgradeState state) {
  if (_upgradeUi) _upgradeUi->ToggleChosen(false);
  cell.ToggleChosen(true);
  _upgrade = &upgrade;
  _upgradeUi = &cell;
  _descriptionParent->SetActive(true);
  _description->Text = Described(upgrade).GenerateDescription();
  bool isForSale = state == State::Available || state == State::Purchasable;
  _purchaseButton->Owner().SetActive(isForSale);
  if (isForSale)
    _purchaseButton->InitializeContentWithCurrency(upgrade.Currency->Id(), upgrade.Cost, true, false);
  PlaceDescription();
}

// Right below it, but never beyond the edges of what is seen.
void SkillTreeUiHandler::PlaceDescription() {
  const auto& flights = *LayoutRect::Of(*_tiersParent);
  auto& bubble = *LayoutRect::Of(*_descriptionParent);
  Rect seen = _scrollRect->View().AreaIn(flights),
       cell = LayoutRect::Of(_upgradeUi->Owner())->AreaIn(flights);
  float half = bubble.Size.x / 2, left = seen.min.x + half, right = std::max(left, seen.max.x - half);
  bubble.Position = Vec2(std::clamp(cell.Center().x, left, right), cell.min.y) -
                    Vec2(flights.Area().min.x, flights.Area().max.y);
}
void SkillTreeUiHandler::OnLateUpdate() {
  if (_upgradeUi) PlaceDescription();
}

void SkillTreeUiHandler::HideDescription() {
  if (_upgradeUi) _upgradeUi->ToggleChosen(false);
  _upgrade = nullptr;
  _upgradeUi = nullptr;
  _descriptionParent->SetActive(false);
}

void SkillTreeUiHandler::OnUpgradePurchaseButtonClicked() {
  if (!_upgrade || !_upgradeUi || Stairs().GetUpgradeState(*_upgrade) != State::Purchasable) return;
  auto bought = _upgradeUi;
  Stairs().PurchaseUpgrade(*_upgrade);
  Initialize();
  InitializeDescription();
  Managers::Fx->DisplayBigHighlightRarityFx(bought->Owner(), bought->Center(), RarityBaseEnum::None, false);
  Managers::SoundManager->PlayUpgradeObtainedSound();
}

SkillTreeUiHandler::Place SkillTreeUiHandler::TryGetLastPurchasedUpgrade() const {
  const auto& flights = Stairs().Config->SkillTreeTiers();
  for (int tier = static_cast<int>(flights.size()); tier-- > 0;)
    for (int step = static_cast<int>(flights[tier].UpgradeRewards.size()); step-- > 0;)
      for (auto position : {Bottom, Middle, Top}) {
        const auto& upgrade = flights[tier].UpgradeRewards[step].GetUpgrade(position);
        if (Stairs().GetUpgradeState(upgrade, tier, step, position) == State::Purchased)
          return {.Tier = tier, .Step = step, .Position = position};
      }
  return {};
}

// Where one is.

int SkillTreeUiHandler::GetFirstLockedTierStartStepIndex() const {
  int start = 0;
  for (const auto& tier : Stairs().Config->SkillTreeTiers()) {
    for (const auto& step : tier.UpgradeRewards)
      for (const auto* upgrade : step.GetAllUpgrades())
        if (Stairs().GetUpgradeState(*upgrade) == State::Locked) return start;
    start += static_cast<int>(tier.UpgradeRewards.size());
  }
  return -1;
}

const LayoutRect& SkillTreeUiHandler::GetStepUiTransform(int allStepsIndex) const {
  int left = allStepsIndex;
  for (const auto& tier : _tiers) {
    if (left < std::ssize(tier->Steps)) return *LayoutRect::Of(tier->Steps.at(left)->Owner());
    left -= static_cast<int>(tier->Steps.size());
  }
  throw ArgumentOutOfRange("allStepsIndex", allStepsIndex);
}

int SkillTreeUiHandler::CurrentStepIndex() const {
  if (auto place = Stairs().HasUpgradeAvailable()) return Stairs().GetAllStepsId(place.Tier, place.Step);
  if (int locked = GetFirstLockedTierStartStepIndex(); locked >= 0) return locked;
  return static_cast<int>(Stairs().Config->AllSteps().size()) - 1;
}

// With some of what is behind still in sight.
float SkillTreeUiHandler::TargetScrollPosition() const {
  constexpr int StepsBehind = 3;
  constexpr float Margin = 25;
  const auto& content = *_scrollRect->Content;
  float hidden = content.CurrentSize().x - _scrollRect->View().CurrentSize().x;
  if (hidden <= 0) return 0;
  const auto& anchor = GetStepUiTransform(std::max(0, CurrentStepIndex() - StepsBehind));
  float start = anchor.AreaIn(content).min.x - content.Area().min.x;
  return std::clamp((start - Margin) / hidden, 0.f, 1.f);
}

Routine SkillTreeUiHandler::ScrollToCurrentProgression() {
  constexpr float Delay = 0.2f, Duration = 0.5f;
  co_await RealSeconds(Delay);  // the flights have their places by then
  float start = _scrollRect->NormalizedPosition().x, target = TargetScrollPosition();
  for (float elapsed = 0; elapsed < Duration; elapsed += static_cast<float>(GameClock.realDelta)) {
    _scrollRect->Stop();
    _scrollRect->SetHorizontalPosition(
        start + (target - start) * MiscMath::EaseOutExpo(std::clamp(elapsed / Duration, 0.f, 1.f)));
    co_await NextFrame();
  }
  _scrollRect->SetHorizontalPosition(target);
  _scrollToCurrentProgressionCoroutine = {};
  if (!_upgrade) InitializeDescription();  // or the player has chosen meanwhile
}

}  // namespace game
