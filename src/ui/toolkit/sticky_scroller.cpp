/*
 * Fills a recycling list and keeps one separate row, the sticky item, at the player's place in it.
 * InitializeBase stores the old and new index, builds the list and calls Place, at once or after a
 * delay. Place starts Settle for an unchanged place or ChangeRank for a journey. Both end in
 * Finish, unless the item vanishes during the journey, and from then on scroll changes reach
 * Stick, which moves the row between its real row and the two edge holders.
 */
#include "ui/toolkit/sticky_scroller.h"

#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/scroll_view.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

using engine::Node;

ENGINE_DESCRIBE(UnlimitedScrollBase) {
    FIELD(_verticalScroll);
    FIELD(_itemPrefab);
}

engine::ScrollView* UnlimitedScrollBase::Scroll() const {
    return _verticalScroll->scrollView();
}

void UnlimitedScrollBase::Clear() {
    _verticalScroll->clear();
}

void UnlimitedScrollBase::Generate(int totalCount) {
    _verticalScroll->generate(_itemPrefab.get(), totalCount,
                              [this](int index, Node& row) { Generated(index, row); });
}

std::vector<Node*> UnlimitedScrollBase::Rows() const {
    std::vector<Node*> rows;
    for (const auto& cell : _verticalScroll->cells()) {
        if (cell.node) rows.push_back(cell.node.get());
    }
    return rows;
}

ENGINE_DESCRIBE(StickyScrollerBase) {
    FIELD(_topParent);
    FIELD(_bottomParent);
}

IStickyScrollItem* StickyScrollerBase::Sticky() const {
    return dynamic_cast<IStickyScrollItem*>(_stickyItem.get());
}

void StickyScrollerBase::ShowSticky() {
    if (IStickyScrollItem* sticky = Sticky()) sticky->SetContainerActive(true);
}

// Searches the existing rows only, so a rank scrolled far out of sight gives null. Callers have to
// expect that.
Node* StickyScrollerBase::RowOfRank(int rank) const {
    for (Node* row : Rows()) {
        const auto* item = row->get<IStickyScrollItem>();
        if (item && item->Rank() == rank) return row;
    }
    return nullptr;
}

void StickyScrollerBase::InitializeBase(int totalCount, engine::Component* stickyItem, int itemIndex,
                                        int previousRank, float rankAnimationDelay) {
    if (totalCount <= 0 || !stickyItem) return;
    // An earlier placement must end before the fields that its routine reads are overwritten.
    StopPlacing();
    _stickyItem = stickyItem;
    if (Sticky()) Sticky()->SetContainerActive(!Rows().empty());
    // Ranks count from 1 and indices from 0: rank 8 becomes 7. No previous rank, 0, becomes -1,
    // which Place keeps from being used as a list index.
    _previousUserIndex = previousRank - 1;
    _userIndex = itemIndex;
    LeaveList();
    Generate(totalCount);
    if (rankAnimationDelay > 0) {
        _placing = delayedCall(rankAnimationDelay, [this, previousRank] { Place(previousRank); });
    } else {
        Place(previousRank);
    }
}

void StickyScrollerBase::StopPlacing() {
    stopRoutine(_placing);
    if (_decoy) _decoy->destroy();
}

void StickyScrollerBase::Place(int previousRank) {
    if (!Sticky() || !node().isActive()) return;
    // With previous rank 5 and index 4 the place is the same, so Settle runs; with index 2 the row
    // travels from rank 5 to 3.
    const bool isMoved = previousRank > 0 && _userIndex != _previousUserIndex;
    if (isMoved) Sticky()->SetRankText(previousRank);
    _placing = startRoutine(isMoved ? ChangeRank() : Settle());
}

engine::Routine StickyScrollerBase::Settle() {
    _verticalScroll->jumpTo(_userIndex);
    co_await engine::waitFrame();
    if (Node* row = RowOfRank(_userIndex + 1); row && _stickyItem) {
        _stickyItem->node().setActive(true);
        AttachTo(*row);
    }
    Finish();
}

engine::Routine StickyScrollerBase::ChangeRank() {
    const int previousRank = _previousUserIndex + 1, currentRank = _userIndex + 1;
    _verticalScroll->jumpTo(_previousUserIndex);
    co_await engine::waitFrame();
    // Looked up a frame after the jump, with the list standing at the old place. A new place far
    // from it has no row yet, so current is null and no decoy is made.
    const engine::Ref<Node> previous = RowOfRank(previousRank), current = RowOfRank(currentRank);
    // One that has come from a place out of sight would only hide the player's row.
    if (previous && current) co_await AddDecoy(previous, current);
    if (previous && _stickyItem) AttachTo(*previous);
    co_await engine::waitSeconds(1);
    // The item may have been destroyed during the second of waiting, and everything below
    // dereferences it.
    if (!_stickyItem) co_return;
    const bool isInView =
        _userIndex >= _verticalScroll->firstIndex() && _userIndex <= _verticalScroll->lastIndex();
    // Two ways to travel: with the new place in view the rows swap visibly; otherwise the player's
    // row slides towards an edge while its number counts, and the list then scrolls to it.
    if (isInView && current) {
        SwapPlaces(previous, current);
    } else {
        Align(_userIndex);
        CountRank(&_stickyItem->node(), previousRank, currentRank, 2);
        if (_decoy) _decoy->destroy();
    }
    co_await engine::waitSeconds(1);
    _verticalScroll->scrollTo(_userIndex, engine::ListPlace::Center, 2);
    Finish();
}

engine::Routine StickyScrollerBase::AddDecoy(engine::Ref<Node> previous, engine::Ref<Node> current) {
    _decoy = &engine::instantiate(*previous, previous.get());
    _decoy->setLocalPosition({});
    co_await engine::waitFrame();
    // Both are checked again because a frame has passed since the copy was made.
    if (!_decoy || !current) co_return;
    _decoy->setParent(current.get());
    // Read after the change of parent and before the position is zeroed: this is the height to
    // which SwapPlaces later sends the copy.
    _decoyWay = _decoy->rectangle()->anchoredPosition().y;
    _decoy->setLocalPosition({});
    _decoy->setLocalRotation({});
    if (auto* item = _decoy->get<IStickyScrollItem>()) item->SetRankText(_userIndex + 1);
}

void StickyScrollerBase::SwapPlaces(const engine::Ref<Node>& previous, const engine::Ref<Node>& current) {
    // Holds its own references to the rows, since the glide calls it long after this method has
    // returned.
    const auto showRows = [previous, current](bool on) {
        for (const engine::Ref<Node>& row : {previous, current}) {
            if (auto* item = row ? row->get<IStickyScrollItem>() : nullptr) item->SetContainerActive(on);
        }
    };
    showRows(false);
    _verticalScroll->scrollTo(_userIndex, engine::ListPlace::Center, 1);
    const int previousRank = _previousUserIndex + 1, currentRank = _userIndex + 1;
    // The two counts mirror each other: from rank 8 to 5 the player's row counts 8 to 5 while the
    // decoy counts 5 to 8, both in half a second.
    if (_decoy) {
        CountRank(_decoy, currentRank, previousRank, 0.5f);
        glide::moveAnchoredY(*_decoy->rectangle(), _decoyWay, 0.5f);
    }
    Node& sticky = _stickyItem->node();
    sticky.setParent(current.get());
    CountRank(&sticky, previousRank, currentRank, 0.5f);
    // Also when it is stopped on the way.
    glide::moveAnchoredY(*sticky.rectangle(), 0, 0.5f).onKill([showRows, decoy = _decoy] {
        showRows(true);
        if (decoy) decoy->destroy();
    });
}

// Writes the first number at once and then glides to the last. The row must exist on the call;
// show checks it again, as it may go while the numbers run.
void StickyScrollerBase::CountRank(const engine::Ref<Node>& row, int from, int to, float seconds) {
    const auto show = [row](int rank) {
        if (auto* item = row ? row->get<IStickyScrollItem>() : nullptr) item->SetRankText(rank);
    };
    show(from);
    glide::value<int>(
        *row, [from] { return from; }, show, to, seconds)
        .ease(engine::Ease::Linear);
}

void StickyScrollerBase::Finish() {
    // ChangeRank has just started its last scroll when it gets here, so Stick can follow the row
    // during it.
    if (engine::ScrollView* scroll = Scroll()) {
        _sticking = scroll->onChanged.subscribe([this](engine::Vec2) { Stick(); });
    }
    ScrollInitialized.raise();
}

void StickyScrollerBase::Stick() {
    if (!_stickyItem) return;
    // A list that fits its viewport can't scroll the player's row out of sight.
    if (_verticalScroll->contentHeight() <= _verticalScroll->viewportHeight()) return;
    Node* row = _verticalScroll->cell(_userIndex);
    const float position = Scroll()->normalizedPosition().y;
    constexpr float top = 0.9999f;
    // Position 1 is the top and 0 the bottom. The first row counts as fully shown from 0.9999 up,
    // the last of the list from about 0.0001 down; rows between them are never at an end.
    const bool isAtEnd =
        _userIndex == 0 ? position >= top : _userIndex + 1 == _verticalScroll->count() && position <= 1 - top;
    // A row at the very edge may be seen in part only: the player's row waits there until one more is in
    // view, or until the list ends with it.
    if (_userIndex >= _verticalScroll->lastIndex() && !isAtEnd) {
        ParkIn(_bottomParent);
    } else if (_userIndex <= _verticalScroll->firstIndex() && !isAtEnd) {
        ParkIn(_topParent);
    } else if (row) {
        AttachTo(*row);
    }
}

void StickyScrollerBase::AttachTo(Node& row) {
    Node& sticky = _stickyItem->node();
    ShowSticky();
    // Stick comes here on scroll changes, so a row that already lies in place is left alone.
    if (sticky.parent() == &row) return;
    sticky.setParent(&row, false);
    sticky.setLocalPosition({});
    sticky.setLocalRotation({});
}

void StickyScrollerBase::ParkIn(const engine::Ref<engine::RectTransform>& holder) {
    ShowSticky();
    Node& sticky = _stickyItem->node();
    if (!holder || sticky.parent() == &holder->node()) return;
    sticky.setParent(&holder->node(), false);
    sticky.rectangle()->setAnchoredPosition(holder->anchoredPosition());
}

void StickyScrollerBase::Align(int index) {
    const engine::Ref<engine::RectTransform>* holder = nullptr;
    // The top takes in two rows more than are out of sight: with first index 10, index 11 still
    // goes to the top holder, while 12 goes nowhere.
    if (_verticalScroll->lastIndex() < index) {
        holder = &_bottomParent;
    } else if (index < _verticalScroll->firstIndex() + 2) {
        holder = &_topParent;
    }
    Node& sticky = _stickyItem->node();
    if (!holder || !*holder || sticky.parent() == &(*holder)->node()) return;
    sticky.setParent(&(*holder)->node());
    glide::moveAnchoredY(*sticky.rectangle(), 0, 1);
}

// The row that it lies on is about to show another item.
void StickyScrollerBase::LeaveList() {
    // Needs a sticky item: InitializeBase and Clear both make sure of one before they call.
    if (engine::ScrollView* scroll = Scroll()) _stickyItem->node().setParent(&scroll->node());
}

void StickyScrollerBase::Clear() {
    StopPlacing();
    _sticking.reset();
    if (Sticky()) {
        // Hidden and moved out before the base class clears the list, so that it doesn't hang on a
        // row that the list gives up.
        Sticky()->SetContainerActive(false);
        LeaveList();
    }
    UnlimitedScrollBase::Clear();
}

}  // namespace Kestrova::Tillwick::Presentation
