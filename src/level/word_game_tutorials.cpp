/*
 * Picks which tutorial to start and keeps tutorials from running into each other. CheckTutorials
 * chooses between three ways: the saga's letter wheel, the introduction for a player who has won
 * nothing yet, or the tutorials inside the level. Those inside the level start one at a time and
 * come back through a callback for the next. The dictionary tutorial starts apart from this, after
 * a find, and waits for a quiet moment. The guide is looked up in the scene anew each time and may
 * be missing.
 */
#include "core/api/analytics_event.h"
#include "engine/input/input.h"
#include "features/api/analytics_extensions.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/puzzle_queries.h"
#include "seasonal/api/level_features.h"
#include "story/api/tutorials.h"

// What the player is shown when he meets something for the first time.

namespace Kestrova::TillwickShared::Game {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GetConfigId;
using Tillwick::IsInLevel;
using Tillwick::TutorialNamesEnum;

namespace {

constexpr const char* introduction = "GameIntro";

// Without a tutorial controller nothing is required, so callers need no check of their own.
bool IsRequired(TutorialNamesEnum tutorial) {
    const auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    return tutorials && tutorials->IsTutorialRequired(engine::enumName(tutorial));
}

void SendTutorialEvent(const std::string& name) {
    auto event = Event(name);
    Tillwick::AddLoadingFunnel(event, AM::Find<Tillwick::IAppInfo>()).AddParameter("deep_link", "").Send();
}

Tillwick::IInGameTutorialController* Guide() {
    return AM::Scene<Tillwick::IInGameTutorialController>();
}

}  // namespace

bool WordGame::IsLessonShown() const {
    return (Guide() && Guide()->IsTutorialActive()) || uIHintLayout->IsTutorialActive();
}

void WordGame::CheckTutorials() {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    // A running saga goes before everything else: even a beginner gets no introduction from here
    // then.
    if (manager && manager->IsSagaActive()) {
        RunSagaTutorials();
        return;
    }
    const auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    const auto& player = AM::Get<Tillwick::Player>();
    // Without a controller nobody counts as a beginner, which also keeps RunIntroduction from
    // being reached when there is none to get.
    const bool isBeginner =
        tutorials && tutorials->IsTutorialRequired(introduction) && player.LastLevelWon() == 0;
    const bool skipsStory =
        player.ShouldSkipStory() || player.DidUserSkipFirstLocation() || player.ShoultStartFtueFromLevel();
    if (isBeginner && !skipsStory) {
        RunIntroduction();
    } else {
        RunIngameTutorialsIfRequired();
    }
}

void WordGame::RunSagaTutorials() {
    const auto* saga = AM::Find<Tillwick::ISagaFeature>();
    if (!saga || saga->LetterWheelTutorialCompleted()) return;
    // Subscribed before the wheel's tutorial is shown, so that its closing can't be missed. The
    // handler asks again whether the tutorial is completed, so a second closing changes nothing.
    letterWheel->SagaTutorialClosed.subscribe(whileEnabled(), [this] {
        auto* saga = AM::Find<Tillwick::ISagaFeature>();
        if (!saga || saga->LetterWheelTutorialCompleted()) return;
        // Recorded before the checks below, so the wheel's tutorial counts as done even when the
        // lesson on the first word isn't started.
        saga->SetLetterWheelTutorialCompleted();
        if (IsLessonShown() || !IsRequired(TutorialNamesEnum::SagaFirstWord)) return;
        if (Guide()) Guide()->TutorialStartCommand(TutorialNamesEnum::SagaFirstWord);
        AM::Get<Tillwick::Player>().SetTutorialWatched(engine::enumName(TutorialNamesEnum::SagaFirstWord),
                                                       true);
    });
    letterWheel->ShowSagaTutorial();
}

void WordGame::RunIntroduction() {
    SendTutorialEvent("intro_tutorial");
    AM::Get<Tillwick::ITutorialController>().RunTutorial(introduction,
                                                         Guide() ? Guide()->IntroCompletion() : nullptr);
}

// Runs again after each tutorial that it has started.
void WordGame::RunIngameTutorialsIfRequired() {
    if (!Guide() || !IsInLevel()) return;
    // A tutorial may end after this object is gone, so the callback tests its Ref before using it.
    const auto again = [self = engine::Ref(this)] {
        if (self) self->RunIngameTutorialsIfRequired();
    };
    if (IsFirstLevel()) {
        Guide()->TutorialStartCommand(TutorialNamesEnum::WordsLevel, again);
        if (auto* tutorials = AM::Find<Tillwick::ITutorialController>()) {
            tutorials->RunTutorial(engine::enumName(TutorialNamesEnum::WordsLevel), {}, true);
        }
        SendTutorialEvent("ingame_tutorial_" + std::to_string(GetConfigId(*_game)));
        return;
    }
    bool hasIsland = false;
    for (const auto& word : _game->Words().All()) hasIsland = hasIsland || Tillwick::IsIsland(*word);
    if (IsLessonShown()) return;
    // An island word goes before the level's own tutorial, which follows when `again` leads back
    // here and IslandWord is no longer required.
    if (!hasIsland || !IsRequired(TutorialNamesEnum::IslandWord)) {
        Guide()->StartTutorialOfLevel(GetConfigId(*_game), again);
        return;
    }
    Guide()->TutorialStartCommand(TutorialNamesEnum::IslandWord, again);
    AM::Get<Tillwick::Player>().SetTutorialWatched(engine::enumName(TutorialNamesEnum::IslandWord), true);
}

void WordGame::StartDictionaryTutorial() {
    // Only English words have meanings to read.
    if (AM::Get<Tillwick::Player>().Core().Language() != "en" || !IsRequired(TutorialNamesEnum::Dictionary))
        return;
    // It takes the next touch, so it waits until the player pauses.
    constexpr float pause = 3;
    // Each find starts its own wait, and the number of words left tells them apart. With 4 left
    // now and another word found during the pause, this callback sees 3 and gives up, while the
    // wait of the later find goes on.
    const std::size_t left = _game->Words().GetUnrevealedWords().size();
    InThisLevel(pause, [this, left] {
        if (!gameInProgress || _game->Words().GetUnrevealedWords().size() != left) return;
        // A finger on the screen starts the wait over, with the words counted anew.
        if (!engine::Input::current().touches().empty()) return StartDictionaryTutorial();
        AM::Get<Tillwick::ITutorialController>().RunTutorial(engine::enumName(TutorialNamesEnum::Dictionary),
                                                             {}, true);
        if (Guide()) Guide()->TutorialStartCommand(TutorialNamesEnum::Dictionary);
    });
}

}  // namespace Kestrova::TillwickShared::Game
