#pragma once

#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/base/task.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"
#include "ui/api/loading_screen.h"

namespace engine {
class CanvasGroup;
class RectTransform;
class Slider;
class Text;
}  // namespace engine

namespace Kestrova::TillwickShared::UI {

// What can be read meanwhile, by language.
struct LoadingTooltips {
    ENGINE_RECORD(LoadingTooltips)
    struct Language {
        ENGINE_RECORD(Language)
        std::string LanguageCode;
        std::vector<std::string> Txt, BadTxt;  // BadTxt is for a slow connection
    };
    std::vector<Language> Tips;

    // None for a language without tips.
    const Language* Find(const std::string& languageCode) const;
};

// The program's first picture, which stays until the farm stands behind it. With `_nextScene` it loads the game as soon as
// it has been drawn itself.
class LoadingScreen final : public engine::Component, public Tillwick::ILoadingScreen {
    ENGINE_TYPE(LoadingScreen, engine::Component)

public:
    void Show(bool simulates) override;
    void Hide() override;
    bool IsShown() const override;
    void Report(float progress) override { _targetProgress = std::max(_targetProgress, progress); }

    void created() override;
    void started() override;
    void update() override;

private:
    // Each begins when it can be seen without a hitch: the first one with this screen's pictures, the other one with those of
    // the game behind it.
    static engine::Task<void> Come(engine::Ref<LoadingScreen> self);
    static engine::Task<void> Leave(engine::Ref<LoadingScreen> self);
    void SetBlocksTouches(bool on);
    void ShowTip();
    void Advance(float seconds);
    void CoverTheScreen();

    std::string _nextScene, _loadingTipsJson;
    float _loadingScreenDelay = 1, _changeTextDelay = 3;
    engine::Ref<Tillwick::BaseEffect> _fadeInEffect,
        _fadeOutEffect;               // plays when it leaves, and when it comes
    engine::Ref<engine::Node> _dusk;  // hides the game, but doesn't darken it while the pictures fade
    engine::Ref<engine::RectTransform> _picture;
    engine::Ref<engine::Slider> _loadingSlider;
    engine::Ref<engine::Text> _loadingText;

    LoadingTooltips _loadingTooltips;
    engine::Tween _hiding;
    bool _isComing = false, _isFading = false, _fakeIt = false, _slowConnectionEventSent = false;
    float _timer = 0, _changeTextTimer = 0, _sinceFakeUpdate = 0;
    float _targetProgress = 0, _targetProgressVelocity = 0;
};

}  // namespace Kestrova::TillwickShared::UI
