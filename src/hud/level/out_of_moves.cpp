/*
 * Offers more moves for coins or for a video, and fails the level when the player declines both.
 * The window leaves the trading to OutOfMovesController, so the price on show and the price paid
 * come from the same GetPrice. Moves gained either way go into the inventory, and MovesController
 * hands them on to the level from there.
 */
#include "hud/level/out_of_moves.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "hud/popups/level_event.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "player/api/sku_costs.h"
#include "ui/api/audio.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"

namespace Crossloom {

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;
using Kestrova::Tillwick::Event;
using Kestrova::Tillwick::IAdsFeature;
using Kestrova::Tillwick::Player;
using Kestrova::Tillwick::Presentation::ScreenSource;
using Marrowtap::PopupID;

// Zero stands for no price, and BuyMoves refuses it. The level's counter chooses the price step
// and is held at 2: counters 0, 1, 2 and 3 ask for steps 0, 1, 2 and 2.
std::int64_t OutOfMovesController::GetPrice() {
    const auto* level = CurrentLevel();
    const auto* costs = AM::Find<Kestrova::Tillwick::SkuCostProvider>();
    if (!level || !costs || level->OutOfMovesCounter < 0) return 0;
    return costs->GetCost(SkuId::Moves, movesForCoins, std::min(level->OutOfMovesCounter, 2));
}

bool OutOfMovesController::BuyMoves() {
    auto* level = CurrentLevel();
    const std::int64_t price = GetPrice();
    // Nothing is given away when the price list is missing.
    if (!level || price <= 0) return false;
    auto& inventory = AM::Get<Player>().UserInventory();
    const auto funnel = std::make_shared<Kestrova::Tracking::Funnel>();
    if (!inventory.Trade({SkuId::Coins, price}, Kestrova::SkuItem(SkuId::Moves, movesForCoins),
                         {"OutOfMovesPopup", "out_of_moves", funnel})) {
        return false;
    }
    // A woodpecker helps at once.
    inventory.Add(Kestrova::SkuItem(SkuId::Pecker, 1), {"OutOfMovesPopup", "OutOfMovesController", funnel},
                  static_cast<int>(PopupID::out_of_moves));
    using Kestrova::TillwickShared::Controllers::PreGameBoosters::PreGameBoosterController;
    if (auto* boosters = AM::Find<PreGameBoosterController>()) boosters->WoodpeckerUsedOutOfMoves();
    // Raised only after the trade has gone through, so a failed purchase leaves the next price as
    // it was.
    ++level->OutOfMovesCounter;
    return true;
}

// Leaves OutOfMovesCounter alone, so a video doesn't move the price step of the next purchase.
void OutOfMovesController::RewardMovesByVideo() {
    AM::Get<Player>().UserInventory().Add(Kestrova::SkuItem(SkuId::Moves, movesForVideo),
                                          {"UsageInGame", "out_of_moves"});
}

void OutOfMovesController::ClosePopup(ScreenSource source) {
    if (source != ScreenSource::Game) return;
    if (auto* level = CurrentLevel()) level->FailLevel();
}

// The window ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(OutOfMovesPopup) {
    FIELD(rewardedVideoButton);
    FIELD(playOnButton);
    FIELD(_descriptionText);
    FIELD(_priceText);
    FIELD(_defaultDescriptionString);
}

void OutOfMovesPopup::created() {
    GenericPopup::created();
    playOnButton->onClick.subscribe(life(), [this] { BuyMoves(); });
    rewardedVideoButton->onClick.subscribe(life(), [this] { WatchVideo(engine::Ref(this)).forget(); });
}

void OutOfMovesPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    Sound::Play(Sound::AudioIndex::negative_sound);
    const std::int64_t price = OutOfMovesController::GetPrice();
    const std::string moves =
        "<color=#cd3449>" + std::to_string(OutOfMovesController::movesForCoins) + "</color>";
    _descriptionText->setText(engine::formatShown(
        Kestrova::Localized("not_enough_moves.description", _defaultDescriptionString), {moves, price}));
    _priceText->setText(engine::formatShown("{0:N0}", {price}));
    auto event = Event("out_of_moves_dialog");
    event.AddParameter("sku_id", "Moves")
        .AddParameter("sku_amount", OutOfMovesController::movesForCoins)
        .AddParameter("sku_cost", price);
    Kestrova::TillwickShared::UI::AddLevelParameters(event);
    event.Send();
    const auto* ads = AM::Find<IAdsFeature>();
    // Without the ads feature, or without a video ready for this place, only the purchase is
    // offered.
    rewardedVideoButton->node().setActive(ads && ads->CanShowRewardedVideo("OutOfMoves"));
}

void OutOfMovesPopup::BuyMoves() {
    // A tap that comes when the window is no longer showing must not buy again.
    if (!IsShowing()) return;
    Sound::Play(Sound::AudioIndex::level_loading);
    if (OutOfMovesController::BuyMoves()) {
        Hide(false);
    } else if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        // A missing price leads here too, not just too few coins. The window isn't hidden, so the
        // offer still stands afterwards.
        popups->ShowStore("out_of_moves");
    }
}

// Holds a Ref because the popup may be gone by the time the video ends. The moves are given before
// that is checked, so the player gets them in either case; if the call reports no success, nothing
// is given.
engine::Task<void> OutOfMovesPopup::WatchVideo(engine::Ref<OutOfMovesPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !co_await ads->ShowRewardedVideoAsync("OutOfMoves", "OutOfMovesPopup")) co_return;
    OutOfMovesController::RewardMovesByVideo();
    if (self && self->IsShowing()) self->Hide(false);
}

void OutOfMovesPopup::OnHideButton() {
    // Keeps a second tap from failing the level once more.
    if (!IsShowing()) return;
    Hide(true);
    OutOfMovesController::ClosePopup(ScreenSource::Game);
}

}  // namespace Crossloom
