/*
 * Decides whether a moment in the game may open a promotion by itself, and listens for such
 * moments. ListenForTriggers ties placements to trigger kinds and asks the caller's function for
 * an action, passing on the kind and the text. PromotionTrigger checks kind, text and level before
 * the shared cooldown and its own impression filter have their say. The filter is set up from the
 * campaign's configuration, while its count and last time go to and from the campaign's state
 * through Save and Restore.
 */
#include "promotions/offers/promotion_trigger.h"

#include <algorithm>

#include "engine/base/past_time.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/app_mode.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "player/api/player_interfaces.h"
#include "store/api/promo_cooldown.h"
#include "store/api/purchasing_api.h"
#include "store/api/store_popup.h"
#include "ui/api/invitation.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(TriggeredCampaignDto) {
    FIELD(tr);
    FIELD(aInt);
    FIELD(aStr);
    FIELD(tri);
    FIELD(trf);
    FIELD(trcd);
    FIELD(mic);
    FIELD(h);
}
ENGINE_DESCRIBE(TriggeredCampaignState) {
    FIELD(ic);
    FIELD(ltt);
}

using Trigger = ThreePartedPromotionTrigger;

namespace {

// These come once for each task or location.
bool IsOneShot(Trigger trigger) {
    return trigger == Trigger::TaskCompleted || trigger == Trigger::LocationCompleted;
}

// For the kinds left out here `tri` and `trf` have no effect, though `mic` and `trcd` still hold
// for them unless they are one-shot.
bool IsCounted(Trigger trigger) {
    return !IsOneShot(trigger) && trigger != Trigger::None && trigger != Trigger::OutOfBoosters &&
           trigger != Trigger::WrongWord && trigger != Trigger::Login;
}

bool HasLevel(Trigger trigger) {
    return !IsOneShot(trigger) && trigger != Trigger::None && trigger != Trigger::OutOfBoosters;
}

}  // namespace

PromotionTrigger::PromotionTrigger(const TriggeredCampaignDto& config, const IPlayer& player)
    : _player(player), _type(config.tr), _level(config.aInt), _text(config.aStr) {
    _filter.SetFrequency(1);
    if (IsOneShot(_type)) {
        _filter.SetTakeCount(1);
        return;
    }
    if (IsCounted(_type)) {
        // With `tri` 3 two occasions are skipped; 0 and 1 both skip none.
        _filter.SetSkipCount(std::max(config.tri - 1, 0));
        _filter.SetFrequency(std::max(config.trf, 1));
    }
    _filter.SetTakeCount(std::max(config.mic, 0));
    _filter.SetCooldown(engine::TimeSpan::fromMinutes(std::max(config.trcd, 0)));
}

// The plain checks come first, so a moment of another kind, for another task or below the level
// doesn't reach the cooldown or touch the filter. With `aInt` 20 a player on level 19 is refused
// and one on level 20 passes.
bool PromotionTrigger::TryUpdate(Trigger moment, const std::string* text, const std::string& featureTag,
                                 IPromoGlobalCooldownProvider& cooldown) {
    if (moment != _type || _type == Trigger::None) return false;
    if (IsOneShot(moment) && (!text || !engine::equalsIgnoreCase(*text, _text))) return false;
    if (HasLevel(moment) && _level > 0 && _player.Level() < _level) return false;
    return cooldown.TryUpdate(featureTag, std::string(engine::enumName(moment)), _filter);
}

// DateTime::min() lies before 1970; its negative seconds are stored as 0, which Restore reads as
// no opening yet.
void PromotionTrigger::Save(TriggeredCampaignState& state) const {
    state.ic = _filter.Impressions();
    state.ltt = std::max<std::int64_t>(_filter.LastImpressionTime().toUnixSeconds(), 0);
}

void PromotionTrigger::Restore(const TriggeredCampaignState& state) {
    _filter.SetImpressions(std::max(state.ic, 0));
    _filter.SetLastImpressionTime(state.ltt > 0 ? engine::DateTime::fromUnixSeconds(state.ltt)
                                                : engine::DateTime::min());
}

void ListenForTriggers(PlacementCollection& placements, const TriggeredAction& tryCreate) {
    using Condition = std::function<bool(PlacementArgs&)>;
    const auto listen = [&](const char* placement, Trigger moment, Condition condition = {}) {
        placements[placement].AddListener([=](IUiActionQueue& queue, PlacementArgs& args) {
            if (condition && !condition(args)) return;
            // The factory holds its own copies of the arguments and of tryCreate, so it doesn't
            // depend on the listener's still being there. The connection is looked at when the
            // factory runs, and without one no action comes back.
            Marrowtap::Invite(queue, args, [=, args = args]() mutable -> ActionPtr {
                return HasInternet() ? tryCreate(moment, args.StringParam(), args) : nullptr;
            });
        });
    };
    listen("AppLoaded", Trigger::Login);
    listen("LocationCompleted", Trigger::LocationCompleted);
    listen("TaskCompleted", Trigger::TaskCompleted);
    listen("LevelCompleted", Trigger::LevelCompleted);
    listen("Purchase", Trigger::AfterPurchase);
    listen("WrongWord", Trigger::WrongWord);
    listen("InterstitialAdsClosed", Trigger::InterstitialWatched);
    listen("OutOfBoostersExceptHose", Trigger::OutOfBoosters);
    listen("BackToLobby", Trigger::LevelBackToLobby,
           [](PlacementArgs& args) { return args.IntParam() != static_cast<int>(GameMode::SeasonRoom); });
    listen("StoreClosed", Trigger::InLevelStoreClosedNoPurchase, [](PlacementArgs& args) {
        return Presentation::HasLeftWithoutBuying(args) && IsAmong(CurrentAppMode(), AppModes::Level);
    });
    listen("PiggyBankClosed", Trigger::PiggyNotPurchasedLobby, [](PlacementArgs& args) {
        return Presentation::HasLeftWithoutBuying(args) && CurrentAppMode() == AppModes::Vistas;
    });
}

}  // namespace Kestrova::Tillwick
