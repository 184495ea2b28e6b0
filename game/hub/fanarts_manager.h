#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/drawing/sprite.h"
#include "game/core/engine_types.h"

namespace engine {
struct HttpAnswer;
}

namespace game {

enum class FanartDownloadState { None = 0, Started = 1, Finished = 2, Error = 3 };

// Pictures that players have drawn, some for each week. Their list comes from outside.
class FanartsManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  struct FanartData {
    std::string artistName, artistSocialLink, artUrl;
    FanartDownloadState DownloadState = FanartDownloadState::None;
    Ref<engine::Sprite> DownloadedSprite;
    std::unique_ptr<engine::Sprite> OwnSprite;  // of one that isn't among the game's own

    std::string FormattedArtUrl() const;  // of the picture, where the list only has a page about its file
  };
  using FanartPtr = std::shared_ptr<FanartData>;
  std::vector<FanartPtr> FanartsData;  // this week's

  void RefreshFanarts();
  bool HasNewFanarts();  // since they were last looked at
  void OnFanartsDisplayed();

  // Whoever closes the gallery meanwhile finds it later.
  void StartDownload(const FanartPtr& fanart);

  void OnCreated() override;
  void OnStarted() override { RefreshFanarts(); }
};

}  // namespace game
