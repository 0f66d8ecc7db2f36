/*
 * Draws the daily calendar and the month's chests, and turns taps and timeouts into events or a
 * callback for whoever set the views up. Setup calls put a state on screen at once, while the
 * animated calls move from that state to the next, so setup has to come first. A day tab keeps its
 * bundle and a chest its picture index between the two. The video offer runs on the session clock
 * from Show until a button or the countdown answers it.
 */
#include "rewards/daily/daily_bonus_views.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "rewards/timed/daily_bonus_settings.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(DailyRewardLampView) {
    FIELD(_on);
    FIELD(_off);
}

void DailyRewardLampView::SetLampVisibleInstantly(bool isOn) {
    _on->setAlpha(isOn ? 1 : 0);
    _off->setAlpha(isOn ? 0 : 1);
}

// Both images finish together: the three fades of the lit one take 0.2 + 0.1 + 0.1 = 0.4 seconds,
// as long as the single fade of the unlit one. Lighting up goes through 0.9, 0.6 and 1, going out
// through 0.4, 0.6 and 0.
void DailyRewardLampView::SetLampActiveAnimated(bool isOn) {
    // It flickers once.
    auto flicker = glide::sequence();
    flicker.append(glide::fade(*_on, isOn ? 0.9f : 0.4f, 0.2f))
        .append(glide::fade(*_on, 0.6f, 0.1f))
        .append(glide::fade(*_on, isOn ? 1 : 0, 0.1f));
    glide::fade(*_off, isOn ? 0 : 1, 0.4f);
}

ENGINE_DESCRIBE(DailyRewardOfferView) {
    FIELD(_watchButton);
    FIELD(_declineButton);
    FIELD(_countdownText);
}

void DailyRewardOfferView::created() {
    _watchButton->onClick.subscribe(life(), [this] { Answer(true); });
    _declineButton->onClick.subscribe(life(), [this] { Answer(false); });
}

// With zero seconds there is no countdown: the text is hidden, update() does nothing, and the
// offer waits for a button.
void DailyRewardOfferView::Show(int seconds, std::string countdown,
                                std::function<void(bool watches)> answered) {
    _countdown = std::move(countdown);
    _answered = std::move(answered);
    _end = engine::Session::current().clock().time() + seconds;
    _secondsLeft = seconds;
    node().setActive(true);
    _countdownText->node().setActive(seconds > 0);
    if (seconds > 0) ShowTime();
}

void DailyRewardOfferView::Answer(bool watches) {
    // The callback is taken out before it runs, so a second tap or a timeout after the first
    // answer finds nothing to call. Hiding the node also comes first, so that a callback may call
    // Show again and the new offer stays visible.
    const auto answered = std::exchange(_answered, nullptr);
    if (!answered) return;
    node().setActive(false);
    answered(watches);
}

void DailyRewardOfferView::update() {
    if (!_answered || _secondsLeft < 1) return;
    // Rounding up keeps the last second on screen until it is really over. After Show(5), 4.3
    // seconds left still count as 5 and change nothing, 3.9 redraw the text as 4, and at 0 the
    // offer counts as declined.
    const int left = static_cast<int>(std::ceil(_end - engine::Session::current().clock().time()));
    if (left == _secondsLeft) return;
    _secondsLeft = left;
    if (left < 1) return Answer(false);
    ShowTime();
}

void DailyRewardOfferView::ShowTime() {
    const auto time = AppTools::GetLocalizedTimerString(engine::TimeSpan::fromSeconds(_secondsLeft));
    SetLocalizedText(_countdownText.get(), engine::formatShown(_countdown, {time}));
}

ENGINE_DESCRIBE(DailyRewardTabItemView) {
    FIELD(_dayNumber);
    FIELD(_timerText);
    OPTIONAL(_defaultBackground);
    FIELD(_goldenBackground);
    FIELD(_todayFrame);
    FIELD(_checkmark);
    FIELD(_skipDayMark);
    FIELD(_timer);
    FIELD(_itemsHolder);
    FIELD(_gift);
    FIELD(_giftImage);
    FIELD(_giftImageLoader);
    FIELD(_giftSprites);
    FIELD(_items);
}

void DailyRewardTabItemView::created() {
    // The gift bounces on every tap, but an empty bundle raises no event.
    _gift->onClick.subscribe(life(), [this] {
        glide::punchScale(_gift->node(), {0.12f, 0.12f, 0}, 0.24f);
        if (!_bundle.IsEmpty()) BundleClick.raise();
    });
}

// Days count from zero, so day 0 is shown as 1.
void DailyRewardTabItemView::SetDay(int day, bool isToday, bool isGolden) {
    _dayNumber->setText(std::to_string(day + 1));
    _todayFrame->node().setActive(isToday);
    _goldenBackground->node().setActive(isGolden);
}

void DailyRewardTabItemView::SetupBundle(const SkuBundle& bundle, int icon, const std::string& imageUrl) {
    _bundle = bundle;
    _itemsHolder->setActive(false);
    _gift->node().setActive(true);
    // This has to stand before the clamp, whose upper bound would be -1 without sprites. With
    // three sprites, icon 5 becomes 2 and icon -1 becomes 0.
    if (_giftSprites.empty()) return;
    _giftImage->setSprite(_giftSprites[static_cast<std::size_t>(
        std::clamp(icon, 0, static_cast<int>(_giftSprites.size()) - 1))]);
    if (!imageUrl.empty()) _giftImageLoader->SetImageUrl(imageUrl);
}

// Fills the fixed slots in order: a slot whose item is SkuId::None is hidden, and items beyond the
// last slot are not shown. The stored bundle stays as it was.
void DailyRewardTabItemView::SetupSkus(const SkuBundle& bundle) {
    _itemsHolder->setActive(true);
    _gift->node().setActive(false);
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const SkuItem item = bundle.ElementAtOrDefault(static_cast<int>(i));
        engine::Node& view = _items[i]->node();
        view.setActive(item.Sku != SkuId::None);
        if (item.Sku == SkuId::None) continue;
        _items[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
        // The size is read before the view is shrunk to nothing, as it is the target to grow back
        // to. Each slot starts 0.1 seconds after the one before, the third at 0.2.
        const engine::Vec3 size = view.localScale();
        view.setLocalScale({0, 0, 1});
        glide::scale(view, size, 0.2f).delay(0.1f * static_cast<float>(i)).ease(engine::Ease::OutBack);
    }
}

// The checkmark and the skip mark exclude each other, so passing false here clears both.
void DailyRewardTabItemView::SetCompleted(bool isCompleted) {
    _checkmark->setActive(isCompleted);
    _skipDayMark->setActive(false);
}

void DailyRewardTabItemView::SetSkipped() {
    _checkmark->setActive(false);
    _skipDayMark->setActive(true);
}

void DailyRewardTabItemView::SetTimerVisible(bool isVisible) {
    _timer->setActive(isVisible);
}

void DailyRewardTabItemView::UpdateTimer(engine::TimeSpan countdown) {
    _timerText->setText(AppTools::GetLocalizedTimerString(countdown));
}

void DailyRewardTabItemView::CompleteAnimation(const SkuBundle& bundle, std::function<void()> completed) {
    glide::punchScale(node(), {0.06f, 0.06f, 0}, 0.33f);
    // The bundle is captured by value because the caller's reference may be gone when this runs.
    // `completed` follows after 0.33 + 0.33 = 0.66 seconds, while items from the third slot on may
    // still be growing: that one ends at 0.33 + 0.2 + 0.2 = 0.73.
    glide::call(*this, 0.33f, [this, bundle, completed = std::move(completed)] {
        SetupSkus(bundle);
        SetCompleted(true);
        _checkmark->setLocalScale({1.4f, 1.4f, 1});
        glide::scale(*_checkmark, 1, 0.33f);
        glide::call(*this, 0.33f, completed);
    });
}

ENGINE_DESCRIBE(MonthlyRewardsChestItem) {
    FIELD(_button);
    FIELD(_chest);
    FIELD(_activeDaysTarget);
    FIELD(_doneStamp);
    FIELD(_closedSprites);
    FIELD(_openedSprites);
}

void MonthlyRewardsChestItem::created() {
    _button->onClick.subscribe(life(), [this] { Pressed.raise(); });
}

void MonthlyRewardsChestItem::Setup(const MonthlyReward& reward, int picture) {
    // Kept for the later opening, which takes the same index from the opened sprites. A negative
    // one must become 0 before the cast, or it would turn into a huge index.
    _picture = static_cast<std::size_t>(std::max(picture, 0));
    _activeDaysTarget->setText(std::to_string(reward.ActiveDaysTarget));
    _doneStamp->setActive(reward.IsRewardCollected());
    ShowChest(reward.IsRewardCollected());
}

void MonthlyRewardsChestItem::ShowChest(bool isOpen) {
    const auto& sprites = isOpen ? _openedSprites : _closedSprites;
    // An index past the end leaves the present sprite in place.
    if (_picture < sprites.size()) _chest->setSprite(sprites[_picture]);
}

void MonthlyRewardsChestItem::SetDayCompletedAnimated() {
    ShowChest(true);
    glide::punchScale(node(), {0.4f, 0.4f, 0}, 0.6f);
    _doneStamp->setActive(true);
    _doneStamp->setLocalScale({0, 0, 1});
    glide::scale(*_doneStamp, 1, 0.5f).ease(engine::Ease::OutBack);
}

ENGINE_DESCRIBE(MonthlyRewardsView) {
    FIELD(_progressBar);
    FIELD(_chestContainer);
    FIELD(_chestTemplate);
}

void MonthlyRewardsView::Init(MonthlyRewardsCampaign& campaign) {
    // At least 1, because the chests' places are divided by it below.
    const auto days = static_cast<float>(std::max(campaign.MaxProgress(), 1));
    _progressBar->setRange(0, days);
    _progressBar->setValue(static_cast<float>(campaign.ActiveDaysCount()));
    // Init may run again: the chests of the previous call are removed first, so none appears
    // twice.
    for (const auto& chest : _chests) {
        if (chest) chest->node().destroy();
    }
    _chests.clear();
    constexpr std::size_t mostChests = 7;
    for (const MonthlyReward& reward : campaign.Rewards()) {
        if (_chests.size() == mostChests) break;
        engine::Node& chest = engine::instantiate(*_chestTemplate, _chestContainer.get());
        chest.setActive(true);
        // The place along the bar as a fraction: a target of 7 days out of 28 gives 0.25. A target
        // beyond the last day stays at the right end.
        const float share = std::clamp(static_cast<float>(reward.ActiveDaysTarget) / days, 0.f, 1.f);
        chest.rectangle()->setAnchors({share, 0.5f}, {share, 0.5f});
        chest.rectangle()->setAnchoredPosition({0, 0});
        auto* view = chest.get<MonthlyRewardsChestItem>();
        view->Setup(reward, DailyBonusExtensions::GetRewardBundleImageIndex(campaign, reward.RewardIndex));
        // The prize is copied into the handler, so a tap doesn't depend on the campaign's list.
        // The position is read at the tap, not here.
        view->Pressed.subscribe(
            life(), [this, &chest, prize = reward.Reward] { ChestPressed.raise(prize, chest.position()); });
        _chests.emplace_back(view);
    }
}

// The numbers are positions in the list that Init walked through, so Init must have run. Those
// without a chest, such as 7 when seven are shown, are skipped.
void MonthlyRewardsView::ShowCollectRewardsAnimation(const std::vector<int>& chests) {
    for (const int index : chests) {
        if (index >= 0 && static_cast<std::size_t>(index) < _chests.size() &&
            _chests[static_cast<std::size_t>(index)])
            _chests[static_cast<std::size_t>(index)]->SetDayCompletedAnimated();
    }
}

}  // namespace Kestrova::Tillwick::Presentation
