/*
 * Pauses and resumes features by their tags, depending on the connection and on whether the player
 * is free from ads. The constructor subscribes to whatever can change either of them, and the
 * handlers end in UpdateFeaturesPausedState(), directly or through Update(), which looks up both
 * values itself. Pausing asks the configuration of a deciding feature first, while resuming asks
 * nothing. The state is worked out anew on each call, so repeated calls do no more than set the
 * same value again.
 */
#include "app/online_features.h"

#include <algorithm>

#include "ads/api/no_ads.h"
#include "app/feature_pausing.h"
#include "core/api/messenger.h"
#include "data/api/connection_status.h"
#include "features/api/feature.h"
#include "features/api/feature_collection.h"
#include "features/api/game_manager.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "seasonal/api/level_rush.h"

namespace Kestrova::Tillwick {

using Features::IFeature;
using Http::HttpConnectionStatusHandler;

namespace {

// Features that pause when another one's configuration says so, by their tags.
struct PausingGroup {
    std::string_view decider;
    std::vector<std::string_view> members;
};
// The decider stands among its own members too, because SetPaused() is called for members alone.
// "Teams" has no say of its own: it follows the configuration of "TeamsTournaments".
const PausingGroup groups[] = {
    {"Wordle", {"Wordle"}},
    {"SeasonalQuest", {"SeasonalQuest"}},
    {"TlqTournaments", {"TlqTournaments"}},
    {"TeamsTournaments", {"TeamsTournaments", "Teams"}},
    {"Collections", {"Collections", "CollectionEvents", "CollectionsWildCards"}},
};

}  // namespace

OnlineFeatures::OnlineFeatures(IServiceProvider& services) : _services(services) {
    auto& messenger = services.Get<Messaging::IMessenger>();
    auto& connection = services.Get<HttpConnectionStatusHandler>();
    // The handlers capture this, so their subscriptions are kept in a member and go with the
    // object.
    _subscriptions.push_back(connection.ConnectionStatusChanged.subscribe([this] { ConnectionChanged(); }));
    _subscriptions.push_back(
        messenger.Register<LevelStartedMessage>([&connection](const auto&) { connection.Stop(); }));
    _subscriptions.push_back(
        messenger.Register<LevelCompletedMessage>([&connection](const auto&) { connection.Start(); }));
    _subscriptions.push_back(messenger.Register<BackToLobbyMessage>([this, &connection](const auto&) {
        connection.Start();
        Update();
    }));
    _subscriptions.push_back(messenger.Register<NoAdsStatusChangedMessage>(
        [this, &connection](const NoAdsStatusChangedMessage& message) {
            const auto* game = _services.Find<IGameManager>();
            // A purchase during a level changes nothing here. The return to the lobby calls
            // Update(), which reads the new status then.
            if (game && HasMode(game->CurrentGameMode(), GameMode::Level)) return;
            UpdateFeaturesPausedState(connection.IsConnectionAvailable(), message.HaveAnyNoAds());
        }));
    // A feature that is ready only now may have to stand still from the beginning.
    for (IFeature* feature : services.GetAll<IFeature>()) {
        // "LevelRush" is named apart because it belongs to no group: its rule at the end of
        // UpdateFeaturesPausedState() can't be told by one decider.
        const bool isOnline =
            feature->Tag() == "LevelRush" || std::ranges::any_of(groups, [&](const PausingGroup& group) {
                return std::ranges::find(group.members, feature->Tag()) != group.members.end();
            });
        if (isOnline) _subscriptions.push_back(feature->Initialized.subscribe([this] { Update(); }));
    }
}

void OnlineFeatures::ConnectionChanged() {
    // The features are switched before the message goes out, so its receivers find them in their
    // new state.
    Update();
    const auto reachability = static_cast<NetworkReachability>(platform::Services::current().reachability());
    Messaging::Messenger::Send(ConnectionStatusChangedMessage(
        reachability, _services.Get<HttpConnectionStatusHandler>().IsConnectionAvailable()));
}

void OnlineFeatures::Update() {
    const auto* noAds = _services.Find<INoAdsStatus>();
    UpdateFeaturesPausedState(_services.Get<HttpConnectionStatusHandler>().IsConnectionAvailable(),
                              noAds && noAds->IsNoAdsActive());
}

void OnlineFeatures::UpdateFeaturesPausedState(bool haveConnection, bool noAdsActive) {
    const bool isPaused = !haveConnection && !noAdsActive;
    const std::vector<IFeature*> features = _services.GetAll<IFeature>();
    const auto find = [&features](std::string_view tag) -> IFeature* {
        const auto found = std::ranges::find(features, tag, &IFeature::Tag);
        return found == features.end() ? nullptr : *found;
    };
    const auto shouldPause = [&](std::string_view tag) {
        IFeature* feature = find(tag);
        return feature && ShouldPauseFeature(feature->Data(), _services);
    };
    for (const PausingGroup& group : groups) {
        // Resuming skips the question, so that a group paused earlier goes on even if its
        // configuration has changed meanwhile. A decider that isn't there can't ask for a pause,
        // and its group is left as it is.
        if (isPaused && !shouldPause(group.decider)) continue;
        for (const std::string_view tag : group.members) {
            if (IFeature* feature = find(tag)) feature->SetPaused(isPaused);
        }
    }
    IFeature* levelRush = find("LevelRush");
    if (!levelRush) return;
    // A race for trophies goes with the tournaments that it counts for.
    const auto* race = dynamic_cast<const ILevelRushStatus*>(levelRush);
    const bool isForTrophies = race && race->HasTrophyCampaign();
    // Without a connection, a rush whose own configuration asks for no pause still stands still if
    // it has a trophy campaign and "TlqTournaments" has to pause.
    if (!isPaused || shouldPause("LevelRush") ||
        (isForTrophies && (shouldPause("TlqTournaments") || shouldPause("TeamsTournaments")))) {
        levelRush->SetPaused(isPaused);
    }
}

}  // namespace Kestrova::Tillwick
