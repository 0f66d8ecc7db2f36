#include "challenges/center/challenge_views.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "challenges/center/challenge_factory.h"
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

namespace {

// Their progress is a rank, a level or a time: there is nothing to count up.
bool IsYesOrNo(const ChallengeCenterChallenge& challenge) {
    return challenge.MaxProgress() == 1 || challenge.Id() == "ReachLevelX" ||
           challenge.Id() == "TopXLeaderboardMonthRegion";
}

}  // namespace

ENGINE_DESCRIBE(ChallengeDefaultIconsSO::ChallengeDefaultIcon) {
    FIELD(Keys);
    FIELD(Icon);
}
ENGINE_DESCRIBE(ChallengeDefaultIconsSO) {
    FIELD(_iconFallback);
    FIELD(_icons);
}

engine::AssetPtr<engine::Sprite> ChallengeDefaultIconsSO::GetIcon(const std::string& kind) const {
    for (const ChallengeDefaultIcon& icon : _icons) {
        if (std::ranges::find(icon.Keys, kind) != icon.Keys.end()) return icon.Icon;
    }
    return _iconFallback;
}

// A challenge -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(ChallengeItemView) {
    FIELD(_icons);
    FIELD(_icon);
    FIELD(_text);
    FIELD(_progressText);
    FIELD(_caption);
    FIELD(_timerText);
    FIELD(_progress);
    FIELD(_button);
    FIELD(_refreshButton);
    FIELD(_completed);
    FIELD(_claim);
    FIELD(_timer);
    FIELD(_bundle);
    FIELD(_pointer);
    FIELD(_reward);
}

void ChallengeItemView::created() {
    _button->onClick.subscribe(life(), [this] { ItemClicked.raise(*this); });
    _refreshButton->onClick.subscribe(life(), [this] { RefreshItemClicked.raise(*this); });
    _bundle->onClick.subscribe(life(), [this] {
        const bool isWaiting = _challenge && _challenge->CanCollectReward();
        (isWaiting ? ItemClicked : ChestClicked).raise(*this);
    });
}

engine::Node& ChallengeItemView::RewardNode() const {
    return _bundle->node().isActive() ? _bundle->node() : _reward->node();
}

void ChallengeItemView::ShowChallenge(ChallengeCenterChallenge& challenge) {
    _challenge = &challenge;
    Next = nullptr;
    _counting.kill();
    SetLocalizedText(_text.get(), challenge.Text());
    _icon->SetSprite(_icons->GetIcon(challenge.Id()));
    if (!challenge.Config().ci.empty()) _icon->SetImageUrl(challenge.CtaImageUrl());
    ShowReward();
    const bool hasBar = !IsYesOrNo(challenge);
    _progress->node().setActive(hasBar);
    LayOutText(hasBar);
}

void ChallengeItemView::LayOutText(bool hasBar) {
    constexpr float aboveBar = 84, withoutBar = 26;
    engine::RectTransform& place = *_text->node().rectangle();
    place.setOffsetMin({place.offsetMin().x, hasBar ? aboveBar : withoutBar});
}

void ChallengeItemView::ShowNotice(ChallengeCenterChallenge& challenge) {
    ShowChallenge(challenge);
    _progress->node().setActive(true);
    ShowProgress(challenge.MaxProgress());
    LayOutText(true);
    SetLocalizedText(_progressText.get(), Localized("challenges.item.completed", "Completed!"));
    // The reward is taken in the list.
    SetLocalizedText(_caption.get(), Localized("challenges.item.reward", "Reward"));
    _claim->setActive(false);
}

void ChallengeItemView::SetChallenge(ChallengeCenterChallenge& challenge, float delay) {
    ShowChallenge(challenge);
    const int seen = std::clamp(challenge.LastSeenProgress(), 0, challenge.MaxProgress());
    const int progress = challenge.Progress();
    if (seen >= progress || IsYesOrNo(challenge)) {
        ShowProgress(progress);
    } else {
        ShowProgress(seen);
        constexpr float seconds = 1;
        const auto shown = std::make_shared<float>(static_cast<float>(seen));
        _counting = glide::value<float>(
                        *this, [shown] { return *shown; },
                        [this, shown](float value) {
                            *shown = value;
                            ShowProgress(static_cast<int>(value));
                        },
                        static_cast<float>(progress), seconds)
                        .delay(delay);
    }
    challenge.SetProgressViewed();
    UpdateEverySecond();
}

void ChallengeItemView::ShowProgress(int progress) {
    const int goal = _challenge->MaxProgress();
    const bool isCompleted = progress >= goal;
    _progress->setRange(0, static_cast<float>(std::max(1, goal)));
    _progress->setValue(static_cast<float>(progress));
    std::string text;
    if (!IsYesOrNo(*_challenge)) {
        text = isCompleted ? Localized("challenges.item.completed", "Completed!")
                           : engine::formatShown("{0:n0}/{1:n0}", {progress, goal});
    }
    SetLocalizedText(_progressText.get(), text);
    SetLocalizedText(_caption.get(), isCompleted ? Localized("challenge_center.claim", "Claim")
                                                 : Localized("challenges.item.reward", "Reward"));
    _claim->setActive(isCompleted);
    if (_completed->isSelfActive() != isCompleted) {
        _completed->setActive(isCompleted);
        if (isCompleted) glide::punchScale(node(), {0.05f, 0.05f, 0}, 0.33f, 4);
    }
}

void ChallengeItemView::ShowReward() {
    const SkuBundle& reward = _challenge->Reward();
    _bundle->node().setActive(reward.Count() > 1);
    const SkuItem item = reward.FirstOrDefault();
    // A chest stands for several items.
    _reward->node().setActive(reward.Count() == 1);
    if (reward.Count() == 1) _reward->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
}

void ChallengeItemView::UpdateEverySecond() {
    if (!_challenge) return;
    const bool isTimed = _challenge->Timeout() > engine::TimeSpan::zero() && !_challenge->CanCollectReward();
    _timer->setActive(isTimed);
    if (isTimed) _timerText->setText(AppTools::GetLocalizedTimerString(_challenge->TimeLeft()));
    const auto* ads = AM::Find<IAdsFeature>();
    _refreshButton->node().setActive(_challenge->Config().isskip && !_challenge->IsCompleted() && ads &&
                                     ads->CanShowRewardedVideo(RefreshChallengeVideo) &&
                                     _challenge->Campaign()->IsNextChallengeAvailable(*_challenge));
    const auto* playing = dynamic_cast<const ReachSessionTimeChallenge*>(_challenge);
    if (!playing || playing->IsCompleted()) return;
    const int seconds = playing->MaxProgress() * 60, left = std::max(0, seconds - playing->Elapsed());
    _progress->setNormalizedValue(1 - static_cast<float>(left) / static_cast<float>(std::max(1, seconds)));
    _progressText->setText(AppTools::GetLocalizedTimerString(engine::TimeSpan::fromSeconds(left)));
}

void ChallengeItemView::SetPointerVisible(bool isVisible) {
    _pointer->setActive(isVisible);
}

// The way to the reward of the day

ENGINE_DESCRIBE(ChallengeProgressItemView) {
    FIELD(_vSignGO);
    FIELD(_numberText);
}

void ChallengeProgressItemView::SetCompleted(bool animated) {
    if (std::exchange(_isCompleted, true)) return;
    _vSignGO->setActive(true);
    _numberText->node().setActive(false);
    if (animated) glide::punchScale(node(), {0.4f, 0.4f, 0}, 0.5f, 4);
}

ENGINE_DESCRIBE(ChallengeProgressView) {
    FIELD(_chectTooltipButton);
    FIELD(_prizeTooltip);
    FIELD(_progressBar);
    FIELD(_progressItem);
}

void ChallengeProgressView::created() {
    _chectTooltipButton->onClick.subscribe(life(), [this] { _prizeTooltip->ShowTooltip(true); });
}

void ChallengeProgressView::Initialize(int count, const SkuBundle& reward) {
    for (const auto& item : _items) item->node().destroy();
    _items.clear();
    _progressBar->setRange(0, static_cast<float>(count));
    for (int number = 1; number <= count; ++number) {
        engine::Node& node = engine::instantiate(*_progressItem, &_progressBar->node());
        const engine::Vec2 place{static_cast<float>(number) / static_cast<float>(count), 0.5f};
        node.rectangle()->setAnchors(place, place);
        _items.emplace_back(node.get<ChallengeProgressItemView>())->SetupItemText(number);
    }
    _prizeTooltip->SetSkuBundle(reward);
}

void ChallengeProgressView::SetupProgressState(int seen, int completed) {
    constexpr float untilLooked = 0.8f, seconds = 1;
    _progressBar->setValue(static_cast<float>(seen));
    RefreshCompletedItems(seen, false);
    glide::value<float>(
        *this, [this] { return _progressBar->value(); },
        [this](float value) { _progressBar->setValue(value); }, static_cast<float>(completed), seconds)
        .delay(untilLooked)
        .onComplete([this, completed] {
            RefreshCompletedItems(completed, true);
            constexpr float untilSeen = 0.6f;
            glide::call(*this, untilSeen, [this] { ProgressRefreshed.raise(); });
        });
}

void ChallengeProgressView::RefreshCompletedItems(int completed, bool animated) {
    for (std::size_t i = 0; i < _items.size() && static_cast<int>(i) < completed; ++i)
        _items[i]->SetCompleted(animated);
}

}  // namespace Kestrova::Tillwick::Presentation
