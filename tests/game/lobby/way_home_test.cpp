/*
 * Plays the way back from a level to the farm in a running game. The first test waits for
 * celebration, reward and farm in that order, and stops at the first one that doesn't come. The
 * second puts a slow action ahead of the greetings and checks which window is on top, once when
 * the player leaves for the next level and once when he stays.
 */
#include <gtest/gtest.h>

#include "game/come_home.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

// A new player's first level: it is celebrated, and what it pays flies to the farm's counters.
TEST(WayHome, TheFirstLevelLeadsToTheFarm) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.4);
    }
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    const auto isOpen = [&](PopupID id) { return popups.HasActivePopup(id); };
    ASSERT_TRUE(game.session.runUntil([&] { return isOpen(PopupID::end_level_celebration_popup); }));
    game.hand.wait(1);
    Hand::savePicture("lobby_game_celebration");
    ASSERT_TRUE(game.session.runUntil([&] { return isOpen(PopupID::non_blocking_reward_popup); }));
    game.hand.wait(0.7);
    Hand::savePicture("lobby_game_reward");
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    Hand::savePicture("lobby_game_farm");
    game.passFarmLesson();
    game.hand.wait(0.5);

    auto& audio = AM::Get<Sound::IAudioController>();
    EXPECT_TRUE(audio.IsSoundEnabled());
    game.hand.tap("FarmHud/Sound");
    EXPECT_FALSE(audio.IsSoundEnabled());
}

// It waits behind something slow, and is due again the next time.
TEST(WayHome, WhatGreetsThePlayerDoesntFollowHimIntoALevel) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(60));
    // This listener stays for both rounds, so each return to the farm has the slow action at the
    // front of its queue.
    AM::Get<PlacementCollection>()["BackToLobby"].AddListener(
        [](IUiActionQueue& queue, PlacementArgs&) { queue.AddFirst(std::make_shared<LookingForNews>()); });
    for (const bool playsOn : {true, false}) {
        ASSERT_TRUE(game.waitForLevel(playsOn ? 61 : 62));
        // The day changes in the first round only. The daily bonus that is held back there is the
        // one expected in the second round, after level 62.
        if (playsOn)
            game.session.clock().setUtcNow(game.session.clock().utcNow() + engine::TimeSpan::fromDays(1));
        game.findAllWords();
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelComplete/Home"); }));
        game.hand.wait(2);
        game.hand.tap("LevelComplete/Home");
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
        game.hand.wait(0.4);
        // Tapped 0.4 seconds after the farm appears, so that the player is gone before the
        // greeting has had its turn.
        if (playsOn) game.hand.tap("FarmHud/Play");
        game.hand.wait(3);
        EXPECT_EQ(RunningGame::windowOnTop(), playsOn ? PopupID::none : PopupID::daily_bonus);
    }
}
