#pragma once

#include <string>
#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "player/api/payments.h"
#include "vistas/api/indicators.h"

// Small pieces on the buttons and panels of the lobby.

namespace Kestrova::Tillwick::Presentation {

ENGINE_ENUM(DeactivateOptionsEnum, int, SimpleSceneNode, ImageShaderShineEffect,
            ImageShaderShineEffectWithAnimator)

// Leaves a decoration out on weak devices.
class DegradedDeactivateComponent final : public engine::Component {
    ENGINE_TYPE(DegradedDeactivateComponent, engine::Component)

public:
    void started() override;

private:
    DeactivateOptionsEnum currentOption = DeactivateOptionsEnum::SimpleSceneNode;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// On the button of a shop: whether it has a sale or, better still, something free.
class UIBadge final : public engine::Component {
    ENGINE_TYPE(UIBadge, engine::Component)

public:
    void SetupItem();

private:
    engine::Ref<engine::Node> saleBadgeObject;
    engine::Ref<engine::Text> saleBudgeText;
    engine::Ref<engine::Node> _freeBadge;
    PaymentPageTypes pageType = PaymentPageTypes::Store;
    std::vector<PaymentPageTypes> _additionalPageTypes;
};

// Keeps badges up to date: each second, and when the store or an offer opens.
class UIBadgeMenuController final : public engine::Component {
    ENGINE_TYPE(UIBadgeMenuController, engine::Component)

public:
    void started() override;
    void update() override;

private:
    void Refresh() const;

    std::vector<engine::Ref<UIBadge>> uiBadges;
    double _nextTime = 0;
};

// A light that the indicators switch.
class Indicator final : public engine::Component {
    ENGINE_TYPE(Indicator, engine::Component)

public:
    void enabled() override;
    void started() override;

private:
    void Refresh();

    engine::Ref<engine::Node> _indicatorView;
    IndicatorType currentIndicatorType = IndicatorType::None;
    engine::RoutineHandle _waiting;
};

// A window that fades in. It is gone as soon as it is hidden.
struct WindowState {
    ENGINE_RECORD(WindowState)
    void Init();
    void SetState(bool shown);

    engine::Ref<engine::Node> _windowObject;
    engine::Ref<engine::CanvasGroup> _canvasGroup;
    float _durationTransition = 0.2f, _delayTransition = 0.1f;
    engine::Tween _fadeTween;
};

// Reports taps on a character in a level.
class SendCharacterClickedEvent final : public engine::Component {
    ENGINE_TYPE(SendCharacterClickedEvent, engine::Component)

public:
    void started() override;

private:
    engine::Ref<engine::Button> button;
};

#ifdef GAME_TEST_AIDS
// Takes everything from the player that he owns.
class ResetUserStatsButton final : public engine::Component {
    ENGINE_TYPE(ResetUserStatsButton, engine::Component)

public:
    void enabled() override;

private:
    static void Reset();

    engine::Ref<engine::Button> _resetButton;
};
#endif

}  // namespace Kestrova::Tillwick
