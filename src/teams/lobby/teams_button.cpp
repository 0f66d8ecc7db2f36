/*
 * Drives the teams button in the lobby and leads a new player to it. The controller turns feature
 * state, last level won and inbox messages into what the button shows, and a tap passes several
 * checks before the teams popup is queued. The tutorial action starts from the two placements
 * BackToLobby and AppLoaded, and asks the controller to hold up a tooltip. Both halves share the
 * player's watched mark under TeamsMainPopup::TutorialName: once it is set, the pointing stops and
 * isn't started again.
 */
#include "teams/lobby/teams_button.h"

#include "cloud/api/cloud.h"
#include "cloud/api/profile_actions.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/prefs/preferences.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "player/api/player.h"
#include "teams/api/team_messages.h"
#include "teams/api/team_screens.h"
#include "teams/tabs/teams_main_popup.h"
#include "teams/teams_texts.h"
#include "ui/api/actions.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/popups/popup_messages.h"

namespace Kestrova::Tillwick {

using engine::Task;
using Marrowtap::PopupID;
using Presentation::TeamsBottomButtonController;
using Presentation::TeamsMainPopup;

namespace Presentation {

ENGINE_DESCRIBE(TeamsBottomButtonController) {}

void TeamsBottomButtonController::created() {
    SetUpdateInterval(1);
    AM::Register<TeamsBottomButtonController>(*this);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
    // The subscription is kept in a member, so listening lasts as long as the controller holds it.
    // The mail mark only ever goes up here; Open takes it down.
    _inbox =
        Messaging::Messenger::Default().Register<InboxMessagesReceivedMessage>([this](const auto& received) {
            const InboxMessage& message = received.InboxMessage;
            // Messages with another Cta are left untouched, so they are not marked as viewed here
            // either.
            if (message.Cta != "Teams") return;
            // An expired message doesn't light the badge, but it can't put out one that an earlier
            // message has lit.
            _hasMail = _hasMail || !message.IsExpired();
            UpdateState();
            if (message.Action == "UserKicked") Messaging::Messenger::Send(Teams::TeamsUserKickedMessage());
            if (auto* inbox = AM::Find<IInboxMessages>()) inbox->SetInboxMessageAsViewed(message.Id);
        });
}

void TeamsBottomButtonController::UpdateState() {
    if (!View()) return;
    FeatureButtonView& view = *View();
    const int unlockLevel = GetTeamsUnlockLevel(AM::Get<IConfiguration>());
    // The later lines reach Feature() through isOpen first, so it is not dereferenced for a
    // feature that isn't enabled.
    const bool isOpen = IsFeatureEnabled();
    // It announces itself shortly before.
    view.SetEnabled(isOpen || (Feature() && Feature()->IsInitialized() &&
                               AM::Get<Player>().LastLevelWon() + 1 >= unlockLevel));
    // With an unlock level of 20 the button shows up once level 19 is won (19 + 1 >= 20), locked
    // and with a tooltip naming the level, until the feature itself is enabled.
    view.SetLocked(!isOpen);
    view.SetOffline(isOpen && Feature()->IsPaused());
    view.SetNotificationBadgeActive(isOpen && (_hasMail || Feature()->WasPlayerKickedFromTeam()));
    if (isOpen) return;
    view.SetTooltipLocalized(false);
    view.SetTooltipText(TeamsTexts::LockedTooltip(unlockLevel));
}

void TeamsBottomButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || !IsFeatureEnabled()) return;
    Feature()->AnalyticsProvider().SendIconClicked("lobby");
    const auto funnel = AppTools::CreateIconClicked(AM::Get<IAppInfo>().GameModeId(), Feature()->Tag());
    if (Feature()->IsPaused() || TeamsTexts::IsOffline()) {
        // Teams live on a server: no purchase opens them offline.
        return AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
    }
    // Cleared only after the offline check, so a tap that ends in the no-internet popup keeps the
    // badge. A badge that stands for a kick stays too, as UpdateState reads that from the feature.
    _hasMail = false;
    UpdateState();
    // Others will see the player's picture and name: he chooses them first.
    if (!ProfileCreateAction::WasPopupShown())
        return ProfileCreateAction::ShowAvatarSelectionPopup(funnel, true);
    placements->Invoke(std::make_shared<TeamsPopupAction>(PopupID::teams_main_popup, nullptr, funnel));
}

void TeamsBottomButtonController::RunTutorial() {
    // One routine at a time: a second call while the tooltip is up changes nothing.
    if (!_tutorial.isRunning()) _tutorial = startRoutine(PointToButton());
}

engine::Routine TeamsBottomButtonController::PointToButton() {
    // Where it lies folded away, it is shrunk. Windows over the farm come first, and so do other lessons.
    const auto isSeen = [this] {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (const auto* placements = AM::Find<PlacementCollection>(); placements && placements->IsBusy())
            return false;
        // The half is measured against the parent, so the scale of the whole lobby doesn't matter:
        // under a parent at 1.2 the button must be larger than 0.6.
        return View() && View()->Enabled() && node().isActive() &&
               node().worldScale().x > 0.5f * node().parent()->worldScale().x && popups &&
               !popups->HasActivePopups() && IsOnFarm();
    };
    const auto now = [] { return engine::Session::current().clock().time(); };
    // A continue below still runs the waitFrame of the loop header, so each round takes a frame.
    // Joining a team sets the watched mark and thereby ends the loop as well.
    for (double next = 0; !AM::Get<Player>().DidUserWatchTutorial(TeamsMainPopup::TutorialName);
         co_await engine::waitFrame()) {
        if (!isSeen()) continue;
        // Here next is above zero only after the tooltip has been shown once, so earlier taps
        // don't end the lesson. Ending this way doesn't set the watched mark, and a later visit
        // may point again.
        if (next > 0 && engine::Input::current().wasButtonPressed()) break;
        if (now() < next) continue;
        // Tooltips close by themselves, but this one waits for the player.
        View()->SetTooltipLocalized(false);
        View()->SetTooltipText(Localized("teams.lobby_tutorial", "Join a team! Together it's more fun."));
        View()->SetTooltipActive(true);
        // Shown at 100.0, the tooltip is activated again from 101.0 on, and so on each second
        // while the button can be seen.
        next = now() + 1;
    }
}

}  // namespace Presentation

namespace {

bool NeedsPointer() {
    return !AM::Get<Player>().DidUserWatchTutorial(TeamsMainPopup::TutorialName);
}

}  // namespace

void TeamsLobbyButtonTutorialAction::RegisterPlacements(Teams::TeamsFeature& feature,
                                                        PlacementCollection& placements) {
    // The listeners hold the feature by reference, so it has to outlive the placements they are
    // added to.
    placements["BackToLobby"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        if (!feature.IsInitializedAndEnabled()) return;
        if (NeedsPointer())
            queue.Add(std::make_shared<TeamsLobbyButtonTutorialAction>(args.Placement(), args.Funnel()));
        FinishFirstVisit(feature);
    });
    // The waiting runs detached, and the pointer is then invoked on the collection itself and not
    // through this listener's queue.
    placements["AppLoaded"].AddListener([&feature](IUiActionQueue&, PlacementArgs& args) {
        InviteWhenReady(feature, args.Placement(), args.Funnel()).forget();
    });
}

// The farm often stands before the feature does.
Task<void> TeamsLobbyButtonTutorialAction::InviteWhenReady(Teams::TeamsFeature& feature,
                                                           const Tillwick::Placement* placement,
                                                           Tracking::FunnelPtr funnel) {
    constexpr int longestWait = 60;
    for (int seconds = 0; !feature.IsInitializedAndEnabled(); ++seconds) {
        // Sixty waits of one second, then it gives up without a word; BackToLobby remains as the
        // other way in.
        if (seconds == longestWait) co_return;
        co_await engine::delay(engine::TimeSpan::fromSeconds(1));
        // Tested before the loop header touches the feature again, since after a wait the services
        // may be gone.
        if (!AM::Services()) co_return;  // the game has ended
    }
    if (NeedsPointer())
        AM::Get<PlacementCollection>().Invoke(
            std::make_shared<TeamsLobbyButtonTutorialAction>(placement, std::move(funnel)));
    FinishFirstVisit(feature);
}

// Whoever has looked at the teams and left without one is put into any.
void TeamsLobbyButtonTutorialAction::FinishFirstVisit(Teams::TeamsFeature& feature) {
    // JoinAttempts above zero stands for a visit to the teams; without one the player is only
    // pointed to the button.
    if (HasInternet() && !feature.HasTeam() &&
        engine::Preferences::current().getInt(TeamsMainPopup::JoinAttempts) > 0) {
        JoinToRandomTeamAsync(feature).forget();
    }
}

// It holds nobody up: what else waits may have its turn while the button is pointed out.
Task<void> TeamsLobbyButtonTutorialAction::InvokeAsync(engine::CancelToken) {
    auto* button = AM::Scene<TeamsBottomButtonController>();
    const auto* feature = AM::Find<Teams::TeamsFeature>();
    // RunTutorial only starts a routine on the button, so the finished task returned below lets
    // the queue go on at once.
    if (button && feature && !feature->IsPaused() && HasInternet()) button->RunTutorial();
    return engine::doneTask();
}

Task<void> TeamsLobbyButtonTutorialAction::JoinToRandomTeamAsync(Teams::TeamsFeature& feature) {
    try {
        for (const Teams::TeamPtr& team : co_await feature.SuggestTeamsAsync({})) {
            // The first suggested team that isn't private is taken; the order is that of the
            // service.
            if (team->IsPrivate()) continue;
            // Asked again because the player may have got a team while the suggestions were on
            // their way.
            if (!feature.HasTeam()) co_await feature.JoinAsync(team->Id(), {});
            break;
        }
    } catch (const engine::Error&) {
        // The next way home tries again.
    }
    // Decided by whether there is a team now, not by whether the join went through, so a player
    // who found one himself is spared the pointer too.
    if (feature.HasTeam()) AM::Get<Player>().SetUserWatchedTutorial(TeamsMainPopup::TutorialName);
}

}  // namespace Kestrova::Tillwick
