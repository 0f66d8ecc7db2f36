#pragma once

#include <vector>

#include "features/api/product_feature.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

class PlacementCollection;
class Player;

// What the player is asked to do.
ENGINE_ENUM(RollingInappItemType, std::int32_t, None = 0, LevelCompleted, BoosterUsed, PremiumChoiceSelected,
            QuestMilestoneCompleted, GaeMilestoneCompleted, StampCardReceived, DesignPointsReceived,
            RewardedVideosWatched)

struct RollingInappsProgressItem {
    ENGINE_RECORD(RollingInappsProgressItem)
    std::int32_t px = 0, iid = 0;  // at this progress, the player sees that message
};
struct RollingInappsSubChallengeDto {
    ENGINE_RECORD(RollingInappsSubChallengeDto)
    RollingInappItemType type = RollingInappItemType::None;
    std::int32_t x = 0;  // how often
    std::vector<RollingInappsProgressItem> pi;
};
struct RollingInappsChallengeDto {
    ENGINE_RECORD(RollingInappsChallengeDto)
    std::int32_t cid = 0;
    std::vector<std::int32_t> segments;  // the player is in all of them
    std::int64_t sd = 0, ed = 0;         // Unix seconds; 0 for open
    std::int32_t sid = 0, rid = 0,
                 tuid = 0;  // messages at the start, with the reward, and when the time is up
    std::vector<RollingInappsSubChallengeDto> rii;
};
struct RollingInappsChallengeConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(RollingInappsChallengeConfig, Features::FeatureConfig)
    std::vector<RollingInappsChallengeDto> campaigns;
};
std::vector<std::string> FaultsOf(const RollingInappsChallengeConfig& config);

// Field names are keys of the player's save.
struct RollingInappsChallengeStateDto {
    ENGINE_RECORD(RollingInappsChallengeStateDto)
    std::int32_t cid = 0;
    std::vector<std::int32_t> pr;  // progress of each part
    bool cs = false, rs = false;   // its start and its end have been told
    SkuBundle ow;                  // what the message at the end holds, once it is met
};
struct RollingInappsChallengeFeatureState {
    ENGINE_RECORD(RollingInappsChallengeFeatureState)
    std::vector<RollingInappsChallengeStateDto> rics;
};

// Tasks that follow each other. The player hears of them only by messages, the last of which holds the reward.
class RollingInappsChallengeFeature final
    : public AbstractFeature<RollingInappsChallengeConfig, RollingInappsChallengeFeatureState> {
public:
    explicit RollingInappsChallengeFeature(FeatureContext& context);

    // The messages whose time has come, of challenges that begin and of those that are over. They come again until the player
    // has seen them and has their reward.
    struct News {
        std::int32_t MessageId, ChallengeId;
        bool IsOver, Pays;
    };
    std::vector<News> GetNews(bool looksForNew);
    void SetTold(const News& news, bool hasSeen);
    // Counts something that the player has done; the messages that tell of it.
    std::vector<std::int32_t> TryGetProgressInapps(RollingInappItemType type);

    static void RegisterPlacements(PlacementCollection& placements, RollingInappsChallengeFeature& feature,
                                   const Tillwick::Player& player);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const RollingInappsChallengeConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<RollingInappsChallengeFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<RollingInappsChallengeFeatureState> GetFeatureState() override;

private:
    struct Running {
        const RollingInappsChallengeDto* Config;
        RollingInappsChallengeStateDto State;

        bool IsActive() const;
        // The part that the player works on; none when all are done.
        const RollingInappsSubChallengeDto* Current(std::int32_t*& progress);
        bool IsCompleted() {
            std::int32_t* progress = nullptr;
            return !Current(progress);
        }
    };
    void SelectNewCampaigns();
    void NotePrize(Running& challenge) const;

    RollingInappsChallengeConfig _config;
    std::vector<Running> _running;
    std::vector<RollingInappsChallengeStateDto> _others;  // over, or not in the configuration now
};

}  // namespace Kestrova::Tillwick
