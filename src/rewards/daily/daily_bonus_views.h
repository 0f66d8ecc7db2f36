#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "rewards/timed/monthly_rewards_feature.h"
#include "ui/api/image_loader.h"
#include "ui/api/sku_item_view.h"

// The pieces of the daily bonus popup. They show what they are told.

namespace Kestrova::Tillwick::Presentation {

// Beside each day: lit when the day was taken.
class DailyRewardLampView final : public engine::Component {
    ENGINE_TYPE(DailyRewardLampView, engine::Component)

public:
    void SetLampVisibleInstantly(bool isOn);
    void SetLampActiveAnimated(bool isOn);

private:
    engine::Ref<engine::Image> _on, _off;
};

// Something more for a video. Who doesn't answer in time doesn't want it.
class DailyRewardOfferView final : public engine::Component {
    ENGINE_TYPE(DailyRewardOfferView, engine::Component)

public:
    // `answered` hears it once: whether he wants to watch. The countdown says what happens at its end.
    void Show(int seconds, std::string countdown, std::function<void(bool watches)> answered);
    void Answer(bool watches);
    bool IsOpen() const { return _answered != nullptr; }

    void created() override;
    void update() override;

private:
    void ShowTime();

    engine::Ref<engine::Button> _watchButton, _declineButton;
    engine::Ref<engine::Text> _countdownText;
    std::string _countdown;
    std::function<void(bool)> _answered;
    double _end = 0;
    int _secondsLeft = 0;
};

// A day of the calendar: a closed gift, or what was in it.
class DailyRewardTabItemView final : public engine::Component {
    ENGINE_TYPE(DailyRewardTabItemView, engine::Component)

public:
    void SetDay(int day, bool isToday, bool isGolden);
    // `icon` is one of the three gifts of our own.
    void SetupBundle(const SkuBundle& bundle, int icon, const std::string& imageUrl = {});
    void SetupSkus(const SkuBundle& bundle);
    void SetCompleted(bool isCompleted);
    void SetSkipped();
    void SetTimerVisible(bool isVisible);
    void UpdateTimer(engine::TimeSpan countdown);
    // The gift opens and leaves its items; the day is ticked off.
    void CompleteAnimation(const SkuBundle& bundle, std::function<void()> completed);
    engine::Node* GiftNode() const { return &_gift->node(); }
    const SkuBundle& CurrentBundle() const { return _bundle; }
    engine::Event<> BundleClick;

    void created() override;

private:
    engine::Ref<engine::Text> _dayNumber, _timerText;
    engine::Ref<engine::Image> _defaultBackground, _goldenBackground, _todayFrame;
    engine::Ref<engine::Node> _checkmark, _skipDayMark, _timer, _itemsHolder;
    engine::Ref<engine::Button> _gift;
    engine::Ref<engine::Image> _giftImage;
    engine::Ref<ImageLoader> _giftImageLoader;
    std::vector<engine::AssetPtr<engine::Sprite>> _giftSprites;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
    SkuBundle _bundle;
};

class MonthlyRewardsChestItem final : public engine::Component {
    ENGINE_TYPE(MonthlyRewardsChestItem, engine::Component)

public:
    // `picture` is one of the chests of our own.
    void Setup(const MonthlyReward& reward, int picture);
    void SetDayCompletedAnimated();
    engine::Event<> Pressed;

    void created() override;

private:
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Image> _chest;
    engine::Ref<engine::Text> _activeDaysTarget;
    engine::Ref<engine::Node> _doneStamp;
    std::vector<engine::AssetPtr<engine::Sprite>> _closedSprites, _openedSprites;
    std::size_t _picture = 0;
    void ShowChest(bool isOpen);
};

// The days of a month on which the player was there, and the chests on that way.
class MonthlyRewardsView final : public engine::Component {
    ENGINE_TYPE(MonthlyRewardsView, engine::Component)

public:
    void Init(MonthlyRewardsCampaign& campaign);
    // The chests that have opened just now.
    void ShowCollectRewardsAnimation(const std::vector<int>& chests);
    engine::Event<const SkuBundle&, engine::Vec3> ChestPressed;  // and where it stands

private:
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Node> _chestContainer, _chestTemplate;
    std::vector<engine::Ref<MonthlyRewardsChestItem>> _chests;
};

}  // namespace Kestrova::Tillwick::Presentation
