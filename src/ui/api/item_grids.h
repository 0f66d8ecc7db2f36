#pragma once

#include <vector>

#include "engine/scene/rect_transform.h"
#include "engine/ui/layout.h"
#include "ui/api/sku_item_view.h"

// Screens that show several items lay them out with these.

namespace Kestrova::Tillwick::Presentation {

// Up to two lines of simple item views. The second line takes what the first one has no room for.
class ItemGridController final : public engine::Component {
    ENGINE_TYPE(ItemGridController, engine::Component)

public:
    // Empties it.
    void Initialise();
    engine::Node& AddItemToGrid(const SkuItem& item);
    void ForceUIRebuild();

private:
    engine::Ref<TillwickShared::UI::UISkuItem> _itemPrefab;
    engine::Ref<engine::HorizontalGroup> _line1Grid, _line2Grid;
    int _maxCountGrid1 = 4;
    std::vector<engine::Ref<engine::Node>> _skuGrid;
    std::vector<engine::Ref<engine::RectTransform>> Grids;  // that depend on the lines
};

// Item views of one kind or the other below one parent.
class ItemGridLayoutController final : public engine::Component {
    ENGINE_TYPE(ItemGridLayoutController, engine::Component)

public:
    ENGINE_MEMBER_ENUM(ItemsFlow, int, OldBased, Generic)

    // Empties it.
    void Initialise();
    // None when there is no template, or no room for another simple view.
    engine::Node* AddItemToGrid(const SkuItem& item);
    void ForceUIRebuild();

private:
    ItemsFlow CurrentFlow = ItemsFlow::OldBased;
    engine::Ref<TillwickShared::UI::UISkuItem> _itemPrefab;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _itemGenericPrefab;
    engine::Ref<GenericSkuItemParamsSO> _genericSkuItemParamsSO;
    int _maxCountGrid = 4;  // for simple views
    engine::Ref<engine::Node> _Grid;
    std::vector<engine::Ref<TillwickShared::UI::UISkuItem>> _skuGrid;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _skuGridGeneric;
    std::vector<engine::Ref<engine::RectTransform>> Grids;
};

// Prepared places for up to 16 items, in one, two or four lines. Screens fly their items to them.
class DynamicGridLayout final : public engine::Component {
    ENGINE_TYPE(DynamicGridLayout, engine::Component)

public:
    // In the items' order; they are visible from then on. Items beyond the last place get none.
    std::vector<engine::RectTransform*> GetBundlePositions(int count);
    void ResetGrids();
    void CleanLayouts();
    void created() override { CleanLayouts(); }

private:
    using Line = engine::Ref<engine::HorizontalGroup>;
    static void HideChildren(const Line& line, bool keepsLines);

    Line _smallLayout, _mediumLayoutLineOne, _mediumLayoutLineTwo, _bigLayoutLineOne, _bigLayoutLineTwo,
        _bigLayoutLineThree, _bigLayoutLineFour;
};

ENGINE_ENUM(DiviceScreenType, int, StandartScreen, LongScreen, TabletScreen, ExtraLargeScreen, UnknownScreen)

// Tells the shape of the screen, however it is held.
class DiviceScreenDetector final : public engine::Component {
    ENGINE_TYPE(DiviceScreenDetector, engine::Component)

public:
    static DiviceScreenType DetectDevice();
    static DiviceScreenType DetectDevice(engine::Vec2 screen);
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

// Enlarges a rectangle, once, as much as the screen is longer than the reference.
class UIScaler final : public engine::Component {
    ENGINE_TYPE(UIScaler, engine::Component)

public:
    void started() override;

private:
    float _targetWidth = 1080, _targetHeight = 1920;
};

}  // namespace Kestrova::TillwickShared::UI
