#pragma once

#include <gtest/gtest.h>

#include <string>

#include "game/running_game.h"
#include "platform/services.h"
#include "platform/store.h"

namespace Kestrova::Tillwick {

// A player who knows the game, on his farm on a certain day.
struct Farm : RunningGame {
    Farm(const TemporaryFolder& folder, engine::DateTime day, int levelsWon = 60) : RunningGame(folder) {
        session.clock().setUtcNow(day);
        isThere = visitFarm(levelsWon);
        player().UserInventory().Add({SkuId::Coins, 1000}, {"Test", "Test"});
        hand.wait(1.5);
    }
    std::int64_t Has(SkuId sku) { return player().UserInventory().GetSkuAmount(sku); }
    // Presses the one button that can be pressed, and waits until everything has landed.
    void Take(const std::string& window, double seconds = 3.5) {
        for (const char* button : {"/Buy", "/Coins", "/Watch"}) {
            if (!Hand::sees(window + button)) continue;
            hand.tap((window + button).c_str());
            if (button == std::string("/Watch")) {
                session.runUntil([] { return Hand::sees("HouseAds/CloseAd"); });
                hand.wait(11);
                hand.tap("HouseAds/CloseAd");
            }
            hand.wait(seconds);
            return;
        }
        ADD_FAILURE() << "nothing can be had in " << window;
    }
    static platform::DesktopStore& Store() {
        return dynamic_cast<platform::DesktopStore&>(*platform::Services::current().store);
    }
    bool isThere = false;
};

}  // namespace Kestrova::Tillwick
