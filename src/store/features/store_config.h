#pragma once

#include "features/api/feature_config.h"
#include "features/api/product_records.h"
#include "player/api/sku_bundle.h"

// Sections of the configuration that the features of the store read. Field names are their keys.

namespace Kestrova::Tillwick {

ENGINE_ENUM(StoreItemType, std::int32_t, None = 0, Piggy, Vip, RewardedVideo, RollingShopOffer, StoreOffer,
            RegularOffer, RevUOffer)

struct StoreItemDto {
    ENGINE_RECORD(StoreItemDto)
    StoreItemType t = StoreItemType::None;
};
struct StoreCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(StoreCampaignDto, Features::FeatureCampaignDto)
    std::vector<StoreItemDto> b;  // the rows of the store from the top
};
struct StoreConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(StoreConfig, Features::FeatureConfig)
    std::vector<StoreCampaignDto> c;
};

ENGINE_ENUM(PersonalOfferRepeatMode, std::int32_t, None = 0, Always = 1, Once = 2)

// An offer that a moment of the game unlocks for a while. Its first trigger names the moment.
struct StorePersonalOfferCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(StorePersonalOfferCampaignDto, Features::FeatureCampaignDto)
    bool sis = false, sil = false;  // shown in the store, in the lobby
    std::int32_t ppo = 0;           // group of the payment option
    PersonalOfferRepeatMode r = PersonalOfferRepeatMode::None;
};
struct StorePersonalOfferConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(StorePersonalOfferConfig, Features::FeatureConfig)
    std::vector<StorePersonalOfferCampaignDto> c;
};

struct PromoGlobalCooldownCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(PromoGlobalCooldownCampaignDto, Features::FeatureCampaignDto)
    std::int32_t cds = 0;   // seconds between two promotions
    std::int32_t cdls = 0;  // levels that are started between them
};
struct PromoGlobalCooldownConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(PromoGlobalCooldownConfig, Features::FeatureConfig)
    std::vector<PromoGlobalCooldownCampaignDto> c;
};

struct PiggyBankDto {
    ENGINE_RECORD(PiggyBankDto)
    std::int32_t cap = 0, cl = 0, sc = 0;  // coins: at most, for each level, at the beginning
    std::int32_t bc = 0;                   // coins from which on it can be bought
    std::int32_t ppo = 0;                  // group of the payment option
    SkuBundle r;                           // beside the coins
};
struct PiggyBankCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(PiggyBankCampaignDto, Features::FeatureCampaignDto)
    std::vector<PiggyBankDto> p;
};
struct PiggyBankConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(PiggyBankConfig, Features::FeatureConfig)
    std::vector<PiggyBankCampaignDto> c;
};

struct VipBenefitsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(VipBenefitsCampaignDto, Features::FeatureCampaignDto)
    float wgm = 0, bm = 0;             // factors of level rewards and of brilliance points
    bool na = false;                   // no ads
    std::vector<std::int32_t> po, sp;  // groups of the plans, and how many percent each one saves
};
struct VipBenefitsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(VipBenefitsConfig, Features::FeatureConfig)
    std::vector<VipBenefitsCampaignDto> c;
};

// Bundles with something on top, in a row at the head of the store or after a level.
ENGINE_ENUM(StorePromotionTrigger, std::int32_t, Store = 0, LevelCompleted = 1)
ENGINE_ENUM(StorePromotionCTAType, std::int32_t, None = 0, Mp = 1, Po = 2, ThreePo = 3, Inapp = 4)

struct StorePromotionOfferDto {
    ENGINE_RECORD(StorePromotionOfferDto)
    std::int32_t id = 0;
    StorePromotionCTAType ctat = StorePromotionCTAType::None;
    std::int32_t ctaid = 0;
    std::string rt, lt;      // the ribbon's text, and the key of its translation
    std::string pbg;         // address of the background
    std::int32_t apc = 0;    // how often it can be bought
    std::int32_t ppoid = 0;  // group of the payment option
    SkuBundle r;             // on top of what the option holds
};
struct StorePromotionCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(StorePromotionCampaignDto, Features::FeatureCampaignDto)
    StorePromotionTrigger spt = StorePromotionTrigger::Store;
    std::int32_t tx = 0;   // shown at each so-manieth time; 0: always
    std::int32_t swd = 0;  // seconds until the next offer is shown
    bool atl = false;
    std::vector<StorePromotionOfferDto> p;
};
struct StorePromotionConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(StorePromotionConfig, Features::FeatureConfig)
    std::vector<StorePromotionCampaignDto> c;
};

// Packs of a booster: for coins, for a video, or for money.
ENGINE_ENUM(BoostersPurchasingType, std::int32_t, Coins = 0, ADS = 1, USD = 2)
struct SkuItemDto {
    ENGINE_RECORD(SkuItemDto)
    std::int32_t s = 0;  // the item's number
    std::int64_t a = 0;
};
struct BoostersPurchasingItemDto {
    ENGINE_RECORD(BoostersPurchasingItemDto)
    BoostersPurchasingType pt = BoostersPurchasingType::Coins;
    std::int32_t re = 0;  // the price in coins, or the group of the payment option
    SkuItemDto r;
    std::string l;  // address of the icon
};
struct BoostersPurchasingCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(BoostersPurchasingCampaignDto, Features::FeatureCampaignDto)
    bool iuads = false;  // what was earned with a video can be used at once
    std::vector<BoostersPurchasingItemDto> pi;
};
struct BoostersPurchasingConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(BoostersPurchasingConfig, Features::FeatureConfig)
    std::vector<BoostersPurchasingCampaignDto> c;
};

// What makes a personal offer appear.
ENGINE_ENUM(PersonalOfferTrigger, std::int32_t, None = 0, Login, OutOfCoins, TrailOutOfSpins, StoreClose,
            LevelCompleted, TaskCompleted, TrailProgressPercent, TrailChestReached, TrailFinalChestReached,
            OutOfBoosters, InterstitialAdsClosed, GaeClosed, QuestClosed, WofSpinned, PiggyFilled,
            AfterPurchase)
ENGINE_ENUM(PersonalOfferType, std::int32_t, None = 0, Default = 1, Piggy = 2)

struct PersonalOfferCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(PersonalOfferCampaignDto, Features::FeatureCampaignDto)
    std::int32_t gid = 0;  // one offer of a group at a time
    std::int32_t l = 0;    // from this level on
    PersonalOfferType vt = PersonalOfferType::None;
    PersonalOfferTrigger tr = PersonalOfferTrigger::None;
    std::int32_t tx = 0;          // the trigger's argument
    std::int32_t tt = 0, tc = 0;  // minutes that it lasts, and until the next one, both from its beginning
    std::int32_t ppo = 0;         // group of the payment option
    std::string img, imgd;        // background, and that for weak devices
    PersonalOfferRepeatMode r = PersonalOfferRepeatMode::None;
    bool ads = false;             // with a badge for ads
    AppModes m = AppModes::None;  // where its icon shows
};
struct PersonalOfferConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(PersonalOfferConfig, Features::FeatureConfig)
    std::vector<PersonalOfferCampaignDto> c;
};

}  // namespace Kestrova::Tillwick
