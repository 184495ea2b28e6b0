#include "engine/template.h"
#include "game/core/managers.h"
#include "game/run/run_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

// What the menu of a run does.
class RunMenu : public Component {
 public:
  AUTHORED(Component, _abandonQuestion)
  OPERATIONS(Component, Abandon)

  void Abandon() {
    Managers::GlobalUi->OpenYesNoPopup(_abandonQuestion.Text(), [] { Managers::Run->AbandonRun(); }, {});
  }

 private:
  LocalizedText _abandonQuestion;
};
REGISTER_TYPE(RunMenu);

}  // namespace game
