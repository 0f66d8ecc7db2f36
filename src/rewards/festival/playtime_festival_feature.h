#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "data/api/url_resolver.h"
#include "rewards/timed/timed_reward_feature.h"

namespace Kestrova::PlaytimeFestival {

// Times in seconds.
struct PlaytimeFestivalCubeDto {
    ENGINE_RECORD(PlaytimeFestivalCubeDto)
    std::uint32_t dt = 0;              // how long it takes a player without a known habit
    std::uint32_t mint = 0, maxt = 0;  // and at least and at most all others
    std::int32_t bupft = 0;            // percent of the habit
    bool stba = false;                 // its time can be cut
    std::uint32_t stbv = 0, stbc = 0;  // by so much, and again after so long
    std::int32_t stcp = 0;             // for so many coins
    double rvstecpm = 0;               // or for a video that is worth at least this
    std::string cdurl;                 // picture
    SkuBundle r;
};
struct PlaytimeFestivalCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(PlaytimeFestivalCampaignDto, Features::FeatureCampaignDto)
    std::string liurl, hurl;  // pictures of the button and of the window
    std::string biup;         // the property that knows how long the player plays
    std::vector<PlaytimeFestivalCubeDto> cubes;
};
struct PlaytimeFestivalConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(PlaytimeFestivalConfig, Features::FeatureConfig)
    std::vector<PlaytimeFestivalCampaignDto> c;
};

struct PlaytimeFestivalCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(PlaytimeFestivalCampaignState, Features::FeatureCampaignState)
    std::optional<std::int32_t> acid;   // the cube that counts down
    std::optional<std::int32_t> ts;     // its seconds left
    std::optional<std::int64_t> stbc;   // when its time can be cut again
    std::optional<std::int32_t> lccid;  // the last one that was completed
    std::vector<std::int32_t> colc;     // those that were collected
    SkuBundle ow;                       // in the one that is open
};
struct PlaytimeFestivalState {
    ENGINE_RECORD(PlaytimeFestivalState)
    std::optional<PlaytimeFestivalCampaignState> c;
};

class PlaytimeFestivalFeature;
class PlaytimeFestivalCampaign;

// A gift that opens after some time of playing.
class PlaytimeFestivalCube final {
public:
    PlaytimeFestivalCube(PlaytimeFestivalCampaign& campaign, int ordinal,
                         const PlaytimeFestivalCubeDto& config, double habit);

    const int OrdinalId;
    const SkuBundle& Reward() const { return _config.r; }
    std::string DesignUrl() const;
    double UserBiHabitValue() const { return _habit; }
    engine::TimeSpan CubeTimeValue() const { return _cubeTime; }
    int PercentFromTotalHabit() const { return _config.bupft; }
    engine::TimeSpan DefaultCubeTime() const { return engine::TimeSpan::fromSeconds(_config.dt); }
    engine::TimeSpan MinCubeTime() const { return engine::TimeSpan::fromSeconds(_config.mint); }
    engine::TimeSpan MaxCubeTime() const { return engine::TimeSpan::fromSeconds(_config.maxt); }

    // What is left. Whoever reads zero here for the first time completes the cube.
    engine::TimeSpan CountdownTimer();
    bool IsCompleted() const { return _isCompleted; }
    bool IsCollected() const { return _isCollected; }
    bool CanCollectReward() const { return _isCompleted && !_isCollected; }
    bool IsViewed() const { return _isViewed; }
    void SetViewed() { _isViewed = true; }

    bool IsSkipTimeButtonActive() const { return _config.stba; }
    engine::TimeSpan SkipTimeValue() const { return engine::TimeSpan::fromSeconds(_config.stbv); }
    int SkipTimeCoinsCost() const { return _config.stcp; }
    double SkipTimeRvEcpmValue() const { return _config.rvstecpm; }
    bool IsSkipTimeButtonOnCooldown() const;
    // False when there is nothing left to cut.
    bool SkipTime(bool isByVideo);

private:
    friend class PlaytimeFestivalCampaign;
    void Activate(engine::DateTime now);

    PlaytimeFestivalCampaign& _campaign;
    const PlaytimeFestivalCubeDto _config;
    const double _habit;
    engine::TimeSpan _cubeTime, _remaining;
    engine::DateTime _nextCollect, _skipCooldownEnd;
    bool _isActive = false, _isCompleted = false, _isCollected = false, _isViewed = false,
         _isRestored = false;
};

class PlaytimeFestivalCampaign final
    : public Features::FeatureCampaign<PlaytimeFestivalCampaignDto, PlaytimeFestivalCampaignState> {
public:
    PlaytimeFestivalCampaign(PlaytimeFestivalFeature& feature, const PlaytimeFestivalCampaignDto& config);

    const std::vector<std::unique_ptr<PlaytimeFestivalCube>>& Cubes() const { return _cubes; }
    std::string LobbyIconUrl() const { return UrlResolver().Resolve(_config.liurl); }
    std::string HeaderUrl() const { return UrlResolver().Resolve(_config.hurl); }
    const std::string& BiUserParam() const { return _config.biup; }
    // None when all were collected.
    PlaytimeFestivalCube* ActiveCube() const { return _activeCube; }
    // Of a cube that was completed and not collected.
    std::optional<SkuBundle> TryGetRewardToCollect() const;
    SkuBundle Untaken() const { return TryGetRewardToCollect().value_or(SkuBundle()); }
    void SetReachedTaken();
    bool IsCompleted() const;
    // Pays for the active cube, and the next one begins.
    std::optional<SkuBundle> TryCollectReward(PlaytimeFestivalCube& cube, const Tracking::FunnelPtr& funnel);

    bool CanDeactivate(engine::DateTime now) const override { return IsActive() && now >= EndTime(); }
    void Check(engine::DateTime now);

protected:
    void OnActivate(engine::DateTime now) override;
    void OnDeactivate(engine::DateTime now) override;
    void OnReset() override;
    void Serialize(PlaytimeFestivalCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const PlaytimeFestivalCampaignState& state) override;

private:
    friend class PlaytimeFestivalCube;
    PlaytimeFestivalCube* Find(std::optional<std::int32_t> ordinal) const;
    void BeginNextCube(engine::DateTime now);

    PlaytimeFestivalFeature& _feature;
    const PlaytimeFestivalCampaignDto _config;
    std::vector<std::unique_ptr<PlaytimeFestivalCube>> _cubes;
    PlaytimeFestivalCube *_activeCube = nullptr, *_lastCompletedCube = nullptr;
};

struct PlaytimeFestivalCubeMessage : Messaging::Message {
    PlaytimeFestivalCubeMessage(PlaytimeFestivalCampaign& campaign, PlaytimeFestivalCube& cube)
        : Message(std::make_shared<Tracking::Funnel>()), Campaign(campaign), Cube(cube) {}
    std::string ToString() const override;
    PlaytimeFestivalCampaign& Campaign;
    PlaytimeFestivalCube& Cube;
};
struct PlaytimeFestivalCubeActivatedMessage final : PlaytimeFestivalCubeMessage {
    using PlaytimeFestivalCubeMessage::PlaytimeFestivalCubeMessage;
};
struct PlaytimeFestivalCubeTimeEndMessage final : PlaytimeFestivalCubeMessage {
    using PlaytimeFestivalCubeMessage::PlaytimeFestivalCubeMessage;
};

class PlaytimeFestivalAnalytics final {
public:
    explicit PlaytimeFestivalAnalytics(Analytics::IAnalyticsEventLogger* analytics) : _analytics(analytics) {}
    void SendIconClicked(const Tracking::FunnelPtr& funnel);
    void SendCubeStarted(const PlaytimeFestivalCampaign& campaign, const PlaytimeFestivalCube& cube,
                         const Tracking::FunnelPtr& funnel);
    void SendCubeRewardCollected(const PlaytimeFestivalCampaign& campaign, const PlaytimeFestivalCube& cube,
                                 const Tracking::FunnelPtr& funnel);
    void SendCubeTimeSkipped(const PlaytimeFestivalCampaign& campaign, const PlaytimeFestivalCube& cube,
                             int seconds, bool isByVideo, const Tracking::FunnelPtr& funnel);

private:
    Analytics::IAnalyticsEventLogger* _analytics;
};

// A row of gifts, one after the other, each for some time with the game. The time stands still while it is closed. How long
// each takes follows from how long the player plays as a rule.
class PlaytimeFestivalFeature final
    : public Tillwick::TimedRewardFeature<PlaytimeFestivalConfig, PlaytimeFestivalState,
                                          PlaytimeFestivalCampaign> {
public:
    // Minutes a day; 0 when nobody knows.
    using Habit = std::function<double(const std::string& property)>;
    PlaytimeFestivalFeature(Features::FeatureContext& context, Habit habit,
                            Analytics::IAnalyticsEventLogger* analytics);

    PlaytimeFestivalAnalytics AnalyticsAdapter;

    double HabitOf(const std::string& property) const { return _habit ? _habit(property) : 0; }
    void OnCubeActivated(PlaytimeFestivalCampaign& campaign, PlaytimeFestivalCube& cube, bool isRestored);
    void OnCubeTimeEnded(PlaytimeFestivalCampaign& campaign, PlaytimeFestivalCube& cube);
    // The time left goes into each save.
    void NoteTime() { SetDirty(); }

protected:
    std::unique_ptr<PlaytimeFestivalCampaign> CreateCampaign(
        const PlaytimeFestivalCampaignDto& config) override {
        return std::make_unique<PlaytimeFestivalCampaign>(*this, config);
    }
    std::optional<PlaytimeFestivalCampaignState> TryDeserializeCampaign(
        const PlaytimeFestivalState& state) override {
        return state.c;
    }
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void SetReachedTaken() override {
        if (ActiveCampaign()) ActiveCampaign()->SetReachedTaken();
    }
    std::optional<PlaytimeFestivalState> GetSerializableState() override;

private:
    const Habit _habit;
};

}  // namespace Kestrova::PlaytimeFestival
