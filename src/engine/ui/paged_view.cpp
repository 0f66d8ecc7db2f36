/*
 * Makes the scroll view on the same node come to rest on pages. While the content moves, follow
 * finds the page nearest to the window's middle, tells the page followers how near they are and
 * reports a change; when a drag ends, snap chooses a page and goTo glides there. Pages and
 * distances are read afresh for each of these steps. Nothing is followed before initialize, which
 * started calls unless it has already run.
 */
#include "engine/ui/paged_view.h"

#include <algorithm>
#include <cmath>

#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

namespace engine {

ENGINE_DESCRIBE(PagedView) {
    FIELD(onPageChanged);
    FIELD_AS(startPage_, "startPage");
    OPERATION(next);
    OPERATION(previous);
}

void PagedView::enabled() {
    scrollView_ = node().get<ScrollView>();
    if (!scrollView_) return;
    scrollView_->onDragBegan.subscribe(whileEnabled(), [this] {
        // A glide still under way would work against the drag.
        snapping_.kill();
        pageAtGrab_ = currentPage_;
    });
    scrollView_->onDragEnded.subscribe(whileEnabled(), [this] { snap(); });
    scrollView_->onChanged.subscribe(whileEnabled(), [this](Vec2) { follow(); });
}

void PagedView::started() {
    if (!isInitialized_) initialize();
}

std::vector<RectTransform*> PagedView::pages() const {
    std::vector<RectTransform*> pages;
    if (!scrollView_ || !scrollView_->content()) return pages;
    const Node& content = scrollView_->content()->node();
    for (int i = 0; i < content.childCount(); ++i) {
        const Node& child = *content.child(i);
        if (child.isSelfActive() && child.rectangle()) pages.push_back(child.rectangle());
    }
    return pages;
}

void PagedView::initialize() {
    if (!scrollView_) return;
    isInitialized_ = true;
    // No page has this index, so the first follow reports the page even if it is the same as
    // before.
    currentPage_ = -1;
    // Distances are measured on the rectangles, so the pages must be laid out first.
    layout::updateAll();
    goTo(startPage_, true);
    follow();
}

float PagedView::distance(const RectTransform& page) const {
    const RectTransform& window = scrollView_->viewport();
    const Vec3 center = page.node().localToWorld(page.rect().center());
    const Vec2 away = window.node().worldToLocal(center).xy() - window.rect().center();
    return scrollView_->horizontal() ? away.x : away.y;
}

void PagedView::goTo(int page, bool atOnce) {
    const std::vector<RectTransform*> pages = this->pages();
    if (pages.empty()) return;
    snapping_.kill();
    scrollView_->stop();
    page = std::clamp(page, 0, static_cast<int>(pages.size()) - 1);
    const float away = distance(*pages[static_cast<std::size_t>(page)]);
    // Moving the content back by the distance brings the page to the middle: a page 300 to the
    // right turns an offset of -100 into -400.
    Vec2 offset = scrollView_->contentOffset();
    (scrollView_->horizontal() ? offset.x : offset.y) -= away;
    if (atOnce) return scrollView_->setContentOffset(offset);
    snapping_ = glide::value<Vec2>(
                    *this, [this] { return scrollView_ ? scrollView_->contentOffset() : Vec2(); },
                    [this](Vec2 at) {
                        if (!scrollView_) return;
                        scrollView_->stop();
                        scrollView_->setContentOffset(at);
                    },
                    offset, 0.3f)
                    .ease(Ease::OutCubic)
                    .unscaled();
}

void PagedView::follow() {
    if (!isInitialized_) return;
    const std::vector<RectTransform*> pages = this->pages();
    int nearest = -1;
    float least = 0;
    for (std::size_t i = 0; i < pages.size(); ++i) {
        const float away = std::abs(distance(*pages[i]));
        const Vec2 size = pages[i]->rect().size();
        // Keeps the division below from meeting a page without size.
        const float length = std::max(1.f, scrollView_->horizontal() ? size.x : size.y);
        for (PageFollower* follower : pages[i]->node().getAll<PageFollower>()) {
            // A page 400 long and 100 away from the middle gets 0.75.
            follower->setCentred(std::clamp(1 - away / length, 0.f, 1.f));
        }
        if (nearest < 0 || away < least) nearest = static_cast<int>(i), least = away;
    }
    if (nearest == currentPage_) return;
    // Set before the event, so that handlers calling next or currentPage start from the new page.
    currentPage_ = nearest;
    onPageChanged.raise(nearest);
}

void PagedView::snap() {
    // A flick counts even when the next page isn't the nearest yet.
    constexpr float flick = 400;
    const Vec2 velocity = scrollView_->velocity();
    // The next page comes when the content moves left or up, which is negative on X but positive
    // on Y.
    const float forward = scrollView_->horizontal() ? -velocity.x : velocity.y;
    int page = currentPage_;
    // If the drag itself has already reached another page, the flick doesn't add a second step.
    // Beyond the ends goTo clamps.
    if (page == pageAtGrab_ && std::abs(forward) > flick) page += forward > 0 ? 1 : -1;
    goTo(page);
}

}  // namespace engine
