/*
 * Checks that the figure looking on at a level answers what the player does. PlayWith decides who
 * it is, then the tests play words or tap the figure and read the name of the animation it is in.
 * The waits matter, since a reaction gives way to another animation after a while.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/anim/ossa_view.h"
#include "game/running_game.h"
#include "player/api/player2.h"

namespace {

// A level of a player who knows nobody else.
bool PlayWith(RunningGame& game, const char* onlooker) {
    if (!game.visitFarm(8)) return false;
    auto& known = Kestrova::Tillwick::AM::Get<Kestrova::Player2>().KnownCharacters();
    // Both are removed before one is added back, so the onlooker can be nobody but the one asked
    // for.
    for (const char* name : {"Pipkin", "Tansy"}) known.Remove(name);
    known.Add(onlooker);
    const bool isThere = game.waitForLevel(9);
    game.hand.wait(1);
    return isThere;
}

}  // namespace

TEST(Onlooker, IsGladWithThePlayer) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(PlayWith(game, "Pipkin"));
    auto* figure = Hand::find("Onlooker/Pipkin").get<engine::OssaGraphic>();
    const auto mood = [&] { return figure->state()->current()->animation->name; };
    EXPECT_TRUE(mood() == "breathe" || mood() == "look around") << mood();
    game.playWord(game.level()->Game()->Words().All().front()->WordStr());
    game.hand.wait(0.3);
    Hand::savePicture("onlooker_happy");
    EXPECT_EQ(mood(), "jump");
    game.hand.wait(2);
    EXPECT_NE(mood(), "jump");
    game.hand.tap("Onlooker/Pipkin/Touch");
    game.hand.wait(0.3);
    EXPECT_EQ(mood(), "wonder");
    game.hand.wait(2);
    std::string wrong;
    // Starts from the wheel's letters in their order and rearranges them while they spell a word
    // of the level. Permutations wrap around, so the search ends once some arrangement isn't a
    // word.
    for (const auto* letter : game.level()->Wheel().LetterUIs()) wrong += letter->Text();
    const auto& words = game.level()->Game()->Words();
    while (words.Find(wrong)) std::ranges::next_permutation(wrong);
    game.playWord(wrong);
    game.hand.wait(0.4);
    Hand::savePicture("onlooker_sad");
    EXPECT_EQ(mood(), "droop");
}

// Whoever comes in the player's stories may look on later.
TEST(Onlooker, IsSomebodyWhomThePlayerKnows) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(PlayWith(game, "Tansy"));
    game.playWord(game.level()->Game()->Words().All().front()->WordStr());
    game.hand.wait(0.35);
    Hand::savePicture("onlooker_tansy_happy");
    EXPECT_EQ(Hand::find("Onlooker/Tansy").get<engine::OssaGraphic>()->state()->current()->animation->name,
              "cheer");
}
