#pragma once

namespace Kestrova::Tillwick {

// An action that opens a window. Whoever comes home or starts the game is invited to one thing at most: a queue passes over
// an invitation when a window has opened before it. So note that the player was invited only when the action runs.
class IWindowAction {
public:
    virtual ~IWindowAction() = default;
    virtual bool HasOpened() const = 0;
    virtual bool IsInvitation() const = 0;
};

}  // namespace Kestrova::Tillwick
