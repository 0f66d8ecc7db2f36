#pragma once

#include "engine/base/event.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova::TillwickShared::Modules::UI {

// The base of the lobby's feature buttons. A button shows its content only in the game modes that it is
// meant for, and tells the lobby when it wants the player's attention.
class BaseLobbyButtonController : public engine::Component {
    ENGINE_TYPE(BaseLobbyButtonController, engine::Component)

public:
    engine::Event<> onNeedUserReaction;

    void enabled() override;
    bool IsEnabledInCurrentGameMode() const;
    // Whatever the mode is, until the button is enabled the next time.
    virtual void EnableContent(bool on);

protected:
    virtual void OnNeedUserReaction() { onNeedUserReaction.raise(); }

private:
    engine::Ref<engine::Node> content;
    bool _isEnabledInVistasMode = false, _isEnabledInSeasonRooms = false, _isEnabledInWordGame = false;
};

}  // namespace Kestrova::TillwickShared::Modules::UI
