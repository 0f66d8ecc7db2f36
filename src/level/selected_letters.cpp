/*
 * Drives the strip of selected letters and its reaction to the outcome of a word.
 * SetSelectedLetters resets the strip and fills the tiles; one of the outcome methods then
 * recolours them and hides the strip at once, after a delay or when an animation ends. The
 * container's visibility and the SelectedLettersMessage change together. Tweens, routines and the
 * _needClearAfterAnimation flag outlive single calls, so a new selection has to cancel them before
 * it shows anything.
 */
#include "level/selected_letters.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "hud/api/messages.h"
#include "ui/api/audio.h"
#include "ui/api/localization.h"
#include "ui/popups/ui_animation.h"

namespace Kestrova::Tillwick::Presentation {
namespace {

using engine::Vec3;
namespace glide = engine::glide;

std::vector<std::string> CharactersOf(const std::string& text) {
    std::vector<std::string> characters;
    for (std::size_t position = 0; position < text.size();) {
        std::string& character = characters.emplace_back();
        // The loop has no step of its own; nextCharacter moves position on. Splitting by character
        // and not by byte keeps letters of several bytes whole.
        engine::appendCharacter(character, engine::nextCharacter(text, position));
    }
    return characters;
}

}  // namespace

ENGINE_DESCRIBE(SelectedLetterUI) {
    // The three backgrounds may be absent, which is why the loops over them check each one. The
    // texts and effects are used without a check.
    OPTIONAL(_wrongImage);
    OPTIONAL(_correctImage);
    OPTIONAL(_selectedImage);
    FIELD(_tileText);
    FIELD(_tileText2);
    FIELD(_selectedColor);
    FIELD(_wrongColor);
    FIELD(_correctColor);
    FIELD(_textBoardColor);
    FIELD(_colorCorrection);
    FIELD(_characterRightMoveEffect);
    FIELD(_animationTextEffect);
    OPERATION(SetSelected);
    OPERATION(SetCorrect);
    OPERATION(SetWrong);
    OPERATION(SetTransparentBackground);
}

void SelectedLetterUI::SetLetter(const std::string& letter) {
    if (!letter.empty()) {
        _tileText->setText(letter);
        _tileText2->setText(letter);
        SetSelected();
    }
    // The enabled flag also tells SelectedLetters which tiles hold a letter: its outcome methods
    // skip disabled ones.
    setEnabled(!letter.empty());
    node().setActive(!letter.empty());
}

void SelectedLetterUI::Show(const engine::Ref<engine::Image>& background, const engine::Color& color) {
    for (const auto& image : {_wrongImage, _correctImage, _selectedImage}) {
        // Comparing references leaves at most the wanted background on. If that one is absent, the
        // others still go off.
        if (image) image->setEnabled(image == background);
    }
    if (_colorCorrection) _tileText->setColor(color);
}

void SelectedLetterUI::SetTransparentBackground() {
    for (const auto& image : {_wrongImage, _correctImage, _selectedImage}) {
        if (image) image->setEnabled(false);
    }
}

void SelectedLetterUI::SetTarget(engine::Node* target) {
    // Both effects are interrupted before the target changes, so targets have to be set before
    // PlayToBoard, not during the flight.
    _animationTextEffect->Interrupting();
    _characterRightMoveEffect->Interrupting();
    _characterRightMoveEffect->SetTarget(target);
    if (!target) return;
    // In a light curve to the side, whatever the size of the screen.
    constexpr float bend = 0.2f;
    const Vec3 from = node().position(), way = target->position() - from;
    // The middle point lies halfway, pushed sideways by a fifth of the distance. From (0, 0) to
    // (100, 0) it is (50, 20); to (0, 100) it is (-20, 50).
    _characterRightMoveEffect->SetMiddle(from + way * 0.5f + Vec3{-way.y, way.x, 0} * bend);
}

void SelectedLetterUI::PlayToBoard() {
    if (!node().isActive()) return;
    // An earlier tint would go on writing the colour that is set next.
    KillAndClear(_colorTween);
    _tileText2->setColor(engine::Color::white());
    _colorTween = glide::tint(*_tileText2, _textBoardColor, 0.5f).ease(engine::Ease::OutSine);
    // It leaves the strip.
    _tileText->setAlpha(0);
    _animationTextEffect->Play();
}

void SelectedLetterUI::PrepareFlightOfBonusWord() {
    // A tint left from an earlier flight to the board would otherwise override the colour set
    // here.
    KillAndClear(_colorTween);
    _tileText2->setColor(_selectedColor);
}

void SelectedLetterUI::destroyed() {
    KillAndClear(_colorTween);
}

ENGINE_DESCRIBE(SelectedLetters) {
    FIELD(_container);
    FIELD(ExtraWords);
    FIELD(_arcMoveList);
    FIELD(CorrectImage);
    FIELD(SelectedImage);
    FIELD(WrongImage);
    FIELD(LeftImageUI);
    OPTIONAL(RightImageUI);
    FIELD(TimeToShowCorrect);
    FIELD(ChineseMoveTime);
    FIELD(LetterObjects);
    OPERATION(ShakePigUp);
}

void SelectedLetters::destroyed() {
    KillAndClear(_leaving);
    KillAndClear(_shakeTween);
}

void SelectedLetters::SetSelectedLetters(const std::string& letters) {
    // A shake still running from a wrong word would hide the new selection when it ends.
    stopAllRoutines();
    DestroyChineseCopy();
    Crossloom::UIAnimation::DestroyAllAnimations(*_container);
    // A bonus word may still be flying. Its completion handler checks this flag and then leaves
    // the new strip alone.
    _needClearAfterAnimation = false;
    SetEnds(SelectedImage);
    if (auto* group = _container->get<engine::CanvasGroup>()) group->setAlpha(1);
    _container->setActive(true);
    Messaging::Messenger::Default().Send(SelectedLettersMessage(true));
    // A shake that was cut short can leave the container off centre.
    _container->setLocalPosition({});
    std::vector<std::string> characters = CharactersOf(letters);
    // Reversed after the split, since reversing the raw string would tear characters of several
    // bytes apart.
    if (IsRightToLeft()) std::ranges::reverse(characters);
    ShowTiles(characters);
    // An empty selection still goes through the whole reset before the strip is hidden.
    if (letters.empty()) FadeOutContainer();
}

// Each tile is set, so no letter of a longer word stays behind: with 5 characters and 8 tiles the
// last three are switched off. Characters beyond the last tile are not shown.
void SelectedLetters::ShowTiles(const std::vector<std::string>& characters) {
    for (std::size_t i = 0; i < LetterObjects.size(); ++i) {
        if (LetterObjects[i])
            LetterObjects[i]->SetLetter(i < characters.size() ? characters[i] : std::string());
    }
}

void SelectedLetters::SetEnds(const engine::AssetPtr<engine::Sprite>& sprite) {
    // A fade still running on the ends would pull the alpha down again after it is set to 1.
    KillAndClear(_leaving);
    for (const auto& end : {LeftImageUI, RightImageUI}) {
        if (!end) continue;
        end->setSprite(sprite);
        end->setAlpha(1);
        end->setEnabled(true);
    }
}

void SelectedLetters::FadeOutContainer() {
    _container->setActive(false);
    Messaging::Messenger::Default().Send(SelectedLettersMessage(false));
}

void SelectedLetters::HideAfterCorrect() {
    delayedCall(TimeToShowCorrect, [this] { FadeOutContainer(); });
}

void SelectedLetters::SetCorrect() {
    SetEnds(CorrectImage);
    for (const auto& letter : LetterObjects) {
        if (letter && letter->isEnabled()) letter->SetCorrect();
    }
    HideAfterCorrect();
}

void SelectedLetters::SetCorrectCaracterTargets(std::vector<engine::Node*> targets) {
    // The tiles stand from left to right, whatever the language.
    if (IsRightToLeft()) std::ranges::reverse(targets);
    // The two lists may differ in length; the shorter one sets the limit.
    for (std::size_t i = 0; i < std::min(targets.size(), LetterObjects.size()); ++i) {
        if (LetterObjects[i]) LetterObjects[i]->SetTarget(targets[i]);
    }
}

// Belongs after SetCorrect, whose SetEnds kills _leaving and makes the ends opaque again.
void SelectedLetters::PlayCorrectCharactersToBoard() {
    for (const auto& letter : LetterObjects) {
        if (letter) letter->PlayToBoard();
    }
    // No empty strip stays behind.
    _leaving = glide::sequence();
    for (const auto& end : {LeftImageUI, RightImageUI}) {
        // Both fades start at 0 and run side by side. They last TimeToShowCorrect, the same time
        // after which SetCorrect has the container hidden.
        if (end) _leaving.insert(0, glide::fade(*end, 0, TimeToShowCorrect).ease(engine::Ease::OutSine));
    }
}

void SelectedLetters::DestroyChineseCopy() {
    if (_chineseSelectedSceneNode) _chineseSelectedSceneNode->destroy();
}

void SelectedLetters::SetCorrectChinese(const std::string& text, Vec3 position) {
    // Done before the check for empty text, so an empty text still removes an earlier copy.
    DestroyChineseCopy();
    if (text.empty()) return;
    ShowTiles(CharactersOf(text));
    SetCorrect();
    // The copy is made after the tiles have the new text and colours. It hangs under this node and
    // not under the container, so it stays visible when the container is hidden.
    engine::Node& copy = engine::instantiate(*_container, &node());
    _chineseSelectedSceneNode = &copy;
    copy.setLocalScale({1.5f, 1.5f, 1.5f});
    // With the default ChineseMoveTime the copy is gone after 0.4 + 1.5 + 0.25 + 0.25 = 2.4
    // seconds. The lambdas hold a reference and check it, because a new selection may destroy the
    // copy before then.
    glide::call(0.4f, [reference = engine::Ref(&copy), position, time = ChineseMoveTime] {
        if (!reference) return;
        engine::Sequence flight = glide::sequence();
        flight.append(glide::move(*reference, position, time));
        flight.append(glide::punchScale(*reference, {0.5f, 0.5f, 0.5f}, 0.25f));
        flight.append(glide::scale(*reference, 0.1f, 0.25f));
        flight.onComplete([reference] {
            if (reference) reference->destroy();
        });
    });
}

void SelectedLetters::SetWrong() {
    if (!isActive()) return;
    SetEnds(WrongImage);
    for (const auto& letter : LetterObjects) {
        if (letter && letter->isEnabled()) letter->SetWrong();
    }
    startRoutine(ShakeAndHide());
}

engine::Routine SelectedLetters::ShakeAndHide() {
    using Crossloom::UIAnimation;
    // Five steps of 0.05 seconds make a quarter of a second; the last one brings the container
    // back to 0 before it is hidden.
    for (const float x : {-10.f, 10.f, -10.f, 10.f, 0.f}) {
        UIAnimation::To(*_container, UIAnimation::Type::PositionX, x, 0.05f).Play();
        co_await engine::waitSeconds(0.05);
    }
    FadeOutContainer();
}

void SelectedLetters::ShakeJar(Vec3 strength) {
    // Back and forth along one axis, weaker and weaker.
    _shakeTween = glide::punchPosition(*ExtraWords, strength, 1, 30);
}

void SelectedLetters::SetAlreadyFound(bool shake) {
    if (!shake) return FadeOutContainer();
    // The old shake is cleared first, so that two tweens don't move the jar at once.
    KillAndClear(_shakeTween, true);
    FadeOutContainer();
    Sound::Play(Sound::AudioIndex::word_already_found);
    ShakeJar({45, 0, 0});
}

void SelectedLetters::SetExtraWord(int, bool playCoinAnim) {
    SetEnds(SelectedImage);
    for (const auto& letter : LetterObjects) {
        if (letter && letter->isEnabled()) letter->SetSelected();
    }
    if (playCoinAnim) {
        ShowBonusWordFoundEffect();
    } else if (!_needClearAfterAnimation) {
        // While a bonus word is still in flight, hiding is left to that flight's completion.
        FadeOutContainer();
    }
}

void SelectedLetters::ShowBonusWordFoundEffect() {
    _needClearAfterAnimation = true;
    for (const auto& letter : LetterObjects) {
        if (letter) letter->PrepareFlightOfBonusWord();
    }
    _arcMoveList->SetEndAnchor(ExtraWords.get());
    _arcMoveList->Play();
    _arcMoveList->OnCompleteAction().Add(
        [self = engine::Ref(this)] {
            // The flight can outlast this component.
            if (!self) return;
            Sound::Play(Sound::AudioIndex::piggybank_shake);
            if (self->_needClearAfterAnimation) self->FadeOutContainer();
        },
        "SelectedLetters");
}

void SelectedLetters::ShakePigUp() {
    KillAndClear(_shakeTween, true);
    // The flag stays set here; the next SetSelectedLetters clears it.
    if (_needClearAfterAnimation) FadeOutContainer();
    Sound::Play(Sound::AudioIndex::piggybank_shake);
    ShakeJar({0, 45, 0});
}

}  // namespace Kestrova::Tillwick::Presentation
