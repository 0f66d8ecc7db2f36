#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/api/message.h"
#include "data/api/http_client.h"
#include "engine/base/datetime.h"
#include "engine/base/error.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
#include "player/api/player2.h"
#include "player/api/save_manager.h"
#include "player/api/sku_bundle.h"

// The player's account in the cloud: who is signed in, and what is kept there for him.

namespace Kestrova::Tillwick {

using Marrowtap::DatabaseUserDataDto;

// How a sign-in has ended.
struct SignInCompletedEventArgs {
    std::string UserId;                           // in the cloud; empty after a failure
    std::optional<DatabaseUserDataDto> UserData;  // the save that was found there
    PlayerSignInMode SignInMode = PlayerSignInMode::Anonimous;
    bool IsAutoSignIn = false;  // at the start of the game, without the player
    std::optional<engine::Error> Error;

    bool IsSignedIn() const { return !UserId.empty() && !Error; }
    bool Cancelled() const { return Error && Error->isCancelled(); }
    // "Apple", "Google", "Anonimous" ...
    std::string SignInProvider() const;
};

class ISignInApi {
public:
    virtual ~ISignInApi() = default;

    // After every attempt, also those of the start, of which there may be several.
    engine::Event<const SignInCompletedEventArgs&> SignInCompleted;
    // Hears of successful ones only.
    engine::Subscription SubscribeSignedIn(std::function<void(const SignInCompletedEventArgs&)> handler);

    virtual bool IsSignedIn() const = 0;
    virtual bool IsAppleUser() const = 0;
    virtual bool IsGoogleUser() const = 0;
    // The id in the cloud; empty when signed out.
    virtual const std::string& UserId() const = 0;

    // As the player signed in last, and without an account of his when that fails.
    virtual engine::Task<SignInCompletedEventArgs> SignInAsync(engine::CancelToken token) = 0;
    // The player chooses his account. An error of the kind InvalidOperation while another sign-in runs, and for who is
    // signed in so already.
    virtual engine::Task<SignInCompletedEventArgs> SignInAppleAsync(engine::CancelToken token) = 0;
    virtual engine::Task<SignInCompletedEventArgs> SignInGoogleAsync(engine::CancelToken token) = 0;
};

// A notice that the game's servers have left for the player.
struct InboxMessage {
    std::string Id, Cta, Action, Text, Data;  // Cta says whom it is for: "Teams"
    SkuBundle Reward;
    engine::DateTime CreatedAt, ExpiresAt;  // DateTime::min() for none

    bool IsExpired() const;
};

// A gift that waits in the cloud.
struct GiftDto {
    std::string guid, text, locText, iconUrl;
    std::int32_t giftType = 0;  // 1 for inviting friends, 2 by a link
    SkuBundle reward;
    std::int64_t createdAt = 0, expiresAt = 0;  // Unix seconds; 0 or less for none
};

struct UserProfileDto;

// What is kept in the cloud. Without a sign-in lists are empty, and nothing is written.
class IUserDataAccess {
public:
    virtual ~IUserDataAccess() = default;
    virtual engine::Task<std::vector<InboxMessage>> GetUserInboxMessagesAsync(engine::CancelToken token) = 0;
    virtual engine::Task<void> RemoveInboxMessageAsync(std::string messageId, engine::CancelToken token) = 0;
    // False when it may not have arrived.
    virtual engine::Task<bool> PushUserDataAsync(DatabaseUserDataDto record, engine::CancelToken token) = 0;
    // Whether the save there is still as this device has left or found it. Clocks differ: its time alone doesn't tell
    // whether the player has been at another one meanwhile.
    virtual bool IsKnown(const DatabaseUserDataDto& record) const = 0;
    virtual void SetKnown(const DatabaseUserDataDto& record) = 0;
    // Tells a save from all others.
    static std::string IdOf(const DatabaseUserDataDto& record);
    virtual engine::Task<std::vector<GiftDto>> GetGiftsAsync(engine::CancelToken token) = 0;
    virtual engine::Task<void> RemoveGiftAsync(std::string giftId, engine::CancelToken token) = 0;
    // None when there is no such player.
    virtual engine::Task<std::shared_ptr<const UserProfileDto>> GetUserProfileAsync(
        std::string userId, engine::CancelToken token) = 0;
};

struct FirebaseMessageReceivedEventArgs {
    std::string Title;
    std::map<std::string, std::string> Data;

    // Empty when there is none.
    std::string Value(const std::string& name) const {
        const auto found = Data.find(name);
        return found == Data.end() ? std::string() : found->second;
    }
};

class IFirebaseApi {
public:
    virtual ~IFirebaseApi() = default;
    // The token by which the game's own servers know the player.
    virtual Http::IAuthTokenProvider& KsTokenProvider() = 0;
    virtual engine::Task<void> InitializeAsync(engine::CancelToken token) = 0;
    virtual bool IsInitialized() const = 0;
    // The player has opened the game by a push message.
    engine::Event<const FirebaseMessageReceivedEventArgs&> MessageReceived;
};

// Each message of the inbox, again and again until somebody marks it as viewed.
struct InboxMessagesReceivedMessage final : Messaging::Message {
    explicit InboxMessagesReceivedMessage(Tillwick::InboxMessage message)
        : InboxMessage(std::move(message)) {}
    const Tillwick::InboxMessage InboxMessage;
};

class IInboxMessages {
public:
    virtual ~IInboxMessages() = default;
    virtual void SetInboxMessageAsViewed(const std::string& messageId) = 0;
};

struct FirebaseTokenReceivedMessage final : Messaging::Message {
    explicit FirebaseTokenReceivedMessage(std::string token) : Token(std::move(token)) {}
    const std::string Token;
};

}  // namespace Kestrova::Tillwick
