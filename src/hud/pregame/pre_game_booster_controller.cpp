/*
 * Keeps the player's choice of boosters for the next level and starts them when it begins. Init
 * loads the boosters and must run first; picks then go into _picks by SKU, and a pick of something
 * the player lacks can lead to an offer instead. GameStartedHandler starts the picked ones and
 * counts them, and their end events count down to one completed message. That message is also sent
 * when there is nothing to start, so whoever waits for it is not left hanging.
 */
#include "hud/pregame/pre_game_booster_controller.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/scene/node.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "hud/boosters/creature_hints.h"
#include "hud/boosters/magic_wand_hint.h"
#include "hud/boosters/pre_game_holder.h"
#include "hud/pregame/start_level_popups.h"
#include "level/plugins/save_plugin.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "store/api/boosters_purchasing.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova::TillwickShared::Controllers::PreGameBoosters {

using Tillwick::AM;
using Tillwick::CurrentLevel;
using Tillwick::PreGameBoostersDataHolderComponent;

namespace {

constexpr SkuId allBoosters[] = {SkuId::Pecker, SkuId::Ant, SkuId::PreGameFireworks, SkuId::PreGameMagicWand};

bool IsDailyChase() {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    return manager && manager->IsDailyChaseActive();
}

const PlayerInventory& Inventory() {
    return AM::Get<Tillwick::Player>().UserInventory();
}

// Also one that he has for a while.
bool IsHeld(SkuId sku) {
    return Inventory().Contains(sku) ||
           Inventory().Contains(PreGameBoosterController::GetUnlimitedHintType(sku));
}

}  // namespace

void PreGameBoosterController::Init() {
    // Without clearing, a second Init would list the boosters twice, and GameStartedHandler would
    // start them twice.
    _boosters.clear();
    _picks.clear();
    _activePregameBoostersCount = 0;
    for (const char* name : {"pecker", "ant", "pre_game_fireworks", "pre_game_magic_wand"}) {
        auto* booster = engine::findDataAsset<AHint>(std::string("hud/boosters/") + name);
        if (!booster) continue;
        // The subscription is kept beside its booster, so both leave the list together. The event
        // counts as an end whoever started the booster.
        _boosters.push_back({booster, booster->HintEnded.subscribe([this](SkuId) { OnHintEnded(); })});
    }
    // Kept out of _boosters: Find does not return it, and it takes no part in the count at the
    // start of a level.
    _beetleBooster = engine::findDataAsset<AHint>("hud/boosters/beetle");
}

bool PreGameBoosterController::IsPreGameBoostersReady() {
    return IsPlayerIn(Tillwick::GetPregameBoostersSegments);
}

Tillwick::IBeetleHint* PreGameBoosterController::Beetle() const {
    // Null if the asset was not found or is of another kind.
    return dynamic_cast<Tillwick::IBeetleHint*>(_beetleBooster.get());
}

SkuId PreGameBoosterController::GetUnlimitedHintType(SkuId sku) {
    switch (sku) {
        case SkuId::Ant:
            return SkuId::AntUnlimited;
        case SkuId::Pecker:
            return SkuId::PeckerUnlimited;
        case SkuId::PreGameMagicWand:
            return SkuId::PreGameMagicWandUnlimited;
        case SkuId::PreGameFireworks:
            return SkuId::PreGameFireworksUnlimited;
        default:
            // Other SKUs have no unlimited form here.
            return SkuId::None;
    }
}

AHint* PreGameBoosterController::Find(SkuId sku) const {
    const auto found = std::ranges::find_if(
        _boosters, [&](const Loaded& loaded) { return loaded.booster && loaded.booster->Sku() == sku; });
    return found == _boosters.end() ? nullptr : found->booster.get();
}

// Choices -----------------------------------------------------------------------------------------------------------

bool PreGameBoosterController::PreGameBoostersPick(SkuId sku, bool wanted, PurchaseCallback purchased,
                                                   bool skipPopup) {
    // During a daily chase the picks stay untouched, even when the call is meant to drop one.
    if (IsDailyChase()) return false;
    if (!wanted) {
        _picks[sku] = false;
        return false;
    }
    // One piece is enough, or time left on the unlimited form. Nothing is taken from the inventory
    // here; the pick is just noted.
    if (Inventory().GetSkuAmount(sku) >= 1 ||
        Inventory().GetSkuTimer(GetUnlimitedHintType(sku)) > engine::TimeSpan()) {
        _picks[sku] = true;
        return true;
    }
    // From here on the player has nothing to use. The result is false whatever is offered, and
    // _picks is not changed, so a purchase needs a new pick.
    const AHint* booster = Find(sku);
    const auto* costs = AM::Find<Tillwick::SkuCostProvider>();
    const Tillwick::SkuCost* cost = costs ? costs->TryGetCostInfo(sku) : nullptr;
    if (!booster || !cost) {
        engine::logError("SKU not presented in dictionary");
    } else if (auto* packs = AM::Find<Tillwick::IBoostersPurchasingFeature>();
               !skipPopup &&
               !(packs && packs->TryOffer(sku, booster->Data().Name(), booster->Data().Description()))) {
        // Comes last: skipPopup prevents it, and so does a purchasing feature that has made its
        // own offer. In that case `purchased` is not passed on.
        ShowBuyBoosterPopup(booster->Data(), *cost, std::move(purchased));
    }
    return false;
}

void PreGameBoosterController::ShowBuyBoosterPopup(const UI::HintData& data, const Tillwick::SkuCost& cost,
                                                   PurchaseCallback purchased) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    popups->Show(PopupID::booster_buy,
                 UI::BuyBoostersByCoinsPopupInData{data.hintIcon, cost, data, "", std::move(purchased)},
                 {"booster_buy", false, "PreGameBoostersPick", "icon_clicked"});
}

bool PreGameBoosterController::OfferChoice(Tillwick::Presentation::ScreenSource source, bool canBeClosed,
                                           std::function<void()> closed) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // At least one booster must be held, by the piece or for a time. On this false `closed` is not
    // called, so the caller has to go on by itself.
    if (!popups || !IsPreGameBoostersReady() || std::ranges::none_of(allBoosters, IsHeld) ||
        !Tillwick::IsPlayerIn(Tillwick::StartGamePopupEnabledSegments))
        return false;
    return popups->Show(PopupID::play_game_pboosters,
                        Tillwick::Presentation::StartLevelPreGameBoosterPopupInData{source, canBeClosed, 1},
                        {"play_game_pboosters", false, "PreGameBoosterController", "auto_opened"},
                        {.Closed = [closed = std::move(closed)](bool, const std::any&) {
                            if (closed) closed();
                        }});
}

void PreGameBoosterController::ActivateUnlimitedPregameBoosters() {
    // Goes by what is held, single pieces included, and drops the pick of a booster that is not
    // held, so it overrides earlier choices.
    for (const SkuId sku : allBoosters) PreGameBoostersPick(sku, IsHeld(sku));
}

bool PreGameBoosterController::IsPreGameBoosterActivated(SkuId sku) const {
    const auto pick = _picks.find(sku);
    // An SKU that was not asked about before counts as not picked.
    return pick != _picks.end() && pick->second;
}

// In the level ------------------------------------------------------------------------------------------------------

void PreGameBoosterController::SendCompleted() {
    Messaging::Messenger::Send(Tillwick::PreGameBoostersCompletedMessage());
}

void PreGameBoosterController::GameStartedHandler() {
    // Left over from a level that ended early, the count would keep the new one from reaching zero
    // at the right time.
    _activePregameBoostersCount = 0;
    const auto* level = CurrentLevel();
    const bool isRestored = level && level->Game() && Tillwick::IsGameRestored(*level->Game());
    // Neither a daily chase nor a restored game starts boosters, but the completed message is
    // still due.
    if (IsDailyChase() || isRestored) return SendCompleted();
    const auto* holder = AM::Scene<PreGameBoostersDataHolderComponent>();
    // Checked as a whole here, because InitBooster uses the holder and its links without a test.
    if (!holder || !holder->CheckAllLinks()) {
        engine::logError("Pre-game booster links holder is null or have missed links");
        return SendCompleted();
    }
    std::vector<AHint*> chosen;
    for (const Loaded& loaded : _boosters) {
        if (loaded.booster && IsPreGameBoosterActivated(loaded.booster->Sku()))
            chosen.push_back(loaded.booster.get());
    }
    // Counted first: one that has nothing to do ends inside its call.
    _activePregameBoostersCount = static_cast<int>(chosen.size());
    if (chosen.empty()) return SendCompleted();
    // With two chosen, the count is 2. If the first ends inside Use it falls to 1, and the end of
    // the second brings it to 0 and sends the message once. Counting along the way would have
    // reached 0 after the first.
    for (AHint* booster : chosen) {
        if (!engine::guarded("Pre-game booster", [&] {
                InitBooster(*booster);
                booster->Use();
            })) {
            // A booster that failed is counted as ended; otherwise the count would stay above zero
            // and the level would wait for it. It is not reported as used.
            OnHintEnded();
            continue;
        }
        // Sent after Use has returned, so if the last booster ends inside Use, this comes after
        // the completed message.
        Messaging::Messenger::Send(Tillwick::BoosterUsedMessage(booster->Sku()));
    }
}

// Needs the holder that GameStartedHandler has checked. Ants and the woodpecker get their scene
// objects through InitHint and skip Init, while the others go through Init.
void PreGameBoosterController::InitBooster(AHint& booster) {
    const auto& holder = *AM::Scene<PreGameBoostersDataHolderComponent>();
    if (auto* ants = dynamic_cast<AntHint*>(&booster)) {
        // The left and right points give the x limits, the top and bottom ones the y limits.
        ants->InitHint(*holder.AntsParent(),
                       {holder.LeftSpawnPoint()->position().x, holder.RightSpawnPoint()->position().x,
                        holder.TopSpawnPoint()->position().y, holder.BottomSpawnPoint()->position().y});
    } else if (auto* pecker = dynamic_cast<WoodpeckerHint*>(&booster)) {
        pecker->InitHint(holder.WoodpeckerBoosterGO());
    } else {
        booster.Init();
        // The wand needs both calls, Init first.
        if (auto* wand = dynamic_cast<PreGameMagicWandHint*>(&booster)) wand->InitHint();
    }
}

void PreGameBoosterController::OnHintEnded() {
    // The test for zero lets through ends that belong to no level start, such as that of a
    // woodpecker used when the moves are out. Without it the count would go below zero.
    if (_activePregameBoostersCount > 0 && --_activePregameBoostersCount == 0) SendCompleted();
}

// Starts the woodpecker outside the choice: it looks at neither picks nor inventory, adds nothing
// to the count and sends no message about its use.
void PreGameBoosterController::WoodpeckerUsedOutOfMoves() {
    // If Find returns null the cast gives null too, so one check below covers a booster that was
    // not loaded and one of another type.
    auto* pecker = dynamic_cast<WoodpeckerHint*>(Find(SkuId::Pecker));
    const auto* holder = AM::Scene<PreGameBoostersDataHolderComponent>();
    if (!pecker || !holder || !holder->WoodpeckerBoosterGO()) return;
    holder->WoodpeckerBoosterGO()->setActive(true);
    pecker->InitHint(holder->WoodpeckerBoosterGO());
    pecker->Use();
}

}  // namespace Kestrova::TillwickShared::Controllers::PreGameBoosters
