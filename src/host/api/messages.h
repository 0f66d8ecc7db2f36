/*
 * Carries the game's news between features: level play, farm progress, ads, connection, profile
 * and sharing. A sender fills a message through its constructor, which hands any funnel to the
 * Message base and keeps the rest in public fields. Fields that a message declares itself are
 * const, so one receiver can't alter them for the next; those inherited from VistasChoice are
 * plain. Because delivery goes by exact type, messages with the same data stay separate structs,
 * and a receiver that wants several kinds must register for each.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/api/message.h"
#include "engine/base/enum.h"
#include "player/api/skus.h"

// The game's own events on the message bus. Publishers make one and send it; receivers register for exactly its type.
// A message that takes a funnel belongs to that flow; the others begin a new one.

namespace Kestrova {
// Declared with its underlying type, which lets SignInCompletedMessage hold the mode by value
// without the header that lists the modes. The full definition must have the same underlying type.
enum class PlayerSignInMode : std::int32_t;
}

namespace Kestrova::Tillwick {

using Messaging::Message;
using Tracking::FunnelPtr;

// HasConnection below tests for NotReachable alone, so the other two count alike, and a value
// added here would count as reachable, too.
ENGINE_ENUM(NetworkReachability, int, NotReachable, ReachableViaCarrierDataNetwork,
            ReachableViaLocalAreaNetwork)

// The flow of the game

// The game has finished loading.
struct LoginMessage final : Message {
    explicit LoginMessage(FunnelPtr funnel = {}) : Message(std::move(funnel)) {}
};

struct LevelStartedMessage final : Message {  // before it can be played: docs/patterns.md, "A level begins"
    LevelStartedMessage(int levelIndex, std::string levelId, FunnelPtr funnel = {})
        : Message(std::move(funnel)), LevelIndex(levelIndex), LevelId(std::move(levelId)) {}
    std::string ToString() const override;

    const int LevelIndex;
    // Being const, it rules out assigning one message to another, and moving a message copies the
    // text instead of taking it over.
    const std::string LevelId;
};

// Has the same data as LevelStartedMessage, but a receiver of one doesn't get the other.
struct LevelCompletedMessage final : Message {
    LevelCompletedMessage(int levelIndex, std::string levelId, FunnelPtr funnel = {})
        : Message(std::move(funnel)), LevelIndex(levelIndex), LevelId(std::move(levelId)) {}
    std::string ToString() const override;

    const int LevelIndex;
    const std::string LevelId;
};

struct BackToLobbyMessage final : Message {
    explicit BackToLobbyMessage(FunnelPtr funnel = {}) : Message(std::move(funnel)) {}
};

struct BackToSeasonRoomMessage final : Message {
    // The flag has no default, so each sender must decide it; only the funnel may be left out.
    explicit BackToSeasonRoomMessage(bool runInApps, FunnelPtr funnel = {})
        : Message(std::move(funnel)), RunInApps(runInApps) {}
    std::string ToString() const override;

    const bool RunInApps;
};

// Takes neither data nor funnel: that it arrives is all it says.
struct PreGameBoostersCompletedMessage final : Message {};

struct BoosterUsedMessage final : Message {
    // Explicit, so that a bare SkuId doesn't turn into a message by itself.
    explicit BoosterUsedMessage(SkuId type) : Type(type) {}
    std::string ToString() const override;

    const SkuId Type;
};

// Of each word, its definitions.
using WordDefinitions = std::vector<std::vector<std::string>>;
// The words themselves aren't in the message. With {{"a", "b"}, {}} the first word has two
// definitions and the second none, so an inner list may be empty and must be checked before its
// first entry is read.
struct WordDefinitionShowedMessage final : Message {
    explicit WordDefinitionShowedMessage(WordDefinitions definitions) : Definitions(std::move(definitions)) {}
    std::string ToString() const override;

    const WordDefinitions Definitions;
};

// Gives the index and not the new content; a receiver that needs that must look the tile up.
struct TileChangedMessage final : Message {
    explicit TileChangedMessage(int tileIndex) : TileIndex(tileIndex) {}
    std::string ToString() const override;

    const int TileIndex;
};

// Holds both numbers, so that progress such as 3 of 10 can be shown without asking the sender.
struct SeasonalQuestUpdatedMessage final : Message {
    SeasonalQuestUpdatedMessage(int currentLevel, int totalLevels)
        : CurrentLevel(currentLevel), TotalLevels(totalLevels) {}
    std::string ToString() const override;

    const int CurrentLevel;
    const int TotalLevels;
};

// The farm

struct FarmOpenedMessage final : Message {
    explicit FarmOpenedMessage(std::string farmId) : FarmId(std::move(farmId)) {}
    std::string ToString() const override;

    const std::string FarmId;
};

struct VistasTaskCompletedMessage final : Message {
    // The three texts have the same type, so the compiler doesn't notice when they are swapped:
    // farm, location, task.
    VistasTaskCompletedMessage(std::string farm, std::string location, std::string task, bool isSeasonal,
                               FunnelPtr funnel = {})
        : Message(std::move(funnel)),
          Farm(std::move(farm)),
          Location(std::move(location)),
          Task(std::move(task)),
          IsSeasonal(isSeasonal) {}
    std::string ToString() const override;

    const std::string Farm;
    const std::string Location;
    const std::string Task;
    const bool IsSeasonal;
};

struct VistasLocationCompletedMessage final : Message {
    VistasLocationCompletedMessage(std::string farm, std::string location, FunnelPtr funnel = {})
        : Message(std::move(funnel)), Farm(std::move(farm)), Location(std::move(location)) {}
    std::string ToString() const override;

    const std::string Farm;
    const std::string Location;
};

// Names neither farm nor location. A receiver that needs them can keep them from
// VistasLocationCompletedMessage, which has both.
struct VistasLocationCompleteSequenceEndedMessage final : Message {
    explicit VistasLocationCompleteSequenceEndedMessage(FunnelPtr funnel = {}) : Message(std::move(funnel)) {}
};

struct VistasFarmCompletedMessage final : Message {
    explicit VistasFarmCompletedMessage(std::string farm, FunnelPtr funnel = {})
        : Message(std::move(funnel)), Farm(std::move(farm)) {}
    std::string ToString() const override;

    const std::string Farm;
};

// A design that the player chose.
struct VistasChoice {
    std::string Farm, Location, Task;
    // The defaults give a partly filled choice defined values: 0 for the numbers, false for the
    // flag.
    int ChoiceId = 0, ChoiceOrdinal = 0;
    bool IsReChoice = false;
    int PreviousCoinCost = 0, NewCoinCost = 0;
};
// Inherits the choice instead of holding it, so receivers read message.ChoiceId directly and can
// pass the message on as a VistasChoice.
struct VistasChoiceSelectedMessage final : Message, VistasChoice {
    explicit VistasChoiceSelectedMessage(VistasChoice choice, FunnelPtr funnel = {})
        : Message(std::move(funnel)), VistasChoice(std::move(choice)) {}
    std::string ToString() const override;
};
struct VistasRechoiceMessage final : Message, VistasChoice {
    explicit VistasRechoiceMessage(VistasChoice choice, FunnelPtr funnel = {})
        : Message(std::move(funnel)), VistasChoice(std::move(choice)) {}
    std::string ToString() const override;
};

struct DesignPointsBarCompletedMessage final : Message {
    std::string ToString() const override;
};

// Serves for showing and hiding alike; receivers must read IsVisible.
struct LobbyUIVisibilityChangedMessage final : Message {
    explicit LobbyUIVisibilityChangedMessage(bool isVisible, FunnelPtr funnel = {})
        : Message(std::move(funnel)), IsVisible(isVisible) {}
    std::string ToString() const override;

    const bool IsVisible;
};

// Ads, connection, profile, sharing and settings

struct InterstitialCompletedMessage final : Message {
    // Here the funnel comes second and has no default, unlike in RewardedVideoCompletedMessage,
    // where it is last and optional.
    InterstitialCompletedMessage(std::string placement, FunnelPtr funnel, int impressions)
        : Message(std::move(funnel)), Placement(std::move(placement)), Impressions(impressions) {}
    std::string ToString() const override;

    const std::string Placement;
    const int Impressions;
};

struct RewardedVideoCompletedMessage final : Message {
    RewardedVideoCompletedMessage(std::string placement, bool shouldReward, int impressions,
                                  FunnelPtr funnel = {})
        : Message(std::move(funnel)),
          Placement(std::move(placement)),
          ShouldReward(shouldReward),
          Impressions(impressions) {}
    std::string ToString() const override;

    const std::string Placement;
    // Completion alone doesn't earn the reward: receivers check this first.
    const bool ShouldReward;
    const int Impressions;
};

struct ConnectionStatusChangedMessage final : Message {
    ConnectionStatusChangedMessage(Tillwick::NetworkReachability networkReachability,
                                   bool networkRequestSuccessful)
        : NetworkReachability(networkReachability), NetworkRequestSuccessful(networkRequestSuccessful) {}
    std::string ToString() const override;
    // Needs both signs: on a local network with a failed request it is false, just as without a
    // network.
    bool HasConnection() const {
        return NetworkReachability != Tillwick::NetworkReachability::NotReachable && NetworkRequestSuccessful;
    }

    // The field has the name of its type and hides it inside the struct, hence the qualified
    // Tillwick::NetworkReachability.
    const Tillwick::NetworkReachability NetworkReachability;
    const bool NetworkRequestSuccessful;
};

struct SignInCompletedMessage final : Message {
    explicit SignInCompletedMessage(PlayerSignInMode signInMode) : SignInMode(signInMode) {}

    const PlayerSignInMode SignInMode;
};

// Tells the new index only; who needs the former one must have kept it.
struct AvatarChangedMessage final : Message {
    explicit AvatarChangedMessage(int avatarIndex) : AvatarIndex(avatarIndex) {}
    std::string ToString() const override;

    const int AvatarIndex;
};

struct UsernameChangedMessage final : Message {
    explicit UsernameChangedMessage(std::string username) : Username(std::move(username)) {}
    std::string ToString() const override;

    const std::string Username;
};

struct LanguageChangedMessage final : Message {
    explicit LanguageChangedMessage(std::string language) : Language(std::move(language)) {}
    std::string ToString() const override;

    const std::string Language;
};

struct RateUsCompleteMessage final : Message {
    // Takes the number as given; its range is up to the sender.
    explicit RateUsCompleteMessage(int stars) : Stars(stars) {}

    const int Stars;
};

struct MailingListJoinedMessage final : Message {
    std::string ToString() const override;
};

// One type for each way of sharing, as receivers can't register for a common base.
struct ShareEmailMessage final : Message {};
struct ShareMessengerMessage final : Message {};
struct ShareSmsMessage final : Message {};
struct ShareTwitterMessage final : Message {};
struct ShareWhatsAppMessage final : Message {};

}  // namespace Kestrova::Tillwick
