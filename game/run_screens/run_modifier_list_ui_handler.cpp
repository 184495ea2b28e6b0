#include "game/run_screens/run_modifier_list_ui_handler.h"

#include "engine/template.h"
#include "engine/ui/selectable.h"
#include "game/run/run_modifiers_config.h"
#include "game/ui/controls/focus.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RunModifierUiHandler);
REGISTER_TYPE(RunModifierListUiHandler);

void RunModifierUiHandler::Initialize(const RunModifiersConfig& config, RunModifierType modifier, int index,
                                      OnIndexClick onClick) {
  _index = index;
  _onClick = std::move(onClick);
  Show(config.GetRunModifierIcon(modifier), config.GetRunModifierDescription(modifier));
}
void RunModifierUiHandler::InitializeAsRandomBiome(const RunModifiersConfig& config, int index,
                                                   OnIndexClick onClick) {
  _index = index;
  _onClick = std::move(onClick);
  Show(_randomIcon, config.RandomRunModifierDescription());
}
void RunModifierUiHandler::Show(const Ref<Sprite>& icon, const std::string& description) {
  if (_icon) _icon->Sprite = icon;
  if (_description) _description->Text = description;
}

bool RunModifierUiHandler::IsActive() const { return _container->IsActive(); }
void RunModifierUiHandler::Toggle(bool isShown) { _container->SetActive(isShown); }
void RunModifierUiHandler::GiveWayTo(RunModifierUiHandler& other) {
  bool hadFocus = HasFocus(*_container);
  Toggle(false);
  other.Toggle(true);
  if (hadFocus) other._container->Get<Selectable>().Select();
}
void RunModifierUiHandler::OnClick() {
  if (_onClick) _onClick(_index);
}

void RunModifierListUiHandler::Initialize(const std::vector<RunModifierType>& runModifiers,
                                          int randomModifiersAmount) {
  int amount = static_cast<int>(runModifiers.size()) + randomModifiersAmount;
  _icons = Fill(*_iconsParent, runModifiers, amount, &RunModifierListUiHandler::OnIconClicked);
  _descriptions =
      Fill(*_descriptionsParent, runModifiers, amount, &RunModifierListUiHandler::OnDescriptionClicked);
  ShowIcons();
}

RunModifierListUiHandler::Entries RunModifierListUiHandler::Fill(
    SceneObject& parent, const std::vector<RunModifierType>& runModifiers, int amount,
    void (RunModifierListUiHandler::*onClick)(int)) {
  Entries entries;
  auto tell = [self = Ref(this), onClick](int index) {
    if (self) ((*self).*onClick)(index);
  };
  for (auto* entry : UiUtils::EnsureChildrenElementsAmount<RunModifierUiHandler>(parent, amount)) {
    int index = static_cast<int>(entries.size());
    if (index < static_cast<int>(runModifiers.size()))
      entry->Initialize(*_config, runModifiers[index], index, tell);
    else
      entry->InitializeAsRandomBiome(*_config, index, tell);
    entries.emplace_back(entry);
  }
  return entries;
}

void RunModifierListUiHandler::ShowIcons() {
  for (auto& icon : _icons) icon->Toggle(true);
  for (auto& description : _descriptions) description->Toggle(false);
}

void RunModifierListUiHandler::OnIconClicked(int index) {
  bool wasDescribed = _descriptions[index]->IsActive();
  ShowIcons();
  if (wasDescribed) return;
  _icons[index]->GiveWayTo(*_descriptions[index]);
}

void RunModifierListUiHandler::OnDescriptionClicked(int index) {
  _descriptions[index]->GiveWayTo(*_icons[index]);
}

}  // namespace game
