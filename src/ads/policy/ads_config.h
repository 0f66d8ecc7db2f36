#pragma once

#include <optional>

#include "data/api/data_provider.h"
#include "features/api/feature_config.h"
#include "features/api/impression_filter.h"

// The section "advertisement": who sees which ads, and how often. Field names are its keys.

namespace Kestrova::Tillwick {

ENGINE_ENUM(AdvertisementTypes, std::int32_t, Interstitial = 0, RewardVideoAds = 1)

// The moments of the game at which an ad may come by itself.
ENGINE_ENUM(AdsTriggerTypes, std::int32_t, DailyBonusClose = 0, HourlyBonus, StoreClose, POClose,
            ThreePOClose, RewardClose, PiggyBankClose, OutOfBoostersClose, RevealLevel, WordleClose,
            WordleTimer, PreLevelStarted, TaskCompleted, LevelCompleted, GameUnpaused, PreDailyChaseStarted,
            QuitLevel, RetryLevel)

struct AdsDto {
    ENGINE_RECORD(AdsDto)
    AdsTriggerTypes tp = AdsTriggerTypes::DailyBonusClose;
    std::int32_t fr = 0;  // an ad at every so many-th occasion
    std::int32_t s = 0;   // for this segment
    AdvertisementTypes at = AdvertisementTypes::Interstitial;
};
struct AdCapsDto {
    ENGINE_RECORD(AdCapsDto)
    std::string ap;  // the placement
    std::vector<std::int32_t> s;
    std::int32_t c = 0;  // ads a day
    AdvertisementTypes at = AdvertisementTypes::Interstitial;
};
// So many ads a day in three steps, each with the seconds between two ads: videos and interstitials.
struct AdsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(AdsCampaignDto, Features::FeatureCampaignDto)
    std::int32_t rvcap = 0, iscap = 0, cd1 = 0, rvcap2 = 0, iscap2 = 0, cd2 = 0, rvcap3 = 0, iscap3 = 0,
                 cd3 = 0;
};
struct AdsCooldownDto {
    ENGINE_RECORD(AdsCooldownDto)
    std::vector<std::int32_t> s;
    std::int32_t cldn = 0;  // seconds
};

// A card beside what the game shows, such as the end of a level.
struct MrecCampaignDto {
    ENGINE_RECORD(MrecCampaignDto)
    std::int32_t id = 0;
    Segments::SegmentLogicGate sg = Segments::SegmentLogicGate::Or;
    std::vector<std::int32_t> s;
    std::optional<Filters::ImpressionFilterDto> f;
    std::int32_t iss = 0;  // interstitials between two of them
};
// An ad of our own, shown when the networks have nothing.
struct AdsVideoDto {
    ENGINE_RECORD(AdsVideoDto)
    std::int32_t id = 0;
    Segments::SegmentLogicGate sg = Segments::SegmentLogicGate::Or;
    std::vector<std::int32_t> s;
    // Seconds before it can be closed. `st` where it comes by itself, which it doesn't with 0; `rvt` for a reward.
    std::int32_t st = 0, rvt = 0;
    std::string vp;            // the address of its film
    std::int32_t img = 0;      // its picture, where there is no film
    std::string surl_android;  // where it leads
};

struct AdsConfig : Data::StructuredData {
    ENGINE_RECORD_OF(AdsConfig, Data::StructuredData)
    std::vector<AdsDto> ads;
    std::vector<AdCapsDto> adCaps;
    std::vector<AdsCampaignDto> generalCaps;
    // Without interstitials: after one, and after a video.
    std::vector<AdsCooldownDto> iscldn, rvcldn;
    // Segments in which there are ads at all; then for videos, interstitials and banners, with those left out.
    std::vector<std::int32_t> s, rvs, rves, its, ites, bns, bnes;
    // Of cards, and of ads that greet the player.
    std::vector<std::int32_t> mrs, mres, aos, aoes;
    std::vector<MrecCampaignDto> mrc;
    std::vector<AdsVideoDto> videos;
};

}  // namespace Kestrova::Tillwick
