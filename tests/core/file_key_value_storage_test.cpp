/*
 * Tests a key-value store that keeps its values in memory and writes them to one binary file soon
 * after a change, or at the latest in Dispose. The expected files are spelled out byte by byte, so
 * these tests also pin the format. Loading and delayed writing need the session to run, while
 * Dispose finishes its writing before it returns. Much of the code is about not losing data:
 * damaged files, values set before loading, a program that dies while writing, and places that
 * can't be read or written.
 */
#include "core/key_value/file_key_value_storage.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "support/dying_process.h"
#include "support/temporary_folder.h"

namespace Kestrova::KeyValue {
namespace {

using namespace std::string_literals;
namespace files = engine::files;
using Storage = FileKeyValueStorage<>;

// The data folder isn't made here, so a test either makes it or relies on the store to do so.
class FileStorage : public ::testing::Test {
protected:
    void Load(Storage& storage) {
        const auto loading = storage.InitializeAsync({});
        EXPECT_TRUE(session.runUntil([&] { return loading.isDone(); }));
        EXPECT_TRUE(loading.isOk());
    }
    // The names and values that a file gives, each followed by a blank.
    std::string ReadBack(const std::string& bytes, std::initializer_list<const char*> keys) {
        // The literals passed in need the s suffix, because they contain zero bytes that would end
        // a plain C string.
        files::writeAll(path, bytes);
        Storage storage(path);
        Load(storage);
        std::string text = std::to_string(storage.Count());
        for (const char* key : keys) text += " " + storage.TryGetValue(key).value_or("-");
        return text;
    }
    // The file may not exist yet while the store is waiting to write, so a failed read just means
    // trying again.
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
    // After the marker and the version 1 come a count in four bytes, lowest first, and then each
    // name and value with its length in front.
    EXPECT_TRUE(FileBecomes("\xE7\1\1\0\0\0\1a\1b"s));
    storage.SetValue("a", std::nullopt);
    storage.SetValue("none", std::nullopt);
    EXPECT_TRUE(FileBecomes("\xE7\1\0\0\0\0"s));
    storage.SetValue("long", std::string(300, 'x'));
    storage.Dispose();
    // Lengths take seven bits per byte, lowest first: AC 02 is 44 + 2 * 128 = 300. The first 13
    // bytes are 6 of header, 5 for the name and 2 for this length.
    EXPECT_EQ(files::readAll(path).substr(0, 13), "\xE7\1\1\0\0\0\4long\xAC\2"s);
    EXPECT_EQ(files::list(folder / "data").size(), 1u);
    EXPECT_EQ(storage.TryGetValue("long")->size(), 300u);
    EXPECT_THROW(storage.SetValue("a", "b"), engine::Error);
}

TEST_F(FileStorage, ReadsBothVersionsAndWhatIsWholeOfADamagedFile) {
    files::makeFolder(folder / "data");
    // Version 0 has no count, and its lengths take two bytes, lowest first. In the next line D0 07
    // is 2000, the value of an empty name.
    EXPECT_EQ(ReadBack("\xE7\0\1\0k\2\0v1"s, {"k"}), "1 v1");
    EXPECT_EQ(ReadBack("\xE7\0\0\0"s + "\xD0\7"s + std::string(2000, 'y'), {}), "1");
    // Three entries are promised and two are there, and both are kept.
    EXPECT_EQ(ReadBack("\xE7\1\3\0\0\0\1a\1b\1c\1d"s, {"a", "c"}), "2 b d");
    // When a name comes twice, the first value stays.
    EXPECT_EQ(ReadBack("\xE7\1\2\0\0\0\1a\1b\1a\1d"s, {"a"}), "1 b");
    // Both the count and the value's length are far larger than the file, so neither may be
    // believed before the bytes are there.
    EXPECT_EQ(ReadBack("\xE7\1\xFF\xFF\xFF\x7F\1a\xFF\xFF\xFF\xFF\xF"s, {"a"}), "0 -");
    EXPECT_EQ(ReadBack("\xE7\2\1\0\0\0\1a\1b"s, {"a"}), "0 -");
    EXPECT_EQ(ReadBack("x", {"a"}), "0 -");
}

TEST_F(FileStorage, KeepsWhatWasSetBeforeItWasRead) {
    files::makeFolder(folder / "data");
    files::writeAll(path, "\xE7\1\1\0\0\0\1a\1b"s);
    FileKeyValueStorage<IKeyValueStorage, engine::NamesIgnoringCase> storage(path);
    const auto loading = storage.InitializeAsync({});
    // Set while loading is under way, the new value wins over the one in the file. The names
    // differ only in case and so share one entry.
    storage.SetValue("A", "new");
    EXPECT_TRUE(session.runUntil([&] { return loading.isDone(); }));
    EXPECT_EQ(storage.TryGetValue("a"), "new");
    EXPECT_EQ(storage.Count(), 1u);
    EXPECT_TRUE(storage.InitializeAsync({}).isFailed());
}

TEST_F(FileStorage, SurvivesTheEndOfTheProgramAtAnyMoment) {
    files::makeFolder(folder / "data");
    // The length byte is fixed at 3, so the values must keep three digits, which is why counting
    // starts at 100.
    const auto packed = [](int value) { return "\xE7\1\1\0\0\0\1a\3"s + std::to_string(value); };
    int kept = 100, step = 0;
    files::writeAll(path, packed(kept));
    // Each round dies one step later than the last, until a round gets through alive. The file
    // must then hold either the old value or the new one, whole.
    for (bool died = true; died; ++step) {
        const int next = 101 + step;
        Storage storage(path);
        Load(storage);
        died = diesAtStep(step, [&] {
            storage.SetValue("a", std::to_string(next));
            storage.Dispose();
        });
        const std::string found = files::readAll(path);
        if (found == packed(next)) {
            kept = next;
        } else {
            EXPECT_EQ(found, packed(kept)) << "step " << step;
        }
    }
    // If the round at step 20 survives, it has written 121, and the loop has raised step to 21.
    EXPECT_EQ(kept, 100 + step) << "the last one came to its end";
    EXPECT_GT(step, 10) << "there were steps to die at";
    EXPECT_EQ(files::list(folder / "data").size(), 1u) << "what the dead left behind is gone";
}

TEST_F(FileStorage, NeverReplacesAFileThatItHasNotRead) {
    files::makeFolder(folder / "data");
    const std::string old = "\xE7\1\1\0\0\0\1a\1b"s, both = "\xE7\1\2\0\0\0\1c\1d\1a\1b"s;
    engine::CancelSource cancelled;
    cancelled.cancel();
    for (const bool isCancelled : {true, false}) {
        files::writeAll(path, old);
        Storage storage(path);
        // Cancelled before anything was read, or still at it.
        const auto loading = storage.InitializeAsync(isCancelled ? cancelled.token() : engine::CancelToken());
        storage.SetValue("c", "d");
        storage.Dispose();
        // Dispose has to bring in the old entry before it writes, though loading never finished.
        // Either order of the two entries will do.
        const std::string found = files::readAll(path);
        EXPECT_TRUE(found == both || found == "\xE7\1\2\0\0\0\1a\1b\1c\1d"s);
    }
    // A folder in its place can't be read at all.
    files::remove(path);
    files::makeFolder(path);
    Storage storage(path);
    storage.SetValue("c", "d");
    storage.Dispose();
    EXPECT_EQ(files::readAll(path), "\xE7\1\1\0\0\0\1c\1d"s);
    // What couldn't be read is moved aside under another name, not deleted, and the new file takes
    // its place.
    EXPECT_TRUE(files::folderExists(path + ".unreadable"));
}

TEST_F(FileStorage, WritesLaterWhatFailedToBeWritten) {
    int failures = 0;
    const engine::LogHandler earlier =
        engine::setLogHandler([&](engine::LogKind, std::string_view, const engine::Error*) { ++failures; });
    // A plain file stands where the folder should be, so writing must fail until it is removed.
    files::writeAll(folder / "data", "in the way");
    Storage storage(path);
    storage.SetValue("a", "b");
    EXPECT_TRUE(session.runUntil([&] { return failures > 0; }, 5));
    // The handler refers to a local variable, so the earlier one is put back before the test ends.
    engine::setLogHandler(earlier);
    files::remove(folder / "data");
    storage.Dispose();
    EXPECT_EQ(files::readAll(path), "\xE7\1\1\0\0\0\1a\1b"s);
}

}  // namespace
}  // namespace Kestrova::KeyValue
