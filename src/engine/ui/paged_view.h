#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/control_event.h"
#include "engine/tween/tween.h"

namespace engine {

class RectTransform;
class ScrollView;

// A component of a page that follows how near it is to the middle: 1 there, 0 a whole page away.
class PageFollower {
public:
    virtual ~PageFollower() = default;
    virtual void setCentred(float share) = 0;
};

// Lets the scroll view beside it rest only where one of the content's children, its pages, stands in the
// middle. A flick goes one page on.
class PagedView final : public Component {
    ENGINE_TYPE(PagedView, Component)

public:
    // When another page has become the nearest to the middle.
    ControlEvent<int> onPageChanged;

    // Set it before `initialize`.
    void setStartPage(int page) { startPage_ = page; }
    // Takes the pages that are there, and goes to the start page at once.
    void initialize();

    int currentPage() const { return currentPage_; }
    void goTo(int page, bool atOnce = false);
    void next() { goTo(currentPage_ + 1); }
    void previous() { goTo(currentPage_ - 1); }

    void enabled() override;
    void started() override;

private:
    std::vector<RectTransform*> pages() const;
    // From the window's middle, along its direction.
    float distance(const RectTransform& page) const;
    void follow();
    void snap();

    int startPage_ = 0, currentPage_ = -1;
    int pageAtGrab_ = 0;
    bool isInitialized_ = false;
    Ref<ScrollView> scrollView_;
    Tween snapping_;
};

}  // namespace engine
