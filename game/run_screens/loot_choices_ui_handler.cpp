#include "game/run_screens/loot_choices_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "game/run_screens/describable_item_tooltip_ui_handler.h"
#include "game/run_screens/linked_statuses_ui_handler.h"
#include "game/run_screens/loot_element_screens.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(LootChoiceUiHandler);
REGISTER_TYPE(LootChoicesUiHandler);

// A card.

void LootChoiceUiHandler::SetId(int index) {
  _selectionButton->InitializeId(fmt::format("LootChoice_{}", index));
}

void LootChoiceUiHandler::Initialize(RarityBaseEnum rarity, int index) {
  _item.reset();
  tooltip->ShowUnknownDescription(rarity);
  LockChoices();
  SetId(index);
  animator->Play("Small");
}

void LootChoiceUiHandler::ShowLootChoice(int index, const ItemPtr& item, LootChoicesUiHandler& owner) {
  _item = item;
  _lootChoicesUiHandler = &owner;
  SetId(index);
  tooltip->ShowItemDescription(*item);
  _linkedStatuses->SetControllerInputsActive(false);
  animator->Play("SmallToBig");
}

void LootChoiceUiHandler::LockChoices() { _selectionButton->SetUsable(false); }
void LootChoiceUiHandler::UnlockChoices() { _selectionButton->SetUsable(true); }

void LootChoiceUiHandler::OnChoiceSelected() {
  if (_lootChoicesUiHandler->OnChoiceSelected(_item))
    Managers::Fx->DisplayFullscreenHighlightRarityFx(*_bigFxParent, _bigFxParent->Position(), _item->Rarity(),
                                                     true);
}
void LootChoiceUiHandler::OnPlayRarityReveal(RarityBaseEnum rarity) {
  tooltip->PlayRarityRevealAnimation(rarity);
}
void LootChoiceUiHandler::OnPlayItemReveal(RarityBaseEnum rarity) {
  tooltip->PlayItemRevealAnimation(rarity);
}

void LootChoiceUiHandler::OnSelect() { _linkedStatuses->SetControllerInputsActive(true); }
void LootChoiceUiHandler::OnDeselect() {
  _linkedStatuses->SetControllerInputsActive(false);
  if (_item) _linkedStatuses->HideStatusDetails();
}
void LootChoiceUiHandler::OnSubmit() { _selectionButton->Button()->Click(); }

// The screen.

namespace {

// Of several that are equally rare, the first.
RarityBaseEnum HighestRarityOf(const std::vector<LootChoiceUiHandler::ItemPtr>& items) {
  return (*std::ranges::max_element(items, {}, [](const auto& item) { return OrderOf(item->Rarity()); }))
      ->Rarity();
}

constexpr double BetweenStages = 0.66;
constexpr double TimeToLook = 0.9;                 // whoever still taps would take a card that he hasn't read
constexpr float WideCard = 540, NarrowCard = 435;  // so that four fit

}  // namespace

float LootChoicesUiHandler::GetRandomTimeBasedOnRarity(RarityBaseEnum rarity) {
  bool isRare = rarity == RarityBaseEnum::Legendary || rarity == RarityBaseEnum::Mythic;
  return isRare ? RandomRange(1.f, 1.25f) : 1;
}

void LootChoicesUiHandler::Initialize(std::vector<ItemPtr> items, Action onChoiceSelected,
                                      int remainingRerolls, bool playRevealAnimation,
                                      RandomRunUpgradeCategory category) {
  _onChoiceSelected = std::move(onChoiceSelected);
  _remainingRerollsAmount = remainingRerolls;
  _randomRunUpgradeCategory = category;
  SetShown(_watchAdButton, false);
  SetShown(_remainingRerollsText, false);
  StopRoutine(_display);
  _taken = nullptr;
  _faceDown.clear();
  if (items.empty()) {  // nobody could leave
    ViewOf(*this).Close();
    if (_onChoiceSelected) _onChoiceSelected();
    return;
  }
  _rarity = items.front()->Rarity();
  _faceDown = items;
  _display = StartRoutine(Display(std::move(items), playRevealAnimation));
}

// Whatever hid the screen has ended the turning of its cards, and nobody could take one.
void LootChoicesUiHandler::OnEnabled() {
  if (_faceDown.empty()) return;
  StopRoutine(_display);
  _display = StartRoutine(Display(_faceDown, false));
}

// In real time: fights may have slowed the game.
Routine LootChoicesUiHandler::Display(std::vector<ItemPtr> items, bool playRevealAnimation) {
  auto highest = HighestRarityOf(items);
  int amount = static_cast<int>(items.size());
  auto cards = UiUtils::EnsureChildrenElementsAmount<LootChoiceUiHandler>(*_choicesParent, amount);
  _choices.assign(cards.begin(), cards.end());
  for (auto* card : cards) LayoutRect::Of(card->Owner())->Size.x = amount > 3 ? NarrowCard : WideCard;
  for (int i = 0; i < amount; ++i) _choices[i]->Initialize(RarityBaseEnum::Common, i);
  Sound::PlayOnce(_wooshSound);

  if (playRevealAnimation && !Managers::Settings->GetSkipLootAnimationStatus())
    co_await ClimbRarities(highest);
  co_await RealSeconds(GetRandomTimeBasedOnRarity(highest));

  for (int i = 0; i < amount; ++i) {
    _choices[i]->ShowLootChoice(i, items[i], *this);
    _choices[i]->OnPlayItemReveal(highest);
    Managers::SoundManager->PlayRewardEquippedSound();
  }
  co_await RealSeconds(TimeToLook);
  _faceDown.clear();
  if (_remainingRerollsAmount > 0) {
    _watchAdButton->Owner().SetActive(true);
    _watchAdButton->InitializeWatchAdsButton(TextOf(BasicCallToActions::Reroll), true);
    SetShown(_remainingRerollsText, true);
    _remainingRerollsText->Text =
        fmt::format("{}/{}", _remainingRerollsAmount,
                    Managers::Run->RunSetup->RunRandomUpgrades->Config().RerollAmount());
  }
  SetLocked(false);
  _choices.front()->Get<Selectable>().Select();
}

// From stage to stage it could still become better.
Routine LootChoicesUiHandler::ClimbRarities(RarityBaseEnum highest) {
  struct Stage {
    RarityBaseEnum Rarity;
    double TimeToSeeIt;
  };
  if (highest != RarityBaseEnum::Common) co_await RealSeconds(BetweenStages);
  for (auto [rarity, timeToSeeIt] : {Stage{RarityBaseEnum::Rare, 0.2}, Stage{RarityBaseEnum::Epic, 0.35}}) {
    if (OrderOf(highest) <= OrderOf(rarity)) break;
    RevealRarity(rarity);
    co_await RealSeconds(timeToSeeIt);
    Sound::PlayOnce(_wooshSound);
    co_await RealSeconds(BetweenStages);
  }
  RevealRarity(highest);
}

void LootChoicesUiHandler::RevealRarity(RarityBaseEnum rarity) {
  for (const auto& choice : _choices) choice->OnPlayRarityReveal(rarity);
  Managers::SoundManager->PlayLootChoiceRaritySound(rarity);
}

bool LootChoicesUiHandler::OnChoiceSelected(const ItemPtr& selectedChoice) {
  if (_taken) return false;
  SetLocked(true);
  _taken = selectedChoice;
  ViewOf(*this).StartFlow(HandOnTaken());
  return true;
}

void LootChoicesUiHandler::SetLocked(bool isLocked) {
  for (const auto& choice : _choices) isLocked ? choice->LockChoices() : choice->UnlockChoices();
  _watchAdButton->SetUsable(!isLocked);
}

void LootChoicesUiHandler::OnWatchAdButtonClicked() {
  SetLocked(true);
  Managers::Ads->ShowRewardedAd(
      AdsManager::RerollLootChoice,
      [screen = Ref(this)] {
        if (screen) screen->Reroll();
      },
      [screen = Ref(this)] {
        if (screen) screen->SetLocked(false);
      });
}

void LootChoicesUiHandler::Reroll() {
  auto cards = Managers::Run->RunSetup->RunRandomUpgrades->GenerateRerolledRunRandomUpgrades(
      _randomRunUpgradeCategory, _rarity, static_cast<int>(_choices.size()));
  Managers::SaveManager
      ->UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();  // an ad has paid for them
  Initialize({cards.begin(), cards.end()}, _onChoiceSelected, 0, false, _randomRunUpgradeCategory);
}

Routine LootChoicesUiHandler::HandOnTaken() {
  co_await Seconds(BetweenStages);
  auto taken = std::exchange(_taken, nullptr);
  if (!taken) co_return;  // there are new cards
  ViewOf(*this).Close();
  HandOn(taken);
}

namespace {
template <class Screen>
Screen& Open(LuiViewType type) {
  Managers::GlobalUi->ShowSceneView(type);
  return Managers::GlobalUi->GetSceneView(type).Owner().GetInChildren<Screen>();
}
}  // namespace

// Each kind of thing finds its place in its own way.
void LootChoicesUiHandler::HandOn(const ItemPtr& choice) {
  auto loot = CurrentPlayer()->Loot();
  auto onProcessed = _onChoiceSelected;
  auto skill = std::dynamic_pointer_cast<SkillContext>(choice);
  if (auto bonus = std::dynamic_pointer_cast<IRunBonusController>(choice)) {
    loot->GrantRunBonus(bonus, onProcessed);
  } else if (skill && skill->SkillType == SkillType::BiElem) {
    Open<BiElemLootUiHandler>(LuiViewType::BiElemLoot).Initialize(skill, [=](const SkillContextPtr& biElem) {
      loot->EquipBiElem(biElem, onProcessed);
    });
  } else if (auto combat = std::dynamic_pointer_cast<ICombatEffectsApplierContext>(choice)) {
    loot->ObtainCombatEffectsApplier(onProcessed, combat);
  } else if (auto* passive = dynamic_cast<PassiveConfig*>(choice.get())) {
    Open<PassiveLootUiHandler>(LuiViewType::PassiveLoot)
        .Initialize(passive,
                    [=](const Ref<PassiveConfig>& taken) { loot->EquipPassive(taken, onProcessed); });
  }
}

}  // namespace game
