/*
 * Lets a player act at random, by tapping, dragging, going back and playing words, and checks that
 * he reaches a level or the farm again and that the log holds nothing worse than warnings. After a
 * number of deeds he goes on in the same random way until the game can be played on. The deeds
 * come from a seeded generator, and the latest ones are kept to be printed when he gets stuck.
 */
#include <gtest/gtest.h>

#include <deque>
#include <numeric>
#include <random>

#include "engine/base/random.h"
#include "engine/input/input_module.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "game/running_game.h"
#include "ui/api/popup_id.h"

using engine::Button;
using engine::TimeSpan;

namespace {

// Climbs to the root first, so the names read from the top down, such as "Root/Panel/Ok".
std::string pathOf(const engine::Node& node) {
    const engine::Node* parent = node.parent();
    return parent ? pathOf(*parent) + "/" + node.name() : node.name();
}

// Taps what he sees without a plan.
class RoamingPlayer {
public:
    RoamingPlayer(RunningGame& game, unsigned seed) : game_(game), random_(seed) {}

    void roam(int deeds) {
        for (int i = 0; i < deeds && !hasEnded(); ++i) act();
    }
    // Whatever he has opened, he gets to where he can play on.
    bool findsHisWay() {
        // Looks before each deed, so nothing is done when he is there already. After 300 deeds
        // without success he counts as lost.
        for (int i = 0; i < 300 && !hasEnded(); ++i) {
            const bool isPlaying = game_.level() && game_.level()->IsLevelInProgress() &&
                                   RunningGame::windowOnTop() == Marrowtap::PopupID::none;
            if (isPlaying || (game_.isOnFarm() && !game_.isStoryTold())) return true;
            act();
        }
        // A program that is quitting counts as a way out, since no screen is left to return to.
        return hasEnded();
    }
    std::string lastDeeds() const {
        return std::accumulate(last_.begin(), last_.end(), std::string("He did:\n"));
    }

private:
    // He has taken over another farm, or deleted his account: the program begins the next game.
    static bool hasEnded() { return engine::MainLoop::current().isQuitting(); }
    // Gives 0 up to bound - 1. The bound must not be zero, so callers check for an empty list
    // first.
    unsigned draw(std::size_t bound) { return static_cast<unsigned>(random_() % bound); }
    void note(const std::string& deed) {
        last_.push_back("  " + deed + "\n");
        // Keeps the 30 latest deeds, the ones that lead up to a failure.
        if (last_.size() > 30) last_.pop_front();
    }

    void act() {
        // Of 100 draws, 8 go back, 6 drag, 4 tap anywhere and 22 play a word; the other 60 press a
        // button. Outside a level the 22 go to buttons too, which makes 82.
        const unsigned kind = draw(100);
        if (kind < 8) {
            note("back");
            game_.hand.pressBack();
        } else if (kind < 14) {
            game_.hand.drag(anyPlace(), anyPlace(), 0.3);
        } else if (kind < 18) {
            game_.hand.tap(anyPlace());
        } else if (kind < 40 && game_.level() && game_.level()->IsLevelInProgress()) {
            const auto words = game_.level()->Game()->Words().GetUnrevealedWords();
            if (!words.empty() && RunningGame::windowOnTop() == Marrowtap::PopupID::none) {
                // Noted before it is done, so that a deed which breaks the game is in the list.
                note("word " + words.front()->WordStr());
                game_.playWord(words.front()->WordStr(), 0.05);
            }
        } else if (Button* button = anyButton()) {
            note(pathOf(button->node()));
            // The button's place is in pixels from the screen's corner, while the hand counts
            // canvas units from the middle: hence the shift by half the screen and the scaling.
            game_.hand.tap((placeOf(*button) - engine::Screen::current().size() / 2) * unitsPerPixel());
        }
        // Between 0.1 and 1.45 seconds, so he sometimes taps while things still move.
        game_.hand.wait(0.1 + draw(10) * 0.15);
    }
    static engine::Vec2 placeOf(const Button& button) {
        const auto* shape = button.node().rectangle();
        return engine::Canvas::toScreen(button.node(), shape ? shape->rect().center() : engine::Vec2());
    }
    static float unitsPerPixel() {
        const engine::Vec2 pixels = engine::Screen::current().size(), units = engine::Canvas::referenceSize;
        // The tighter side decides: with twice the reference width but 1.5 times its height, a
        // pixel is 1 / 1.5 units.
        return 1 / std::min(pixels.x / units.x, pixels.y / units.y);
    }
    Hand::Place anyPlace() {
        return engine::Vec2(static_cast<float>(draw(1080)) - 540, static_cast<float>(draw(1920)) - 960);
    }
    // One that his finger would hit.
    Button* anyButton() {
        std::vector<Button*> found;
        for (engine::Node* root : engine::Scene::current().roots()) {
            for (Button* button : root->getAllInChildren<Button>()) {
                const engine::Vec2 place = placeOf(*button), screen = engine::Screen::current().size();
                const bool isOnScreen =
                    place.x > 0 && place.y > 0 && place.x < screen.x && place.y < screen.y;
                if (!isOnScreen || !button->isInteractable()) continue;
                // The first hit must be the button or something inside it, such as its label.
                // Climbing from the hit to the root finds that out, and a button covered by
                // something else is left out.
                const auto hits = engine::uiHits(place);
                const engine::Node* hit = hits.empty() ? nullptr : hits.front().node;
                while (hit && hit != &button->node()) hit = hit->parent();
                if (hit) found.push_back(button);
            }
        }
        return found.empty() ? nullptr : found[draw(found.size())];
    }

    RunningGame& game_;
    std::minstd_rand random_;
    std::deque<std::string> last_;
};

}  // namespace

// Whatever a player taps, he finds his way back, and the game has nothing to complain of. `--gtest_random_seed` sends him
// elsewhere.
TEST(RoamingGame, AnyWayLeadsBack) {
    const TemporaryFolder folder;
    std::minstd_rand random(engine::strongRandom(INT32_MAX));
    // With 0 he starts wherever a new game begins. The rounds share the folder, so later ones
    // build on the save of the earlier.
    for (const int won : {0, 20, 60}) {
        {
            RunningGame game(folder);
            if (won > 0) ASSERT_TRUE(game.visitFarm(won));
            RoamingPlayer player(game, static_cast<unsigned>(random()));
            for (int days = 0; days < 2; ++days) {
                player.roam(120);
                ASSERT_TRUE(player.findsHisWay()) << "after " << won << " levels\n" << player.lastDeeds();
                game.pass(TimeSpan::fromHours(20));
            }
        }
        // Read after the block above has ended the game, so that messages from its end are
        // included. The first character tells the kind, and anything but W fails.
        for (const std::string& warning : GameLog(folder.path()).warnings())
            EXPECT_EQ(warning[0], 'W') << won << " levels: " << warning;
    }
}
