#pragma once

#include <optional>
#include <string>
#include <vector>

#include "teams/tabs/edit_team_view.h"
#include "teams/tabs/team_list.h"
#include "teams/tabs/teams_tab_controller.h"

// The pages of the teams window for those who look for a team.

namespace Kestrova::Tillwick::Presentation {

// Join: what the service suggests. For those who are here for the first time, one button joins the first open team.
class JoinHeaderTabView final : public engine::Component {
    ENGINE_TYPE(JoinHeaderTabView, engine::Component)

public:
    engine::Event<> InfoButtonClicked, TutorialButtonClicked;

    void SetTutorialState(bool state);
    void created() override;

private:
    engine::Ref<engine::Node> _infoSubTab, _tutorialSubTab;
    engine::Ref<engine::Button> _infoButton, _tutorialJoin;
};

class TeamsJoinTabController final
    : public TeamsTabControllerOf<JoinHeaderTabView, TeamsListView, engine::Component> {
    ENGINE_TYPE(TeamsJoinTabController, TeamsTabController)

public:
    void Initialize() override { SuggestTeamsAsync().forget(); }
    void created() override;

private:
    // Again and again while the service fails.
    engine::Task<void> SuggestTeamsAsync(bool isRepeated = false);
    engine::Task<void> JoinRandomTeamAsync();
    // As if there were no connection.
    static void GiveUp();

    std::vector<Teams::TeamPtr> _teams;
    std::optional<engine::CancelSource> _running;
    engine::RoutineHandle _retry;
};

// Create
class TeamsCreateTabMainView final : public engine::Component {
    ENGINE_TYPE(TeamsCreateTabMainView, engine::Component)

public:
    engine::Event<> CreateClick;

    TeamsEditTeamView* EditView() const { return _editView.get(); }
    void SetLoadingActive(bool state);
    void created() override;

private:
    engine::Ref<TeamsEditTeamView> _editView;
    engine::Ref<engine::Node> _loading;
    engine::Ref<engine::Button> _createButton;
};

class TeamsCreateTabController final
    : public TeamsTabControllerOf<engine::Component, TeamsCreateTabMainView, engine::Component> {
    ENGINE_TYPE(TeamsCreateTabController, TeamsTabController)

public:
    void Initialize() override;
    void created() override;

private:
    void OnCreateClick();
    engine::Task<void> CreateAsync(TeamsNewTeamData data);
    void OnEditIconClick();
};

// Search, by name
class SearchHeaderTabView final : public engine::Component {
    ENGINE_TYPE(SearchHeaderTabView, engine::Component)

public:
    engine::Event<const std::string&> SearchFieldChanged;
    engine::Event<> SearchButtonClicked;

    void SetSearchButtonInteractable(bool state);
    void ResetInputField();
    void created() override;

private:
    engine::Ref<engine::TextInput> _teamSearchField;
    engine::Ref<engine::Button> _searchButton;
};

class TeamsSearchTabController final
    : public TeamsTabControllerOf<SearchHeaderTabView, TeamsListView, engine::Component> {
    ENGINE_TYPE(TeamsSearchTabController, TeamsTabController)

public:
    // At least three characters, and more than two with blanks behind them.
    static bool CanSearch(const std::string& text);
    void Initialize() override;
    void created() override;

private:
    engine::Task<void> SearchTeamsAsync();

    std::string _inputText;
    std::optional<engine::CancelSource> _running;
};

}  // namespace Kestrova::Tillwick::Presentation
