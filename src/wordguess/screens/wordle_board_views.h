#pragma once

#include <functional>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "wordguess/api/wordle_item.h"

namespace Kestrova::Wordle {

using Tillwick::WordleCharState;

// A letter of the board.
class WordleWordCellView final : public engine::Component {
    ENGINE_TYPE(WordleWordCellView, engine::Component)

public:
    // The listener hears which cell of its row the player has chosen for the hammer.
    void Init(int attemptIndex, int cellIndex, std::function<void(int)> selectionListener);
    void SetState(WordleCharState state, char16_t key, bool updateNow);
    void UpdateView();
    void Reset() { SetState(WordleCharState::InitialState, u' ', true); }
    // Turns around after the delay and shows its state on the other side; `turned` is called when it is half way.
    void TurnOver(float delay, std::function<void()> turned);
    void SetSelectableView(bool isSelectable);
    void SetNormalView();
    void ShowHammerAnimation();
    int AttemptIndex() const { return _attemptIndex; }

    void created() override;

private:
    engine::Ref<engine::Image> _fillImage;
    engine::Ref<engine::Text> _cellText;
    engine::AssetPtr<engine::Sprite> _initialColor, _onProcessColor, _existInThisPlaceColor,
        _existNotInThisPlaceColor, _notExistColor;
    engine::Ref<engine::Button> _cellButton;
    engine::Ref<engine::Node> _notSelectableCover, hammerAnimation;

    int _attemptIndex = 0, _cellIndex = 0;
    std::function<void(int)> _selectionListener;
    WordleCharState _currentState = WordleCharState::InitialState;
    char16_t _currentKey = u' ';
    engine::Sequence _movement;
};

}  // namespace Kestrova::Wordle

namespace Kestrova::Tillwick {

// A key of the board's keyboard. It keeps the best that is known of its letter.
class WordleWordKeyView final : public engine::Component {
    ENGINE_TYPE(WordleWordKeyView, engine::Component)

public:
    void Init(int keyLine, std::function<void(char16_t)> pressed);
    void SetState(WordleCharState state, char16_t symbol);
    char16_t Symbol() const { return _symbol; }
    int KeyLine() const { return _keyLine; }

private:
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Image> _image;
    engine::Ref<engine::Text> _label;
    engine::AssetPtr<engine::Sprite> _initial, _existInThisPlace, _existNotInThisPlace, _nonExist;

    int _keyLine = 0;
    char16_t _symbol = u' ';
    WordleCharState _state = WordleCharState::InitialState;
};

}  // namespace Kestrova::Tillwick
