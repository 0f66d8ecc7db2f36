/*
 * Tests clips on nodes and skeleton figures, from JSON data in a temporary folder down to
 * positions, events and pixels. The fixture stores a text as an asset and loads it by name; the
 * tests then move time on, through the session or directly with advance, and compare the pose.
 * Animators and timelines move nodes along tracks of time and value pairs, while an OssaState
 * changes an OssaSkeleton only when it is applied to it. Log messages gather in the fixture, where
 * tests can count or print them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "engine/anim/animator.h"
#include "engine/anim/ossa_view.h"
#include "engine/anim/timeline_player.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/files/files.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/types.h"
#include "engine/ui/canvas.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

class Listener final : public Component {
    ENGINE_TYPE(Listener, Component)

public:
    // Clips call this through their events by its name, as in "Hear(1)", so it has to be described
    // as an operation below.
    void Hear(int number) { heard += std::to_string(number) + " "; }
    std::string heard;
};
ENGINE_DESCRIBE(Listener) {
    OPERATION(Hear);
}

class AnimationTest : public testing::Test {
protected:
    AnimationTest() {
        setLogHandler(
            [this](LogKind, std::string_view message, const Error*) { logged.emplace_back(message); });
        folder.useForSession();
        registerEngineTypes(session.get<TypeRegistry>());
    }
    // The handler holds a pointer to this fixture, so it must go before the fixture does.
    ~AnimationTest() override { setLogHandler(nullptr); }

    template <class T>
    T* read(const std::string& name, std::string_view text) {
        files::makeFolder(folder / "shipped");
        files::writeAll(folder / ("shipped/" + name + ".json"), text);
        return findDataAsset<T>(name);
    }

    std::vector<std::string> logged;
    TemporaryFolder folder;
    // Declared last and so destroyed first, while the folder still exists.
    Session session;
};

// Under "on" a signal names the clip it plays, with "!" for a bool that becomes false. Layer 1
// plays beside layer 0. "in" hands over to "idle", and "out" switches off the animator's own node
// at 0.51 seconds.
constexpr std::string_view popup = R"json({
    "type": "AnimatorData",
    "clips": [
        {"name": "in", "then": "idle", "tracks": [{"node": "Panel", "y": [[0, -100], [0.5, 0]], "scale": [[0, 0], [0.5, 1]]}],
         "events": [{"at": 0, "call": "Hear(0)"}, {"at": 0.5, "call": "Hear(1)"}]},
        {"name": "idle", "length": 1, "loop": true, "events": [{"at": 0.25, "call": "Hear(2)"}]},
        {"name": "out", "length": 0.725, "frameRate": 30, "tracks": [{"active": [[0, 1], [0.5, 1], [0.51, 0]]}]},
        {"name": "none", "layer": 1},
        {"name": "glow", "layer": 1, "length": 0.5, "loop": true}
    ],
    "on": {"hide": "out", "shine": "glow", "!shine": ["none"]}
})json";

class AnimatorTest : public AnimationTest {
protected:
    AnimatorTest() {
        // Kept inactive, so that no clip begins before the test activates the node.
        root.setActive(false);
        listener = &root.add<Listener>();
        animator = &root.add<Animator>();
        animator->setController(read<AnimatorData>("popup", popup));
    }
    std::string take() { return std::exchange(listener->heard, {}); }

    // The name "Panel" has to match the node that the track of "in" moves.
    Node &root = Node::create("Popup"), &panel = Node::create("Panel", &root);
    Listener* listener;
    Animator* animator;
};

TEST_F(AnimatorTest, BeginsAnewWithItsNodeAndCallsEventsOnce) {
    // The second round expects the same pose and events as the first, so nothing may be left over
    // from before the node was switched off.
    for (int i = 0; i < 2; ++i) {
        root.setActive(true);
        EXPECT_EQ(panel.localPosition().y, -100);
        EXPECT_EQ(animator->currentClip()->name, "in");
        session.step(0.25);
        session.step(0.25);
        EXPECT_EQ(panel.localPosition(), Vec3());
        EXPECT_EQ(panel.localScale(), (Vec3{1, 1, 1}));
        EXPECT_EQ(take(), "0 1 ");
        EXPECT_EQ(animator->currentClip()->name, "idle");
        // These 1.25 seconds pass the event of the one-second loop twice, at 0.25 and 1.25.
        for (int step = 0; step < 5; ++step) session.step(0.25);
        EXPECT_EQ(take(), "2 2 ");
        root.setActive(false);
        EXPECT_EQ(animator->playingClipCount(), 0);
    }
    // A clip that is asked for while the node is inactive takes the place of "in" on activation.
    animator->play("out");
    root.setActive(true);
    EXPECT_EQ(animator->currentClip()->name, "out");
    EXPECT_EQ(logged, std::vector<std::string>{});
}

TEST_F(AnimatorTest, PlaysFromAnyMomentAndOnSignals) {
    root.setActive(true);
    // The moment is a share of the clip's length. For the looping "idle" 1.5 wraps to 0.5, while 4
    // stops at the end of "in", which does not loop. The pose follows at once, without a step.
    animator->play("idle", 0, 1.5f);
    EXPECT_EQ(animator->normalizedTime(), 0.5f);
    animator->play("in", -1, 4);
    EXPECT_EQ(panel.localPosition().y, 0);
    EXPECT_EQ(animator->normalizedTime(), 1);
    animator->play("nothing");
    EXPECT_EQ(logged.size(), 1u);
    animator->setBool("shine", true);
    EXPECT_EQ(animator->currentClip(1)->name, "glow");
    animator->setBool("shine", false);
    EXPECT_EQ(animator->currentClip(1)->name, "none");
    animator->setSpeed(2);
    animator->setTrigger("hide");
    EXPECT_EQ(animator->currentClip(0)->length, 0.725f);
    animator->advance(0);
    EXPECT_TRUE(root.isActive());
    // At double speed this reaches 0.6, beyond the 0.51 at which the track switches the node off.
    animator->advance(0.3f);
    EXPECT_FALSE(root.isActive());
    // Jumping into a clip past its events does not call them.
    EXPECT_EQ(take(), "");
}

TEST_F(AnimationTest, ATimelinePlaysOnDemand) {
    Node& node = Node::create("star");
    AnimatorData* data = read<AnimatorData>("star", R"({"type": "AnimatorData", "clips": [
        {"name": "fly", "frameRate": 50, "tracks": [{"x": [[0, 5], [1, 25]], "turn": [[0, 0], [1, 90]]}]}]})");
    TimelinePlayer& player = node.add<TimelinePlayer>();
    EXPECT_EQ(player.frameRate(), 60);
    player.setData(data);
    EXPECT_EQ(player.frameRate(), 50);
    int ended = 0;
    const Subscription subscription = player.ended.subscribe([&] { ++ended; });
    // Shows the first pose without starting to play, so the next step leaves x at 5.
    player.rebuild();
    session.step(0.25);
    EXPECT_EQ(node.localPosition().x, 5);
    player.play(2);
    // At double speed this is half of the clip: 5 + 0.5 * 20 = 15, and 45 degrees.
    session.step(0.25);
    EXPECT_NEAR(node.localPosition().x, 15, 1e-3);
    EXPECT_NEAR(node.localEuler().z, 45, 1e-3);
    session.step(0.25);
    // One step beyond the end, to show that the end is told only once.
    session.step(0.25);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(player.isPlaying());
}

constexpr std::string_view fox = R"({
    "type": "OssaData",
    "bones": [{"name": "body", "at": [0, 10]}, {"name": "head", "parent": "body", "at": [0, 5], "turn": 90}],
    "slots": [
        {"name": "tail", "bone": "body", "picture": "fox/tail"},
        {"name": "head", "bone": "head", "picture": "fox/face", "at": [2, 0]},
        {"name": "hat", "bone": "head"}
    ],
    "skins": [{"name": "winter", "pictures": [{"slot": "hat", "picture": "fox/hat"}]}],
    "animations": [
        {"name": "nod", "length": 1, "tracks": [
            {"node": "head", "turn": [[0, 0], [1, 90]], "y": [[0, 0], [1, 4]]},
            {"node": "tail", "picture": [{"at": 0.5, "picture": ""}], "alpha": [[0, 1], [1, 0]]}]},
        {"name": "still", "length": 0.5}
    ]
})";

TEST_F(AnimationTest, ASkeletonPosesItsBonesAndPictures) {
    OssaData* data = read<OssaData>("fox", fox);
    // The rest of the test uses the data without checking, so it stops here and prints the log.
    ASSERT_TRUE(data) << testing::PrintToString(logged);
    EXPECT_EQ(data->skins().size(), 2u);
    OssaSkeleton skeleton(*data);
    OssaState state;
    state.reset(data);
    // The hat has no picture until the skin "winter" gives it one, so only tail and head are
    // there.
    ASSERT_EQ(skeleton.pieces().size(), 2u);
    // The bones add up to 10 + 5, and the head's turn of 90 degrees swings its picture's offset of
    // 2 from x into y, which makes 17.
    EXPECT_NEAR((skeleton.pieces()[1].place.origin - Vec3{0, 17}).length(), 0, 1e-4);
    EXPECT_TRUE(skeleton.setSkin("winter"));
    EXPECT_FALSE(skeleton.setSkin("summer"));
    EXPECT_EQ(skeleton.pieces().back().picture, "fox/hat");

    state.setAnimation(0, "nod", false)->time = 0.25f;
    skeleton.color.a = 0.5f;
    state.apply(skeleton);
    // The track's alpha at 0.25 is 0.75, multiplied by the skeleton's 0.5.
    EXPECT_NEAR(skeleton.pieces()[0].color.a, 0.375f, 1e-4);
    state.advance(0.75f);
    state.apply(skeleton);
    const std::vector<OssaSkeleton::Piece> pieces = skeleton.pieces();
    ASSERT_EQ(pieces.size(), 2u);
    // The tail lost its picture at 0.5, so the head comes first now. Its bone is turned by 90 + 90
    // degrees, which points the offset to -2, and the track adds 4 to the 15.
    EXPECT_NEAR((pieces[0].place.origin - Vec3{-2, 19}).length(), 0, 1e-4);
}

TEST_F(AnimationTest, ASkeletonsTracksTellOfEachEnd) {
    OssaState state;
    state.reset(read<OssaData>("fox", fox));
    std::string seen;
    const Subscription subscription = state.completed.subscribe([&](const OssaEntry& entry) {
        seen += entry.animation->name + " ";
        if (entry.animation->name == "nod") state.setAnimation(0, "still", true);
    });
    state.setAnimation(0, "nod", false);
    state.timeScale = 2;
    state.advance(0.25f);
    state.advance(0);
    EXPECT_EQ(seen, "");
    state.advance(0.5f);
    EXPECT_EQ(seen, "nod ");
    // Twice 0.6 is 1.2: two rounds of 0.5 and a rest of 0.2. The half second by which "nod" ran
    // over was not passed on to "still".
    state.advance(0.6f);
    EXPECT_EQ(seen, "nod still still ");
    EXPECT_NEAR(state.current()->time, 0.2f, 1e-4);
    // An unknown name gives null and leaves the current animation in place.
    EXPECT_EQ(state.setAnimation(0, "jump", false), nullptr);
    EXPECT_EQ(state.current()->animation->name, "still");
}

// A pole that stands on its bone, and falls to the left.
constexpr std::string_view pole = R"({
    "type": "OssaData",
    "bones": [{"name": "foot"}],
    "slots": [{"name": "pole", "bone": "foot", "picture": "red", "at": [0, 20]}],
    "animations": [{"name": "fall", "tracks": [{"node": "foot", "turn": [[0, 0], [1, 90]]}]}]
})";

TEST_F(AnimationTest, FiguresAreDrawnInTheWorldAndOnCanvases) {
    Bitmap red(10, 40);
    std::ranges::fill(red.pixels, 0xff0000ff);
    OssaData* data = read<OssaData>("pole", pole);
    files::makeFolder(folder / "shipped/pictures");
    files::writeAll(folder / "shipped/pictures/red.png", red.toPng());

    // One unit of the canvas and a hundredth of one in the world are a pixel each.
    Screen::current().setSize({1080, 1920});
    Node::create("Camera").add<Camera>().setHalfHeight(9.6f);
    Node &canvas = Node::create("Canvas"), &flat = Node::create("Flat", &canvas),
         &world = Node::create("World");
    canvas.add<RectTransform>();
    canvas.add<Canvas>();
    flat.add<RectTransform>().setAnchoredPosition({200, 0});
    const auto isRed = [](int x, int y) {
        // Counts from the middle of the screen with y upwards, while the rows of the picture run
        // downwards.
        return Screen::current().picture().color(540 + x, 960 - y) == Color{1, 0, 0, 1};
    };
    const auto check = [&](OssaView& figure, int x) {
        figure.setData(data);
        figure.initialize(false);
        session.step();
        EXPECT_TRUE(isRed(x, 30));
        figure.state()->setAnimation(0, "fall", false);
        // Holds back the renewal of the mesh, so that the fall becomes visible only with
        // rebuildMesh.
        figure.meshInterval = 1000;
        session.step(0.3);
        figure.advance(1);
        EXPECT_TRUE(isRed(x, 30) && !isRed(x - 30, 0));
        figure.rebuildMesh();
        EXPECT_TRUE(!isRed(x, 30) && isRed(x - 30, 0));
        figure.skeleton()->color.a = 0;
        figure.rebuildMesh();
        EXPECT_FALSE(isRed(x - 30, 0));
    };
    check(world.add<OssaRenderer>(), 0);
    // Stands 200 pixels to the right, clear of where the first figure stood and fell.
    check(flat.add<OssaGraphic>(), 200);
}

}  // namespace
}  // namespace engine
