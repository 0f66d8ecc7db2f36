/*
 * Builds the views for items from their templates on a bare canvas and reads back what a player
 * would see: amounts, counter positions, places in grids and tooltips. The fixture supplies the
 * screen, the canvas and a hand that waits, taps and takes pictures. The tests fill a view with an
 * item and an amount and then look up its child nodes by path, so renaming a node in a template
 * breaks them.
 */
#include <gtest/gtest.h>

#include "app/types.h"
#include "engine/assets/assets.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "player/api/sku_catalog.h"
#include "ui/api/item_grids.h"
#include "ui/api/tooltips.h"
#include "ui/items/cell_sku_item_view.h"
#include "ui/support.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using namespace Kestrova::Tillwick::Presentation;
using engine::Node;
using TillwickShared::UI::GenericUISkuItem;
using TillwickShared::UI::UISkuItem;

namespace {

using Lines = std::vector<std::string>;

// The canvas node is created after the Screens base and before the constructor's body, so it is
// there when Begin runs. The destructor also fails a test whose own checks passed if complaints
// were gathered on the way.
class Items : public testing::Test, protected Screens {
protected:
    Items() : Screens(registerGameTypes) {
        Begin();
        canvas.add<engine::Canvas>().setMode(engine::CanvasMode::Overlay);
    }
    ~Items() override { EXPECT_EQ(complaints, Lines()); }

    // Hangs the copy under the canvas unless a parent is given. The template's name must exist,
    // since the result of the search is dereferenced unchecked.
    Node& Make(const std::string& name, Node* parent = nullptr) {
        return engine::instantiate(*engine::findTemplate(name), parent ? parent : &canvas);
    }

    Node& canvas = Node::create("Canvas");
};

TEST_F(Items, ShowHowMuchOfThemThereIs) {
    struct Case {
        SkuId sku;
        int amount;
        std::string generic, simple;
        bool isInfinite;
    };
    // Amounts of timed items are minutes: 90 reads "1h 30m" in the generic view and "90M" in the
    // simple one, 1440 reads "1d" and "1440M". The infinity sign doesn't follow from the time
    // alone, as NoAds has it for -1 but not for 1440.
    const Case cases[] = {
        {SkuId::Coins, 12500, "12,500", "x12500", false},
        {SkuId::Hammer, 3, "3", "x3", false},
        {SkuId::PreGameFireworksUnlimited, 90, "1h 30m", "90M", true},
        {SkuId::LivesUnlimited, 30, "30m", "30M", false},
        {SkuId::NoAds, -1, "", "-1M", true},
        {SkuId::NoAds, 1440, "1d", "1440M", false},
        {SkuId::WheelOfFortune, 1, "<cspace=0.01em>Spin", "<cspace=0.01em>Spin", false},
    };
    Node& background = Node::create("Background", &canvas);
    background.add<engine::RectTransform>().setSizeDelta({1080, 1920});
    background.add<engine::Image>().setColor({1, 0.957f, 0.863f, 1});
    // Seven columns, 140 apart, run from -420 to 420 and so lie evenly around the middle of the
    // picture.
    float x = -420;
    for (const Case& test : cases) {
        Node& generic = Make("items/sku_item");
        generic.rectangle()->setAnchoredPosition({x, 200});
        generic.get<GenericUISkuItem>()->SetFromSkuAssets(test.sku, test.amount);
        EXPECT_EQ(generic.find("Block/Count")->get<engine::Text>()->text(), test.generic)
            << engine::enumName(test.sku);
        EXPECT_EQ(generic.find("Block/Item/Infinity")->isActive(), test.isInfinite)
            << engine::enumName(test.sku);
        Node& simple = Make("items/simple_sku_item");
        simple.rectangle()->setAnchoredPosition({x, -100});
        simple.get<UISkuItem>()->SetFromSkuAssets(test.sku, test.amount);
        EXPECT_EQ(simple.find("Count")->get<engine::Text>()->text(), test.simple)
            << engine::enumName(test.sku);
        x += 140;
    }
    hand.wait(0.1);
    // The last child is the simple view of the last case. Its text has a spacing tag before the
    // word, and just the four letters of "Spin" may be laid out.
    EXPECT_EQ(canvas.children().back()->find("Count")->get<engine::Text>()->letters().size(), 4u) << "Spin";
    hand.savePicture("items");
}

TEST_F(Items, HaveTheirCounterWhereItIsAskedFor) {
    auto& item = *Make("items/sku_item").get<GenericUISkuItem>();
    const auto counter = [&] { return item.node().find("Block/Count")->rectangle()->anchoredPosition(); };
    GenericSKUItemParam look;
    for (const auto& place : enumInfo(CounterPositions()).members()) {
        look.CounterPosition = static_cast<CounterPositions>(place.value);
        item.SetFromSkuAssets(SkuId::Coins, 5, &look);
        // Reads the expected side from the enum member's own name: 1 for `after`, -1 for `before`,
        // 0 for neither. A new position is thus tested without a change here, as long as its name
        // tells the side.
        const auto side = [&](const char* after, const char* before) {
            return place.name.find(after) != std::string::npos    ? 1
                   : place.name.find(before) != std::string::npos ? -1
                                                                  : 0;
        };
        const int x = side("right", "left"), y = side("top", "bottom");
        // Compares only the sign of the offset, so the counter may be moved a little without
        // breaking the test.
        EXPECT_EQ((counter().x > 0) - (counter().x < 0), x) << place.name;
        EXPECT_EQ((counter().y > 0) - (counter().y < 0), y) << place.name;
    }
}

TEST_F(Items, HaveTheirPlacesInGrids) {
    Node& grid = Make("dynamic_grid");
    auto& layout = *grid.get<DynamicGridLayout>();
    // Names each place by its parent and its index there, as in "M1". The grids are reset first,
    // so that one count doesn't affect the next.
    const auto places = [&](int count) {
        layout.ResetGrids();
        std::string names;
        for (const engine::RectTransform* place : layout.GetBundlePositions(count)) {
            names += place->node().parent()->name() + std::to_string(place->node().siblingIndex()) + " ";
        }
        return names;
    };
    EXPECT_EQ(places(0), "");
    EXPECT_EQ(places(3), "S0 S1 S2 ");
    EXPECT_EQ(places(5), "M1 M2 M3 M4 N0 ");
    EXPECT_EQ(places(9), "A1 A2 A3 A4 B1 B2 B3 B4 C1 ");
    // There are four rows of four, so 20 items get only 16 places.
    EXPECT_EQ(places(20), "A1 A2 A3 A4 B1 B2 B3 B4 C1 C2 C3 C4 D0 D1 D2 D3 ");

    // Height to width is about 1.78 for the standard screen, which also counts when lying on its
    // side, 2.17 for the long one, and 1.33 and 1.6 for tablets. At 2.22 the type is unknown.
    const std::pair<engine::Vec2, DiviceScreenType> screens[] = {
        {{1080, 1920}, DiviceScreenType::StandartScreen}, {{1920, 1080}, DiviceScreenType::StandartScreen},
        {{1080, 2340}, DiviceScreenType::LongScreen},     {{1080, 2400}, DiviceScreenType::UnknownScreen},
        {{1536, 2048}, DiviceScreenType::TabletScreen},   {{1200, 1920}, DiviceScreenType::TabletScreen}};
    for (const auto& [size, type] : screens)
        EXPECT_EQ(DiviceScreenDetector::DetectDevice(size), type) << size.y;
}

TEST_F(Items, AreToldByTooltips) {
    Node& node = Make("items/prize_tooltip");
    auto& tooltip = *node.get<GenericPrizeTooltip>();
    const auto isOpen = [&] { return Hand::find("Around").isActive(); };
    const auto shown = [&] {
        return node.find("Bubble/Items")->isActive() ? "items" : TextOf("Bubble/One/Amount");
    };
    tooltip.UpdateView(SkuItem(SkuId::Coins, 250));
    tooltip.ShowTooltip(true);
    EXPECT_EQ(shown(), "250");
    hand.wait(0.5);
    hand.savePicture("tooltip_coins");
    // A tap beside the bubble closes a tooltip that was opened without an end.
    hand.tap(Hand::Place(0, 900));
    EXPECT_FALSE(node.find("Around")->isActive());

    tooltip.UpdateView(
        {SkuItem(SkuId::Coins, 250), SkuItem(SkuId::Hammer, 2), SkuItem(SkuId::LivesUnlimited, 30)});
    EXPECT_EQ(shown(), "items");
    tooltip.ShowTooltip(true, true, 1);
    hand.wait(0.6);
    hand.savePicture("tooltip_items");
    // Opened again 0.6 seconds into a showing that was to last one second. After one more second
    // the old end has passed, and it must not close the new showing.
    tooltip.ShowTooltip(true);
    hand.wait(1);
    EXPECT_TRUE(isOpen()) << "opened again without an end";
    tooltip.ShowTooltip(true, true, 1);
    hand.wait(1.1);
    EXPECT_FALSE(node.find("Around")->isActive());

    auto& row = *Make("tooltip_row").get<TillwickShared::UI::TooltipGridView>();
    const auto visible = [&] {
        std::string names;
        // The plus sign is a child too, and its name is "+". Three items still give "A+B", so the
        // row shows no more than two entries.
        for (const Node* child : row.node().children()) names += child->isActive() ? child->name() : "";
        return names;
    };
    row.Setup(SkuItem(SkuId::Coins, 5));
    EXPECT_EQ(visible(), "A");
    row.Setup({SkuItem(SkuId::Coins, 5), SkuItem(SkuId::Hammer, 1), SkuItem(SkuId::Shovel, 1)});
    EXPECT_EQ(visible(), "A+B");
    hand.wait(0.5);
}

}  // namespace
