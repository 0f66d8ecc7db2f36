/*
 * Presents reward bundles through popups and chains what must follow them. Both concrete actions
 * turn the bundle into popup data while they are constructed, and share one InvokeAsync that
 * schedules follow-ups by the bundle's contents before it starts the popup.
 */
#include "engine/base/async.h"
#include "host/api/am.h"
#include "store/api/piggy_bank.h"
#include "ui/api/actions.h"
#include "ui/api/localization.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup_id.h"
#include "ui/api/welcome_back_gift.h"
#include "ui/tiles/new_tile_action.h"

namespace Kestrova::Tillwick {

using Presentation::NonBlockingRewardPopupInData;
using Presentation::WelcomeBackGiftPopupInData;
using Tracking::FunnelPtr;

// An empty bundle finishes at once, with neither popup nor follow-ups.
engine::Task<void> BaseSkuBundleRewardAction::InvokeAsync(engine::CancelToken token) {
    if (_reward.IsEmpty()) return engine::doneTask();
    // A piggy bank that can be broken for free.
    if (_reward.Contains(SkuId::Piggy)) {
        auto* piggies = AM::Find<IPiggyBankFeature>();
        // Without the feature, or when it returns no action, the reward popup is shown alone.
        if (auto action = piggies ? piggies->CreateOpenAction(Placement(), Funnel()) : nullptr) {
            ScheduleNextAction(std::move(action));
        }
    }
    // The amount of this item is the number of the look.
    if (const auto tile = static_cast<int>(_reward.GetSkuAmount(SkuId::Tile)); tile > 0) {
        // An amount of 5 presents look 5 once, not five tiles; 0 means there is no tile in the
        // bundle.
        ScheduleNextAction(std::make_shared<Presentation::NewTileAction>(tile, Placement(), Funnel()));
    }
    return PopupAction::InvokeAsync(std::move(token));
}

namespace {

WelcomeBackGiftPopupInData GiftOf(const SkuBundle& reward, SkuBundleRewardAction::Options options) {
    WelcomeBackGiftPopupInData gift;
    gift.Bundle = reward;
    // Only the header has a fallback; an empty body stays empty.
    gift.HeaderText = options.HeaderText.empty()
                          ? Localized("welcome_back_gift_popup.enjoy_reward", "Enjoy Your Reward!")
                          : std::move(options.HeaderText);
    gift.BodyText = std::move(options.BodyText);
    gift.AutoCollect = options.AutoCollect;
    gift.DelayBeforeAutocollect = options.DelayBeforeAutocollect;
    gift.CustomFadeDuration = options.CustomFadeDuration;
    return gift;
}

}  // namespace

// The bundle is copied, not moved, into the base: the order in which arguments are evaluated is
// unspecified, so a move could empty it before GiftOf reads it.
SkuBundleRewardAction::SkuBundleRewardAction(SkuBundle reward, const Tillwick::Placement* placement,
                                             FunnelPtr funnel, Options options)
    : BaseSkuBundleRewardAction(PopupID::welcome_back_gift, reward, GiftOf(reward, std::move(options)),
                                placement, std::move(funnel)) {}

// Runs the placement however the popup was closed, and makes a new funnel when the action has
// none, so listeners get one either way.
void SkuBundleRewardAction::OnPopupClosed(bool, const std::any&) {
    InvokePlacement("WelcomeBackGiftClosed",
                    PlacementArgs(Placement(), Funnel() ? Funnel() : std::make_shared<Tracking::Funnel>()));
}

namespace {

// The RewardOnItsWay is created along with the action, before the popup opens, and copies of the
// data share it.
NonBlockingRewardPopupInData FlightOf(const SkuBundle& reward, bool blockInput) {
    NonBlockingRewardPopupInData flight{reward, blockInput};
    flight.OnItsWay = std::make_shared<RewardOnItsWay>(reward);
    return flight;
}

}  // namespace

NonBlockingRewardAction::NonBlockingRewardAction(SkuBundle reward, const Tillwick::Placement* placement,
                                                 FunnelPtr funnel, bool blockInput)
    : BaseSkuBundleRewardAction(PopupID::non_blocking_reward_popup, reward, FlightOf(reward, blockInput),
                                placement, std::move(funnel)) {}

}  // namespace Kestrova::Tillwick
