#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "game/running_game.h"
#include "host/api/messages.h"
#include "hud/api/messages.h"

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::GameMode;
using Kestrova::Tillwick::IGameManager;

namespace {

GameMode mode() {
    return AM::Get<IGameManager>().CurrentGameMode();
}

}  // namespace

TEST(FarmGame, WhatALevelPaysRestoresTheFarm) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1)) << "a new player is led there";
    int returns = 0;
    const auto back =
        Kestrova::Messaging::Messenger::Default().Register<Kestrova::Tillwick::BackToLobbyMessage>(
            [&](const auto&) { ++returns; });
    game.finishLevel();
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    Hand::savePicture("game_farm");
    EXPECT_EQ(returns, 1);
    EXPECT_EQ(game.level(), nullptr);
    EXPECT_TRUE(game.player().HasAvailableTasks({}));
    for (const bool asks : {true, false}) {
        game.hand.pressBack();
        game.hand.wait(0.5);
        EXPECT_EQ(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::exit_game), asks);
    }

    ASSERT_TRUE(game.waitForLevel(2));
    EXPECT_EQ(mode(), GameMode::Word);
    EXPECT_EQ(AM::Get<IGameManager>().PreviousGameMode(), GameMode::Vistas);
    Hand::savePicture("game_level_2");
}
