#pragma once

#include <string>

#include "engine/base/event.h"
#include "engine/draw/text.h"
#include "engine/scene/routine.h"
#include "hud/api/boosters.h"
#include "hud/api/level_screen.h"
#include "level/a_game.h"

namespace Kestrova::TillwickShared::Game {
class WordGame;
}
namespace Kestrova::TillwickShared::UI {
class UIHintLayout;
}

namespace Crossloom {

// Where the boosters of a level meet. It passes on their beginnings and ends, and knows whether one of them waits for
// the player's choice: the hammer for a cell, the magic wand for a letter of the wheel. While nobody does anything, it
// lets a booster's button wave. A tap on a found word tells what the word means.
class HintController final : public engine::Component {
    ENGINE_TYPE(HintController, engine::Component)

public:
    using SkuId = Kestrova::SkuId;
    using HintOptions = Kestrova::Tillwick::HintOptions;
    // Those who see definitions in Chinese.
    static constexpr int WORD_DEFINITION_SEGMENT = 512;

    engine::Event<int, int> WordGridCellLicked;  // row, column
    engine::Event<SkuId, bool> HintUsed;         // with whether others are unlocked by it
    engine::Event<SkuId> HintEnded;
    engine::Event<> HintCanceled;

    bool PlayerSelectingHammerHint() const { return _playerSelectingHammerHint; }
    bool PlayerSelectingMagicWandHint() const { return _playerSelectingMagicWandHint; }
    bool IfHintUsing() const { return _playerSelectingHammerHint || _playerSelectingMagicWandHint; }
    float TNTDelay() const { return _tntDelay; }  // between the cells of an explosion, in seconds

    // The bar of the level; none when its view hasn't got one.
    Kestrova::TillwickShared::UI::UIHintLayout* HintLayout() const;

    void NotifyHintUsed(SkuId sku, bool unlockHints);
    void NotifyHintEnded(SkuId sku);
    // Begins a choice, or calls off the one that is on.
    void TogglePlayerSelectingHint(HintOptions options);
    void EndPlayerSelectingHint(bool canceled);
    void TogglePlayerSelectingMagicWandHint(HintOptions options);
    void EndPlayerSelectingMagicWandHint(bool canceled);
    void EndPlayerSelectedHint();
    void SetWheelLettersOverToolTip();
    void HighlightRandomHint();
    void OnWordGridCellClicked(int row, int column);

    void created() override;
    void enabled() override;

private:
    using WordDefinitionDto = Kestrova::Tillwick::WordDefinitionDto;

    void LiftWheelLetters(const std::string& layer, int order);
    engine::Routine WaveWhileIdle();
    void CheckOutOfBoosters();
    void ShowDefinition(int row, int column);
    void SetupDefinitionPopup(const WordDefinitionDto& definition);
    void SetupDefinitionPopup(const std::string& header, const std::string& text);
    void ShowDefinitionPopupChinese(const std::string& header, const std::string& text,
                                    const std::string& alternative);

    engine::Ref<Kestrova::TillwickShared::Game::WordGame> WordGame;
    engine::Ref<Kestrova::Tillwick::Presentation::IUIHintLayout> _hintLayout;
    float _timerToShowHint = 12;
    float _tntDelay = 0.07f;
    bool _playerSelectingHammerHint = false, _playerSelectingMagicWandHint = false;
};

// How many words beside those of the board the player has found.
class ExtraWords final : public engine::Component, public IExtraWords {
    ENGINE_TYPE(ExtraWords, engine::Component)

public:
    void SetNumExtraWordsFound(int count) override { extraWordsText->setText(std::to_string(count)); }

private:
    engine::Ref<engine::Text> extraWordsText;
};

}  // namespace Crossloom
