#pragma once

namespace Kestrova::TillwickShared::Game {

// The level on the screen, for popups over it. It registers itself with AM.
class IRunningLevel {
public:
    virtual ~IRunningLevel() = default;
    // Back to the farm, or to the seasonal room.
    virtual void QuitLevel(bool seasonalTransition) = 0;
    // The same on the player's request: he may see an ad before, or be asked when progress would be lost.
    virtual void LeaveLevel() = 0;
    // Lost, unless the player gets more moves.
    virtual bool IsOutOfMoves() const = 0;
};

}  // namespace Kestrova::TillwickShared::Game
