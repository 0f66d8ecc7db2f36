#pragma once

#include "game/running_game.h"

// Whatever greets the player on his farm.
inline void CloseGreetings(RunningGame& game) {
    game.hand.wait(1.5);
    for (int i = 0; i < 5 && !game.isOnFarm(); ++i) {
        game.hand.pressBack();
        game.hand.wait(0.7);
    }
}
