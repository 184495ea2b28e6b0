#include "game/story/cutscenes/cutscene_config.h"

#include <fmt/format.h>

#include <map>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/progression/character_progression_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CutsceneConfig);

namespace {
std::map<CutsceneActionType, const AuthoredType*>& KnownActions() {
  static std::map<CutsceneActionType, const AuthoredType*> known;
  return known;
}
}  // namespace

bool AddCutsceneAction(CutsceneActionType type, const AuthoredType& config) {
  return KnownActions().emplace(type, &config).second;
}

CutsceneAction::CutsceneAction(CutsceneActionType type) : _actionType(type) { InitializeActionConfig(); }

void CutsceneAction::InitializeActionConfig() {
  auto known = KnownActions().find(_actionType);
  if (known == KnownActions().end())
    throw ArgumentOutOfRange("_actionType", _actionType, "is no step that cutscenes can have");
  std::shared_ptr<AuthoredObject> config = known->second->Create();
  _actionConfig = std::dynamic_pointer_cast<ICutsceneActionConfig>(config);
}

void ReadAuthored(AuthoredValue value, CutsceneAction& action, TemplateLoader& loader) {
  auto type = value.Find("_actionType");
  if (!type) throw ContentError("expected a record with an \"_actionType\"");
  CutsceneActionType actionType{};
  ReadAuthored(*type, actionType, loader);
  action = CutsceneAction(actionType);
  loader.ReadObject(value, action.ActionConfig(), {"_actionType"});
}

void CutsceneConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_playCutsceneMusic && !_cutsceneMusic) tell("_cutsceneMusic is missing");
  if (_forcePlayerCharacter && !_characterToForce.HasKey()) tell("_characterToForce is missing");
  for (size_t i = 0; i < _cutsceneActions.size(); ++i) {
    const auto& step = _cutsceneActions[i];
    auto tellStep = [&](const std::string& mistake) {
      tell(fmt::format("_cutsceneActions.{} ({}): {}", i + 1, NameOf(step.ActionType()), mistake));
    };
    step.ActionConfig().FindMistakes(tellStep);
    bool isLast = i + 1 == _cutsceneActions.size();
    if (step.ActionConfig().LeavesScene() && !isLast) tellStep("leaves the scene, so no step can follow");
    if (step.ActionConfig().EndsWithWalking() && !isLast)
      tellStep("ends with the player walking off, so no step can follow");
    if (step.ActionConfig().NeedsControls() && _hideButtonsAndHud)
      tellStep("waits for a control that _hideButtonsAndHud takes away");
    // Until it is closed, it may stop the time in which the next steps wait.
    auto* awaited =
        isLast ? nullptr : _cutsceneActions[i + 1].ActionConfig().Field<std::string>("_scriptEventName");
    if (step.ActionConfig().OpensPopup() && (!awaited || *awaited != "Close"))
      tellStep("must be followed by a WaitForScriptEvent for \"Close\"");
  }
}

}  // namespace game
