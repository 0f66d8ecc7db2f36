#pragma once

#include <vector>

#include "core/api/messenger.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/network.h"
#include "player/api/player.h"
#include "tournaments/screens/tournament_actions.h"

namespace Kestrova::Tillwick::Presentation {

// What tournaments of players and of teams have in common: on each way home trophies fly to the farm's button, and a prize
// opens the standings. `Kind` names the feature, the tournament, the action `Flight` and the messages of one of them, and
// makes its `Standings`.
template <class Kind>
std::vector<engine::Subscription> AddTrophyHooks(PlacementCollection& placements,
                                                 typename Kind::Feature& feature) {
    using News = TrophyNews<typename Kind::Tournament>;
    for (const char* wayHome : {"BackToLobby", "SetCompletedEnd"}) {
        placements[wayHome].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
            const auto tournament = feature.TryGetTournament();
            if (!tournament) return;
            queue.Add(std::make_shared<typename Kind::Flight>(args.Placement(), args.Funnel()));
            // Without a network it can't be collected.
            if (tournament->CanCollectReward() && tournament->Own() && HasInternet())
                queue.Add(Kind::Standings(tournament, args.Funnel()));
        });
    }

    auto& messenger = Messaging::Messenger::Default();
    std::vector<engine::Subscription> hooks;
    hooks.push_back(messenger.Register<typename Kind::Started>([](const auto& message) {
        News::Current().Begin(*message.Tournament);
        auto& player = AM::Get<Player>();
        player.SetVarSafe(Kind::Feature::LevelCount, "0");
        player.SetVarSafe(Kind::NewMark, "true");
    }));
    hooks.push_back(messenger.Register<typename Kind::ProgressChanged>(
        [](const auto& message) { News::Current().UnseenScore += message.ScoreAdded; }));
    hooks.push_back(messenger.Register<typename Kind::Expired>([&placements](const auto& message) {
        if (!message.Tournament->Own() || !IsFreeForNews()) return;
        placements.Invoke(std::make_shared<NewsAction>(
            Kind::Standings(message.Tournament, message.Funnel()),
            [over = message.Tournament] { return !over->IsRewardCollected(); }, message.Funnel()));
    }));
    hooks.push_back(
        messenger.Register<BackToSeasonRoomMessage>([&placements](const BackToSeasonRoomMessage& message) {
            if (message.RunInApps)
                placements.Invoke(std::make_shared<typename Kind::Flight>(nullptr, message.Funnel()));
        }));
    return hooks;
}

}  // namespace Kestrova::Tillwick::Presentation
