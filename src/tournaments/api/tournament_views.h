#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/draw/sprite.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "player/api/sku_bundle.h"
#include "tournaments/api/tournament.h"
#include "ui/api/popup.h"

// Small pieces of which the windows around tournaments and leaderboards are made.

namespace Kestrova::Tillwick::Presentation {

// How long a tournament still runs, and that it is over afterwards. It looks each hour while days are left, each minute
// while hours are, and then each second.
class TeamsTournamentTimerController final : public engine::Component {
    ENGINE_TYPE(TeamsTournamentTimerController, engine::Component)

public:
    void Init(std::shared_ptr<const Tournaments::TrophyTournament> tournament);
    void UpdateTimer();
    void SetTimerVisible(bool visible);
    void SetTimerText(const std::string& text);
    void enabled() override;
    void update() override;

private:
    engine::Ref<engine::Node> _timerPanel;
    engine::Ref<engine::Text> _timerText;
    std::shared_ptr<const Tournaments::TrophyTournament> _tournament;
    double _nextTime = 0;
};

// Lies over a window that waits for an answer: it fades in, turns and counts dots. The template `tournaments/loading` has it.
class TournamentsLoadingPopup : public engine::Component {
    ENGINE_TYPE(TournamentsLoadingPopup, engine::Component)

public:
    void SetVisible(bool visible);
    void update() override;

private:
    void Reset();

    engine::Ref<engine::Text> _loadingText;
    engine::Ref<engine::CanvasGroup> _canvas;
    engine::Ref<engine::Node> _rotator;
    float _dotTimer = 0;
    int _dotCount = 0;
    bool _loading = false;
    engine::Tween _fading;
};

struct TournamentsLobbyTutorialInData : PopupData {
    TournamentsLobbyTutorialInData(Tournaments::TournamentPtr tournament, int currentRank,
                                   std::function<void()> tutorialClosed = {})
        : Tournament(std::move(tournament)),
          CurrentRank(currentRank),
          TutorialClosed(std::move(tutorialClosed)) {}

    Tournaments::TournamentPtr Tournament;
    int CurrentRank;
    std::function<void()> TutorialClosed;
};

// Explains the first tournament: the player's place in it, and how long it runs.
class TournamentsLobbyTutorial final : public Marrowtap::GenericPopup<TournamentsLobbyTutorialInData> {
    ENGINE_TYPE(TournamentsLobbyTutorial, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const TournamentsLobbyTutorialInData* data, engine::Completion<> completionAware) override;

private:
    void TutorialButtonClick();

    engine::Ref<engine::Button> _tutorialButton;
    engine::Ref<engine::Text> _timerButtonText, _userRank;
};

struct TeamsTournamentWinPopupInData : PopupData {
    TeamsTournamentWinPopupInData(int rank, SkuBundle reward, int inappId = 0)
        : Rank(rank), Reward(std::move(reward)), InappId(inappId) {}

    int Rank;
    SkuBundle Reward;
    int InappId;
};
struct TeamsTournamentLosePopupInData : PopupData {
    explicit TeamsTournamentLosePopupInData(int rank, engine::AssetPtr<engine::Sprite> icon = {})
        : Rank(rank), Icon(std::move(icon)) {}

    int Rank;
    engine::AssetPtr<engine::Sprite> Icon;  // of the rank; the window has pictures of its own
};

// Shrinks a part that is too high for the place it stands in.
class ScaleDependsCoefficient final : public engine::Component {
    ENGINE_TYPE(ScaleDependsCoefficient, engine::Component)

public:
    float GetCoefficient() const;
    void enabled() override { rectangleChanged(); }
    void rectangleChanged() override;

private:
    engine::Ref<engine::RectTransform> _parent, _child;
};

}  // namespace Kestrova::Tillwick::Presentation
