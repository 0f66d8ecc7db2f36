#pragma once

#include "features/api/feature_config.h"
#include "player/api/sku_bundle.h"

// The section of the messages that the configuration brings. Field names are its keys.

namespace Kestrova::Tillwick {

ENGINE_ENUM(InAppTypes, std::int32_t, None = 0, Message, Sale, Challenge, Script)
// What the button of a message does, or its close button.
ENGINE_ENUM(InAppCtaTypes, std::int32_t, OpenPopup = 0, ForceOpenPopup, PlayLevel, Link, RunScript,
            CloseInapp, Reward, OpenSeasonalRoom, FocusExclusiveItem, RewardVideoAds, Interstitial,
            OpenStoreRevU, OpenRevUOfferwall, LowEcpmRV, ForceRunScript, ForceOpenLink)
// How often a message comes by itself.
ENGINE_ENUM(InAppLoginTrigger, std::int32_t, None = 0, Once, OncePerDay, PerXHours, Always)
ENGINE_ENUM(InAppCloseModes, std::int32_t, None = 0, Show, Hide, HideOnFirstImpression)
// The moment at which it does.
ENGINE_ENUM(InAppTriggerTypes, std::int32_t, None = 0, ChoiceSelected, AfterPurchase, ExclusiveItemReceived,
            LevelStarted, LevelCompleted, GaeClosed, QuestClosed, WofSpinned, StorePurchase, StorePoPurchase,
            StoreClosed, PiggyPurchase, BackToLobby)

struct InAppMessageDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(InAppMessageDto, Features::FeatureCampaignDto)
    std::int32_t p = 0;
    std::string mn;  // as analytics call it
    InAppTypes type = InAppTypes::None;
    std::string ht, bt, ct;  // head, body and button: keys of translations, or the texts themselves
    std::string img, imgd,
        lbg;  // addresses of its picture, of that for weak devices, and of that in the player's language
    InAppCtaTypes a = InAppCtaTypes::OpenPopup;
    std::string a_android;  // what the button leads to
    InAppLoginTrigger tl = InAppLoginTrigger::None;
    std::int32_t tal = 0, talo = 0, talopd = 0;  // after so many levels: each time, once, once a day
    std::string ps1;                  // the number of another message, where the button leads to one
    std::int32_t pi1 = 0;             // likewise of an offer
    std::int32_t vmin = 0, vmax = 0;  // versions of the application
    std::string script;               // a story that follows
    std::int32_t l = 0;               // from this level on
    SkuBundle r;
    InAppCloseModes cm = InAppCloseModes::None;
    bool str = false;  // with a timer
    bool ss = false;   // nothing else comes after it
    InAppTriggerTypes tr = InAppTriggerTypes::None;
    std::int32_t x = 0;  // so many levels for that moment
    InAppLoginTrigger tf = InAppLoginTrigger::None;
    InAppCtaTypes ca = InAppCtaTypes::OpenPopup;
    std::int32_t adc = 0;  // an ad each so-manieth time
    std::int32_t pxh = 0;  // hours
    bool upgc = false;     // only when no other promotion came just now
};
struct InAppConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(InAppConfig, Features::FeatureConfig)
    std::vector<InAppMessageDto> c;
};
std::vector<std::string> FaultsOf(const InAppConfig& config);

}  // namespace Kestrova::Tillwick
