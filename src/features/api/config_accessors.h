/*
 * Reads single values of the remote configuration through constant objects that pair a key with a
 * default and are called like functions. The type of the object chooses the reader: text, whole
 * number, float, flag or optional text. Nothing is kept between calls, so each call asks the
 * configuration that it is given. The functions at the end cover values that need parsing or
 * depend on the player's segments; most of them take a configuration, while IsPlayerIn takes just
 * the setting.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/api/configuration.h"
#include "engine/base/datetime.h"
#include "features/api/segments.h"

// The settings that the game reads from the remote configuration outside of its features' own sections, one accessor for
// each, so that nobody else spells a key. An unreadable value reads as the default. Names that end with "Segments" give
// ids between commas, for IsPlayerIn; names that end with "Segmented" give groups such as
// "{12,1.5}{0,1}", for AppTools::TryGetSegmentedValue. Addresses belong to the deployment and are empty by default.

namespace Kestrova::Tillwick {

// A key with its default. It reads the value: GetSaveCooldownMs(configuration).
struct TextSetting {
    // Both are views and own no characters. The constants below point at string literals, which
    // last as long as the program; a setting made from a temporary string would be left pointing
    // at freed memory.
    std::string_view key, defaultValue = {};
    std::string operator()(const IConfiguration& from) const { return from.GetString(key, defaultValue); }
};
struct IntSetting {
    std::string_view key;
    // An entry that names just its key falls back to 0, so a setting for which 0 would be a
    // meaningful choice has to spell out its own default, as the unlock levels below do.
    std::int32_t defaultValue = 0;
    std::int32_t operator()(const IConfiguration& from) const { return from.GetInt(key, defaultValue); }
};
struct FloatSetting {
    std::string_view key;
    // The braces below accept a whole number such as 1, because it is a constant that a float
    // holds exactly. An int variable in its place would be a narrowing conversion and wouldn't
    // compile.
    float defaultValue = 0;
    float operator()(const IConfiguration& from) const { return from.GetFloat(key, defaultValue); }
};
struct FlagSetting {
    std::string_view key;
    // None of the flags below names a default, so each is off until the configuration turns it on.
    bool defaultValue = false;
    bool operator()(const IConfiguration& from) const { return from.GetBool(key, defaultValue); }
};
// Has no default to fall back on: the caller gets an empty optional and decides what a missing
// value means. With a TextSetting, a missing value and an empty one can look the same.
struct OptionalSetting {
    std::string_view key;
    std::optional<std::string> operator()(const IConfiguration& from) const { return from.TryGetValue(key); }
};

// Services and links
inline constexpr OptionalSetting GetFirebaseUserDatabaseUrl{"firebase_users_db_url"};
inline constexpr OptionalSetting GetFirebaseUserShardedDatabaseUrl{"firebase_users_sharded_db_url"};
inline constexpr OptionalSetting GetFirebaseGiftsDatabaseUrl{"firebase_gifts_db_url"};
inline constexpr OptionalSetting GetFirebaseInternalDatabaseUrl{"firebase_internal_db_url"};
// A plain text, unlike the addresses above: test it with empty(), since there is no optional to
// check.
inline constexpr TextSetting GetUserProfileDatabaseUrl{"user_profile_database_url"};
inline constexpr TextSetting GetUidSecretKey{"user_profile_decode_key"};
inline constexpr TextSetting GetGeneralAccountUrl{"general_account_url"};
inline constexpr OptionalSetting GetWordDefinitionsUrl{"word_def_url"};
inline constexpr OptionalSetting GetTournamentsBaseUrl{"tournaments_url"};
inline constexpr OptionalSetting GetLeaderboardsUrl{"leaderboards_url"};
inline constexpr OptionalSetting GetLevelWinRateUrl{"level_win_rate_url"};
inline constexpr TextSetting GetShareWhatsAppUrl{"share_whatsapp_url"};
inline constexpr TextSetting GetShareEmailUrl{"share_email_url"};
inline constexpr TextSetting GetShareTwitterUrl{"share_twitter_url"};
inline constexpr TextSetting GetShareSmsUrl{"share_sms_url"};
inline constexpr TextSetting GetShareFacebookMessengerUrl{"share_facebook_messenger_url"};
inline constexpr TextSetting GetMailingListEmail{"mailing_list_email"};
inline constexpr IntSetting GetJoinMailingListCoinsReward{"mailing_list_join_reward_coins", 5};
inline constexpr FlagSetting GetInboxMessagesServiceEnabled{"inbox_messages_service_enabled"};
// Without a value this gives -1, which is no length of time and stays distinct from 0, a delay
// that ends at once. Look at the sign before waiting for it.
inline constexpr IntSetting GerPreloaderContactSupportShowDelay{"preloader_contact_support_delay", -1};
inline constexpr FlagSetting GetSendLogsOnPreloaderSupport{"preloader_contact_support_logs"};

// Images
inline constexpr TextSetting GetPoImagesFolder{"po_images_folder"};
inline constexpr TextSetting GetPpImagesFolder{"pp_images_folder"};
inline constexpr TextSetting GetLocalizedPpImagesFolder{"pp_localized_images_folder"};
inline constexpr TextSetting GetWeeklyBonusImagesFolder{"weekly_bonus_img_folder"};
inline constexpr TextSetting GetRollingBannersImagesFolder{"rolling_banners_offers_img_folder"};
// This one and the next three give an empty optional when they aren't configured, whereas the
// folders above and the icon after them give an empty text.
inline constexpr OptionalSetting GetLobbyBottomBarUrl{"lobby_bottombar_background_url"};
inline constexpr OptionalSetting GetLobbyTasksBackgroundUrl{"lobby_tasks_button_background_url"};
inline constexpr OptionalSetting GetLobbyTasksOverlayUrl{"lobby_tasks_button_overlay_url"};
inline constexpr OptionalSetting GetLobbyTaskFrameUrl{"lobby_tasks_button_frame_url"};
inline constexpr TextSetting GetStoreOfferLobbyIconUrl{"store_offer_lobby_icon_url"};
inline constexpr TextSetting GetDefaultBannerTransitionUrls{"default_banners_transition_urls"};
// Neither the name nor the key tells the unit of the 10, so look at where it is used before
// changing it.
inline constexpr IntSetting GetDefaultBannerTransitionTimer{"default_banners_transition_timer", 10};
inline constexpr TextSetting GetDefaultBannerSegments{"default_banner_enabled_segments"};

// Advertising
inline constexpr IntSetting GetInterstitialShowXTaskPeriod{"interstitial_ads_show_X_period_tasks", 3};
// X, Y and Z have a key each and share no value: setting one leaves the other two at 3. The ending
// "_tasks" is part of the key; the keys without it are the level's, which the note at the end of
// the file lists as unread.
inline constexpr IntSetting GetInterstitialShowYTaskPeriod{"interstitial_ads_show_Y_period_tasks", 3};
inline constexpr IntSetting GetInterstitialShowZTaskPeriod{"interstitial_ads_show_Z_period_tasks", 3};
// In these keys "_tasks" comes after "_segments". Appending "_segments" to the key of the period
// above would give a different key, which nothing reads.
inline constexpr TextSetting GetInterstitialShowXTaskPeriodSegments{
    "interstitial_ads_show_X_period_segments_tasks"};
inline constexpr TextSetting GetInterstitialShowYTaskPeriodSegments{
    "interstitial_ads_show_Y_period_segments_tasks"};
inline constexpr TextSetting GetInterstitialShowZTaskPeriodSegments{
    "interstitial_ads_show_Z_period_segments_tasks"};
// One whole number, not a list of ids, although the name ends with "Segment". IsPlayerIn doesn't
// accept an IntSetting, so the caller has to compare the number itself.
inline constexpr IntSetting GetInterstitialCooldownSegment{"interstitial_cooldown_segment", -1};
inline constexpr IntSetting GetRvInterstitialCooldownSegment{"interstitial_rv_cooldown_segment", -1};
inline constexpr FlagSetting GetAdsDisableInterstitialsUntilLevelPassed{"ads_disable_is_until_level_passed"};
inline constexpr IntSetting GetAdsOffersFrequency{"ads_offers_frequency", 4};
inline constexpr IntSetting GetAppOpenShowWindowInSeconds{"app_open_show_window", 3};
// One text with nine names between commas. Some names contain spaces, so it can be split at the
// commas only. A configured list replaces this one instead of adding to it, and has to repeat the
// names that should stay.
inline constexpr TextSetting GetAdsLowEndDevices{
    "ads_low_end_devices", "B140DL,B131DL,tbd,N1374DL,Nokia G100,N152DL,moto g pure,moto g play,moto e"};
inline constexpr TextSetting GetDisabledAdUnits{"disabled_ad_units"};
// A factor of 1 leaves what it multiplies unchanged. The default has to be written out for this
// and the next three, since the 0 of FloatSetting would turn every product into 0 when the key is
// missing.
inline constexpr FloatSetting GetMrecOverrideMultiplier{"mrec_override_multiplier", 1};
inline constexpr FloatSetting GetRvOverrideMultiplier{"rv_interstitial_override_multiplier", 1};
inline constexpr FloatSetting GetAppOpenOverrideMultiplier{"app_open_override_multiplier", 1};
inline constexpr FloatSetting GetNativeAdOverrideMultiplier{"native_ad_override_multiplier", 1};
// The four plain multipliers above have a counterpart by segment, whose key adds "_segmented".
// With "{12,1.5}{0,1}", a player in segment 12 alone gets the text "1.5", one in segment 0 alone
// gets "1", and one in neither gets nothing. Falling back to the plain multiplier is a second
// lookup that the caller makes.
inline constexpr OptionalSetting GetMrecOverrideMultiplierSegmented{"mrec_override_multiplier_segmented"};
inline constexpr OptionalSetting GetRvOverrideMultiplierSegmented{
    "rv_interstitial_override_multiplier_segmented"};
inline constexpr OptionalSetting GetAppOpenOverrideMultiplierSegmented{
    "app_open_override_multiplier_segmented"};
inline constexpr OptionalSetting GetNativeAdOverrideMultiplierSegmented{
    "native_ad_override_multiplier_segmented"};
inline constexpr OptionalSetting GetRvInterEcpmSegmented{"rv_inter_ecpm_segmented"};
// The key says "ecpm" where the name says "Values"; search the configuration for the key.
inline constexpr OptionalSetting GetTaskCompletedValuesSegmeted{"task_completed_ecpm_segmented"};
inline constexpr OptionalSetting GetInterEcpmCdSegmented{"inter_reset_ecpm_cd_segmented"};
// There is no plain multiplier for this one, so a caller that finds no group for the player has to
// bring its own factor.
inline constexpr OptionalSetting GetInterRvOverrideMultiplierSegmented{
    "inter_rv_override_multiplier_segmented"};
inline constexpr OptionalSetting GetRvOverrideSegments{"rv_override_segments"};
inline constexpr OptionalSetting GetMrecOverrideSegments{"mrec_override_segments"};
inline constexpr OptionalSetting GetAppOpenOverrideSegments{"app_open_override_segments"};
inline constexpr OptionalSetting GetNativeAdOverrideSegments{"native_ad_override_segments"};
inline constexpr OptionalSetting GetInterRvOverrideSegments{"inter_rv_override_segments"};
inline constexpr OptionalSetting GetLevelQuitInterstitialSegments{"level_quit_inter_segments"};
inline constexpr TextSetting GetNoAdsTimerVisibleSegments{"no_ads_timer_segments"};
inline constexpr IntSetting GetAmountOfCoinsForStoreAds{"reward_for_ads_store_item", 20};

// Game flow, levels and lobby
inline constexpr OptionalSetting GetNoInternetPlaySegments{"nointernet_play_segments"};
inline constexpr OptionalSetting GetAdBlockPlaySegments{"adblock_play_segments"};
inline constexpr IntSetting GetLetterWheelSelectThreshold{"letterwheel_select_threshold", 120};
inline constexpr FlagSetting GetLetterWheelUnselectThresholdEnabled{"letterwheel_unselect_threshold_enabled"};
inline constexpr IntSetting GetMinLevelToShowNextLevelButtonEOL{"min_level_to_show_next_level_level_complete",
                                                                3};
// With no default given, the 0 of FloatSetting applies, and a missing key means no delay.
inline constexpr FloatSetting GetLevelCompletedNextButtonDelaySeconds{"level_completed_play_delay"};
inline constexpr FlagSetting GetShouldRejectLevelSaveOnIdOrLanguageChange{"reject_level_save_on_change"};
inline constexpr TextSetting GetPregameBoostersSegments{"pre_game_boosters_segments"};
inline constexpr TextSetting GetManuallyEnabledUnlimitedBoostersSegments{
    "manual_unlimited_boosters_segments"};
// The key doesn't end with "_segments", yet the value is a list of ids like its neighbours.
inline constexpr TextSetting GetUnlimitedBoostersWithoutPopupSegments{
    "use_unlim_boosters_if_pre_game_disabled"};
inline constexpr IntSetting GetPregameBoosterHintShowCount{"pregame_booster_hint_show_count", 3};
// The names without "Get" belong to the same kind of object as the rest. They read well where the
// setting itself is handed over, as in IsPlayerIn(StoryDisabledSegments), which then looks up the
// value.
inline constexpr TextSetting FtueStartFromLevelSegments{"ftue_start_from_level_segments"};
inline constexpr TextSetting StartFromLevelEverySessionSegments{"start_from_level_every_session_segments"};
inline constexpr TextSetting StoryDisabledSegments{"story_disabled_segments"};
// The default isn't empty, so leaving out the key doesn't mean nobody: it means the players in
// segment 0. To choose others, the configuration has to give a value. The same holds for the next
// setting with segment 500.
inline constexpr TextSetting StartGamePopupEnabledSegments{"start_game_popup_segments", "0"};
inline constexpr TextSetting StartSignInButtonsEnabledSegments{"start_sign_in_buttons_segments", "500"};
inline constexpr OptionalSetting GetSkipFirstLocationNewUsresSegments{
    "skip_first_location_new_users_segments"};
inline constexpr TextSetting GetPreInstantiateNextFarmSegments{"switch_next_farm_without_loading_segments"};
inline constexpr TextSetting GetHideLobbyUiOnCameraMoveSegments{"hide_lobby_ui_on_camera_move_segments"};
inline constexpr TextSetting EndLevelCelebrationSegments{"end_level_celebration_segments"};
inline constexpr TextSetting EndLevelShortCelebrationSegments{"end_level_short_celebration_segments"};
inline constexpr TextSetting GetVipDailyChaseSwapSegments{"vip_daily_chase_swap_enabled_segments"};
inline constexpr TextSetting GetVipSwapModeTooltipDisableSegments{"vip_swap_mode_tooltip_hide"};
inline constexpr TextSetting GetDailyChaseSwapModeTooltipDisableSegments{
    "daily_chase_swap_mode_tooltip_hide"};
// The keys of the five unlock levels say "after_level", while the names say "UnlockLevel". The
// number alone doesn't settle whether level 10 itself is enough; the comparison at the caller
// does.
inline constexpr IntSetting GetTeamsUnlockLevel{"teams_unlock_after_level", 10};
inline constexpr IntSetting GetLeaderboardsUnlockLevel{"leaderboards_unlock_after_level", 10};
inline constexpr IntSetting GetChallengeCenterUnlockLevel{"challenge_center_unlock_after_level", 10};
inline constexpr IntSetting GetCollectionsUnlockLevel{"collections_unlock_after_level", 55};
inline constexpr IntSetting GetUserProfileUnlockLevel{"user_profile_unlock_after_level", 20};
inline constexpr IntSetting GetLeaderboardsNewBadgeLevelCount{"leaderboards_new_badge_level_count", 50};
inline constexpr IntSetting GetCollectionsNewBadgeLevelCount{"collections_new_badge_level_count", 50};
inline constexpr OptionalSetting GetLeaderboardThisWeekSegments{"leaderboards_this_week_tab_segment"};
inline constexpr IntSetting GetLeaderboardsRefreshTime{"leaderboards_refresh_time", 240};
// A pair in brackets, handed over as raw text. The caller has to parse it, and a configured value
// needs the same shape as "[0,5]".
inline constexpr TextSetting GetStoreOfferCooldown{"store_offer_cooldown", "[0,5]"};

// Persistence, purchases, analytics and content
inline constexpr IntSetting GetSaveCooldownMs{"save_cooldown_ms", 1000};
// False unless the configuration itself says otherwise, so one that lacks the key never passes for
// a marked one.
inline constexpr FlagSetting GetDefaultConfigsMarker{"is_this_sheet_default_configs"};
inline constexpr FlagSetting GetAnalyticsSendConversionOnly{"analytics_send_conversion_only"};
inline constexpr TextSetting GetAnalyticsEvents{"analytics_events"};
inline constexpr TextSetting GetAnalyticsBlacklist{"analytics_blacklist"};

// Addresses that tell whether there is a connection. Pieces that aren't absolute addresses are left out.
std::vector<engine::Uri> GetPingUris(const IConfiguration& configuration);
// Gives a TimeSpan, so callers needn't know the unit in which the configuration holds the delay.
engine::TimeSpan GetWordNotificationDelay(const IConfiguration& configuration);
// The features of the level's dropdown in their order.
std::vector<std::string> GetCoreGameFeaturesDropdownOrder(const IConfiguration& configuration,
                                                          std::string_view defaultOrder);

// Ids of 16 characters between commas; with one wrong id among them the whole list counts as missing.
enum class AdUnitKind { Rv, Inter, Banner, Mrec, AppOpen };
std::vector<std::string> GetAndroidAdUnits(const IConfiguration& configuration, AdUnitKind kind);
// Works on the text alone, without a configuration. Two ids and their comma make 33 characters and
// give two entries; if the second id has 15 characters, the result is none, not the first id
// alone.
std::optional<std::vector<std::string>> TryParseAdUnits(std::string_view text);

// Settings by segment, such as "12:4,0:5": the value of the first segment that the player is in. A malformed item ends
// the search with an error in the log.
std::optional<std::string> TryGetSegmentedValue(const IConfiguration& configuration, std::string_view key,
                                                const Segments::SegmentQuery& query, char separator = ',');
// The same search with a number as its result: for "12:4,0:5", a player in segment 12 alone gets 4
// and one in segment 0 alone gets 5. The default is for a player in neither.
std::int32_t GetSegmentedInt(const IConfiguration& configuration, std::string_view key,
                             const Segments::SegmentQuery& query, std::int32_t defaultValue);
// Takes no default, unlike the function above, so the fallback is settled inside and callers can't
// choose it.
std::int32_t GetMinVoteToStoreReview(const IConfiguration& configuration,
                                     const Segments::SegmentQuery& query);
// Whether the player is in any segment of the list; the default when there is no list.
bool IsAnyPlayerSegment(const IConfiguration& configuration, std::string_view key,
                        const Segments::SegmentQuery& query, bool defaultValue);
bool IsGoogleReviewEnabled(const IConfiguration& configuration, const Segments::SegmentQuery& query);

// Whether the player is in one of the segments that the setting lists: IsPlayerIn(StoryDisabledSegments). Nobody is in
// an empty list.
bool IsPlayerIn(const TextSetting& segments);
// Neither overload takes a configuration or a query, so both have to find them on their own. Where
// a missing list should give something other than no, IsAnyPlayerSegment lets the caller name the
// answer.
bool IsPlayerIn(const OptionalSetting& segments);

}  // namespace Kestrova::Tillwick

// Configurations may hold keys that have no accessor, since nothing depends on them: "award_invalid_purchases" (no purchase
// is validated), "clear_farm_cache_after_x_hours" (farms ship with the game), "player_save_buffer_size" and
// "use_temp_file_while_saving" (a save always takes the place of the last one whole), "teams_url", and the level's
// "interstitial_ads_show_X_period", Y and Z with their "_segments".
