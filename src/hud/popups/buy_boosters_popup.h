/*
 * Declares a popup that receives its data in OnShowing and has fields for a SKU, a price and a
 * callback, where calls made after the showing can reach them. Buying and watching a video are
 * separate paths, and the video path has an asynchronous part.
 */
#pragma once

#include <string>

#include "core/api/analytics_event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "hud/api/boosters.h"
#include "ui/api/popup.h"

namespace Kestrova::TillwickShared::UI {

// Sells some boosters of a kind for coins, or gives one for watching a video.
class BuyBoostersByCoinsPopup final : public Marrowtap::GenericPopup<BuyBoostersByCoinsPopupInData> {
    ENGINE_TYPE(BuyBoostersByCoinsPopup, Marrowtap::APopup)

public:
    void created() override;
    void disabled() override;

protected:
    void OnShowing(const BuyBoostersByCoinsPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Buy();
    void WatchVideo();
    // Static, with the popup passed as a Ref by value: the coroutine frame holds its own copy of
    // that reference across its waits, where a member coroutine would hold a bare this.
    static engine::Task<void> WatchVideoAsync(engine::Ref<BuyBoostersByCoinsPopup> self);
    Analytics::AnalyticsEventBuilder Event(const char* name) const;
    Tracking::FunnelPtr Funnel() const;

    engine::Ref<engine::Text> _headerText, _descriptionText, _boosters_Count_Text_Value,
        _boosters_Cost_Text_Value;
    engine::Ref<engine::Image> _icon;
    engine::Ref<engine::Button> _buyButton, rewardedVideoButton;

    SkuItem _skuToBuy;
    std::int64_t _price = 0;
    std::function<void()> _onHidingCallback;
    std::string boosterType, _purchaseFunnel;
};

}  // namespace Kestrova::TillwickShared::UI
