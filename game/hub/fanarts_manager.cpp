#include "game/hub/fanarts_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/clock.h"
#include "engine/drawing/picture_file.h"
#include "engine/http.h"
#include "engine/log.h"
#include "engine/settings_store.h"
#include "engine/template.h"
#include "game/app/env.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FanartsManager);

namespace {
constexpr int FANARTS_PER_WEEK_ROTATION = 5;
constexpr const char* RefreshDate = "FanartsRefreshDate";
constexpr size_t MostPixels = 4096 * 4096;

std::vector<FanartsManager::FanartPtr> ReadList(const std::string& text) {
  std::vector<FanartsManager::FanartPtr> fanarts;
  if (text.empty()) return fanarts;  // none were published
  try {
    const auto list = nlohmann::json::parse(text);
    for (const auto& entry : list.at("fanarts")) {
      auto fanart = std::make_shared<FanartsManager::FanartData>();
      fanart->artistName = entry.at("artistName");
      fanart->artistSocialLink = entry.at("artistSocialLink");
      fanart->artUrl = entry.at("artUrl");
      fanarts.push_back(std::move(fanart));
    }
  } catch (const nlohmann::json::exception& error) {
    Log::Warning(std::string("the list of pictures can't be read: ") + error.what());
    return {};
  }
  return fanarts;
}

// With parts of a second, as it was always stored.
std::string WriteDate(DateTime time) {
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}", time.Year(), time.Month(), time.Day(),
                     time.Hour(), time.Minute(), time.Second(), time.Ticks() % Duration::PerSecond);
}
std::optional<DateTime> ReadDate(std::string text) {
  if (text.size() < 16 || text[10] != 'T') return {};
  text[10] = ' ';
  try {
    return DateTime::Parse(std::string_view(text).substr(0, 16));
  } catch (const std::exception&) {
    return {};
  }
}
}  // namespace

void FanartsManager::OnCreated() { Managers::Fanarts = this; }

// A page for each week, counted from the first of January.
void FanartsManager::RefreshFanarts() {
  FanartsData.clear();
  auto all = ReadList(Services::Current().RemoteConfiguration->Text("fanarts"));
  if (all.empty()) return;
  auto today = GameClock.LocalNow();
  int dayOfYear = (today.Date() - DateTime(today.Year(), 1, 1)).Days() + 1;
  int count = static_cast<int>(all.size());
  int pages = (count + FANARTS_PER_WEEK_ROTATION - 1) / FANARTS_PER_WEEK_ROTATION;
  int start = dayOfYear / 7 % pages * FANARTS_PER_WEEK_ROTATION;
  FanartsData.assign(all.begin() + start, all.begin() + std::min(start + FANARTS_PER_WEEK_ROTATION, count));
}

bool FanartsManager::HasNewFanarts() {
  auto lastSeen = ReadDate(SettingsStore::Current().GetText(RefreshDate));
  return !lastSeen || TimeUtils::WasBeforeWeeklyReset(*lastSeen);
}
void FanartsManager::OnFanartsDisplayed() {
  SettingsStore::Current().Set(RefreshDate, WriteDate(GameClock.LocalNow()));
}

std::string FanartsManager::FanartData::FormattedArtUrl() const {
  auto service = EnvUtils::Get("FILE_SHARING_ADDRESS").value_or("");
  if (service.empty() || artUrl.find(service + "/file/d/") == artUrl.npos) return artUrl;
  constexpr std::string_view Mark = "/d/";
  size_t begin = artUrl.find(Mark) + Mark.size();
  return service + "/uc?export=download&id=" + artUrl.substr(begin, artUrl.find('/', begin) - begin);
}

void FanartsManager::StartDownload(const FanartPtr& fanart) {
  auto& state = fanart->DownloadState;
  if (state == FanartDownloadState::Started || state == FanartDownloadState::Finished) return;
  if (Assets::Current().Has(fanart->artUrl)) {  // the list may name what is no picture
    fanart->DownloadedSprite = dynamic_cast<Sprite*>(&Assets::Current().LoadObject(fanart->artUrl));
    state = fanart->DownloadedSprite ? FanartDownloadState::Finished : FanartDownloadState::Error;
    return;
  }
  auto url = fanart->FormattedArtUrl();
  if (!ILinks::IsOfTheWeb(url)) {
    state = FanartDownloadState::Error;
    return;
  }
  state = FanartDownloadState::Started;
  Http::Current().Send({.Url = url, .Form = {}},
                       {this, [fanart](const HttpAnswer& answer) {
                          auto picture = answer.IsOk() ? ReadPicture(answer.Body, MostPixels) : std::nullopt;
                          fanart->DownloadState =
                              picture ? FanartDownloadState::Finished : FanartDownloadState::Error;
                          if (!picture) return;
                          Vec2 lowerLeft{0, static_cast<float>(picture->Height)};
                          fanart->OwnSprite = std::make_unique<Sprite>(std::move(*picture), lowerLeft);
                          fanart->DownloadedSprite = fanart->OwnSprite.get();
                        }});
}

}  // namespace game
