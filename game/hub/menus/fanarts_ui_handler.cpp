#include "game/hub/menus/fanarts_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/text/localized_text.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui_canvas.h"
#include "engine/world.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(FanartsUiHandler);

namespace {
const std::vector<FanartsManager::FanartPtr>& Fanarts() { return Managers::Fanarts->FanartsData; }

// Artists of the guild have a name in each language.
std::string NameOf(const std::string& artist) {
  std::string name = LocalizedText("People", artist).Text();
  return name.empty() ? artist : name;
}
}  // namespace

void FanartsUiHandler::Show() {
  StopRoutine(_showing);
  _showing = StartRoutine(ShowCurrentFanart());
}

void FanartsUiHandler::Step(Direction direction) {
  _direction = direction;
  int count = static_cast<int>(Fanarts().size());
  if (count == 0) return;
  _currentIndex = (_currentIndex + direction + count) % count;
  Show();
}

Routine FanartsUiHandler::ShowCurrentFanart() {
  for (const auto& fanart : Fanarts()) Managers::Fanarts->StartDownload(fanart);
  for (auto* part : {&_errorMessage, &_artistLinkButton}) SetShown(*part, false);
  SetShown(_picture, false);
  ShowArrows(false);
  _artistName->Text = "";
  if (Fanarts().empty()) {  // there is nothing to go to, either
    SetShown(_loader, false);
    SetShown(_errorMessage, true);
    co_return;
  }
  SetShown(_loader, true);
  _currentIndex = std::min(_currentIndex, static_cast<int>(Fanarts().size()) - 1);
  auto fanart = Fanarts()[_currentIndex];
  _artistName->Text = NameOf(fanart->artistName);
  SetShown(_artistLinkButton, ILinks::IsOfTheWeb(fanart->artistSocialLink));
  auto isOver = [fanart] {
    return fanart->DownloadState == FanartDownloadState::Finished ||
           fanart->DownloadState == FanartDownloadState::Error;
  };
  bool isLaidOut = RoomForPicture().x > 0;  // not before the screen was seen
  if (!isOver() || !isLaidOut) co_await Until(isOver);

  bool isThere = fanart->DownloadState == FanartDownloadState::Finished;
  SetShown(_loader, false);
  SetShown(_errorMessage, !isThere);
  SetShown(_picture, isThere);
  if (isThere) FitPicture(fanart->DownloadedSprite);
  ShowArrows(true);
  (_direction == Next ? _rightArrow : _leftArrow)->Get<Selectable>().Select();
}

// They keep the focus while they can't be seen: who goes on pressing would leave by the next best button.
void FanartsUiHandler::ShowArrows(bool isShown) {
  for (const auto& arrow : {_leftArrow, _rightArrow}) {
    arrow->Get<GroupFader>().Alpha = isShown ? 1 : 0;
    arrow->Get<LuiButton>().SetUsable(isShown);
  }
}

Vec2 FanartsUiHandler::RoomForPicture() const {
  return LayoutRect::Of(_picture->Owner())->Parent()->CurrentSize();
}

// As large as its frame allows.
void FanartsUiHandler::FitPicture(const Ref<Sprite>& sprite) {
  _picture->Sprite = sprite;
  Vec2 room = RoomForPicture();
  Vec2 size{static_cast<float>(sprite->Image().Width), static_cast<float>(sprite->Image().Height)};
  LayoutRect::Of(_picture->Owner())->Size = size * std::min(room.x / size.x, room.y / size.y);
}

void FanartsUiHandler::OnOpenArtistPage() {
  if (!Fanarts().empty()) Services::Current().Links->Open(Fanarts().at(_currentIndex)->artistSocialLink);
}

}  // namespace game
