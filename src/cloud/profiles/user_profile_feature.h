#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "cloud/api/cloud.h"
#include "cloud/api/profiles.h"
#include "features/api/abstract_feature.h"

namespace Kestrova::Tillwick {

// For whom profiles are.
struct UserProfileConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(UserProfileConfig, Features::FeatureConfig)
};

// The player's own profile without what his save has anyway. Times are Unix seconds.
struct UserProfileFeatureState {
    ENGINE_RECORD(UserProfileFeatureState)
    std::string tn;
    std::int64_t fi = 0;
    std::int32_t ad = 0;
    std::int64_t lu = 0;
    std::int32_t fc = 0, bwf = 0;
    float augp = 0, awgp = 0;
    std::int32_t colc = 0, chc = 0;
    float asc = 0;
    std::int32_t tbs = 0, tfpc = 0;
    std::int64_t tjts = 0;
    std::int32_t ttbs = 0, ttfpc = 0, thm = 0, thr = 0;
    std::optional<std::vector<std::int32_t>> gpq, sq;  // the latest samples, oldest first
    std::string lhr;                                   // the last help that has counted
};

// Servers show players to each other by ids that only the game can read back.
class UserProfileIdDecoder final {
public:
    explicit UserProfileIdDecoder(std::string key) : _uidSecret(std::move(key)) {}
    bool IsBot(std::string_view id) const;
    // An error of the kind Format for one that can't be a code.
    std::string DecodeId(const std::string& id) const;
    static std::string XorStrings(std::string_view key, std::string_view input);

private:
    std::string _uidSecret;
};

// Keeps the player's own profile, and reads those of others.
class UserProfileFeature final : public Features::AbstractFeature<UserProfileConfig, UserProfileFeatureState>,
                                 public IUserProfiles {
public:
    UserProfileFeature(Features::FeatureContext& context, IUserDataAccess& cloud, ISignInApi& signIn,
                       std::string key);

    bool IsInitializedAndEnabled() const override { return AbstractFeature::IsInitializedAndEnabled(); }
    Tracking::FunnelPtr CreateFunnel(std::optional<std::string> source, std::string trigger) override {
        return AbstractFeature::CreateFunnel(std::move(source), std::move(trigger));
    }
    engine::Task<UserProfilePtr> GetUserProfileAsync(std::string id, engine::CancelToken token) override;
    UserProfilePtr GetMyProfile() override;
    std::string DecodeId(const std::string& publicId) const override { return _idDecoder.DecodeId(publicId); }
    bool IsUserBot(const std::string& id) const override { return _idDecoder.IsBot(id); }
    void AddBotToCache(const std::string& id, UserProfilePtr profile) override {
        _cachedUserProfile.try_emplace(id, std::move(profile));
    }

    // What the player does. Nothing counts while the feature is off.
    void TeamChanged(const std::string& teamName);
    void TeamJoined();
    void UpdateFarmsCompleted(int count);
    void BonusWordFound();
    void CollectionsCompleted();
    void ChallengesCompleted();
    void GeniusPointsCollected(int count);
    void ShovelsCollected(int count);
    void UpdateTournamentScore(int score);
    void AddTournamentFirstPlaceCount();
    void UpdateTeamTournamentScore(int score);
    void AddTeamTournamentFirstPlaceCount();
    void TeamHelpMade();
    // Servers tell of the same help again and again.
    void TeamHelpReceived(const std::string& helpId);

    // The average of the latest values, the new one among them.
    static float GetNewAverageValue(std::deque<std::int32_t>& queue, std::int32_t value, std::size_t maximum);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const UserProfileConfig>,
                                       engine::CancelToken) override;
    engine::Task<void> FetchAsync(std::optional<UserProfileFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<UserProfileFeatureState> GetSerializableState() override;

private:
    UserProfileData& Own() { return *GetMyProfile(); }
    void Count(std::int32_t& number);
    void Raise(std::int32_t& number, std::int32_t value);
    void SyncUserProfile(const UserProfileData& cloud);

    IUserDataAccess& _cloud;
    UserProfileIdDecoder _idDecoder;
    std::map<std::string, UserProfilePtr> _cachedUserProfile;  // of others
    std::deque<std::int32_t> _geniusPoints, _shovels;
    UserProfilePtr _currentUserProfile;
    std::string _lastHelp;
    engine::Subscription _signedIn;
};

UserProfilePtr MakeUserProfile(const std::string& userId);
UserProfilePtr MakeUserProfile(const std::string& userId, const UserProfileDto& record);
// Of somebody who is played by a server.
UserProfilePtr CreateBotData(const std::string& userId);

}  // namespace Kestrova::Tillwick
