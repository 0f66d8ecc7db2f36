#pragma once

namespace Kestrova::Tillwick {

// Covers the game while it starts, or while one farm takes another's place. Whoever loads something reports how far it
// is; the highest share counts. `AM::Scene` finds it.
class ILoadingScreen {
public:
    virtual ~ILoadingScreen() = default;
    // Without reports the bar goes on by itself with `simulates`.
    virtual void Show(bool simulates = false) = 0;
    virtual void Hide() = 0;
    // Also while it fades away.
    virtual bool IsShown() const = 0;
    virtual void Report(float progress) = 0;
};

}  // namespace Kestrova::Tillwick
