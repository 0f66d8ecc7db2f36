#pragma once

#include "game/running_game.h"

// Until the player sees it. Whatever greets him before is closed.
inline bool WaitPastGreetings(RunningGame& game, const char* node) {
    return game.session.runUntil([&] {
        if (Hand::sees(node)) return true;
        game.hand.wait(0.7);
        if (!Hand::sees(node) && !game.isOnFarm()) game.hand.pressBack();
        return false;
    });
}
