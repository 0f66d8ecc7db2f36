#include "hud/level/moves.h"

#include <cstdlib>

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/popups/level_event.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "player/api/sku_costs.h"
#include "puzzle/api/level_plugins.h"
#include "ui/api/audio.h"
#include "ui/api/localization.h"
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

namespace {

void ShowIfThereIsAVideo(const engine::Ref<engine::Button>& button, const char* placement) {
    const auto* ads = AM::Find<IAdsFeature>();
    if (button) button->node().setActive(ads && ads->CanShowRewardedVideo(placement));
}

}  // namespace

// The counter -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(MovesController) {
    FIELD(ExtraMovesToCoinsAnimationStarted);
    FIELD(movesCounterSceneNode);
    FIELD(_moveBalance);
    FIELD(movesToHideCounter);
}

void MovesController::created() {
    AM::Get<Player>().UserInventory().ItemChanged.subscribe(
        life(), [](const Kestrova::SkuItemChangedEventArgs& change) {
            auto* level = CurrentLevel();
            if (change.Sku == SkuId::Moves && level && level->Game()) {
                level->AddMoves(
                    static_cast<int>(std::min<std::int64_t>(std::abs(change.SkuAmountDelta), 1000)));
            }
        });
}

void MovesController::SetMovesText(int moves) {
    movesCounterSceneNode->setActive(moves < movesToHideCounter);
    _moveBalance->setText(std::to_string(moves));
}

void MovesController::DisableMoves() {
    movesCounterSceneNode->setActive(false);
}

// What can be had ---------------------------------------------------------------------------------------------------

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
    ++level->OutOfMovesCounter;
    return true;
}

void OutOfMovesController::RewardMovesByVideo() {
    AM::Get<Player>().UserInventory().Add(Kestrova::SkuItem(SkuId::Moves, movesForVideo),
                                          {"UsageInGame", "out_of_moves"});
}

void OutOfMovesController::ClosePopup(ScreenSource source) {
    if (source != ScreenSource::Game) return;
    if (auto* level = CurrentLevel()) level->FailLevel();
}

// Out of moves ------------------------------------------------------------------------------------------------------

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
    auto event = GetEventBuilder(AM::Find<Kestrova::Analytics::IAnalyticsProvider>(), "out_of_moves_dialog");
    event.AddParameter("sku_id", "Moves")
        .AddParameter("sku_amount", OutOfMovesController::movesForCoins)
        .AddParameter("sku_cost", price);
    Kestrova::TillwickShared::UI::AddLevelParameters(event);
    event.Send();
    ShowIfThereIsAVideo(rewardedVideoButton, "OutOfMoves");
}

void OutOfMovesPopup::BuyMoves() {
    if (!IsShowing()) return;
    Sound::Play(Sound::AudioIndex::level_loading);
    if (OutOfMovesController::BuyMoves()) {
        Hide(false);
    } else if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->ShowStore("out_of_moves");
    }
}

engine::Task<void> OutOfMovesPopup::WatchVideo(engine::Ref<OutOfMovesPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !co_await ads->ShowRewardedVideoAsync("OutOfMoves", "OutOfMovesPopup")) co_return;
    OutOfMovesController::RewardMovesByVideo();
    if (self && self->IsShowing()) self->Hide(false);
}

void OutOfMovesPopup::OnHideButton() {
    if (!IsShowing()) return;
    Hide(true);
    OutOfMovesController::ClosePopup(ScreenSource::Game);
}

// Out of lives ------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(OutOfLivesPopup) {
    FIELD(rewardedVideoButton);
    FIELD(refillButton);
    FIELD(refillText);
}

void OutOfLivesPopup::created() {
    GenericPopup::created();
    refillButton->onClick.subscribe(life(), [this] { BuyLives(); });
    rewardedVideoButton->onClick.subscribe(life(), [this] { WatchVideo(engine::Ref(this)).forget(); });
}

void OutOfLivesPopup::OnShowing(const Kestrova::Tillwick::Presentation::OutOfLivesPopupInData* data,
                                engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    Sound::Play(Sound::AudioIndex::negative_sound);
    screenSource = data ? data->Source : ScreenSource::None;
    const auto* costs = AM::Find<Kestrova::ISkuCostProvider>();
    if (costs) refillText->setText(engine::formatShown("{0:N0}", {costs->GetCost({SkuId::RefillLives, 1})}));
    ShowIfThereIsAVideo(rewardedVideoButton, "OutOfLives");
}

void OutOfLivesPopup::GoOn() {
    auto* manager = AM::Find<IGameManager>();
    const auto* level = CurrentLevel();
    Hide(false);
    if (!manager || manager->CurrentGameMode() != Kestrova::Tillwick::GameMode::Word || !level ||
        !level->IsGameActive())
        return;
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        for (const PopupID other : {PopupID::out_of_moves, PopupID::level_failed}) {
            if (popups->HasActivePopup(other)) popups->HidePopupByID(other, true);
        }
    }
    manager->GameModeTransition(manager->CurrentGameMode());
}

void OutOfLivesPopup::BuyLives() {
    if (!IsShowing()) return;
    Sound::Play(Sound::AudioIndex::level_loading);
    const auto* costs = AM::Find<Kestrova::ISkuCostProvider>();
    const std::int64_t price = costs ? costs->GetCost({SkuId::RefillLives, 1}) : 0;
    const char* reason = screenSource == ScreenSource::Game ? "UsageInGame" : "UsageInLobby";
    const bool isBought = price > 0 && AM::Get<Player>().UserInventory().Trade(
                                           {SkuId::Coins, price}, Kestrova::SkuItem(SkuId::RefillLives, 1),
                                           {reason, "out_of_lives"});
    isBought ? GoOn() : static_cast<void>(Hide(false));
}

engine::Task<void> OutOfLivesPopup::WatchVideo(engine::Ref<OutOfLivesPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !co_await ads->ShowRewardedVideoAsync("OutOfLives", "OutOfLivesPopup")) co_return;
    AM::Get<Player>().AddLives(1);
    if (self && self->IsShowing()) self->GoOn();
}

void OutOfLivesPopup::OnHideButton() {
    if (!IsShowing()) return;
    Hide(true);
    OutOfMovesController::ClosePopup(screenSource);
}

// Level failed ------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelFailedPopup) {
    FIELD(_yesButton);
}

void LevelFailedPopup::created() {
    GenericPopup::created();
    _yesButton->onClick.subscribe(life(), [this] { PlayOn(); });
}

void LevelFailedPopup::PlayOn() {
    if (!IsShowing()) return;
    const auto* level = CurrentLevel();
    if (level && !level->CanUserPlayLevel()) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            popups->Show(PopupID::out_of_lives,
                         Kestrova::Tillwick::Presentation::OutOfLivesPopupInData{ScreenSource::Game},
                         {"out_of_lives", false, "LevelFailed::PlayOn", ""});
        }
        return;
    }
    Hide(false);
    if (auto* manager = AM::Find<IGameManager>())
        manager->GameModeTransition(Kestrova::Tillwick::GameMode::Word);
}

void LevelFailedPopup::OnHideButton() {
    using Kestrova::Tillwick::GameMode;
    if (!IsShowing()) return;
    auto* manager = AM::Find<IGameManager>();
    const bool isInLevel = manager && manager->CurrentGameMode() == GameMode::Word;
    if (isInLevel) {
        auto event = GetEventBuilder(AM::Find<Kestrova::Analytics::IAnalyticsProvider>(), "end_level_lobby");
        Kestrova::TillwickShared::UI::AddLevelParameters(event);
        event.Send();
    }
    Hide(true);
    if (!isInLevel) return;
    const bool isSeasonal = manager->PreviousGameMode() == GameMode::SeasonRoom;
    manager->GameModeTransition(isSeasonal ? GameMode::SeasonRoom : GameMode::Vistas);
}

// Leaving a level ---------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(QuitGamePopup) {
    FIELD(_quitButton);
    FIELD(_keepButton);
    FIELD(_iconText);
}

void QuitGamePopup::created() {
    GenericPopup::created();
    _quitButton->onClick.subscribe(life(), [this] { Quit(); });
    _keepButton->onClick.subscribe(life(), [this] { OnHideButton(); });
}

void QuitGamePopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isLeft = false;
    const auto* lives = AM::Find<Kestrova::Tillwick::Presentation::ILivesManagerLogic>();
    _iconText->setActive(lives && !lives->IsUnlimitedLives());
}

void QuitGamePopup::Quit() {
    if (!IsShowing()) return;
    _isLeft = true;
    auto* level = CurrentLevel();
    if (level && level->Game()) {
        auto event = GetEventBuilder(AM::Find<Kestrova::Analytics::IAnalyticsProvider>(), "quit_game");
        event.AddParameter("level_df", Kestrova::Tillwick::GetConfig(*level->Game()).Difficulty());
        Kestrova::TillwickShared::UI::AddLevelParameters(event);
        event.Send();
    }
    Hide(false);
    const auto* manager = AM::Find<IGameManager>();
    if (level)
        level->QuitLevel(manager && manager->PreviousGameMode() == Kestrova::Tillwick::GameMode::SeasonRoom);
}

void QuitGamePopup::OnHiding() {
    GenericPopup::OnHiding();
    const auto* level = CurrentLevel();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // The level can't go on without more moves.
    if (!_isLeft && popups && level && level->IsLevelInProgress() && level->Game()->TurnsLeft() < 1)
        popups->Show(PopupID::out_of_moves, {}, {"out_of_moves", false, "OutOfLives::RemainingMoves<=0", ""});
}

// Words -------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(ExtraMovesPopup) {
    FIELD(wordsText);
}

void ExtraMovesPopup::OnShowing(const ExtraMovesPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (data) LoadWords(data->Words);
}

void ExtraMovesPopup::LoadWords(const std::vector<std::string>& words) {
    std::string lines;
    for (std::size_t i = 0; i < words.size(); ++i) lines += std::to_string(i + 1) + ". " + words[i] + "\n";
    wordsText->setText(lines);
}

}  // namespace Crossloom
