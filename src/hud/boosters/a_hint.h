#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/api/logging.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/tween.h"
#include "hud/api/boosters.h"
#include "puzzle/api/word_puzzle_moves.h"

namespace Crossloom {
class HintController;
}
namespace Kestrova::TillwickShared::Game {
class WordGame;
}

// Whether a booster may be used now, and whether that costs the player anything.
ENGINE_ENUM(BoosterAvailability, int, Unavailable, NoChargeRequired, ChargeRequired)

// A booster of word levels: how it is presented, and what it does. There is one of each kind for all levels, in a file of
// its own, so it never keeps what belongs to a level.
//
// Each use goes the same way: the puzzle chooses and reveals the cells, the player is charged for it, the board shows the
// letters, and `End` lets the next booster begin. A use that the puzzle refuses costs nothing.
class AHint : public engine::DataAsset {
    ENGINE_TYPE(AHint, engine::DataAsset)

public:
    using HintData = Kestrova::TillwickShared::UI::HintData;
    using HintOptions = Kestrova::Tillwick::HintOptions;
    using SkuId = Kestrova::SkuId;

    engine::Event<SkuId> HintUsed, HintEnded;

    const HintData& Data() const { return _hintData; }
    SkuId Sku() const { return _hintData.hintType; }
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    bool IsAbleToUse() const { return _isAbleToUse; }
    void SetIsAbleToUse(bool able) { _isAbleToUse = able; }

    // The player owns one, can buy it on the spot, or needn't pay.
    static bool CanStart(SkuId sku, HintOptions options);

    // When its button appears in a level, and when that goes.
    virtual void Init() {}
    virtual void DeInit() {}
    virtual void Use(HintOptions options = {}) = 0;
    virtual void End() { NotifyHintEnded(); }

protected:
    using WordGame = Kestrova::TillwickShared::Game::WordGame;
    using MoveResult = Kestrova::WordPuzzle::WordPuzzleMoveResult;

    // None outside a level.
    static WordGame* Level();
    static Crossloom::HintController* Hub();

    void NotifyHintUsed();
    void NotifyHintEnded();
    bool CanStart(HintOptions options) const { return CanStart(Sku(), options); }
    // Free while the player's unlimited item runs.
    static bool IsUnlimited(SkuId unlimitedSku);
    void Charge();
    // Throws when the puzzle has refused the move.
    static void ThrowIfRefused(const MoveResult& result, const char* moveName);
    // For a board that is full now. Does nothing when another level has begun by then.
    static engine::Tween CompleteLevelAfter(float seconds, float delayPopup);
    static void RefreshCoins();
    static void CharactersCheer();

    Kestrova::Logging::ILogger& Logger();

private:
    HintData _hintData;
    float _speed = 1;
    bool _isAbleToUse = true;
    std::unique_ptr<Kestrova::Logging::ILogger> _logger;
};
