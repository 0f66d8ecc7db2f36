#pragma once

#include "core/api/funnel.h"
#include "host/api/states.h"

namespace Kestrova::Tillwick {

// Shows one message of the configuration, and goes back when the player is done with it.
class InAppMessageState final : public States::IState {
public:
    struct Args {
        std::int32_t InAppId = 0;
        Tracking::FunnelPtr Funnel;
    };
    InAppMessageState(States::IInitializeContext&, Args args) : _args(std::move(args)) {}

    // For other states. The flow stays where it is when there is no such message by then.
    static States::CommandPtr Open(std::int32_t inAppId, Tracking::FunnelPtr funnel);

    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    const Args _args;
};

}  // namespace Kestrova::Tillwick
