/*
 * Holds a fixed table that gives each feature class of the product its tag, segment, content key
 * and required flag, and looks a row up by class name. The attribute it returns is of the type
 * that the product's AbstractFeature takes in its constructor. A class without a row can't get an
 * attribute, so adding a feature means adding a row.
 */
#include "features/api/feature_collection.h"

namespace Kestrova::Tillwick {
namespace {

// The class name is stored beside the tag because one can't be derived from the other: TileFeature
// has the tag Tiles, and InAppMessagesFeature has InApps. The name is a view of a literal, which
// lets the whole table be constexpr. No row has a negative segment, the value AbstractFeature
// reads as everyone, so rows with 0 are tested against the player's segments too.
struct ProductFeature {
    std::string_view className;
    FeatureAttribute attribute;
};

// The features of the product. Tag, segment, content key, required.
constexpr ProductFeature ProductFeatures[] = {
    {"AdsFeature", {"Ads", 77, "", true}},
    {"BoostersPurchasingFeature", {"BoostersPurchasing", 580, "", true}},
    {"BubbleGiftFeature", {"BubbleGift", 953, "BubbleGift", false}},
    {"BundlesFeature", {"Bundles", 76, "", true}},
    {"DesignPointsFeature", {"DesignPoints", 498, "", true}},
    {"EndLevelRewardFeature", {"EndLevelReward", 376, "", true}},
    {"ExcellentWordFeature", {"ExcellentWord", 570, "", true}},
    {"ExclusiveItemsFeature", {"ExclusiveItems", 419, "", true}},
    {"GiftsFeature", {"Gifts", 39, "", true}},
    {"InAppMessagesFeature", {"InApps", 0, "", true}},
    {"InGameCollectableItemsFeature", {"InGameCollectableItems", 74, "", true}},
    {"InGameRewardsFeature", {"InGameReward", 351, "", true}},
    {"InGameRVGiftFeature", {"inGameRVGift", 924, "", true}},
    {"LocalizationFeature", {"Localization", 603, "", true}},
    {"MultiplePromotionFeature", {"MultiplePromotion", 128, "MultiplePromotion", false}},
    {"NoAdsFeature", {"NoAds", 608, "", false}},
    {"PersonalOfferFeature", {"PersonalOffer", 51, "", true}},
    {"PipkinsPassFeature", {"PipkinsPass", 0, "", true}},
    {"PregameBoostersFeature", {"PregameBoosters", 602, "", true}},
    {"RollingInappsChallengeFeature", {"RollingInnapsChallenge", 586, "", true}},
    {"RvProgressBarFeature", {"RvProgressBar", 620, "", false}},
    {"SeasonalQuestFeature", {"SeasonalQuest", 75, "SeasonalQuest", false}},
    {"SeasonalRoomsFeature", {"SeasonalRooms", 40, "", true}},
    {"StorePromotionFeature", {"StorePromotion", 296, "", true}},
    {"TileFeature", {"Tiles", 41, "", true}},
    {"VistasContentAvailabilityFeature", {"VistasContentAvailability", 0, "", true}},
    {"WeeklyBonusFeature", {"WeeklyBonus", 589, "", false}},
    {"WelcomeBackGiftFeature", {"WelcomeBackGift", 0, "", true}},
    {"WelcomeBonusFeature", {"WelcomeBonus", 0, "", true}},
    {"WordGameFeature", {"WordGame", 0, "", true}},
    {"WordleCalendarFeature", {"WordleCalendar", 593, "Wordle", false}},
    {"WordleFeature", {"Wordle", 528, "Wordle", false}},
};

}  // namespace

// The name must match exactly, with its case and its "Feature" ending: "AdsFeature" is found,
// "Ads" is not.
FeatureAttribute ProductFeatureAttribute(std::string_view className) {
    for (const ProductFeature& feature : ProductFeatures) {
        if (feature.className == className) return feature.attribute;
    }
    // Throws rather than returning an empty attribute, so a class left out of the table shows up
    // at its first lookup and doesn't run with a blank tag.
    throw engine::Error::argument("className", std::string(className) + " is no feature of the product.");
}

}  // namespace Kestrova::Tillwick
