#include "game/ui/popups/generic_whats_new_popup.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"

namespace game {

REGISTER_TYPE(GenericWhatsNewPopup);

void GenericWhatsNewPopup::OnStarted() {
  Initialize(Managers::Settings->WhatsNewPopupVersion, _new.News.Text(), _progression.News.Text(),
             _balance.News.Text(), _monetization.News.Text());
}

void GenericWhatsNewPopup::Section::Show(const std::string& text) const {
  Parent->SetActive(!text.empty());
  Text->Text = text;
}

void GenericWhatsNewPopup::Initialize(const std::string& version, const std::string& newText,
                                      const std::string& progressionText, const std::string& balanceText,
                                      const std::string& monetizationText) {
  static constexpr std::string_view Placeholder = "{version}";
  std::string& title = _title->Text;
  for (size_t at = 0; (at = title.find(Placeholder, at)) != title.npos; at += version.size())
    title.replace(at, Placeholder.size(), version);
  _new.Show(newText);
  _progression.Show(progressionText);
  _balance.Show(balanceText);
  _monetization.Show(monetizationText);
}

}  // namespace game
