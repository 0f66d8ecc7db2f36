/*
 * Drives the chat page: it fetches the team's state and messages, hands them to the header, the
 * list and the bottom bar, and turns taps there into calls to the team. Such calls go through Run,
 * which counts what is under way, locks the screen where asked, reports failures and redraws
 * through UpdateState after a success. Polls and fetches of older messages give way to whatever is
 * already running; the player's own actions don't. While the tutorial's Shown() holds,
 * RequestUpdate and UpdateState do nothing. Work can outlast the component, so Run keeps a Ref to
 * it and looks at that before touching members again.
 */
#include "teams/chat/chat_tab_controller.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "teams/api/team_screens.h"
#include "teams/teams_texts.h"
#include "ui/api/actions.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using engine::Task;
using engine::TimeSpan;

// _tutorial and _locker are used without a null check, so both must be set before the tab runs.
ENGINE_DESCRIBE(TeamsChatTabController) {
    FIELD(_viewHeader);
    FIELD(_viewMain);
    FIELD(_viewBottom);
    FIELD(_tutorial);
    FIELD(_locker);
}

namespace {

// Counted from the end of the last poll, not from its start: a poll that takes 3 seconds gives
// about 13 seconds from one start to the next.
constexpr double updateIntervalSeconds = 10;

}  // namespace

// Binds each view that exists to its handlers, for as long as life() lasts. _feature may stay
// null; then polls do nothing and the handlers find no team.
void TeamsChatTabController::created() {
    _feature = AM::Find<Teams::TeamsFeature>();
    if (ChatHeaderTabView* header = HeaderView()) {
        header->InfoButtonClick.subscribe(life(), [] {
            AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<TeamsPopupAction>(
                Marrowtap::PopupID::teams_feature_info_popup, nullptr, nullptr));
        });
    }
    if (ChatBottomTabView* bottom = BottomView()) {
        bottom->SetMessagesButtonVisible(true);
        // Off until UpdateRequestHelpButton has a team to judge by. Sending is off too, as
        // _inputText starts empty.
        bottom->SetRequestButtonActive(false);
        bottom->SetSendMessageButtonInteractable(false);
        bottom->RequestHelpClick.subscribe(life(), [this] { OnRequestHelp(); });
        bottom->OpenMessageInputClick.subscribe(life(), [bottom] { bottom->SetInputMessageActive(true); });
        bottom->SendMessageButtonClicked.subscribe(life(), [this] { OnSendMessage(); });
        bottom->InputMessageFieldChanged.subscribe(life(), [this, bottom](const std::string& text) {
            _inputText = text;
            bottom->SetSendMessageButtonInteractable(!text.empty());
        });
    }
    if (ChatMainTabView* main = MainView()) {
        main->HelpClick.subscribe(life(), [this](const std::string& id) { OnHelp(id); });
        main->CollectClick.subscribe(life(), [this](const std::string& id) { OnCollect(id); });
        main->AcceptRequest.subscribe(life(), [this](int id) { OnAnswerJoinRequest(id, true); });
        main->DeclineRequest.subscribe(life(), [this](int id) { OnAnswerJoinRequest(id, false); });
        main->OnRefreshMessages.subscribe(life(), [this](const std::string& id) { GetPreviousMessages(id); });
        main->TeamGiftCollectRequest.subscribe(life(),
                                               [this](const Teams::TeamGiftPtr& gift) { OnClaimGift(gift); });
    }
}

// UpdateState(true) draws what is already known and may start the tutorial, but only if
// ShowTab(true) came first: until then _isShown is false and it returns at once.
void TeamsChatTabController::Initialize() {
    UpdateState(true);
    if (!_feature) return;
    if (MainView()) MainView()->ShowLoading(true);
    RequestUpdate();
    // Changes that come during a request are passed over, because Run redraws once when its work
    // succeeds. That spares the list half-finished states, such as a new team state whose messages
    // are still on their way.
    _featureChanged = _feature->Changed.subscribe([this] {
        if (!IsAnyRequestInProgress()) UpdateState(false);
    });
}

// The tutorial must be hidden on leaving: as long as its Shown() holds, RequestUpdate returns
// early, and the polls on which the other pages live would stand still.
void TeamsChatTabController::ShowTab(bool show) {
    TeamsTabControllerOf::ShowTab(show);
    _isShown = show;
    if (!show) _tutorial->Hide();
}

void TeamsChatTabController::enabled() {
    RequestUpdate();
}

// The other pages live on what is asked here, too.
void TeamsChatTabController::update() {
    if (_isShown) UpdateRequestHelpButton();
    // The time goes on adding up while a request runs or the tutorial holds polls back, so an
    // overdue poll starts on the first frame when both are over.
    _sinceUpdate += engine::Session::current().clock().deltaTime();
    if (_sinceUpdate >= updateIntervalSeconds && !IsAnyRequestInProgress()) RequestUpdate();
}

// What is shown ---------------------------------------------------------------------------------------------------------

void TeamsChatTabController::UpdateState(bool initial) {
    // The row to which the tutorial points must stay.
    if (!_isShown || (_tutorial->Shown())) return;
    // From here on all is drawn from the feature's present state, and nothing is asked of the
    // service. A null team is the state of having none, not an error: the header is emptied and
    // the rows are cleared.
    const Teams::TeamPtr team = _feature ? _feature->TryGetTeam() : nullptr;
    if (team) {
        if (ChatHeaderTabView* header = HeaderView()) {
            const auto& members = team->Members();
            header->UpdateTeamName(team->Name());
            header->SetOnlineStatusVisible(true);
            // With 5 members of whom 3 are online, the header gets 3 and 5.
            header->UpdateOnlineStatus(static_cast<int>(std::ranges::count_if(
                                           members, [](const auto& member) { return member->IsOnline(); })),
                                       static_cast<int>(members.size()));
            header->UpdateTeamIcon(team->Icon());
        }
        // Player() may be null even when there is a team. Who isn't an admin gets an empty list,
        // so no join requests reach the rows.
        const bool isAdmin = team->Player() && team->Player()->IsAdmin();
        if (MainView())
            MainView()->UpdateHelpRequests(
                *team, isAdmin ? _feature->JoinRequests() : std::vector<Teams::TeamJoinRequestPtr>());
        // Comes after the rows are filled, because the tutorial looks for a teammate's request
        // among them. Later redraws don't start it: initial is true only in the call from
        // Initialize.
        if (initial) _tutorial->RunIfNeeded();
    } else {
        if (ChatHeaderTabView* header = HeaderView()) {
            header->UpdateTeamName("");
            header->SetOnlineStatusVisible(false);
            header->ResetTeamIcon();
        }
        if (MainView()) MainView()->ClearHelpRequests();
    }
    UpdateRequestHelpButton();
}

// Runs each frame while the tab is shown, since the cooldown changes without an event. Without an
// offer the button is off and the time zero; if the team can be asked, the button is on; otherwise
// it is off and the cooldown of the player's own request is shown, if there is one.
void TeamsChatTabController::UpdateRequestHelpButton() {
    ChatBottomTabView* bottom = BottomView();
    if (!bottom) return;
    const Teams::TeamPtr team = _feature ? _feature->TryGetTeam() : nullptr;
    const bool isOffered = team && !team->HelpRequestReward().IsEmpty();
    // Until the last request for help is done the button stays off, so a second tap can't ask
    // again before the team knows of the first.
    const bool canRequest = isOffered && _asking.isDone() && team->CanRequestHelp();
    // The reward isn't empty here, so begin() points at an item; only that first one is shown.
    if (isOffered) bottom->SetRequestHelpButtonSku(*team->HelpRequestReward().begin());
    bottom->SetRequestButtonActive(canRequest);
    const auto own = isOffered && !canRequest && team->Player() ? team->Player()->HelpRequest() : nullptr;
    bottom->UpdateMessageTime(own ? own->Cooldown() : TimeSpan());
}

// What goes on ----------------------------------------------------------------------------------------------------------

Task<void> TeamsChatTabController::Run(Action action, Work work) {
    // The Ref turns null when the component goes, which a plain this wouldn't tell. action and
    // work are taken by value and so live in this coroutine's frame; work holds the captures that
    // its own coroutine reads until it ends.
    const engine::Ref<TeamsChatTabController> self(this);
    // Run turns nothing away itself. Callers that mustn't overlap with others ask
    // IsAnyRequestInProgress first.
    ++_running;
    // A count and not a flag, because works can overlap: the first of two to end takes _locks from
    // 2 to 1, and the locker stays on until the second is through.
    if (action.LocksScreen) ++_locks;
    _locker->setActive(_locks > 0);
    bool hasSucceeded = false;
    try {
        co_await work();
        hasSucceeded = true;
    } catch (const engine::Error& error) {
        // A team that is gone is the feature's matter, which shows it everywhere.
        // An answer that never came looks like a cancelled request.
        if (self && !Teams::IsTeamNotFound(error)) {
            const std::string text = "[Teams] " + engine::format(action.Failure, {error.message()});
            // What the player hasn't asked for comes again by itself.
            action.IsPlayers ? engine::logWarning(text) : engine::logInfo(text);
            if (action.IsPlayers) TeamsTexts::ShowError();
        }
    }
    if (!self) co_return;
    --_running;
    if (action.LocksScreen) --_locks;
    _locker->setActive(_locks > 0);
    // A failed work leaves the rows as they were until the next poll or change. If this is the
    // request for help, its task may not be done yet at this point; update() judges the button
    // again on the next frame.
    if (hasSucceeded) UpdateState(false);
}

void TeamsChatTabController::RequestUpdate() {
    if (!_feature || IsAnyRequestInProgress() || (_tutorial->Shown())) return;
    const engine::CancelToken token = lifeToken();
    // The lambda captures nothing and gets self and token as parameters: a coroutine copies its
    // parameters into its frame, while captures stay in the lambda object, which dies when
    // RequestUpdate returns, with the poll still waiting.
    const auto poll = [](TeamsChatTabController* self, engine::CancelToken token) -> Task<void> {
        const engine::Ref<TeamsChatTabController> alive(self);
        co_await self->Run({.Failure = "The error occurred occurred during the update of the team state. "
                                       "Will' try update in 10s. Error=\n{0}",
                            .LocksScreen = false,
                            .IsPlayers = false},
                           [feature = self->_feature, token]() -> Task<void> {
                               // The state comes first because the team may appear, change or
                               // vanish with it; the history is then asked of the team that is
                               // there now.
                               co_await feature->FetchStateAsync(token);
                               if (const Teams::TeamPtr team = feature->TryGetTeam())
                                   co_await team->GetMessagesHistoryAsync("", token);
                           });
        // Run swallows engine errors, so a failed poll gets here too: the interval starts anew and
        // the loading sign goes either way.
        if (!alive) co_return;
        self->_sinceUpdate = 0;
        if (self->MainView()) self->MainView()->ShowLoading(false);
    };
    poll(this, token).forget();
}

void TeamsChatTabController::GetPreviousMessages(const std::string& lastMessageId) {
    const Teams::TeamPtr team = _feature ? _feature->TryGetTeam() : nullptr;
    // It is asked for on each movement of the finger.
    if (!team || IsAnyRequestInProgress()) return;
    // The screen stays free so that the list can be moved during the fetch. A failure goes only to
    // the log, as the next pull asks again.
    Run({.Failure = "The error occurred occurred during get previous messages. Error=\n{0}",
         .LocksScreen = false,
         .IsPlayers = false},
        [team, lastMessageId, token = lifeToken()] {
            return team->GetMessagesHistoryAsync(lastMessageId, token);
        })
        .forget();
}

// For actions the player has started: a missing team gives an error and a redraw, and callers just
// stop on null. A team returned also proves that _feature is set.
Teams::TeamPtr TeamsChatTabController::TeamOrError() {
    Teams::TeamPtr team = _feature ? _feature->TryGetTeam() : nullptr;
    if (!team) {
        TeamsTexts::ShowError();
        UpdateState(false);
    }
    return team;
}

// A row knows only the id, and its request may have gone since it was drawn, so null is an
// ordinary answer. OnHelp and OnCollect then call TeamOrError, which speaks up only when the team
// itself is missing.
Teams::TeamHelpRequestPtr TeamsChatTabController::TryGetHelpRequest(const std::string& id) const {
    const Teams::TeamPtr team = _feature ? _feature->TryGetTeam() : nullptr;
    if (!team) return nullptr;
    const auto& requests = team->HelpRequests();
    const auto found =
        std::ranges::find_if(requests, [&](const auto& request) { return request->Id() == id; });
    return found == requests.end() ? nullptr : *found;
}

void TeamsChatTabController::OnSendMessage() {
    engine::logInfo("[Teams] You will send message " + _inputText);
    const Teams::TeamPtr team = TeamOrError();
    ChatBottomTabView* bottom = BottomView();
    if (!team || !bottom) return;
    // Off at once, so that a second tap can't send the same text while the first is on its way.
    bottom->SetSendMessageButtonInteractable(false);
    // Team and text are parameters for the same reason as in RequestUpdate. The text is a copy, so
    // typing during the request can't change what is sent.
    const auto send = [](TeamsChatTabController* self, Teams::TeamPtr team, std::string text) -> Task<void> {
        const engine::Ref<TeamsChatTabController> alive(self);
        const engine::CancelToken token = self->lifeToken();
        co_await self->Run({.Failure = "An error occurred during sending message. Error = {0}"},
                           [=]() -> Task<void> {
                               try {
                                   co_await team->SendMessageAsync(text, token);
                                   if (alive) alive->BottomView()->ResetInputField();
                               } catch (const engine::Error& error) {
                                   // A message refused as invalid isn't thrown on, so Run takes
                                   // the work as a success and shows no general error. The field
                                   // is reset only after a message was sent; here the text stays
                                   // for the player to change.
                                   if (!Teams::IsChatMessageNotValid(error)) throw;
                                   TeamsTexts::ShowNotification(TeamsTexts::MessageInvalid());
                               }
                           });
        if (!alive) co_return;
        // Reached after success and failure alike. The button follows the text that is left, and
        // the input closes either way.
        self->BottomView()->SetSendMessageButtonInteractable(!self->_inputText.empty());
        self->BottomView()->SetInputMessageActive(false);
    };
    send(this, team, _inputText).forget();
}

void TeamsChatTabController::OnRequestHelp() {
    const Teams::TeamPtr team = TeamOrError();
    if (!team) return;
    // The screen isn't locked; the task kept in _asking is what holds the button back. After a
    // failure it comes back too, since Run catches the error and ends normally.
    _asking = Run({.Failure = "An error occurred during requesting help. Error = {0}", .LocksScreen = false},
                  [team, token = lifeToken()]() -> Task<void> { co_await team->RequestHelpAsync(token); });
}

void TeamsChatTabController::OnHelp(const std::string& helpRequestId) {
    const Teams::TeamHelpRequestPtr request = TryGetHelpRequest(helpRequestId);
    if (!request) return void(TeamOrError());
    if (!request->CanHelp()) return;
    // The coins are awaited within the same Run as the help itself, so the screen stays locked,
    // and no poll starts, until the reward popup has closed.
    Run({.Failure = "An error occurred during help processing. Error = {0}"},
        [this, request, token = lifeToken()]() -> Task<void> {
            SkuBundle bonus = co_await request->HelpAsync(std::make_shared<Tracking::Funnel>(), token);
            if (!token.isCancelled()) co_await ShowHelpReward(std::move(bonus), request->Id());
        })
        .forget();
}

// The coins fly from the row's button to the counter above.
Task<void> TeamsChatTabController::ShowHelpReward(SkuBundle reward, std::string helpRequestId) {
    // The row is looked up only now, after the answer, since the list may have changed meanwhile.
    // Without a row there is no place to fly from, and the work simply ends.
    TeamsHelpMessageView* row = MainView() ? MainView()->TryGetHelpMessage(helpRequestId) : nullptr;
    if (!row || reward.IsEmpty()) return engine::doneTask();
    NonBlockingRewardPopupInData data{reward, true};
    data.From = row->HelpButtonPosition();
    data.OnItsWay = std::make_shared<RewardOnItsWay>(reward);
    if (HeaderView()) data.OverrideTargets.push_back({SkuId::Coins, HeaderView()->CoinsAnimationTarget()});
    if (MainView()->CoinHelpItemOverride())
        data.PrefabOverride =
            NonBlockingRewardPopupInData::SkuPrefabOverride{SkuId::Coins, MainView()->CoinHelpItemOverride()};
    row->PlayHelpToTeammateRewardEffect();
    engine::CompletionSource<void> closed;
    const bool isShown = AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::non_blocking_reward_popup, std::move(data), {.Name = "non_blocking_reward_popup"},
        {.Closed = [closed](bool, const std::any&) { closed.trySetResult(); }});
    // Without a popup there is no closing to wait for, and an unfinished task would leave Run
    // holding the lock. Otherwise the wait ends when the popup closes or, if the tab goes first,
    // through lifeToken().
    if (!isShown) return engine::doneTask();
    return engine::withCancellation(closed.task(), lifeToken());
}

void TeamsChatTabController::OnCollect(const std::string& helpRequestId) {
    const Teams::TeamHelpRequestPtr request = TryGetHelpRequest(helpRequestId);
    if (!request) return void(TeamOrError());
    Run({.Failure = "An error occurred during collect processing. Error = {0}"},
        [this, request, token = lifeToken()]() -> Task<void> {
            const SkuBundle reward =
                co_await request->CollectRewardAsync(std::make_shared<Tracking::Funnel>(), token);
            // The animation gets only the first item of the reward. It is awaited inside Run,
            // where changes of the feature are passed over, so they don't redraw the row from
            // under it.
            if (!token.isCancelled() && !reward.IsEmpty() && MainView())
                co_await MainView()->PlayCollectAnimation(request->Id(), *reward.begin(), token);
        })
        .forget();
}

void TeamsChatTabController::OnAnswerJoinRequest(int requestId, bool isAccepted) {
    if (!TeamOrError()) return;
    const auto requests = _feature->JoinRequests();
    const auto found =
        std::ranges::find_if(requests, [&](const auto& request) { return request->Id() == requestId; });
    // A request that is gone by now still goes through Run: the work does nothing, counts as a
    // success, and the redraw that follows shows the list as it now stands.
    Run({.Failure = isAccepted ? "An error occurred during accepting join request. Error = {0}"
                               : "An error occurred during decline join request. Error = {0}"},
        [feature = _feature, request = found == requests.end() ? nullptr : *found, isAccepted,
         token = lifeToken()]() -> Task<void> {
            if (!request) co_return;
            if (!isAccepted) co_return co_await request->DeclineAsync(token);
            co_await request->AcceptAsync(token);
            // Accepting changes the members, so the state is fetched anew before Run redraws.
            co_await feature->FetchStateAsync(token);
        })
        .forget();
}

void TeamsChatTabController::OnClaimGift(const Teams::TeamGiftPtr& gift) {
    if (!_feature || !_feature->TryGetTeam()) return;
    Run({.Failure = "The error occurred during claim team gift. Error=\n{0}"},
        [this, gift, token = lifeToken()]() -> Task<void> {
            const SkuBundle reward = co_await _feature->ClaimTeamGiftAsync(
                gift, _feature->CreateFunnel("teams_chat", "claim_click"), token);
            // An empty reward shows no popup, yet the work counts as a success and Run redraws.
            if (reward.IsEmpty()) co_return;
            AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<SkuBundleRewardAction>(
                reward, nullptr, _feature->CreateFunnel("TeamGift", "claim_button_click"),
                SkuBundleRewardAction::Options{.AutoCollect = true}));
            if (!token.isCancelled() && MainView()) MainView()->UpdateTeamGiftView(gift->Id);
        })
        .forget();
}

}  // namespace Kestrova::Tillwick::Presentation
