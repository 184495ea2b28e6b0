#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class LuiButton;

// What popups with a question or a message have in common. Their buttons close them, and an answer counts
// once: not while the popup can't be closed yet, nor while it is leaving.
class MessagePopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _message)
  using Action = std::function<void()>;

 protected:
  Ref<engine::Label> _message;
  void Answer(const Action& callback);
  engine::Routine LetChoose(std::vector<Ref<LuiButton>> buttons);  // once nobody taps on any more
};

class YesNoPopup : public MessagePopup {
 public:
  AUTHORED(MessagePopup, _yesText, _noText)
  OPERATIONS(MessagePopup, OnYes, OnNo)

  void Initialize(const std::string& message, Action onYesCallback, Action onNoCallback,
                  const std::string& yesText, const std::string& noText);
  void Initialize(const std::string& message, Action onYesCallback, Action onNoCallback);
  void Initialize(Action onYesCallback, Action onNoCallback);  // with the texts that are authored
  void OnYes() { Answer(_onYesCallback); }
  void OnNo() { Answer(_onNoCallback); }

 private:
  Ref<engine::Label> _yesText, _noText;
  Action _onYesCallback, _onNoCallback;
};

class SimplePopup : public MessagePopup {
 public:
  AUTHORED(MessagePopup, _choice)
  OPERATIONS(MessagePopup, OnOkay)

  void Initialize(const std::string& message, Action onOkayCallback);
  void OnOkay() { Answer(_onOkayCallback); }
  void OnEnabled() override;

 private:
  Ref<LuiButton> _choice;  // where okay decides something: it can't be pressed at first
  Action _onOkayCallback;
};

// Stays until whoever opened it closes it.
class SimpleBlockingPopup : public MessagePopup {
 public:
  AUTHORED(MessagePopup)
  void Initialize(const std::string& message) { _message->Text = message; }
};

}  // namespace game
