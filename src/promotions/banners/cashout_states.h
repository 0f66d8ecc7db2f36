#pragma once

#include "data/api/views.h"
#include "host/states/state_with_completion_source.h"
#include "promotions/banners/cashout_button.h"

// The button of the partner who pays for playing, on the farm of the players whom the setting "gco_segments" names.

namespace Kestrova::GcoButton {

// Brings the button in, and keeps it as long as the farm is on show.
class GcoButtonRootState final : public States::StateWithCompletionSource {
public:
    explicit GcoButtonRootState(engine::Node* container) : _container(container) {}

    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    const engine::Ref<engine::Node> _container;
};

// Waits for a tap on the button, which leads to a message.
class GcoButtonIdleState final : public States::StateWithCompletionSource {
public:
    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    void IconClicked(States::IStateContext& context, bool collect);
};

}  // namespace Kestrova::GcoButton
