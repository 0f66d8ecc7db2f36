/*
 * Loads assets from a temporary folder that takes the place of the shipped files, then plays
 * sounds from it. The fixture writes small pictures, a text, a template and a sound there before a
 * test runs, and the tests ask for them by keys without file extensions. Loads are answered in a
 * later session step, so a test asks, steps and then looks. Sounds follow the same session steps
 * as long as no device is open; the last test opens SDL's disk driver and measures the samples
 * written to a file.
 */
#include "engine/assets/assets.h"

#include <gtest/gtest.h>

#include "engine/audio/audio.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "engine/draw/sprite.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"
#include "engine/scene/scene_data.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

class AssetsTest : public testing::Test {
protected:
    AssetsTest() {
        // Replaces the list of shipped folders, so a key such as texts/hello resolves to a file
        // that this fixture wrote.
        Paths::current().shipped = {folder.path()};
        Bitmap picture(4, 2);
        // Eight pixels fill the 4 by 2 picture; the first test finds that size again in the
        // sprite's part.
        picture.pixels.assign(8, 0xff0000ff);
        add("pictures/shop/coin.png", picture.toPng());
        add("pictures/shop/panel.png", picture.toPng());
        // Settings beside the pictures apply by sprite name: the border of 1 comes back as 1 on
        // four sides, and coin, which isn't named, needs no entry.
        add("pictures/shop/sprites.json", R"({"panel": {"border": 1, "pivot": [0, 1]}})");
        add("texts/hello.txt", "Hello");
        add("ui/badge.json", R"({"name": "Badge"})");
        add("sounds/chime.ogg", files::readAll(inBuild("content/sounds/reward.ogg")));
        setLogHandler(
            [this](LogKind, std::string_view text, const Error*) { log += std::string(text) + "\n"; });
    }
    // The handler captures this, so it has to go before log is destroyed.
    ~AssetsTest() override { setLogHandler(nullptr); }

    // Names contain subfolders, so the folder is made before the file is written.
    void add(const std::string& name, const std::string& content) {
        files::makeFolder(files::folderOf(folder / name));
        files::writeAll(folder / name, content);
    }

    Session session;
    TemporaryFolder folder;
    std::string log;
};

TEST_F(AssetsTest, AnswersComeInALaterPass) {
    AssetHandle<Sprite> coin = Assets::current().load<Sprite>("pictures/shop/coin");
    int calls = 0;
    coin.whenDone([&] { ++calls; });
    // Pumping runs posted work but doesn't answer loads; that takes a step.
    session.pump();
    EXPECT_EQ(coin.status(), AssetStatus::Open);
    session.step();
    ASSERT_EQ(coin.status(), AssetStatus::Done);
    EXPECT_EQ(coin.result()->part(), (Rect{0, 0, 4, 2}));
    // The operation is already done, so this callback runs inside the call and the count reaches 2
    // without another step.
    coin.whenDone([&] { ++calls; });
    EXPECT_EQ(calls, 2);

    EXPECT_EQ(Assets::current().load<TextAsset>("texts/hello").result(), nullptr);
    // An empty error means that the operation has to succeed.
    struct Case {
        AssetOperation operation;
        std::optional<ErrorKind> error;
    };
    Assets& assets = Assets::current();
    // The type asked for takes part in finding the file, and the base type Object finds a picture
    // too. Brackets name a sprite within a folder. A key that climbs out of the folder ends like a
    // missing file, as an error in the operation and not as an exception.
    const Case cases[] = {{assets.load<TextAsset>("texts/hello"), std::nullopt},
                          {assets.load<Node>("ui/badge"), std::nullopt},
                          {assets.load<AudioClip>("sounds/chime"), std::nullopt},
                          {assets.load<Object>("pictures/shop/coin"), std::nullopt},
                          {assets.load<Sprite>("pictures/shop[panel]"), std::nullopt},
                          {assets.downloadSize("anything"), std::nullopt},
                          {assets.load<Sprite>("pictures/shop/none"), ErrorKind::FileNotFound},
                          {assets.load<Sprite>("../secret"), ErrorKind::FileNotFound},
                          {assets.load<Sprite>("pictures/shop[none]"), ErrorKind::FileNotFound}};
    // One step answers the whole table.
    session.step();
    for (const Case& test : cases) {
        EXPECT_EQ(test.operation.status(), test.error ? AssetStatus::Failed : AssetStatus::Done)
            << test.operation.name();
        if (test.error) EXPECT_EQ(test.operation.error()->kind(), *test.error) << test.operation.name();
    }
}

TEST_F(AssetsTest, AnAssetLivesAsLongAsItsUsers) {
    AssetHandle<Sprite> first = Assets::current().load<Sprite>("pictures/shop/coin");
    const AssetHandle<Sprite> second = Assets::current().load<Sprite>("pictures/shop/coin");
    session.step();
    // A Ref doesn't keep the sprite alive; it turns empty when the sprite goes, which makes it the
    // probe for the rest of this test.
    const Ref<Sprite> coin = first.result();
    EXPECT_EQ(second.result(), coin.get());
    Assets::current().release(coin.get());
    ASSERT_TRUE(coin);
    // From here the sprite has a user besides the loads. It survives the second release and the
    // end of both handles, and goes when this pointer is cleared.
    AssetPtr<Sprite> shown = coin.get();
    Assets::current().release(coin.get());
    first.release();
    EXPECT_FALSE(first.isValid() || second.isValid());
    ASSERT_TRUE(coin);
    shown = nullptr;
    EXPECT_FALSE(coin);

    AssetHandle<Node> badge = Assets::current().load<Node>("ui/badge");
    session.step();
    // The handle counts as a user, so the template has to survive this sweep.
    releaseUnusedTemplates();
    EXPECT_EQ(badge.result()->name(), findTemplate("ui/badge")->name());

    // Whoever waits for what was given back hears of it.
    AssetHandle<Sprite> dropped = Assets::current().load<Sprite>("pictures/shop/coin");
    bool isOver = false;
    dropped.whenDone([&] { isOver = true; });
    // Giving back an unanswered load calls its waiters at once, with no step, and they find a null
    // result.
    dropped.release();
    EXPECT_TRUE(isOver);
    EXPECT_EQ(dropped.result(), nullptr);
}

// The AssetPtr fields are filled while the data is read; the AssetReference waits until somebody
// calls load.
struct Badge {
    ENGINE_RECORD(Badge)
    AssetPtr<Sprite> icon, panel, missing;
    AssetReference later;
};
ENGINE_DESCRIBE(Badge) {
    FIELD(icon);
    FIELD(panel);
    FIELD(missing);
    FIELD(later);
}

TEST_F(AssetsTest, DataLinksAssetsByKey) {
    // The icon's key lacks the pictures folder and still finds the same sprite as the full key in
    // later.
    auto badge = fromJson<Badge>(R"({"icon": "shop/coin", "panel": "pictures/shop/panel",
                                     "missing": "pictures/none", "later": "pictures/shop/coin"})");
    EXPECT_EQ(badge.icon->name(), "coin");
    EXPECT_EQ(badge.panel->border(), (Border{1, 1, 1, 1}));
    EXPECT_EQ(badge.panel->pivot(), (Vec2{0, 1}));
    // A missing picture gives a sprite named after its key instead of null, and the key is logged.
    ASSERT_TRUE(badge.missing);
    EXPECT_EQ(badge.missing->name(), "Missing pictures/none");
    EXPECT_NE(log.find("pictures/none"), std::string::npos);

    EXPECT_EQ(badge.later.asset(), nullptr);
    const AssetHandle<Sprite> first = badge.later.load<Sprite>();
    // Asking again gives the same handle, not a second load.
    EXPECT_EQ(badge.later.load<Sprite>(), first);
    session.step();
    EXPECT_EQ(badge.later.asset(), badge.icon.get());
}

TEST_F(AssetsTest, SoundsTakeTheirTimeWithoutADevice) {
    auto& source = Node::create("Speaker").add<AudioSource>();
    source.play();
    // Without a clip, play has no effect.
    EXPECT_FALSE(source.isPlaying());
    source.setClip(Assets::current().find<AudioClip>("sounds/chime"));
    const float length = source.clip()->length();
    EXPECT_GT(length, 0.4f);
    EXPECT_LT(length, 5);
    source.play();
    session.step(length / 4);
    // The 5 seconds spent paused are longer than the clip, so the source would have ended if they
    // counted. Two quarters of playing leave it at half its length.
    Audio::current().setPaused(true);
    session.step(5);
    Audio::current().setPaused(false);
    session.step(length / 4);
    EXPECT_TRUE(source.isPlaying());
    EXPECT_NEAR(source.time(), length / 2, 1e-3f);
    // Half plus 0.6 makes 1.1 lengths, which is past the end.
    session.step(length * 0.6f);
    EXPECT_FALSE(source.isPlaying());

    source.setLooping(true);
    source.setTime(length / 2);
    source.play();
    // Ten whole rounds bring a looping source back to where it began, at half its length.
    session.step(length * 10);
    EXPECT_TRUE(source.isPlaying());
    EXPECT_NEAR(source.time(), length / 2, 1e-3f);
    source.node().setActive(false);
    EXPECT_FALSE(source.isPlaying());
}

// What the device has played is in a file: samples of 16 bits for two ears.
TEST_F(AssetsTest, TheDevicePlaysShortAndLongSounds) {
    // SDL reads these variables when it opens the audio device, so they must be set before
    // openDevice.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (folder / "played").c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "2", 1);
    add("sounds/music.ogg", files::readAll(inBuild("content/sounds/music_background.ogg")));
    ASSERT_TRUE(Audio::current().openDevice());
    auto& source = Node::create("Speaker").add<AudioSource>();
    // The loudest sample of the next seconds.
    const auto heard = [&](double seconds) {
        const std::int64_t start = files::size(folder / "played");
        // A frame has two samples of two bytes: 0.5 seconds are 22050 frames or 88200 bytes.
        const auto size = static_cast<std::int64_t>(seconds * 44100) * 4;
        session.runUntil([&] { return files::size(folder / "played") >= start + size; }, 2);
        const std::string played = files::readAll(folder / "played").substr(static_cast<std::size_t>(start));
        int loudest = 0;
        // Looks at the high byte of each little-endian sample, so loudness comes in steps of 256.
        // A result of 0 means that no sample was below 0 or above 255.
        for (std::size_t i = 0; i + 1 < played.size(); i += 2)
            loudest = std::max(loudest, std::abs(static_cast<signed char>(played[i + 1]) * 256));
        return loudest;
    };
    for (const char* name : {"sounds/chime", "sounds/music"}) {
        source.setClip(Assets::current().find<AudioClip>(name));
        const float length = source.clip()->length();
        source.play();
        EXPECT_GT(heard(0.3), 1000) << name;
        source.setTime(length - 0.3f);
        // Skips the last 0.3 seconds of the clip and some time after it, so that the next
        // measurement begins behind the end.
        heard(0.6);
        EXPECT_EQ(heard(0.5), 0) << name;
        source.setLooping(true);
        source.setTime(length - 0.3f);
        // The source has run out by now, so it has to be started again. With looping on, the same
        // jump must lead back into sound.
        source.play();
        heard(0.6);
        EXPECT_GT(heard(0.5), 1000) << name;
        source.setLooping(false);
        source.stop();
        // Lets what was already on its way to the device pass before silence is expected.
        heard(0.1);
        EXPECT_EQ(heard(0.3), 0) << name;
    }
    unsetenv("SDL_AUDIODRIVER");
}

}  // namespace
}  // namespace engine
