#pragma once

#include <vector>

#include "engine/base/event.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "engine/scene/routine.h"

namespace engine {
class RectTransform;
class RecyclingList;
class ScrollView;
}  // namespace engine

namespace Kestrova::Tillwick::Presentation {

// A row of a ranked list.
class IStickyScrollItem {
public:
    virtual ~IStickyScrollItem() = default;
    virtual int Rank() const = 0;  // from 1
    virtual void SetRankText(int rank) = 0;
    // Shows or hides what is in the row; the row itself stays.
    virtual void SetContainerActive(bool state) = 0;
};

// Shows a long list whose rows carry a component T. Derive the component of a screen from it:
//
//     class TeamsScroll final : public SimpleUnlimitedScroll<TeamView> {
//         ENGINE_TYPE(TeamsScroll, UnlimitedScrollBase)
//     };
class UnlimitedScrollBase : public engine::Component {
    ENGINE_TYPE(UnlimitedScrollBase, engine::Component)

public:
    engine::RecyclingList* Scroller() const { return _verticalScroll.get(); }
    // None without a list.
    engine::ScrollView* Scroll() const;
    virtual void Clear();

protected:
    void Generate(int totalCount);
    virtual void Generated(int index, engine::Node& row) = 0;
    // The rows that exist, in their order.
    std::vector<engine::Node*> Rows() const;

    engine::Ref<engine::RecyclingList> _verticalScroll;
    engine::Ref<engine::Node> _itemPrefab;
};

template <class T>
class SimpleUnlimitedScroll : public UnlimitedScrollBase {
public:
    // A row is about to show an item: fill it.
    engine::Event<int, T*> ItemGenerated;

    void Initialize(int totalCount) { Generate(totalCount); }
    std::vector<T*> GetAllDisplayedUsers() const {
        std::vector<T*> users;
        for (engine::Node* row : Rows()) users.push_back(row->get<T>());
        return users;
    }

protected:
    void Generated(int index, engine::Node& row) override { ItemGenerated.raise(index, row.get<T>()); }
};

// Keeps the player's own row of a ranked list in sight. That row isn't one of the list: it lies upon the
// player's real row while that is in view, and waits at the edge beyond which that is otherwise. When the
// player has another rank than last time, it travels from the old place to the new one.
class StickyScrollerBase : public UnlimitedScrollBase {
    ENGINE_TYPE(StickyScrollerBase, UnlimitedScrollBase)

public:
    // The list and the player's row are in place.
    engine::Event<> ScrollInitialized;

    void Clear() override;

protected:
    void InitializeBase(int totalCount, engine::Component* stickyItem, int itemIndex, int previousRank,
                        float rankAnimationDelay);

private:
    void Place(int previousRank);
    void StopPlacing();
    engine::Routine Settle();
    // The player's row travels to its new place, and a copy of a row, the decoy, the other way: it stands
    // for the one that has the old rank now.
    engine::Routine ChangeRank();
    engine::Routine AddDecoy(engine::Ref<engine::Node> previous, engine::Ref<engine::Node> current);
    void SwapPlaces(const engine::Ref<engine::Node>& previous, const engine::Ref<engine::Node>& current);
    void LeaveList();
    void Finish();
    // Where the row belongs for the present part of the list.
    void Stick();
    void AttachTo(engine::Node& row);
    void ParkIn(const engine::Ref<engine::RectTransform>& holder);
    // Slides to the edge beyond which an item is.
    void Align(int index);
    void CountRank(const engine::Ref<engine::Node>& row, int from, int to, float seconds);
    engine::Node* RowOfRank(int rank) const;
    IStickyScrollItem* Sticky() const;
    void ShowSticky();

    engine::Ref<engine::RectTransform> _topParent, _bottomParent;
    engine::Ref<engine::Component> _stickyItem;
    int _previousUserIndex = 0, _userIndex = 0;
    engine::RoutineHandle _placing;
    engine::Ref<engine::Node> _decoy;
    float _decoyWay = 0;
    engine::Subscription _sticking;
};

template <class T>
class StickyScroller : public StickyScrollerBase {
public:
    engine::Event<int, T*> ItemGenerated;

    // `itemIndex` is the place of the player's real row. Without a previous rank, 0, nothing travels.
    void Initialize(int totalCount, T* stickyItem, int itemIndex, int previousRank,
                    float rankAnimationDelay) {
        InitializeBase(totalCount, stickyItem, itemIndex, previousRank, rankAnimationDelay);
    }
    std::vector<T*> GetAllDisplayedUsers() const {
        std::vector<T*> users;
        for (engine::Node* row : Rows()) users.push_back(row->get<T>());
        return users;
    }

protected:
    void Generated(int index, engine::Node& row) override { ItemGenerated.raise(index, row.get<T>()); }
};

}  // namespace Kestrova::Tillwick::Presentation
