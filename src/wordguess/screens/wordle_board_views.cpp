/*
 * Draws the letters of the board and the keys of its keyboard. A cell keeps its state and letter
 * apart from what is on show: SetState can store them silently, and UpdateView paints them later,
 * in the middle of a turn or at the blow of the hammer. A key instead ranks the states it is given
 * and changes its look only for a higher one or for a reset. Both report presses through the
 * callback given to Init.
 */
#include "wordguess/screens/wordle_board_views.h"

#include "engine/assets/assets.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace glide = engine::glide;

namespace Kestrova::Wordle {

namespace {

std::string LetterText(char16_t letter) {
    return engine::toUtf8(std::u16string_view(&letter, 1));
}

const engine::Color darkLetter = engine::Color::fromBytes(0x4A, 0x2C, 0x16),
                    brightLetter = engine::Color::white();

}  // namespace

ENGINE_DESCRIBE(WordleWordCellView) {
    FIELD(_fillImage);
    FIELD(_cellText);
    FIELD(_initialColor);
    FIELD(_onProcessColor);
    FIELD(_existInThisPlaceColor);
    FIELD(_existNotInThisPlaceColor);
    FIELD(_notExistColor);
    FIELD(_cellButton);
    FIELD(_notSelectableCover);
    FIELD(hammerAnimation);
}

void WordleWordCellView::created() {
    // Subscribed here, while Init only swaps the listener, so a cell can be given another index or
    // listener without answering a press twice.
    _cellButton->onClick.subscribe(life(), [this] {
        if (_selectionListener) _selectionListener(_cellIndex);
    });
}

void WordleWordCellView::Init(int attemptIndex, int cellIndex, std::function<void(int)> selectionListener) {
    _attemptIndex = attemptIndex;
    _cellIndex = cellIndex;
    _selectionListener = std::move(selectionListener);
}

void WordleWordCellView::SetState(WordleCharState state, char16_t key, bool updateNow) {
    // Must be worked out before the fields are overwritten. Going from blank to 'a' in
    // OnProcessState gives the little bounce; erasing the 'a', or replacing it by 'b', doesn't.
    const bool isTyped =
        updateNow && _currentKey == u' ' && key != u' ' && state == WordleCharState::OnProcessState;
    _currentState = state;
    _currentKey = key;
    // Until UpdateView runs the cell goes on showing its former state, which lets TurnOver and
    // ShowHammerAnimation reveal the new one.
    if (!updateNow) return;
    UpdateView();
    if (isTyped) glide::punchScale(_fillImage->node(), {0.12f, 0.12f, 0}, 0.18f, 1, 0);
}

void WordleWordCellView::UpdateView() {
    const auto show = [this](const engine::AssetPtr<engine::Sprite>& sprite, char16_t key, bool isScored) {
        _fillImage->setSprite(sprite);
        _cellText->setText(LetterText(key));
        _cellText->setColor(isScored ? brightLetter : darkLetter);
    };
    switch (_currentState) {
        case WordleCharState::InitialState:
            // Drawn blank whatever key is stored.
            return show(_initialColor, u' ', false);
        case WordleCharState::OnProcessState:
            return show(_onProcessColor, _currentKey, false);
        case WordleCharState::NonExist:
            return show(_notExistColor, _currentKey, true);
        case WordleCharState::ExistNotInThisPlace:
            return show(_existNotInThisPlaceColor, _currentKey, true);
        case WordleCharState::ExistInThisPlace:
            return show(_existInThisPlaceColor, _currentKey, true);
    }
}

void WordleWordCellView::TurnOver(float delay, std::function<void()> turned) {
    constexpr float half = 0.14f;
    engine::Node& side = _fillImage->node();
    // A turn cut short may leave the cell squeezed, say at a height of 0.4, so the scale is put
    // back before the new one starts.
    _movement.kill();
    side.setLocalScale({1, 1, 1});
    _movement = glide::sequence();
    // With a delay of 0.2 the cell is flat at 0.34, where the picture changes unseen, and at full
    // height again at 0.48.
    _movement.append(glide::scaleY(side, 0, half).delay(delay).ease(engine::Ease::InQuad))
        .append([self = engine::Ref(this), turned = std::move(turned)] {
            if (!self) return;
            self->UpdateView();
            if (turned) turned();
        })
        .append(glide::scaleY(side, 1, half).ease(engine::Ease::OutBack));
}

void WordleWordCellView::SetSelectableView(bool isSelectable) {
    _notSelectableCover->setActive(!isSelectable);
    // An uncovered cell that already holds a letter still can't be pressed. The stored key counts
    // here, not the text on show.
    _cellButton->setInteractable(isSelectable && _currentKey == u' ');
}

void WordleWordCellView::SetNormalView() {
    _notSelectableCover->setActive(false);
    _cellButton->setInteractable(false);
}

void WordleWordCellView::ShowHammerAnimation() {
    engine::Node& hammer = *hammerAnimation;
    hammer.setActive(true);
    hammer.setLocalEuler({0, 0, -50});
    glide::sequence()
        .append(glide::rotateLocal(hammer, {0, 0, 25}, 0.25f).ease(engine::Ease::InBack))
        .append([self = engine::Ref(this)] {
            if (!self) return;
            // The blow lands here, with the hammer at 25 degrees, and paints what an earlier
            // SetState has left unshown.
            self->UpdateView();
            glide::punchScale(self->_fillImage->node(), {0.25f, 0.25f, 0}, 0.3f, 2, 0.5f);
        })
        .append(glide::rotateLocal(hammer, {0, 0, -30}, 0.2f))
        .append([node = hammerAnimation] {
            if (node) node->setActive(false);
        });
}

}  // namespace Kestrova::Wordle

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WordleWordKeyView) {
    FIELD(_button);
    FIELD(_image);
    FIELD(_label);
    FIELD(_initial);
    FIELD(_existInThisPlace);
    FIELD(_existNotInThisPlace);
    FIELD(_nonExist);
}

void WordleWordKeyView::Init(int keyLine, std::function<void(char16_t)> pressed) {
    _keyLine = keyLine;
    // Each call adds a subscription, so a key should get Init once. The callback is called
    // unchecked and must not be empty; it receives the symbol the key has when pressed, not the
    // one it had at Init.
    _button->onClick.subscribe(life(), [this, pressed = std::move(pressed)] { pressed(_symbol); });
}

void WordleWordKeyView::SetState(WordleCharState state, char16_t symbol) {
    _symbol = symbol;
    _label->setText(engine::toUtf8(std::u16string_view(&symbol, 1)));
    // The order of WordleCharState serves as a rank, so reordering the enum changes which state
    // wins. Equal or lower ones are dropped, though the label above has already been renewed.
    // InitialState always gets through, which is how a key is reset.
    if (state != WordleCharState::InitialState && state <= _state) return;
    _state = state;
    const bool isScored = state >= WordleCharState::NonExist;
    // Remembered but not painted, so the key keeps the look it had.
    if (state == WordleCharState::OnProcessState) return;
    _image->setSprite(state == WordleCharState::InitialState          ? _initial
                      : state == WordleCharState::NonExist            ? _nonExist
                      : state == WordleCharState::ExistNotInThisPlace ? _existNotInThisPlace
                                                                      : _existInThisPlace);
    _label->setColor(isScored ? engine::Color::white() : engine::Color::fromBytes(0x4A, 0x2C, 0x16));
}

}  // namespace Kestrova::Tillwick
