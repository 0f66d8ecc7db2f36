/*
 * Counts a label up or down from an old value in three stages, each with its own tween. SetValues
 * stores the numbers and shows the old one, at once or after _setDelay. Play waits for the
 * effect's delay and then starts Count, whose progress from 0 to 1 makes Show write each number in
 * between.
 */
#include "ui/texts/text_counter_effect.h"

#include <cmath>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace glide = engine::glide;

ENGINE_DESCRIBE(UITextCounterEffect) {
    FIELD(_prefix);
    FIELD(_text);
    FIELD(_addValue);
    FIELD(_oldValue);
    FIELD(_flowCurve);
    FIELD(_setDelay);
}

void UITextCounterEffect::SetValues(std::int64_t oldValue, double addValue) {
    _oldValue = oldValue;
    _addValue = addValue;
    Kestrova::Tillwick::KillAndClear(_tweenSetDelay);
    const auto show = [this] { SetNumber(_oldValue); };
    if (_setDelay != 0) {
        _tweenSetDelay = glide::call(*this, _setDelay, show);
    } else {
        show();
    }
}

void UITextCounterEffect::Play() {
    BaseEffect::Play();
    if (_addValue == 0) return;
    Kestrova::Tillwick::KillAndClear(_tweenDelay);
    _tweenDelay = glide::call(*this, Delay(), [this] { Count(); });
}

void UITextCounterEffect::Count() {
    // This also drops a waiting show from SetValues, which would otherwise throw the label back to
    // the old value in the middle of the count.
    KillAndClear();
    _progress = 0;
    SetNumber(_oldValue);
    _tweenProgress = glide::value<float>(
        *this, [this] { return _progress; },
        [this](float progress) {
            _progress = progress;
            Show();
        },
        1, Duration());
    if (_flowCurve.isEmpty()) {
        _tweenProgress.ease(engine::Ease::Linear);
    } else {
        _tweenProgress.ease(_flowCurve);
    }
}

void UITextCounterEffect::Show() {
    // Without a curve the share is the progress itself: from 100 with 50 added, a quarter of the
    // way gives 12.5, rounded to 12, so the label shows 112.
    const double share = _flowCurve.isEmpty() ? _progress : _flowCurve.at(_progress);
    // Halves go to the even neighbour.
    SetNumber(_oldValue + static_cast<std::int64_t>(std::nearbyint(_addValue * share)));
}

void UITextCounterEffect::Interrupting() {
    BaseEffect::Interrupting();
    KillAndClear();
}

void UITextCounterEffect::SetNumber(std::int64_t number) {
    SetString(engine::formatShown("{0:n0}", {number}));
}

void UITextCounterEffect::SetString(const std::string& text) {
    _text->setText(_prefix + text);
    if (isDebug) engine::logError(node().name() + " + " + text);
}

void UITextCounterEffect::KillAndClear() {
    for (engine::Tween* tween : {&_tweenDelay, &_tweenProgress, &_tweenSetDelay}) {
        Kestrova::Tillwick::KillAndClear(*tween);
    }
}
