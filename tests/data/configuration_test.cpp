/*
 * Checks how configuration values are layered, filled in and reloaded, and how a record catalog
 * describes fields that do not fit. The fixture builds a root from a constant source followed by
 * the game client source, which asks FakeData for a list of alternating names and values. Tests
 * steer the outcome through the list text and the failure flag of the constants, which take effect
 * again on a reload. One test swaps the fake for a real archive.
 */
#include "data/api/configuration.h"

#include "data/api/record_catalog.h"
#include "data/api/remote_archive.h"
#include "data/config/game_client_configuration.h"
#include "data/support.h"
#include "engine/base/json.h"

namespace Kestrova::Configuration {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using ::testing::ElementsAre;
using Testing::ErrorOf;
using ::testing::StartsWith;

// Serves the remote list, or fails.
class FakeData final : public engine::Object, public Data::IDataProvider {
public:
    Task<std::shared_ptr<void>> ReadAsync(std::string tag, Data::DataType type, CancelToken) override {
        // An empty list stands for a failed load. Otherwise the text is set into an object as it
        // is, so it has to be a JSON array: ["k","old"] becomes {"values":["k","old"]}.
        if (tag != "gc" || list.empty()) {
            return Task<std::shared_ptr<void>>::fromError(Error::invalidOperation("No data is loaded."));
        }
        return engine::taskOf(Data::DeserializeJson("{\"values\":" + list + "}", type));
    }
    std::string list;
};

// A source that stands before the remote list, as the built-in configuration does.
class Constants final : public engine::Object,
                        public IConfigurationSource,
                        public IConfigurationProvider,
                        public std::enable_shared_from_this<Constants> {
public:
    Task<std::shared_ptr<IConfigurationProvider>> BuildAsync(IConfigurationBuilder&, CancelToken) override {
        // The source is its own provider, so a flag that the test sets after the build still
        // reaches the built root. It must be owned by a shared_ptr, or shared_from_this throws.
        return engine::taskOf(std::shared_ptr<IConfigurationProvider>(shared_from_this()));
    }
    Task<void> ReloadAsync(CancelToken) override {
        return fails ? Task<void>::fromError(Error::invalidOperation("fixed")) : engine::doneTask();
    }
    std::vector<std::string> GetKeys() const override { return {"assets_url", "own"}; }
    std::optional<std::string> TryGetValue(std::string_view key) const override {
        return key == "assets_url" ? std::optional("built-in")
               : key == "own"      ? std::optional("mine")
                                   : std::nullopt;
    }
    bool fails = false;
};

TEST(GameClientConfig, PutsValuesInPlaceOfTheirNames) {
    ConfigurationMap table;
    for (const auto& [name, value] :
         {std::pair("platform", "android"), {"lang", "en"}, {"version", "7.1"}, {"base_url", "B/"}}) {
        table.Add(name, value);
    }
    // One slash after a name is dropped when the value already ends in one: with base_url as B/,
    // {base_url}/configs gives B/configs and {base_url}//x loses one of its two. Unknown names and
    // unclosed braces stay as written, and in {{lang}} the inner pair is replaced.
    const std::pair<const char*, const char*> cases[] = {
        {"{base_url}/configs", "B/configs"},
        {"{BASE_URL}configs", "B/configs"},
        {"{base_url}//x", "B//x"},
        {"{version}/", "7.1/"},
        {"{platform}-{lang}", "android-en"},
        {"{missing}/{lang}", "{missing}/en"},
        {"a{b", "a{b"},
        {"{", "{"},
        {"x{", "x{"},
        {"{{lang}}", "{en}"},
        {"{}{lang}", "{}en"},
        {"{lang", "{lang"},
        {"", ""},
    };
    for (const auto& [value, expected] : cases) {
        EXPECT_EQ(GameClientConfigurationSource::ReplaceValue(value, table), expected);
    }
}

class Root : public Testing::SessionTest {
protected:
    std::shared_ptr<ConfigurationRoot> Build() {
        ConfigurationBuilder builder;
        builder.Sources().push_back(constants);
        AddGameClientConfig(builder, data, {{"lang", "de"}, {"base_url", "built-in/"}, {"none", ""}});
        return Result(builder.BuildAsync());
    }
    std::shared_ptr<FakeData> data = std::make_shared<FakeData>();
    std::shared_ptr<Constants> constants = std::make_shared<Constants>();
};

TEST_F(Root, LaterSourcesWinAndNamesIgnoreLetterCase) {
    // Names and values alternate. The first of two equal names wins, so A gives 1 and not 3, and a
    // null or missing value leaves the name unset. Replacement is not repeated on its own result:
    // twice takes in the raw text of img, whose {assets_url} then stays.
    data->list = R"(["a","1","","2","A","3",null,"4","none",null,"ASSETS_URL","X/","img","{assets_url}img",
                     "twice","{img}","base","{base_url}","l","{lang}","last"])";
    const auto root = Build();
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"A", "1"},
        {"assets_url", "X/"},
        {"own", "mine"},
        {"img", "X/img"},
        {"twice", "{assets_url}img"},
        {"base", "built-in/"},
        {"l", "de"},
        {"none", {}},
        {"last", {}},
    };
    for (const auto& [name, value] : cases) EXPECT_EQ(root->TryGetValue(name), value) << name;
    EXPECT_EQ(GetAssetsUrl(*root), "X/");
    EXPECT_EQ(ErrorOf([&] { GetSupportEmail(*root); }),
              "KeyNotFoundException: The key 'support_email' was not found in the storage. [support_email]");
    EXPECT_EQ(ErrorOf([&] { root->TryGetValue(""); }).substr(0, 17), "ArgumentException");
    root->Dispose();
    // A disposed root answers with nothing instead of throwing, even for a name that the constants
    // hold.
    EXPECT_EQ(root->TryGetValue("own"), std::nullopt);
}

TEST_F(Root, AFailedReloadKeepsTheLastValuesAndIsReported) {
    // A first load has no earlier values to fall back on, so the failure of one source fails the
    // whole build.
    EXPECT_EQ(ErrorOf([&] { Build(); }), "InvalidOperationException: No data is loaded.");
    data->list = R"(["k","old"])";
    const auto root = Build();
    int changes = 0;
    const auto subscription = root->Changed().subscribe([&] { ++changes; });
    data->list = "";
    const auto failed = Finish(root->ReloadAsync());
    ASSERT_TRUE(failed.isFailed());
    // The error carries one inner error per failed source: one here, two once the constants fail
    // as well. When both fail nothing has reloaded, so the change count stays at 1.
    EXPECT_EQ(failed.error().inner().size(), 1u);
    EXPECT_EQ(changes, 1) << "the other source has reloaded";
    EXPECT_EQ(root->TryGetValue("k"), "old");
    constants->fails = true;
    EXPECT_EQ(Finish(root->ReloadAsync()).error().inner().size(), 2u);
    EXPECT_EQ(changes, 1);
    constants->fails = false;
    data->list = R"(["k","new"])";
    EXPECT_TRUE(Finish(root->ReloadAsync()).isOk());
    EXPECT_EQ(root->TryGetValue("k"), "new");
}

TEST_F(Root, IsBuiltFromTheArchiveThatShipsWithTheGame) {
    Http::HttpClientFactory factory(log, std::make_shared<engine::LocalTransport>(), true, {});
    Data::Remote::RemoteZipArchiveDataProviderBuilder archive(log, factory, "Configuration");
    archive.WithFileCache(folder / "data").WithStreamingAssetsFallback().WithJsonDataDeserializer(true);
    ConfigurationBuilder builder;
    AddGameClientConfig(builder, Result(archive.BuildAsync()), {});
    EXPECT_EQ(Result(builder.BuildAsync())->GetString("singular_api_key"), "desktop");
}

TEST(RecordCatalog, NamesEachFieldThatDoesNotFit) {
    Data::RecordCatalog catalog;
    Data::AddConfigurationRecords(catalog);
    // The null in values is accepted, and 5 is reported by its zero-based place, 3. ElementsAre
    // also fixes the order: the entry inside the array comes last, although values stands first in
    // the text.
    EXPECT_THAT(catalog.Check("gc", R"({"values":["a",null,"b",5],"valeus":1,"vf":"x"})"),
                ElementsAre("valeus: no such field", "vf: expected a whole number, found \"x\"",
                            "values[3]: expected a text, found 5"));
    // Broken JSON and an unknown record name come back as entries in the list, while adding the
    // same records twice throws.
    EXPECT_THAT(catalog.Check("gc", "{"), ElementsAre(StartsWith("JSON line 1, column 1: ")));
    EXPECT_EQ(catalog.Check("none", "{}").size(), 1u);
    EXPECT_THROW(Data::AddConfigurationRecords(catalog), Error);
}

}  // namespace
}  // namespace Kestrova::Configuration
