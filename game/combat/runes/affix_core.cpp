#include "game/combat/runes/affix_core.h"

#include "engine/crash_log.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AffixConfig);
REGISTER_TYPE(AffixesDataTable);
REGISTER_TYPE(AffixBehaviour);
REGISTER_TYPE(AffixCore);

void AffixBehaviour::OnCreated() {
  for (auto* effect : Owner().FindAll<CombatEffect>()) _effects.push_back(effect);
}

bool AffixBehaviour::StartBehaviour(const Ref<FighterEntity>& caster, Ref<FighterEntity> target,
                                    const OriginPtr& origin) {
  if (_overrideTarget)
    if (auto other = OtherTarget(*caster)) target = other;
  if (!CanApply(caster, target, origin)) return false;
  EffectApplication application{caster, target, origin, {}};
  if (_delay > 0)
    StartRoutine(StartLater(application));
  else
    EffectChain::Run(*this, _effects, application);
  return true;
}

Routine AffixBehaviour::StartLater(EffectApplication application) {
  co_await Seconds(_delay);
  EffectChain::Run(*this, _effects, application);
}

Ref<FighterEntity> AffixBehaviour::OtherTarget(const FighterEntity& caster) const {
  auto enemies = TargetSelectionUtils::GetPotentialTargets(
      caster.Torso(), TargetSelectionUtils::OppositeTeams(caster.Team), 0, _maxDistanceToTarget);
  return enemies.empty() ? nullptr : enemies[static_cast<size_t>(_closestEnemyRank) % enemies.size()];
}

bool AffixBehaviour::CanApply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                              const OriginPtr& origin) const {
  switch (_applyConditions) {
    case AffixApplyConditions::None:
      return true;
    case AffixApplyConditions::SkillHitIsCritical:
      return origin->HitDescription && origin->HitDescription->IsCriticalHit;
    case AffixApplyConditions::StackAmountCaster:
      return HasStacks(caster, caster);
    case AffixApplyConditions::StackAmountTarget:
      return target && HasStacks(caster, target);
  }
  throw ArgumentOutOfRange("_applyConditions", _applyConditions);
}

bool AffixBehaviour::HasStacks(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& carrier) const {
  int stacks = StacksOn(carrier, *_status.GetStatus(caster));
  return stacks >= _minStackAmount && stacks <= _maxStackAmount;
}

void AffixBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_applyConditions == AffixApplyConditions::StackAmountCaster ||
      _applyConditions == AffixApplyConditions::StackAmountTarget)
    _status.CheckThatItPicks("_status", tell);
}

void AffixCore::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& linked : _linkedStatus) linked.CheckThatItPicks("_linkedStatus", tell);
}

// Its template is counted and described by the same id.
void AffixConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_id.empty()) tell("an affix needs an _id");
  auto affix = _affix.Load();
  if (!affix)
    tell("_affix names no template");
  else if (affix->Id() != _id)
    tell("its template has another _id");
}

void AffixCore::OnCreated() {
  auto collect = [](const Ref<SceneObject>& parent, Behaviours& behaviours) {
    if (parent)
      for (auto* behaviour : parent->FindAll<AffixBehaviour>()) behaviours.push_back(behaviour);
  };
  collect(_preSkillBehavioursParent, _preSkillBehaviours);
  collect(_onHitBehavioursParent, _onHitBehaviours);
  collect(_postSkillBehavioursParent, _postSkillBehaviours);
}

std::vector<Ref<StatusCore>> AffixCore::GetLinkedStatuses(const Ref<FighterEntity>& fighter) const {
  std::vector<Ref<StatusCore>> statuses;
  for (const auto& status : _linkedStatus) statuses.push_back(status.GetStatus(fighter));
  return statuses;
}

// What an affix does begins a chain of its own: its hits don't call the skill's hooks again.
void AffixCore::PreSkillStartBehaviour(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                       const OriginPtr&) {
  auto attributes = caster->Attributes.GetSnapshot();
  Start(_preSkillBehaviours, caster, target,
        std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{Context}, nullptr, attributes));
  _onHitCounter = 0;
}

void AffixCore::OnSkillHitBehaviour(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                    const std::shared_ptr<const HitDescription>& hit,
                                    const OriginPtr& skillOrigin) {
  if (_affixType == AffixType::OnFirstHit && _onHitCounter != 0) return;
  Vec2 place = target->Torso();
  auto origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{Context}, hit,
                                                         skillOrigin->AttributesSnapshot, 0.0f, Vec2(),
                                                         _id + "_" + skillOrigin->OriginId);
  if (Start(_onHitBehaviours, caster, target, origin)) Managers::Fx->ShowRune(AffixSchool(), place);
  ++_onHitCounter;
}

void AffixCore::PostSkillEndBehaviour(Ref<FighterEntity> caster, const OriginPtr& skillOrigin) {
  Start(_postSkillBehaviours, caster, caster,
        std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{Context}, nullptr,
                                                 skillOrigin->AttributesSnapshot));
}

bool AffixCore::Start(const Behaviours& behaviours, const Ref<FighterEntity>& caster,
                      const Ref<FighterEntity>& target, const OriginPtr& origin) const {
  CrashLog::SetKey("Last affix triggered", Owner().Name);
  bool hasStarted = false;
  for (const auto& behaviour : Behaviours(behaviours))
    if (behaviour)
      Guarded(behaviour.Get(), "an affix",
              [&] { hasStarted |= behaviour->StartBehaviour(caster, target, origin); });
  return hasStarted;
}

AffixContext::AffixContext(Ref<FighterEntity> caster, Ref<game::AffixConfig> affixConfig, int scalingLevel)
    : CombatEffectsApplierContext(caster, CombatEffectsApplierType::Affix, scalingLevel),
      AffixConfig(affixConfig),
      Affix(affixConfig->Affix()) {
  Affix->Config = affixConfig;
}

void AffixContext::InstantiateApplier() {
  Affix = Instantiate(Affix->Owner(), &Caster()->Skills->Owner()).Find<AffixCore>();
  Affix->Context = shared_from_this();
  Affix->Config = AffixConfig;
}

AffixContextPtr AffixContext::Copy(bool instantiateApplier) const {
  auto copy = std::make_shared<AffixContext>(Caster(), AffixConfig, ScalingLevel());
  if (instantiateApplier) copy->InstantiateApplier();
  return copy;
}

std::string AffixContext::GetDescription(Ref<FighterEntity> fighter) const {
  auto type = Affix->AffixType();
  std::string moment = fmt::format("<sprite index={}>", static_cast<int>(type));
  if (Managers::Localization) moment += Managers::Localization->GetAffixTypeLocalizedName(type);
  return DescriptionUtils::InsertStatuses(
      DescriptionUtils::UseTextColor(moment, TextColorsType::PrimaryWhite) + " " +
          CombatEffectsApplierContext::GetDescription(fighter),
      Affix->GetLinkedStatuses(fighter), true);
}

}  // namespace game
