/*
 * Registers the promotions' shared views and states with the host. The badge and button states
 * hang as sub-states under the states of the lobby and the level: a root sub-state is given its
 * nodes from the parent's shared view, and an idle sub-state goes with the parent's idle state.
 * The factories look the view up through the context they are handed, so it is needed when they
 * run and not when they are registered.
 */
#include "host/states/state_factory.h"
#include "hud/api/level_states.h"
#include "hud/api/level_view.h"
#include "lobby/api/lobby_states.h"
#include "lobby/api/lobby_view.h"
#include "promotions/api/promotions.h"
#include "promotions/banners/cashout_states.h"
#include "promotions/messages/in_app_badge_states.h"
#include "promotions/messages/in_app_message_state.h"

namespace Kestrova::Tillwick {

using States::IInitializeContext;

namespace {

template <class TState>
void AddIdleBadge(States::StateFactory& states, InAppBadgePlacement placement) {
    // The placement is captured by value, as the factory may run after this function has returned.
    states.AddSubState<TState, InAppBadgeIdleSubState, typename TState::Args>(
        [placement](IInitializeContext&, typename TState::Args) {
            return std::make_shared<InAppBadgeIdleSubState>(placement);
        });
}

}  // namespace

void AddPromotionStates(IServiceCollection& services, States::StateFactory& states) {
    Assets::AddSharedView<Presentation::InAppBadgeView>(services);
    Assets::AddSharedView<Incent::CashoutButtonController>(services);
    states.Add<InAppMessageState>();
    states.AddSubState<LobbyRootState, InAppBadgeRootSubState, LobbyRootState::Args>(
        [](IInitializeContext& context, LobbyRootState::Args) {
            const auto& lobby = context.Get<Assets::SharedView<LobbyView>>().View();
            return std::make_shared<InAppBadgeRootSubState>(
                lobby.InAppBadgeContainer(), lobby.InAppBadgeRootTransform(), InAppBadgePlacement::Lobby);
        });
    states.AddSubState<LevelRootState, InAppBadgeRootSubState, LevelRootState::Args>(
        [](IInitializeContext& context, LevelRootState::Args) {
            // In the level one node is both the container and the root transform, where the lobby
            // has a separate one for each.
            engine::Node* place = context.Get<Assets::SharedView<LevelView>>().View().InAppBadgeContainer();
            return std::make_shared<InAppBadgeRootSubState>(place, place, InAppBadgePlacement::Level);
        });
    // The placement has to match the one given to the root sub-state of the same screen above.
    AddIdleBadge<LobbyIdleState>(states, InAppBadgePlacement::Lobby);
    AddIdleBadge<LevelIdleState>(states, InAppBadgePlacement::Level);
    states.AddSubState<LobbyRootState, GcoButton::GcoButtonRootState, LobbyRootState::Args>(
        [](IInitializeContext& context, LobbyRootState::Args) {
            return std::make_shared<GcoButton::GcoButtonRootState>(
                context.Get<Assets::SharedView<LobbyView>>().View().GcoButton());
        });
    states.AddSubState<LobbyIdleState, GcoButton::GcoButtonIdleState, LobbyIdleState::Args>(
        [](IInitializeContext&, LobbyIdleState::Args) {
            return std::make_shared<GcoButton::GcoButtonIdleState>();
        });
}

}  // namespace Kestrova::Tillwick
