/*
 * Shows challenges to the player wherever he meets them: as rows in the list, as short notices, in
 * a one-time lesson and on the buttons of the farm and of levels. The campaign and its challenges
 * hold the state, and the views here only draw it and note what has been seen. A progress message
 * updates the open list and the buttons, and for a met challenge it also queues a notice and
 * remembers the challenge for the lesson. On the way home that lesson points at the button and
 * then opens the list at the same challenge. Animations end later than the calls that start them,
 * so their callbacks check whether the row or popup is still there.
 */
#include "challenges/center/challenge_screens.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "app/api/am.h"
#include "challenges/center/challenge_factory.h"
#include "challenges/center/challenge_links.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "player/api/player.h"
#include "puzzle/api/word_game.h"
#include "rewards/api/auto_collect.h"
#include "story/api/tutorials.h"
#include "ui/api/give_reward.h"
#include "ui/api/lobby_icons.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

namespace {

constexpr const char* ButtonTutorial = "challenge_button_tutorial";
constexpr const char* RefreshVideo = "ChallengeRefresh";

// A missing game manager counts as no mode at all, so callers need no null check of their own.
GameMode CurrentMode() {
    const auto* game = AM::Find<IGameManager>();
    return game ? game->CurrentGameMode() : GameMode::None;
}

// Their progress is a rank, a level or a time: there is nothing to count up.
bool IsYesOrNo(const ChallengeCenterChallenge& challenge) {
    // The answer is used in three places: the bar is hidden, the text shows no "0/1" while the
    // challenge is open, and SetChallenge does not count up.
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

// The first entry that lists the kind wins, so a key repeated in a later entry has no effect. A
// kind that no entry lists gets the fallback.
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
    FIELD(_timer);
    FIELD(_bundle);
    FIELD(_pointer);
    FIELD(_reward);
}

// Parts that a layout leaves out are null and are skipped, here and in the methods below; the same
// view serves both the list and the notices.
void ChallengeItemView::created() {
    if (_button) _button->onClick.subscribe(life(), [this] { ItemClicked.raise(*this); });
    if (_refreshButton) _refreshButton->onClick.subscribe(life(), [this] { RefreshItemClicked.raise(*this); });
    if (_bundle) {
        _bundle->onClick.subscribe(life(), [this] {
            // Decided at the moment of the tap: a chest whose reward waits acts like the button
            // and collects it, any other chest only asks for a look at its contents.
            const bool isWaiting = _challenge && _challenge->CanCollectReward();
            (isWaiting ? ItemClicked : ChestClicked).raise(*this);
        });
    }
}

// The place from which a reward flies and where the prize tooltip opens: the chest if it is on,
// else the single reward, else the row itself. It relies on ShowReward having switched the chest
// on or off.
engine::Node& ChallengeItemView::RewardNode() const {
    const bool isChest = _bundle && _bundle->node().isActive();
    return isChest ? _bundle->node() : _reward ? _reward->node() : const_cast<engine::Node&>(node());
}

// The part shared by the list and the notices. _challenge is set first because ShowReward and
// ShowProgress read it, and Next is cleared because the claim made by Replace is now fulfilled.
void ChallengeItemView::ShowChallenge(ChallengeCenterChallenge& challenge) {
    _challenge = &challenge;
    Next = nullptr;
    // A count still running for the former challenge would go on writing its numbers against the
    // goal of the new one.
    _counting.kill();
    if (_text) SetLocalizedText(_text.get(), challenge.Text());
    if (_icon) {
        _icon->SetSprite(_icons ? _icons->GetIcon(challenge.Id()) : nullptr);
        if (!challenge.Config().ci.empty()) _icon->SetImageUrl(challenge.CtaImageUrl());
    }
    ShowReward();
    if (_progress) _progress->node().setActive(!IsYesOrNo(challenge));
}

// Draws the challenge as met by passing the goal itself as progress. It does not mark the progress
// as viewed, so the list can still count up to it later.
void ChallengeItemView::ShowNotice(ChallengeCenterChallenge& challenge) {
    ShowChallenge(challenge);
    ShowProgress(challenge.MaxProgress());
}

// Starts from what the player saw last and counts up to the present state. With 3 seen, 7 reached
// and a goal of 10, the row shows 3/10, waits for the delay and runs to 7/10 within a second. If
// nothing was gained, or progress fell below what was seen, the present number stands at once.
void ChallengeItemView::SetChallenge(ChallengeCenterChallenge& challenge, float delay) {
    ShowChallenge(challenge);
    const int seen = std::clamp(challenge.LastSeenProgress(), 0, challenge.MaxProgress());
    const int progress = challenge.Progress();
    if (seen >= progress || IsYesOrNo(challenge)) {
        ShowProgress(progress);
    } else {
        ShowProgress(seen);
        constexpr float seconds = 1;
        // Shared by the two callbacks, which run long after this method has returned; a local
        // variable would be gone by then.
        const auto shown = std::make_shared<float>(static_cast<float>(seen));
        _counting = glide::value<float>(
                        *this, [shown] { return *shown; },
                        [this, shown](float value) {
                            *shown = value;
                            // The cast cuts off the fraction, so the row does not read as
                            // completed before the count has really arrived at the goal.
                            ShowProgress(static_cast<int>(value));
                        },
                        static_cast<float>(progress), seconds)
                        .delay(delay);
    }
    // Comes after LastSeenProgress has been read, so the same gain is not counted up again at the
    // next opening.
    challenge.SetProgressViewed();
    // Sets the timer and the refresh button right now; they would otherwise show the state of the
    // former challenge until the next tick.
    UpdateEverySecond();
}

void ChallengeItemView::ShowProgress(int progress) {
    const int goal = _challenge->MaxProgress();
    const bool isCompleted = progress >= goal;
    if (_progress) {
        // A goal of 0 would give the bar an empty range, so its upper end is at least 1.
        _progress->setRange(0, static_cast<float>(std::max(1, goal)));
        _progress->setValue(static_cast<float>(progress));
    }
    if (_progressText) {
        std::string text;
        if (isCompleted) {
            text = Localized("challenges.item.completed", "Completed!");
        } else if (!IsYesOrNo(*_challenge)) {
            text = engine::formatShown("{0:n0}/{1:n0}", {progress, goal});
        }
        SetLocalizedText(_progressText.get(), text);
    }
    if (_caption) {
        SetLocalizedText(_caption.get(), isCompleted ? Localized("challenge_center.claim", "Claim")
                                                     : Localized("challenges.item.reward", "Reward"));
    }
    // The count-up calls this method again and again. Comparing with the present state lets the
    // row bounce only when the completed mark turns on, not at every step.
    if (_completed && _completed->isSelfActive() != isCompleted) {
        _completed->setActive(isCompleted);
        if (isCompleted) glide::punchScale(node(), {0.05f, 0.05f, 0}, 0.33f, 4);
    }
}

// One item is shown by itself, two or more as a chest, and an empty reward shows neither.
void ChallengeItemView::ShowReward() {
    const SkuBundle& reward = _challenge->Reward();
    if (_bundle) _bundle->node().setActive(reward.Count() > 1);
    if (!_reward) return;
    const SkuItem item = reward.FirstOrDefault();
    // A chest stands for several items.
    _reward->node().setActive(reward.Count() == 1);
    if (reward.Count() == 1) _reward->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
}

void ChallengeItemView::UpdateEverySecond() {
    if (!_challenge) return;
    // A challenge without a time limit has a timeout of zero. Once the reward waits, the time no
    // longer matters and the timer goes.
    const bool isTimed = _challenge->Timeout() > engine::TimeSpan::zero() && !_challenge->CanCollectReward();
    if (_timer) _timer->setActive(isTimed);
    if (_timerText && isTimed) _timerText->setText(AppTools::GetLocalizedTimerString(_challenge->TimeLeft()));
    if (_refreshButton) {
        const auto* ads = AM::Find<IAdsFeature>();
        // Asked anew each second, since a video can become ready or be used up while the row is in
        // view. The button also needs a challenge that may be skipped, is not yet completed and
        // has a successor to take its place.
        _refreshButton->node().setActive(_challenge->Config().isskip && !_challenge->IsCompleted() && ads &&
                                         ads->CanShowRewardedVideo(RefreshVideo) &&
                                         _challenge->Campaign()->IsNextChallengeAvailable(*_challenge));
    }
    const auto* playing = dynamic_cast<const ReachSessionTimeChallenge*>(_challenge);
    if (!playing || playing->IsCompleted()) return;
    // The goal is in minutes and the elapsed time in seconds. A goal of 10 makes 600 s; after 150
    // s there are 450 left, the bar stands at 1 - 450/600 = 0.25 and the text counts down from
    // there. A completed one returned above and keeps its text from ShowProgress.
    const int seconds = playing->MaxProgress() * 60, left = std::max(0, seconds - playing->Elapsed());
    if (_progress) _progress->setNormalizedValue(1 - static_cast<float>(left) / static_cast<float>(std::max(1, seconds)));
    if (_progressText)
        _progressText->setText(AppTools::GetLocalizedTimerString(engine::TimeSpan::fromSeconds(left)));
}

void ChallengeItemView::SetPointerVisible(bool isVisible) {
    if (_pointer) _pointer->setActive(isVisible);
}

// The way to the reward of the day

ENGINE_DESCRIBE(ChallengeProgressItemView) {
    FIELD(_vSignGO);
    FIELD(_numberText);
}

void ChallengeProgressItemView::SetCompleted(bool animated) {
    // A mark goes on only once. Later calls return here, so RefreshCompletedItems may start from
    // the first item each time without making old marks bounce again.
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

// Builds the marks anew, because a completed mark cannot be turned back. The caller makes sure
// that count is above 0.
void ChallengeProgressView::Initialize(int count, const SkuBundle& reward) {
    for (const auto& item : _items) item->node().destroy();
    _items.clear();
    _progressBar->setRange(0, static_cast<float>(count));
    for (int number = 1; number <= count; ++number) {
        engine::Node& node = engine::instantiate(*_progressItem, &_progressBar->node());
        // Spreads the marks over the bar by their share of the whole: of four, the first sits at
        // 0.25 and the last at the right end, each at half the height.
        const engine::Vec2 place{static_cast<float>(number) / static_cast<float>(count), 0.5f};
        node.rectangle()->setAnchors(place, place);
        _items.emplace_back(node.get<ChallengeProgressItemView>())->SetupItemText(number);
    }
    _prizeTooltip->SetSkuBundle(reward);
}

// Begins at the seen state without any show, then moves on. With 1 seen and 3 completed, the first
// mark is on at once; after 0.8 s the bar runs to 3 for a second, marks 2 and 3 bounce, and 0.6 s
// later ProgressRefreshed is raised. The event also comes when both numbers are equal, so the
// listener must check whether the goal is reached.
void ChallengeProgressView::SetupProgressState(int seen, int completed) {
    constexpr float untilLooked = 0.8f, seconds = 1;
    _progressBar->setValue(static_cast<float>(seen));
    RefreshCompletedItems(seen, false);
    glide::value<float>(
        *this, [this] { return _progressBar->value(); }, [this](float value) { _progressBar->setValue(value); },
        static_cast<float>(completed), seconds)
        .delay(untilLooked)
        .onComplete([this, completed] {
            RefreshCompletedItems(completed, true);
            constexpr float untilSeen = 0.6f;
            glide::call(*this, untilSeen, [this] { ProgressRefreshed.raise(); });
        });
}

void ChallengeProgressView::RefreshCompletedItems(int completed, bool animated) {
    // Bounded by both numbers: more completed challenges than marks simply turn all marks on.
    for (std::size_t i = 0; i < _items.size() && static_cast<int>(i) < completed; ++i) _items[i]->SetCompleted(animated);
}

// The list ----------------------------------------------------------------------------------------------------------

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

// Build needs the refreshed campaign, and PointAt needs the rows and must follow Build, which
// scrolls back to the top. The reward of the day is collected at the end of a chain:
// ShowAdditionalReward starts the bar, the bar raises ProgressRefreshed, and that calls
// CollectAdditionalReward.
void ChallengeMainPopup::OnShowing(const ChallengeMainPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = AM::Get<ChallengeCenterFeature>().TryGetCampaign();
    if (!_campaign) return;
    _campaign->RefreshDailyChallenges();
    _campaign->RefreshGeneralChallenges();
    Build();
    if (_additionalProgress)
        _additionalProgress->ProgressRefreshed.subscribe(whileShowing(),
                                                         [this] { CollectAdditionalReward(); });
    ShowAdditionalReward();
    UpdateEverySecond();
    if (data && data->IsTutorial) PointAt(data->ChallengeIndex);
    _progress =
        Messaging::Messenger::Default().Register<ChallengeCenter::ChallengeCenterProgressChangedMessage>(
            [this](const ChallengeCenter::ChallengeCenterProgressChangedMessage& message) {
                if (!IsShowing()) return;
                for (const auto& item : _items) {
                    if (item && item->Challenge() == &message.Challenge)
                        item->SetChallenge(message.Challenge, 0);
                }
                // Another daily challenge is done, so the bar moves one step on and may end in the
                // reward.
                if (message.Challenge.IsDaily() && message.Challenge.IsCompleted()) ShowAdditionalReward();
            });
}

engine::Node& ChallengeMainPopup::Add(const engine::Ref<engine::Node>& nodeTemplate) {
    engine::Node& node = engine::instantiate(*nodeTemplate, _rows.get());
    // The template may lie switched off in the scene, so the copy is switched on explicitly.
    node.setActive(true);
    return node;
}

// Rows and titles may have been destroyed already by their own animations, hence the null checks.
// Daily rows come first, then the title, then the general rows; the title is left out when there
// is nothing below it.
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
    if (_items.empty()) _others.emplace_back(&Add(_allDone));
    if (!_campaign->GeneralChallenges().empty()) _others.emplace_back(&Add(_generalTitle));
    for (ChallengeCenterChallenge* challenge : _campaign->GeneralChallenges()) AddRow(*challenge);
    // The scroll position is a share of the content's height, so the layout has to know the new
    // rows before it is set.
    engine::layout::updateAll();
    if (_scroll) _scroll->setVerticalPosition(1);
}

void ChallengeMainPopup::AddRow(ChallengeCenterChallenge& challenge) {
    auto* row = Add(_rowTemplate).get<ChallengeItemView>();
    constexpr float popupAppears = 0.4f, next = 0.16f;
    row->SetChallenge(challenge, popupAppears + next * static_cast<float>(_items.size()));
    row->ItemClicked.subscribe(life(), [this](ChallengeItemView& clicked) { Click(clicked); });
    row->RefreshItemClicked.subscribe(life(), [this](ChallengeItemView& clicked) { Skip(clicked); });
    row->ChestClicked.subscribe(life(), [this](ChallengeItemView& clicked) {
        _prizeTooltip->ShowAt(clicked.Challenge()->Reward(), clicked.RewardNode().position());
    });
    _items.emplace_back(row);
}

// One tap has two meanings: a waiting reward is collected and the row replaced, while an open
// challenge leads to the place where it can be met. A completed challenge with nothing to collect
// does neither.
void ChallengeMainPopup::Click(ChallengeItemView& row) {
    row.SetPointerVisible(false);
    ChallengeCenterChallenge* challenge = row.Challenge();
    if (!IsShowing() || !challenge) return;
    auto& feature = AM::Get<ChallengeCenterFeature>();
    const auto funnel = feature.CreateFunnel(feature.Tag(), "CTA");
    if (challenge->CanCollectReward()) {
        const auto reward = challenge->TryCollectReward(feature.CreateFunnel(feature.Tag(), "ChallengeRewardCollected"));
        // Nothing was handed out, so nothing flies and the row keeps its challenge.
        if (!reward) return;
        FlyReward(*reward, {.From = &row.RewardNode(), .Funnel = funnel});
        Replace(row);
        return;
    }
    if (challenge->IsCompleted()) return;
    if (HasMode(CurrentMode(), GameMode::Word)) {
        // Only a level that can be taken up again is left.
        const auto* levels = AM::Find<IWordGameFeature>();
        // All three must hold: the campaign lets the player leave levels, the word game is there,
        // and it keeps saves. Otherwise the tap does nothing rather than cost him his level.
        if (!_campaign->MayLeaveLevels() || !levels || !levels->IsUsingSaves()) return;
    }
    const auto link = FollowChallengeLink(challenge->CtaDeeplink(), feature.Tag(), this);
    if (!link) return;
    engine::guarded("OnCtaDeeplink", [&] { challenge->OnCtaDeeplink(); });
    feature.AnalyticsAdapter.SendChallengeActionClicked(*challenge, link->Type, link->Value, funnel);
}

void ChallengeMainPopup::Skip(ChallengeItemView& row) {
    const auto* ads = AM::Find<IAdsFeature>();
    // The refresh button is updated once a second, so the video may have gone since then; the tap
    // asks again.
    if (!ads || !ads->CanShowRewardedVideo(RefreshVideo)) {
        AM::Get<Marrowtap::IPopupManager>().ShowAdsNotReadyPopup();
        return;
    }
    SkipAfterVideo(engine::Ref(this), engine::Ref(&row)).forget();
}

engine::Task<void> ChallengeMainPopup::SkipAfterVideo(engine::Ref<ChallengeMainPopup> self,
                                                      engine::Ref<ChallengeItemView> row) {
    // Read before the wait, because the row may have been given another challenge by the time the
    // video ends.
    ChallengeCenterChallenge& challenge = *row->Challenge();
    auto& feature = AM::Get<ChallengeCenterFeature>();
    const auto funnel = feature.CreateFunnel(RefreshVideo, RefreshVideo);
    // A video that was not watched to a good end changes nothing.
    if (!co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(RefreshVideo, RefreshVideo)) co_return;
    if (!challenge.IsCompleted()) challenge.Campaign()->SkipChallenge(challenge, funnel);
    if (self && row) self->Replace(*row);
}

// Looks for a challenge that no other row shows or has claimed through Next. The row's own
// challenge passes the test as well, so it can stay when it is still on offer; with no match the
// row leaves the list.
void ChallengeMainPopup::Replace(ChallengeItemView& row) {
    const bool isDaily = row.Challenge()->IsDaily();
    const ChallengeCenterChallenge* old = row.Challenge();
    const auto& offered = isDaily ? _campaign->DailyChallenges() : _campaign->GeneralChallenges();
    const auto next = std::ranges::find_if(offered, [&](const ChallengeCenterChallenge* challenge) {
        return challenge == old || std::ranges::none_of(_items, [&](const engine::Ref<ChallengeItemView>& item) {
                   return item && (item->Challenge() == challenge || item->Next == challenge);
               });
    });
    constexpr float leave = 0.4f, come = 0.4f;
    if (next == offered.end()) return Remove(row);
    row.Next = *next;
    glide::scale(row.node(), 0, leave).ease(engine::Ease::InBack).onComplete([item = engine::Ref(&row)] {
        // The popup can be rebuilt within the 0.4 s of shrinking, and then the row is gone.
        if (!item || !item->Next) return;
        item->SetChallenge(*item->Next, 0);
        glide::scale(item->node(), 1, come).ease(engine::Ease::OutBack);
    });
}

void ChallengeMainPopup::Remove(ChallengeItemView& row) {
    constexpr float leave = 0.4f, close = 0.3f;
    // The row stops counting at once, although it stays in view until both animations are over.
    std::erase_if(_items, [&](const auto& item) { return item.get() == &row; });
    const bool wasLastDaily = std::ranges::none_of(_items, [](const auto& item) { return item->Challenge()->IsDaily(); });
    glide::scale(row.node(), 0, leave).ease(engine::Ease::InBack).onComplete([this, item = engine::Ref(&row), wasLastDaily] {
        if (!item) return;
        engine::RectTransform& rectangle = *item->node().rectangle();
        glide::resize(rectangle, {rectangle.sizeDelta().x, 0}, close).onComplete([this, item, wasLastDaily] {
            if (!item) return;
            item->node().destroy();
            if (!wasLastDaily || !IsShowing()) return;
            engine::Node& done = Add(_allDone);
            done.setAsFirstSibling();
            // Kept with the titles so that the next Build clears it away.
            _others.emplace_back(&done);
        });
    });
}

void ChallengeMainPopup::ShowAdditionalReward() {
    if (!_additional) return;
    const int goal = _campaign->AmountOfDailyChallengesForReward();
    _additional->setActive(goal > 0 && !_campaign->IsAdditionalRewardCollected());
    // Hidden when the campaign sets no goal or the reward has been taken; the marks need not be
    // built then.
    if (!_additional->isSelfActive()) return;
    _additionalProgress->Initialize(goal, _campaign->AdditionalReward());
    _additionalProgress->SetupProgressState(_campaign->LastSeenAdditionalRewardProgress(),
                                            _campaign->CompletedDailyChallengesCount());
    _campaign->SetAdditionalRewardProgressViewed();
}

void ChallengeMainPopup::CollectAdditionalReward() {
    // The list may have been closed while the bar was moving. The reward is then left uncollected
    // here, and a later showing comes back to it.
    if (!IsShowing() || _campaign->CompletedDailyChallengesCount() < _campaign->AmountOfDailyChallengesForReward())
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
        bar->setLocalScale({1, 1, 1});
    });
}

void ChallengeMainPopup::PointAt(int challengeIndex) {
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const bool isIt = _items[i]->Challenge()->Index() == challengeIndex;
        _items[i]->SetPointerVisible(isIt);
        if (isIt && _scroll && _items.size() > 1)
            _scroll->setVerticalPosition(1 - static_cast<float>(i) / static_cast<float>(_items.size() - 1));
    }
}

void ChallengeMainPopup::UpdateEverySecond() {
    const engine::DateTime now = engine::utcNow();
    if (_dayTimer) _dayTimer->setText(AppTools::GetLocalizedTimerString(now.date().addDays(1) - now));
    if (!_campaign) return;
    for (const auto& item : _items) {
        if (!item) continue;
        item->UpdateEverySecond();
        const ChallengeCenterChallenge* challenge = item->Challenge();
        if (!challenge->IsExpired() || challenge->CanCollectReward()) continue;
        // Its time is up: another one comes.
        challenge->IsDaily() ? _campaign->RefreshDailyChallenges() : _campaign->RefreshGeneralChallenges();
        // Replace may change _items, so the loop must not go on after it.
        return Replace(*item);
    }
}

// Notices -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(ChallengeNotificationPopup) {
    FIELD(_item);
}

void ChallengeNotificationPopup::OnShowing(const ChallengeNotificationPopupInData* data,
                                           engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (data && data->Challenge && _item) _item->ShowNotice(*data->Challenge);
    constexpr float untilRead = 4;
    // Closes itself after four seconds, unless it has been closed before that.
    glide::call(*this, untilRead, [this] {
        if (IsShowing()) Hide(true);
    });
}

// Ties challenges to the moments of the game: it counts popups, queues notices for met challenges
// and adds its actions to three placements. Everything is set up here and works from events
// afterwards.
ChallengeNotices::ChallengeNotices(PlacementCollection& placements, Marrowtap::IPopupManager& popups)
    : _popups(popups) {
    _subscriptions.push_back(popups.PopUpShowEvent.subscribe([this](PopupID id) {
        // The notice of a met challenge and the rewards that do not block the game are left out of
        // the count; if they counted, the notice itself could put off the lesson that follows from
        // it.
        if (id != PopupID::challenge_center_notification_popup && id != PopupID::non_blocking_reward_popup)
            ++_popupsShown;
    }));
    auto& messenger = Messaging::Messenger::Default();
    _subscriptions.push_back(messenger.Register<ChallengeCenter::ChallengeCenterProgressChangedMessage>(
        [this](const ChallengeCenter::ChallengeCenterProgressChangedMessage& message) {
            if (!message.Challenge.IsCompleted()) return;
            const auto* story = AM::Find<INovelController>();
            // While the story is on, a met challenge brings no notice and is not remembered for
            // the lesson either.
            if (story && story->IsNovelEnabled()) return;
            // The last one met wins: the lesson is about a single challenge, while every one of
            // them waits for its notice.
            _tutorial = &message.Challenge;
            _waiting.push_back(&message.Challenge);
            ShowNext();
        }));
    placements["ChallengeCenter"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        auto& feature = AM::Get<ChallengeCenterFeature>();
        if (feature.IsInitializedAndEnabled() && feature.TryGetCampaign())
            queue.Add(std::make_shared<PopupAction>(PopupID::challenge_center_popup, ChallengeMainPopupInData(),
                                                    args.Placement(), args.Funnel()));
    });
    placements["AppLoaded"].AddListener([](IUiActionQueue& queue, PlacementArgs&) {
        auto& feature = AM::Get<ChallengeCenterFeature>();
        ChallengeCenterCampaign* campaign = feature.TryGetCampaign();
        // Only a campaign that is over and still holds rewards is dealt with here; a running one
        // leaves them to be collected in the list.
        if (!campaign || !campaign->IsOver() || campaign->RewardsToCollect() == 0) return;
        const auto funnel = AppTools::CreateIconClicked("RewardAutoCollectPopup", feature.Tag());
        // Collected before the new campaign starts below, as the rewards belong to the old one.
        const SkuBundle reward = campaign->CollectWaitingRewards(funnel);
        if (reward.IsEmpty()) return;
        queue.Add(std::make_shared<AutoCollectRewardAction>("Challenge Center", "challenges.center.title", reward, funnel),
                  AutoCollectRewardAction::Priority);
        feature.StartNewCampaign();
    });
    // It leads the player from the farm to his first reward, but never as the second pop-up on the way home.
    placements["BackToLobby"].AddListener([this](IUiActionQueue& queue, PlacementArgs& args) {
        if (!_tutorial || AM::Get<Player>().DidUserWatchTutorial(ButtonTutorial)) return;
        constexpr int last = -1000;
        // The number of popups is noted when the action is queued. InvokeAsync compares it when
        // its turn comes, after the others in the queue.
        queue.Add(std::make_shared<ChallengeButtonTutorialAction>(*_tutorial, _popupsShown, args.Placement(),
                                                                  args.Funnel()),
                  last);
    });
}

// Shows one notice at a time: closing it calls this method again until the queue is empty. A call
// while one is open returns at once, and the challenge waits in _waiting.
void ChallengeNotices::ShowNext() {
    if (_isOpen || _waiting.empty()) return;
    ChallengeNotificationPopupInData data;
    data.Challenge = _waiting.front();
    _waiting.pop_front();
    // Set before Show, because the callback that clears it belongs to the popup being opened.
    _isOpen = true;
    const bool isShown = _popups.Show(PopupID::challenge_center_notification_popup, std::move(data),
                                      {"challenge_center_notification_popup", false, "ChallengeCenter"},
                                      {.CloseCompleted = [this](auto&&...) {
                                          _isOpen = false;
                                          ShowNext();
                                      }});
    // Without a popup there is no closing callback, so the flag is cleared here; otherwise no
    // further notice would ever come.
    if (!isShown) _isOpen = false;
}

ENGINE_DESCRIBE(ChallengeTutorialPopup) {
    FIELD(_challengeButton);
    FIELD(_tooltip);
    FIELD(_tooltipText);
}

// Puts the name of the center into the sentence as {0}, so a translation can place it where its
// grammar wants it, then lays the copy of the button over the real one.
void ChallengeTutorialPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (_tooltipText) {
        const std::string center = Localized("challenges.tutorial.tooltip.description_center", "Challenge Center");
        SetLocalizedText(_tooltipText.get(), engine::formatShown(Localized("challenges.tutorial.tooltip.description",
                                                                           "Go to {0} to collect your reward!"),
                                                                 {"<color=#4E8A2B><b>" + center + "</b></color>"}));
    }
    if (!_challengeButton) return;
    // A bright copy stands exactly where the real one is.
    if (const engine::Node* button = LobbyIconsContainer::TryGetIconSceneNode("ChallengeCenter")) {
        _challengeButton->node().setPosition(button->position());
        if (_tooltip) {
            engine::Vec3 place = _tooltip->position();
            // Only the height follows the button; the tooltip keeps its own place from left to
            // right.
            place.y = button->position().y;
            _tooltip->setPosition(place);
        }
    }
    _challengeButton->onClick.subscribe(whileShowing(), [this] { Hide(false); });
}

ChallengeButtonTutorialAction::ChallengeButtonTutorialAction(ChallengeCenterChallenge& challenge, int popupsBefore,
                                                             const Tillwick::Placement* placement,
                                                             Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::challenge_center_tutorial_popup, placement, std::move(funnel)),
      _challenge(challenge),
      _popupsBefore(popupsBefore) {}

// Ends without a popup when another one opened since the action was queued, or when the reward has
// been collected in the meantime. With 5 noted and 6 now, the lesson is put off; it is not marked
// as watched, so a later way home can bring it.
engine::Task<void> ChallengeButtonTutorialAction::InvokeAsync(engine::CancelToken token) {
    const bool hasSeenOthers = AM::Get<ChallengeNotices>().PopupsShown() != _popupsBefore;
    if (hasSeenOthers || !_challenge.CanCollectReward()) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

// Marks the lesson as watched however it was closed, as the cancelled flag is not looked at. The
// list follows as the next action, with the same placement and funnel, and its index tells PointAt
// which row to mark.
void ChallengeButtonTutorialAction::OnPopupClosed(bool, const std::any&) {
    AM::Get<Player>().SetUserWatchedTutorial(ButtonTutorial);
    ChallengeMainPopupInData data;
    data.IsTutorial = true;
    data.ChallengeIndex = _challenge.Index();
    ScheduleNextAction(
        std::make_shared<PopupAction>(PopupID::challenge_center_popup, std::move(data), Placement(), Funnel()));
}

// The buttons -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(ChallengeButtonController) {
    FIELD(_isInLevel);
}

// May be null when the feature does not exist, which is why UpdateState tests Feature() before
// using it.
ChallengeCenterFeature* ChallengeButtonController::InitFeature() {
    return AM::Find<ChallengeCenterFeature>();
}

// Both buttons listen for progress, but only the one in levels follows the start of a level and
// the end of its board.
void ChallengeButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
    auto& messenger = Messaging::Messenger::Default();
    _messages.push_back(messenger.Register<ChallengeCenter::ChallengeCenterProgressChangedMessage>(
        [this](const auto&) { UpdateState(); }));
    if (!_isInLevel) return;
    _messages.push_back(messenger.Register<LevelStartedMessage>([this](const auto&) {
        // A new level brings the button back after the last board had hidden it.
        _isBoardCompleted = false;
        UpdateState();
    }));
    _messages.push_back(messenger.Register<BoardCompletedMessage>([this](const auto&) {
        _isBoardCompleted = true;
        UpdateState();
    }));
}

// In a level the button is there only with a campaign and an unfinished board. On the farm it can
// also appear locked, as a promise, before there is a campaign.
void ChallengeButtonController::UpdateState() {
    if (!View()) return;
    const ChallengeCenterCampaign* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    if (_isInLevel) {
        View()->SetEnabled(campaign && !_isBoardCompleted);
    } else {
        // It announces itself one level before.
        const int unlockedAfter = GetChallengeCenterUnlockLevel(AM::Get<IConfiguration>());
        // With an unlock after level 10, a player who has won level 9 sees the locked button,
        // since 9 + 1 >= 10; after level 8 it stays hidden.
        const bool isNear = AM::Get<Player>().LastLevelWon() + 1 >= unlockedAfter;
        View()->SetEnabled(campaign || (isNear && Feature() && Feature()->IsInitialized()));
        View()->SetLocked(!campaign);
        if (!campaign) {
            View()->SetTooltipLocalized(false);
            View()->SetTooltipText(engine::formatShown(
                Localized("challenge_center.lobby_locked_tooltip.description", "Unlocks after level {0}"),
                {unlockedAfter}));
        }
    }
    // The badge stands for rewards that wait, not for open challenges.
    View()->SetNotificationBadgeActive(campaign && campaign->RewardsToCollect() > 0);
}

// Checks everything again at the tap, since the campaign may have ended or another action may have
// started after the last UpdateState. The funnel tells the analytics which of the two buttons was
// used.
void ChallengeButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || placements->IsBusy() || !IsFeatureEnabled() || !Feature()->TryGetCampaign()) return;
    const auto funnel = AppTools::CreateIconClicked(_isInLevel ? "LevelIcon" : "LobbyIcon", Feature()->Tag());
    Feature()->AnalyticsAdapter.SendIconClicked(funnel);
    placements->Invoke(std::make_shared<PopupAction>(PopupID::challenge_center_popup, ChallengeMainPopupInData(),
                                                     nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
