/*
 * Moves the chat's window over its rows and rebuilds their layout after one is removed or moved to
 * the end. Positions run from 1 at the top to 0 at the bottom. Both edits go through
 * ShowChangedRows, because each row's top depends on the heights before it.
 */
#include <algorithm>

#include "engine/base/log.h"
#include "teams/chat/chat_main_view.h"

namespace Kestrova::Tillwick::Presentation {

void TeamsChatScrollView::ScrollToTop() {
    ScrollTo(1);
}

// Into the middle of the window, as far as there is something above and below.
void TeamsChatScrollView::ScrollToMessage(int messageId) {
    const auto row = std::ranges::find(_messages, messageId, &Row::messageId);
    if (row == _messages.end()) return engine::logWarning("No message found with the given ID.");
    const float half = ViewportHeight() / 2, hidden = _totalHeight - ViewportHeight();
    if (hidden <= 0) return;
    // Rows near either end stop at that end. With a viewport of 600 and a total of 2000, a row at
    // 900 of height 100 gives 900 + 50 - 300 = 650, so the position is 1 - 650 / 1400, about 0.54.
    const float offset = row->top <= half                                ? 0
                         : row->top + row->height >= _totalHeight - half ? hidden
                                                                         : row->top + row->height / 2 - half;
    ScrollTo(1 - offset / hidden);
}

void TeamsChatScrollView::RemoveMessage(int messageId) {
    const auto row = std::ranges::find(_messages, messageId, &Row::messageId);
    if (row == _messages.end()) return engine::logWarning("There is no message with this ID.");
    ReturnAllObjects();
    _messages.erase(row);
    ShowChangedRows();
}

void TeamsChatScrollView::SetLastMessage(int messageId) {
    const auto row = std::ranges::find(_messages, messageId, &Row::messageId);
    if (row == _messages.end()) return engine::logWarning("There is no message with this ID.");
    ReturnAllObjects();
    // The others keep their order: 1, 2, 3, 4 becomes 1, 3, 4, 2 for message 2.
    std::rotate(row, row + 1, _messages.end());
    ShowChangedRows();
}

void TeamsChatScrollView::ShowChangedRows() {
    _totalHeight = _messages.empty() ? 0 : RoomAbove;
    for (Row& row : _messages) {
        row.top = _totalHeight;
        _totalHeight += row.height;
    }
    _contentTransform->setHeight(_totalHeight);
    // Ends a running scroll first, so that it can't move the position set next.
    _scrolling.kill();
    _scrollRect->setVerticalPosition(0);
    UpdateVisibleMessages();
}

}  // namespace Kestrova::Tillwick::Presentation
