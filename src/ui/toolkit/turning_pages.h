#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/ui/paged_view.h"

namespace Kestrova::Tillwick::Presentation {

// Beside a paged view: its pages turn by themselves, back and forth, and there is a dot for each. They rest while a
// finger holds them, and whoever turns them himself has longer to read.
class TurningPages final : public engine::Component {
    ENGINE_TYPE(TurningPages, engine::Component)

public:
    // From the first page on, with so many of them. At 0 seconds only the player turns them.
    void Begin(int pages, double secondsForEach, double secondsAfterTouch);

    void created() override;
    void update() override;

private:
    void Start();
    void GoTo(int page);
    void ShowDots(int page);
    void WaitFor(double seconds);

    std::vector<engine::Ref<engine::Image>> _dots;
    engine::AssetPtr<engine::Sprite> _selected, _unselected;
    engine::Ref<engine::PagedView> _pages;
    int _count = 0, _direction = 1, _pageAtGrab = 0;
    double _secondsForEach = 0, _secondsAfterTouch = 0, _nextTurn = 0;
    bool _isHeld = false;
};

}  // namespace Kestrova::Tillwick::Presentation
