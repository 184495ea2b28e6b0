#include "game/floors/interactables/attribute_pillar.h"

#include <fmt/format.h>

#include <utility>

#include "engine/log.h"
#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/attribute_type.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/texts/string_extensions.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StatPillarInfusion);
REGISTER_TYPE(AttributePillar);

namespace {
constexpr double OthersFade = 1, InfusionFlows = 0.5, PillarGlows = 0.5;  // seconds
}  // namespace

void StatPillarInfusion::Initialize(AttributePillar& pillar, School school, bool isMainSchool) {
  _associatedPillar = &pillar;
  InfusionSchool = school;
  IsMainSchool = isMainSchool;
  _schoolImage->Sprite = Constants::UiSchoolIconColor(school);
  Constants::ColorThemes().SetSingleSchool(*_spriteRenderer, school, false, true);
  _textUi->Text = pillar.GetAttributeIncreaseText(school, isMainSchool);
}

void StatPillarInfusion::OnInfusionSelected(bool isTheOneSelected) {
  Trigger(isTheOneSelected ? "Use" : "Deactivated");
  OnPlayerExitInteractRange();
  _interactionType = PlayerInteractionType::None;
}

void StatPillarInfusion::OnInteractedWith() { _associatedPillar->OnInfusionSelected(*this); }

void StatPillarInfusion::OnPlayerEnterInteractRange() {
  SingleUseActionButtonInteractable::OnPlayerEnterInteractRange();
  _tooltip->SetActive(CanBeInteractedWith());
}
void StatPillarInfusion::OnPlayerExitInteractRange() {
  SingleUseActionButtonInteractable::OnPlayerExitInteractRange();
  _tooltip->SetActive(false);
}

void AttributePillar::OnCreated() {
  for (const auto& [school, affinity] : Managers::Run->RunSetup->SchoolsAffinities)
    _availableSchools.push_back(school);
  for (size_t i = 0; i < _infusions.size(); ++i)
    if (i < _availableSchools.size()) {
      _infusions[i]->Initialize(*this, _availableSchools[i], i == 0);
    } else {
      Log::Warning("The run has fewer schools than its pillar");
      _infusions[i]->Owner().SetActive(false);
    }
  _loopSoundInstance = Sound::Current().Create(_loopSound);
  if (_loopSoundInstance) _loopSoundInstance->Start();
}

void AttributePillar::StopLoop() {
  if (auto loop = std::exchange(_loopSoundInstance, nullptr)) loop->LetGo();
}

void AttributePillar::OnInfusionSelected(StatPillarInfusion& chosen) {
  if (IsUsed) return;
  IsUsed = chosen.IsUsed = true;
  StopLoop();
  StartRoutine(Infuse(&chosen));
}

Routine AttributePillar::Infuse(Ref<StatPillarInfusion> chosen) {
  auto player = CurrentPlayer();
  auto& fighter = *player->Fighter();
  auto school = chosen->InfusionSchool;
  Managers::GameMetrics->HandleEvent(GameMetricType::UsedAttributePillar,
                                     UsedAttributePillarGameMetricSpecifications(school));
  fighter.Halt();
  fighter.ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  for (const auto& infusion : _infusions)
    if (infusion != chosen) infusion->OnInfusionSelected(false);
  Sound::PlayOnce(_pillarInteractSound);
  co_await Seconds(OthersFade);

  chosen->OnInfusionSelected(true);
  player->PlayInfusionAnimation(school);
  co_await Seconds(InfusionFlows);

  Constants::ColorThemes().SetSingleSchool(*_schoolFxSpriteRenderer, school, false, true);
  Trigger("Use");
  co_await Seconds(PillarGlows);

  GainAttributeFromSchool(fighter, school, chosen->IsMainSchool);
  fighter.ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  _selectedSchool = school;
}

std::string AttributePillar::GetAttributeIncreaseText(School school, bool isMainSchool) const {
  auto name = Colored(Managers::Localization->GetSchoolLocalizedName(school),
                      Constants::ColorThemes().ThemeOf(school).PrimaryMedium);
  return fmt::format("{}\n+{}% {}", name, BonusOf(isMainSchool),
                     AttributeType::GetSchoolDamageBonusAttributeFromSchool(school)->LocalizedName());
}

void AttributePillar::GainAttributeFromSchool(FighterEntity& fighter, School school,
                                              bool isMainSchool) const {
  fighter.Attributes.AddToMultiplicativeModifiers(
      *AttributeType::GetSchoolDamageBonusAttributeFromSchool(school), 1 + BonusOf(isMainSchool) / 100,
      ModifierLifetime::Permanent);
}

void AttributePillar::OnInteractedWith() {
  if (_selectedSchool == School::None) return;
  _schoolIconSpeechBubbleIcon->Sprite = Constants::UiSchoolIconColor(_selectedSchool);
  DisplaySpeechBubble(
      GetAttributeIncreaseText(_selectedSchool, _selectedSchool == _availableSchools.front()));
}

void AttributePillar::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  SingleUseActionButtonInteractable::FindMistakes(tell);
  if (_infusions.empty()) tell("a pillar needs _infusions");
  if (_mainSchoolDamageBonus <= 0 || _secondarySchoolDamageBonus <= 0) tell("a pillar needs its bonuses");
}

}  // namespace game
