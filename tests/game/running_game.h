#pragma once

#include <errno.h>

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "app/types.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/files/files.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/scene.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/api/level_screen.h"
#include "level/word_game.h"
#include "platform/forgetting.h"
#include "platform/launch_link.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "story/api/tutorials.h"
#include "support/game_log.h"
#include "support/hand.h"
#include "support/settings.h"
#include "support/temporary_folder.h"
#include "ui/api/popup.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/vistas_switch_controller.h"

// The whole game, from its start on, with a finger on its screen. A second one in the same folder goes on with the save
// of the first, a moment later. When the test has failed, the game's warnings are printed at its end.
//
//     const TemporaryFolder folder;
//     RunningGame game(folder);
//     ASSERT_TRUE(game.visitFarm(8));
//     game.hand.tap("FarmHud/PiggyBank/Button");
//     game.pass(engine::TimeSpan::fromHours(1));
class RunningGame {
    GameLog log_;  // prints when all others have ended
    engine::DateTime& end_;
    static std::map<std::string, engine::DateTime>& ends() {
        static std::map<std::string, engine::DateTime> all;
        return all;
    }

public:
    using WordGame = Kestrova::TillwickShared::Game::WordGame;

    explicit RunningGame(const TemporaryFolder& folder)
        : log_(folder.path()), end_(ends()[folder.path()]), folder_(folder) {
        begin();
    }

    Kestrova::Tillwick::Player& player() { return Kestrova::Tillwick::AM::Get<Kestrova::Tillwick::Player>(); }
    WordGame* level() {
        auto* manager = Kestrova::Tillwick::AM::Find<Kestrova::Tillwick::IGameManager>();
        return manager ? manager->WordGame() : nullptr;
    }
    ~RunningGame() {
        end_ = session.clock().utcNow();
        if (GameLog::hasTestFailed())
            Hand::savePicture(std::string("failed_") + program_invocation_short_name);
    }

    // Time passes for a player who stays at the game: he has touched it a moment ago, beside everything that it shows.
    void pass(engine::TimeSpan time) {
        session.clock().setUtcNow(session.clock().utcNow() + time);
        hand.press({0, -1e5});
        hand.release();
        hand.wait(2);
    }
    // He has left it open on his farm and comes back. On another day the game then begins anew, in a session of its own.
    void comeBackAfter(engine::TimeSpan time) {
        session.clock().setUtcNow(session.clock().utcNow() + time);
        hand.wait(1);
        if (!session.get<platform::NextSession>().isWanted) return;
        end_ = session.clock().utcNow();
        std::destroy_at(&session);
        std::construct_at(&session, 1);
        begin();
        arriveOnFarm();
    }
    // From the start of the game, past whatever greets the player.
    void arriveOnFarm() {
        session.runUntil([this] { return isOnFarm() || windowOnTop() != Marrowtap::PopupID::none; });
        closeWindows();
    }
    // Presses the button of a live feature on the farm, also where it has no place and lies folded away.
    void tapFeature(const std::string& name) { hand.tap(unfoldFeature(name)); }
    // The same without pressing it.
    std::string unfoldFeature(const std::string& name) {
        const std::string button = "FeatureButtons/" + name + "/Button";
        // The first press may only fold the other side.
        for (const char* more : {"Left/More", "Left/More", "Right/More"}) {
            if (Hand::sees(button) || !Hand::sees(more)) continue;
            hand.tap(more);
            hand.wait(0.5);
        }
        return button;
    }
    // To the farm of a player who has won so many levels and agrees to the terms. Offers that open there are closed.
    bool visitFarm(int levelsWon, bool acceptsTerms = true) {
        using namespace Kestrova::Tillwick;
        if (!session.runUntil([&] { return (level() && level()->IsLevelInProgress()) || isOnFarm(); }))
            return false;
        player().SetLastLevelWon(levelsWon);
        if (acceptsTerms) agree();
        player().SetUserWatchedTutorial("teams_lobby_button_tutorial");
        knowDailyChase();
        knowLevelButtons();
        if (level()) AM::Get<IGameManager>().GameModeTransition(GameMode::Vistas);
        for (int openings = 0; openings < 10; ++openings) {
            const bool isThere = session.runUntil([&] {
                if (isOnFarm()) return true;
                const auto* popups = AM::Find<Marrowtap::IPopupManager>();
                if (popups && popups->HasActivePopups()) {
                    hand.wait(0.5);
                    hand.pressBack();
                }
                return false;
            });
            if (!isThere) return false;
            // What asks a server first comes a moment later.
            hand.wait(2.5);
            passFarmLesson();
            if (!isStoryTold() && isOnFarm()) return true;
            passStory();
        }
        return false;
    }
    // Nobody needs to tell him of today's chase.
    void knowDailyChase() {
        player().SetTutorialWatched("daily_chase_lobby", true);
        engine::Preferences::current().setText("dc_last_time_shown",
                                               std::to_string(session.clock().utcNow().toUnixSeconds()));
    }
    // Nor of what he finds in levels, and of the saga when they have opened it.
    void knowLevelButtons() {
        if (player().LastLevelWon() >= levelsUntil("saga"))
            player().SetTutorialWatched("saga_lobby_button", true);
        for (const char* button : {"Shuffle", "MagicWand"}) player().SetTutorialWatched(button, true);
    }
    // To the terms, which ask for it otherwise when some levels are won.
    void agree() { player().Core().SetTermsOfServiceVersion(1); }
    // The gift of the day, when it greets the player.
    void passDailyBonus() {
        const auto isOpen = [] {
            const auto* popups = Kestrova::Tillwick::AM::Find<Marrowtap::IPopupManager>();
            return popups && popups->HasActivePopup(Marrowtap::PopupID::daily_bonus);
        };
        session.runUntil([&] { return isOpen() || isOnFarm(); });
        hand.wait(0.5);
        if (!isOpen()) return;
        hand.wait(2.5);
        hand.tap(Hand::sees("Double/Decline") ? "Double/Decline" : "DailyBonus/Reward");
        session.runUntil([&] { return !isOpen(); });
        hand.wait(0.5);
    }
    // Whatever greets the player on his farm.
    void closeWindows() {
        const auto* placements = Kestrova::Tillwick::AM::Find<Kestrova::Tillwick::PlacementCollection>();
        // One may have to wait for a server's answer.
        for (int i = 0, calm = 0; i < 40 && calm < 2; ++i) {
            calm = isOnFarm() && placements && !placements->IsBusy() ? calm + 1 : 0;
            if (!isOnFarm()) closeWindow();
            hand.wait(0.6);
        }
    }
    // News may open above what the player has opened himself.
    static Marrowtap::PopupID windowOnTop() {
        const auto* popups = Kestrova::Tillwick::AM::Find<Marrowtap::IPopupManager>();
        const auto* top = popups ? popups->ActivePopup() : nullptr;
        return top ? top->ID() : Marrowtap::PopupID::none;
    }
    // The one on top, by the back key where that is enough.
    void closeWindow() {
        const auto* top = Kestrova::Tillwick::AM::Get<Marrowtap::IPopupManager>().ActivePopup();
        const std::string name = top ? top->node().name() : "";
        for (const char* button : {"Gdpr/Accept", "Tournament/Continue"})
            if (std::string_view(button).starts_with(name + "/") && Hand::sees(button))
                return hand.tap(button);
        hand.pressBack();
    }
    // On the farm, with nothing open above it.
    bool isOnFarm() {
        auto* manager = Kestrova::Tillwick::AM::Find<Kestrova::Tillwick::IGameManager>();
        const auto* popups = Kestrova::Tillwick::AM::Find<Marrowtap::IPopupManager>();
        const auto* farm = Kestrova::Vistas::VistasSwitchController::ActiveFarm();
        return manager && manager->CurrentGameMode() == Kestrova::Tillwick::GameMode::Vistas && farm &&
               farm->node().isActive() && popups && !popups->HasActivePopups();
    }
    // Until the board can be played and the letters lie still. Whatever the level introduces has been tried.
    bool waitForLevel(int number) {
        const bool isThere = enterLevel(number);
        if (isThere) passStory();
        if (isThere) passWordLesson();
        if (isThere) passBoosterTutorial();
        if (isThere) knowLevelButtons();
        return isThere;
    }
    // The same without trying anything. From the farm, the player enters the level.
    bool enterLevel(int number) {
        const auto isThereYet = [&] {
            return level() && level()->IsLevelInProgress() &&
                   Kestrova::Tillwick::GetConfigId(*level()->Game()) == number;
        };
        // Offers may open on the farm; the back key closes them.
        bool isThere = session.runUntil([&] {
            if (isThereYet() || isOnFarm()) return true;
            passBoosterChoice();
            const auto* popups = Kestrova::Tillwick::AM::Find<Marrowtap::IPopupManager>();
            if (!level() && popups && popups->HasActivePopups()) {
                hand.wait(0.5);
                closeWindow();
            }
            return false;
        });
        if (isThere && !isThereYet()) {
            knowDailyChase();
            hand.wait(1.5);
            passStory();
            closeWindows();
            passFarmLesson();
            isThere = session.runUntil([&] {
                if (isThereYet()) return true;
                passBoosterChoice();
                if (isOnFarm()) {
                    hand.tap("FarmHud/Play");
                } else if (const auto top = windowOnTop();
                           !level() && top != Marrowtap::PopupID::none &&
                           top != Marrowtap::PopupID::play_game_pboosters &&
                           top != Marrowtap::PopupID::switch_backgrounds_popup) {
                    closeWindow();
                }
                hand.wait(1);
                return isThereYet();
            });
        }
        hand.wait(1);
        return isThere;
    }
    bool isStoryTold() {
        const auto* story = Kestrova::Tillwick::AM::Find<Kestrova::Tillwick::INovelController>();
        return story && story->IsNovelEnabled();
    }
    void passStory() {
        if (!isStoryTold()) return;
        // Its stage takes a moment to stand.
        session.runUntil([&] {
            hand.wait(0.5);
            // It may have ended meanwhile, and lies over the story then.
            const bool isCovered = windowOnTop() == Marrowtap::PopupID::tournaments_main_popup;
            if (isCovered) closeWindow();
            if (!isCovered && isStoryTold() && !answerStory()) hand.tap("Story/Skip");
            return !isStoryTold();
        });
        hand.wait(0.5);
    }
    // What a story asks, or hands out. False when it only talks.
    bool answerStory() {
        for (const char* button :
             {"ChooseName/Ok", "TwoChoice/Second", "SingleChoice/Ok", "Message/Ok", "FoundItem/Claim"}) {
            if (!Hand::sees(button)) continue;
            hand.tap(button);
            return true;
        }
        return false;
    }
    // Before later levels players may choose boosters: this one takes none.
    void passBoosterChoice() {
        if (windowOnTop() != Marrowtap::PopupID::play_game_pboosters) return;
        hand.wait(0.5);
        if (Hand::sees("StartGameBoosters/Play")) hand.tap("StartGameBoosters/Play");
    }
    // Some come when their picture is there; who skips stories, for instance, is asked whether he wants any.
    void passMessage() {
        if (!Hand::sees("InAppMessage/CloseButton")) return;
        hand.wait(0.5);
        hand.tap("InAppMessage/CloseButton");
        hand.wait(0.5);
    }
    // He knows how words are drawn. While it asks for one, nothing else can be tapped.
    static void passWordLesson() {
        using Kestrova::Tillwick::TutorialNamesEnum;
        if (auto* guide = Kestrova::Tillwick::AM::Scene<Kestrova::Tillwick::IInGameTutorialController>())
            guide->EndTutorial(TutorialNamesEnum::WordsLevel);
    }
    // As if the player had tapped the hammer to which it points, but nothing is paid.
    static void passFarmLesson() {
        using Kestrova::Tillwick::TutorialNamesEnum;
        if (auto* guide = Kestrova::Tillwick::AM::Scene<Kestrova::Tillwick::IInGameTutorialController>())
            guide->TutorialTriggerActionHandler(TutorialNamesEnum::Tasks);
    }
    // A tap beside the word that it points out.
    void passDictionaryTutorial() {
        const auto* tap = engine::Scene::current().find("LevelView/Tutorials/View/Tap");
        if (!tap || !tap->isActive()) return;
        hand.tap({0, -765});
        hand.wait(0.3);
    }
    // Uses the booster that the level introduces, if it does.
    void passBoosterTutorial() {
        const auto* boosters = level()->Find<Kestrova::Tillwick::Presentation::IUIHintLayout>();
        if (!boosters || !boosters->IsTutorialActive()) return;
        hand.tap("Mover/Tap");
        hand.wait(0.5);
        // The hammer wants to know where, as soon as it hangs over the board.
        for (int tries = 0; tries < 10 && boosters->IsTutorialActive(); ++tries) {
            const auto cells = level()->Game()->Grid().GetUnrevealedCells();
            hand.tap(placeOf(level()->Board().GetWordBoardCell(*cells.front()).node()));
            hand.wait(1);
        }
        hand.wait(2);
    }
    // Another main level, on the same screen.
    bool jumpToLevel(int number) {
        agree();
        player().SetLastLevelWon(number - 1);
        level()->PlayLevel().forget();
        return waitForLevel(number);
    }
    // From a won level to the next one. After the very first levels the player is on his farm already.
    void goOn() {
        if (!Kestrova::Tillwick::AM::Get<Marrowtap::IPopupManager>().HasActivePopup(
                Marrowtap::PopupID::level_complete))
            return;
        const auto* next = engine::Scene::current().find(
            "Application/Popups/Open/LevelComplete/Panel/Bottom/BottomContent/Next");
        hand.tap(next && next->isActive() ? "LevelComplete/Next" : "LevelComplete/Home");
    }
    // The same, but back to the farm.
    void goHome() {
        session.runUntil([&] {
            if (isOnFarm()) return true;
            if (Hand::sees("LevelComplete/Home")) {
                hand.tap("LevelComplete/Home");
            } else if (Kestrova::Tillwick::AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) {
                closeWindow();
            }
            hand.wait(1);
            return false;
        });
        closeWindows();
    }
    // Finds all words that are left, and goes on to the next level.
    void finishLevel() {
        findAllWords();
        goOn();
    }
    void findAllWords() {
        const auto& popups = Kestrova::Tillwick::AM::Get<Marrowtap::IPopupManager>();
        for (int tries = 0; tries < 60 && level() && level()->Game(); ++tries) {
            // A gift or a lesson may come up and take a touch; a new place is shown before its first level.
            if (popups.HasActivePopup(Marrowtap::PopupID::level_complete)) break;
            if (popups.HasActivePopups()) {
                if (!popups.HasActivePopup(Marrowtap::PopupID::switch_backgrounds_popup)) closeWindow();
                hand.wait(1);
                continue;
            }
            const auto words = level()->Game()->Words().GetUnrevealedWords();
            if (words.empty()) break;
            playWord(words.front()->WordStr(), 0.05);
            hand.wait(0.4);
            passDictionaryTutorial();
        }
        hand.wait(4);
    }
    // Drags over the letters of the wheel.
    void playWord(const std::string& word, double secondsPerLetter = 0.12) {
        drawWord(word, secondsPerLetter);
        hand.release();
    }
    // The same without lifting the finger. A copy, since the level may end with its words.
    void drawWord(const std::string word, double secondsPerLetter = 0.12) {
        std::vector<std::size_t> used;
        for (std::size_t position = 0; position < word.size();) {
            std::string letter;
            engine::appendCharacter(letter, engine::nextCharacter(word, position));
            // The level may end under the finger.
            if (!level()) return;
            const auto& tiles = level()->Wheel().LetterUIs();
            std::size_t tile = 0;
            while (tile < tiles.size() &&
                   (tiles[tile]->Text() != letter || std::ranges::find(used, tile) != used.end()))
                ++tile;
            if (tile == tiles.size()) return;
            const Hand::Place place = placeOf(tiles[tile]->node());
            used.empty() ? hand.press(place) : hand.moveTo(place, secondsPerLetter);
            used.push_back(tile);
        }
    }
    static Hand::Place placeOf(engine::Node& node) {
        const engine::Vec2 screen = engine::Screen::current().size();
        // Overlay canvases have pixels as their units.
        const engine::Vec2 middle = node.position().xy() - screen * 0.5f;
        const float scale = engine::Canvas::of(node)->scaleFactor();
        return middle / scale;
    }

    // Of a point of the farm.
    static Hand::Place placeInWorld(engine::Vec3 point) {
        const engine::Vec2 screen = engine::Screen::current().size();
        const float scale = engine::Canvas::referenceSize.x / screen.x;
        return (engine::Camera::main()->worldToScreen(point).xy() - screen * 0.5f) * scale;
    }

    engine::Session session{1};
    Hand hand;

private:
    void begin() {
        folder_.useForSession();
        platform::finishForgetting();
        if (end_ != engine::DateTime()) session.clock().setUtcNow(end_);
        registerGameTypes(session.get<engine::TypeRegistry>());
        engine::Scene::current().load("loading");
    }

    const TemporaryFolder& folder_;
};
