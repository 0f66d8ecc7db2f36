/*
 * Shows a square of the crossword: its letter, its tile, a collectable item and the effects of
 * hints. SetState is the centre: it stores the state, and ShowsTile and LetterColor derive from it
 * what may be seen. The two target states are stops on the way, since the explosion and the hammer
 * set Found later and then fire the finished event. Views are pooled, so OnGotFromPull, SetTile
 * and HighlightCell(false) also serve to take away what an earlier use left behind.
 */
#include "level/word_board_cell.h"

#include <utility>

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/api/boosters.h"
#include "level/word_game.h"
#include "ui/api/audio.h"
#include "ui/toolkit/animations_utils.h"

namespace Crossloom {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;
using Kestrova::Tillwick::ITileFeature;
using Kestrova::Tillwick::KillAndClear;
using Kestrova::Tillwick::Presentation::AnimationsUtils;
using Kestrova::Tillwick::Presentation::ICellItemView;
namespace glide = engine::glide;

ENGINE_DESCRIBE(WordBoardCell) {
    FIELD(_animatedLetterText);
    FIELD(letterText);
    FIELD(letterBackground);
    FIELD(tileBackground);
    FIELD(tileLastWordGlowController);
    FIELD(_lastWordBackground);
    FIELD(_lastWordRegularSprite);
    FIELD(_lastWordIslandSprite);
    FIELD(_lastWordIslandMaterial);
    FIELD(_tile);
    OPTIONAL(coinObject);
    OPTIONAL(shovelObject);
    OPTIONAL(glowObject);
    FIELD(_items);
    FIELD(_uiCollectableItem);
    FIELD(inGameRewardItemController);
    FIELD(_bubbleGiftItemController);
    FIELD(_dailyChaseItemController);
    FIELD(normalTextColor);
    FIELD(foundTextColor);
    FIELD(backgroundColor);
    FIELD(backgroundTextColor);
    FIELD(_tntGO);
    FIELD(_hammerGO);
    FIELD(tntAnimation);
    FIELD(hammerAnimation);
    FIELD(_bombExplosionDirector);
    FIELD(_hammerDirector);
    OPTIONAL(InitialEffect);
    OPTIONAL(StartEffect);
    OPTIONAL(EndEffect);
    OPTIONAL(WrongEffect);
    OPTIONAL(RightEffect);
    FIELD(_lastWordScale);
    OPERATION(OnClick);
    OPERATION(StartTransition);
    OPERATION(EndTransition);
    OPERATION(WrongWordEffectAnimation);
    OPERATION(RightWordEffectAnimation);
    OPERATION(SetExposed);
    OPERATION(SetFoundAlphaColorText);
    OPERATION(SetTNTFound);
}

void WordBoardCell::created() {
    _tile->Drawn.subscribe(life(), [this] { OnTileDrawn(); });
}

void WordBoardCell::started() {
    if (auto* skeleton = dynamic_cast<engine::Tintable*>(hammerAnimation.get())) skeleton->setAlpha(0);
}

void WordBoardCell::destroyed() {
    // The scale and glow loops have no end of their own, and the glow's fade-out holds a plain
    // reference to its graphic, so they must not outlive the cell.
    KillAndClear(_lastWOrsScaleTween);
    KillAndClear(_glowPulse);
    KillAndClear(_hammerTween);
    KillAndClear(_itemTween);
}

void WordBoardCell::SetText(const std::string& letter) {
    letterText->setText(letter);
}

void WordBoardCell::SetState(State state, bool animate, float delay) {
    if (hasEnded()) return;
    // Stored first, since ShowsTile and LetterColor read it below. Nothing here keeps a Found cell
    // from changing; that rule is kept by WordBoardGrid::SetWordBoardState.
    _currentState = state;
    _tile->SetBackgroundActive(ShowsTile(), animate);
    letterText->setColor(LetterColor());
    letterBackground->setEnabled(state != State::Exposed);
    letterBackground->setColor(backgroundColor);
    const auto playAppearing = [] { Sound::Play(Sound::AudioIndex::game_letter_appear, 1); };
    switch (state) {
        case State::Blank:
            letterBackground->setColor(backgroundColor.withAlpha(0));
            letterBackground->setMaterial(nullptr);
            break;
        case State::Hint:
            letterText->node().setActive(true);
            RaiseCanCollectItemEvent();
            break;
        // LetterColor keeps the letter hidden in this state until the explosion's callback sets
        // Found. No other case uses delay.
        case State::HintWordTarget:
            // The explosion comes even when the view goes meanwhile; it then has nothing to do.
            glide::call(delay, [self = engine::Ref(this)] {
                if (!self) return;
                self->PlayTNT([self] {
                    if (!self) return;
                    self->SetState(State::Found, true, 0);
                    self->FireOnHintAnimationFinished();
                });
            });
            RaiseCanCollectItemEvent();
            break;
        case State::HintLetterTarget:
            if (isActive()) startRoutine(PlayHammer());
            RaiseCanCollectItemEvent();
            break;
        case State::Showed:
            playAppearing();
            break;
        case State::Found:
            letterBackground->setMaterial(nullptr);
            playAppearing();
            RaiseCanCollectItemEvent();
            break;
        case State::Exposed:
            letterText->node().setActive(true);
            break;
    }
}

bool WordBoardCell::ShowsTile() const {
    return _currentState == State::Hint || _currentState == State::Found || _currentState == State::Exposed;
}

engine::Color WordBoardCell::LetterColor() const {
    // The letter is opaque on a tile and in Showed. Blank and both target states give alpha 0, so
    // that it stays hidden while its effect is still to come.
    if (ShowsTile()) return foundTextColor.withAlpha(1);
    return normalTextColor.withAlpha(_currentState == State::Showed ? 1 : 0);
}

void WordBoardCell::SetTile(int id, engine::AssetPtr<engine::Material> material) {
    KillAndClear(_lastWOrsScaleTween);
    _lastWOrsScaleTween = {};
    backgroundColor = engine::Color::white();
    _tile->SetTileId(id);
    _tile->SetMaterialForTile(std::move(material));
    OnTileDrawn();
}

void WordBoardCell::OnTileDrawn() {
    // A null tile leaves foundTextColor as it was. Background and letter colour are then set again
    // from the state, so that a redraw doesn't uncover a letter that should be hidden.
    if (!_tile->Tile().IsNull()) foundTextColor = _tile->Tile().TextColor();
    _tile->SetBackgroundActive(ShowsTile(), false);
    letterText->setColor(LetterColor());
    const ITileFeature* tiles = AM::Find<ITileFeature>();
    if (tiles && tiles->SelectedTileEmptyImage()) tileBackground->setSprite(tiles->SelectedTileEmptyImage());
}

void WordBoardCell::HighlightCell(bool enabled, bool isIslandWord, float delay) {
    if (enabled) {
        // A call while the loop runs leaves it alone, so its rhythm isn't broken. It swings
        // between the scale it started from and _lastWordScale until the tween is killed.
        if (!_lastWOrsScaleTween.isActive()) {
            _lastWOrsScaleTween = glide::scale(node(), _lastWordScale, 0.5f);
            _lastWOrsScaleTween.delay(delay).loops(-1, engine::LoopType::Yoyo);
        }
    } else {
        KillAndClear(_lastWOrsScaleTween);
        _lastWOrsScaleTween = {};
        // A killed tween leaves the node at whatever scale it had reached.
        node().setLocalScale({1, 1, 1});
    }
    // The glow waits for delay in an island word only; the scale tween above waits in both kinds.
    PulseGlow(enabled, isIslandWord ? delay : 0);
    _lastWordBackground->setSprite(isIslandWord ? _lastWordIslandSprite : _lastWordRegularSprite);
    const auto* session = AM::Find<Kestrova::Tillwick::IGameSession>();
    const bool isPlain = !isIslandWord || (session && session->IsDegraded());
    _lastWordBackground->setMaterial(isPlain ? nullptr : _lastWordIslandMaterial);
}

void WordBoardCell::PulseGlow(bool on, float delay) {
    constexpr float dim = 0.45f, fadeSeconds = 0.33f, pulseSeconds = 0.5f;
    // Asking for what is already so changes nothing, and repeated calls don't start the pulse
    // anew.
    if (on == std::exchange(_isGlowing, on)) return;
    engine::Graphic& glow = *tileLastWordGlowController;
    // An unfinished fade-out has to go first, or its completion would disable the glow in the
    // middle of a new pulse.
    KillAndClear(_glowPulse);
    if (!on) {
        _glowPulse = glide::fade(glow, 0, fadeSeconds);
        _glowPulse.onComplete([&glow] { glow.setEnabled(false); });
        return;
    }
    glow.setAlpha(0);
    glow.setEnabled(true);
    engine::Sequence pulse = glide::sequence();
    pulse.appendWait(delay);
    pulse.append(glide::fade(glow, dim, fadeSeconds));
    pulse.append(glide::fade(glow, 1, pulseSeconds).ease(engine::Ease::InOutSine));
    // Loops the whole sequence back and forth, its wait included. With a delay of 0.2 one way
    // takes 0.2 + 0.33 + 0.5 = 1.03 seconds.
    pulse.loops(-1, engine::LoopType::Yoyo);
    _glowPulse = pulse;
}

void WordBoardCell::HighlightAnimatedText(int index) {
    engine::Node& copy = engine::instantiate(*_animatedLetterText, &_tile->node());
    copy.setActive(true);
    if (auto* animation = copy.get<Kestrova::Tillwick::IWordHintAnimation>()) {
        animation->SetupValuesAndPlay(letterText->text(), index);
    } else {
        copy.destroy();
    }
}

void WordBoardCell::ScaleAnimations(float normalSize) {
    // The width read next must be that of the current layout. A cell 120 wide with a normalSize of
    // 200 gives the items a scale of 0.6 and the two directors 1.2. normalSize must not be 0.
    engine::layout::updateAll();
    const float size = node().rectangle()->width() / normalSize, scale = 2 * size;
    _items->setLocalScale({size, size, 1});
    for (const auto& director : {_bombExplosionDirector, _hammerDirector}) {
        if (director) director->node().setLocalScale({scale, scale, scale});
    }
}

void WordBoardCell::OnClick() {
    if (OnGridCellClicked) OnGridCellClicked(Row, Col);
}

void WordBoardCell::OnGotFromPull() {
    OnGridCellClicked = nullptr;
    for (ICellItemView* item : node().getAllInChildren<ICellItemView>(true)) item->DisableView();
}

void WordBoardCell::SetCollectableItem(const Kestrova::Tillwick::CollectableItem* item, bool loseItem) {
    engine::Node& view = _uiCollectableItem->node();
    KillAndClear(_itemTween);
    if (item) {
        view.setLocalPosition({});
        _uiCollectableItem->SetupItem(item);
        view.setLocalScale({0, 0, 0});
        view.setActive(true);
        _itemTween = glide::scale(view, 1, 1);
        return;
    }
    // An item already collected gets no leaving animation. One that is still here shakes and then
    // shrinks when lost, or else just shrinks. The item is taken off the view in each case.
    if (!_uiCollectableItem->Collected()) {
        view.setLocalScale({1, 1, 1});
        if (loseItem) {
            _uiCollectableItem->SetColor({1, 0, 0, 1});
            PlayLoseItemAnimation(view);
        } else {
            _itemTween = glide::scale(view, 0.0f, 1).onComplete([shown = engine::Ref(&view)] {
                if (!shown) return;
                shown->setActive(false);
                shown->setLocalScale({1, 1, 1});
            });
        }
    }
    _uiCollectableItem->SetupItem(nullptr);
}

void WordBoardCell::CollectItem() {
    const auto* level = CurrentLevel();
    CollectItemPvp(level ? level->CollectableItemsTransform() : nullptr);
}

void WordBoardCell::CollectItemPvp(engine::Node* target) {
    _uiCollectableItem->Collect(target);
}

void WordBoardCell::HideCollectable() {
    _uiCollectableItem->node().setActive(false);
}

void WordBoardCell::PlayLoseItemAnimation(engine::Node& item) {
    Sound::Play(Sound::AudioIndex::word_invalid);
    // Shaking takes 0.2 seconds and shrinking another 0.2. Both steps hold a Ref, as the node may
    // go in between.
    glide::shakePosition(item, 0.2f, 100, 10, 90).onComplete([lost = engine::Ref(&item)] {
        if (!lost) return;
        glide::scale(*lost, 0.0f, 0.2f).onComplete([lost] {
            if (lost) lost->setActive(false);
        });
    });
}

void WordBoardCell::RaiseCanCollectItemEvent() {
    if (OnCanCollectItemEvent) OnCanCollectItemEvent(*this);
}

void WordBoardCell::SetFoundAlphaColorText() {
    letterText->setColor(foundTextColor.withAlpha(0));
}

void WordBoardCell::SetTNTFound() {
    // The same two steps, in the same order, that end the explosion and the hammer: the cell is
    // Found before the finished event fires.
    SetState(State::Found, true, 0);
    FireOnHintAnimationFinished();
}

void WordBoardCell::SetGlow(bool on) {
    if (glowObject) glowObject->setActive(on);
}

void WordBoardCell::StartTransition() {
    if (InitialEffect) InitialEffect->Play();
    if (StartEffect) StartEffect->Play();
}
void WordBoardCell::EndTransition() {
    if (EndEffect) EndEffect->Play();
}
void WordBoardCell::WrongWordEffectAnimation() {
    if (WrongEffect) WrongEffect->Play();
}
void WordBoardCell::RightWordEffectAnimation() {
    if (RightEffect) RightEffect->Play();
}

void WordBoardCell::ExposeByTNT(float delay) {
    // The empty callback leaves the state alone: the blast plays, but this call neither makes the
    // cell Found nor fires the finished event.
    _tntCoroutine = delayedCall(delay, [this] { PlayTNT({}); });
}

void WordBoardCell::StopTNT() {
    tntAnimation->node().setActive(false);
    stopRoutine(_tntCoroutine);
}

void WordBoardCell::StopHammer() {
    KillAndClear(_hammerTween);
    hammerAnimation->node().setActive(false);
}

void WordBoardCell::PlayTNT(std::function<void()> onComplete) {
    const float frameRate = _bombExplosionDirector->frameRate();
    _tile->node().setLocalScale({0, 0, 0});
    // The full size is read before the node is shrunk to nothing, since it is the size the bomb
    // has to grow back to.
    const float scale = _tntGO->localScale().x;
    _tntGO->setLocalScale({});
    _tntGO->setActive(true);
    AnimationsUtils::PlayScalarShow(_tntGO.get(), 0.33f, scale);
    _bombExplosionDirector->play();
    // Frames of the director are turned into seconds. At 60 frames a second the callback comes
    // after 55 / 60 = 0.92 seconds, while the tile is still at scale 0, and the bomb is hidden
    // after 164 / 60 = 2.73.
    delayedCall(55 / frameRate, [this, onComplete] {
        if (onComplete) onComplete();
        _tile->node().setLocalScale({1, 1, 1});
    });
    delayedCall(164 / frameRate, [this] { _tntGO->setActive(false); });
}

engine::Routine WordBoardCell::PlayHammer() {
    engine::Node& tile = _tile->node();
    const float frameRate = _hammerDirector->frameRate();
    // The beats below are fractions of this time. At 60 frames a second it is 0.83 seconds: the
    // routine waits 0.5, the sequence waits 0.46, tilts for 0.125 and swings back for 0.83. That
    // ends at about 1.92, before the hammer is hidden at 2.5.
    const float time = 50 / frameRate;
    tile.setLocalScale({0, 0, 0});
    _hammerGO->setActive(true);
    _hammerDirector->play();
    delayedCall(150 / frameRate, [this] { _hammerGO->setActive(false); });
    AnimationsUtils::PlayScalarShow(&tile, 0.33f, 1, time);
    co_await engine::waitSeconds(0.6 * time);

    letterBackground->node().setActive(true);
    // LetterColor still gives alpha 0 in HintLetterTarget, so the letter is made visible by hand,
    // ahead of the change to Found.
    letterText->setColor(foundTextColor.withAlpha(1));
    engine::Sequence tilt = glide::sequence();
    tilt.appendWait(0.55f * time);
    tilt.append(glide::rotateLocal(tile, {0, 0, 15}, 0.15f * time).ease(engine::Ease::Linear));
    tilt.append(glide::rotateLocal(tile, {0, 0, 0}, time).ease(engine::Ease::OutElastic));
    tilt.onComplete([self = engine::Ref(this)] {
        if (!self) return;
        // The cell may have become Found in the meantime, and setting it again would repeat the
        // sound and the collect event. The finished event fires either way.
        if (self->_currentState != State::Found) self->SetState(State::Found, false, 0);
        self->FireOnHintAnimationFinished();
    });
    _hammerTween = tilt;
}

}  // namespace Crossloom
