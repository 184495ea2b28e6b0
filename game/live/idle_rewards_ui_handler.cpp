#include "game/live/idle_rewards_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/text/localized_text.h"
#include "game/core/managers.h"
#include "game/core/scenes/transform_extensions.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/live/idle_rewards_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(IdleRewardsUiHandler);
REGISTER_TYPE(IdleRewardCharacterLaneAnimationUiHandler);

namespace {
IdleRewardsController& Pot() { return *Managers::Progression->IdleRewards; }

Duration TimeBeforeClaim() {
  return Duration::OfMinutes(Pot().Config->MinDelayBetweenTwoClaims) - Pot().TimeSinceLastClaim();
}
}  // namespace

void IdleRewardsUiHandler::OnEnabled() {
  ShowPendingRewards();
  UpdateButtons();
  ShowCharacters();
  OnUpdate();
  _adventurerLevel->Initialize(Managers::Progression->AdventurerLevel());
  _shardsRate->Text =
      fmt::format("{}/{} ", Pot().GetShardsGenerationPerHour(),
                  Managers::Localization->GetTimeIndicatorLocalizedName(TimeIndicatorType::HoursShort));
}

void IdleRewardsUiHandler::OnUpdate() {
  _patrolTime->Text = TimeUtils::ToStringWithShortIndicators(Pot().CurrentGenerationTime());
}

void IdleRewardsUiHandler::ShowPendingRewards() {
  auto rewards = Pot().GetPendingRewards();
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *_pendingRewardsParent, _itemIconReference, static_cast<int>(rewards.size()));
  for (size_t i = 0; i < icons.size(); ++i) icons[i]->Initialize(rewards[i].first, rewards[i].second);
}

// Who is there keeps watch.

void IdleRewardsUiHandler::ShowCharacters() {
  const auto& guild = *Managers::Progression->Guild;
  auto place = [](const CharacterProgressionConfig& character, SceneObject& slot) {
    if (auto animation = character.IdleRewardsCharacterAnimation.Load()) Instantiate(*animation, &slot);
  };
  ClearChildren(*_defaultCharacterSlot, true);
  for (const auto& slot : _laneSlots) ClearChildren(*slot, true);

  const auto& first = guild.Config->DefaultCharacter;
  place(*first, *_defaultCharacterSlot);
  auto lane = _laneSlots.begin();
  for (const auto& [id, character] : guild.Characters)
    if (character->Config->IsPlayableClass && character->IsUnlocked() && character->Config != first &&
        lane != _laneSlots.end())
      place(*character->Config, **lane++);
}

void IdleRewardsUiHandler::OnDisabled() {
  if (!Managers::Progression || !Managers::Progression->Guild) return;
  for (const auto& [id, character] : Managers::Progression->Guild->Characters)
    character->Config->IdleRewardsCharacterAnimation.Release();
}

void IdleRewardsUiHandler::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  auto characters = AllAuthored<CharacterProgressionConfig>();
  auto playable = std::ranges::count_if(characters, &CharacterProgressionConfig::IsPlayableClass);
  if (playable - 1 > std::ssize(_laneSlots)) tell("_laneSlots has no place for each character");
}

// Buttons.

void IdleRewardsUiHandler::UpdateButtons() {
  if (TimeBeforeClaim() > Duration()) {
    StopRoutine(_countdown);
    _countdown = StartRoutine(UpdateRemainingTimeBeforeClaim());
  } else {
    _claimButton->InitializeContentWithText(TextOf(BasicCallToActions::Claim),
                                            !Pot().GetPendingRewards().empty());
  }
  UpdateBoostButton();
}

Routine IdleRewardsUiHandler::UpdateRemainingTimeBeforeClaim() {
  for (Duration left; (left = TimeBeforeClaim()) > Duration(); co_await Seconds(1))
    _claimButton->InitializeContentWithText(
        TextOf(BasicCallToActions::RemainingTime) + " " + TimeUtils::ToStringWithTimerStyle(left), false);
  UpdateButtons();
}

void IdleRewardsUiHandler::UpdateBoostButton() {
  int hours = Pot().Config->RewardsBoostTime / 60;
  auto text = WithKeyword(TextOf(BasicCallToActions::RewardsBoost), "boostDuration", std::to_string(hours));
  if (const auto* cost = Pot().GetNextBoostCost(); !cost)
    _boostButton->InitializeContentWithText(text, false);
  else if (cost->PurchaseMethod() == PurchaseMethod::WatchAd)
    _boostButton->InitializeWatchAdsButton(text, true);
  else if (cost->PurchaseMethod() == PurchaseMethod::InGameCurrency)
    _boostButton->InitializeContentWithTextAndCurrency(text, cost->ResourcesCost().Resource()->Id(),
                                                       cost->ResourcesCost().Cost(), true, false);
  _boostsLeft->Text =
      fmt::format("{}/{} {}", Pot().GetRemainingBoostsAmount(), Pot().Config->RewardBoostsConfig.size(),
                  TextOf(BasicCallToActions::Available));
}

void IdleRewardsUiHandler::OnClaim() {
  Pot().ClaimPendingRewards();
  ShowPendingRewards();
  UpdateButtons();
}

// Whoever closes what he got and goes on pressing doesn't mean to pay once more.
void IdleRewardsUiHandler::OnBoost() {
  const auto* cost = Pot().GetNextBoostCost();
  bool isPaid = cost && cost->PurchaseMethod() == PurchaseMethod::InGameCurrency;
  if (!isPaid || !std::exchange(_hasPaidForBoost, true)) return Boost();
  Managers::GlobalUi->OpenYesNoPopup(_boostAgain.Text(),
                                     [self = Ref(this)] {
                                       if (self) self->Boost();
                                     },
                                     {});
}

void IdleRewardsUiHandler::Boost() {
  Pot().UseRewardBoost([self = Ref(this)] {
    if (self && self->Owner().IsActive()) self->UpdateButtons();  // an ad ends when it likes
  });
}

// Somebody at the Pot.

void IdleRewardCharacterLaneAnimationUiHandler::OnEnabled() {
  _secondsBeforeNextPlay = Random::Range(0.f, 3.5f);
}

void IdleRewardCharacterLaneAnimationUiHandler::OnUpdate() {
  _secondsBeforeNextPlay -= GameClock.delta;
  if (_secondsBeforeNextPlay >= 0) return;
  _characterAnimator->SetTrigger("Animation");
  _monsterAnimator->SetTrigger("Animation");
  _secondsBeforeNextPlay = Random::Range(8.f, 12.f);
}

}  // namespace game
