/*
 * Shows a long chat with few objects: every entry is measured once as it is added, and only rows
 * within the viewport hold a view. AddMessage stacks rows from the top down, and
 * UpdateVisibleMessages, which also runs on every scroll change, gives views to those in sight.
 * Views wander between _idle, sorted by type, and _live, whose indices point into _messages.
 * Offsets grow downwards from the top, while the normalized position is 0 at the bottom.
 */
#include "teams/chat/chat_scroll_view.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "teams/chat/chat_main_view.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsChatPoolItem) {
    FIELD(Tag);
    FIELD(_template);
    FIELD(OffsetX);
}
ENGINE_DESCRIBE(TeamsChatScrollView) {
    FIELD(_scrollRect);
    FIELD(_contentTransform);
    FIELD(_poolItems);
    FIELD(_loading);
    FIELD(_refreshMessagesThreshold);
}

void TeamsChatScrollView::created() {
    _scrollRect->onChanged.subscribe(life(), [this](engine::Vec2) { OnScrollValueChanged(); });
}

// Rows ------------------------------------------------------------------------------------------------------------------

const TeamsChatPoolItem* TeamsChatScrollView::PoolItem(TeamsChatMessageType type) const {
    // Null also when the type is listed but has no template, so callers can use the template
    // unchecked.
    const auto item = std::ranges::find(_poolItems, type, &TeamsChatPoolItem::Tag);
    return item != _poolItems.end() && item->_template ? &*item : nullptr;
}

TeamsChatRowView* TeamsChatScrollView::GetObject(TeamsChatMessageType type) {
    auto& idle = _idle[type];
    while (!idle.empty()) {
        const engine::Ref<TeamsChatRowView> view = idle.back();
        idle.pop_back();
        // A view may have been destroyed while it lay idle; it is dropped and the next one tried.
        if (!view) continue;
        view->node().setActive(true);
        return view.get();
    }
    const TeamsChatPoolItem* item = PoolItem(type);
    if (!item) {
        engine::logWarning("Pool with tag " + engine::enumName(type) + " doesn't exist.");
        return nullptr;
    }
    TeamsChatRowView& view = engine::instantiate(*item->_template, &_contentTransform->node());
    view.node().setActive(true);
    return &view;
}

void TeamsChatScrollView::ReturnObject(TeamsChatMessageType type, TeamsChatRowView& view) {
    // The view keeps its old content while idle, so it has to be filled again before it is seen.
    view.node().setActive(false);
    _idle[type].emplace_back(&view);
}

void TeamsChatScrollView::Fill(const Row& row, TeamsChatRowView& view) {
    if (const TeamsChatMessageContainer* entry = _mainView ? _mainView->GetViewData(row.messageId) : nullptr)
        view.Show(*entry, *_mainView);
}

void TeamsChatScrollView::Place(const Row& row, TeamsChatRowView& view) {
    engine::RectTransform& rectangle = *view.node().rectangle();
    // Hung by its top edge from the top of the content. The anchored position grows upwards, hence
    // the minus: a row with top 300 sits at -300.
    rectangle.setPivot({0.5f, 1});
    rectangle.setAnchors({0.5f, 1}, {0.5f, 1});
    const TeamsChatPoolItem* item = PoolItem(row.type);
    rectangle.setAnchoredPosition({item ? item->OffsetX : 0, -row.top});
}

// The view is borrowed only to measure and goes straight back, so one object can serve all rows of
// a type. It is filled first, since a row's height may depend on its text; the chat must therefore
// already hold the entry. After heights of 100 and 80 the third row starts at RoomAbove + 180. A
// type without a template adds no row.
void TeamsChatScrollView::AddMessage(TeamsChatMessageType type, int messageId) {
    TeamsChatRowView* view = GetObject(type);
    if (!view) return;
    if (_messages.empty()) _totalHeight = RoomAbove;
    Row row{type, messageId, _totalHeight, 0};
    Fill(row, *view);
    row.height = view->GetHeight();
    ReturnObject(type, *view);
    _messages.push_back(row);
    _totalHeight += row.height;
    _contentTransform->setHeight(_totalHeight);
}

void TeamsChatScrollView::ReturnAllObjects() {
    for (const LiveRow& row : _live) {
        if (row.view) ReturnObject(_messages[row.index].type, *row.view);
    }
    _live.clear();
}

void TeamsChatScrollView::Clear() {
    _scrolling.kill();
    // Before the rows go, because the type of each live view is looked up in _messages.
    ReturnAllObjects();
    _messages.clear();
    _totalHeight = 0;
    _contentTransform->setHeight(0);
}

void TeamsChatScrollView::UpdateVisibleMessages() {
    const float top = _scrollRect->contentOffset().y, bottom = top + ViewportHeight();
    const auto isInView = [&](const Row& row) { return row.top + row.height > top && row.top < bottom; };
    std::vector<LiveRow> live;
    // Those that go first: what comes may take their objects.
    for (const LiveRow& row : _live) {
        // A destroyed view is left out here, and the second loop gives its row a new one.
        if (!row.view) continue;
        if (isInView(_messages[row.index])) {
            live.push_back(row);
        } else {
            ReturnObject(_messages[row.index].type, *row.view);
        }
    }
    // Bottom edges never decrease down the list, so the first row in view can be found by halving.
    // With top at 100, a row from 0 to 100 is passed over and one from 100 to 180 is the first.
    const auto first =
        std::ranges::upper_bound(_messages, top, {}, [](const Row& row) { return row.top + row.height; });
    for (auto row = first; row != _messages.end() && isInView(*row); ++row) {
        const auto index = static_cast<std::size_t>(row - _messages.begin());
        if (std::ranges::find(live, index, &LiveRow::index) != live.end()) continue;
        TeamsChatRowView* view = GetObject(row->type);
        if (!view) continue;
        Fill(*row, *view);
        Place(*row, *view);
        live.push_back({index, view});
    }
    // TopRow takes the front of _live for the highest row, and new rows above were appended behind
    // the old ones.
    std::ranges::sort(live, {}, &LiveRow::index);
    _live = std::move(live);
}

void TeamsChatScrollView::RefreshActiveMessages() {
    // A copy is walked, so the loop's iterators hold if _live changes while a row is filled.
    // Heights and places stay as AddMessage measured them.
    for (const LiveRow& row : std::vector(_live)) {
        if (row.view) Fill(_messages[row.index], *row.view);
    }
}

// Scrolling -------------------------------------------------------------------------------------------------------------

void TeamsChatScrollView::OnScrollValueChanged() {
    UpdateVisibleMessages();
    const bool isPulled =
        !_messages.empty() && _scrollRect->contentOffset().y <= static_cast<float>(_refreshMessagesThreshold);
    _loading->setActive(isPulled);
    _lastPlayerScrollPosition = _scrollRect->normalizedPosition().y;
    // Raised at every scroll change while the offset is within the threshold, not once for each
    // pull, so a listener must expect repeats.
    if (isPulled) OnRefreshMessageEvent.raise();
}

void TeamsChatScrollView::ScrollToBottom() {
    ScrollTo(0);
}

void TeamsChatScrollView::ScrollTo(float position) {
    // An earlier glide or the list's own movement would otherwise go on writing the same position.
    _scrolling.kill();
    _scrollRect->stop();
    _isGoingDown = position == 0;
    _scrolling = engine::glide::value<float>(
                     *_scrollRect, [scroll = _scrollRect] { return scroll->normalizedPosition().y; },
                     [scroll = _scrollRect](float to) { scroll->setVerticalPosition(to); }, position, 1)
                     .ease(engine::Ease::InOutQuart);
}

TeamsChatScrollView::Anchor TeamsChatScrollView::TopRow() const {
    if (_live.empty()) return {};
    const Row& row = _messages[_live.front().index];
    return {row.messageId, _scrollRect->contentOffset().y - row.top};
}

// Keeps the reader's place when rows are added above. A row at 300 seen from offset 340 has a cut
// of 40; if it moves to 500, the offset becomes 540, or less where the content ends sooner. An id
// that is not among the rows leaves the offset alone.
void TeamsChatScrollView::PlaceAtTop(Anchor anchor) {
    const auto row = std::ranges::find(_messages, anchor.messageId, &Row::messageId);
    if (row == _messages.end()) return;
    const float room = std::max(_totalHeight - ViewportHeight(), 0.0f);
    _scrollRect->setContentOffset(
        {_scrollRect->contentOffset().x, std::clamp(row->top + anchor.cut, 0.0f, room)});
}

}  // namespace Kestrova::Tillwick::Presentation
