/*
 * Helpers that boosters share while they are used. They look up the level, its hint controller and
 * the player's inventory afresh on each call, so no level is stored in the asset, which outlives
 * it. The start and the end of a use are reported first to the level's controller and then through
 * the asset's own events, which are raised even when there is no level.
 */
#include "hud/boosters/a_hint.h"

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"
#include "story/api/tutorials.h"
#include "ui/api/localization.h"

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;
using Kestrova::WordPuzzle::WordPuzzleMoveResultStatus;

namespace Kestrova::TillwickShared::UI {

ENGINE_DESCRIBE(HintData) {
    FIELD(hintType);
    FIELD(hintIcon);
    FIELD(hintName);
    FIELD(hintNameKey);
    FIELD(hintDescription);
    FIELD(hintDescriptionKey);
}

// The key wins over the plain text, but that text still goes into the lookup beside it.
// `Description` follows the same rule.
std::string HintData::Name() const {
    return hintNameKey.empty() ? hintName : Localized(hintNameKey, hintName);
}

std::string HintData::Description() const {
    return hintDescriptionKey.empty() ? hintDescription : Localized(hintDescriptionKey, hintDescription);
}

}  // namespace Kestrova::TillwickShared::UI

ENGINE_DESCRIBE(AHint) {
    FIELD(_hintData);
    FIELD_AS(_speed, "Speed");
}

AHint::WordGame* AHint::Level() {
    return CurrentLevel();
}

Crossloom::HintController* AHint::Hub() {
    const WordGame* level = Level();
    return level ? level->Find<Crossloom::HintController>() : nullptr;
}

void AHint::NotifyHintUsed() {
    if (auto* hub = Hub()) hub->NotifyHintUsed(Sku(), false);
    HintUsed.raise(Sku());
}

void AHint::NotifyHintEnded() {
    if (auto* hub = Hub()) hub->NotifyHintEnded(Sku());
    HintEnded.raise(Sku());
}

// A free use passes before any service is asked. A booster that can be bought on the spot passes
// with an amount of 0; without the boosters feature, the amount alone decides. Nothing is charged
// or reserved here.
bool AHint::CanStart(SkuId sku, HintOptions options) {
    if (options.IsFree) return true;
    const auto* boosters = AM::Find<Kestrova::Tillwick::IInGameBoostersFeature>();
    const auto booster = boosters ? boosters->TryGetActiveBooster(sku) : std::nullopt;
    return (booster && booster->IsInstantBuyBooster()) ||
           AM::Get<Kestrova::Tillwick::Player>().UserInventory().GetSkuAmount(sku) >= 1;
}

// A timer of exactly zero doesn't count as running.
bool AHint::IsUnlimited(SkuId unlimitedSku) {
    const auto& inventory = AM::Get<Kestrova::Tillwick::Player>().UserInventory();
    return inventory.GetSkuTimer(unlimitedSku) > engine::TimeSpan();
}

void AHint::Charge() {
    if (WordGame* level = Level()) level->ChargePlayerUnsafe(Sku());
}

// Any status but `CellsRevealed` throws, so call this before `Charge`: then a refused move leaves
// the player's inventory as it was.
void AHint::ThrowIfRefused(const MoveResult& result, const char* moveName) {
    if (result.Status == WordPuzzleMoveResultStatus::CellsRevealed) return;
    throw engine::Error::invalidOperation(std::string("Unexpected status after the ") + moveName +
                                          " was retrieved. " + std::string(engine::enumName(result.Status)));
}

engine::Tween AHint::CompleteLevelAfter(float seconds, float delayPopup) {
    WordGame* level = Level();
    if (!level) return {};
    // The game is remembered now and compared when the time is up, because the same `WordGame` may
    // hold another game by then.
    return engine::glide::call(*level, seconds, [level, game = level->Game(), delayPopup] {
        if (level->Game() == game) level->CompleteLevel({.PopupDelay = delayPopup});
    });
}

void AHint::RefreshCoins() {
    const WordGame* level = Level();
    auto* coins = level ? level->Find<Kestrova::Tillwick::Presentation::IWordGameCoinsCounter>() : nullptr;
    if (coins) coins->UpdateCoinsText(true);
}

void AHint::CharactersCheer() {
    if (auto* characters = AM::Scene<Kestrova::Tillwick::IInGameCharacters>()) characters->ValidWordEntered();
}

Kestrova::Logging::ILogger& AHint::Logger() {
    if (!_logger)
        _logger = AM::Get<Kestrova::Logging::ILoggerFactory>().CreateLogger(std::string(type().name()));
    return *_logger;
}
