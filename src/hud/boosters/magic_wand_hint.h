#pragma once

#include <functional>
#include <vector>

#include "effects/base_effect.h"
#include "hud/boosters/a_hint.h"

namespace Crossloom {
class WordBoardCell;
}
namespace Kestrova::Tillwick::Presentation {
class LetterUI;
}

// Reveals a letter wherever it stands on the board. The player chooses it on the wheel.
class MagicWandHint : public AHint {
    ENGINE_TYPE(MagicWandHint, AHint)

public:
    using LetterUI = Kestrova::Tillwick::Presentation::LetterUI;
    using Cells = std::vector<engine::Ref<Crossloom::WordBoardCell>>;
    using RevealCallback = std::function<void()>;
    // Listeners let stars fly to the cells and call back when they arrive; only the first call counts. Without any
    // listener the letters show at once.
    engine::Event<const RevealCallback&, const Cells&> AnimStartEvent;

    void Init() override { AnimStartEvent.clear(); }
    void Use(HintOptions options = {}) override;
    void End() override;
    // The level's screen goes: what is still to come doesn't.
    void KillAndClear();
    // Those of the wheel that stand on a hidden square.
    static std::vector<LetterUI*> LettersToReveal();

protected:
    void PlayOn(LetterUI& letter);

    bool _isPreGameBooster = false;

private:
    BoosterAvailability GetBoosterAvailability() const;
    void WaitForLetter();
    void StopWaiting() { _letters.clear(); }
    void Reveal(const MoveResult& result);
    static void CancelSelection();

    std::vector<engine::Subscription> _letters;
    engine::Tween _completeDelay, _endDelay;
};

// Chooses its letter by itself at the start of a level: the wand flies to the wheel, which turns, and then sends stars
// from one of its letters.
class PreGameMagicWandHint final : public MagicWandHint {
    ENGINE_TYPE(PreGameMagicWandHint, MagicWandHint)

public:
    // Takes over the effects of the wand's button. After `Init`, in each level.
    void InitHint();
    void Use(HintOptions options = {}) override;
    void End() override { NotifyHintEnded(); }

private:
    // Any that reveals something; none when there is no such letter.
    static LetterUI* PickLetter();
    void DoMagic();
    void SendStars();
    void FlyStars(const RevealCallback& reveal, const Cells& cells, const engine::Ref<LetterUI>& letter);

    float moveToWheelDelay = 0, magicDelay = 0, moveToHolderDelay = 0, rotateWheelDelay = 0;
    float _starFlyDuration = 0.7f, _starFlyDelay = 3;
    engine::Ref<engine::Node> _starPrefab;
    engine::Ease _xStarEase = engine::Ease::InOutSine, _yStarEase = engine::Ease::InQuad;
    engine::Ref<Kestrova::Tillwick::BaseEffect> _moveToWheelEffect, _magicEffect, _moveToHolderEffect;
};

// Lets a star fly from a place to each of the cells, and calls back when the last one has arrived.
void FlyStarsToCells(engine::Node& starTemplate, const std::function<engine::Vec3()>& from,
                     const MagicWandHint::Cells& cells, float seconds, engine::Ease xEase, engine::Ease yEase,
                     std::vector<engine::Ref<engine::Node>>& stars, std::function<void()> arrived);
