/*
 * Turns a gift link into a popup, and game events into the question for friends. A link passes
 * through GiftOf and FromDeeplink, which gives nothing, a message of refusal or a
 * DeeplinkGiftAction; that action opens UIBonusPopup, whose Collect takes the gift and answers
 * whether it worked. OnPopupClosed drops the link only on a positive answer, so until then a later
 * placement can offer it again. Invitations start from listeners that ask GiftsFeature whether a
 * trigger is due. The listeners hold the feature and the links by reference, so both must outlive
 * them.
 */
#include "gifts/waiting/gift_actions.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "player/api/default_hints.h"
#include "player/api/player.h"
#include "store/api/piggy_bank.h"
#include "ui/api/actions.h"
#include "ui/api/invitation.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/tiles/new_tile_action.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::Event;

ENGINE_DESCRIBE(UIBonusPopup) {
    FIELD(_item);
    FIELD(_ribbon);
    FIELD(_fakeBalanceHandler);
    FIELD(_collectButton);
    FIELD(_fakeBalance);
    FIELD(_skuAmountText);
    FIELD(_coinEffect);
    FIELD(_delayPlayAnimation);
}

// Without data the popup shows 10 coins and pays nothing.
void UIBonusPopup::OnShowing(const UIBonusPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    SkuItem item = data ? data->SkuItem : SkuItem(SkuId::Coins, 10);
    Tillwick::SetRandomDefaultHint(item, SkuId::None);
    const bool isCoins = item.Sku == SkuId::Coins;
    _item->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    _ribbon->setActive(item.Sku != SkuId::Tile && item.Sku != SkuId::WheelOfFortune &&
                       item.Sku != SkuId::ExclusiveItem);
    _fakeBalanceHandler->setActive(isCoins);
    if (isCoins) {
        // A gift comes with the press, everything else is there already.
        const bool isHeld = data && !data->Gift;
        // With 500 coins and an item of 10 that is already in the balance, the counter gets 490
        // and 10, so that it can end at the true 500. For a gift it gets 500 and 10.
        _fakeBalance->SetValues(AM::Get<Tillwick::Player>().Coins() - (isHeld ? item.Amount : 0),
                                static_cast<double>(item.Amount));
        _skuAmountText->SetValues(item.Amount, -static_cast<double>(item.Amount));
    }
    // Collect switches this node off and takes an inactive one as already pressed, so each showing
    // has to switch it on again.
    _collectButton->node().setActive(true);
    _collectButton->onClick.subscribe(whileShowing(), [this] { Collect(); });
}

void UIBonusPopup::Collect() {
    if (!_collectButton->node().isSelfActive()) return;
    _collectButton->node().setActive(false);
    const UIBonusPopupInData* data = Data();
    // A gift that can't be taken closes the popup at once with Collected false, which keeps the
    // link. The comma with void() lets the call stand in the return of a void method.
    if (data && data->Gift && !data->Gift->TryCollect(data->Funnel))
        return Hide(false, UIBonusPopupOutData{}), void();
    // OnShowing switched this node on for coins only, so its state tells the kind of item here.
    const bool isCoins = _fakeBalanceHandler->isSelfActive();
    if (isCoins) {
        _skuAmountText->Play();
        _fakeBalance->Play();
        _coinEffect->Play();
    }
    delayedCall(isCoins ? _delayPlayAnimation : 0.5, [this] { Hide(false, UIBonusPopupOutData{true}); });
}

}  // namespace Kestrova::TillwickShared::UI

namespace Kestrova::Tillwick {

using TillwickShared::UI::UIBonusPopupInData;
using TillwickShared::UI::UIBonusPopupOutData;
using Tracking::FunnelPtr;

namespace {

// What a link says of a gift. Those by which friends come say something else there.
std::string GiftOf(const DeeplinkReceivedEventArgs& link) {
    // The first of the two names with a value decides. If "data" holds an invite_code, the answer
    // is empty, and "_p" isn't looked at.
    for (const char* name : {"data", "_p"}) {
        const auto found = link.UrlQuery.find(name);
        if (found == link.UrlQuery.end() || found->second.empty()) continue;
        return found->second.find("invite_code") == std::string::npos ? found->second : std::string();
    }
    return {};
}

// It isn't offered again.
void ForgetLink(const std::string& deeplink) {
    auto* links = AM::Find<IDeeplinkApi>();
    const DeeplinkReceivedEventArgs* last = links ? links->GetLastDeeplink() : nullptr;
    // Reset would drop whatever link is the last one, so it must still carry this text. A newer
    // link that came in the meantime stays.
    if (last &&
        std::ranges::any_of(last->UrlQuery, [&](const auto& part) { return part.second == deeplink; }))
        links->Reset();
}

}  // namespace

// The base is built before _gift, so the popup data copies the pointer before it is moved away.
// Only the first item of the reward is shown.
DeeplinkGiftAction::DeeplinkGiftAction(GiftPtr gift, std::string deeplink,
                                       const Tillwick::Placement* placement, FunnelPtr funnel)
    : PopupAction(PopupID::bonuses, UIBonusPopupInData{gift->Reward.FirstOrDefault(), gift, funnel},
                  placement, funnel),
      _gift(std::move(gift)),
      _deeplink(std::move(deeplink)) {}

ActionPtr DeeplinkGiftAction::FromDeeplink(const std::string& deeplink, GiftsFeature& feature,
                                           const Tillwick::Placement* placement, FunnelPtr funnel) {
    if (deeplink.empty()) return nullptr;
    // Whatever is wrong with it stays so: he is told once.
    const auto refuse = [&](const std::string& title, const std::string& text) {
        ForgetLink(deeplink);
        return std::make_shared<MessageAction>(title, text, Localized("popup.ok", "Ok"), placement, funnel);
    };
    // Null covers a missing key, an unreadable token, a gift for another player and an unknown
    // item alike; the player reads the same text for all of them.
    const GiftPtr gift = feature.TryGetDeeplinkGift(deeplink);
    const std::string sorry = Localized("gift_link.sorry", "Sorry!");
    if (!gift) return refuse(sorry, Localized("gift_link.invalid", "This gift is invalid."));
    // This goes before the checks for collected gifts, so one that is both expired and collected
    // is called expired.
    if (gift->IsExpired())
        return refuse(Localized("gift_link.expired_title", "Expired gift"),
                      Localized("gift_link.expired", "This gift is expired."));
    if (gift->IsCollected() && gift->IsDisposable)
        return refuse(sorry, Localized("gift_link.collected", "You already collected this gift."));
    if (gift->IsCollected())
        return refuse(sorry, Localized("gift_link.cannot_collect", "Cannot collect this gift."));
    return std::make_shared<DeeplinkGiftAction>(gift, deeplink, placement, std::move(funnel));
}

// Placements pick up a link that came earlier, the subscription one that comes while the game
// runs. The result covers only the subscription; the placement listeners stay when it ends.
engine::Subscription DeeplinkGiftAction::RegisterPlacements(PlacementCollection& placements,
                                                            GiftsFeature& feature, IDeeplinkApi& links) {
    for (const char* placement : {"AppLoaded", "LevelStarted"}) {
        placements[placement].AddListener([&](IUiActionQueue& queue, PlacementArgs& args) {
            if (const DeeplinkReceivedEventArgs* last = links.GetLastDeeplink())
                queue.Add(FromDeeplink(GiftOf(*last), feature, args.Placement(), args.Funnel()));
        });
    }
    return links.DeeplinkReceived.subscribe([&](const DeeplinkReceivedEventArgs& link) {
        if (ActionPtr action =
                FromDeeplink(GiftOf(link), feature, nullptr, std::make_shared<Tracking::Funnel>()))
            placements.InvokeImmediate(std::move(action));
    });
}

void DeeplinkGiftAction::Send(const char* event) const {
    const SkuItem item = _gift->Reward.FirstOrDefault();
    Event(event)
        .AddParameter("id", _gift->Id)
        .AddParameter("sku_id", engine::enumName(item.Sku))
        .AddParameter("sku_amount", item.Amount)
        .AddParameter("is_disposable", _gift->IsDisposable)
        .AddParameter("expiration_time", _gift->ExpireTime)
        .Send();
}

engine::Task<void> DeeplinkGiftAction::InvokeAsync(engine::CancelToken token) {
    Send("deep_link_popup_opened");
    const SkuBundle& reward = _gift->Reward;
    // The follow-up is chosen before the popup opens. Piggy goes first: a reward with both a piggy
    // and a tile never leads to the tile action.
    if (reward.Contains(SkuId::Piggy)) {
        auto* piggies = AM::Find<IPiggyBankFeature>();
        if (ActionPtr action = piggies ? piggies->CreateOpenAction(Placement(), Funnel()) : nullptr)
            ScheduleNextAction(std::move(action));
    } else if (reward.Contains(SkuId::Tile)) {
        ScheduleNextAction(std::make_shared<Presentation::NewTileAction>(
            static_cast<int>(reward.GetSkuAmount(SkuId::Tile)), Placement(), Funnel()));
    }
    return PopupAction::InvokeAsync(std::move(token));
}

void DeeplinkGiftAction::OnPopupClosed(bool, const std::any& outData) {
    Send("deep_link_reward_collected");
    // The pointer form of any_cast gives null for an empty or foreign answer instead of throwing,
    // and the link is then kept.
    const auto* answer = std::any_cast<UIBonusPopupOutData>(&outData);
    if (answer && answer->Collected) ForgetLink(_deeplink);
}

InviteGiftAction::InviteGiftAction(const GiftsFeature& feature, const Tillwick::Placement* placement,
                                   FunnelPtr funnel)
    : PopupAction(PopupID::invite_friends, InviteFriendPopupInData{{}, feature.InvitedFriendCount()},
                  placement, std::move(funnel)) {}

void InviteGiftAction::RegisterPlacements(PlacementCollection& placements, GiftsFeature& feature) {
    using Test = std::function<bool(PlacementArgs&)>;
    // The order matters. During the first run isDue isn't called, so no counter moves. Friends are
    // announced before the popup is looked up, so that the messages go out even where there is no
    // such popup.
    const auto ask = [&feature](const Test& isDue, PlacementArgs& args) -> ActionPtr {
        const auto* player = AM::Find<Player>();
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (!player || player->FirstRun() || !isDue(args)) return nullptr;
        feature.InvokeGiftMessages();
        if (!popups || !popups->IsExists(PopupID::invite_friends)) return nullptr;
        return std::make_shared<InviteGiftAction>(feature, args.Placement(), args.Funnel());
    };
    // The listener outlives this method, so it takes ask and isDue by value.
    const auto listen = [&](const char* placement, Test isDue) {
        placements[placement].AddListener(
            [ask, isDue = std::move(isDue)](IUiActionQueue& queue, PlacementArgs& args) {
                queue.Add(ask(isDue, args));
            });
    };
    listen("AppLoaded", [&](PlacementArgs&) {
        return feature.IsInitializedAndEnabled() && !feature.GetAvailableGifts().empty();
    });
    listen("AppLoaded", [&](PlacementArgs&) { return feature.TriggerLogin(); });
    // TriggerEveryXLevel resets its counter and starts a new week when it agrees, so it is asked
    // only if the campaign has no BACK_TO_LOBBY trigger.
    const Test onTheWayHome = [&](PlacementArgs&) {
        return feature.TriggerBackToLobby() || feature.TriggerEveryXLevel();
    };
    // The test runs only when Invite calls the function. That may outlast this listener's
    // arguments, hence the copy of args, and mutable because ask takes it by plain reference.
    placements["BackToLobby"].AddListener([ask, onTheWayHome](IUiActionQueue& queue, PlacementArgs& args) {
        Marrowtap::Invite(queue, args, [=, args = args]() mutable { return ask(onTheWayHome, args); });
    });
    listen("OutOfCoins", [&](PlacementArgs&) { return feature.TriggerOutOfCoins(); });
    // This only counts the level: the comma drops the void result and the answer is false, so no
    // popup follows. The count is used on the way to the lobby.
    listen("LevelCompleted", [&](PlacementArgs&) { return feature.TriggerLevelCompleted(), false; });
    listen("TaskCompleted", [&](PlacementArgs&) { return feature.TriggerEveryXTasks(); });
    listen("StoreClosed", [&](PlacementArgs& args) { return feature.TriggerStoreClosed(args.BoolParam()); });
    listen("ChoiceSelected", [&](PlacementArgs&) { return feature.TriggerEveryXChoices(); });
}

}  // namespace Kestrova::Tillwick
