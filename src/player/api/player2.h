#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/object.h"
#include "player/api/payments.h"
#include "player/api/player_collections.h"
#include "player/api/player_interfaces.h"
#include "player/api/player_inventory.h"

namespace Kestrova {

ENGINE_ENUM(PlayerSignInMode, std::int32_t, Anonimous = 0, AppleId, Amazon, Google, GameCenter, PlayGames)

// Whose progress counts after a sign-in.
ENGINE_ENUM(PlayerCompareResult, std::int32_t, Undefined = 0, VersionMismatch, UseLocalData, UseRemoteData,
            NeedAutoMerge, NeedUserDecision)

// What a player record is filled from at the start. Times that never were are DateTime::min(); a record without an
// install time is one of a first run.
struct PlayerDto {
    std::string uid, ouid, secret, dgroup, cc, lc, vapp;
    std::int32_t vtos = 0, l = 0, runs = 0, runsInARow = 0, da = 0, lpt = 0;
    engine::DateTime ts, tsi, tsr, tse;  // save, install, start of the last run, end of the last run
    PlayerSignInMode sm = PlayerSignInMode::Anonimous;
    std::int32_t avatar = -1;
    bool notifications = true, ads = true;
    std::vector<std::string> vars, features;  // names and values in turn
    std::vector<std::string> tutorials, characters;
    std::vector<PlayerPayment> payments;
    std::vector<std::int64_t> inventory;  // item numbers and amounts in turn
};

// The player: who he is, how far he has come, what he owns. Every change marks the record changed, which the
// application answers with a save. Main thread only.
class Player2 final : public engine::Object, public IPlayer {
public:
    // `defaultUserId` names a player who has none yet; the version is that of the running application.
    Player2(std::string defaultUserId, std::string appVersion);

    // Fills the record, or resets it without one, and counts a new run.
    void Initialize(const PlayerDto* record);
    void Reset();

    const std::string& UserId() const override { return _uid; }
    const std::string& OriginalUserId() const override { return _ouid; }
    const std::string& DiffGroup() const override { return _dgroup; }
    engine::DateTime InstallTime() const override { return _installTs; }
    engine::DateTime LastSessionStartTime() const override { return _lastRunTs; }
    int SessionCount() const override { return _runs; }
    int DaysActive() const override { return _daysActive; }
    int Level() const override { return _level; }
    bool IsPayer() const override { return _payments.Count() > 0; }
    engine::Decimal MedianPurchase() const override { return _payments.MedianPurchase(); }
    engine::Decimal LifetimeValue() const override { return _payments.Ltv(); }
    int DepositCount() const override { return _payments.DepositsCount(); }
    engine::DateTime LastPurchaseTime() const override { return _payments.LastPurchaseTs(); }
    const std::string& Language() const override { return _languageCode; }
    const std::string& Country() const override { return _countryCode; }
    void SetCountry(std::string code) override;
    std::string Name() const override;
    int AvatarIndex() const override { return _avatarIndex; }
    PlayerVariables& Vars() override { return _vars; }
    PlayerFeatures& Features() override { return _features; }
    PlayerInventory& Inventory() override { return _inventory; }
    PlayerPaymentHistory& Payments() override { return _payments; }
    const PlayerVariables& Vars() const { return _vars; }
    const PlayerFeatures& Features() const { return _features; }
    const PlayerInventory& Inventory() const { return _inventory; }
    const PlayerPaymentHistory& Payments() const { return _payments; }
    PlayerCharacters& KnownCharacters() { return _knownCharacters; }
    PlayerTutorials& Tutorials() { return _tutorials; }

    // Four digits that the player reads out to support.
    const std::string& Secret() const { return _secret; }
    static std::string GenerateSecret(std::string_view userId);
    int TosVersion() const { return _tosVersion; }
    bool IsTermsOfServiceAccepted(int version) const { return _tosVersion >= version; }
    void SetTermsOfServiceVersion(int version);

    engine::TimeSpan TimeSinceInstall() const;
    bool IsFirstRun() const { return _firstRun; }
    const std::string& AppVersion() const { return _appVersion; }
    bool IsVersionUpdated() const { return _prevAppVersion != _appVersion; }
    int RunsInARow() const { return _runsInARow; }  // consecutive days with a run
    engine::DateTime ThisRunTs() const { return _currentRunTs; }
    engine::DateTime SaveTs() const { return _saveTs; }
    void SetSaveTs(engine::DateTime time) { _saveTs = time; }
    void UpdateSessionEndTime(engine::DateTime time) { _lastRunEndTs = time; }
    engine::DateTime GetLastSessionEndTime() const { return std::min(_lastRunEndTs, _saveTs); }

    void SetDiffGroup(std::string group) { Store(_dgroup, std::move(group), "DiffGroup"); }
    void SetLanguageCode(std::string code) { Store(_languageCode, std::move(code), "LanguageCode"); }
    bool AdsEnabled() const { return _adsEnabled; }
    void SetAdsEnabled(bool enabled) { Store(_adsEnabled, enabled, "AdsEnabled"); }
    bool NotificationsEnabled() const { return _notificationsEnabled; }
    void SetAvatarIndex(int index);

    void SetLevel(int level);
    int LevelsPassedInSession() const { return _levelsPassedInSession; }
    int LevelsPassedToday() const { return _levelsPassedToday; }

    // Kept in variables.
    int UsedBoosters() const { return _vars.GetInt("used_boosters"); }
    void SetBoostersUsed(int more);
    int CoinsSpent() const { return _vars.GetInt("coins_spend"); }
    void SetCoinsSpent(int more);
    int RateUsStars() const { return _vars.GetInt("rate_us_stars"); }
    int CompletedTasks() const { return _vars.GetInt("tasks"); }
    std::string MallName() const { return _vars.GetString("mall", "Mall"); }
    std::string ActiveSeasonalInVistasId() const { return _vars.GetString("vistas_seasonal_id"); }
    void SetActiveSeasonalInVistas(std::string_view id) { _vars.SetValue("vistas_seasonal_id", id); }

    PlayerSignInMode SignInMode() const { return _signInMode; }
    bool IsConnectedWithAppleId() const { return _signInMode == PlayerSignInMode::AppleId; }
    bool IsConnectedWithAmazon() const { return _signInMode == PlayerSignInMode::Amazon; }
    bool IsConnectedWithGoogle() const { return _signInMode == PlayerSignInMode::Google; }
    void SetConnectedWithAppleId(std::string_view appleId);
    void SetConnectedWithPlayGames(std::string_view userId);
    void SetConnectedWithGameCenter(std::string_view userId);
    void SetConnectedWithGoogle();
    void SetConnectedAnonimously();
    // An empty original id keeps the present one.
    void SetUserId(std::string uid, std::string originalUid);
    // The cloud's database generation; above 0 the player's record lives in the sharded one.
    void SetDatabaseVersion(int version) { Store(_userDatabaseVersion, version, "DatabaseVersion"); }
    bool MigratedToShardDatabase() const { return _userDatabaseVersion > 0; }

    // What the cloud knows of the player's progress.
    struct CloudProgress {
        std::int64_t saveTicks = -1;
        int level = 0;
    };
    PlayerCompareResult Compare(const CloudProgress* cloud, PlayerSignInMode signInMode,
                                bool isAutoSignIn) const;

    bool IsChanged() const { return _changed; }
    void AcceptChanges() { _changed = false; }
    // `part` is for diagnostics.
    void SetChanged(std::string_view part);
    engine::Event<> Changed;

    // Holds notifications back for its life; then there is one, if anything has changed. Guards may be nested.
    class ChangedGuard {
    public:
        explicit ChangedGuard(Player2& player) : _player(player) { ++_player._changedLocks; }
        ChangedGuard(const ChangedGuard&) = delete;
        ~ChangedGuard();

    private:
        Player2& _player;
    };

    static constexpr const char* DefaultName = "Robin";

private:
    template <class T>
    void Store(T& field, T value, std::string_view part) {
        if (field == value) return;
        field = std::move(value);
        SetChanged(part);
    }
    void SetConnected(PlayerSignInMode mode, std::string_view variable, std::string_view id);
    void Load(const PlayerDto& record);
    void CountRun();

    const std::string _defaultUserId, _appVersion;
    PlayerVariables _vars;
    PlayerFeatures _features;
    engine::Subscription _saving;
    PlayerCharacters _knownCharacters;
    PlayerTutorials _tutorials;
    PlayerPaymentHistory _payments;
    PlayerInventory _inventory;

    std::string _uid, _ouid, _secret, _dgroup, _countryCode, _prevAppVersion, _languageCode;
    int _tosVersion = 0, _runs = 0, _runsInARow = 0, _daysActive = 0, _level = 0, _avatarIndex = -1;
    int _userDatabaseVersion = 0, _levelsPassedInSession = 0, _levelsPassedToday = 0;
    PlayerSignInMode _signInMode = PlayerSignInMode::Anonimous;
    engine::DateTime _installTs, _currentRunTs, _lastRunTs, _lastRunEndTs, _saveTs;
    bool _notificationsEnabled = true, _adsEnabled = true, _firstRun = true;
    bool _changed = false;
    int _changedLocks = 0;
};

}  // namespace Kestrova
