/*
 * Offers lives for coins or for a rewarded video. OnShowing notes where the popup was opened from
 * and fills in the price; that source later names the purchase and decides what closing means. A
 * purchase or a watched video ends in GoOn, which restarts a waiting level, while the hide button
 * goes to OutOfMovesController instead.
 */
#include "hud/lives/out_of_lives_popup.h"

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/level/out_of_moves.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "player/api/sku_costs.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"

namespace Crossloom {

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;
using Kestrova::Tillwick::IAdsFeature;
using Kestrova::Tillwick::IGameManager;
using Kestrova::Tillwick::Player;
using Kestrova::Tillwick::Presentation::ScreenSource;
using Marrowtap::PopupID;

ENGINE_DESCRIBE(OutOfLivesPopup) {
    FIELD(rewardedVideoButton);
    FIELD(refillButton);
    FIELD(refillText);
}

void OutOfLivesPopup::created() {
    GenericPopup::created();
    refillButton->onClick.subscribe(life(), [this] { BuyLives(); });
    // The coroutine gets a reference instead of `this`, because the popup may be gone before the
    // video ends.
    rewardedVideoButton->onClick.subscribe(life(), [this] { WatchVideo(engine::Ref(this)).forget(); });
}

void OutOfLivesPopup::OnShowing(const Kestrova::Tillwick::Presentation::OutOfLivesPopupInData* data,
                                engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    Sound::Play(Sound::AudioIndex::negative_sound);
    screenSource = data ? data->Source : ScreenSource::None;
    const auto* costs = AM::Find<Kestrova::ISkuCostProvider>();
    if (costs) refillText->setText(engine::formatShown("{0:N0}", {costs->GetCost({SkuId::RefillLives, 1})}));
    const auto* ads = AM::Find<IAdsFeature>();
    rewardedVideoButton->node().setActive(ads && ads->CanShowRewardedVideo("OutOfLives"));
}

void OutOfLivesPopup::GoOn() {
    auto* manager = AM::Find<IGameManager>();
    const auto* level = CurrentLevel();
    // The popup closes in all cases; the tests below decide just whether a level begins again.
    Hide(false);
    if (!manager || manager->CurrentGameMode() != Kestrova::Tillwick::GameMode::Word || !level ||
        !level->IsGameActive())
        return;
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        // Popups of the failed attempt would otherwise stay open over the new one.
        for (const PopupID other : {PopupID::out_of_moves, PopupID::level_failed}) {
            if (popups->HasActivePopup(other)) popups->HidePopupByID(other, true);
        }
    }
    // A transition to the mode already running, which begins the level anew.
    manager->GameModeTransition(manager->CurrentGameMode());
}

void OutOfLivesPopup::BuyLives() {
    // Ignores a second tap while the popup is on its way out.
    if (!IsShowing()) return;
    Sound::Play(Sound::AudioIndex::level_loading);
    const auto* costs = AM::Find<Kestrova::ISkuCostProvider>();
    const std::int64_t price = costs ? costs->GetCost({SkuId::RefillLives, 1}) : 0;
    const char* reason = screenSource == ScreenSource::Game ? "UsageInGame" : "UsageInLobby";
    // A price of 0 stands for an unknown one and must not give lives away. Where LivesManagerLogic
    // listens to this inventory, it answers RefillLives by filling all slots.
    const bool isBought = price > 0 && AM::Get<Player>().UserInventory().Trade(
                                           {SkuId::Coins, price}, Kestrova::SkuItem(SkuId::RefillLives, 1),
                                           {reason, "out_of_lives"});
    isBought ? GoOn() : static_cast<void>(Hide(false));
}

engine::Task<void> OutOfLivesPopup::WatchVideo(engine::Ref<OutOfLivesPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !co_await ads->ShowRewardedVideoAsync("OutOfLives", "OutOfLivesPopup")) co_return;
    // The life is granted before the popup is looked at, so it isn't lost if the popup was closed
    // during the video.
    AM::Get<Player>().AddLives(1);
    if (self && self->IsShowing()) self->GoOn();
}

void OutOfLivesPopup::OnHideButton() {
    if (!IsShowing()) return;
    Hide(true);
    // Refusing the offer is the one path that comes here: in GoOn the level continues, so it must
    // not be lost.
    OutOfMovesController::ClosePopup(screenSource);
}

}  // namespace Crossloom
