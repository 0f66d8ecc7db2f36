#pragma once

#include "data/api/images.h"
#include "data/api/views.h"
#include "host/states/state_with_completion_source.h"
#include "promotions/messages/in_app_badges.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick {

namespace Presentation {

// The picture that leads to a message, with a text below it.
class InAppBadgeView final : public FeatureButtonView {
    ENGINE_TYPE(InAppBadgeView, FeatureButtonView)

public:
    void SetToActive(const std::string& text, bool needTextBackground, engine::Sprite& picture);

private:
    engine::Ref<engine::Image> _textBackground;
};

}  // namespace Presentation

// Keeps the badge of the farm, or of a level, up to date as long as that is on show.
class InAppBadgeRootSubState final : public States::StateWithCompletionSource {
public:
    // The root is shown while there is a badge.
    InAppBadgeRootSubState(engine::Node* container, engine::Node* buttonRoot, InAppBadgePlacement placement)
        : _container(container), _buttonRoot(buttonRoot), _placement(placement) {}

    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    engine::Task<void> Refresh(States::IStateContext& context, engine::CancelToken token);
    engine::Task<void> LoadView(States::IStateContext& context, engine::CancelToken token);

    const engine::Ref<engine::Node> _container, _buttonRoot;
    const InAppBadgePlacement _placement;
    engine::Ref<Presentation::InAppBadgeView> _view;
    std::optional<std::int32_t> _campaign;  // whose badge it is
};

// Waits for a tap on the badge, which leads to its message.
class InAppBadgeIdleSubState final : public States::StateWithCompletionSource {
public:
    explicit InAppBadgeIdleSubState(InAppBadgePlacement placement) : _placement(placement) {}

    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    void Open(States::IStateContext& context);

    const InAppBadgePlacement _placement;
};

}  // namespace Kestrova::Tillwick
