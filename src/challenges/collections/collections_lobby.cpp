/*
 * Runs two lobby buttons, one for the collection event and one for the albums. The event button
 * draws progress as the player last saw it, until CollectionEventsAction calls ShowNewItems, which
 * marks the items as seen and fills the bar step by step. Meanwhile _isFilling keeps UpdateState
 * away from the bar. The album button appears locked shortly before the first album comes, and
 * carries a badge for some levels afterwards.
 */
#include "challenges/collections/collections_lobby.h"

#include <utility>

#include "challenges/collections/collection_event_reward.h"
#include "challenges/collections/collection_popup.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

ENGINE_DESCRIBE(CollectionEventButtonController) {
    FIELD(_itemImage);
    FIELD(_progressBar);
    FIELD(_progressText);
}

void CollectionEventButtonController::created() {
    // CollectionEventsAction looks the button up by this type when new items are to be shown.
    AM::Register<CollectionEventButtonController>(*this);
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
}

void CollectionEventButtonController::disabled() {
    // Ends a running ShowNewItems at its next check, and lets UpdateState draw again as soon as
    // the button is back.
    _isFilling = false;
    FeatureController::disabled();
}

void CollectionEventButtonController::UpdateState() {
    if (!View() || !Feature() || _isFilling) return;
    auto* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    // A completed event keeps its button while a reward still waits. A campaign that rests hides
    // the button, whereas a paused feature, further below, only marks it as offline.
    const bool isShown = campaign && !campaign->IsExpired() && !campaign->IsPaused() &&
                         (!campaign->IsCompleted() || campaign->CanCollectReward());
    View()->SetEnabled(isShown);
    if (!isShown) return;
    const std::string url = campaign->IconUrl();
    if (!url.empty()) _itemImage->SetImageUrl(url);
    if (campaign->CanCollectReward()) {
        View()->SetText(Localized("collection.lobby_button.collect", "Collect"));
    } else {
        View()->SetTimer(campaign->TimeLeftUntilPause());
    }
    const bool isOffline = Feature()->IsPaused();
    View()->SetOffline(isOffline);
    View()->SetBadge(campaign->AvailableRewardsCount());
    View()->SetNewBadgeActive(!isOffline && campaign->IsLastChance());
    // Until the new items have flown here.
    ShowProgress(campaign->UnseenProgress().front());
}

void CollectionEventButtonController::ShowProgress(const Primitives::IntProgress& progress) {
    _progressBar->setValue(progress.Normalized());
    _progressText->setText(progress.ToString());
}

// A coroutine that takes its arguments by value, so that they outlive the waits. Take bars of 3/5,
// 5/5 and 2/10: it shows 3/5 while the items fly for 0.9 seconds, fills up to 5/5 in half a
// second, then starts from zero and rises to 2/10 in another half.
engine::Task<void> CollectionEventButtonController::ShowNewItems(
    engine::Ref<CollectionEventButtonController> self, Tracking::FunnelPtr funnel) {
    auto* campaign = self->Feature() ? self->Feature()->TryGetCampaign() : nullptr;
    if (!campaign || campaign->UnseenItems() < 1) co_return;
    // The bars and the gain must be read before SetProgressViewed, after which there is nothing
    // unseen left.
    const auto bars = campaign->UnseenProgress();
    const std::int32_t gained = campaign->UnseenItems();
    campaign->SetProgressViewed();
    // By now the items count as seen, so behind a hidden button they are not animated later
    // either.
    if (!self->isActive() || !self->View()->Enabled()) co_return;
    // Set before the first wait. Since the items are marked as seen, an UpdateState in between
    // would jump straight to the final progress.
    self->_isFilling = true;
    self->ShowProgress(bars.front());
    FlyReward(SkuItem(SkuId::CollectionMilestoneItem, gained), {.Funnel = funnel});
    constexpr double flies = 0.9, fills = 0.5;
    co_await engine::delay(engine::TimeSpan::fromSeconds(flies));
    // The button may be destroyed or disabled during each wait, so both are tested before every
    // step.
    for (std::size_t i = 1; i < bars.size() && self && self->_isFilling; ++i) {
        // From the second step on the bar before it was a filled one, so the next milestone starts
        // empty. The first step goes on from where the bar stands.
        if (i > 1) self->_progressBar->setValue(0);
        self->_progressText->setText(bars[i].ToString());
        glide::value<float>(
            *self, [bar = self->_progressBar.get()] { return bar->value(); },
            [bar = self->_progressBar.get()](float value) { bar->setValue(value); }, bars[i].Normalized(),
            static_cast<float>(fills));
        co_await engine::delay(engine::TimeSpan::fromSeconds(fills));
    }
    if (!self) co_return;
    // Must be cleared first, or UpdateState would return without drawing.
    self->_isFilling = false;
    self->UpdateState();
}

void CollectionEventButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    auto* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    // The tap test comes last, so that no repeat is asked for when there is nothing to open.
    if (!placements || !campaign || IsTapEarly(*this, [this] { Open(); })) return;
    const auto funnel = Feature()->CreateFunnel("CollectionEventLobbyButtonController", "button_clicked");
    if (Feature()->IsPaused()) {
        placements->Invoke(std::make_shared<PopupAction>(PopupID::no_connection_popup, nullptr, funnel));
        return;
    }
    // A waiting reward goes before the album; the album opens only when there is nothing to
    // collect.
    if (campaign->CanCollectReward()) {
        placements->Invoke(std::make_shared<CollectionEventRewardAction>(-1, nullptr, funnel));
    } else if (CollectionsCampaign* album = campaign->Album()) {
        CollectionPopupInData data;
        data.Campaign = album;
        placements->Invoke(std::make_shared<CollectionPopupAction>(std::move(data), nullptr, funnel));
    }
    Event("icon_clicked").AddParameter("type", "collection_event").AddFunnel(funnel).Send();
}

engine::Task<void> CollectionEventsAction::InvokeAsync(engine::CancelToken) {
    auto* button = AM::Scene<CollectionEventButtonController>();
    // Away from the farm or without the button the items stay unseen, so a later return to the
    // lobby can still show them.
    if (!button || !IsOnFarm()) return engine::doneTask();
    return CollectionEventButtonController::ShowNewItems(button, Funnel());
}

ENGINE_DESCRIBE(CollectionsButtonController) {}

void CollectionsButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
}

void CollectionsButtonController::UpdateState() {
    if (!View() || !Feature()) return;
    const bool hasAlbums = !Feature()->Albums().Albums().empty();
    // It announces itself one level before.
    const int unlockedAfter = GetCollectionsUnlockLevel(AM::Get<IConfiguration>());
    // With an unlock level of 20 the locked button appears once level 19 is won.
    const bool isNear = AM::Get<Player>().LastLevelWon() + 1 >= unlockedAfter;
    // An album shows the button at any level. The announcement also waits until the albums are
    // initialized, as an empty list says little before that.
    View()->SetEnabled(hasAlbums || (isNear && Feature()->Albums().IsInitialized()));
    View()->SetLocked(!hasAlbums);
    if (!hasAlbums) {
        View()->SetTooltipLocalized(false);
        View()->SetTooltipText(engine::formatShown(
            Localized("collections.lobby_locked_tooltip.description", "Unlocks after level {0}"),
            {unlockedAfter}));
    }
    const bool isPaused = Feature()->IsPaused();
    View()->SetOffline(isPaused);
    // While paused, IsNewBadgeVisible isn't called at all, so the levels of the badge don't begin
    // to count offline.
    View()->SetNewBadgeActive(!isPaused && IsNewBadgeVisible());
}

// For so many levels after the first album has come.
bool CollectionsButtonController::IsNewBadgeVisible() {
    constexpr const char* startKey = "collections_start_level";
    // Returns before anything is stored, so that the count can't start ahead of the first album.
    if (Feature()->Albums().Albums().empty()) return false;
    auto& player = AM::Get<Player>();
    const int last = player.LastLevelWon();
    // Falls back to the current level if none is stored, which makes both equal and leads to the
    // write below. Until another level is won, the same value is just written again.
    const int start = player.Vars().GetInt(startKey, last);
    if (start == last) player.Vars().SetValue(startKey, std::to_string(start));
    // If it starts at level 20 and the count is 5, the badge shows up to and including level 25
    // and is gone at 26.
    return start + GetCollectionsNewBadgeLevelCount(AM::Get<IConfiguration>()) >= last;
}

void CollectionsButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || IsTapEarly(*this, [this] { Open(); })) return;
    const auto funnel = Feature()->CreateFunnel("lobby_icon", "icon_clicked");
    // Leaves before the event is sent, so a tap while paused isn't reported as an opened album.
    if (Feature()->IsPaused()) return NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(funnel);
    Event("icon_clicked").AddParameter("type", "collectibles_album").AddFunnel(funnel).Send();
    placements->Invoke(
        std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(), nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
