#include "core/key_value/file_key_value_storage.h"

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

namespace Kestrova::KeyValue {
namespace {

using namespace std::string_literals;
namespace files = engine::files;
using Storage = FileKeyValueStorage<>;

class FileStorage : public ::testing::Test {
protected:
    void Load(Storage& storage) {
        const auto loading = storage.InitializeAsync({});
        EXPECT_TRUE(session.runUntil([&] { return loading.isDone(); }));
        EXPECT_TRUE(loading.isOk());
    }
    // The names and values that a file gives, each followed by a blank.
    std::string ReadBack(const std::string& bytes, std::initializer_list<const char*> keys) {
        files::writeAll(path, bytes);
        Storage storage(path);
        Load(storage);
        std::string text = std::to_string(storage.Count());
        for (const char* key : keys) text += " " + storage.TryGetValue(key).value_or("-");
        return text;
    }
    bool FileBecomes(const std::string& bytes) {
        return session.runUntil([&] { return files::tryReadAll(path) == bytes; }, 5);
    }

    TemporaryFolder folder;
    engine::Session session;
    const std::string path = folder / "data/prefs.bin";
};

TEST_F(FileStorage, WritesChangesSoonAndLeavesNoOtherFile) {
    Storage storage(path);
    Load(storage);
    EXPECT_FALSE(files::exists(path));
    storage.SetValue("a", "b");
    EXPECT_TRUE(FileBecomes("\xE7\1\1\0\0\0\1a\1b"s));
    storage.SetValue("a", std::nullopt);
    storage.SetValue("none", std::nullopt);
    EXPECT_TRUE(FileBecomes("\xE7\1\0\0\0\0"s));
    storage.SetValue("long", std::string(300, 'x'));
    storage.Dispose();
    EXPECT_EQ(files::readAll(path).substr(0, 13), "\xE7\1\1\0\0\0\4long\xAC\2"s);
    EXPECT_EQ(files::list(folder / "data").size(), 1u);
    EXPECT_EQ(storage.TryGetValue("long")->size(), 300u);
    EXPECT_THROW(storage.SetValue("a", "b"), engine::Error);
}

TEST_F(FileStorage, ReadsBothVersionsAndWhatIsWholeOfADamagedFile) {
    files::makeFolder(folder / "data");
    EXPECT_EQ(ReadBack("\xE7\0\1\0k\2\0v1"s, {"k"}), "1 v1");
    EXPECT_EQ(ReadBack("\xE7\0\0\0"s + "\xD0\7"s + std::string(2000, 'y'), {}), "1");
    EXPECT_EQ(ReadBack("\xE7\1\3\0\0\0\1a\1b\1c\1d"s, {"a", "c"}), "2 b d");
    EXPECT_EQ(ReadBack("\xE7\1\2\0\0\0\1a\1b\1a\1d"s, {"a"}), "1 b");
    EXPECT_EQ(ReadBack("\xE7\1\xFF\xFF\xFF\x7F\1a\xFF\xFF\xFF\xFF\xF"s, {"a"}), "0 -");
    EXPECT_EQ(ReadBack("\xE7\2\1\0\0\0\1a\1b"s, {"a"}), "0 -");
    EXPECT_EQ(ReadBack("x", {"a"}), "0 -");
}

TEST_F(FileStorage, KeepsWhatWasSetBeforeItWasRead) {
    files::makeFolder(folder / "data");
    files::writeAll(path, "\xE7\1\1\0\0\0\1a\1b"s);
    FileKeyValueStorage<IKeyValueStorage, engine::NamesIgnoringCase> storage(path);
    const auto loading = storage.InitializeAsync({});
    storage.SetValue("A", "new");
    EXPECT_TRUE(session.runUntil([&] { return loading.isDone(); }));
    EXPECT_EQ(storage.TryGetValue("a"), "new");
    EXPECT_EQ(storage.Count(), 1u);
    EXPECT_TRUE(storage.InitializeAsync({}).isFailed());
}

}  // namespace
}  // namespace Kestrova::KeyValue
