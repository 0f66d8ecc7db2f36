/*
 * Feeds lists of availability lines to the feature and checks which one it picks, and which farm
 * is then marked as unfinished. Every case gets a world and two farms of its own, so the marks of
 * one don't reach the next.
 */
#include <gtest/gtest.h>

#include "features/support.h"
#include "vistas/farm/content_availability_feature.h"

namespace Kestrova::Vistas {
namespace {

struct TwoFarms final : Tillwick::IFarmDataSet {
    TwoFarms() {
        first._farmStringType = "TheFarm";
        second._farmStringType = "Mall";
    }
    std::vector<Tillwick::FarmData_SO*> Farms() const override { return {&first, &second}; }
    std::vector<Tillwick::FarmData_SO*> Seasonals() const override { return {}; }
    // Mutable, because the const Farms() hands out pointers through which the farms can be
    // changed.
    mutable Tillwick::FarmData_SO first, second;
};

// The application has the version 20000, and it's 10 May 2026.
TEST(ContentAvailability, TheLastLineThatFitsCounts) {
    struct Case {
        const char* items;
        const char* expected;
        const char* unfinished;  // the farm that will have more tasks
    };
    // Both version limits belong to the range, as 20000 to 20000 fits while 20001 and 19999 don't.
    // Atlantis, which isn't in the set, is passed over in the third case, where a known farm fits,
    // and taken in the fourth, where nothing else does. An "l" of -3 counts as 0.
    for (const Case& c : {
             Case{R"([{"id":1,"f":"TheFarm","l":2,"sl":1},{"id":2,"f":"Mall","l":-3}])", "Mall:0 id:2",
                  "Mall"},
             Case{R"([{"id":1,"f":"TheFarm","l":2,"sl":1},{"id":2,"f":"Mall","s_ts":1778414401}])",
                  "TheFarm:2 (1) id:1", "TheFarm"},
             Case{R"([{"id":1,"f":"TheFarm","vmin":20000,"vmax":20000},{"id":2,"f":"Mall","vmin":20001},)"
                  R"({"id":3,"f":"Mall","vmax":19999},{"id":4,"f":"Atlantis"}])",
                  "TheFarm:0 id:1", "TheFarm"},
             Case{R"([{"id":1,"f":"Atlantis","l":4},{"id":2,"f":"Mall","vmin":20001}])", "Atlantis:4 id:1",
                  ""},
             Case{R"([{"id":1}])", "Villa:17 (3) id:-1", ""},
             Case{"[]", "Villa:17 (3) id:-1", ""},
         }) {
        Testing::FeatureWorld world;
        world.sections.texts["vistas_content_availability"] = std::string("{\"items\":") + c.items + "}";
        TwoFarms farms;
        VistasContentAvailabilityFeature feature(world.Context(), farms);
        const auto started = feature.StartAsync({});
        world.session.runUntil([&] { return started.isDone(); });
        EXPECT_EQ(feature.ContentState().ToString(), c.expected) << c.items;
        for (const auto* farm : farms.Farms())
            EXPECT_EQ(farm->IsFarmDeveloped, farm->_farmStringType != c.unfinished) << c.items;
    }
}

}  // namespace
}  // namespace Kestrova::Vistas
