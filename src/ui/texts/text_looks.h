#pragma once

#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/tween/curve.h"

// Components that change how the label of their node looks.

namespace Kestrova::Tillwick::Presentation {

// Bends the letters along a curve, which goes from the left edge (0) to the right edge (1) of the text.
class InklineWarpText final : public engine::Component {
    ENGINE_TYPE(InklineWarpText, engine::Component)

public:
    void WarpText();
    void enabled() override;
    void disabled() override;

private:
    engine::Ref<engine::Text> text;  // unless set, the one of the node
    engine::Curve vertexCurve{{{0, 0, 0, 1}, {0.5f, 1, 0, 0}, {1, 0, 1, 0}}};
    float yCurveScaling = 50;  // how high a curve value of 1 lifts a letter
    bool isForceUpdatingMesh = false;
};

// Makes the letters swell one after another.
class InklineWaveAnimation final : public engine::Component {
    ENGINE_TYPE(InklineWaveAnimation, engine::Component)

public:
    bool IsPlaying() const { return _play; }
    void Play(bool play);
    void created() override { _inklineText = node().get<engine::Text>(); }
    void lateUpdate() override;

private:
    float _waveSpeed = 10, _spacingFactor = 1, _scaleMagnitude = 0.1f;
    float _characterOffset = 0.05f;  // seconds from letter to letter, beside a whole wave
    bool _enableXScale = false;

    engine::Ref<engine::Text> _inklineText;
    double _startTime = 0, _fullCycleDuration = 0;
    bool _play = false;
};

// Aligns the label at the chosen moment, whatever it was made with.
class InklineRealigner final : public engine::Component {
    ENGINE_TYPE(InklineRealigner, engine::Component)

public:
    ENGINE_MEMBER_ENUM(PaddingType, int, Left, Center, Right)
    ENGINE_MEMBER_ENUM(UpdateType, int, Created, Started, Enabled)

    void RefreshPadding(engine::Text* label) const;
    void created() override { Refresh(UpdateType::Created); }
    void started() override { Refresh(UpdateType::Started); }
    void enabled() override { Refresh(UpdateType::Enabled); }

private:
    void Refresh(UpdateType moment) const {
        if (_update == moment) RefreshPadding(node().get<engine::Text>());
    }

    PaddingType _padding = PaddingType::Left;
    UpdateType _update = UpdateType::Created;
};

// Turns the label grey and back.
class GrayscaleInkline final : public engine::Component {
    ENGINE_TYPE(GrayscaleInkline, engine::Component)

public:
    // Remembers the label's colours. The texture takes the place of its own one while it is grey.
    void InitMaterial(engine::AssetPtr<engine::Texture> grayscaleFaceTexture = {});
    void SetGrayscale(bool on);
    static engine::Color ConvertToGrayscale(const engine::Color& color);

private:
    engine::Ref<engine::Text> _textMesh;
    engine::AssetPtr<engine::Material> _originalMaterial;
    engine::AssetPtr<engine::Texture> _grayscaleFaceTexture;
    engine::Color _originalTextColor;
    engine::TextBlock::Corners _originalGradient;
};

}  // namespace Kestrova::Tillwick::Presentation

// The key of a text for one platform.
struct PlatformText {
    ENGINE_RECORD(PlatformText)
    std::string _platform, _platformText = "Android";
};

// Shows the text that belongs to the platform on which the game runs.
class TextFromPlatform final : public engine::Component {
    ENGINE_TYPE(TextFromPlatform, engine::Component)

public:
    const PlatformText& CurrentPlatformText() const;
    void started() override;

private:
    engine::Ref<engine::Text> _textMesh;
    std::vector<PlatformText> PlatfromTextsList;
    PlatformText _DefaultPlatform;
};
