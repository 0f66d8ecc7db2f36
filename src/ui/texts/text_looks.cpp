/*
 * Changes how a label looks, by moving its letters, aligning it, turning it grey or choosing its
 * text by platform. The warp and the wave both rebuild the label first, then move the letter
 * corners and report that with lettersMoved. The grey look works from colours and a material
 * remembered in InitMaterial, which therefore has to run before SetGrayscale.
 */
#include "ui/texts/text_looks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/texture.h"
#include "engine/scene/node.h"
#include "platform/services.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

using engine::Vec2;

namespace {

constexpr const char* layerColors[] = {"_FaceColor", "_OutlineColor", "_UnderlayColor", "_GlowColor"};
constexpr const char* faceTexture = "_FaceTex";

}  // namespace

ENGINE_DESCRIBE(InklineWarpText) {
    OPTIONAL(text);
    FIELD(vertexCurve);
    FIELD(yCurveScaling);
}

ENGINE_DESCRIBE(InklineWaveAnimation) {
    FIELD(_waveSpeed);
    FIELD(_spacingFactor);
    FIELD(_scaleMagnitude);
    FIELD(_characterOffset);
    FIELD(_enableXScale);
    OPERATION(Play);
}

ENGINE_DESCRIBE(InklineRealigner) {
    FIELD(_padding);
    FIELD(_update);
}

ENGINE_DESCRIBE(GrayscaleInkline) {}

void InklineWarpText::enabled() {
    if (!text) text = node().get<engine::Text>();
    engine::TextBlock::anyChanged().subscribe(whileEnabled(), [this](engine::TextBlock& changed) {
        // The event reports changes of other labels as well, hence the comparison. The flag keeps
        // changes that WarpText itself causes from starting it again without end.
        if (!isForceUpdatingMesh && text && &changed == text.get()) WarpText();
    });
    WarpText();
}

void InklineWarpText::disabled() {
    // A rebuild lays the letters out anew and so takes the bend away.
    if (text) text->rebuild();
}

void InklineWarpText::WarpText() {
    if (!text) return;
    isForceUpdatingMesh = true;
    // Start from straight letters, or each call would bend the result of the last one further.
    text->rebuild();
    const engine::Rect bounds = text->textBounds();
    for (engine::Letter& letter : text->letters()) {
        // An empty width would lead to a division by zero below.
        if (!letter.isVisible || bounds.width <= 0) continue;
        // Each letter turns around the middle of its width on the baseline, so it stays whole and
        // is only moved and tilted.
        const Vec2 anchor{(letter.corners[0].x + letter.corners[2].x) / 2, letter.baseline};
        constexpr float step = 0.0001f;
        // With bounds from 20 and 200 wide, an anchor at 70 has the place 0.25. A curve value of
        // 0.4 there, scaled by 50, lifts the letter by 20.
        const float place = (anchor.x - bounds.x) / bounds.width;
        const float height = vertexCurve.at(place) * yCurveScaling;
        // The slope comes from a second sample a tiny step to the right. That step is turned back
        // into label units for the angle, so that both sides of the triangle have the same
        // measure.
        const float rise = vertexCurve.at(place + step) * yCurveScaling - height;
        const float angle = std::atan2(rise, step * bounds.width);
        const float cosine = std::cos(angle), sine = std::sin(angle);
        for (Vec2& corner : letter.corners) {
            const Vec2 from = corner - anchor;
            corner = anchor + Vec2{from.x * cosine - from.y * sine, from.x * sine + from.y * cosine + height};
        }
    }
    text->lettersMoved();
    isForceUpdatingMesh = false;
}

void InklineWaveAnimation::Play(bool play) {
    _play = play;
    _startTime = engine::Session::current().clock().time();
    // Seconds for one whole sine wave: a speed of 10 gives about 0.63.
    _fullCycleDuration = 2 * std::numbers::pi / _waveSpeed;
    if (!play && _inklineText) _inklineText->rebuild();
}

void InklineWaveAnimation::lateUpdate() {
    if (!_play || !_inklineText) return;
    // Each frame scales fresh letters; otherwise the scales of all frames would multiply.
    _inklineText->rebuild();
    const double now = engine::Session::current().clock().time();
    float shift = 0;
    int index = -1;
    for (engine::Letter& letter : _inklineText->letters()) {
        // Counted before the visibility check, so that a hidden letter still takes its turn in the
        // wave.
        ++index;
        // A letter starts one full wave and the offset after the one before it: with the defaults,
        // letter 2 begins after about 1.36 seconds. Until then it is skipped.
        const double sinceStart = now - _startTime - (_fullCycleDuration + _characterOffset) * index;
        if (!letter.isVisible || sinceStart < 0) continue;
        // The sine is halved, so a magnitude of 0.1 swings the scale between 0.95 and 1.05.
        const float scale = 1 + _scaleMagnitude * static_cast<float>(std::sin(sinceStart * _waveSpeed)) / 2;
        shift += _spacingFactor * (scale - 1);
        const Vec2 pivot = (letter.corners[0] + letter.corners[3]) * 0.5f + Vec2{shift, 0};
        for (Vec2& corner : letter.corners) {
            corner = pivot + (corner - pivot) * Vec2{_enableXScale ? scale : 1, scale};
        }
    }
    _inklineText->lettersMoved();
}

void InklineRealigner::RefreshPadding(engine::Text* label) const {
    if (!label) return;
    // Indexed by _padding, so the order here must stay that of PaddingType.
    constexpr engine::TextAlign aligns[] = {engine::TextAlign::Left, engine::TextAlign::Center,
                                            engine::TextAlign::Right};
    label->setAlign(aligns[static_cast<int>(_padding)]);
    label->setRow(engine::TextRow::Middle);
}

engine::Color GrayscaleInkline::ConvertToGrayscale(const engine::Color& color) {
    // The weights add up to 1, so white stays white, while pure red becomes a grey of 0.299.
    const float gray = 0.299f * color.r + 0.587f * color.g + 0.114f * color.b;
    return {gray, gray, gray, color.a};
}

void GrayscaleInkline::InitMaterial(engine::AssetPtr<engine::Texture> grayscaleFaceTexture) {
    _textMesh = node().get<engine::Text>();
    if (!_textMesh) return;
    _grayscaleFaceTexture = std::move(grayscaleFaceTexture);
    // Call this while the label is coloured: whatever it has now is what SetGrayscale(false)
    // brings back.
    _originalMaterial = _textMesh->material();
    _originalTextColor = _textMesh->color();
    _originalGradient = _textMesh->cornerColors();
}

void GrayscaleInkline::SetGrayscale(bool on) {
    if (!_textMesh) return;
    if (!on) {
        _textMesh->setColor(_originalTextColor);
        _textMesh->setMaterial(_originalMaterial);
        _textMesh->setCornerColors(_originalGradient);
        return;
    }
    // Grey is worked out from the remembered colours and not the present ones, so switching it on
    // twice gives the same result.
    _textMesh->setColor(ConvertToGrayscale(_originalTextColor));
    engine::TextBlock::Corners corners = _originalGradient;
    for (engine::Color* corner :
         {&corners.upperLeft, &corners.upperRight, &corners.lowerLeft, &corners.lowerRight}) {
        *corner = ConvertToGrayscale(*corner);
    }
    _textMesh->setCornerColors(corners);
    if (!_originalMaterial) return;
    // The copy takes the grey colours, and the original material stays coloured for the way back.
    const engine::AssetPtr<engine::Material> gray = _originalMaterial->copy();
    for (const char* color : layerColors) {
        if (gray->has(color)) gray->setColor(color, ConvertToGrayscale(gray->color(color)));
    }
    if (_grayscaleFaceTexture && gray->texture(faceTexture)) {
        gray->setTexture(faceTexture, _grayscaleFaceTexture);
    }
    _textMesh->setMaterial(gray);
}

}  // namespace Kestrova::Tillwick::Presentation

ENGINE_DESCRIBE(PlatformText) {
    FIELD(_platform);
    FIELD(_platformText);
}

ENGINE_DESCRIBE(TextFromPlatform) {
    FIELD(_textMesh);
    FIELD(PlatfromTextsList);
    FIELD(_DefaultPlatform);
}

const PlatformText& TextFromPlatform::CurrentPlatformText() const {
    const std::string& platform = platform::Services::current().device.platformName;
    const auto found = std::ranges::find(PlatfromTextsList, platform, &PlatformText::_platform);
    // The first entry with exactly this name wins. The reference points into this component and
    // holds only as long as the list isn't changed.
    return found == PlatfromTextsList.end() ? _DefaultPlatform : *found;
}

void TextFromPlatform::started() {
    Kestrova::SetLocalizedTextId(_textMesh.get(), CurrentPlatformText()._platformText,
                                 CurrentPlatformText()._platformText);
}
