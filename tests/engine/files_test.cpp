/*
 * Runs file operations, the folder lock, shipped paths, zip archives and preferences against real
 * files, each test in a temporary folder of its own. Replacing a file while it is open is a
 * recurring case: whoever opened it earlier must go on reading the old content. Tests that need a
 * session create it after the folder, so the session ends first and can still write there.
 */
#include "engine/files/files.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/files/paths.h"
#include "engine/files/zip.h"
#include "engine/prefs/preferences.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

// A call that throws nothing gives General, so expecting any other kind also proves that the call
// failed. Exceptions that are not an Error pass through and fail the test.
ErrorKind kindOfError(const std::function<void()>& call) {
    try {
        call();
    } catch (const Error& error) {
        return error.kind();
    }
    return ErrorKind::General;
}

TEST(Files, KeepTheOldContentUntilTheNewOneIsWhole) {
    const TemporaryFolder folder;
    const std::string path = folder / "save.json";
    files::replace(path, "old");
    File reader(path, File::Mode::Read);
    files::replace(path, "new content");
    EXPECT_EQ(reader.read(100), "old") << "who reads meanwhile goes on with the old file";
    EXPECT_EQ(files::readAll(path), "new content");
    EXPECT_EQ(files::list(folder.path()).size(), 1u) << "no temporary file is left";
    EXPECT_EQ(kindOfError([&] { files::replace(folder / "missing/save.json", "x"); }),
              ErrorKind::FileNotFound);
    try {
        // On Linux this device answers every write with "no space left", which stands in for a
        // full disk.
        files::writeAll("/dev/full", "x");
        FAIL();
    } catch (const Error& error) {
        EXPECT_TRUE(files::isDiskFull(error));
    }
}

TEST(Files, AreMovedCopiedProtectedAndListed) {
    const TemporaryFolder folder;
    files::writeAll(folder / "b", "1");
    files::writeAll(folder / "a", "22");
    // The target exists and is overwritten: "a" held two bytes and has size 1 afterwards. Listing
    // then gives a, c and d in order of name, without the nested d/e.
    files::move(folder / "b", folder / "a");
    files::copy(folder / "a", folder / "c");
    files::makeFolder(folder / "d/e");
    const auto entries = files::list(folder.path());
    ASSERT_EQ(entries.size(), 3u);
    EXPECT_EQ(entries[0].name + entries[1].name + entries[2].name, "acd");
    EXPECT_EQ(entries[0].size, 1);
    EXPECT_TRUE(entries[2].isFolder);
    files::setReadOnly(folder / "a", true);
    EXPECT_TRUE(files::isReadOnly(folder / "a"));
    const DateTime then(2020, 2, 29, 12);
    // The half second shows that times keep more than whole seconds.
    files::setTimes(folder / "c", then, then + TimeSpan::fromSeconds(1.5));
    EXPECT_EQ(files::accessed(folder / "c"), then);
    EXPECT_EQ(files::modified(folder / "c") - then, TimeSpan::fromSeconds(1.5));
    EXPECT_FALSE(files::remove(folder / "b"));
    EXPECT_TRUE(files::list(folder / "nowhere").empty());
    for (const char* name : {"", ".", "..", "a/b", "/a"}) EXPECT_FALSE(files::isPlainName(name)) << name;
    EXPECT_FALSE(files::isPlainName(std::string(256, 'x')));
}

TEST(FolderLock, LetsInOneProgramAtATime) {
    const TemporaryFolder folder;
    auto first = FolderLock::take(folder.path());
    EXPECT_TRUE(first);
    EXPECT_FALSE(FolderLock::take(folder.path()));
    // The lock lasts as long as the object that take() returned; letting go of it frees the folder
    // for the next taker.
    first.reset();
    EXPECT_TRUE(FolderLock::take(folder.path()));
}

TEST(Paths, FindShippedFilesOnlyInsideTheirFolders) {
    const TemporaryFolder folder;
    Session session;
    folder.useForSession();
    files::makeFolder(folder / "shipped/web");
    files::writeAll(folder / "shipped/web/a.txt", "a");
    // The file really exists one level above "shipped", where "web/../../secret" leads, so it is
    // refused for its place and not because it is missing.
    files::writeAll(folder / "secret", "s");
    EXPECT_EQ(Paths::current().readShipped("web/a.txt"), "a");
    EXPECT_FALSE(Paths::current().findShipped("web/../../secret"));
    EXPECT_FALSE(Paths::current().findShipped(folder / "secret"));
}

TEST(Zip, ReadsWhatWasPackedAlsoWhileTheFileIsReplaced) {
    const TemporaryFolder folder;
    ZipWriter inner;
    inner.add("x.txt", "inner");
    ZipWriter writer;
    writer.add("gc.json", std::string(100'000, 'a'));
    writer.add("sub/inner.zip", inner.pack());
    EXPECT_EQ(writer.pack(), writer.pack());
    files::writeAll(folder / "a.zip", writer.pack());

    // The archive is opened before its file is replaced and read only afterwards, by four threads
    // sharing the one object.
    const auto archive = ZipArchive::open(folder / "a.zip");
    files::replace(folder / "a.zip", "another file");
    std::vector<std::thread> readers;
    for (int i = 0; i < 4; ++i) {
        readers.emplace_back([&] { EXPECT_EQ(archive->read("gc.json"), std::string(100'000, 'a')); });
    }
    for (std::thread& reader : readers) reader.join();
    EXPECT_EQ(ZipArchive::fromBytes(archive->read("sub/inner.zip"))->read("x.txt"), "inner");
    EXPECT_EQ(kindOfError([&] { archive->read("GC.json"); }), ErrorKind::FileNotFound);
}

TEST(Zip, RefusesDamagedAndHostileArchives) {
    ZipWriter writer;
    writer.add("aaaaaaaaa", std::string(50'000, 'a') + "end");
    const std::string good = writer.pack();
    // A zip archive holds an entry's name both before the data and in the directory at its end, so
    // every occurrence is replaced. New names must have nine bytes too, or the recorded lengths
    // and offsets would no longer fit.
    const auto withName = [&](std::string_view name) {
        std::string bytes = good;
        for (std::size_t at = 0; (at = bytes.find("aaaaaaaaa", at)) != std::string::npos; at += 9) {
            bytes.replace(at, 9, name);
        }
        return bytes;
    };
    // A harmless name passes, so the refusals below come from the names themselves and not from
    // the patching.
    EXPECT_EQ(ZipArchive::fromBytes(withName("bbbbbbbbb"))->entries().front().name, "bbbbbbbbb");
    for (const std::string& bytes :
         {std::string(), std::string("not a zip"), good.substr(0, good.size() / 2),
          good.substr(0, good.size() - 4), withName("../../../"), withName("/etc/pass"),
          withName("a\\..\\..\\b"), withName("a/../../b")}) {
        EXPECT_EQ(kindOfError([&] { ZipArchive::fromBytes(bytes); }), ErrorKind::InvalidData) << bytes.size();
    }
    // The entry unpacks to 50,003 bytes, three more than allowed, and is refused on opening,
    // before anything is read.
    EXPECT_EQ(kindOfError([&] { ZipArchive::fromBytes(good, {.entryBytes = 50'000}); }),
              ErrorKind::InvalidData);

    std::string damaged = good;
    damaged[good.size() / 3] ^= 0x55;
    // Opening and reading are both inside the call, so the damage may be noticed at either step.
    EXPECT_EQ(kindOfError([&] { ZipArchive::fromBytes(damaged)->read("aaaaaaaaa"); }),
              ErrorKind::InvalidData);
}

TEST(Preferences, OutliveTheProgramAndKeepTheirKinds) {
    const TemporaryFolder folder;
    {
        Session session;
        folder.useForSession();
        Preferences& preferences = Preferences::current();
        preferences.setInt("stars", 0);
        preferences.setFloat("volume", 1);
        preferences.setText("empty", "");
        preferences.setText("gone", "x");
        // Waits for the first writing, which still contains "gone". Its removal can then reach the
        // file only through a later one.
        session.runUntil([&] { return files::exists(folder / "data/preferences.json"); });
        preferences.remove("gone");  // written at the session's end
    }
    Session session;
    folder.useForSession();
    const Preferences& preferences = Preferences::current();
    EXPECT_TRUE(preferences.has("stars"));
    // A stored 0 counts as a value and wins over the default 5. A number stored as a float is not
    // read as an int, and an empty text gives way to the default.
    EXPECT_EQ(preferences.getInt("stars", 5), 0);
    EXPECT_EQ(preferences.getFloat("volume"), 1);
    EXPECT_EQ(preferences.getInt("volume", 7), 7);
    EXPECT_EQ(preferences.getText("empty", "default"), "default");
    EXPECT_FALSE(preferences.has("gone"));
}

}  // namespace
}  // namespace engine
