/*
 * Translates game events into calls on the user profile feature. The constructor does all the
 * work: it subscribes to messages, to the feature's own change event and to the player's
 * inventory, and from then on just the handlers run. They hold the feature and the player by
 * reference, so both must outlive the subscriptions kept in this object.
 */
#include "app/user_profile_controller.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "host/api/messages.h"
#include "host/api/player_deeds.h"
#include "player/api/player.h"
#include "player/api/player_inventory.h"
#include "player/api/player_messages.h"
#include "teams/api/team_messages.h"
#include "tournaments/api/tournament_messages.h"

namespace Kestrova::Tillwick {

UserProfileController::UserProfileController(UserProfileFeature& feature, Player& player) {
    // The type_identity argument carries the message type, since a lambda's template parameter is
    // awkward to name at the call. The handle that comes back is stored with the others.
    const auto on = [this]<class TMessage>(std::type_identity<TMessage>, auto handler) {
        _subscriptions.push_back(Messaging::Messenger::Default().Register<TMessage>(std::move(handler)));
    };
    // Counts anew instead of adding one, so a repeated call can't count a farm twice: three
    // completed out of five gives 3 however often it runs.
    const auto countFarms = [&feature, &player] {
        const auto isDone = [&](const std::string& farm) { return player.DidFarmMarkedCompleted(farm); };
        feature.UpdateFarmsCompleted(static_cast<int>(std::ranges::count_if(player.Farms(), isDone)));
    };
    _subscriptions.push_back(feature.Changed.subscribe(countFarms));
    on(std::type_identity<VistasFarmCompletedMessage>(), [countFarms](const auto&) { countFarms(); });
    // The name is set before the join is told, so the feature already has the new team when
    // TeamJoined runs.
    on(std::type_identity<Teams::TeamJoinedMessage>(), [&feature](const auto& message) {
        feature.TeamChanged(message.Team->Name());
        feature.TeamJoined();
    });
    // An empty name stands for having no team.
    on(std::type_identity<Teams::PlayerHasNoTeamMessage>(),
       [&feature](const auto&) { feature.TeamChanged(""); });
    on(std::type_identity<Teams::TeamHelpProvidedMessage>(),
       [&feature](const auto&) { feature.TeamHelpMade(); });
    // Requests of other team members are ignored.
    on(std::type_identity<Teams::TeamHelpRequestedMessage>(), [&feature](const auto& message) {
        if (message.HelpRequest->Owner()->IsPlayer()) feature.TeamHelpReceived(message.HelpRequest->Id());
    });
    on(std::type_identity<Tournaments::TournamentCompletedMessage>(), [&feature](const auto& message) {
        // It may also have ended for him alone, because he has become another player.
        if (message.Tournament->IsExpired() && message.Tournament->Rank() == 1)
            feature.AddTournamentFirstPlaceCount();
        // The score is passed on whatever the rank, and also when the tournament has not expired.
        feature.UpdateTournamentScore(message.Tournament->Score());
    });
    on(std::type_identity<TeamsTournaments::TeamsTournamentCompletedMessage>(),
       [&feature](const auto& message) {
           // There may be no player entry; then no first place is added, but the score still goes
           // through.
           const auto* player = message.Tournament->Player();
           if (message.Tournament->IsExpired() && player && player->Rank == 1)
               feature.AddTeamTournamentFirstPlaceCount();
           feature.UpdateTeamTournamentScore(message.Tournament->Score());
       });
    on(std::type_identity<PlayerDeedMessage>(), [&feature](const PlayerDeedMessage& message) {
        if (message.Deed == PlayerDeed::BonusWordFound) feature.BonusWordFound();
        if (message.Deed == PlayerDeed::CardSetCompleted) feature.CollectionsCompleted();
        if (message.Deed == PlayerDeed::ChallengeCompleted) feature.ChallengesCompleted();
    });
    _subscriptions.push_back(
        player.UserInventory().ItemAwarded.subscribe([&feature](const SkuItemAwardedEventArgs& item) {
            // Clamped in 64 bits before the cast, so a large amount can't wrap: -3 becomes 0 and
            // 5,000,000 becomes 1,000,000.
            const int amount = static_cast<int>(std::clamp<std::int64_t>(item.SkuAmount, 0, 1'000'000));
            if (item.Sku == SkuId::Brilliance) feature.GeniusPointsCollected(amount);
            if (item.Sku == SkuId::Shovel) feature.ShovelsCollected(amount);
        }));
}

}  // namespace Kestrova::Tillwick
