#pragma once

#include "game/running_game.h"
#include "host/api/placement_collection.h"

// Whatever greets the player on his farm, also what waits for its picture.
inline void CloseGreetings(RunningGame& game) {
    game.hand.wait(1.5);
    game.session.runUntil([&] {
        if (game.isOnFarm())
            return !Kestrova::Tillwick::AM::Get<Kestrova::Tillwick::PlacementCollection>().IsBusy();
        game.hand.wait(0.7);
        game.hand.pressBack();
        return false;
    });
    game.hand.wait(0.5);
}
