#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/api/logging.h"
#include "core/api/messenger.h"
#include "engine/base/enum.h"
#include "engine/base/record.h"
#include "features/api/feature_challenge.h"
#include "player/api/sku_bundle.h"
#include "ui/api/localization.h"

namespace Kestrova::ChallengeCenter {

class ChallengeCenterCampaign;
class ChallengeCenterFeature;

// Daily ones are drawn anew each day. Of the general ones, those with a weight are drawn, the others take turns.
ENGINE_ENUM(ChallengeCenterGroupType, std::int32_t, None = 0, Daily, General)

struct ChallengeCenterChallengeDto {
    ENGINE_RECORD(ChallengeCenterChallengeDto)
    std::string id;  // its kind
    ChallengeCenterGroupType gId = ChallengeCenterGroupType::None;
    std::int32_t w = 0;                 // its weight among those that are drawn; below 1 it never is
    std::int32_t c = 0;                 // seconds until it may come again
    std::int32_t x = 0;                 // the goal
    std::int32_t minx = 0, maxx = 0;    // the ends of a goal that follows the player's habits
    std::string y;                      // what else the kind needs
    std::int32_t buhpm = 0;             // percent of the habit
    std::string bup;                    // the habit
    std::int32_t ttc = 0;               // seconds to complete it; 0 for no limit
    std::string ctaurl;                 // leads to where it can be met
    bool isskip = false;                // the player may have it replaced
    Localization::LocalizedTextDto ld;  // with the goal in its hole
    std::string ci;                     // a picture to download
    std::string bid;                    // its name in analytics
    SkuBundle r;
};

struct ChallengeCenterChallengeState {
    ENGINE_RECORD(ChallengeCenterChallengeState)
    std::string n;                // unique id
    std::int32_t p = 0, pp = 0;   // progress, and how much of it was seen
    std::int64_t st = 0, et = 0;  // start and end in Unix seconds
    bool rc = false;              // the reward was collected
    std::int64_t ccs = 0;         // cool-down in seconds
    std::vector<std::string> d;
};

class ChallengeCenterChallenge;

// What a kind asks for beside the usual rules; missing tests let everything pass. An invalid challenge stands still and
// leaves the list.
struct ChallengeRules {
    std::function<bool(const ChallengeCenterChallenge&)> IsValid = {}, MayStart = {};
    // Whether there is anything left to do. Without, it leaves the list as well, but the very last deed still counts.
    std::function<bool()> CanBeMet = {};
    bool IsRepeatable = false;  // whatever the cool-down is
};

// One challenge of a campaign. The campaign hands it out and pays it; kinds say what counts.
class ChallengeCenterChallenge : public Features::FeatureChallenge {
public:
    using Rules = ChallengeRules;

    ChallengeCenterChallenge(const ChallengeCenterChallengeDto& config, std::int32_t maxProgress,
                             Rules rules = {});
    void Initialize(ChallengeCenterFeature& feature, ChallengeCenterCampaign& campaign, int index);

    const ChallengeCenterChallengeDto& Config() const { return _config; }
    const std::string& UniqueId() const { return _uniqueId; }
    int Index() const { return _index; }  // among the records of its campaign
    ChallengeCenterCampaign* Campaign() const { return _campaign; }
    bool IsDaily() const { return _config.gId == ChallengeCenterGroupType::Daily; }
    bool IsGeneralRandom() const { return _config.gId == ChallengeCenterGroupType::General && _config.w > 0; }
    const SkuBundle& Reward() const { return _config.r; }
    // The description with its goal.
    std::string Text() const;

    double HabitValue = 0;  // what the goal was made of
    // Why it ended, and how it came: only known in this run.
    bool IsSkipped = false, IsAppearAfterSkip = false;

    std::int32_t LastSeenProgress() const { return _lastSeenProgress; }
    void SetProgressViewed();
    bool IsRewardCollected() const { return _collected; }
    void SetCollected(bool collected) { _collected = collected; }
    bool CanCollectReward() const { return IsCompleted() && !_collected; }
    bool CanBeMet() const { return !_rules.CanBeMet || _rules.CanBeMet(); }
    // It will never come again.
    bool IsOver() const { return _collected && Cooldown() <= engine::TimeSpan::zero(); }
    // What the player got.
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);
    // Its link has led the player on.
    virtual void OnCtaDeeplink() {}

    void ResetState(const ChallengeCenterChallengeState& state);
    ChallengeCenterChallengeState GetSerializableState() const;

protected:
    std::string GetDescription(const std::string& key, const std::string& text) const override;
    bool CheckValid() const override;
    bool CanStart(engine::DateTime now) const override;
    void OnStart(engine::DateTime now, const Tracking::FunnelPtr& funnel) override;
    void OnProgressChanged(engine::DateTime now, const Tracking::FunnelPtr& funnel) override;
    void OnCompleted(engine::DateTime now, const Tracking::FunnelPtr& funnel) override;
    void OnReset() override;
    // Adds what the player has done, and says so in the log when the rules refuse it.
    void Advance(std::int32_t amount, const Tracking::FunnelPtr& funnel);

private:
    const ChallengeCenterChallengeDto _config;
    const Rules _rules;
    ChallengeCenterFeature* _feature = nullptr;
    ChallengeCenterCampaign* _campaign = nullptr;
    int _index = 0;
    std::string _uniqueId;
    std::int32_t _lastSeenProgress = 0;
    bool _collected = false;
    std::vector<std::string> _data;
};

// Advances by messages of one type, to which it listens while it runs: each counts one, or what `count` says.
template <class TMessage>
class MessageChallenge : public ChallengeCenterChallenge {
public:
    using Count = std::function<std::int32_t(const TMessage&, const ChallengeCenterChallenge&)>;
    MessageChallenge(const ChallengeCenterChallengeDto& config, std::int32_t maxProgress, Count count = {},
                     Rules rules = {})
        : ChallengeCenterChallenge(config, maxProgress, std::move(rules)), _count(std::move(count)) {}

protected:
    virtual std::int32_t OnUpdate(const TMessage& message) { return _count ? _count(message, *this) : 1; }

    void OnInitialize() override { Listen(); }
    void OnStart(engine::DateTime now, const Tracking::FunnelPtr& funnel) override {
        ChallengeCenterChallenge::OnStart(now, funnel);
        Listen();
    }
    void OnCompleted(engine::DateTime now, const Tracking::FunnelPtr& funnel) override {
        ChallengeCenterChallenge::OnCompleted(now, funnel);
        _listening.reset();
    }
    void OnReset() override {
        _listening.reset();
        ChallengeCenterChallenge::OnReset();
    }

private:
    void Listen() {
        _listening = Context()->Messenger().template Register<TMessage>([this](const TMessage& message) {
            if (!IsEnabled()) return;
            if (const std::int32_t amount = OnUpdate(message)) Advance(amount, message.Funnel());
        });
    }
    Count _count;
    engine::Subscription _listening;
};

}  // namespace Kestrova::ChallengeCenter
