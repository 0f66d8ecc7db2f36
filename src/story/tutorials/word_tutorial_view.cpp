/*
 * Draws the overlay of a word level's tutorial: shades, blockers, a text box and a hand that
 * traces a word over its letters. Show and Hide fade the whole group, while the parts are switched
 * one by one. ShowHand stores the letters and starts TraceWord, which moves a progress value along
 * them and lets DrawTrail place the hand for each value. When a round is complete TraceWord starts
 * the next, until HideHand stops it.
 */
#include "story/tutorials/word_tutorial_view.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(WordGameLockalTutorialView) {
    FIELD(TutorialDescriptionText);
    FIELD(textObject);
    FIELD(TutorialWindowTransfrom);
    FIELD(FadeForWheelGO);
    FIELD(FadeFullGO);
    FIELD(ActionBlockerGO);
    FIELD(_boardBlocker);
    FIELD(TriggerButton);
    FIELD(Hand);
    FIELD(_handImage);
    FIELD(handTrail);
    FIELD(_group);
    FIELD(_secondsPerWord);
    FIELD(_pause);
}

namespace {

constexpr float showTime = 0.4f, hideTime = 0.2f;

}  // namespace

void WordGameLockalTutorialView::created() {
    // Switches the parts off whatever state the scene has them in, so each tutorial turns on just
    // what it needs.
    for (const auto& part :
         {FadeForWheelGO, FadeFullGO, ActionBlockerGO, _boardBlocker, TriggerButton, textObject, Hand}) {
        SetSceneNodeActive(part, false);
    }
}

void WordGameLockalTutorialView::Show() {
    _isShown = true;
    node().setActive(true);
    // Also stops a Hide that is still fading out; its completion would otherwise switch the node
    // off again.
    _fade.kill();
    _group->setAlpha(0);
    _fade = glide::fade(*_group, 1, showTime);
}

void WordGameLockalTutorialView::Hide() {
    // Only the first call after a Show does anything, so a fade that is under way isn't started
    // again.
    if (!std::exchange(_isShown, false)) return;
    HideHand();
    // The blockers go at once and not with the fade, so they don't hold the player up while it
    // runs.
    TurnOnActionBlocker(false);
    BlockBoard(false);
    TurnOnScreenTriggerButton(false);
    _fade.kill();
    // A node that isn't active has nothing to fade, so it is switched off directly instead of
    // leaving that to a tween's completion.
    if (!node().isActive()) return node().setActive(false);
    _fade = glide::fade(*_group, 0, hideTime);
    _fade.onComplete([this] { node().setActive(false); });
}

void WordGameLockalTutorialView::SetShade(Shade shade) {
    // At most one shade is on: choosing one switches the other off, and any other value clears
    // both.
    SetSceneNodeActive(FadeForWheelGO, shade == Shade::AroundWheel);
    SetSceneNodeActive(FadeFullGO, shade == Shade::Full);
}

void WordGameLockalTutorialView::TurnOnActionBlocker(bool on) {
    SetSceneNodeActive(ActionBlockerGO, on);
}

void WordGameLockalTutorialView::BlockBoard(bool block) {
    SetSceneNodeActive(_boardBlocker, block);
}

void WordGameLockalTutorialView::TurnOnScreenTriggerButton(bool on) {
    SetSceneNodeActive(TriggerButton, on);
}

void WordGameLockalTutorialView::SetTutorialTextInfo(const std::string& text) {
    UISafeTool::SetLocalizedText(TutorialDescriptionText.get(), text);
}

void WordGameLockalTutorialView::ChangeTextBlockStatus(bool on) {
    SetSceneNodeActive(textObject, on);
}

void WordGameLockalTutorialView::PlayTextAppearAnimation() {
    ChangeTextBlockStatus(true);
    _textTween.kill();
    // The box grows from nothing. The earlier tween is stopped first, since it would go on setting
    // the scale.
    TutorialWindowTransfrom->setLocalScale({0, 0, 1});
    _textTween = glide::scale(*TutorialWindowTransfrom, 1, 0.3f).ease(engine::Ease::OutBack);
}

// The hand ----------------------------------------------------------------------------------------------------------

void WordGameLockalTutorialView::ShowHand(const std::vector<engine::Node*>& letters) {
    // The old round must stop before the path is replaced, because its tween reads the path. This
    // also leaves the hand hidden when there are no letters.
    HideHand();
    // An empty path must not get further: path.size() - 1 is unsigned and would wrap around to a
    // huge index.
    if (letters.empty()) return engine::logError("Position for finger not setted!");
    path.assign(letters.begin(), letters.end());
    SetSceneNodeActive(Hand, true);
    TraceWord();
}

void WordGameLockalTutorialView::HideHand() {
    // Stopped before the trail is cleared, so that no further step of the round draws it again.
    _handPathTween.kill();
    SetSceneNodeActive(Hand, false);
    handTrail->SetPoints({});
}

void WordGameLockalTutorialView::TraceWord() {
    _progress = 0;
    // Puts the hand on the first letter while it is still to be faded in, so it doesn't appear
    // where the last round ended.
    DrawTrail();
    _handImage->setAlpha(0);
    // Progress counts in letters: a word of five goes from 0 to 4. The time is for the whole word,
    // so the hand moves faster over a long one.
    const auto last = static_cast<float>(path.size() - 1);
    auto walk = glide::value<float>(
        *this, [this] { return _progress; },
        [this](float progress) {
            _progress = progress;
            DrawTrail();
        },
        last, _secondsPerWord);
    engine::Sequence word = glide::sequence();
    // The round in order: the hand appears, walks, rests on the last letter and fades out; then
    // the trail is wiped and a pause follows.
    word.append(glide::fade(*_handImage, 1, 0.25f))
        .append(walk.ease(engine::Ease::InOutSine))
        .appendWait(0.25f)
        .append(glide::fade(*_handImage, 0, 0.35f))
        .append([this] { handTrail->SetPoints({}); })
        .appendWait(_pause);
    word.boundTo(*this).unscaled();
    // Each round is a new sequence, not a loop, so that progress, trail and hand start afresh.
    word.onComplete([this] { TraceWord(); });
    _handPathTween = word;
}

// The letters may move meanwhile: the player can shuffle them.
void WordGameLockalTutorialView::DrawTrail() {
    // A letter that is null is replaced by the hand's own position, so the drawing goes on without
    // it.
    const auto placeOf = [&](std::size_t index) { return (path[index] ? path[index] : Hand)->position(); };
    // The whole part of the progress is the letter reached, the rest is the way to the next. With
    // five letters, 2.25 gives letter 2, next 3 and part 0.25. At 4 both indexes are 4 and the
    // part is 0, so the tip rests on the last letter.
    const auto letter = std::min(static_cast<std::size_t>(std::max(0.0f, _progress)), path.size() - 1);
    const std::size_t next = std::min(letter + 1, path.size() - 1);
    const float part = _progress - static_cast<float>(letter);
    const engine::Vec3 tip = placeOf(letter) + (placeOf(next) - placeOf(letter)) * part;
    Hand->setPosition(tip);
    std::vector<engine::Vec2> points;
    // The trail runs through the letters passed and ends at the tip: at 2.25 these are letters 0,
    // 1 and 2 and then the tip, four points in the trail's own space.
    for (std::size_t i = 0; i <= letter; ++i)
        points.push_back(handTrail->node().worldToLocal(placeOf(i)).xy());
    points.push_back(handTrail->node().worldToLocal(tip).xy());
    handTrail->SetPoints(points);
}

}  // namespace Kestrova::Tillwick::Presentation
