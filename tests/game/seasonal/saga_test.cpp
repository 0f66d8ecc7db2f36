/*
 * Plays the saga through the game's own screen: a test starts a game on a temporary folder, sets
 * the levels it needs as won, then taps, waits and compares what is seen. One test walks the three
 * trial levels until the map is locked; the other starts with the trial used up, buys the
 * subscription and plays one level more. Both leave the words to two helpers, which look for tiles
 * on the level's wheel and draw over them. Each step starts from the screen the step before has
 * left, so their order can't be changed freely.
 */
#include <gtest/gtest.h>

#include "engine/draw/text.h"
#include "game/come_home.h"
#include "game/seasonal/support.h"
#include "seasonal/saga/saga_feature.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::TimeSpan;

SagaFeature& Saga() {
    return AM::Get<SagaFeature>();
}

// Over the tiles, of which one holds two letters.
void PlaySagaWord(RunningGame& game, std::string_view word) {
    // Each round takes the longest unused tile that fits the rest of the word. With the tiles QU,
    // E, E and N, QUEEN goes QU at 0, E at 2, E at 3 and N at 4: the index moves on by the length
    // of the tile just used. A tile serves once, so a double letter needs two tiles.
    const auto& tiles = game.level()->Wheel().LetterUIs();
    std::vector<const Presentation::LetterUI*> used;
    for (std::size_t i = 0; i < word.size(); i += used.back()->Text().size()) {
        const Presentation::LetterUI* next = nullptr;
        for (auto* tile : tiles) {
            const bool fits =
                word.substr(i).starts_with(tile->Text()) && std::ranges::find(used, tile) == used.end();
            if (fits && (!next || tile->Text().size() > next->Text().size())) next = tile;
        }
        ASSERT_TRUE(next) << word;
        const Hand::Place place = RunningGame::placeOf(const_cast<engine::Node&>(next->node()));
        // The first tile is pressed and the others are reached without letting go. The word is one
        // stroke, which ends with the release after the loop.
        used.empty() ? game.hand.press(place) : game.hand.moveTo(place, 0.08);
        used.push_back(next);
    }
    game.hand.release();
}

// The booster tutorial is passed before the first word, the dictionary one after each word, with a
// short wait between for what the word sets off.
void PlaySagaLevel(RunningGame& game) {
    game.passBoosterTutorial();
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        PlaySagaWord(game, word->WordStr());
        game.hand.wait(0.4);
        game.passDictionaryTutorial();
    }
}

// Three levels of the trial, from the map to the levels and back, and what lies on the way.
TEST(Saga, IsWalkedOnItsMapUntilTheTrialIsOver) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 8));
    ASSERT_TRUE(game.visitFarm(10));
    CloseGreetings(game);
    // The farm was visited at level 10. Raising the last level won while the game runs lets the
    // saga open under the player's eyes.
    game.player().SetLastLevelWon(levelsUntil("saga"));
    game.hand.wait(1.5);
    EXPECT_TRUE(ComeHomeUntilSeen(game, "Saga/Tooltip")) << "its first levels have opened";
    game.hand.wait(0.5);
    Hand::savePicture("saga_opens");
    game.hand.wait(4);
    EXPECT_TRUE(Hand::sees("Saga/Tooltip")) << "it waits for the player";
    game.hand.pressBack();
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("Saga/Tooltip")) << "the back key closes the lesson";
    EXPECT_TRUE(game.isOnFarm()) << "and nothing else";
    EXPECT_TRUE(game.player().DidUserWatchTutorial("saga_lobby_button")) << "for good";
    game.tapFeature("Saga");
    game.hand.wait(1);
    Hand::savePicture("saga_map");
    game.hand.tap("Lesson/Ok");
    game.hand.wait(0.5);
    Hand::savePicture("saga_pages");
    game.hand.tap("Pages/On");
    game.hand.wait(0.5);
    Hand::savePicture("saga_benefits");
    game.hand.tap("Pages/CloseButton");
    game.hand.wait(0.5);
    Hand::savePicture("saga_first");
    game.hand.tap("Saga/Next");
    game.hand.wait(1);
    game.passBoosterChoice();
    for (int level = 1; level <= 3; ++level) {
        SCOPED_TRACE(level);
        // A level in progress isn't enough. Its configuration must carry the number of this round,
        // so the loop can't go on with another level.
        ASSERT_TRUE(game.session.runUntil([&] {
            return game.level() && game.level()->IsLevelInProgress() &&
                   GetConfigId(*game.level()->Game()) == level;
        }));
        game.hand.wait(2);
        if (level == 1) {
            Hand::savePicture("saga_lesson");
            if (Hand::sees("SagaTutorial/Ok")) game.hand.tap("SagaTutorial/Ok");
            game.hand.wait(1.5);
            game.hand.wait(2);
            Hand::savePicture("saga_level");
            // Before any word is found, neither the back key nor the level's own back button may
            // leave the level or open a window.
            game.hand.pressBack();
            game.hand.tap("LevelView/Back");
            game.hand.wait(1);
            EXPECT_TRUE(game.level() && game.windowOnTop() == Marrowtap::PopupID::none)
                << "the first word comes first";
        }
        const std::int64_t coins = game.player().Coins();
        PlaySagaLevel(game);
        const bool isMapOpen = game.session.runUntil([] { return Hand::sees("Saga/Panel/Map"); });
        if (!isMapOpen) Hand::savePicture("saga_stuck");
        ASSERT_TRUE(isMapOpen);
        game.hand.wait(0.6);
        if (level == 1) Hand::savePicture("saga_won");
        // The account has the reward before the counter shows it. With 510 coins owned after the
        // first level, the counter must still read 500.
        const std::int64_t comes = level == 3 ? 40 : 10;
        EXPECT_EQ(Hand::find("Counters/Coins/Amount").get<engine::Text>()->text(),
                  std::to_string(game.player().Coins() - comes))
            << "it counts what has arrived";
        EXPECT_EQ(Saga().Level(), level);
        // A lower bound, because coins gained in other ways since the level began would break an
        // exact count.
        EXPECT_GE(game.player().Coins(), coins + (level == 3 ? 40 : 10)) << "the third has a prize";
        // The third level ends the trial, so there is no next one to choose. The locked map is
        // awaited after the loop.
        if (level == 3) break;
        game.hand.wait(3);
        if (level == 1) Hand::savePicture("saga_walked_on");
        game.hand.tap("Saga/Won");
        game.hand.wait(1);
        EXPECT_EQ(game.windowOnTop(), Marrowtap::PopupID::saga_main_popup) << "a won level is over";
        game.hand.tap("Saga/Next");
        game.hand.wait(1);
        if (level == 1) {
            Hand::savePicture("saga_boosters");
            // Going back from the choice of boosters must lead to the map, from which the same
            // level can be chosen again.
            game.hand.pressBack();
            game.hand.wait(1);
            EXPECT_TRUE(Hand::sees("Saga/Panel/Map")) << "he thinks better of it";
            game.hand.tap("Saga/Next");
            game.hand.wait(1);
        }
        game.passBoosterChoice();
    }
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("SagaLocked/Subscribe"); }));
    game.hand.wait(1);
    Hand::savePicture("saga_locked");
    game.hand.pressBack();
    game.hand.wait(1);

    // A little more than seven days pass, and the campaign is asked for only then. It must let the
    // player at its levels again.
    game.pass(TimeSpan::fromDays(7.1));
    EXPECT_TRUE(Saga().TryGetCampaign()->IsSagaLevelsAccessible());
}

TEST(Saga, IsOpenToSubscribersWhoSeeTheirRewardGrow) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("saga") + 1));
    CloseGreetings(game);
    for (int level = 1; level <= 3; ++level) Saga().SetLevel(level);  // the trial is over
    game.hand.wait(1.5);
    game.tapFeature("Saga");
    game.hand.wait(1);
    game.hand.tap("SagaLocked/Subscribe");
    game.hand.wait(1.5);
    game.hand.tap("VipOffer/Buy");
    EXPECT_TRUE(game.session.runUntil([] { return Hand::sees("Saga/Tooltip"); }))
        << "what the subscription has opened";
    game.hand.wait(1);
    Hand::savePicture("saga_vip_bought");
    game.tapFeature("Saga");
    game.hand.wait(1);
    Hand::savePicture("saga_vip_map");
    // Either window may be missing here, so each is closed only if it is seen.
    for (const char* read : {"Lesson/Ok", "Pages/CloseButton"}) {
        if (Hand::sees(read)) game.hand.tap(read);
        game.hand.wait(0.5);
    }
    EXPECT_FALSE(Saga().TryGetCampaign()->IsTrial());
    game.hand.wait(0.5);
    game.hand.tap("Saga/Next");
    game.hand.wait(1);
    game.passBoosterChoice();
    ASSERT_TRUE(game.session.runUntil([&] { return game.level() && game.level()->IsLevelInProgress(); }));
    game.hand.wait(2);
    if (Hand::sees("SagaTutorial/Ok")) game.hand.tap("SagaTutorial/Ok");
    game.hand.wait(3);
    PlaySagaLevel(game);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("Saga/Panel/Map"); }));
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    EXPECT_TRUE(game.session.runUntil(
        [&] { return popups.HasActivePopup(Marrowtap::PopupID::vip_double_reward_popup); }));
    // The reward grows on the screen over time. Eight pictures at steps of 0.4 seconds cover 3.2
    // seconds of it.
    for (int i = 0; i < 8; ++i) {
        game.hand.wait(0.4);
        Hand::savePicture("saga_vip_won_" + std::to_string(i));
    }
    // Three levels were set by hand and one was played: 3 + 1 = 4.
    EXPECT_EQ(Saga().Level(), 4);
}

}  // namespace
}  // namespace Kestrova::Tillwick
