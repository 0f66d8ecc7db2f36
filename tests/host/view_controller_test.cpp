/*
 * Checks how a ViewController gets its view, either at once from its own prefab or later from one
 * that an AddressablePrefabLoader brings in, and when its delayed calls are made. The fixture
 * writes prefabs as JSON into a temporary folder, and show() instantiates one and returns its
 * controller. Loading goes on while the session runs, so the tests run the session until the
 * loader is idle and look at the results only then.
 */
#include "host/api/view_controller.h"

#include "engine/base/type_builder.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_data.h"
#include "support.h"
#include "support/temporary_folder.h"

namespace Kestrova::Tillwick {
namespace {

struct TestView final : engine::Component {
    ENGINE_TYPE(TestView, engine::Component)
};
ENGINE_DESCRIBE(TestView) {}

struct TestController final : ViewController<TestView> {
    ENGINE_TYPE(TestController, engine::Component)

public:
    void OnViewLoaded() override {
        // Counting lets a test tell a missing call from a repeated one.
        ++loaded;
        view = View();
    }
    using ViewController::CallAfter;
    using ViewController::IsViewLoaded;
    int loaded = 0;
    TestView* view = nullptr;
};
ENGINE_DESCRIBE(TestController) {
    OPTIONAL(_view);
}

struct ViewControllerTest : testing::Test {
    ViewControllerTest() {
        folder.useForSession();
        auto& types = session.get<engine::TypeRegistry>();
        types.add<TestView>();
        types.add<TestController>();
        types.add<AddressablePrefabLoader>();
        write("gift", R"({"name": "Gift", "TestView": {}})");
        write("bare", R"({"name": "Bare"})");
    }
    // Members are destroyed in reverse order, the folder before the session. Ending the session in
    // the body happens while both still exist.
    ~ViewControllerTest() override { session.end(); }

    void write(const std::string& name, const std::string& json) {
        engine::files::makeFolder(folder / "shipped/ui");
        engine::files::writeAll(folder / ("shipped/ui/" + name + ".json"), json);
    }
    // The JSON must contain a TestController, because the result of get is dereferenced unchecked.
    // The template key is the path below "shipped" without ".json".
    TestController& show(const std::string& name, const std::string& json) {
        write(name, json);
        return *engine::instantiate(*engine::findTemplate("ui/" + name)).get<TestController>();
    }

    engine::Session session;
    TemporaryFolder folder;
};

TEST_F(ViewControllerTest, FindsItsViewOnceItIsThere) {
    EXPECT_EQ(show("own", R"({"name": "Own", "TestView": {}, "TestController": {}})").loaded, 1);
    EXPECT_EQ(show("none", R"({"name": "None", "TestController": {}})").loaded, 0);

    TestController& later = show("later", R"({"name": "Later", "TestController": {},
        "AddressablePrefabLoader": {"_prefabReference": "ui/gift"}})");
    auto& loader = *later.node().get<AddressablePrefabLoader>();
    EXPECT_TRUE(loader.IsLoading());
    EXPECT_FALSE(later.IsViewLoaded());
    session.runUntil([&] { return !loader.IsLoading(); });
    EXPECT_EQ(later.loaded, 1);
    EXPECT_EQ(later.view->node().parent(), &later.node());
    EXPECT_FALSE(loader.TryLoad()) << "there is one";
    // Releasing takes the view away again, so a second release has nothing to do and returns
    // false.
    EXPECT_TRUE(loader.TryRelease());
    EXPECT_FALSE(later.IsViewLoaded());
    EXPECT_FALSE(loader.TryRelease());

    std::vector<std::string> events;
    // Three loads lead to two events, one with the prefab named Bare and one without a prefab. In
    // none of them is the controller told of a view, since even Bare has no TestView.
    for (const char* key : {"ui/bare", "ui/missing", ""}) {
        TestController& controller =
            show("with" + engine::files::nameOf(key), R"({"name": "Other", "TestController": {},
            "AddressablePrefabLoader": {"_loadOnAwake": false, "_prefabReference": ")" +
                                                          std::string(key) + "\"}}");
        auto& other = *controller.node().get<AddressablePrefabLoader>();
        other.LoadCompleted.subscribe(controller.life(), [&](const PrefabLoadedEventArgs& args) {
            events.push_back(args.Prefab ? args.Prefab->name() : "error");
        });
        EXPECT_TRUE(other.TryLoad());
        session.runUntil([&] { return !other.IsLoading(); });
        EXPECT_EQ(controller.loaded, 0);
    }
    EXPECT_THAT(events, testing::ElementsAre("Bare", "error"));
}

TEST_F(ViewControllerTest, CallsLaterOnlyWhileItsNodeIsThere) {
    TestController& controller = show("own", R"({"name": "Own", "TestController": {}})");
    std::string calls;
    const auto call = [&](char name) { return [&calls, name] { calls += name; }; };
    controller.CallAfter(0, call('0'));
    controller.CallAfter(1.5f, call('a'));
    controller.CallAfter(3, call('b'));
    // Eight steps of 0.25 make 2, which is past 1.5 but short of 3. The call with delay 0 leaves
    // no trace either.
    for (int i = 0; i < 8; ++i) session.step(0.25);
    EXPECT_EQ(calls, "a");
    controller.node().setActive(false);
    // The clock reaches 4, past the 3 that 'b' waits for, but the inactive node keeps it from
    // being called.
    for (int i = 0; i < 8; ++i) session.step(0.25);
    EXPECT_EQ(calls, "a");
}

}  // namespace
}  // namespace Kestrova::Tillwick
