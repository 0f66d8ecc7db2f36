#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "engine/base/completion.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
#include "features/api/game_manager.h"

namespace Kestrova::Tillwick {
class IPurchasingApi;
struct InAppTriggersData;
}  // namespace Kestrova::Tillwick

namespace Marrowtap {

class APopup;

// Every popup of the game. The names go out to analytics and are looked up by others, so they stay as they are spelt.
ENGINE_ENUM(
    PopupID, int, none = 0, loading = 1, choices = 2, store = 3, support = 4, share = 5,
    product_purchased = 6, message = 7, single_choice = 10, farm_navigation = 11, farm_transition = 12,
    game_tutorial = 14, start_popup = 15, booster_buy = 16, GDPR = 17, out_of_lives = 19,
    not_enough_coins = 20, bonus_end_level = 21, bonuses = 22, choices_coin_or_ads = 23, personal_offer = 24,
    play_game_pboosters = 25, start_game = 26, level_failed = 27, level_complete = 28,
    load_save_confirmation = 29, game_start_join_mailing_list = 31, out_of_shovels = 32, daily = 33,
    exit_game = 34, get_help = 35, moves_intro = 36, out_of_moves = 37, quit_level = 38, rate_us = 39,
    settings = 40, booster_tooltip = 41, word_definition = 42, settings_game = 43, achievement = 44,
    inappMessage = 45, puzzle = 46, complete_puzzles = 47, boostme_help = 48, welcome_back_gift = 49,
    ads_tracking_consent_flow = 50, invite_friends = 51, gift_popup = 52, choose_name = 53, two_choice = 54,
    task_complete = 55, product_purchase_failed = 56, new_tile = 57, pipkins_pass = 58, avatar_selection = 59,
    pvpMain = 60, seasonalQuest = 61, daily_bonus = 62, pvp_end_game = 63, ingame_notification = 64,
    pvp_booster_tooltip = 65, pvp_two_choise = 66, triple_promotion = 67, multiple_booster = 68,
    amazon_prime = 69, credits_popup = 70, three_po = 71, two_buttons_popup = 72, share_seasonal = 73,
    puzzle_frenzy_share_popup = 74, puzzle_frenzy_popup = 75, gae_paytable_popup = 76,
    gae_streak_tooltip_popup = 77, gae_reward_popup = 78, download_content_popup = 79, puzzle_promotion = 80,
    trail = 82, trailPaytable = 83, trailEnd = 84, gae_main_popup = 85, stamp_card_popup = 86,
    x_three_po = 87, wordle_popup = 88, boostersPurchasing_popup = 89, pvp_loading_popup = 90,
    pvp_searching_opponent = 91, pvp_match_loading = 92, pvp_tutorial_popup = 93, pvp_settings_popup = 94,
    pvp_avatar_selection = 95, weekly_bonus = 96, ads_offers = 100, wordle_calendar = 101,
    wordle_calendar_tooltip = 102, wordle_calendar_purchase = 103, wordle_whiz_popup = 104,
    wordle_calendar_info_pupup = 105, level_rush_time_is_up_popup = 106, level_rush_complete_popup = 107,
    level_rush_main_popup = 108, pvp_game_invitation = 109, language_selection = 110,
    puzzle_adventure_tutorial_popup = 111, puzzle_adventure_collection_popup = 112,
    puzzle_adventure_collection_congratulation_popup = 113, puzzle_adventure_main_popup = 114,
    puzzle_adventure_congratulation_popup = 115, puzzle_adventure_reward_popup = 116, bubble_gift = 117,
    word_definition_cn = 142, notifications_auth_popup = 143, open_notification_settings_popup = 144,
    characters_popup = 145, tiles_style_popup = 146, invite_friend_gifts_popup = 147,
    non_blocking_reward_popup = 148, location_reward_popup = 149, rv_progress_bar_notification = 150,
    daily_chase_reward = 151, are_you_sure_popup = 152, daily_chase_completed_popup = 153,
    choose_tasks_popup = 154, daily_chase_lobby_tutorial_popup = 155, end_level_celebration_popup = 156,
    switch_backgrounds_popup = 157, tournaments_main_popup = 158, tournaments_reward_popup = 159,
    tournaments_intro_popup = 160, end_of_content_popup = 161, profile_create_popup = 162,
    missing_content_download_popup = 163, leaderboard_popup = 164, teams_main_popup = 165,
    tournaments_tutorial_popup = 166, teams_info_popup = 167, teams_my_team_info_popup = 168,
    collections_album_popup = 169, collection_popup = 170, collection_event_reward_popup = 171,
    collection_reward_popup = 172, teams_choose_icon_popup = 173, collections_info_popup = 174,
    teams_feature_info_popup = 175, teams_confirmation_popup = 176, teams_notification_popup = 177,
    tournaments_in_level_reward_popup = 178, piggy_bank2_popup = 179, piggy_bank_break_popup = 180,
    bonus_words_popup = 181, teams_edit_team_popup = 182, location_restored_popup = 183,
    store_offer_popup = 184, no_ads_bundle_tutorial_popup = 185, seasonal_room_tasks_popup = 186,
    teams_tournament_main_popup = 187, teams_tournament_lose_popup = 188, teams_tournament_win_popup = 189,
    seasonal_options_popup = 190, leaderboard_popup_teams = 191, no_connection_popup = 192,
    challenge_center_popup = 193, challenge_center_notification_popup = 194,
    challenge_center_tutorial_popup = 195, vip_double_reward_popup = 196, vip_subscription_offer_popup = 197,
    saga_lock_screen_popup = 198, saga_main_popup = 199, user_profile_popup = 200,
    allow_ads_track_popup = 201, install_for_reward_popup = 202, bees_for_rv_popup = 203,
    daily_chase_lobby_tooltip_popup = 204, three_po_team_gift_popup = 205, dormant_calendar = 206,
    rolling_puzzle_popup = 207, account_deletion_confirmation_popup = 208, auto_collect_reward_popup = 209,
    rv_gift_x2_popup = 210, rev_u_reward_popup = 211, playtime_festival_popup = 212,
    tasks_buttons_popup = 213)

// What analytics hears of a popup's opening; whoever opens it fills what it knows.
struct PopupEventData {
    std::string Name;  // usually that of the popup
    bool IsInapp = false;
    std::string TriggerPlace;  // the code that opens it: "WordGame::Quit"
    std::string Trigger;
    std::int32_t Id = 0;  // of in-app messages and personal offers
    std::optional<std::string> Header, Message;
    std::string ClosureSource;
    std::shared_ptr<const Kestrova::Tillwick::InAppTriggersData> TriggersData;
    Kestrova::Tracking::FunnelPtr Funnel;
};

// In-data and out-data are records of the popup's own, such as StorePopupInData; empty for none.
using PopupClosed = std::function<void(bool cancelled, const std::any& outData)>;
using PopupCloseCompleted =
    std::function<void(APopup* popup, bool cancelled, const std::any& inData, const std::any& outData)>;
using PopupShowing = std::function<void(APopup& popup, const std::any& inData)>;

// What the opener of a popup hears of it. Each is called once for each showing; where a popup can't be shown, `Closed`
// and `CloseCompleted` are, as cancelled.
struct PopupCallbacks {
    PopupClosed Closed;                  // it begins to leave
    PopupCloseCompleted CloseCompleted;  // it is gone
    PopupShowing Showing;                // it stands, filled, and begins to arrive
    engine::Completion<> Completion;     // it has faded away
};

// Opens, stacks and closes all popups of the game. There is no queue: what must wait for its turn is an action of a
// placement.
class IPopupManager {
public:
    virtual ~IPopupManager() = default;

    // False when the popup doesn't exist or is being loaded already; nobody is called then.
    virtual bool Show(PopupID id, std::any inData = {}, PopupEventData eventData = {},
                      PopupCallbacks callbacks = {}) = 0;
    // Makes the popup without showing it; none when it can't be had.
    virtual void LoadPopup(PopupID id, std::function<void(APopup*)> handler) = 0;
    virtual void HidePopupByID(PopupID id, bool cancelled) = 0;
    // For the back key: hides the one on top if that lets it. False when none is open.
    virtual bool CloseActivePopup() = 0;
    virtual void ForceCloseAllPopups() = 0;

    virtual APopup* ActivePopup() const = 0;  // on top, or none
    virtual int ActivePopupsCount() const = 0;
    bool HasActivePopups() const { return ActivePopupsCount() > 0; }
    virtual bool HasActivePopup(PopupID id) const = 0;
    virtual bool IsExists(PopupID id) const = 0;
    virtual APopup* GetPopupByIdIfLoaded(PopupID id) const = 0;

    // Before a mode's scene is set up: loads the popups that belong to it, and drops those that don't.
    virtual void PrepareForGameMode(Kestrova::Tillwick::GameMode mode) = 0;

    // A popup that was shown, and one that has begun to leave.
    engine::Event<PopupID> PopUpShowEvent, PopUpClosed;

    // Popups tell their manager when they begin to leave and when they are gone.
    virtual void OnPopupHiding(APopup& popup) = 0;
    virtual void Release(PopupID id) = 0;

    // Messages with a text and a button.
    bool ShowMessagePopup(std::string headerText, std::string messageText, std::string buttonText = "Ok",
                          int coins = 0, PopupClosed popupClosed = {},
                          std::optional<PopupEventData> eventData = {});
    void ShowLowDiskSpacePopup();
    void ShowNoInternetPurchasePopup();
    void ShowNoInternetPopup(PopupClosed closedHandler = {});
    void ShowAdBlockPopup(PopupClosed closedHandler = {});
    void ShowAdsNotReadyPopup(PopupClosed closedHandler = {});
    void ShowNextLevelLoadingErrorPopup();
    void ShowSignInError();
    void ShowSomethingWendWrondPopup(PopupClosed closedHandler = {});
    engine::Task<void> ShowSomethingWendWrondPopupAsync();
    void ShowStoreNotInitializedPopup();

    // The store, or a message why it can't be opened now. `sender` is recorded with the purchases.
    void ShowStore(const std::string& sender, std::any data = {});
    // Whether something can be bought now; tells the player when it is the network's or the store's fault.
    bool ShowStoreErrorIfCannotPurchase(const Kestrova::Tillwick::IPurchasingApi* purchasingApi);
};

}  // namespace Marrowtap

namespace Kestrova {
using Marrowtap::PopupID;
}
