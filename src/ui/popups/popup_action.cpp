#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_name.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "player/api/player.h"
#include "ui/api/early_tap.h"
#include "ui/api/invitation.h"
#include "ui/api/message_popup.h"
#include "ui/popups/popup_messages.h"

namespace Marrowtap {

using Kestrova::Tillwick::AM;

namespace {

// These only offer something, and can as well come another time.
constexpr PopupID invitations[] = {PopupID::personal_offer,
                                   PopupID::store_offer_popup,
                                   PopupID::triple_promotion,
                                   PopupID::puzzle_promotion,
                                   PopupID::three_po,
                                   PopupID::x_three_po,
                                   PopupID::rolling_puzzle_popup,
                                   PopupID::piggy_bank2_popup,
                                   PopupID::vip_subscription_offer_popup,
                                   PopupID::inappMessage,
                                   PopupID::invite_friends,
                                   PopupID::game_start_join_mailing_list,
                                   PopupID::daily_chase_lobby_tutorial_popup,
                                   PopupID::daily_chase_lobby_tooltip_popup,
                                   PopupID::tournaments_intro_popup,
                                   PopupID::tournaments_tutorial_popup};

// These only tell of what the player has earned, so that he may still be invited to something afterwards.
constexpr PopupID prizes[] = {PopupID::auto_collect_reward_popup, PopupID::level_rush_main_popup,
                              PopupID::level_rush_complete_popup};

// These greet the player on his farm, each time until he has seen them.
constexpr PopupID greetings[] = {PopupID::GDPR,
                                 PopupID::daily_bonus,
                                 PopupID::location_restored_popup,
                                 PopupID::challenge_center_tutorial_popup,
                                 PopupID::level_rush_main_popup,
                                 PopupID::level_rush_complete_popup,
                                 PopupID::tournaments_main_popup,
                                 PopupID::teams_tournament_main_popup};

bool IsAnythingOpen() {
    const auto* popups = AM::Find<IPopupManager>();
    return popups && popups->HasActivePopups();
}

bool IsOffer(PopupID popup) {
    return std::ranges::find(invitations, popup) != std::end(invitations);
}

int LevelsWon() {
    const auto* player = AM::Find<Kestrova::Tillwick::Player>();
    return player ? player->LastLevelWon() : 0;
}

// An offer at the end of a level is the one invitation of the way home that follows.
struct LevelEndOffer {
    int LevelsWon = -1;
    static LevelEndOffer& Current() { return engine::Session::current().get<LevelEndOffer>(); }
};

// At the start and on the way home the player is invited to one thing at most.
bool IsForInvitations(const Kestrova::Tillwick::Placement* placement) {
    const std::string place = placement ? placement->Id() : "";
    return place == "AppLoaded" || place == "BackToLobby";
}

// Which the player hasn't opened himself.
bool IsGreeting(PopupID popup, const std::string& trigger) {
    return trigger.starts_with("auto_opened_") && std::ranges::find(greetings, popup) != std::end(greetings);
}

// Invitations and greetings are for the farm. The player may have gone to a level before their turn came. Nor is anybody
// invited who has tapped something that is about to open.
bool MayInvite() {
    return Kestrova::Tillwick::IsOnFarm() && !Kestrova::Tillwick::IsTapWaiting() &&
           LevelEndOffer::Current().LevelsWon != LevelsWon();
}

// A level has been played for some seconds when its windows come.
bool IsForLevelStart(const Kestrova::Tillwick::Placement* placement) {
    return placement && placement->Id() == "LevelStarted";
}

class Invitation final : public Kestrova::Tillwick::PlacementAction,
                         public Kestrova::Tillwick::IWindowAction {
public:
    Invitation(std::function<Kestrova::Tillwick::ActionPtr()> ask,
               const Kestrova::Tillwick::Placement* placement, Kestrova::Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _ask(std::move(ask)) {}

    engine::Task<void> InvokeAsync(engine::CancelToken) override {
        // Nor does it disturb what the player has opened himself.
        if (!IsAnythingOpen() && MayInvite()) ScheduleNextAction(_ask());
        return engine::doneTask();
    }
    bool HasOpened() const override { return false; }
    bool IsInvitation() const override { return true; }

private:
    const std::function<Kestrova::Tillwick::ActionPtr()> _ask;
};

// What waits for something on behalf of an action: keeps it alive when it is shared, and knows when it's gone otherwise.
struct KeptAction {
    explicit KeptAction(PopupAction& action) : Action(&action), _owner(action.weak_from_this().lock()) {}
    const engine::Ref<PopupAction> Action;

private:
    const std::shared_ptr<PopupAction> _owner;
};

// Cancelled when the popup can't be shown now.
engine::Task<void> ShowAsync(PopupID id, std::any inData, PopupEventData eventData,
                             PopupCloseCompleted closeCompleted) {
    engine::CompletionSource<void> closed;
    PopupCallbacks callbacks;
    callbacks.CloseCompleted = [closed, closeCompleted = std::move(closeCompleted)](
                                   APopup* popup, bool cancelled, const std::any& inData,
                                   const std::any& outData) {
        if (closeCompleted) {
            engine::guarded("PopupAction", [&] { closeCompleted(popup, cancelled, inData, outData); });
        }
        closed.trySetResult();
    };
    auto* popups = AM::Find<IPopupManager>();
    if (!popups || !popups->Show(id, std::move(inData), std::move(eventData), std::move(callbacks))) {
        closed.trySetCancelled();
    }
    return closed.task();
}

}  // namespace

PopupAction::PopupAction(PopupID id, const Kestrova::Tillwick::Placement* placement,
                         Kestrova::Tracking::FunnelPtr funnel, bool requiresInternet)
    : PlacementAction(placement, std::move(funnel)), _popupId(id), _requiresInternet(requiresInternet) {
    _eventData.Name = engine::enumName(id);
    _eventData.Funnel = Funnel();
    const auto* flow = Funnel().get();
    _eventData.Trigger = flow ? flow->Trigger.value_or("") : "";
    _eventData.TriggerPlace = flow ? flow->Source.value_or("") : "";
    if (_eventData.Trigger.empty()) _eventData.Trigger = "auto_opened";
}

bool PopupAction::IsInvitation() const {
    return IsForInvitations(Placement()) && IsOffer(_popupId);
}

std::string PopupAction::Tag() const {
    return engine::enumName(_popupId);
}

engine::Task<void> PopupAction::InvokeAsync(engine::CancelToken token) {
    if (_requiresInternet && !Kestrova::Tillwick::HasInternet()) return ShowNoInternetAsync();
    if (IsInvitation() && !MayInvite()) return engine::doneTask();
    if (IsGreeting(_popupId, _eventData.Trigger) && !Kestrova::Tillwick::IsOnFarm())
        return engine::doneTask();
    const bool canWait = IsInvitation() || IsForLevelStart(Placement());
    if (!canWait || !IsAnythingOpen()) return ShowPopupAsync(_popupId, _inData);
    // The player has opened something himself in the meantime.
    return [](KeptAction self, engine::CancelToken token) -> engine::Task<void> {
        const auto mode = [] {
            const auto* game = AM::Find<Kestrova::Tillwick::IGameManager>();
            return game ? std::optional(game->CurrentGameMode()) : std::nullopt;
        };
        const auto began = mode();
        while (IsAnythingOpen()) {
            co_await engine::nextFrame();
            // He has gone on from there.
            if (!self.Action || token.isCancelled() || mode() != began) co_return;
        }
        co_await self.Action->ShowPopupAsync(self.Action->_popupId, self.Action->_inData);
    }(KeptAction(*this), std::move(token));
}

engine::Task<void> PopupAction::ShowPopupAsync(PopupID id, std::any inData) {
    if (_eventData.TriggerPlace.empty()) _eventData.TriggerPlace = engine::classNameOf(*this);
    engine::Task<void> closed = ShowAsync(
        id, std::move(inData), _eventData,
        [self = KeptAction(*this)](APopup*, bool cancelled, const std::any&, const std::any& outData) {
            if (self.Action) self.Action->OnPopupClosed(cancelled, outData);
        });
    // What flies by is no window.
    const bool fliesBy =
        id == PopupID::non_blocking_reward_popup || id == PopupID::tournaments_in_level_reward_popup;
    const bool isPrize = std::ranges::find(prizes, id) != std::end(prizes);
    _hasOpened |= !closed.isDone() && !fliesBy && !isPrize;
    if (_hasOpened && IsOffer(id) && Placement() && Placement()->Id() == "LevelCompleted")
        LevelEndOffer::Current().LevelsWon = LevelsWon();
    return closed;
}

engine::Task<void> PopupAction::ShowNoInternetAsync() {
    return engine::doneTask();
}

engine::Task<void> PopupAction::ShowMessageAsync(std::string message, std::string header) {
    return ShowAsync(PopupID::message,
                     Kestrova::MessagePopupInData{std::move(message), std::move(header), "Ok"}, {}, {});
}

void Invite(Kestrova::Tillwick::IUiActionQueue& queue, Kestrova::Tillwick::PlacementArgs& args,
            std::function<Kestrova::Tillwick::ActionPtr()> ask, int priority) {
    queue.Add(IsForInvitations(args.Placement())
                  ? std::make_shared<Invitation>(std::move(ask), args.Placement(), args.Funnel())
                  : ask(),
              priority);
}

}  // namespace Marrowtap
