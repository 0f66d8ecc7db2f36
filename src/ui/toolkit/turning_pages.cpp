/*
 * Turns the pages of a paged view on a timer and keeps the dots in step with it. Begin stores the
 * settings and created finds the view; whichever comes later leads to a Start with both in place.
 * After that update turns a page when _nextTurn has passed, and drags and dot clicks push that
 * moment back through WaitFor. Page changes come back from the view through onPageChanged to
 * ShowDots.
 */
#include "ui/toolkit/turning_pages.h"

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TurningPages) {
    FIELD(_dots);
    FIELD(_selected);
    FIELD(_unselected);
}

void TurningPages::created() {
    _pages = node().get<engine::PagedView>();
    _pages->onPageChanged.subscribe(life(), [this](int page) { ShowDots(page); });
    if (auto* scroll = node().get<engine::ScrollView>()) {
        scroll->onDragBegan.subscribe(life(), [this] {
            _isHeld = true;
            // Remembered so that the end of the drag can tell a turned page from one that slid
            // back; in the latter case the direction stays.
            _pageAtGrab = _pages->currentPage();
        });
        scroll->onDragEnded.subscribe(life(), [this] {
            _isHeld = false;
            // They go on the way that he has turned them.
            if (_pages->currentPage() != _pageAtGrab)
                _direction = _pages->currentPage() > _pageAtGrab ? 1 : -1;
            WaitFor(_secondsAfterTouch);
        });
    }
    for (std::size_t i = 0; i < _dots.size(); ++i) {
        auto* button = _dots[i]->node().getInParents<engine::Button>();
        if (button) button->onClick.subscribe(life(), [this, i] { GoTo(static_cast<int>(i)); });
    }
    Start();
}

void TurningPages::Begin(int pages, double secondsForEach, double secondsAfterTouch) {
    _count = pages;
    _secondsForEach = secondsForEach;
    _secondsAfterTouch = secondsAfterTouch;
    _direction = 1;
    _isHeld = false;
    // Whoever shows it in his own first moment is earlier than it.
    if (_pages) Start();
}

void TurningPages::Start() {
    _pages->initialize();
    ShowDots(0);
    WaitFor(_secondsForEach);
}

void TurningPages::update() {
    // With a single page both directions lead out of range, so turning back below would not help.
    if (_isHeld || _count < 2 || _secondsForEach <= 0 ||
        engine::Session::current().clock().realtime() < _nextTurn)
        return;
    const int next = _pages->currentPage() + _direction;
    // Of three pages, page 2 going forward would reach 3, so the direction flips and page 1
    // follows.
    if (next < 0 || next >= _count) _direction = -_direction;
    _pages->goTo(_pages->currentPage() + _direction);
    // A finger that comes down now was meant for the page before.
    StandsStill::Await(node());
    WaitFor(_secondsForEach);
}

void TurningPages::GoTo(int page) {
    _pages->goTo(page);
    WaitFor(_secondsAfterTouch);
}

void TurningPages::WaitFor(double seconds) {
    _nextTurn = engine::Session::current().clock().realtime() + seconds;
}

void TurningPages::ShowDots(int page) {
    for (std::size_t i = 0; i < _dots.size(); ++i) {
        auto* button = _dots[i]->node().getInParents<engine::Button>();
        (button ? button->node() : _dots[i]->node()).setActive(_count > 1 && static_cast<int>(i) < _count);
        _dots[i]->setSprite(static_cast<int>(i) == page ? _selected : _unselected);
    }
}

}  // namespace Kestrova::Tillwick::Presentation
