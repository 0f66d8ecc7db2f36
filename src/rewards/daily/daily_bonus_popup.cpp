/*
 * Shows the calendar of daily rewards, collects what is due today along with any monthly chests,
 * and then plays their way to the player. A showing passes through BeginDay, which collects,
 * offers a video for a missed day or starts the calendar anew. Collecting takes the rewards from
 * the campaigns first; the animations follow and end in ShowReward and OnCollectRewardClicked,
 * with _dailyReward, _monthlyReward and _onItsWay holding what has not flown yet. DailyBonusAction
 * opens the popup from placements, and the lobby button does so on a tap or when a new day begins.
 */
#include "rewards/daily/daily_bonus_popup.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "contact/api/notifications.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "rewards/timed/daily_bonus_settings.h"
#include "ui/api/early_tap.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using namespace DailyBonusExtensions;

ENGINE_DESCRIBE(DailyBonusPopup) {
    FIELD(_dayTabs);
    FIELD(_leftLamps);
    FIELD(_rightLamps);
    FIELD(_currentDayIndicator);
    FIELD(_monthlyView);
    FIELD(_rewardBackground);
    FIELD(_rewardGift);
    FIELD(_tapToCollect);
    FIELD(_rewardItems);
    FIELD(_missedDayOffer);
    FIELD(_doubleOffer);
    FIELD(_prizeTooltip);
}

namespace {

constexpr const char* Video = "DailyBonus";
constexpr const char* PopupName = "daily_bonus";

// A video is offered only if the setting allows it, an ad can be shown, and its value reaches the
// minimum; a value equal to the minimum is enough.
bool IsOffered(bool isEnabled, double leastValue) {
    const auto* ads = AM::Find<IAdsFeature>();
    double value = 0;
    return isEnabled && ads && ads->CanShowRewardedVideo(Video, value) && value >= leastValue;
}

}  // namespace

void DailyBonusPopup::OnShowing(const DailyBonusPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto& feature = AM::Get<DailyBonusFeature>();
    _funnel = data ? data->Funnel : nullptr;
    _campaign = data && data->Campaign ? data->Campaign : feature.TryGetCampaign();
    // Left over from an earlier showing, these would be shown again and would also make the
    // midnight handler below ignore its message.
    _dailyReward.Clear();
    _monthlyReward.Clear();
    _rewardBackground->node().setActive(false);
    if (!_campaign) {
        engine::logWarning("No daily bonus campaign provided, hide popup");
        Hide(true);
        return;
    }
    for (const auto& tab : _dayTabs) {
        tab->BundleClick.subscribe(whileShowing(), [this, tab] {
            _prizeTooltip->ShowAt(tab->CurrentBundle(), tab->node().position());
        });
    }
    _monthlyView->ChestPressed.subscribe(whileShowing(), [this](const SkuBundle& prize, engine::Vec3 place) {
        _prizeTooltip->ShowAt(prize, place);
    });
    _rewardBackground->onClick.subscribe(whileShowing(), [this] {
        // While the double offer is open, a tap beside it does nothing; the answer to the offer
        // does the collecting.
        if (!_doubleOffer->IsOpen()) OnCollectRewardClicked();
    });
    _ready = Messaging::Messenger::Default().Register<DailyBonusReadyMessage>(
        [this](const DailyBonusReadyMessage&) {
            // Midnight: the next day has begun under the player's eyes, perhaps in the next calendar.
            const bool isAsked = _missedDayOffer->IsOpen();
            DailyBonusCampaign* campaign = AM::Get<DailyBonusFeature>().TryGetCampaign();
            // A reward not yet flown would be overwritten by the next one, and an open question
            // still refers to the old day, so in both cases the message is ignored.
            if (!IsShowing() || !_dailyReward.IsEmpty() || isAsked || !campaign) return;
            _campaign = campaign;
            BeginDay();
        });
    BeginDay();
}

// A day that wasn't missed is collected at once. For a missed one the player may save his row with
// a video if one can be offered; if not, the calendar starts anew without asking.
void DailyBonusPopup::BeginDay() {
    if (!_campaign->IsDaySkipped()) return SetupItemsCollectReward();
    const auto segments = AM::Get<Segments::ISegmentQueryable>().Query();
    if (!IsOffered(IsDontMissDayRVFlowEnabled(*_campaign, *segments), GetDontMissDayRVEcpmValue(*_campaign)))
        return StartAnew();
    // Draws the calendar behind the question, without collecting anything yet.
    SetupMainItems();
    _missedDayOffer->Show(GetDontMissDayAutocloseSeconds(*_campaign),
                          Localized("daily_bonus.starts_over_in", "Starts over in: {0}"),
                          [this](bool watches) {
                              if (watches) {
                                  WatchForMissedDay(this).forget();
                              } else {
                                  StartAnew();
                              }
                          });
}

void DailyBonusPopup::StartAnew() {
    auto& feature = AM::Get<DailyBonusFeature>();
    feature.StartAnew();
    // Starting anew may have put another campaign in place of the old one, so the pointer is
    // fetched again before anything is drawn from it.
    _campaign = feature.TryGetCampaign();
    if (!_campaign) return Hide(true), void();
    SetupItemsCollectReward();
}

engine::Task<void> DailyBonusPopup::WatchForMissedDay(engine::Ref<DailyBonusPopup> self) {
    const bool isEarned = co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(Video, PopupName);
    // The popup may have been closed or destroyed during the video, so nothing of it is touched
    // before this test. In that case neither collecting nor starting anew happens here.
    if (!self || !self->IsShowing()) co_return;
    isEarned ? self->SetupItemsCollectReward() : self->StartAnew();
}

void DailyBonusPopup::SetupItemsCollectReward() {
    // Drawn before collecting, so that today still looks open. The animations below then light its
    // lamps and move the marker.
    SetupMainItems();
    // Has to be read before TryCollectReward: once a day is collected DayIndex stands one further,
    // which is why SetupMainItems subtracts one in that case.
    _collectedDay = _campaign->DayIndex();
    _dailyReward = _campaign->TryCollectReward(_funnel).value_or(SkuBundle());

    auto* months = AM::Find<MonthlyRewardsFeature>();
    MonthlyRewardsCampaign* month = months ? months->TryGetCampaign() : nullptr;
    std::vector<int> opened;
    if (month) {
        for (const MonthlyReward& chest : month->Rewards()) {
            // The chests have to be listed while they can still be collected; after
            // TryCollectReward it could no longer be told which ones to open.
            if (chest.CanCollectReward()) opened.push_back(chest.RewardIndex);
        }
        _monthlyReward = month->TryCollectReward(_funnel).value_or(SkuBundle());
    }

    SkuBundle all = _dailyReward;
    all.Add(_monthlyReward);
    // Nothing was due: the calendar stays as drawn, with the countdown on the next day, and no
    // reward is shown.
    if (all.IsEmpty()) return;
    // Held from collecting until the reward flies. It also tells OnCollectRewardClicked and
    // OnHideButton that there is still something to hand over.
    _onItsWay = std::make_unique<RewardOnItsWay>(all);
    // Each step pushes the next one back. With a chest and a daily reward the chest opens at 0.5,
    // the lamps light at 1.4 and the reward appears at 1.8; with only a daily reward the lamps
    // light at 0.5 and it appears at 0.9.
    constexpr float popupAppears = 0.5f, chestOpens = 0.9f;
    float delay = popupAppears;
    if (!_monthlyReward.IsEmpty()) {
        glide::call(*this, delay, [this, opened] { _monthlyView->ShowCollectRewardsAnimation(opened); });
        delay += chestOpens;
    }
    if (!_dailyReward.IsEmpty()) {
        glide::call(*this, delay, [this] {
            // A day beyond the last tab is shown on the last one: with seven tabs, day 9 becomes
            // index 6. The lamp lists may be shorter than the tabs, hence their own check.
            const auto day =
                static_cast<std::size_t>(std::clamp(_collectedDay, 0, static_cast<int>(_dayTabs.size()) - 1));
            for (const auto* lamps : {&_leftLamps, &_rightLamps}) {
                if (day < lamps->size()) (*lamps)[day]->SetLampActiveAnimated(true);
            }
            PlaceMarker(static_cast<int>(day), true);
        });
        delay += 0.4f;
    }
    glide::call(*this, delay, [this] { ShowReward(); });
}

void DailyBonusPopup::SetupMainItems() {
    auto* months = AM::Find<MonthlyRewardsFeature>();
    MonthlyRewardsCampaign* month = months ? months->TryGetCampaign() : nullptr;
    _monthlyView->node().setActive(month != nullptr);
    if (month) _monthlyView->Init(*month);
    const bool canCollect = _campaign->CanCollectReward();
    // After collecting, DayIndex already points to the next day. With DayIndex 3 and nothing left
    // to collect, today is 2, tabs 0 to 2 are taken and tab 3 gets the countdown. With DayIndex 3
    // still to be collected, today is 3 and only tabs 0 to 2 are taken.
    const int today = canCollect ? _campaign->DayIndex() : std::max(0, _campaign->DayIndex() - 1);
    // Cleared first, since the loop sets it for one tab at most and for none when today is the
    // last day.
    _runningTimer = nullptr;
    for (int i = 0; i < static_cast<int>(_dayTabs.size()); ++i) {
        DailyRewardTabItemView& tab = *_dayTabs[static_cast<std::size_t>(i)];
        const bool isTaken = i < today || (i == today && !canCollect);
        tab.SetDay(i, i == today, IsDailyBonusDayGolden(*_campaign, i));
        tab.SetTimerVisible(false);
        tab.SetCompleted(isTaken);
        if (isTaken) {
            tab.SetupSkus(_campaign->GetReward(i));
            // Every day before today counts as taken; one that is missing from the completed days
            // is then marked as skipped on top of that.
            if (i < today && !_campaign->CompletedDays().contains(i)) tab.SetSkipped();
        } else {
            tab.SetupBundle(_campaign->GetReward(i), GetRewardBundleImageIndex(*_campaign, i),
                            _campaign->GetRewardBundleImageUrl(i).value_or(""));
        }
        for (const auto* lamps : {&_leftLamps, &_rightLamps}) {
            if (static_cast<std::size_t>(i) < lamps->size())
                (*lamps)[static_cast<std::size_t>(i)]->SetLampVisibleInstantly(isTaken);
        }
        if (i == today + 1 && !canCollect) {
            tab.SetTimerVisible(true);
            tab.UpdateTimer(_campaign->CountdownTimer());
            _runningTimer = engine::Ref(&tab);
        }
    }
    // While today waits to be collected, the marker stands on the day before, so that the
    // animation can move it on: for day 3 it starts at 2. Day 0 has none before it and starts at
    // 0.
    PlaceMarker(canCollect ? std::max(today, 1) - 1 : today, false);
}

void DailyBonusPopup::PlaceMarker(int day, bool isAnimated) {
    if (_dayTabs.empty()) return;
    const auto index = static_cast<std::size_t>(std::clamp(day, 0, static_cast<int>(_dayTabs.size()) - 1));
    // Only the height follows the tab; the marker keeps its own x and z. The tab's local height is
    // used as the marker's own, so both have to sit in matching local spaces.
    const float y = _dayTabs[index]->node().localPosition().y;
    if (isAnimated) {
        glide::moveLocalY(*_currentDayIndicator, y, 0.33f);
    } else {
        engine::Vec3 place = _currentDayIndicator->localPosition();
        place.y = y;
        _currentDayIndicator->setLocalPosition(place);
    }
}

// Runs twice when there is both a chest and a daily reward: first for the chest, then again from
// OnCollectRewardClicked for the daily one.
void DailyBonusPopup::ShowReward() {
    _rewardBackground->node().setActive(true);
    _rewardGift->setLocalScale({0, 0, 1});
    glide::scale(*_rewardGift, 1, 0.4f).ease(engine::Ease::OutBack);
    ShowRewardItems();
    const auto segments = AM::Get<Segments::ISegmentQueryable>().Query();
    // Only the daily reward can be doubled. While a chest is on show the offer is held back; it
    // comes in the second round, when _monthlyReward has been emptied.
    const bool canDouble =
        _monthlyReward.IsEmpty() && !_dailyReward.IsEmpty() &&
        IsOffered(IsDoubleRewardRVEnabled(*_campaign, *segments), GetDoubleRewardRVEcpmValue(*_campaign));
    _tapToCollect->setActive(!canDouble);
    if (canDouble) {
        _doubleOffer->Show(GetDoubleRewardAutocollectSeconds(*_campaign),
                           Localized("autocollect_in", "Auto collect in: {0}"), [this](bool watches) {
                               if (watches) {
                                   WatchForDouble(this).forget();
                               } else {
                                   OnCollectRewardClicked();
                               }
                           });
        return;
    }
    _tapToCollect->setLocalScale({0, 0, 1});
    glide::scale(*_tapToCollect, 1, 0.33f).delay(0.8f).ease(engine::Ease::OutBack);
}

void DailyBonusPopup::ShowRewardItems() {
    // The chest goes first if there is one. Views beyond the end of the bundle get an item without
    // a Sku and are hidden, which also clears them between the two rounds.
    const SkuBundle& shown = _monthlyReward.IsEmpty() ? _dailyReward : _monthlyReward;
    for (std::size_t i = 0; i < _rewardItems.size(); ++i) {
        const SkuItem item = shown.ElementAtOrDefault(static_cast<int>(i));
        engine::Node& view = _rewardItems[i]->node();
        view.setActive(item.Sku != SkuId::None);
        if (item.Sku == SkuId::None) continue;
        _rewardItems[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
        view.setLocalScale({0, 0, 1});
        // The items pop up one after another, at 0.4, 0.48, 0.56 seconds and so on.
        glide::scale(view, 1.2f, 0.3f)
            .delay(0.4f + 0.08f * static_cast<float>(i))
            .ease(engine::Ease::OutBack);
    }
}

engine::Task<void> DailyBonusPopup::WatchForDouble(engine::Ref<DailyBonusPopup> self) {
    // Copied before the wait, because the popup and its members may be gone when the video ends.
    const SkuBundle reward = self->_dailyReward;
    const Tracking::FunnelPtr funnel = self->_funnel;
    const bool isEarned = co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(Video, PopupName, reward);
    // The second portion is paid here, before the popup is tested, so a player who has earned it
    // gets it even if the popup has closed meanwhile. The first portion came from the campaign.
    const bool isPaid = isEarned && Pay(AM::Get<Player>().UserInventory(), reward,
                                        {"RewardedVideo", PopupName, funnel}) == Payout::Paid;
    if (!self || !self->IsShowing()) co_return;
    // Without the second payment the reward is collected as it was.
    if (!isPaid) co_return self->OnCollectRewardClicked();
    // Kept apart from _onItsWay, which still stands for the first portion. After this _dailyReward
    // holds both portions, and the items are drawn again to show it.
    self->_secondOnItsWay = std::make_unique<RewardOnItsWay>(reward);
    self->_dailyReward.Add(reward);
    self->ShowRewardItems();
    constexpr float lookAtIt = 0.8f;
    glide::call(*self, lookAtIt, [popup = self.get()] { popup->OnCollectRewardClicked(); });
}

void DailyBonusPopup::OnCollectRewardClicked() {
    // Stops a second tap, or a delayed call that comes after a tap, once everything has flown.
    if (!_onItsWay) return;
    const SkuBundle chest = std::exchange(_monthlyReward, {});
    if (!chest.IsEmpty() && !_dailyReward.IsEmpty()) {
        // The old object is let go before the new one is made, so the daily reward is never held
        // by two at a time. From here on only the daily part is on its way, as the chest flies
        // now.
        _onItsWay.reset();
        _onItsWay = std::make_unique<RewardOnItsWay>(_dailyReward);
        FlyReward(chest, {.From = _rewardGift.get(), .Funnel = _funnel});
        return ShowReward();
    }
    // Emptying _dailyReward also lets the midnight handler react again.
    const SkuBundle today = std::exchange(_dailyReward, {});
    _onItsWay.reset();
    _secondOnItsWay.reset();
    FlyReward(chest.IsEmpty() ? today : chest, {.From = _rewardGift.get(), .Funnel = _funnel});
    _rewardBackground->node().setActive(false);
    const auto day = static_cast<std::size_t>(_collectedDay);
    // With only a chest no tab has to be completed, and the popup stays open until the player
    // closes it.
    if (today.IsEmpty() || day >= _dayTabs.size()) return;
    _dayTabs[day]->CompleteAnimation(today, [this, day] {
        // The countdown moves to the next tab and is filled in at once; after the last tab there
        // is none to start.
        if (day + 1 < _dayTabs.size()) {
            _runningTimer = _dayTabs[day + 1];
            _runningTimer->SetTimerVisible(true);
            UpdateEverySecond();
        }
        constexpr float lookAtIt = 1.33f;
        glide::call(*this, lookAtIt, [this] {
            // The player may have closed the popup himself in those 1.33 seconds.
            if (IsShowing()) Hide(false);
        });
    });
}

void DailyBonusPopup::OnHideButton() {
    // Nobody leaves his gift behind. The back key answers what is asked.
    for (const auto& offer : {_missedDayOffer, _doubleOffer}) {
        // The answer runs the offer's own callback: a missed day starts the calendar anew, and a
        // double offer collects the single reward.
        if (offer && offer->IsOpen()) return offer->Answer(false);
    }
    // With a chest and a daily reward, the first press sends off the chest and brings up the daily
    // one; the popup isn't closed by it.
    if (_onItsWay) return OnCollectRewardClicked();
    Hide(true);
}

void DailyBonusPopup::OnHiding() {
    // From here on a new day no longer reaches this popup. Whatever was still on its way is let go
    // too, since no animation will do it any more.
    _ready.reset();
    _onItsWay.reset();
    _secondOnItsWay.reset();
    GenericPopup::OnHiding();
}

void DailyBonusPopup::UpdateEverySecond() {
    if (_runningTimer && _campaign) _runningTimer->UpdateTimer(_campaign->CountdownTimer());
}

// The popup gets the campaign by address, so the campaign has to live as long as the action and
// its popup.
DailyBonusAction::DailyBonusAction(DailyBonusCampaign& campaign, const Tillwick::Placement* placement,
                                   Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::daily_bonus, DailyBonusPopupInData{{}, &campaign}, placement,
                  std::move(funnel)) {}

void DailyBonusAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    constexpr const char* wasThere = "daily_bonus_first_reward_collected";
    auto& preferences = engine::Preferences::current();
    if (preferences.has(wasThere)) return;
    // Set at the first closing, before the conditions are tested, so the reminder gets a single
    // chance, even if no message could be shown then.
    preferences.setInt(wasThere, 1);
    const auto* reminders = AM::Find<Notifications::INotificationsFeature>();
    auto* messages = AM::Find<IInAppMessages>();
    const int message = GetNotificationPermissionReminderInappId(AM::Get<DailyBonusFeature>());
    // Asks only players whose notifications are off, and only if a message is configured, that is,
    // its number is above 0.
    if (message > 0 && messages && reminders && !reminders->SystemNotificationsEnabled())
        messages->RunImmediate(message, Funnel(), true);
}

void DailyBonusAction::RegisterPlacements(PlacementCollection& placements, DailyBonusFeature& feature,
                                          Player2& player) {
    // The counter lives in the listener, so only the first AppLoaded after registration can open
    // the popup, while each BackToLobby may. Both listeners keep references to the feature and the
    // player, which must outlive them.
    placements["AppLoaded"].AddListener(
        [&feature, &player, count = 0](IUiActionQueue& queue, PlacementArgs& args) mutable {
            if (count++ == 0) TryAutoCollectDailyReward(feature, player, queue, args, false);
        });
    placements["BackToLobby"].AddListener([&feature, &player](IUiActionQueue& queue, PlacementArgs& args) {
        TryAutoCollectDailyReward(feature, player, queue, args, true);
    });
}

void DailyBonusAction::TryAutoCollectDailyReward(DailyBonusFeature& feature, Player2& player,
                                                 IUiActionQueue& queue, PlacementArgs& args,
                                                 bool isFromBackToLobby) {
    DailyBonusCampaign* campaign = feature.TryGetCampaign();
    if (!campaign) return;
    const auto segments = AM::Get<Segments::ISegmentQueryable>().Query();
    const bool hasVideoOffers =
        IsDontMissDayRVFlowEnabled(*campaign, *segments) || IsDoubleRewardRVEnabled(*campaign, *segments);
    // Players who may get video offers don't see the popup on loading; it waits for their return
    // to the lobby.
    if (hasVideoOffers && !isFromBackToLobby) return;
    const int days = player.TimeSinceInstall().days();
    const int level = player.Level();
    // New players get the first day without looking for it.
    if (level < GetAutoCollectLogicEnableLevel(*campaign) && days == 2 && campaign->DayIndex() == 0 &&
        player.Inventory().Add(campaign->GetReward(0), {feature.Tag(), "ftue_reward"})) {
        // Reached only if the inventory has taken the reward, as Add stands last in the condition.
        // Whether a bonus is due is asked after this, with the day and the timer already changed.
        feature.Cheats.SetActiveDay(2);
        feature.Cheats.SetNextRewardTimerMinutes(-1);
    }
    // A missed day counts as due as well, since BeginDay has to ask about it or start anew.
    const bool isDue = campaign->CanCollectReward() || campaign->IsDaySkipped();
    if (!isDue || !IsAutoCollectEnabled(*campaign, level, days)) return;
    // One below the largest int, the opposite end from the INT_MIN with which the daily chase puts
    // itself last.
    constexpr int firstOfAll = 2147483646;
    queue.Add(std::make_shared<DailyBonusAction>(*campaign, args.Placement(), args.Funnel()), firstOfAll);
}

ENGINE_DESCRIBE(DailyBonusButtonController) {}

void DailyBonusButtonController::created() {
    FeatureButtonController::created();
    // The next day has begun while the player looks at his farm.
    life().add(Messaging::Messenger::Default().Register<DailyBonusReadyMessage>(
        [this](const DailyBonusReadyMessage&) {
            auto* placements = AM::Find<PlacementCollection>();
            const auto* popups = AM::Find<Marrowtap::IPopupManager>();
            auto* player = AM::Find<Player2>();
            DailyBonusCampaign* campaign = Feature() ? Feature()->TryGetCampaign() : nullptr;
            // A popup that opens by itself must not cut into another, so the farm has to be in
            // view, the placements free and no popup open.
            const bool isIdle =
                IsOnFarm() && placements && !placements->IsBusy() && popups && !popups->HasActivePopups();
            // Opens only for the campaign that the button last saw waiting, and once for each
            // wait, because the exchange empties _awaited. It is tested after isIdle, so a message
            // that comes at a busy moment leaves _awaited as it is.
            if (!isIdle || !campaign || campaign != std::exchange(_awaited, nullptr) || !player ||
                !IsAutoCollectEnabled(*campaign, player->Level(), player->TimeSinceInstall().days()))
                return;
            placements->Invoke(std::make_shared<DailyBonusAction>(
                *campaign, nullptr, Feature()->CreateFunnel("lobby", "auto_collect")));
        }));
}

void DailyBonusButtonController::OnUpdateState(DailyBonusCampaign& campaign) {
    const auto segments = AM::Get<Segments::ISegmentQueryable>().Query();
    View()->SetEnabled(GetIfLobbyButtonVisible(campaign, *segments));
    const bool canCollect = campaign.CanCollectReward();
    // Remembers that this campaign had nothing to collect yet; the handler in created() compares
    // against it when the next day begins.
    if (!canCollect) _awaited = &campaign;
    View()->SetNotificationBadgeActive(canCollect);
    View()->SetTimer(canCollect ? engine::TimeSpan() : campaign.CountdownTimer());
}

void DailyBonusButtonController::OnButtonPressed(DailyBonusCampaign& campaign) {
    auto* placements = AM::Find<PlacementCollection>();
    // An early tap ends here, before a funnel is created or the click is reported, so a repeated
    // press isn't counted twice.
    if (!placements || IsTapEarly(*this, [this] { View()->Pressed().raise(); })) return;
    const Tracking::FunnelPtr funnel = Feature()->CreateFunnel("lobby", "button_clicked");
    if (Feature()->AnalyticsAdapter) Feature()->AnalyticsAdapter->SendIconClicked(campaign, funnel);
    placements->Invoke(std::make_shared<DailyBonusAction>(campaign, nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
