#include "game/floors/interactables/room_reward.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/currency_loot_drop_handler.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RoomReward);
REGISTER_TYPE(InteractableRoomReward);
REGISTER_TYPE(LootCapsulePedestal, engine::Animator, CurrencyLootDropHandler);

namespace {
constexpr double TimeToAppear = 0.3, TimeToSettle = 0.6, TimeToTake = 0.65;

void PlayLootAnimation(PlayerEntity& player, RoomRewardType type, School school) {
  switch (type) {
    case RoomRewardType::Skill:
    case RoomRewardType::BiElem:
      return player.PlaySkillLootAnimation();
    case RoomRewardType::Affix:
    case RoomRewardType::Passive:
      return player.PlayAffixLootAnimation(school);
    case RoomRewardType::MaxHp:
      return player.PlayUpgradeLootAnimation();
    default:
      return player.PlayGenericLootAnimation();
  }
}
}  // namespace

bool RoomRewardController::IsBeingTaken() const {
  return !HasBeenGranted && Interactable && Interactable->IsUsed;
}

void RoomReward::Initialize(School rewardSchool, const Ref<Sprite>& additionalIcon,
                            bool playApparitionAnimation, bool showInForeground,
                            const RoomRewardConfig* roomRewardConfig) {
  _interactableSchool = rewardSchool;
  SetSchool(rewardSchool);

  // A chest stands on the pedestal of its room, and moves it.
  if (auto* parent = Owner().Parent(); parent && parent->Parent())
    if (auto* pedestal = parent->Parent()->FindInChildren<LootCapsulePedestal>(Include::Active)) {
      _animators.push_back(pedestal->Animator);
      pedestal->RegisterRoomReward(this);
    }

  SetAnimationTrigger(playApparitionAnimation ? "Apparition" : "SpawnUnused");
  if (showInForeground)
    for (const auto& renderer : _spriteRenderers) renderer->SortingLayer = SortingLayer("Foreground");
  if (!roomRewardConfig) return;

  auto type = roomRewardConfig->RewardType();
  if (type == RoomRewardType::Resource) _additionalIcon->Sprite = additionalIcon;
  if (type == RoomRewardType::Skill || type == RoomRewardType::Affix)
    ShowRarity(roomRewardConfig->ValidRarities(), showInForeground);
}

// Only the best that it may be.
void RoomReward::ShowRarity(const std::vector<RarityBaseEnum>& rarities, bool showInForeground) {
  if (rarities.empty()) return;
  auto best = *std::ranges::max_element(rarities, {}, OrderOf);
  auto shown = std::ranges::find(_rarityAnimators, best, &RarityAnimator::_rarity);
  if (shown == _rarityAnimators.end() || !shown->_animator) return;
  auto& animator = *shown->_animator;
  animator.Owner().SetActive(true);
  _animators.push_back(&animator);
  if (showInForeground) animator.Get<SpriteRenderer>().SortingLayer = SortingLayer("Foreground");
}

void RoomReward::SetSchool(School school) {
  if (school == School::None) return;
  if (_schoolIcon) {
    _schoolIcon->Sprite = Constants::InGameSchoolIcon(school);
    _schoolIcon->Owner().SetActive(true);
  }
  for (auto* renderer : Owner().FindAll<SpriteRenderer>(Include::Active))
    if (renderer != _schoolIcon.Get())
      Constants::ColorThemes().SetSingleSchool(*renderer, school, false, false);
}

void RoomReward::SetAnimationTrigger(const std::string& trigger) {
  for (const auto& animator : _animators)
    if (animator->Owner().IsActive()) animator->SetTrigger(trigger);
}

void RoomReward::SetAdditionalIcon(const Ref<Sprite>& icon) {
  _additionalIcon->Sprite = icon;
  _additionalIcon->Owner().SetActive(true);
}

Routine RoomReward::PlayInteractionAnimation(RoomRewardType type) {
  auto player = CurrentPlayer();
  auto& fighter = *player->Fighter();
  fighter.Halt();
  Managers::PlayerInputs->CancelActionButtonsUsage();
  fighter.Direction->LookInDirection(Owner().Position() - fighter.Owner().Position(), false);

  InputsHold rest(UiInputsState::Base, NoActions);
  PlayLootAnimation(*player, type, _interactableSchool);
  SetAnimationTrigger("Use");
  co_await Managers::PlayerInputs->RestUiInputs(TimeToTake);
}

void InteractableRoomReward::Initialize(std::shared_ptr<RoomRewardController> rewardController,
                                        const Ref<AInventoryItemConfig>& resource,
                                        bool playApparitionAnimation) {
  RewardController = std::move(rewardController);
  StartRoutine(Appear(resource, playApparitionAnimation));
}

Routine InteractableRoomReward::Appear(Ref<AInventoryItemConfig> resource, bool playApparitionAnimation) {
  Managers::Fx->InstantiateStaticParticleInWorldSpace(_spawnParticles, _roomRewardParent->Position(),
                                                      _roomRewardParent->Rotation(),
                                                      {.SortingLayer = FxSpawnSortingLayer::Default});
  Sound::PlayOnce(_roomRewardSpawnSound);
  co_await Seconds(TimeToAppear);

  const auto& config = RewardController->Config;
  RoomReward = &Instantiate(*config.RewardObject().Load(), _roomRewardParent.Get()).Get<game::RoomReward>();
  RoomReward->Initialize(RewardController->RewardSchool, resource ? resource->PixelIcon() : nullptr,
                         playApparitionAnimation, false, &config);
  co_await Seconds(TimeToSettle);
  co_await Until([this] { return !IsHeldBack; });

  _playerInteractionTrigger->SetEnabled(true);
}

void InteractableRoomReward::OnInteractedWith() {
  if (IsUsed) return OnAlreadyUsed();
  IsUsed = true;
  StartRoutine(BeTaken());
}

Routine InteractableRoomReward::BeTaken() {
  _playerInteractionTrigger->SetEnabled(false);
  _playerCollisionCollider->Owner().SetActive(
      RoomReward->KeepColliderTriggerAfterInteraction());  // with its shadow
  Sound::PlayOnce(_roomRewardUseSound);
  co_await RoomReward->PlayInteractionAnimation(RewardController->Config.RewardType());
  Managers::Floor->FloorGenerator->GrantRoomReward(RewardController);
}

void LootCapsulePedestal::OnCreated() {
  Animator = &Get<engine::Animator>();
  _currencyLootDropHandler = &Get<CurrencyLootDropHandler>();
}

void LootCapsulePedestal::Initialize(const GeneratedLoots& loots) {
  for (const auto& loot : loots)
    _currencyLootDropHandler->AddItemToRegisteredLoot(loot.Item->Id(), loot.Amount);
}

void LootCapsulePedestal::DropLoot(std::function<void()> onLootProcessed) {
  StartRoutine(Drop(std::move(onLootProcessed)));
}

Routine LootCapsulePedestal::Drop(std::function<void()> onLootProcessed) {
  co_await _currencyLootDropHandler->DropRegisteredLootOverTimeHandler(std::move(onLootProcessed));
  if (_roomReward) _roomReward->SetAnimationTrigger("Used");
}

}  // namespace game
