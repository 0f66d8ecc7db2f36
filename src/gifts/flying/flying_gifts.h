/*
 * Describes gifts from three sources behind one interface: a video balloon, a window with a larger
 * video gift, and a balloon for installing an app. The level controller asks TryGetSetup first,
 * and that call picks the reward or campaign which the other methods then work with, so a gift may
 * be shown, taken or skipped after it has returned a setup. Gifts are held by shared pointers, as
 * a window or a running video may need them longer than the level does.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/anim/animator.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "gifts/api/level_features.h"
#include "gifts/flying/install_gift_feature.h"
#include "gifts/flying/video_gift_feature.h"
#include "host/api/view_controller.h"
#include "puzzle/api/level_messages.h"

namespace Kestrova::Tillwick::Presentation {

// Selects the balloon's icon. Double also marks the analytics events as is_high_cpm.
ENGINE_ENUM(FlyGiftType, std::int32_t, RV = 0, Install = 1, Double = 2)

// Where a gift comes from that is offered in a level.
class IFlyingGiftController {
public:
    // A balloon with a Delay of 5 and a Duration of 20 appears after 5 seconds and is back after
    // 45. For a window the level's routine uses just the Delay.
    struct Setup {
        int Delay = 0, Duration = 0;  // seconds until it comes, and that it flies each way
        bool AsPopup = false;         // in a window, when the player pauses
    };
    virtual ~IFlyingGiftController() = default;
    virtual FlyGiftType Type() const = 0;
    virtual SkuBundle Reward() const = 0;
    // None when it has nothing to give now.
    virtual std::optional<Setup> TryGetSetup() = 0;
    // More than a question: the video balloon also stores the time it returns. It is asked once
    // for each flight, when the balloon has taken off.
    virtual engine::DateTime GetFinishTime(int duration) = 0;
    // Called when the balloon has taken off or the window is showing, not when the gift is chosen.
    virtual void ItemShown() = 0;
    // The balloon flew past untaken, or the player closed the window with its button.
    virtual void ItemSkipped() {}
    // The player takes it.
    virtual void GiftButtonClickHandler() = 0;
    // Called after the balloon has been taken down, also for a gift that was still waiting to
    // appear.
    virtual void BoardCompleteHandler() {}
};
using FlyingGiftPtr = std::shared_ptr<IFlyingGiftController>;

// What the level being played is made from, for analytics.
std::optional<int> RunningConfigId();

// A gift for a video.
class VideoGiftController : public IFlyingGiftController,
                            public std::enable_shared_from_this<VideoGiftController> {
public:
    explicit VideoGiftController(InGameRVGiftFeature& feature) : _feature(feature) {}
    SkuBundle Reward() const override { return _reward; }
    void ItemShown() override { Send("ingame_rv_gift_appeared", nullptr); }

protected:
    std::optional<Setup> Take(const std::optional<InGameRVGiftFeature::Offer>& offer, bool asPopup);
    void SendClicked(const Tracking::FunnelPtr& funnel) const;
    void Watch(const std::string& source);
    // Books what the video has earned.
    virtual Payout Earned(const Tracking::FunnelPtr& funnel) = 0;

    // Must outlive this controller and also a video under way, after which the reward is booked
    // here.
    InGameRVGiftFeature& _feature;

private:
    void Send(const char* event, const Tracking::FunnelPtr& funnel,
              std::optional<engine::TimeSpan> timeLeft = {}) const;
    // Static, with a shared pointer to the controller as its argument, because `this` alone
    // wouldn't keep it alive over the wait. The controller must therefore be owned by a
    // shared_ptr.
    static engine::Task<void> WatchVideo(std::shared_ptr<VideoGiftController> self,
                                         Tracking::FunnelPtr funnel);

    SkuBundle _reward;
    // The same in the appeared and clicked events of one offer, so that they can be matched.
    std::string _eventId;
};

// The video balloon. Its finish time is kept in the feature, so it survives leaving the level;
// skipping the gift clears it.
class InGameRVGiftController final : public VideoGiftController {
public:
    using VideoGiftController::VideoGiftController;
    FlyGiftType Type() const override { return FlyGiftType::RV; }
    std::optional<Setup> TryGetSetup() override { return Take(_feature.TryGetBalloonItem(), false); }
    // Goes on with the time of a balloon that the player has left behind.
    engine::DateTime GetFinishTime(int duration) override;
    void ItemShown() override;
    void ItemSkipped() override;
    void GiftButtonClickHandler() override;
    // A completed board counts as a skip, so the next balloon gets its full time.
    void BoardCompleteHandler() override { ItemSkipped(); }

protected:
    Payout Earned(const Tracking::FunnelPtr& funnel) override;
};

// The window with the larger gift, for levels and the farm. Each place makes its own controller,
// so the rewards are separate while the feature's times are shared.
class InGameRvPopupController final : public VideoGiftController {
public:
    using VideoGiftController::VideoGiftController;
    FlyGiftType Type() const override { return FlyGiftType::Double; }
    std::optional<Setup> TryGetSetup() override;
    engine::DateTime GetFinishTime(int duration) override;
    void ItemSkipped() override { _feature.SetPopupHideTime(); }
    void GiftButtonClickHandler() override;

protected:
    Payout Earned(const Tracking::FunnelPtr& funnel) override;
};

class InGameInstallGiftController final : public IFlyingGiftController {
public:
    explicit InGameInstallGiftController(InGameInstallGiftFeature& feature) : _feature(feature) {}
    FlyGiftType Type() const override { return FlyGiftType::Install; }
    // An empty bundle until TryGetSetup has found a campaign.
    SkuBundle Reward() const override { return _campaign ? _campaign->Reward() : SkuBundle(); }
    std::optional<Setup> TryGetSetup() override;
    engine::DateTime GetFinishTime(int duration) override;
    void ItemShown() override { _campaign->Show(); }
    void GiftButtonClickHandler() override;

private:
    InGameInstallGiftFeature& _feature;
    // Not owned. ItemShown and GiftButtonClickHandler use it unchecked, so they need a setup from
    // TryGetSetup first.
    InGameInstallGiftCampaign* _campaign = nullptr;
};

// The balloon that carries a gift over the screen and back.
class InGameRVGiftView final : public engine::Component {
    ENGINE_TYPE(InGameRVGiftView, engine::Component)

public:
    engine::Button& Button() const { return *_button; }
    engine::Animator* MainAnimator() const { return _mainAnimator.get(); }
    // True from the take-off until the way back is done or the view is reset.
    bool IsGiftOnScreen() const { return _isGiftOnScreen; }
    void SetActive(bool isShown) { _root->setActive(isShown); }
    void SetTimerText(const std::string& text);
    void SetGiftType(FlyGiftType type);
    // There and back, so many seconds each way.
    void MoveInWave(float duration);
    void ResetView();
    // The tween's steps use this view and its nodes, so it must not outlive them.
    void destroyed() override { _flight.kill(); }

private:
    void Fly(float duration, bool isBack);

    engine::Ref<engine::Animator> _mainAnimator;
    engine::Ref<engine::Node> _root, _flyObject, _startRect, _targetRect;
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Text> _timerText;
    engine::Ref<engine::Node> _rvGiftIcon, _installGiftIcon, _doubleGiftIcon;
    float _waveHeight = 200, _speed = 0.5f;
    bool _isGiftOnScreen = false;
    engine::Tween _flight;
};

// One gift at a time flies over a level: for a video, or for installing another app, in turn.
class InGameFlyingGiftController final : public ViewController<InGameRVGiftView>,
                                         public IInGameFlyingGiftController {
    ENGINE_TYPE(InGameFlyingGiftController, engine::Component)

public:
    void RunFlyingGift() override;
    void Receive(const BoardCompletedMessage& message);
    void Receive(const LevelQuitMessage& message);

    void created() override;
    void enabled() override;
    void update() override;

protected:
    void OnViewLoaded() override;

private:
    bool TryBegin(const FlyingGiftPtr& gift);
    engine::Routine Fly(FlyingGiftPtr gift, IFlyingGiftController::Setup setup);
    engine::Routine OpenWhenIdle(FlyingGiftPtr gift, IFlyingGiftController::Setup setup);
    bool IsPlayerIdle() const;
    void TakeGift();
    void End();

    std::shared_ptr<InGameRVGiftController> _balloonController;
    // The current one is set from the moment a gift is chosen, so also during its delay and while
    // its window is open. Null means that a new gift may begin.
    FlyingGiftPtr _popupController, _installController, _currentController;
    // One handle for the flight, the wait for the window and the burst, since just one of them may
    // run at a time.
    engine::RoutineHandle _timerCoroutine;
    float _timer = 0;
    // _started lets update offer the window, from RunFlyingGift until the board is completed, a
    // gift window closes or the component is enabled again. _isTaken lasts from the tap to End.
    bool _started = false, _isTaken = false;
};

}  // namespace Kestrova::Tillwick::Presentation
