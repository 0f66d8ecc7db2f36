/*
 * Runs the pages for a player who looks for a team: suggestions, a form for a new team and a
 * search by name. The views raise events, a controller answers them in a coroutine, and the
 * outcome goes to its main view or into a popup. Join and Search keep their request in _running,
 * and a coroutine that wakes up late leaves the page alone if that request is no longer the
 * current one. created() wires the events once, while Initialize() starts or resets a page
 * whenever its tab is chosen.
 */
#include "teams/tabs/team_tabs.h"

#include <algorithm>

#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "teams/api/team_screens.h"
#include "teams/teams_texts.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using engine::CancelSource;
using engine::Task;
using engine::TimeSpan;
using Marrowtap::PopupID;

ENGINE_DESCRIBE(JoinHeaderTabView) {
    FIELD(_infoSubTab);
    FIELD(_tutorialSubTab);
    FIELD(_infoButton);
    FIELD(_tutorialJoin);
}
// _viewBottom is not named here, so HasBottomTab() is false for this page and ShowTab() passes
// over that part.
ENGINE_DESCRIBE(TeamsJoinTabController) {
    FIELD(_viewHeader);
    FIELD(_viewMain);
}
ENGINE_DESCRIBE(TeamsCreateTabMainView) {
    FIELD(_editView);
    FIELD(_loading);
    FIELD(_createButton);
}
ENGINE_DESCRIBE(TeamsCreateTabController) {
    FIELD(_viewMain);
}
ENGINE_DESCRIBE(SearchHeaderTabView) {
    FIELD(_teamSearchField);
    FIELD(_searchButton);
}
ENGINE_DESCRIBE(TeamsSearchTabController) {
    FIELD(_viewHeader);
    FIELD(_viewMain);
}

namespace {

constexpr float secondsToRetry = 10;

Marrowtap::IPopupManager& Popups() {
    return AM::Get<Marrowtap::IPopupManager>();
}
Teams::TeamsFeature& Feature() {
    return AM::Get<Teams::TeamsFeature>();
}

// A new request takes the place of the one that runs, whose late answer is nobody's business then.
engine::CancelToken BeginAnew(std::optional<CancelSource>& running, TimeSpan limit,
                              engine::CancelToken life) {
    // Cancelled before emplace replaces the source, so the older request is told that it is no
    // longer wanted.
    if (running) running->cancel();
    running.emplace(CancelSource::linked({std::move(life)}));
    // Zero means no limit. With five seconds, the request ends as a cancelled one when they are
    // over.
    if (limit > TimeSpan()) running->cancelAfter(limit);
    return running->token();
}
// False as well when nothing runs, so a request that was reset counts as stale even if no other
// has followed it.
bool IsCurrent(const std::optional<CancelSource>& running, const engine::CancelToken& token) {
    return running && running->token() == token;
}

}  // namespace

// Join ------------------------------------------------------------------------------------------------------------------

void JoinHeaderTabView::created() {
    _infoButton->onClick.subscribe(life(), [this] { InfoButtonClicked.raise(); });
    _tutorialJoin->onClick.subscribe(life(), [this] { TutorialButtonClicked.raise(); });
}

void JoinHeaderTabView::SetTutorialState(bool state) {
    _infoSubTab->setActive(!state);
    _tutorialSubTab->setActive(state);
}

void TeamsJoinTabController::created() {
    MainView()->RetryClicked.subscribe(life(), [this] { SuggestTeamsAsync().forget(); });
    // The header is optional, so its events are wired last, after those of the main view.
    if (!HeaderView()) return;
    HeaderView()->InfoButtonClicked.subscribe(life(), [] {
        AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<TeamsPopupAction>(
            PopupID::teams_feature_info_popup, nullptr, std::make_shared<Tracking::Funnel>()));
    });
    HeaderView()->TutorialButtonClicked.subscribe(life(), [this] { JoinRandomTeamAsync().forget(); });
}

// Uses no member of the page, so it does not depend on the page outliving the window that it
// hides.
void TeamsJoinTabController::GiveUp() {
    Popups().HidePopupByID(PopupID::teams_main_popup, true);
    Popups().ShowNoInternetPopup();
}

Task<void> TeamsJoinTabController::SuggestTeamsAsync(bool isRepeated) {
    const engine::Ref<TeamsJoinTabController> self(this);
    // A reference to the shared flag, not a copy: it is read anew after the wait, when the window
    // may have cleared it, and what is written to it below is seen by TeamsMainPopup.
    bool& isTutorial = TeamsPlayerVars::Current().IsTutorialActive;
    const engine::CancelToken token =
        BeginAnew(_running, isTutorial ? TimeSpan::fromSeconds(5) : TimeSpan(), lifeToken());
    MainView()->Clear();
    MainView()->ShowLoading(true);
    // The error is kept until the check below, so a page that is gone, or that has asked anew,
    // reports nothing.
    std::optional<engine::Error> failure;
    std::vector<Teams::TeamPtr> teams;
    try {
        // Both calls share one token, so in the tutorial the five seconds cover them together: if
        // the first takes four, the second has one left.
        co_await Feature().FetchJoinRequestsAsync(token);
        teams = co_await Feature().SuggestTeamsAsync(token);
    } catch (const engine::Error& error) {
        failure = error;
    }
    // self is tested first, since _running is a member and cannot be read once the page is gone.
    if (!self || lifeToken().isCancelled() || !IsCurrent(_running, token)) co_return;
    _running.reset();
    MainView()->ShowLoading(false);
    // The end of the page and a newer request have been ruled out above, which leaves the time
    // limit as the reason for a cancelled request. A repeated try goes on to the ordinary failure
    // instead.
    if (failure && failure->isCancelled() && !isRepeated) co_return GiveUp();
    if (failure) {
        if (isTutorial) Popups().HidePopupByID(PopupID::teams_main_popup, true);
        MainView()->ShowFailure(true);
        // The player hears of it once, and sees the teams as soon as the service is back.
        stopRoutine(_retry);
        // When the ten seconds are over, nothing happens if the page is hidden or another request
        // is already under way.
        _retry = delayedCall(secondsToRetry, [this] {
            if (MainView()->node().isActive() && !_running) SuggestTeamsAsync(true).forget();
        });
        if (!isRepeated) TeamsTexts::ShowError();
        co_return;
    }
    if (isTutorial) std::erase_if(teams, [](const Teams::TeamPtr& team) { return team->IsPrivate(); });
    // The tutorial needs an open team to join. If three teams are suggested and all are private,
    // the list is empty by now, the flag goes off, and the header shows its usual part.
    isTutorial = isTutorial && !teams.empty();
    // Copied before the list is moved into the view, because JoinRandomTeamAsync draws from
    // _teams.
    _teams = teams;
    if (HeaderView()) HeaderView()->SetTutorialState(isTutorial);
    MainView()->SetupData(std::move(teams));
}

Task<void> TeamsJoinTabController::JoinRandomTeamAsync() {
    if (_teams.empty()) co_return;
    const engine::Ref<TeamsJoinTabController> self(this);
    const int index = engine::Random::common().range(0, static_cast<int>(_teams.size()));
    // No life token is passed, so the end of the page does not cancel the join through it. The
    // five seconds still do, and a cancelled join closes the window by way of GiveUp().
    const engine::CancelToken token = BeginAnew(_running, TimeSpan::fromSeconds(5), {});
    MainView()->ShowLoading(true);
    try {
        co_await Feature().JoinAsync(_teams[static_cast<std::size_t>(index)]->Id(), token);
    } catch (const engine::Error& error) {
        error.isCancelled() ? GiveUp() : TeamsTexts::ShowError();
    }
    if (!self || !IsCurrent(_running, token)) co_return;
    _running.reset();
    MainView()->ShowLoading(false);
}

// Create ----------------------------------------------------------------------------------------------------------------

void TeamsCreateTabMainView::created() {
    _createButton->onClick.subscribe(life(), [this] { CreateClick.raise(); });
}

void TeamsCreateTabMainView::SetLoadingActive(bool state) {
    _loading->setActive(state);
}

void TeamsCreateTabController::created() {
    if (!MainView() || !MainView()->EditView()) return;
    MainView()->CreateClick.subscribe(life(), [this] { OnCreateClick(); });
    MainView()->EditView()->EditIconClick.subscribe(life(), [this] { OnEditIconClick(); });
}

// Runs at each choice of the tab, so a half-filled form does not survive a change of tabs.
void TeamsCreateTabController::Initialize() {
    TeamsEditTeamView& form = *MainView()->EditView();
    form.SetRandomIcon();
    form.SetName("");
    form.SetDescription("");
    form.SetRequiredLevel(0);
    form.SetJoinType(false);
}

void TeamsCreateTabController::OnCreateClick() {
    TeamsNewTeamData data = MainView()->EditView()->Data();
    // Only an empty name is stopped here. Other names go to the service, and a refusal comes back
    // as an error in CreateAsync.
    if (!data.Name.empty()) return CreateAsync(std::move(data)).forget();
    Popups().ShowMessagePopup(
        Localized("message.popup.sorry", "Sorry!"),
        Localized("teams.edit_tab.team_name_should_not_be_empty", "Please enter the team name."), "Ok", 0,
        [form = engine::Ref<TeamsEditTeamView>(MainView()->EditView())](bool, const std::any&) {
            if (form) form->FocusTeamName();
        });
}

// The data is taken by value, so it lives in the coroutine while the service is asked, whatever
// happens to the form.
Task<void> TeamsCreateTabController::CreateAsync(TeamsNewTeamData data) {
    const engine::Ref<TeamsCreateTabController> self(this);
    MainView()->SetLoadingActive(true);
    try {
        co_await Feature().CreateTeamAsync(data.Name, data.Description, data.IsPrivate, data.MinimumLevel,
                                           data.Icon, {});
    } catch (const engine::Error& error) {
        // A refused name or description gets its own notice, because the player can mend it. Other
        // errors are logged and shown in general words.
        if (Teams::IsTeamNameNotValid(error)) {
            TeamsTexts::ShowNotification(
                Localized("teams.create_team.name_not_valid", "Entered name is not valid"));
        } else if (Teams::IsTeamDescriptionNotValid(error)) {
            TeamsTexts::ShowNotification(
                Localized("teams.create_team.description_not_valid", "Entered description is not valid"));
        } else {
            engine::logWarning("An exception occurred during creating of team. Exception = \n" +
                               error.text());
            TeamsTexts::ShowError();
        }
    }
    // Only the loading sign needs the page; the notices above are shown even if it has gone.
    if (self) MainView()->SetLoadingActive(false);
}

void TeamsCreateTabController::OnEditIconClick() {
    Popups().Show(PopupID::teams_choose_icon_popup,
                  TeamsChooseIconPopupData{MainView()->EditView()->Data().Icon},
                  {.Name = "teams_choose_icon_popup"},
                  {.Closed = [form = engine::Ref<TeamsEditTeamView>(MainView()->EditView())](
                                 bool cancelled, const std::any& outData) {
                      // The pointer form of any_cast gives null for an empty or different value
                      // instead of throwing, so the icon then stays as it was.
                      const auto* chosen = std::any_cast<TeamsChooseIconPopupData>(&outData);
                      if (!cancelled && chosen && form) form->SetIcon(chosen->Icon);
                  }});
}

// Search ----------------------------------------------------------------------------------------------------------------

void SearchHeaderTabView::created() {
    _teamSearchField->onChanged.subscribe(
        life(), [this](const std::string& text) { SearchFieldChanged.raise(text); });
    _searchButton->onClick.subscribe(life(), [this] { SearchButtonClicked.raise(); });
}

void SearchHeaderTabView::SetSearchButtonInteractable(bool state) {
    _searchButton->setInteractable(state);
}
void SearchHeaderTabView::ResetInputField() {
    _teamSearchField->setText("");
}

bool TeamsSearchTabController::CanSearch(const std::string& text) {
    const std::u16string units = engine::toUtf16(text);
    // Counted in UTF-16 units, and something other than a blank must stand from the third on:
    // "abc" and "ab c" pass, "ab" is too short, and "ab  " has only blanks after the second.
    return units.size() >= 3 && !std::all_of(units.begin() + 2, units.end(),
                                             [](char16_t unit) { return engine::isWhiteSpace(unit); });
}

void TeamsSearchTabController::created() {
    MainView()->RetryClicked.subscribe(life(), [this] { SearchTeamsAsync().forget(); });
    if (!HeaderView()) return;
    HeaderView()->SearchFieldChanged.subscribe(life(), [this](const std::string& text) {
        // Kept because a search reads this text, not the field.
        _inputText = text;
        HeaderView()->SetSearchButtonInteractable(CanSearch(text));
    });
    HeaderView()->SearchButtonClicked.subscribe(life(), [this] { SearchTeamsAsync().forget(); });
}

void TeamsSearchTabController::Initialize() {
    if (HeaderView()) {
        HeaderView()->ResetInputField();
        HeaderView()->SetSearchButtonInteractable(false);
    }
    // Cancelling and resetting make IsCurrent() false for a search still under way, so its teams
    // cannot turn up on the emptied page.
    if (_running) _running->cancel();
    _running.reset();
    MainView()->Clear();
    MainView()->ShowLoading(false);
}

Task<void> TeamsSearchTabController::SearchTeamsAsync() {
    const engine::Ref<TeamsSearchTabController> self(this);
    const engine::CancelToken token = BeginAnew(_running, TimeSpan::fromSeconds(10), lifeToken());
    // Copied, because the player can go on typing and change _inputText while the service is
    // asked.
    const std::string name = _inputText;
    if (HeaderView()) HeaderView()->SetSearchButtonInteractable(false);
    MainView()->ShowLoading(true);
    MainView()->Clear();
    std::vector<Teams::TeamPtr> teams;
    bool hasFailed = false;
    try {
        co_await Feature().FetchJoinRequestsAsync(token);
        teams = co_await Feature().SearchTeamsAsync(name, token);
    } catch (const engine::Error&) {
        hasFailed = true;
    }
    if (!self || !IsCurrent(_running, token)) co_return;
    _running.reset();
    MainView()->ShowLoading(false);
    // Judged by the text as it is now, not by the name searched for, since it may have changed in
    // the meantime.
    if (HeaderView()) HeaderView()->SetSearchButtonInteractable(CanSearch(_inputText));
    MainView()->ShowFailure(hasFailed);
    if (hasFailed) co_return TeamsTexts::ShowError();
    // Lowest required level first. The sort is stable, so teams of the same level keep the order
    // of the service: levels 5, 1, 5 become 1, 5, 5 with the two fives as they came.
    std::ranges::stable_sort(teams, {}, [](const Teams::TeamPtr& team) { return team->MinLevel(); });
    MainView()->ShowTeamsNotFound(teams.empty());
    if (!teams.empty()) MainView()->SetupData(std::move(teams));
}

}  // namespace Kestrova::Tillwick::Presentation
