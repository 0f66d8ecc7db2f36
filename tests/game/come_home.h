#pragma once

#include "engine/base/async.h"
#include "game/running_game.h"

// Comes home until the player sees it there: at most one thing invites him each time. Whatever else opens is closed.
inline bool ComeHomeUntilSeen(RunningGame& game, const char* node) {
    auto& placements = Kestrova::Tillwick::AM::Get<Kestrova::Tillwick::PlacementCollection>();
    return game.session.runUntil([&] {
        if (game.isOnFarm() && !Hand::sees(node) && !placements.IsBusy()) placements.Invoke("BackToLobby");
        game.hand.wait(0.7);
        if (!Hand::sees(node) && !game.isOnFarm()) game.hand.pressBack();
        return Hand::sees(node);
    });
}

// Keeps the placements busy for a moment, as whatever waits for a picture does.
struct LookingForNews final : Kestrova::Tillwick::PlacementAction {
    explicit LookingForNews(Kestrova::Tillwick::ActionPtr found = nullptr)
        : PlacementAction(nullptr, nullptr), found(std::move(found)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override {
        co_await engine::delay(engine::TimeSpan::fromMilliseconds(800), token);
        ScheduleNextAction(found);
    }
    const Kestrova::Tillwick::ActionPtr found;
};
