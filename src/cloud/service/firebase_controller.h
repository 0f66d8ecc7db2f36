#pragma once

#include <array>

#include "cloud/api/auth_provider.h"
#include "cloud/api/cloud.h"
#include "cloud/service/cloud_analytics.h"
#include "data/api/configuration.h"
#include "engine/base/object.h"

namespace Kestrova::Tillwick {

// The game's one way to the cloud. Sign-ins, reads and writes are refused until it has been initialized.
class FirebaseController final : public engine::Object,
                                 public IFirebaseApi,
                                 public ISignInApi,
                                 public IUserDataAccess,
                                 public Http::IAuthTokenProvider {
public:
    struct Providers {
        SignIn::IAuthProvider &Games, &Apple, &Google;
    };
    FirebaseController(Player2& player, Marrowtap::SaveManager& saves, const IConfiguration& configuration,
                       Http::IHttpClientFactory& http, CloudAnalytics& analytics, Providers providers);

    Http::IAuthTokenProvider& KsTokenProvider() override { return _serverToken; }
    engine::Task<void> InitializeAsync(engine::CancelToken token) override;
    bool IsInitialized() const override { return _initialized; }
    // Signs the player in at the start, and again whenever he isn't: after pauses that grow, and at once when the device's
    // network is back or somebody waits for it.
    engine::Task<void> KeepSignedInAsync();

    bool IsSignedIn() const override { return !_userId.empty(); }
    bool IsAppleUser() const override { return IsSignedIn() && _mode == PlayerSignInMode::AppleId; }
    bool IsGoogleUser() const override { return IsSignedIn() && _mode == PlayerSignInMode::Google; }
    const std::string& UserId() const override { return _userId; }
    engine::Task<SignInCompletedEventArgs> SignInAsync(engine::CancelToken token) override;
    engine::Task<SignInCompletedEventArgs> SignInAppleAsync(engine::CancelToken token) override;
    engine::Task<SignInCompletedEventArgs> SignInGoogleAsync(engine::CancelToken token) override;

    engine::Task<std::vector<InboxMessage>> GetUserInboxMessagesAsync(engine::CancelToken token) override;
    engine::Task<void> RemoveInboxMessageAsync(std::string messageId, engine::CancelToken token) override;
    engine::Task<bool> PushUserDataAsync(DatabaseUserDataDto record, engine::CancelToken token) override;
    bool IsKnown(const DatabaseUserDataDto& record) const override;
    void SetKnown(const DatabaseUserDataDto& record) override;
    engine::Task<std::vector<GiftDto>> GetGiftsAsync(engine::CancelToken token) override;
    engine::Task<void> RemoveGiftAsync(std::string giftId, engine::CancelToken token) override;
    engine::Task<std::shared_ptr<const UserProfileDto>> GetUserProfileAsync(
        std::string userId, engine::CancelToken token) override;

    // Of the user who is signed in; otherwise waits for the next attempt, and fails with it.
    engine::Task<std::string> GetTokenAsync(bool forceRefresh, engine::CancelToken token) override;

private:
    // An account's comes from the cloud, that of a device without one with its sign-in.
    struct ServerToken final : Http::IAuthTokenProvider {
        explicit ServerToken(FirebaseController& cloud) : cloud(cloud) {}
        engine::Task<std::string> GetTokenAsync(bool forceRefresh, engine::CancelToken token) override;
        FirebaseController& cloud;
        std::string ofDevice;
    };
    bool HasAccount() const { return IsSignedIn() && _mode != PlayerSignInMode::Anonimous; }
    std::string Database(std::string_view setting, const std::string& userId) const;
    engine::Task<std::string> GetDeviceUserAsync(engine::CancelToken token);
    bool IsHandOverDue() const;
    engine::Task<void> HandOverAsync();
    engine::Task<void> HandOverOnceSavedAsync();
    engine::Task<engine::Json> AskForCredentials(std::string account, engine::CancelToken token);
    engine::Task<std::optional<DatabaseUserDataDto>> ReadUserDataAsync(std::string userId, bool isAuto);
    // Without an account of his, the player is this device.
    engine::Task<SignInCompletedEventArgs> RunAsync(PlayerSignInMode mode, SignIn::AuthResult account,
                                                    bool isAuto, engine::CancelToken token);
    void NoteSent(const std::string& id);
    void NoteArrived(const std::string& id);
    void KeepKnown(const std::string& saves);
    engine::Task<void> ReceivePushTokenAsync();
    engine::Task<void> PushTokenAsync();
    engine::Task<engine::Json> ReadListAsync(std::string database, std::string path);
    void Complete(const SignInCompletedEventArgs& result);

    Player2& _player;
    Marrowtap::SaveManager& _saves;
    const IConfiguration& _configuration;
    std::shared_ptr<engine::HttpClient> _http;
    CloudAnalytics& _analytics;
    Providers _providers;
    ServerToken _serverToken{*this};
    std::string _userId, _pushToken;
    engine::Subscription _pushMessages, _focusChanges;
    engine::Task<void> _handingOver;
    PlayerSignInMode _mode = PlayerSignInMode::Anonimous;
    int _failedSignIns = 0;
    bool _initialized = false, _busy = false, _disableDatabaseWrites = false, _isSignInAwaited = false;
};

}  // namespace Kestrova::Tillwick
