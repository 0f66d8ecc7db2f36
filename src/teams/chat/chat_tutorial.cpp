/*
 * Leads the player through two lessons, first asking for help and then helping a teammate, and
 * records each as watched when the player acts on it. RunIfNeeded picks the lesson that is due,
 * GiveWay then looks out for popups over the chat, and Hide takes everything down without marking
 * it as watched. One handle, _pending, carries whichever timer is running. _shown is set for the
 * second lesson only, whose target is a row that could move.
 */
#include "teams/chat/chat_tutorial.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "teams/api/teams_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsChatTutorialView) {
    FIELD(_button);
    FIELD(_arrow);
    FIELD(_description);
    FIELD(_above);
    FIELD(_below);
}
ENGINE_DESCRIBE(TeamsChatTutorial) {
    FIELD(_mainView);
    FIELD(_bottomView);
    FIELD(_requestHelpView);
    FIELD(_provideHelpView);
}

namespace {

constexpr const char* requestHelpTutorial = "teams_request_help_tutorial";
constexpr const char* provideHelpTutorial = "teams_provide_help_tutorial";

bool IsWatched(const char* tutorial) {
    return AM::Get<Player>().DidUserWatchTutorial(tutorial);
}
void SetWatched(const char* tutorial) {
    AM::Get<Player>().SetUserWatchedTutorial(tutorial);
}

}  // namespace

void TeamsChatTutorialView::created() {
    _button->onClick.subscribe(life(), [this] {
        ButtonClicked.raise();
        Hide();
    });
}

// The arrow points down unturned, and half a turn makes it point up. Only the height of the text
// is set here; its x belongs to PointTo, so neither undoes the other.
void TeamsChatTutorialView::SetDirection(bool pointsDown) {
    _arrow->node().setLocalEuler({0, 0, pointsDown ? 0.0f : 180.0f});
    const engine::Vec3 place = _description->node().localPosition();
    _description->node().setLocalPosition({place.x, pointsDown ? _above : _below, 0});
}

void TeamsChatTutorialView::PointTo(const engine::Node& target) {
    node().setPosition(target.position());
    const engine::RectTransform* room = node().parent() ? node().parent()->rectangle() : nullptr;
    if (!room) return;
    // The words stay on the screen.
    const float x = node().localPosition().x,
                farthest = std::max(0.0f, (room->width() - _description->width()) / 2);
    // In a room 1000 wide, a text 600 wide may be 200 off the middle. For a target at x 300 it is
    // put at 200 - 300 = -100 from the target, which is 200 in the room; at x 150 it stays right
    // over the target. A text wider than the room is centred.
    const engine::Vec3 place = _description->node().localPosition();
    _description->node().setLocalPosition({std::clamp(x, -farthest, farthest) - x, place.y, 0});
}

void TeamsChatTutorial::created() {
    _requestHelpView->ButtonClicked.subscribe(life(), [this] { SetRequestHelpWatched(); });
    _bottomView->RequestHelpClick.subscribe(life(), [this] {
        // The real button can be tapped during the lesson, too. The check keeps ordinary taps from
        // marking a lesson that isn't on view.
        if (_requestHelpView->node().isSelfActive()) SetRequestHelpWatched();
    });
    _provideHelpView->ButtonClicked.subscribe(life(), [this] { ProvideHelpClick(); });
}

// The popup in which the chat itself stands doesn't count as a cover.
bool TeamsChatTutorial::IsCovered() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const Marrowtap::APopup* top = popups ? popups->ActivePopup() : nullptr;
    return top && top != node().getInParents<Marrowtap::APopup>();
}

// What lies over the chat is read first, also when it opens later.
void TeamsChatTutorial::GiveWay() {
    if (IsCovered()) {
        // The lesson isn't marked, so it comes again: RunIfNeeded looks every 0.5 seconds until
        // the way is clear.
        Hide();
        return RunIfNeeded();
    }
    _pending = delayedCall(0.1, [this] { GiveWay(); });
}

void TeamsChatTutorial::RunIfNeeded() {
    stopRoutine(_pending);
    if (IsCovered()) {
        _pending = delayedCall(0.5, [this] { RunIfNeeded(); });
        return;
    }
    if (!IsWatched(requestHelpTutorial)) {
        // Who has asked on another device sees a wait there.
        const Teams::TeamPtr team = AM::Get<Teams::TeamsFeature>().TryGetTeam();
        // This also puts off the second lesson: it isn't reached while the first is unwatched.
        if (!team || !team->CanRequestHelp()) return;
        _bottomView->SetRequestHelpTutorialActive(true);
        _requestHelpView->SetDirection(true);
        _requestHelpView->PointTo(*_bottomView->RequestButton());
        _requestHelpView->Show();
        return GiveWay();
    }
    TeamsHelpMessageView* row =
        IsWatched(provideHelpTutorial) ? nullptr : _mainView->TryGetMessageFromTeammates();
    if (!row) return;
    // Must come before _shown is set, as it clears what an earlier run left, _shown included.
    // _shown is then set ahead of the delay, so that the controller already leaves the row alone
    // while the list settles.
    HideProvideHelp();
    _shown = true;
    _helpMessageView = row;
    // The list may still be moving.
    _pending = delayedCall(1.05, [this] {
        if (_helpMessageView) PointToHelp(*_helpMessageView);
    });
}

void TeamsChatTutorial::Hide() {
    _requestHelpView->Hide();
    _bottomView->SetRequestHelpTutorialActive(false);
    HideProvideHelp();
}

void TeamsChatTutorial::SetRequestHelpWatched() {
    SetWatched(requestHelpTutorial);
    _bottomView->SetRequestHelpTutorialActive(false);
    _requestHelpView->Hide();
    // Stops this lesson's GiveWay timer and goes on to the second lesson.
    RunIfNeeded();
}

void TeamsChatTutorial::PointToHelp(TeamsHelpMessageView& row) {
    const float height = engine::Canvas::toScreen(row.node(), {0, 0}).y;
    // Screen heights count upwards: on a screen 2000 high, a row at 600 is in the lower half, so
    // the text goes above it and the arrow points down.
    const bool isRoomAbove = height < engine::Screen::current().size().y / 2;
    _provideHelpView->SetDirection(isRoomAbove);
    const engine::Node* place = isRoomAbove ? row.DownTutorialPlace() : row.UpTutorialPlace();
    _provideHelpView->PointTo(place ? *place : row.node());
    row.SetTutorActive(true);
    _helping = row.HelpClick.subscribe([this](const std::string&) { ProvideHelpClick(); });
    _provideHelpView->Show();
    GiveWay();
}

void TeamsChatTutorial::ProvideHelpClick() {
    SetWatched(provideHelpTutorial);
    HideProvideHelp();
}

void TeamsChatTutorial::HideProvideHelp() {
    stopRoutine(_pending);
    _helping.reset();
    if (_helpMessageView) _helpMessageView->SetTutorActive(false);
    _helpMessageView = nullptr;
    _provideHelpView->Hide();
    _shown = false;
}

}  // namespace Kestrova::Tillwick::Presentation
