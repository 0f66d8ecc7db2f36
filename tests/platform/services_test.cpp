/*
 * Checks the desktop versions of the store, the cloud, the app lookup and the address filter. Most
 * tests work in a folder of their own, and those about lasting data end one session and start
 * another over the same files. Store and cloud answer while the session runs, so a test pumps or
 * steps it before it looks at results.
 */
#include "platform/services.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/base/async.h"
#include "engine/files/files.h"

namespace platform {
namespace {

class ServicesTest : public testing::Test {
protected:
    // The random name keeps tests from finding files that another run or test has left.
    ServicesTest() : folder(testing::TempDir() + "services-" + engine::files::randomName()) {
        engine::files::makeFolder(folder);
    }
    ~ServicesTest() override { engine::files::removeFolder(folder); }

    std::string folder;
};

struct Buyer final : IStoreListener {
    void storeInitialized() override { heard.push_back("ready"); }
    void storeFailed(StoreFailure, const std::string& message) override { heard.push_back(message); }
    bool purchaseDelivered(const StoreProduct& product) override {
        heard.push_back("got " + product.id);
        // The answer decides whether the purchase is finished; false leaves it open, to be
        // delivered again.
        return accepts;
    }
    void purchaseFailed(const StoreProduct&, PurchaseFailure reason, const std::string&) override {
        heard.push_back("failed " + std::to_string(static_cast<int>(reason)));
    }
    void purchaseDeferred(const StoreProduct& product) override { heard.push_back("later " + product.id); }

    std::vector<std::string> heard;
    bool accepts = true;
};

TEST_F(ServicesTest, AStoreDeliversUnfinishedPurchasesAgainAtTheNextStart) {
    const std::string file = folder + "/purchases.json";
    using Heard = std::vector<std::string>;
    {
        engine::Session session;
        // Store, buyer and session end with this block, so what the second half finds can only
        // come from the file.
        DesktopStore store(file, "");
        Buyer buyer;
        store.initialize({{"coins", ProductType::Consumable}, {"pass", ProductType::Consumable}}, buyer);
        buyer.accepts = false;
        store.buy("coins");
        // Neither initialize nor buy calls the listener directly; the news comes with pump().
        EXPECT_TRUE(buyer.heard.empty());
        session.pump();
        // An outcome is chosen before each of the next two purchases: the cancelled one is
        // reported as failed, the deferred one as coming later.
        store.setNextOutcome(DesktopStore::Outcome::Cancel);
        store.buy("coins");
        store.setNextOutcome(DesktopStore::Outcome::Defer);
        store.buy("pass");
        session.pump();
        EXPECT_EQ(buyer.heard, (Heard{"ready", "got coins", "failed 4", "later pass"}));
    }
    engine::Session session;
    DesktopStore store(file, "");
    Buyer buyer;
    store.initialize({{"coins", ProductType::Consumable}, {"pass", ProductType::Consumable}}, buyer);
    session.pump();
    // The refused coins come again even before the store reports that it is ready. The deferred
    // pass isn't among them yet.
    EXPECT_EQ(buyer.heard, (Heard{"got coins", "ready"}));
    store.deliverOpen();
    EXPECT_EQ(buyer.heard.back(), "got pass");
    // Buyer accepts by default, so the pass is finished after one delivery and the second call
    // adds nothing to the three entries.
    store.deliverOpen();
    EXPECT_EQ(buyer.heard.size(), 3u);
}

TEST_F(ServicesTest, ACloudDatabaseKeepsBranchesApart) {
    {
        engine::Session session;
        DesktopCloud cloud(folder);
        cloud.write("https://users/7", "users/abc/data", engine::Json::parse("{\"ts\":5}")).forget();
        // The path has ".." in it, and still the value stored at users/abc/data must read back
        // unchanged below.
        cloud.write("https://users/7", "users/abc/inbox/../m1", "text").forget();
        cloud.write("https://users/7", "users/gone", 1).forget();
        // The results are dropped with forget(), so the steps give the writes time to finish
        // before the removal, and the removal time before the session ends.
        session.step();
        session.step();
        cloud.remove("https://users/7", "users/gone").forget();
        session.step();
        session.step();
    }
    engine::Session session;
    DesktopCloud cloud(folder);
    const auto data = cloud.read("https://users/7", "users/abc/data");
    const auto gone = cloud.read("https://users/7", "users/gone");
    // The same path under another root address finds nothing, so the root is part of what tells
    // entries apart.
    const auto other = cloud.read("https://users/8", "users/abc/data");
    ASSERT_TRUE(session.runUntil([&] { return data.isDone() && gone.isDone() && other.isDone(); }));
    EXPECT_EQ(data.result(), "{\"ts\":5}");
    EXPECT_EQ(gone.result(), std::nullopt);
    EXPECT_EQ(other.result(), std::nullopt);
    const auto token = cloud.idToken(false);
    ASSERT_TRUE(session.runUntil([&] { return token.isDone(); }));
    // The failure arrives through the token itself, as an InvalidOperation, and not as an
    // exception from idToken().
    EXPECT_TRUE(token.isFailed());
    EXPECT_EQ(token.error().kind(), engine::ErrorKind::InvalidOperation);
}

TEST_F(ServicesTest, CrashReportsNeverFailAndNeverFillTheDisk) {
    engine::Session session;
    DesktopCloud cloud(folder);
    // A million characters go in, but the two files together must stay below 600,000, so older
    // lines have to give way. The newest entry must still be in crash.log.
    for (int i = 0; i < 1000; ++i) cloud.logCrashLine(std::string(1000, 'x'));
    cloud.logCrashError(engine::Error("the last one"));
    EXPECT_LT(engine::files::size(folder + "/crash.log") + engine::files::size(folder + "/crash.old.log"),
              600'000);
    EXPECT_NE(engine::files::readAll(folder + "/crash.log").find("the last one"), std::string::npos);
    // With the folder gone nothing can be written, and logging must put up with that without
    // throwing.
    engine::files::removeFolder(folder);
    EXPECT_NO_THROW(cloud.logCrashLine("nowhere to write"));
}

TEST_F(ServicesTest, KnowsWhichAppsAreInTheMenu) {
    engine::files::makeFolder(folder + "/applications");
    engine::files::writeAll(folder + "/applications/org.example.Puzzle.desktop", "[Desktop Entry]");
    // The list has two folders, and the app is in the second, so the search must go on past the
    // first. It is set before makeDesktop(), so it holds however early it is read.
    setenv("XDG_DATA_DIRS", ("/nowhere:" + folder).c_str(), 1);
    const auto desktop = makeDesktop();
    // The id is the name of the desktop file without its ending.
    EXPECT_TRUE(desktop->isAppInstalled("org.example.Puzzle"));
    EXPECT_FALSE(desktop->isAppInstalled("org.example.Other"));
    EXPECT_FALSE(desktop->isAppInstalled(""));
    // The environment belongs to the whole process, so the setting would otherwise reach later
    // tests.
    unsetenv("XDG_DATA_DIRS");
}

TEST(Device, HandsOnOnlyAddressesThatOpenOutside) {
    EXPECT_TRUE(isAddressAllowed("https://example.org/help?x=1"));
    EXPECT_TRUE(isAddressAllowed("mailto:help@example.org"));
    // Refused are other schemes, https without a host, an address with a blank in it, an empty
    // text and one that starts like a command line option.
    for (const char* refused :
         {"file:///etc/passwd", "javascript:alert(1)", "https://", "https://a b", "", "-h"}) {
        EXPECT_FALSE(isAddressAllowed(refused)) << refused;
    }
}

}  // namespace
}  // namespace platform
