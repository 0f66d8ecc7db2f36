/*
 * Covers how views and assets are obtained, shared and given back. Owners are disposable
 * collections: whatever is handed out is tied to one, and disposing it takes back the view and,
 * with the last user, the template. The view tests use fake assets whose loads stay open until the
 * test completes them, so requests can pile up or be cancelled in between. The last test runs the
 * real provider with its queue on files in a temporary folder.
 */
#include "core/actions/async_action_queue.h"
#include "data/api/asset_provider.h"
#include "data/api/view_asset_loader.h"
#include "data/support.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"

namespace Kestrova::Assets {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Node;
using engine::Task;
using ::testing::ElementsAre;
using Testing::ErrorOf;
using ::testing::HasSubstr;

TEST(DisposableCollection, DisposesTheNewestFirstAndGoesOnAfterAFailure) {
    std::string order;
    DisposableCollection collection;
    for (const char name : {'a', 'b', 'c'}) {
        // The letter is added before the throw, so the order shows that b was reached and that a
        // still ran after it. The error comes out of Dispose only then.
        collection.Add([&order, name] {
            order += name;
            if (name == 'b') throw Error("b fails");
        });
    }
    EXPECT_THROW(collection.Dispose(), Error);
    EXPECT_EQ(order, "cba");
    // The failed pass has emptied the collection: this call adds nothing to the order, and the
    // collection can be filled again.
    collection.Dispose();
    collection.Add([&order] { order += 'd'; });
    collection.Dispose();
    EXPECT_EQ(order, "cbad");
}

// Carries the view key in its type description. BigBadge has no key of its own and takes this one
// over, while Bare has neither a key nor a base and is refused.
class Badge : public engine::Component {
    ENGINE_TYPE(Badge, Component)
};
ENGINE_DESCRIBE(Badge) {
    MARK("viewKey", "InAppBadgeView");
}

class BigBadge final : public Badge {
    ENGINE_TYPE(BigBadge, Badge)
};
ENGINE_DESCRIBE(BigBadge) {}

struct Bare {
    ENGINE_RECORD(Bare)
};
ENGINE_DESCRIBE(Bare) {}

TEST(SharedView, HoldsTheViewThatWasSetLast) {
    engine::Session session;
    Hosting::SynchronizedServiceCollection services;
    // Makes both the holder and the view itself available: asking for Badge gives whatever view
    // the holder has at that moment, and fails while it has none.
    AddSharedView<Badge>(services);
    DependencyInjection::ServiceProvider provider(services);
    auto& place = provider.Get<SharedView<Badge>>();
    EXPECT_EQ(ErrorOf([&] { provider.Get<Badge>(); }),
              "InvalidOperationException: The view Badge is not assigned.");
    Badge first, second;
    DisposableCollection firstOwner, secondOwner;
    place.SetView(&first, firstOwner);
    place.SetView(&second, secondOwner);
    // The first owner's cleanup must not clear the place, because the second view has replaced its
    // own by now.
    firstOwner.Dispose();
    EXPECT_EQ(&provider.Get<Badge>(), &second);
    EXPECT_THROW(place.SetView(nullptr, firstOwner), Error);
    secondOwner.Dispose();
    EXPECT_FALSE(place.HasView());
}

// Gives templates when the test says so.
class FakeAssets final : public engine::Object, public IAssetProvider {
public:
    Task<void> DownloadAsync(std::string, CancelToken) override { return engine::doneTask(); }
    void Release(engine::Object* asset) override { ++released; }
    // Notes the key and leaves the load open. A test finishes it through the entry of the same
    // index in loads; until then only the token can end the wait.
    Task<engine::Object*> GetObjectAsync(std::string key, Loader, CancelToken token) override {
        keys.push_back(key);
        loads.emplace_back();
        return engine::withCancellation(loads.back().task(), token);
    }
    std::vector<std::string> keys;
    std::vector<engine::CompletionSource<engine::Object*>> loads;
    int released = 0;
};

class Views : public Testing::SessionTest {
protected:
    Views() {
        // The template is inactive, so an active view shows that the loader has switched the copy
        // on.
        prefab.setActive(false);
        prefab.add<Badge>();
    }
    Task<Badge*> Ask(DisposableCollection& owner, CancelToken token = {}) {
        return loader->GetView<Badge>(owner, &parent, token);
    }

    // Members are destroyed in reverse order, so the owners at the end go before the loader and
    // the assets they may still give something back to.
    engine::Scene scene;
    Node& prefab = Node::create("badge");
    Node& parent = Node::create("parent");
    FakeAssets assets;
    std::shared_ptr<ViewAssetLoader> loader = std::make_shared<ViewAssetLoader>(assets, log);
    DisposableCollection one, two;
};

TEST_F(Views, ShareOneTemplateThatGoesWithTheLastOfThem) {
    const engine::CancelSource closing;
    // Three requests are made before the template arrives, yet one key is asked for. Cancelling
    // this one ends only its own wait, and it isn't among the two references counted below.
    const auto cancelled = Ask(one, closing.token());
    const auto first = Ask(one), second = Ask(two);
    EXPECT_THAT(assets.keys, ElementsAre("InAppBadgeView"));
    closing.cancel();
    EXPECT_TRUE(Finish(cancelled).isCancelled()) << "and the others go on";
    assets.loads[0].trySetResult(static_cast<engine::Object*>(&prefab));
    // The reference turns false when the node is destroyed, which makes the check after disposal
    // possible without touching a dead node.
    const engine::Ref<Node> view = &Result(first)->node();
    EXPECT_EQ(view->parent(), &parent);
    EXPECT_TRUE(view->isActive());
    Result(second);
    EXPECT_EQ(parent.childCount(), 2);
    EXPECT_EQ(loader->ToString(), "Type: Badge, References: 2, State: Loaded\n");

    // The first view goes with its owner, but the template stays because the second view still
    // uses it; it is released once, after the last owner.
    one.Dispose();
    EXPECT_FALSE(view);
    EXPECT_EQ(assets.released, 0);
    two.Dispose();
    EXPECT_EQ(assets.released, 1);
    EXPECT_EQ(loader->ToString(), "");
    EXPECT_THAT(log.take(), ElementsAre("ViewLoader: Loading of Badge (InAppBadgeView)",
                                        "ViewLoader: Clearing of Badge (InAppBadgeView)"));
}

TEST_F(Views, RefuseATemplateWithoutTheView) {
    // The key is given here instead of being taken from the type. The prefab holds a Badge, which
    // isn't a BigBadge, so the request fails, the template is released at once and no entry
    // remains.
    const auto wrong = loader->GetView<BigBadge>(one, "Other", nullptr);
    assets.loads[0].trySetResult(static_cast<engine::Object*>(&prefab));
    EXPECT_EQ(ErrorOf([&] { Result(wrong); }),
              "InvalidOperationException: Prefab for key Other does not have component of type BigBadge.");
    EXPECT_EQ(assets.released, 1);
    EXPECT_EQ(loader->ToString(), "");
    EXPECT_EQ(GetAssetKey(BigBadge::staticType()), "InAppBadgeView");
    EXPECT_EQ(ErrorOf([] { GetAssetKey(Bare::staticType()); }),
              "InvalidOperationException: Unable to get view key for Bare");
}

// Against the real assets: what ships is in the test's folder.
TEST_F(Views, AssetsComeThroughTheQueueByKey) {
    engine::files::makeFolder(folder / "shipped/texts");
    engine::files::writeAll(folder / "shipped/texts/hello.txt", "hello");
    Actions::AsyncActionQueue queue(log, "ForegroundQueue");
    queue.Start();
    log.level = Logging::LogLevel::Trace;
    AddressableAssetProvider provider(&queue);
    engine::TextAsset* text = Result(provider.GetAsync<engine::TextAsset>("texts/hello"));
    ASSERT_TRUE(text);
    EXPECT_EQ(text->text(), "hello");
    EXPECT_THAT(log.lines, ::testing::Contains(HasSubstr("AddressableLoadAssetAction(texts/hello)")));
    provider.Release(text);
    // Releasing nothing is accepted, while a missing key makes the task fail.
    provider.Release(nullptr);
    EXPECT_FALSE(Finish(provider.GetAsync<engine::TextAsset>("texts/none")).isOk());
    EXPECT_TRUE(Finish(provider.DownloadAsync("texts/hello", {})).isOk());

    const engine::CancelSource source;
    source.cancel();
    engine::AssetHandle<engine::TextAsset> handle =
        engine::Assets::current().load<engine::TextAsset>("texts/hello");
    // The token is already cancelled and the load hasn't ended, so the task is cancelled at once.
    // The handle itself goes on loading, which the next step waits for.
    EXPECT_TRUE(ToTask(handle, {}, source.token()).isCancelled());
    session.runUntil([&] { return handle.isDone(); });
    EXPECT_TRUE(ToTask(handle, {}, source.token()).isOk()) << "what has ended wins over the token";
    handle.release();
    // A handle can't be turned into a task after its release.
    EXPECT_THROW((void)ToTask(handle), Error);
}

}  // namespace
}  // namespace Kestrova::Assets
