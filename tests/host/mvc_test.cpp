/*
 * Checks when a view controller calls its hooks: once for services, once its view is there, and
 * then for updates at the chosen interval. The view is either on the same node or arrives later
 * through a loader. The controller notes each call by name, so the tests compare both order and
 * number.
 */
#include "host/api/mvc.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/main_loop.h"

namespace Kestrova::Mvc {
namespace {

using testing::ElementsAre;

struct BadgeView final : engine::Component {
    ENGINE_TYPE(BadgeView, engine::Component)
};
ENGINE_DESCRIBE(BadgeView) {}

class BadgeController final : public ViewController<BadgeView> {
public:
    std::vector<std::string> calls;

protected:
    void OnInitialize(IServiceProvider& services) override {
        // Records whether the provider knows a service that nobody registers in these tests, so
        // "none" is what they expect.
        calls.push_back(services.GetService(DependencyInjection::ServiceIdentifier::Of<int>()) ? "services"
                                                                                               : "none");
    }
    void OnViewLoaded() override { calls.push_back("view"); }
    void OnUpdateState() override { calls.push_back("update"); }
};

// Its template comes when the test says.
struct LateLoader final : PrefabLoader {
    void Load() override {}
    void Release(engine::Node&) override {}
    // Load() does nothing, so the controller goes without a view until a test calls this.
    void Arrive(engine::Node& prefab) { Loaded(&prefab); }
};

// The log handler refers to this fixture, so the destructor puts the earlier one back. The log is
// declared before it, to exist when the handler is set.
struct MvcTest : testing::Test {
    ~MvcTest() override { engine::setLogHandler(earlier); }
    engine::Session session;
    engine::MainLoop loop;
    std::vector<std::string> log;
    const engine::LogHandler earlier = engine::setLogHandler(
        [this](engine::LogKind, std::string_view text, const engine::Error*) { log.emplace_back(text); });
};

TEST_F(MvcTest, RefreshesItsViewInItsInterval) {
    engine::Node& node = engine::Node::create("Badge");
    // Kept inactive while the components are added, so the controller finds its view as soon as it
    // wakes.
    node.setActive(false);
    node.add<BadgeView>();
    auto& controller = node.add<BadgeController>();
    node.setActive(true);
    EXPECT_THAT(std::exchange(controller.calls, {}), ElementsAre("none", "view", "update"));
    session.step(100);
    EXPECT_THAT(controller.calls, ElementsAre()) << "no interval";
    controller.SetUpdateInterval(0.3f);
    controller.setEnabled(false);
    controller.setEnabled(true);
    // Drops the calls that came from switching the controller off and on.
    controller.calls.clear();
    for (int i = 0; i < 40; ++i) session.step(0.1);
    // 40 steps make 4 seconds, which holds 13 intervals of 0.3. If each update waits for the next
    // full step, at 0.4, there are about 10, so the range allows for both.
    EXPECT_GE(controller.calls.size(), 9u);
    EXPECT_LE(controller.calls.size(), 14u);
    // An interval of 0 means an update on each step, whereas a controller that was never given one
    // doesn't update again by itself.
    controller.SetUpdateInterval(0);
    controller.calls.clear();
    for (int i = 0; i < 5; ++i) session.step(0.1);
    EXPECT_EQ(controller.calls.size(), 5u);
}

TEST_F(MvcTest, WaitsForAViewThatIsLoaded) {
    engine::Node& prefab = engine::Node::create("Template");
    prefab.add<BadgeView>();
    engine::Node& node = engine::Node::create("Badge");
    auto& loader = node.add<LateLoader>();
    auto& controller = node.add<BadgeController>();
    // The services are there at once, but neither the view nor an update is reported before the
    // template arrives.
    EXPECT_THAT(std::exchange(controller.calls, {}), ElementsAre("none"));
    loader.Arrive(prefab);
    EXPECT_THAT(controller.calls, ElementsAre("view", "update"));
    EXPECT_TRUE(controller.View());
    EXPECT_THAT(log, ElementsAre());

    // With neither a view nor a loader on the node there is nothing to wait for, so this is
    // reported under the node's name.
    engine::Node::create("Lonely").add<BadgeController>();
    EXPECT_THAT(log,
                ElementsAre("View controller Lonely does not have a view attached (BadgeView expected)."));
}

}  // namespace
}  // namespace Kestrova::Mvc
