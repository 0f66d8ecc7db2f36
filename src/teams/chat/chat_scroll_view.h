#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/rect_transform.h"
#include "engine/tween/tween.h"
#include "engine/ui/scroll_view.h"
#include "teams/chat/chat_rows.h"

namespace Kestrova::Tillwick::Presentation {

// How one kind of row is made.
struct TeamsChatPoolItem {
    ENGINE_RECORD(TeamsChatPoolItem)
    TeamsChatMessageType Tag = TeamsChatMessageType::MessageIn;
    engine::Ref<TeamsChatRowView> _template;
    float OffsetX = 0;  // from the middle
};

// A long list of rows of different heights. Only those in view exist; each text is measured once, when its row is added.
// The rows' contents stay with the main view: the list knows their places in it.
class TeamsChatScrollView final : public engine::Component {
    ENGINE_TYPE(TeamsChatScrollView, engine::Component)

public:
    // Pulled down beyond the oldest row, on each movement.
    engine::Event<> OnRefreshMessageEvent;

    void InitializeData(ChatMainTabView& mainView) { _mainView = &mainView; }
    // The next row, for the entry at this place of the main view's list.
    void AddMessage(TeamsChatMessageType type, int messageId);
    void Clear();
    void UpdateVisibleMessages();
    // Fills the rows in view again.
    void RefreshActiveMessages();

    // Also on the way there.
    bool IsUserOnBottomOfContent() const {
        return _lastPlayerScrollPosition <= 0.15f || (_isGoingDown && _scrolling.isActive());
    }
    bool IsDragged() const { return _scrollRect->isDragged(); }
    void ScrollToBottom();
    // For testers: to any entry, by its place in the main view's list; and rows taken out, or put last, until news come.
    void ScrollToTop();
    void ScrollToMessage(int messageId);
    void RemoveMessage(int messageId);
    void SetLastMessage(int messageId);
    // The entry at the upper edge, and how far its row is cut there; to find back after a rebuild.
    struct Anchor {
        int messageId = -1;
        float cut = 0;
    };
    Anchor TopRow() const;
    void PlaceAtTop(Anchor anchor);

    // The rows in view, from the lowest up.
    template <class TView>
    std::vector<TView*> ViewsFromBottom() const {
        std::vector<TView*> views;
        for (auto row = _live.rbegin(); row != _live.rend(); ++row) {
            if (TView* view = row->view ? dynamic_cast<TView*>(row->view.get()) : nullptr)
                views.push_back(view);
        }
        return views;
    }

    void created() override;

private:
    struct Row {
        TeamsChatMessageType type;
        int messageId;
        float top, height;
    };
    struct LiveRow {
        std::size_t index;
        engine::Ref<TeamsChatRowView> view;
    };
    const TeamsChatPoolItem* PoolItem(TeamsChatMessageType type) const;
    TeamsChatRowView* GetObject(TeamsChatMessageType type);
    void ReturnObject(TeamsChatMessageType type, TeamsChatRowView& view);
    void Fill(const Row& row, TeamsChatRowView& view);
    void Place(const Row& row, TeamsChatRowView& view);
    void OnScrollValueChanged();
    // 1 is the top.
    void ScrollTo(float position);
    void ReturnAllObjects();
    // After a change of the order, the end comes into view.
    void ShowChangedRows();
    static constexpr float RoomAbove = 12;
    float ViewportHeight() const { return _scrollRect->viewport().height(); }

    engine::Ref<engine::ScrollView> _scrollRect;
    engine::Ref<engine::RectTransform> _contentTransform;
    std::vector<TeamsChatPoolItem> _poolItems;
    engine::Ref<engine::Node> _loading;
    int _refreshMessagesThreshold = -200;

    engine::Ref<ChatMainTabView> _mainView;
    std::vector<Row> _messages;
    std::vector<LiveRow> _live;
    std::map<TeamsChatMessageType, std::vector<engine::Ref<TeamsChatRowView>>> _idle;
    float _totalHeight = 0, _lastPlayerScrollPosition = 0;
    engine::Tween _scrolling;
    bool _isGoingDown = false;
};

}  // namespace Kestrova::Tillwick::Presentation
