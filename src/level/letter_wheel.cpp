/*
 * Lays letters out in a circle, follows the finger over them and reports the word it spells. Setup
 * picks a layout by the number of letters, takes tiles from the pool that Initialize made, and
 * places them. A press starts Selecting, drags add letters or take the last one back, and the
 * release raises the word and clears the selection. While tiles move, the finger picks nothing and
 * no shuffle starts. In TrackClick the tiles' own buttons work instead of the finger.
 */
#include "level/letter_wheel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "data/api/configuration.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "ui/api/audio.h"
#include "ui/popups/ui_animation.h"
#include "ui/toolkit/animations_utils.h"

namespace Kestrova::Tillwick::Presentation {
namespace {

using engine::Vec2;
using Sound::AudioIndex;

// Keeps x; a missing node, or one without a rectangle, is skipped.
void SetAnchoredY(const engine::Ref<engine::Node>& node, float y) {
    if (!node || !node->rectangle()) return;
    node->rectangle()->setAnchoredPosition({node->rectangle()->anchoredPosition().x, y});
}

Vec2 PositionOf(const LetterUI& letter) {
    return letter.node().rectangle()->anchoredPosition();
}

}  // namespace

ENGINE_DESCRIBE(ScaleInfo) {
    FIELD(distance);
    FIELD(letterCount);
    FIELD(letterScale);
    FIELD(rectTransformSize);
    FIELD(wheelContainerY);
    FIELD(letterWheelY);
    FIELD(selectedLettersY);
    FIELD(wheelImageScale);
    FIELD(selectThreshold);
    FIELD(unselectThreshold);
    FIELD(letterBgScale);
}

ENGINE_DESCRIBE(LetterWheel) {
    FIELD(uiLine);
    FIELD(letterUIPrefab);
    FIELD(_letterAppearDelay);
    FIELD(_startLetterAppearDelay);
    FIELD(lineFollowsFinger);
    FIELD(wheelContainer);
    FIELD(letterWheel);
    FIELD(wheelImage);
    FIELD(_shuffleButton);
    OPTIONAL(_wheelInteractebleEffect);
    FIELD(_wheel_interactable);
    FIELD(scaleInfos);
    FIELD(letterOffsetX);
    FIELD(letterOffsetY);
    FIELD(_initRotation);
    FIELD(minimalRotation);
    FIELD(maximalRotation);
    FIELD(packColor);
    FIELD(_selectedLettersRectTransform);
    FIELD(_sagaTutorialRoot);
    FIELD(_sagaTutorialBG);
    FIELD(_sagaTutorialButton);
    FIELD(_sagaTutorialTooltip);
    // Scramble is overloaded, so the cast names the one without arguments.
    description.operation<Self, static_cast<void (LetterWheel::*)()>(&LetterWheel::Scramble)>("Scramble");
    OPERATION(InretactTrue);
    OPERATION(InretactFalse);
}

void LetterWheel::created() {
    // Without a configuration both members keep the values they had.
    if (const auto* configuration = AM::Find<IConfiguration>()) {
        selectThreshold = static_cast<float>(Tillwick::GetLetterWheelSelectThreshold(*configuration));
        unselectThresholdEnabled = Tillwick::GetLetterWheelUnselectThresholdEnabled(*configuration);
    }
    _sagaTutorialButton->onClick.subscribe(life(), [this] { CloseSagaTutorial(); });
}

// There is no pool if Initialize never ran or making it failed.
void LetterWheel::destroyed() {
    if (letterUIPool) letterUIPool->DestroyAllObjects();
}

void LetterWheel::Initialize() {
    // The flag is set before the work, so a second call does nothing, even when the pool couldn't
    // be made. Setup then returns early for want of a pool.
    if (std::exchange(wasInitialized, true)) return;
    engine::guarded("Letter pool", [this] {
        engine::Node& container = Crossloom::ObjectPool::CreatePoolContainer(*wheelContainer);
        letterUIPool = std::make_unique<Crossloom::ObjectPool>(*letterUIPrefab, 0, container);
    });
    letterUIs.clear();
    selectedLetterUIs.clear();
}

void LetterWheel::Setup(const std::vector<std::string>& letters, bool animated, bool randomPosition) {
    if (letters.empty() || !letterUIPool) return;
    // Both lists hold plain pointers to pooled tiles, so they are emptied together with the return
    // of the tiles.
    letterUIPool->ReturnAllObjectsToPool();
    letterUIs.clear();
    selectedLetterUIs.clear();
    uiLine->setColor(packColor);

    if (scaleInfos.empty()) throw engine::Error::invalidOperation("The letter wheel has no layout.");
    const auto info =
        std::ranges::find(scaleInfos, static_cast<int>(letters.size()), &ScaleInfo::letterCount);
    // A number of letters without a layout of its own gets the last one. The pointer leads into
    // scaleInfos, which mustn't change while it is in use.
    _scaleInfo = info == scaleInfos.end() ? &scaleInfos.back() : &*info;

    SetAnchoredY(_selectedLettersRectTransform, _scaleInfo->selectedLettersY);
    // The size comes before CreateLetters, because the circle's radius is taken from this
    // rectangle.
    node().rectangle()->setSizeDelta({_scaleInfo->rectTransformSize, _scaleInfo->rectTransformSize});
    CreateLetters(letters, animated, randomPosition);
    // Only now do the tiles have their texts, and SetBgScale scales saga letters differently.
    for (LetterUI* letter : letterUIs) letter->SetBgScale(_scaleInfo->letterBgScale);
    SetAnchoredY(wheelContainer, _scaleInfo->wheelContainerY);
    SetAnchoredY(letterWheel, _scaleInfo->letterWheelY);
    const float scale = _scaleInfo->wheelImageScale;
    wheelImage->node().setLocalScale({scale, scale, wheelImage->node().localScale().z});
}

void LetterWheel::CreateLetters(const std::vector<std::string>& letters, bool animated, bool randomPosition) {
    engine::Random& random = engine::Random::common();
    for (std::size_t i = 0; i < letters.size(); ++i) {
        auto& letter = letterUIPool->GetObject<LetterUI>(wheelContainer.get());
        letter.SetText(letters[i]);
        letter.SetSelected(false);
        const float scale = _scaleInfo->letterScale;
        letter.node().setLocalScale({scale, scale, 1});
        const float delay = _letterAppearDelay * static_cast<float>(i);
        // Each letter starts a little after the one before: with a start delay of 0.5 and a step
        // of 0.1, the third waits 0.7. The end effect has the step alone, 0.2. Delays must be set
        // before StartTransition plays the effect.
        if (auto* effect = letter.StartEffectOf()) effect->SetDelay(_startLetterAppearDelay + delay);
        if (auto* effect = letter.EndEffectOf()) effect->SetDelay(delay);
        if (animated) letter.StartTransition();
        const float tilt =
            _initRotation ? random.range(static_cast<float>(minimalRotation), maximalRotation) : 0;
        letter.node().setLocalEuler({0, 0, tilt});
        letterUIs.push_back(&letter);
    }
    // Scramble works in Idle only, so the state is set before the letters are placed. This also
    // switches off the buttons of the new tiles.
    SetState(State::Idle);
    if (randomPosition) {
        Scramble(false);
    } else {
        PlaceLetters(GetCirclePositions(), animated);
    }
}

std::vector<Vec2> LetterWheel::GetCirclePositions() const {
    const Vec2 size = node().rectangle()->rect().size();
    // Half the shorter side times the layout's distance: 400 by 500 with 0.7 gives 140.
    const float radius = std::min(size.x, size.y) * 0.5f * (_scaleInfo ? _scaleInfo->distance : 1);
    std::vector<Vec2> positions;
    for (std::size_t i = 0; i < letterUIs.size(); ++i) {
        const float angle =
            2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(letterUIs.size());
        // The first letter is at the top and the others follow counter-clockwise. Of four, the
        // second has an angle of a quarter turn and lies at (-radius, 0), on the left.
        positions.push_back(Vec2{-std::sin(angle), std::cos(angle)} * radius);
    }
    return positions;
}

// Shuffles the places on the circle, not the letters, so the order of letterUIs stays. One letter
// or none has nowhere else to go.
std::vector<Vec2> LetterWheel::PickRandomPositionsForLetters() const {
    std::vector<Vec2> positions = GetCirclePositions();
    const int count = static_cast<int>(positions.size());
    if (count < 2) return positions;
    engine::Random& random = engine::Random::common();
    // An index from first to count - 1. With first = 1 it can't be the first letter's own place,
    // which the last swap relies on.
    const auto any = [&](int first) { return static_cast<std::size_t>(random.range(first, count)); };
    for (int i = 0; i < 10 * count; ++i) {
        const std::size_t a = any(0), b = any(0);
        std::swap(positions[a], positions[b]);
    }
    // The first letter always moves, so that every shuffle is seen.
    if ((positions[0] - PositionOf(*letterUIs[0])).length() < 1) std::swap(positions[0], positions[any(1)]);
    return positions;
}

void LetterWheel::Scramble() {
    Scramble(true);
    Sound::Play(AudioIndex::game_shuffle);
}

// Refused while a word is being selected or tiles are still moving, as the finger's hits are
// measured from the tiles' positions.
void LetterWheel::Scramble(bool animate) {
    if (state == State::Idle && !isAnimatingLetters) PlaceLetters(PickRandomPositionsForLetters(), animate);
}

// Needs a position for each letter. The routine is used only on an active wheel; otherwise the
// tiles jump to their places at once.
void LetterWheel::PlaceLetters(const std::vector<Vec2>& positions, bool animate) {
    if (animate && isActive()) {
        startRoutine(MoveLetters(positions));
        return;
    }
    for (std::size_t i = 0; i < letterUIs.size(); ++i) {
        letterUIs[i]->node().rectangle()->setAnchoredPosition(positions[i]);
    }
}

// The positions are taken by value: the routine can outlive the caller's vector, which in Scramble
// is a temporary.
engine::Routine LetterWheel::MoveLetters(std::vector<Vec2> positions) {
    using Crossloom::UIAnimation;
    constexpr float time = 0.35f;
    // Keeps FollowFinger and Scramble out until the wait below is over, which lasts as long as the
    // animations.
    isAnimatingLetters = true;
    for (std::size_t i = 0; i < letterUIs.size(); ++i) {
        engine::Node& letter = letterUIs[i]->node();
        for (UIAnimation* animation :
             {&UIAnimation::To(letter, UIAnimation::Type::PositionX, positions[i].x, time),
              &UIAnimation::To(letter, UIAnimation::Type::PositionY, positions[i].y, time)}) {
            animation->style = UIAnimation::Style::EaseOut;
            animation->Play();
        }
    }
    co_await engine::waitSeconds(time);
    isAnimatingLetters = false;
}

// The container turns by the angle and each letter by its opposite, so the letters keep their tilt
// on the screen: 90 degrees and -90 add up to none. The returned tween and onComplete belong to
// the container's turn.
engine::Tween LetterWheel::RotateLetterWheel(float angle, float time, float delay,
                                             std::function<void()> onComplete) {
    using engine::glide::Turn;
    for (LetterUI* letter : letterUIs) {
        engine::glide::rotateLocal(letter->node(), {0, 0, -angle}, time, Turn::ByLocal).delay(delay);
    }
    engine::Tween turn = engine::glide::rotateLocal(*wheelContainer, {0, 0, angle}, time, Turn::ByLocal);
    turn.delay(delay);
    if (onComplete) turn.onComplete(std::move(onComplete));
    return turn;
}

// Idle and Selecting both leave the buttons off, so the pointer methods may switch between these
// two by writing state directly. Going to or from TrackClick needs this method.
void LetterWheel::SetState(State newState) {
    for (LetterUI* letter : letterUIs) letter->SetButtonEnabled(newState == State::TrackClick);
    state = newState;
}

void LetterWheel::InretactTrue() {
    _wheel_interactable = true;
    if (_wheelInteractebleEffect) _wheelInteractebleEffect->Play(true);
}

void LetterWheel::SetInteractable(bool interactable) {
    _wheel_interactable = interactable;
    if (_wheelInteractebleEffect) _wheelInteractebleEffect->Play(interactable);
    // A word half selected can't be finished any more, as pointerUp is now ignored.
    if (!interactable) GiveUpWord();
}

// Drops the selection without raising WordSelected. Listeners hear of the empty word only if a
// selection was under way.
void LetterWheel::GiveUpWord() {
    if (state == State::Selecting) {
        // Set before the event, so that a listener already finds the wheel idle.
        state = State::Idle;
        SelectedLettersChanged.raise({});
    }
    ClearSelectedLetters();
}

// The end effects carry the delays from CreateLetters, so the letters go one after another.
void LetterWheel::SetLevelCompleted() {
    for (LetterUI* letter : letterUIs) letter->EndTransition();
}

void LetterWheel::pointerDown(const engine::PointerEvent& event) {
    if (!_wheel_interactable || state == State::TrackClick) return;
    state = State::Selecting;
    FollowFinger(event);
}

void LetterWheel::dragged(const engine::PointerEvent& event) {
    if (_wheel_interactable && state != State::TrackClick) FollowFinger(event);
}

void LetterWheel::pointerUp(const engine::PointerEvent& event) {
    if (!_wheel_interactable || state == State::TrackClick) return;
    // A call that comes in, or the end of the level, doesn't play half a word.
    if (event.isCancelled) return GiveUpWord();
    state = State::Idle;
    const std::string word = GetSelectedWord();
    // The tiles are still selected while listeners get the word; they are cleared after it. An
    // empty word, from a press that touched no letter, isn't reported.
    if (!word.empty()) WordSelected.raise(word);
    ClearSelectedLetters();
}

void LetterWheel::FollowFinger(const engine::PointerEvent& event) {
    if (isAnimatingLetters) return;
    const engine::Camera* camera = event.camera;
    // Without a camera the event's position is taken as a world position already.
    const engine::Vec3 world = camera ? camera->screenToWorld(event.position) : engine::Vec3(event.position);
    // In the container's own coordinates the finger can be compared with the letters' positions,
    // even when the container has been turned.
    const Vec2 finger = wheelContainer->worldToLocal(world).xy();
    UpdateSelectedLetters(finger);
    if (lineFollowsFinger) DrawLine(&finger);
}

// Adds a letter that the finger reaches, or takes back the last one when it returns to the letter
// before. After C, A, T, touching A leaves "CA"; touching C does nothing while it isn't the last
// but one.
void LetterWheel::UpdateSelectedLetters(Vec2 finger) {
    for (LetterUI* letter : letterUIs) {
        // Counted anew for each letter, as an earlier step of the loop may have changed the
        // selection.
        const std::size_t count = selectedLetterUIs.size();
        const bool isPrevious = count >= 2 && selectedLetterUIs[count - 2] == letter;
        const bool isSelected = std::ranges::find(selectedLetterUIs, letter) != selectedLetterUIs.end();
        if (isSelected && !isPrevious) continue;
        const float distance = (finger - PositionOf(*letter)).length();
        if (distance > _scaleInfo->selectThreshold) continue;
        if (isPrevious) {
            // Taking back can ask for a closer finger than adding. With 60 in the layout, 50 in
            // the wheel and an enabled unselect threshold of 40, a distance of 45 adds a new
            // letter but doesn't take one back.
            const bool isNear = !unselectThresholdEnabled || distance <= _scaleInfo->unselectThreshold;
            if (distance <= selectThreshold && isNear) {
                selectedLetterUIs.back()->SetSelected(false);
                selectedLetterUIs.pop_back();
                OnSelectionChanged();
            }
        } else {
            selectedLetterUIs.push_back(letter);
            letter->SetSelected(true);
            OnSelectionChanged();
        }
        // No shuffling during a word; ClearSelectedLetters brings the button back.
        _shuffleButton->node().setActive(false);
    }
}

void LetterWheel::OnSelectionChanged() {
    DrawLine(nullptr);
    SelectedLettersChanged.raise(GetSelectedWord());
    // The more letters, the higher the sound.
    static constexpr std::array sounds = {AudioIndex::first_letter,  AudioIndex::second_letter,
                                          AudioIndex::third_letter,  AudioIndex::fourth_letter,
                                          AudioIndex::fifth_letter,  AudioIndex::sixth_letter,
                                          AudioIndex::seventh_letter};
    // Taking a letter back sounds too: from three to two plays the second sound. From the seventh
    // letter on the last sound repeats, as eight gives min(8, 7) - 1 = 6. A listener may have
    // emptied the selection, and then the subtraction would wrap.
    if (!selectedLetterUIs.empty())
        Sound::Play(sounds[std::min(selectedLetterUIs.size(), sounds.size()) - 1]);
}

// Null draws the line through the selected letters only; no letters give no points, which empties
// the line.
void LetterWheel::DrawLine(const Vec2* finger) {
    std::vector<Vec2> points;
    for (const LetterUI* letter : selectedLetterUIs) {
        points.push_back(letter->node().localPosition().xy() + Vec2{letterOffsetX, letterOffsetY});
    }
    // The stretch to the finger appears only beyond selectThreshold from the last point, so there
    // is no stub on the letter itself.
    if (finger && !points.empty() && (*finger - points.back()).length() > selectThreshold)
        points.push_back(*finger);
    uiLine->SetPoints(points);
}

std::string LetterWheel::GetSelectedWord() const {
    std::string word;
    for (const LetterUI* letter : selectedLetterUIs) word += letter->Text();
    return word;
}

// Raises no event; that is up to the callers. The line is drawn after the list is emptied, so it
// vanishes with the selection.
void LetterWheel::ClearSelectedLetters() {
    for (LetterUI* letter : selectedLetterUIs) letter->SetSelected(false);
    _shuffleButton->node().setActive(true);
    selectedLetterUIs.clear();
    DrawLine(nullptr);
}

void LetterWheel::SetSagaLettersOverrideSorting(bool on) {
    for (LetterUI* letter : letterUIs) {
        if (letter->SagaLetter() && letter->LetterCanvas()) letter->LetterCanvas()->setOverridesSorting(on);
    }
}

// Everything is made invisible before the root is switched on, or the tutorial would flash up at
// full size. The tooltip and the button follow once the background has faded in.
void LetterWheel::ShowSagaTutorial() {
    _sagaTutorialBG->setAlpha(0);
    _sagaTutorialTooltip->setLocalScale({});
    _sagaTutorialButton->node().setLocalScale({});
    _sagaTutorialRoot->setActive(true);
    SetSagaLettersOverrideSorting(true);
    // The wheel may be gone before the tween ends, so the callback holds a Ref and tests it.
    engine::glide::fade(*_sagaTutorialBG, 0.8f, 0.4f).onComplete([self = engine::Ref(this)] {
        if (!self) return;
        AnimationsUtils::PlayScalarShow(self->_sagaTutorialTooltip.get(), 0.33f);
        AnimationsUtils::PlayScalarShow(&self->_sagaTutorialButton->node(), 0.33f, 1, 0.16f);
    });
}

// Runs in steps: the tooltip's hiding starts the fade, and the end of the fade puts the sorting
// back and switches the root off. SagaTutorialClosed comes last, so its listeners find the
// tutorial closed.
void LetterWheel::CloseSagaTutorial() {
    if (!_sagaTutorialRoot->isActive()) return;
    AnimationsUtils::PlayScalarHide(&_sagaTutorialButton->node(), 0.33f);
    AnimationsUtils::PlayScalarHide(_sagaTutorialTooltip.get(), 0.33f, 0.16f, [self = engine::Ref(this)] {
        if (!self) return;
        engine::glide::fade(*self->_sagaTutorialBG, 0, 0.4f).onComplete([self] {
            if (!self) return;
            self->SetSagaLettersOverrideSorting(false);
            self->_sagaTutorialRoot->setActive(false);
            self->SagaTutorialClosed.raise();
        });
    });
}

}  // namespace Kestrova::Tillwick::Presentation
