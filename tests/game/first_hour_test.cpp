/*
 * Lets a simulated player go from the first level to 61 wins and checks that new things reach him
 * at a bearable pace. Each step looks at the screen afresh and does one thing that fits it, so no
 * script of the course is needed. On the way two maps fill up, both keyed by the levels won:
 * windows that opened unasked, and farm buttons seen unlocked for the first time. The test reads
 * them at the end, allowing one unasked window per key and asking for three levels between new
 * buttons after level 8.
 */
#include <gtest/gtest.h>

#include <array>
#include <set>

#include "game/running_game.h"
#include "ui/api/popup_id.h"

using Kestrova::Tillwick::AM;
using Marrowtap::PopupID;

namespace {

// Somebody who plays as most do: a level, its end, the farm's next repair, the next level. Whatever opens is looked at
// and closed. His pictures lie in order in build/pictures/hour_*.
class Beginner {
public:
    // The handler captures this, so the player has to stay where he was built, and the game he
    // refers to has to outlive him. Windows that open while a level is in progress are not noted.
    explicit Beginner(RunningGame& running) : game(running) {
        opened_ = popups().PopUpShowEvent.subscribe([this](PopupID popup) {
            const bool isPlaying = game.level() && game.level()->IsLevelInProgress();
            if (!isPlaying && isUnasked(popup)) unasked_[won()].push_back(engine::enumName(popup));
        });
    }
    // What opened by itself at the end of each level and on the way home, by the levels won until then.
    const std::map<int, std::vector<std::string>>& unasked() const { return unasked_; }
    // Which buttons the farm had at which visit for the first time.
    const std::map<int, std::vector<std::string>>& found() const { return found_; }
    int won() const { return game.player().LastLevelWon(); }

    // The order of the checks is their priority: a window is answered before the story, the level
    // or the farm behind it gets a tap. If nothing fits, the step is just a short wait and the
    // next one looks again.
    void step() {
        hand().wait(0.3);
        if (won() > 5 && Hand::sees("GameTutorial/Arrow")) return holdMailbox();
        if (popups().HasActivePopups()) return answer();
        if (game.isStoryTold()) return hand().tap({0, 300});
        if (game.level() && game.level()->IsLevelInProgress()) return play();
        if (game.isOnFarm()) visitFarm();
    }

private:
    // Neither opened by him nor a thing that he has won.
    static bool isUnasked(PopupID popup) {
        // Only windows listed here count as unasked. A new kind of invitation has to be added, or
        // the test will not notice it.
        constexpr std::array invitations{
            PopupID::daily_bonus,
            PopupID::piggy_bank2_popup,
            PopupID::store_offer_popup,
            PopupID::personal_offer,
            PopupID::vip_subscription_offer_popup,
            PopupID::tournaments_tutorial_popup,
            PopupID::tournaments_intro_popup,
            PopupID::challenge_center_tutorial_popup,
            PopupID::inappMessage,
            PopupID::rate_us,
            PopupID::GDPR,
            PopupID::triple_promotion,
            PopupID::three_po,
            PopupID::rolling_puzzle_popup,
            PopupID::puzzle_promotion,
            PopupID::x_three_po,
            PopupID::playtime_festival_popup,
            PopupID::daily_chase_lobby_tutorial_popup,
            PopupID::daily_chase_lobby_tooltip_popup,
            PopupID::no_ads_bundle_tutorial_popup,
            PopupID::invite_friends,
            PopupID::game_start_join_mailing_list,
        };
        return std::ranges::find(invitations, popup) != invitations.end();
    }
    static Marrowtap::IPopupManager& popups() { return AM::Get<Marrowtap::IPopupManager>(); }
    Hand& hand() { return game.hand; }
    void look(const std::string& what) {
        // Up to eight wins each look is saved, later only those at multiples of three: 9 and 12
        // are kept, 10 and 11 are not.
        if (won() > settled && won() % 3 != 0) return;
        // Counting from 1000 keeps the numbers at four digits, so sorting by name gives the order
        // in time for the first 9000 pictures.
        Hand::savePicture("hour_" + std::to_string(1000 + pictures_++) + "_" + what);
    }
    // How the looks of a thing are changed.
    void holdMailbox() {
        look("lesson_" + std::to_string(won()));
        // The point is given in the mailbox's own space, so the press follows the mailbox wherever
        // it stands. It has to be held, hence press and release with a wait between them instead
        // of a tap.
        hand().press(game.placeInWorld(Hand::find("ReplaceMailbox").localToWorld({0.1f, 0.6f, 0})));
        hand().wait(1.4);
        hand().release();
    }
    void answer() {
        hand().wait(1.2);
        if (popups().HasActivePopup(PopupID::choices)) {
            const auto cards = Hand::find("Cards").getAllInChildren<engine::Button>();
            if (cards.size() > 1) cards[1]->press();
            hand().wait(0.4);
            return hand().tap("Ok");
        }
        look("window_" + std::to_string(won()));
        if (popups().HasActivePopup(PopupID::level_complete)) {
            const char* next = "LevelComplete/Next";
            const char* home = "LevelComplete/Home";
            // After 4 wins he goes on with Next if it is there; after 6, or from 8 on, he goes
            // home. If the chosen button isn't visible yet, nothing is tapped and a later step
            // tries again.
            const bool goesHome = won() % 3 == 0 || won() >= settled || !Hand::sees(next);
            if (Hand::sees(goesHome ? home : next)) hand().tap(goesHome ? home : next);
            return hand().wait(1);
        }
        // The first visible button in this order is tapped. Windows with none of them fall through
        // to the task choice and at last to being closed.
        for (const char* button : {"FoundItem/Claim", "LocationRestored/Collect", "StartGameBoosters/Play",
                                   "ChallengeTutorial/Button", "ChooseName/Ok", "TwoChoice/First"})
            if (Hand::sees(button)) return hand().tap(button);
        // The exchange stores the present number of wins and returns the former one, so he pays at
        // most once per level won. When the same window comes again it is closed, which keeps him
        // from circling in it.
        if (Hand::sees("ChooseTasks/Task/Pay") && std::exchange(lastChoice_, won()) != won())
            return hand().tap("Pay");
        game.closeWindow();
    }
    void play() {
        // True on the first step in a level: with no wins begun_ is -1, becomes 0, and the picture
        // is called level_1. Words are played from the next step on.
        if (std::exchange(begun_, won()) != won()) {
            hand().wait(2);
            look("level_" + std::to_string(won() + 1));
            if (!popups().HasActivePopups()) game.passBoosterTutorial();
            return;
        }
        const auto words = game.level()->Game()->Words().GetUnrevealedWords();
        // The level can still count as in progress when no word is left, and the remainder below
        // must not divide by zero.
        if (words.empty()) return;
        // tries_ keeps counting, so a word that wasn't accepted doesn't hold him up: with three
        // words left, 7 picks index 1 and 8 picks index 2.
        game.playWord(words[tries_++ % words.size()]->WordStr(), 0.05);
        game.passDictionaryTutorial();
    }
    void visitFarm() {
        if (Hand::sees("Saga/Tooltip")) return hand().tap("Saga/Button");
        if (AM::Get<Kestrova::Tillwick::PlacementCollection>().IsBusy()) return;
        hand().wait(1);
        // A story or a change of scene may have begun during the wait, so the farm is checked
        // again before anything on it is touched.
        if (!game.isOnFarm() || game.isStoryTold()) return;
        // Looking around and repairing happen on the first visit after each win. Coming back with
        // the same number of wins leads straight to Play.
        if (std::exchange(home_, won()) != won()) {
            look("farm_" + std::to_string(won()));
            lookAround();
            if (game.player().Shovels() > 0 && Hand::sees("NextTask/Tasks"))
                return hand().tap("NextTask/Tasks");
        }
        hand().tap("Bottom/Play");
        hand().wait(1);
    }
    void lookAround() {
        for (const char* side : {"Left/Buttons", "Right/Buttons"}) {
            if (!Hand::sees(side)) continue;
            for (const engine::Node* button : Hand::find(side).children()) {
                const engine::Node* lock = button->find("View/Locked");
                if (!Hand::sees(button->name() + "/View/Button") || (lock && lock->isActive())) continue;
                // insert reports true only for a name not known before, so a button is noted once
                // in the whole run. The entry in found_ is made only then, and so its keys are
                // just the levels that brought something new.
                if (known_.insert(button->name()).second) found_[won()].push_back(button->name());
            }
        }
    }

    RunningGame& game;
    engine::Subscription opened_;
    std::map<int, std::vector<std::string>> unasked_, found_;
    std::set<std::string> known_;
    // From then on he goes home after each level.
    static constexpr int settled = 8;
    // No number of wins is -1, so the state before the first win already counts as new for the
    // three markers.
    int pictures_ = 0, begun_ = -1, home_ = -1, lastChoice_ = -1;
    std::size_t tries_ = 0;
};

}  // namespace

TEST(FirstHour, BringsOneNewThingAfterTheOther) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    Beginner player(game);
    // The limit on steps turns a player who is stuck into a failed test instead of an endless one.
    for (int steps = 0; player.won() < 61 && steps < 8000; ++steps) player.step();
    ASSERT_EQ(player.won(), 61);
    for (const auto& [level, windows] : player.unasked())
        EXPECT_LE(windows.size(), 1u) << "after level " << level << ": " << engine::join(windows, ", ");
    int before = 0;
    for (const auto& [level, buttons] : player.found()) {
        // The map is sorted by level, so each entry is measured against the one before it. Earlier
        // finds count too: after something at 7, a button at 9 is too soon and one at 10 is fine.
        if (level > 8)
            EXPECT_GE(level - before, 3)
                << engine::join(buttons, ", ") << " came too soon, after level " << level;
        before = level;
    }
}
