#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/api/data_provider.h"
#include "engine/base/enum.h"
#include "features/api/feature_config.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Data {
class RecordCatalog;
}

// Sections of the configuration that are read by features of several subsystems. Field names are their keys.

namespace Kestrova::Tillwick {

// Saga

// One step of trial access: for trial numbers from `nf` to `nt`.
struct SagaCampaignTrialAccessDto {
    ENGINE_RECORD(SagaCampaignTrialAccessDto)
    std::int32_t nf = 0, nt = 0;
    std::int32_t ud = 0;  // seconds until it unlocks
    std::int32_t ul = 0;  // levels that it unlocks
};
struct SagaCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(SagaCampaignDto, Features::FeatureCampaignDto)
    bool tr = false;      // a trial
    std::int32_t ul = 0;  // the level that unlocks the saga
    std::int32_t ml = 0;  // how many levels it has
    std::vector<SagaCampaignTrialAccessDto> ta;
};
struct SagaLevelRewardDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(SagaLevelRewardDto, Features::FeatureCampaignDto)
    std::int32_t lvl = 0;
    std::string img;  // address of the reward's picture
    SkuBundle r;
};
struct SagaConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(SagaConfig, Features::FeatureConfig)
    std::vector<SagaCampaignDto> c;
    std::vector<SagaLevelRewardDto> lr;
};

// Daily chase

struct DailyChaseMilestoneDto {
    ENGINE_RECORD(DailyChaseMilestoneDto)
    std::int32_t itcp = 0;  // percent of the items that it takes
    std::int32_t fbca = 0;  // coins added to the extended reward
    SkuBundle rw;
};
struct DailyChaseCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(DailyChaseCampaignDto, Features::FeatureCampaignDto)
    std::string iimg;  // icon of the lobby button
    bool lbv = false;  // the lobby button is visible
    std::string lfn;   // level file; "1" when empty
    std::string ciiu;  // picture of the item to collect
    SkuBundle drw;
    bool fbe = false;      // free extra items can be had
    std::int32_t fba = 0;  // how many
    bool sted = false;     // the tooltip is shown
    std::vector<DailyChaseMilestoneDto> m;
};
struct DailyChaseConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(DailyChaseConfig, Features::FeatureConfig)
    std::vector<DailyChaseCampaignDto> c;
};

// Screens and rewards

struct DynamicSplashScreenCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(DynamicSplashScreenCampaignDto, Features::FeatureCampaignDto)
    std::string iurl;  // address of the picture
};
struct DynamicSplashScreenConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(DynamicSplashScreenConfig, Features::FeatureConfig)
    std::vector<DynamicSplashScreenCampaignDto> c;
};
struct LeaderboardsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LeaderboardsConfig, Features::FeatureConfig)
};
ENGINE_ENUM(LevelRewardType, std::int32_t, None = 0, RV = 1)
struct LevelRewardCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(LevelRewardCampaignDto, Features::FeatureCampaignDto)
    LevelRewardType rt = LevelRewardType::None;
    SkuBundle b;
    std::int32_t f = 0;  // how often it shows
};
struct LevelRewardConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LevelRewardConfig, Features::FeatureConfig)
    std::vector<LevelRewardCampaignDto> c;
};
struct LevelWinRateCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(LevelWinRateCampaignDto, Features::FeatureCampaignDto)
    std::int32_t dis = 0;  // delay
    std::int32_t sts = 0;  // how long it shows
};
struct LevelWinRateConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LevelWinRateConfig, Features::FeatureConfig)
    std::vector<LevelWinRateCampaignDto> c;
};
struct LocationRewardCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(LocationRewardCampaignDto, Features::FeatureCampaignDto)
    std::string lid;  // location
    SkuBundle b;
};
struct LocationRewardConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LocationRewardConfig, Features::FeatureConfig)
    std::vector<LocationRewardCampaignDto> c;
};

// Multiple promotion

ENGINE_ENUM(MultiPromotionType, std::int32_t, Multi = 0, Puzzle = 1)
ENGINE_ENUM(MultiPromotionOfferType, std::int32_t, Free = 0, Soft = 1, Hard = 2, VideoReward = 3)
ENGINE_ENUM(MultiplePromotionTrigger, std::int32_t, None = 0, LevelCompleted = 2, BackToLobby = 3)
// Where something may show; several at once.
enum class AppModes : std::int32_t {
    None = 0,
    Vistas = 1,
    SeasonalRoom = 2,
    WordGame = 4,
    PvpGame = 8,
    Level = 12
};
struct MultiplePromotionOfferData {
    ENGINE_RECORD(MultiplePromotionOfferData)
    std::int32_t Id = 0;
    MultiPromotionOfferType Type = MultiPromotionOfferType::Free;
    MultiPromotionOfferType VideoRewardFallbackType =
        MultiPromotionOfferType::Free;  // when no video can be shown
    std::int32_t Price = 0;
    std::int32_t Available = 0;
    std::int32_t BundleId = 0;
    SkuBundle Reward;
    std::string BgAsset, LockAsset;
};
struct MultiplePromotionData {
    ENGINE_RECORD(MultiplePromotionData)
    std::int32_t Id = 0;
    MultiPromotionType Type = MultiPromotionType::Multi;
    std::string HeadlineAsset, IconAsset, PuzzleAsset;
    std::int64_t StartDate = 0, EndDate = 0;
    bool IsAutoJumps = false, IsAutoBtlJump = false;
    std::string DescriptionText;
    std::vector<std::int32_t> Segments;
    std::vector<MultiplePromotionOfferData> Offers;
    AppModes m = AppModes::None;
    MultiplePromotionTrigger t = MultiplePromotionTrigger::None;
    std::int32_t tx = 0;     // completed levels that it takes
    std::int32_t fialx = 0;  // levels above the player's at the start
    std::string cn;          // campaign name in analytics
    std::int32_t mic = 0;    // how often it shows; any number for 0 or less
};
struct MultiplePromotionConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(MultiplePromotionConfig, Features::FeatureConfig)
    std::vector<MultiplePromotionData> Promotions;
};

// Notifications

struct DailyNotificationDto {
    ENGINE_RECORD(DailyNotificationDto)
    std::int32_t id = 0;  // day since the installation
    std::int32_t d = 0;   // so many hours later than he came last; never today
    std::string t, tk;    // text, and the key of its translation
    std::string tt, ttk;  // title, and the key of its translation
};
struct NotificationsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(NotificationsCampaignDto, Features::FeatureCampaignDto)
    std::int32_t cdm = 0;  // minutes between two
    std::int32_t cap = 0;
    std::int32_t dd0 = 0, ddd = 0;  // seconds before the first and between the others
};
struct NotificationsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(NotificationsConfig, Features::FeatureConfig)
    std::vector<NotificationsCampaignDto> c;
    std::vector<std::int32_t> te;  // segments whose settings have the switch
    std::vector<DailyNotificationDto> dn;
};

// Farm content

struct VistasContentAvailabilityStateDto {
    ENGINE_RECORD(VistasContentAvailabilityStateDto)
    std::int32_t id = 0;
    std::string f;                    // farm
    std::int32_t l = 0, sl = 0;       // location and sub-location
    std::int64_t vmin = 0, vmax = 0;  // version codes of the application; vmax 0 for any later one
    std::int64_t s_ts = 0;            // from when on, in Unix seconds
};
struct VistasContentAvailabilityConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(VistasContentAvailabilityConfig, Features::FeatureConfig)
    std::vector<VistasContentAvailabilityStateDto> items;
};

// Seasonal quest

struct SeasonalQuestProgressRvDto {
    ENGINE_RECORD(SeasonalQuestProgressRvDto)
    std::int32_t reqpp = 0, rewpp = 0;  // progress points that it takes, and gives
};
struct SeasonalQuestLevelDto {
    ENGINE_RECORD(SeasonalQuestLevelDto)
    std::int32_t id = 0;
    std::int32_t pipkins_box_bundle = 0, rv_box_bundle = 0, box_bundle = 0;
    std::vector<std::int32_t> box_segments;
    std::int32_t items_required = 0;
    std::int32_t campaign_id = 0;
    std::vector<SeasonalQuestProgressRvDto> progress_rvs;
};
struct SeasonalQuestRequiredItemDto {
    ENGINE_RECORD(SeasonalQuestRequiredItemDto)
    std::int32_t id = 0;
    std::int32_t item_id = 0;
    float weight = 0;  // of its chance to drop
};
struct SeasonalQuestDto {
    ENGINE_RECORD(SeasonalQuestDto)
    std::int32_t id = 0;
    std::string campaign_name;
    std::int64_t start_ts = 0, end_ts = 0;
    std::int32_t segment = 0;
    std::int32_t intro_inapp = 0;
    std::string header_img, header_foreground_img, header_ribbon_img;
    std::int32_t required_items_config = 0;
    std::int32_t levels = 0;
    std::vector<std::int32_t> rv_column_disable_segments;
    std::vector<std::int32_t> auto_collect_missed_rewards_segments;
    bool team_gift_enabled = false;
    std::int32_t team_gift_bundle = 0;
    std::string team_gift_icon;
};
struct SeasonalQuestConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(SeasonalQuestConfig, Features::FeatureConfig)
    std::vector<SeasonalQuestDto> quests;
    std::vector<SeasonalQuestLevelDto> levels;
    std::vector<SeasonalQuestRequiredItemDto> requiredItems;
};

// Costs of farm tasks

struct TasksCostOverrideData {
    ENGINE_RECORD(TasksCostOverrideData)
    std::string f, l, t;          // farm, location and task
    std::vector<std::int32_t> p;  // shovels for the difficulty groups A, B and C
    std::vector<std::int32_t> a, b,
        c;  // for each group: choice, coins, coins for a change, and 1 or 2 for (only) a video, in turn
};
struct TasksCostConfig : Data::StructuredData {
    ENGINE_RECORD_OF(TasksCostConfig, Data::StructuredData)
    std::vector<TasksCostOverrideData> costs;
};

// Languages

struct LocalizationConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LocalizationConfig, Features::FeatureConfig)
    std::vector<std::string> languages;  // beside English
};

// Makes the sections of this subsystem and of the player's known to the packer.
void AddFeatureRecords(Data::RecordCatalog& catalog);

}  // namespace Kestrova::Tillwick
