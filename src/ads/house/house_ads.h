#pragma once

#include <functional>
#include <optional>
#include <string>

#include "ads/policy/own_videos.h"
#include "engine/draw/text.h"
#include "engine/draw/video_player.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "platform/ads.h"

namespace Kestrova::Tillwick::Presentation {

// Draws the ads in which the farm advertises itself: those that the desktop's network gives, and those that the game has
// when no network gives any. A video for a reward counts down, and is worth nothing when it is closed before; any other
// full-screen ad can be closed after a moment.
class HouseAds final : public engine::Component, public platform::IHouseAdScreen {
    ENGINE_TYPE(HouseAds, engine::Component)

public:
    static constexpr float RewardSeconds = 10, CloseSeconds = 3;

    void created() override;
    void destroyed() override;
    void update() override;

    void open(platform::AdFormat format, std::function<void()> seen, std::function<void()> closed) override;
    void setVisible(platform::AdFormat format, bool visible) override;
    engine::Rect placeOf(platform::AdFormat format) const override;
    // One that the game has itself: its film, or its picture where that can't be played. The answer is whether the player has
    // seen enough of it for a reward.
    engine::Task<bool> PresentVideoAsync(AdsVideoDto video, std::optional<std::string> file, bool isRewarded,
                                         std::function<void()> earned);
    void Close();
    // It lies over all windows: the key closes it as soon as its button would, and nothing below.
    void TakeBackKey();

private:
    // `index` of the picture; the ad can be given up before its end, or not.
    void Open(int index, float seconds, bool canGiveUp, std::function<void()> seen,
              std::function<void()> closed);
    void ShowTime();
    const engine::Ref<engine::Node>& ViewOf(platform::AdFormat format) const;

    engine::Ref<engine::Node> _fullScreen, _banner, _card, _song, _closeButton, _pictures;
    engine::Ref<engine::VideoPlayer> _film;
    engine::Ref<engine::Button> _linkButton;
    engine::Ref<engine::Text> _time;
    std::function<void()> _seen, _closed;
    std::string _address;  // where the link leads
    float _left = 0;
    int _shownSeconds = -1, _next = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
