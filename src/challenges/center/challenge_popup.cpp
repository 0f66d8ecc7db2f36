/*
 * Fills the list of challenges and keeps it right while it is open. Showing it refreshes the
 * campaign, builds a row for each challenge on offer and moves the bar towards the extra reward;
 * from then on messages, taps and the tick of the second change single rows. A collected, skipped
 * or expired challenge goes through Replace, which brings another one into the same row or hands
 * the row to Remove. _items holds the rows that still count, _others the titles and the rows on
 * their way out, and Build destroys both before it starts anew.
 */
#include "challenges/center/challenge_popup.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "challenges/center/challenge_links.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "puzzle/api/word_game.h"
#include "ui/api/give_reward.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(ChallengeMainPopup) {
    FIELD(_rows);
    FIELD(_rowTemplate);
    FIELD(_generalTitle);
    FIELD(_allDone);
    FIELD(_scroll);
    FIELD(_dayTimer);
    FIELD(_additional);
    FIELD(_additionalGift);
    FIELD(_additionalProgress);
    FIELD(_prizeTooltip);
}

// The refreshes come before Build so that the rows show what is on offer now, and Listen comes
// last so that day changes caused by those refreshes do not set off a second Build. Without a
// campaign the popup stays empty, which is why UpdateEverySecond asks for _campaign again.
void ChallengeMainPopup::OnShowing(const ChallengeMainPopupInData* data,
                                   engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = AM::Get<ChallengeCenterFeature>().TryGetCampaign();
    if (!_campaign) return;
    _campaign->RefreshDailyChallenges();
    _campaign->RefreshGeneralChallenges();
    Build();
    _additionalProgress->ProgressRefreshed.subscribe(whileShowing(), [this] { CollectAdditionalReward(); });
    ShowAdditionalReward();
    UpdateEverySecond();
    _isTeaching = data && data->IsTutorial;
    if (_isTeaching) PointAt(data->ChallengeIndex);
    Listen();
}

void ChallengeMainPopup::Listen() {
    using namespace ChallengeCenter;
    auto& messenger = Messaging::Messenger::Default();
    // A flag left from an earlier showing would rebuild a list that has just been built.
    _isNewDay = false;
    _messages.clear();
    _messages.push_back(messenger.Register<ChallengeCenterProgressChangedMessage>(
        [this](const ChallengeCenterProgressChangedMessage& message) {
            if (!IsShowing()) return;
            for (const auto& item : _items) {
                // No delay here: the row is already in view, so the new progress counts up at
                // once.
                if (item && item->Challenge() == &message.Challenge) item->SetChallenge(message.Challenge, 0);
            }
            if (message.Challenge.IsDaily() && message.Challenge.IsCompleted()) ShowAdditionalReward();
        }));
    // The new ones are on their way.
    _messages.push_back(messenger.Register<ChallengeCenterDailyChallengesResetMessage>(
        [this](const auto&) { _isNewDay = true; }));
}

engine::Node& ChallengeMainPopup::Add(const engine::Ref<engine::Node>& nodeTemplate) {
    engine::Node& node = engine::instantiate(*nodeTemplate, _rows.get());
    node.setActive(true);
    return node;
}

void ChallengeMainPopup::Build() {
    for (const auto& item : _items) {
        if (item) item->node().destroy();
    }
    for (const auto& other : _others) {
        if (other) other->destroy();
    }
    _items.clear();
    _others.clear();
    for (ChallengeCenterChallenge* challenge : _campaign->DailyChallenges()) AddRow(*challenge);
    // At this point _items holds daily rows only, so empty means that no daily challenge is left.
    // The general rows must therefore be added after this check.
    if (_items.empty()) _others.emplace_back(&Add(_allDone));
    if (!_campaign->GeneralChallenges().empty()) _others.emplace_back(&Add(_generalTitle));
    for (ChallengeCenterChallenge* challenge : _campaign->GeneralChallenges()) AddRow(*challenge);
    engine::layout::updateAll();
    _scroll->setVerticalPosition(1);
}

void ChallengeMainPopup::AddRow(ChallengeCenterChallenge& challenge) {
    auto* row = Add(_rowTemplate).get<ChallengeItemView>();
    constexpr float popupAppears = 0.4f, next = 0.16f;
    // The row is not in _items yet, so the size is the number of rows above it: the first starts
    // counting after 0.4 s, the third after 0.4 + 2 * 0.16 = 0.72 s.
    row->SetChallenge(challenge, popupAppears + next * static_cast<float>(_items.size()));
    row->ItemClicked.subscribe(life(), [this](ChallengeItemView& clicked) { Click(clicked); });
    row->RefreshItemClicked.subscribe(life(), [this](ChallengeItemView& clicked) { Skip(clicked); });
    row->ChestClicked.subscribe(life(), [this](ChallengeItemView& clicked) {
        _prizeTooltip->ShowAt(clicked.Challenge()->Reward(), clicked.RewardNode().position());
    });
    _items.emplace_back(row);
}

void ChallengeMainPopup::Click(ChallengeItemView& row) {
    row.SetPointerVisible(false);
    // The flag is cleared by the first tap on a row, whichever row it is, so the end of the
    // tutorial is logged once for a showing.
    if (std::exchange(_isTeaching, false)) engine::logInfo("Tutorial Completed");
    ChallengeCenterChallenge* challenge = row.Challenge();
    if (!IsShowing() || !challenge) return;
    auto& feature = AM::Get<ChallengeCenterFeature>();
    const auto funnel = feature.CreateFunnel(feature.Tag(), "CTA");
    if (challenge->CanCollectReward()) {
        const auto reward =
            challenge->TryCollectReward(feature.CreateFunnel(feature.Tag(), "ChallengeRewardCollected"));
        if (!reward) return;
        FlyReward(*reward, {.From = &row.RewardNode(), .Funnel = funnel});
        Replace(row);
        return;
    }
    if (challenge->IsCompleted()) return;
    if (IsInLevel()) {
        // Only a level that can be taken up again is left.
        const auto* levels = AM::Find<IWordGameFeature>();
        if (!_campaign->MayLeaveLevels() || !levels || !levels->IsUsingSaves()) return;
    }
    const auto link = FollowChallengeLink(challenge->CtaDeeplink(), feature.Tag(), this);
    if (!link) return;
    // Reached only when the link could be followed; otherwise neither the challenge nor the
    // analytics hear of the tap.
    engine::guarded("OnCtaDeeplink", [&] { challenge->OnCtaDeeplink(); });
    feature.AnalyticsAdapter.SendChallengeActionClicked(*challenge, link->Type, link->Value, funnel);
}

void ChallengeMainPopup::Skip(ChallengeItemView& row) {
    const auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !ads->CanShowRewardedVideo(RefreshChallengeVideo)) {
        AM::Get<Marrowtap::IPopupManager>().ShowAdsNotReadyPopup();
        return;
    }
    SkipAfterVideo(this, *row.Challenge()).forget();
}

// Static, with a Ref to the popup, because the player may close the list while the video runs. The
// skip is still carried out then, as it goes through the challenge's own campaign; only the change
// of the row is left out.
engine::Task<void> ChallengeMainPopup::SkipAfterVideo(engine::Ref<ChallengeMainPopup> self,
                                                      ChallengeCenterChallenge& challenge) {
    auto& feature = AM::Get<ChallengeCenterFeature>();
    const auto funnel = feature.CreateFunnel(RefreshChallengeVideo, RefreshChallengeVideo);
    if (!co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(RefreshChallengeVideo, RefreshChallengeVideo))
        co_return;
    // The challenge may have been met during the video, and then its reward must not be lost to a
    // skip.
    if (!challenge.IsCompleted()) challenge.Campaign()->SkipChallenge(challenge, funnel);
    if (!self) co_return;
    // A new day has new rows.
    const auto row = std::ranges::find_if(self->_items, [&](const engine::Ref<ChallengeItemView>& item) {
        return item && item->Challenge() == &challenge;
    });
    if (row != self->_items.end()) self->Replace(**row);
}

// Takes the first offered challenge that is either the row's own or not held by any row. With A, B
// and C in the rows and A, D, C on offer, the row of B gets D. If the row's own challenge is still
// offered and comes first among these, it returns to its place.
void ChallengeMainPopup::Replace(ChallengeItemView& row) {
    const bool isDaily = row.Challenge()->IsDaily();
    const ChallengeCenterChallenge* old = row.Challenge();
    const auto& offered = isDaily ? _campaign->DailyChallenges() : _campaign->GeneralChallenges();
    const auto next = std::ranges::find_if(offered, [&](const ChallengeCenterChallenge* challenge) {
        return challenge == old ||
               std::ranges::none_of(_items, [&](const engine::Ref<ChallengeItemView>& item) {
                   return item && (item->Challenge() == challenge || item->Next == challenge);
               });
    });
    constexpr float leave = 0.4f, come = 0.4f;
    if (next == offered.end()) return Remove(row);
    // Next claims the challenge while the row shrinks, so that another row replaced in the same
    // moment does not pick it too.
    row.Next = *next;
    glide::scale(row.node(), 0, leave).ease(engine::Ease::InBack).onComplete([item = engine::Ref(&row)] {
        if (!item || !item->Next) return;
        item->SetChallenge(*item->Next, 0);
        glide::scale(item->node(), 1, come).ease(engine::Ease::OutBack);
    });
}

void ChallengeMainPopup::Remove(ChallengeItemView& row) {
    constexpr float leave = 0.4f, close = 0.3f;
    // Taken out before the animation, so that neither Replace nor the tick counts a row that is
    // leaving. Only the Ref goes: the node lives on until the end of the animation, and row stays
    // valid.
    std::erase_if(_items, [&](const auto& item) { return item.get() == &row; });
    // It goes with the others when the list is built anew before it has left.
    _others.emplace_back(&row.node());
    const bool wasLastDaily =
        row.Challenge()->IsDaily() &&
        std::ranges::none_of(_items, [](const auto& item) { return item->Challenge()->IsDaily(); });
    // Two steps: the row shrinks to nothing, then its height closes to 0 and its width is kept.
    // Build may destroy the node in between, hence the test of item at the start of both.
    glide::scale(row.node(), 0, leave)
        .ease(engine::Ease::InBack)
        .onComplete([this, item = engine::Ref(&row), wasLastDaily] {
            if (!item) return;
            engine::RectTransform& rectangle = *item->node().rectangle();
            glide::resize(rectangle, {rectangle.sizeDelta().x, 0}, close)
                .onComplete([this, item, wasLastDaily] {
                    if (!item) return;
                    item->node().destroy();
                    if (!wasLastDaily || !IsShowing()) return;
                    engine::Node& done = Add(_allDone);
                    // Daily challenges stand at the top, so the note that they are done goes above
                    // the title and the general rows.
                    done.setAsFirstSibling();
                    _others.emplace_back(&done);
                });
        });
}

void ChallengeMainPopup::ShowAdditionalReward() {
    const int goal = _campaign->AmountOfDailyChallengesForReward();
    _additional->setActive(goal > 0 && !_campaign->IsAdditionalRewardCollected());
    if (!_additional->isSelfActive()) return;
    _additionalProgress->Initialize(goal, _campaign->AdditionalReward());
    // The last seen progress has to be read before it is marked as viewed below, or the bar would
    // have no way left to move.
    _additionalProgress->SetupProgressState(_campaign->LastSeenAdditionalRewardProgress(),
                                            _campaign->CompletedDailyChallengesCount());
    _campaign->SetAdditionalRewardProgressViewed();
}

// Called when the bar has finished moving, also when it had nowhere to go, so it checks for itself
// that enough daily challenges are done.
void ChallengeMainPopup::CollectAdditionalReward() {
    if (!IsShowing() ||
        _campaign->CompletedDailyChallengesCount() < _campaign->AmountOfDailyChallengesForReward())
        return;
    auto& feature = AM::Get<ChallengeCenterFeature>();
    const auto funnel = feature.CreateFunnel(feature.Tag(), "ChallengesAdditionalRewardCollected");
    const auto reward = _campaign->TryCollectAdditionalDailyChallengesReward(funnel);
    if (!reward) return;
    FlyReward(*reward, {.From = _additionalGift.get(), .Funnel = funnel});
    constexpr float untilGone = 0.3f;
    glide::scale(*_additional, 0, untilGone).ease(engine::Ease::InBack).onComplete([bar = _additional] {
        if (!bar) return;
        bar->setActive(false);
        // The bar was shrunk to 0. Its size is given back while it is hidden, or it would stay
        // invisible when ShowAdditionalReward turns it on again.
        bar->setLocalScale({1, 1, 1});
    });
}

void ChallengeMainPopup::PointAt(int challengeIndex) {
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const bool isIt = _items[i]->Challenge()->Index() == challengeIndex;
        _items[i]->SetPointerVisible(isIt);
        // Row 0 gives 1, the top, and the last row gives 0: with five rows the second lies at 1 -
        // 1/4 = 0.75. A single row needs no scrolling, and the test also keeps the division from
        // being by zero.
        if (isIt && _items.size() > 1)
            _scroll->setVerticalPosition(1 - static_cast<float>(i) / static_cast<float>(_items.size() - 1));
    }
}

void ChallengeMainPopup::UpdateEverySecond() {
    const engine::DateTime now = engine::utcNow();
    // Counts down to the next midnight in UTC, not in the player's own time: at 22:15 UTC it shows
    // an hour and three quarters.
    _dayTimer->setText(AppTools::GetLocalizedTimerString(now.date().addDays(1) - now));
    if (!_campaign) return;
    if (std::exchange(_isNewDay, false)) {
        Build();
        ShowAdditionalReward();
    }
    for (const auto& item : _items) {
        if (!item) continue;
        item->UpdateEverySecond();
        const ChallengeCenterChallenge* challenge = item->Challenge();
        if (!challenge->IsExpired() || challenge->CanCollectReward()) continue;
        // Its time is up: another one comes.
        challenge->IsDaily() ? _campaign->RefreshDailyChallenges() : _campaign->RefreshGeneralChallenges();
        // Leaves the loop at once, because Replace may erase from _items, over which the loop
        // runs. A second expired row has its turn on the next tick.
        return Replace(*item);
    }
}

}  // namespace Kestrova::Tillwick::Presentation
