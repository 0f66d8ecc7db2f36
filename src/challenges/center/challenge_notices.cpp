/*
 * Tells the player about completed challenges and leads him to the reward. A progress message
 * reaches ChallengeNotices, which queues the challenge and shows one notice at a time; the latest
 * completed one is also remembered for the tutorial. On the way back to the lobby a tutorial
 * action is queued with the current count of pop-ups shown, and it gives up if that count has
 * moved by its turn. After the tutorial closes, the main pop-up opens at that challenge. The
 * button controller listens to the same message to refresh its icon and badge.
 */
#include "challenges/center/challenge_notices.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/level_messages.h"
#include "story/api/tutorials.h"
#include "ui/api/early_tap.h"
#include "ui/api/lobby_icons.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

namespace {

// Key of the player's record, read before the tutorial is queued and written when it closes. Under
// another key, players who have seen the tutorial would get it again.
constexpr const char* ButtonTutorial = "challenge_button_tutorial";

}  // namespace

ENGINE_DESCRIBE(ChallengeNotificationPopup) {
    FIELD(_item);
    FIELD(_place);
    FIELD(_aboveBoard);
}

void ChallengeNotificationPopup::created() {
    GenericPopup::created();
    // Remembers the height from the layout before OnShowing first moves the notice; read later, it
    // could be the height above the board.
    _belowCounters = _place->anchoredPosition().y;
}

void ChallengeNotificationPopup::OnShowing(const ChallengeNotificationPopupInData* data,
                                           engine::Completion<> completionAware) {
    // Who looks for the next word needs all squares.
    const auto* level = CurrentLevel();
    // Chosen anew at each showing, since the same challenge list can progress inside a level and
    // outside it.
    _place->setAnchoredPosition({0, level && level->IsLevelInProgress() ? _aboveBoard : _belowCounters});
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (data && data->Challenge) _item->ShowNotice(*data->Challenge);
    constexpr float untilRead = 4;
    // The notice may have been closed by then, for instance because the list was opened, hence the
    // check. Hiding it ends in the CloseCompleted handler of ShowNext, which brings up the next
    // one.
    glide::call(*this, untilRead, [this] {
        if (IsShowing()) Hide(true);
    });
}

ChallengeNotices::ChallengeNotices(PlacementCollection& placements, Marrowtap::IPopupManager& popups)
    : _popups(popups) {
    // Counts the pop-ups that would make the tutorial a second one. Notices and non-blocking
    // rewards are left out, so they don't hold it back.
    _subscriptions.push_back(popups.PopUpShowEvent.subscribe([this](PopupID id) {
        if (id != PopupID::challenge_center_notification_popup && id != PopupID::non_blocking_reward_popup)
            ++_popupsShown;
        if (id != PopupID::challenge_center_popup) return;
        // The list tells it better.
        _waiting.clear();
        // The queue has to be empty before this: closing the notice calls ShowNext, which would
        // otherwise put the next notice over the list.
        if (_isOpen) _popups.HidePopupByID(PopupID::challenge_center_notification_popup, true);
    }));
    auto& messenger = Messaging::Messenger::Default();
    _subscriptions.push_back(messenger.Register<ChallengeCenter::ChallengeCenterProgressChangedMessage>(
        [this](const ChallengeCenter::ChallengeCenterProgressChangedMessage& message) {
            if (!message.Challenge.IsCompleted()) return;
            // A completion during a story is dropped, not postponed: it is neither queued nor
            // remembered for the tutorial.
            if (IsStoryTold()) return;
            // Set before the check for the open list, so a challenge completed there can still
            // start the tutorial. A later completion replaces it. Both this and the queue hold
            // addresses, not copies.
            _tutorial = &message.Challenge;
            if (_popups.HasActivePopup(PopupID::challenge_center_popup)) return;
            _waiting.push_back(&message.Challenge);
            ShowNext();
        }));
    // Adds nothing to the queue unless a campaign is there, so whoever invokes this placement
    // needn't check first.
    placements["ChallengeCenter"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        auto& feature = AM::Get<ChallengeCenterFeature>();
        if (feature.IsInitializedAndEnabled() && feature.TryGetCampaign())
            queue.Add(std::make_shared<PopupAction>(PopupID::challenge_center_popup,
                                                    ChallengeMainPopupInData(), args.Placement(),
                                                    args.Funnel()));
    });
    // A finished campaign is replaced only at these two moments, not while the player is busy
    // elsewhere. Nothing is queued for it.
    for (const char* id : {"AppLoaded", "BackToLobby"}) {
        placements[id].AddListener([](IUiActionQueue&, PlacementArgs&) {
            auto& feature = AM::Get<ChallengeCenterFeature>();
            ChallengeCenterCampaign* campaign = feature.TryGetCampaign();
            if (campaign && campaign->IsOver()) feature.StartNewCampaign();
        });
    }
    // It leads the player from the farm to his first reward, but never as the second pop-up on the way home.
    placements["BackToLobby"].AddListener([this](IUiActionQueue& queue, PlacementArgs& args) {
        if (!_tutorial || AM::Get<Player>().DidUserWatchTutorial(ButtonTutorial)) return;
        constexpr int last = -1000;
        // The count is copied now and compared when the action's turn comes. Queued at 5, it does
        // nothing if another pop-up has raised the count to 6.
        queue.Add(std::make_shared<ChallengeButtonTutorialAction>(*_tutorial, _popupsShown, args.Placement(),
                                                                  args.Funnel()),
                  last);
    });
}

// Called for each new completion and again whenever a notice closes, so `_isOpen` is what keeps
// notices from overlapping. A notice that Show refuses isn't put back; those behind it wait for
// the next call.
void ChallengeNotices::ShowNext() {
    if (_isOpen || _waiting.empty()) return;
    ChallengeNotificationPopupInData data;
    data.Challenge = _waiting.front();
    _waiting.pop_front();
    // Set before Show, so that a close reported during the call isn't overwritten afterwards.
    _isOpen = true;
    const bool isShown = _popups.Show(PopupID::challenge_center_notification_popup, std::move(data),
                                      {"challenge_center_notification_popup", false, "ChallengeCenter"},
                                      {.CloseCompleted = [this](auto&&...) {
                                          _isOpen = false;
                                          ShowNext();
                                      }});
    // No close will be reported for a notice that never opened; left set, the flag would block all
    // later ones.
    if (!isShown) _isOpen = false;
}

ENGINE_DESCRIBE(ChallengeTutorialPopup) {
    FIELD(_challengeButton);
    FIELD(_tooltip);
    FIELD(_tooltipText);
}

void ChallengeTutorialPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                       engine::Completion<> completionAware) {
    ButtonLesson::OnShowing(data, std::move(completionAware));
    const std::string center =
        Localized("challenges.tutorial.tooltip.description_center", "Challenge Center");
    // The name goes in through {0}, so a translation can place it anywhere in the sentence; it
    // appears bold and coloured.
    SetLocalizedText(_tooltipText.get(),
                     engine::formatShown(Localized("challenges.tutorial.tooltip.description",
                                                   "Go to {0} to collect your reward!"),
                                         {"<color=#4E8A2B><b>" + center + "</b></color>"}));
    // Bound to the current showing, so handlers don't pile up when the pop-up is shown again.
    _challengeButton->onClick.subscribe(whileShowing(), [this] { Hide(false); });
}

engine::Node* ChallengeTutorialPopup::TaughtButton() {
    return LobbyIconsContainer::TryGetIconSceneNode("ChallengeCenter");
}

// Moves the button's copy to `place` and the tooltip by the same distance. The tooltip goes first,
// because the distance is measured from the copy's old position: copy at 100, tooltip at 130 and
// place 300 put the tooltip at 330, still 30 away.
void ChallengeTutorialPopup::PointAt(engine::Vec3 place) {
    engine::Node& copy = _challengeButton->node();
    _tooltip->setPosition(_tooltip->position() + place - copy.position());
    copy.setPosition(place);
}

ChallengeButtonTutorialAction::ChallengeButtonTutorialAction(ChallengeCenterChallenge& challenge,
                                                             int popupsBefore,
                                                             const Tillwick::Placement* placement,
                                                             Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::challenge_center_tutorial_popup, placement, std::move(funnel)),
      _challenge(challenge),
      _popupsBefore(popupsBefore) {}

// Checked here and not when queued, because other actions may run in between and the reward may be
// collected meanwhile. Giving up doesn't mark the tutorial as watched, so a later return to the
// lobby can offer it again.
engine::Task<void> ChallengeButtonTutorialAction::InvokeAsync(engine::CancelToken token) {
    const bool hasSeenOthers = AM::Get<ChallengeNotices>().PopupsShown() != _popupsBefore;
    if (hasSeenOthers || !_challenge.CanCollectReward()) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

// Marked as watched even when cancelled, so it isn't offered twice; only the step to the main
// pop-up depends on a proper close.
void ChallengeButtonTutorialAction::OnPopupClosed(bool cancelled, const std::any&) {
    AM::Get<Player>().SetUserWatchedTutorial(ButtonTutorial);
    if (cancelled) return;
    ChallengeMainPopupInData data;
    data.IsTutorial = true;
    data.ChallengeIndex = _challenge.Index();
    ScheduleNextAction(std::make_shared<PopupAction>(PopupID::challenge_center_popup, std::move(data),
                                                     Placement(), Funnel()));
}

// The buttons -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(ChallengeButtonController) {
    FIELD(_isInLevel);
}

void ChallengeButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
    auto& messenger = Messaging::Messenger::Default();
    _messages.push_back(messenger.Register<ChallengeCenter::ChallengeCenterProgressChangedMessage>(
        [this](const auto&) { UpdateState(); }));
    // The lobby button needs no level messages. In a level, the button is switched off from the
    // completed board until the next level starts.
    if (!_isInLevel) return;
    _messages.push_back(messenger.Register<LevelStartedMessage>([this](const auto&) {
        _isBoardCompleted = false;
        UpdateState();
    }));
    _messages.push_back(messenger.Register<BoardCompletedMessage>([this](const auto&) {
        _isBoardCompleted = true;
        UpdateState();
    }));
}

// A missing campaign stands for every reason the button can't open anything, a disabled feature
// included.
void ChallengeButtonController::UpdateState() {
    if (!View()) return;
    const ChallengeCenterCampaign* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    if (_isInLevel) {
        View()->SetEnabled(campaign && !_isBoardCompleted);
    } else {
        // It announces itself one level before.
        const int unlockedAfter = GetChallengeCenterUnlockLevel(AM::Get<IConfiguration>());
        // With an unlock level of 20, the locked icon shows once level 19 is won (19 + 1 >= 20),
        // but not at 18.
        const bool isNear = AM::Get<Player>().LastLevelWon() + 1 >= unlockedAfter;
        View()->SetEnabled(campaign || (isNear && Feature() && Feature()->IsInitialized()));
        View()->SetLocked(!campaign);
        if (!campaign) {
            // The text below is already translated and filled in, so the view's own localization
            // is turned off.
            View()->SetTooltipLocalized(false);
            View()->SetTooltipText(engine::formatShown(
                Localized("challenge_center.lobby_locked_tooltip.description", "Unlocks after level {0}"),
                {unlockedAfter}));
        }
    }
    View()->SetNotificationBadgeActive(campaign && campaign->RewardsToCollect() > 0);
}

void ChallengeButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    // The early-tap check comes last because it is handed Open as a callback; it is reached only
    // when there is something to open, and a repeated call goes through all checks again.
    if (!placements || !IsFeatureEnabled() || !Feature()->TryGetCampaign() ||
        IsTapEarly(*this, [this] { Open(); }))
        return;
    // One funnel serves both the click event and the pop-up, which ties the opening to the icon
    // that was tapped.
    const auto funnel = AppTools::CreateIconClicked(_isInLevel ? "LevelIcon" : "LobbyIcon", Feature()->Tag());
    Feature()->AnalyticsAdapter.SendIconClicked(funnel);
    placements->Invoke(std::make_shared<PopupAction>(PopupID::challenge_center_popup,
                                                     ChallengeMainPopupInData(), nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
