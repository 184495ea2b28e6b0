#include "game/combat/statuses/status_core.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_behaviour.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fighter_status_icons_handler.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StatusCore);

namespace {
std::string FighterState(const char* role, const Ref<FighterEntity>& fighter) {
  return fmt::format(" {}: {}. IsDead: {}.", role, fighter ? fighter->Name() : "",
                     fighter ? fmt::to_string(fighter->IsDead()) : "");
}
}  // namespace

void StatusCore::InitializeInstance(const StatusContextPtr& context) {
  _context = context;
  Owner().SetParent(&context->Target()->Owner());
  Owner().SetLocalPosition({});
  if (!_behaviours.empty()) return;
  for (auto* behaviour : Owner().FindAll<StatusBehaviour>()) {
    behaviour->BelongTo(*this);
    _behaviours.push_back(behaviour);
  }
}

void StatusCore::ApplyStatus(const OriginPtr& origin) {
  _isApplied = true;
  int generation = ++_applicationGeneration;
  try {
    StartApplication(origin, generation);
  } catch (...) {
    ReportFailure("Failed to apply status.", FighterState("Caster", _context ? _context->Caster() : nullptr));
  }
}

// Each step may end the status, or even apply it anew.
void StatusCore::StartApplication(const OriginPtr& origin, int generation) {
  // Only who began a chain and who ended it is ever asked for. With all of those between, statuses that renew
  // each other would never be freed.
  std::vector<ContextPtr> contexts;
  if (auto first = origin ? origin->OriginalApplierContext() : nullptr) contexts.push_back(first);
  contexts.push_back(_context);
  auto caster = _context->Caster();
  auto ownOrigin = std::make_shared<EffectsOriginExtraData>(
      std::move(contexts), origin ? origin->HitDescription : nullptr,
      caster ? caster->Attributes.GetSnapshot() : AttributesSnapshot());

  _toldStacks = _context->CurrentStacksAmount();
  // Before any of them starts: one may end the status at once, and then others act at its end.
  for (const auto& behaviour : _behaviours) behaviour->SetOrigin(ownOrigin);
  for (const auto& behaviour : _behaviours) {
    if (!IsApplicationActive(generation)) return;
    behaviour->StartBehaviour(generation);
  }

  auto target = _context ? _context->Target() : nullptr;
  auto isSeen = [&] { return IsApplicationActive(generation) && !target->IsDead(); };
  if (ShowStatusAboveFighter && isSeen() && target->StatusIcons) target->StatusIcons->AddStatusIcon(_context);
  if (ShowParticleSystemFx && isSeen()) ShowParticles(*target);
  if (ShowFxOnStatusApply && isSeen()) PlayFxClips();
}

void StatusCore::UpdateParameters(const OriginPtr& origin) {
  if (!_isApplied || !_context) return;
  auto applier = origin ? origin->OriginalApplierContext() : nullptr;
  _context->SetScalingLevel(std::max(_context->ScalingLevel(), applier ? applier->ScalingLevel() : 0));
  try {
    if (!TellBehaviours(&StatusBehaviour::UpdateParameters)) return;
    bool isTimeForFx = GameClock.now - _lastFxOnStatusApplyTime > DelayBetweenTwoFxClips;
    if (ShowFxOnStatusApply && ShowFxOnStatusReapply && isTimeForFx) PlayFxClips();
    UpdateParticleSystemFx();
  } catch (...) {
    ReportFailure("Failed to update status parameters.");
  }
}

void StatusCore::TellOfLostStacks() {
  if (!_isApplied || !_context) return;
  int stacks = _context->CurrentStacksAmount();
  if (stacks <= 0 || stacks >= _toldStacks) return;
  try {
    TellBehaviours(&StatusBehaviour::LoseStacks);
  } catch (...) {
    ReportFailure("Failed to update status parameters.");
  }
}

// False when one of them ended the application. The others aren't told then.
bool StatusCore::TellBehaviours(StacksNews news) {
  int generation = _applicationGeneration;
  _toldStacks = _context->CurrentStacksAmount();
  for (const auto& behaviour : _behaviours)
    if (!IsApplicationActive(generation) ||
        !((*behaviour).*news)(_context->CurrentStacksAmount(), _context->ScalingLevel()))
      return false;
  return true;
}

void StatusCore::ReportFailure(const char* what, const std::string& more) const {
  Log::Error(fmt::format("{} StatusCore: {}. Context: {}.{}{}", what, Owner().Name,
                         _context ? _context->OriginApplierContext().AnalyticsName() : "", more,
                         FighterState("Target", _context ? _context->Target() : nullptr)));
  ReportError(this, "a status");
}

void StatusCore::RemoveStatus() {
  if (!std::exchange(_isApplied, false)) return;
  for (const auto& behaviour : _behaviours) behaviour->CancelBehaviour();
  for (const auto& behaviour : _behaviours) {
    if (!_context) break;  // what one did at its end made a full pool take this status back
    Guarded(behaviour.Get(), "the end of a status", [&] { behaviour->StopBehaviour(); });
  }
  _particleSystem.Stop();
}

void StatusCore::ReleaseStatus() {
  if (!ReleaseToPool() && !IsPoolBound()) Destroy(Owner());
}

void StatusCore::OnPoolCheckout() {
  if (!_context || !_context->Target())
    throw OperationInvalid(fmt::format(
        "Pooled status '{}' requires a valid context and target before activation.", Owner().Name));
}

// Also when a full pool takes it back while its target still has it.
void StatusCore::OnPoolRelease() {
  RemoveStatus();
  auto context = std::exchange(_context, nullptr);
  auto target = context ? context->Target() : nullptr;
  if (target && target->Statuses) target->Statuses->ForgetReleasedStatus(context);
  for (const auto& behaviour : _behaviours) behaviour->ResetBehaviour();
}

void StatusCore::ShowParticles(const FighterEntity& target) {
  if (!FxParticleSystemAsset.HasKey())
    throw OperationInvalid(
        fmt::format("Status '{}' does not have a valid Addressable particle FX reference.", Owner().Name));
  if (!Managers::PooledEntities)
    throw OperationInvalid(fmt::format(
        "Status '{}' requires an initialized PooledEntitiesManager to show its particle FX.", Owner().Name));
  _particleSystem.Show(FxParticleSystemAsset, target.GraphicsCenterTransform(FxParticleSystemHeight),
                       _context->CurrentStacksAmount());
}

void StatusCore::PlayFxClips() {
  _lastFxOnStatusApplyTime = GameClock.now;
  Managers::Fx->InstantiateStaticParticleInTransform(
      FxClips, _context->Target()->GraphicsCenterTransform(FxClipHeight), {});
}

void StatusCore::UpdateParticleSystemFx() {
  if (_isApplied) _particleSystem.UpdateStacks(_context->CurrentStacksAmount());
}

std::vector<School> StatusCore::Schools() const {
  if (_secondarySchool == School::None) return {_school};
  return {_school, _secondarySchool};
}

std::vector<Ref<StatusCore>> StatusCore::GetLinkedStatuses(Ref<FighterEntity> fighter) const {
  std::vector<Ref<StatusCore>> statuses;
  for (const auto& linked : _linkedStatus) statuses.push_back(linked.GetStatus(fighter));
  return statuses;
}

std::string StatusCore::Description() const {
  return GetDescription(_context ? _context->Caster() : nullptr);
}

std::string StatusCore::Describe(Ref<FighterEntity> fighter, bool withFullNames,
                                 const ICombatEffectsApplierContext* context) const {
  float bonus = 1;
  if (fighter && _benefitsFromBonusStatusDuration)
    bonus = fighter->Attributes[AttributeType::BonusStatusDuration] / 100;
  auto text = DescriptionUtils::InsertTokens(_description.Text(), DescriptionSubTokens(fighter), context);
  text = DescriptionUtils::InsertStatusDuration(text, _duration * bonus, _benefitsFromBonusStatusDuration);
  return DescriptionUtils::InsertStatuses(text, GetLinkedStatuses(fighter), withFullNames);
}

std::vector<DescriptionToken> StatusCore::DescriptionSubTokens(Ref<FighterEntity> fighter) const {
  const auto& described = _usePooledEntitiesForStatus ? *_statusAssetReference.Load() : Owner();
  std::vector<DescriptionToken> tokens;
  // Two statuses that give each other also describe each other: each is described once.
  static std::vector<std::string> underWay;
  if (Contains(underWay, _id)) return tokens;
  underWay.push_back(_id);
  struct Leave {
    ~Leave() { underWay.pop_back(); }
  } leave;
  for (auto* token : described.FindAll<IDescriptionToken>()) tokens.push_back(TokenOf(token));
  for (auto* part : described.FindAll<IDescribableSubItem>())
    if (part != described.Find<StatusCore>())
      std::ranges::move(part->DescriptionSubTokens(fighter), std::back_inserter(tokens));
  return tokens;
}

ContextPtr StatusCore::DescribedOnPlayer(int scalingLevel) const {
  auto fighter = CurrentPlayerFighter();
  return std::make_shared<StatusContext>(fighter, fighter, Owner().Find<StatusCore>(), nullptr, scalingLevel,
                                         1, -1.f);
}

void StatusCore::CheckThatItOutlivesItsFighter(const Component& part,
                                               const FunctionRef<const std::string&>& tell) {
  auto* status = part.Owner().FindInParents<StatusCore>();
  if (status && status->_removeStatusOnFighterDeath)
    tell("never comes into its own in a status with _removeStatusOnFighterDeath");
}

void StatusCore::CheckThatItLasts(const AssetRef<StatusCore>& status,
                                  const FunctionRef<const std::string&>& tell) {
  if (!status.HasKey())
    tell("a status of the player is missing");
  else if (status->_usePooledEntitiesForStatus)
    tell(status.Key() + " comes from a pool, and would be lost in the next area");
}

void StatusCore::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_id.empty()) tell("a status needs an _id");
  if (_usePooledEntitiesForStatus) {
    auto pooled = _statusAssetReference.Load();
    auto* status = pooled ? pooled->Find<StatusCore>() : nullptr;
    if (!status || status->_id != _id) tell("_statusAssetReference is not the same status");
  }
  for (const auto& linked : _linkedStatus) linked.CheckThatItPicks("_linkedStatus", tell);
  for (auto* behaviour : Owner().FindAll<StatusBehaviour>())
    if (auto* parent = behaviour->Owner().Parent(); parent && parent->FindInParents<StatusBehaviour>())
      tell(behaviour->Name() + " has its own effects, but whatever stands above it sets them off, too");
  if (ShowParticleSystemFx) {
    auto particles = FxParticleSystemAsset.Load();
    if (!particles || !particles->Find<AStatusParticleFx>())
      tell("FxParticleSystemAsset is no effect of a status");
  }
}

}  // namespace game
