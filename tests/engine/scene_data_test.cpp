/*
 * Writes descriptions of nodes as JSON into a temporary folder, lets the engine read them as
 * templates or scenes, and compares the nodes that result. Small components with described fields
 * and operations stand for those of a game. A template is read by name, then copied by
 * instantiate(), and links inside it lead to the matching parts of the copy. Mistakes in a file
 * are logged rather than thrown, so the fixture collects the log and tests check what it names.
 */
#include "engine/scene/scene_data.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/scene/control_event.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

// An interface and not a component: a link of this type has to find the component that implements
// it.
struct Named {
    virtual ~Named() = default;
    virtual std::string title() const = 0;
};

// Its operations append to the text, so the text shows which calls arrived and in which order.
class Label final : public Component, public Named {
    ENGINE_TYPE(Label, Component)

public:
    std::string title() const override { return text; }
    void Say(const std::string& word) { text += word; }
    void Count(int by) { text += std::to_string(by); }
    std::string text = "new";
    float size = 20;
};

class Tuning final : public DataAsset {
    ENGINE_TYPE(Tuning, DataAsset)

public:
    int speed = 1;
    Ref<Label> row;
};

// A plain value inside a component. An amount that the file leaves out keeps its default of 1.
struct Reward {
    ENGINE_RECORD(Reward)
    int amount = 1;
    Ref<Node> icon;
};

class Shop final : public Component {
    ENGINE_TYPE(Shop, Component)

public:
    // Keeps the title as it is at this moment, which shows whether links are set before created()
    // runs.
    void created() override { seenAtCreation = _title ? _title->title() : "none"; }
    void Open() { ++opened; }

    Ref<Named> _title;
    Ref<Label> rowTemplate;
    Ref<Node> missing;
    Ref<Tuning> tuning;
    std::vector<Reward> rewards;
    ControlEvent<std::string> onNamed;
    ControlEvent<int> onBought;
    std::string seenAtCreation;
    int opened = 0;
};

ENGINE_DESCRIBE(Label) {
    FIELD(text);
    FIELD(size);
    OPERATION(Say);
    OPERATION(Count);
}
ENGINE_DESCRIBE(Tuning) {
    FIELD(speed);
    FIELD(row);
}
ENGINE_DESCRIBE(Reward) {
    FIELD(amount);
    FIELD(icon);
}
// Names here are what a file can set or call. A FIELD link that stays empty is reported, an
// OPTIONAL one may be empty. The two members left out serve the tests alone.
ENGINE_DESCRIBE(Shop) {
    FIELD(_title);
    OPTIONAL(rowTemplate);
    OPTIONAL(missing);
    OPTIONAL(tuning);
    FIELD(rewards);
    FIELD(onNamed);
    FIELD(onBought);
    OPERATION(Open);
}

class SceneDataTest : public testing::Test {
protected:
    SceneDataTest() {
        setLogHandler(
            [this](LogKind, std::string_view message, const Error*) { logged.emplace_back(message); });
        // Tells the session where its files are, so it comes before anything is written or read.
        folder.useForSession();
        auto& types = session.get<TypeRegistry>();
        types.add<Label>();
        types.add<Shop>();
        types.add<Tuning>();
    }
    // The handler refers to this object, so it is removed before the members go.
    ~SceneDataTest() override { setLogHandler(nullptr); }

    void write(const std::string& name, std::string_view text) {
        const std::string path = folder / ("shipped/" + name + ".json");
        // A name may hold folders, as in scenes/Start, so the path is made up to its last slash.
        files::makeFolder(path.substr(0, path.rfind('/')));
        files::writeAll(path, text);
    }

    // The session is destroyed first, while its folder and the list still exist.
    std::vector<std::string> logged;
    TemporaryFolder folder;
    Session session;
};

// The delimiter json is needed because the text contains a parenthesis followed by a quote, after
// setActive(false), which would end a plain raw string. An @ leads to a template itself, "from"
// makes a copy of one, and "changes" alters a child of that copy by its name.
constexpr std::string_view shop = R"json({
    // The title comes last, yet the link finds it.
    "name": "Shop", "size": [600, 800],
    "Shop": {
        "_title": "Title", "rowTemplate": "@row", "tuning": "tuning", "missing": null,
        "rewards": [{"icon": "Second"}, {"amount": 5, "icon": "Rows/Row"}],
        "onNamed": ["Title.Say", "Second.setActive(false)"],
        "onBought": "Open"
    },
    "children": [
        {"name": "Rows", "anchor": "fill", "top": 100, "left": 20, "right": 30, "children": [
            {"from": "row", "Label": {"text": "first"}},
            {"from": "row", "name": "Second", "at": [5, 6], "changes": {"Price": {"Label": {"text": "3"}}}}
        ]},
        {"Label": {"text": "Welcome"}, "name": "Title", "anchor": "top wide", "top": 10, "height": 80}
    ]
})json";
constexpr std::string_view row = R"({
    "name": "Row", "size": [500, 90], "Label": {"text": "row", "size": 30},
    "children": [{"name": "Price", "Label": {"text": "0"}, "scale": 2, "turn": 90, "active": false}]
})";

TEST_F(SceneDataTest, ReadsTreesWithTemplatesLinksAndCalls) {
    write("shop", shop);
    write("row", row);
    write("tuning", R"({"type": "Tuning", "speed": 7, "row": "@row"})");
    Node* original = findTemplate("shop");
    ASSERT_TRUE(original) << testing::PrintToString(logged);
    // A template is kept as a pattern, so created() hasn't run on its components.
    EXPECT_EQ(original->get<Shop>()->seenAtCreation, "");

    const Node& node = instantiate(*original);
    Shop& live = *node.get<Shop>();
    // The title stands last in the file, yet it was linked before created() ran on the copy.
    EXPECT_EQ(live.seenAtCreation, "Welcome");
    // The link leads into the copy, not back to the template's own title.
    EXPECT_EQ(live._title.get(), node.find("Title")->get<Label>());
    EXPECT_EQ(live.tuning->speed, 7);
    EXPECT_EQ(live.tuning->row, live.rowTemplate);
    ASSERT_EQ(live.rewards.size(), 2u);
    // A bare name is found at any depth, while a path goes step by step. The first row has no name
    // of its own and keeps the template's.
    EXPECT_EQ(live.rewards[0].icon, node.find("Rows/Second"));
    EXPECT_EQ(live.rewards[1].icon, node.find("Rows/Row"));
    EXPECT_EQ(live.rewards[1].amount, 5);

    const Node& second = *node.find("Rows/Second");
    // The change was meant for Price, so the row's own label keeps the template's text.
    EXPECT_EQ(second.get<Label>()->text, "row");
    EXPECT_EQ(second.get<Label>()->size, 30);
    EXPECT_EQ(second.find("Price")->get<Label>()->text, "3");
    EXPECT_FALSE(second.find("Price")->isActive());
    EXPECT_EQ(second.find("Price")->localScale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(second.rectangle()->anchoredPosition(), (Vec2{5, 6}));
    // The width is 600 - 20 - 30 = 550 and the height 800 - 100 = 700, around a pivot in the
    // middle.
    EXPECT_EQ(node.find("Rows")->rectangle()->rect(), (Rect{-275, -350, 550, 700}));
    EXPECT_EQ(node.find("Title")->rectangle()->rect().size(), (Vec2{600, 80}));
    // The parent's top edge is at 400; minus 10 and half the height of 80, this gives 350.
    EXPECT_EQ(node.find("Title")->localPosition(), (Vec3{0, 350}));

    std::string order;
    live.onNamed.add([&](std::string name) { order = live._title->title() + name; });
    live.onNamed.raise(" Ann");
    // Calls from the file come before listeners added in code: Say has already made the title
    // "Welcome Ann" when the listener adds the name again.
    EXPECT_EQ(order, "Welcome Ann Ann");
    EXPECT_FALSE(second.isActive());
    // Removes what code has added; the calls from the file stay, so Say still appends the "!"
    // while order keeps its old value.
    live.onNamed.removeAll();
    live.onNamed.raise("!");
    EXPECT_EQ(live._title->title() + order, "Welcome Ann!Welcome Ann Ann");
    // Open takes no argument, so the number is dropped. The delayed call by name makes the second
    // count.
    live.onBought.raise(3);
    live.delayedCall(0, "Open");
    session.step();
    EXPECT_EQ(live.opened, 2);
    EXPECT_EQ(logged, std::vector<std::string>{});
}

TEST_F(SceneDataTest, CopiesOfLiveNodesHaveTheirPresentContent) {
    write("row", row);
    Node& holder = Node::create("holder");
    holder.setPosition({100, 0});
    // Given a component, instantiate() copies its whole node and returns the matching component of
    // the copy.
    Label& first = instantiate(*findTemplate("row")->get<Label>(), &holder);
    first.text = "changed";
    first.node().setActive(false);
    first.node().setLocalPosition({7, 8, 9});
    // With true the copy keeps its place in the world: 100 of the holder plus 7 gives 107, even
    // without a parent.
    Node& copy = instantiate(first.node(), nullptr, true);
    EXPECT_EQ(copy.get<Label>()->text, "changed");
    EXPECT_EQ(copy.position(), (Vec3{107, 8, 9}));
    EXPECT_FALSE(copy.isActive());
    // The position given is one in the world, whatever the holder's own place.
    EXPECT_EQ(instantiate(first.node(), {1, 2, 3}, {}, &holder).position(), (Vec3{1, 2, 3}));
}

TEST_F(SceneDataTest, TemplatesStayWhileSomethingRefersToThem) {
    write("shop", shop);
    write("row", row);
    write("tuning", R"({"type": "Tuning"})");
    Node& live = instantiate(*findTemplate("shop"));
    // Changed files have no effect until the template is released and read anew.
    write("shop", R"({"name": "New shop"})");
    write("row", R"({"name": "New row"})");
    releaseUnusedTemplates();
    EXPECT_EQ(findTemplate("shop")->name(), "New shop");
    EXPECT_EQ(findTemplate("row")->name(), "Row");  // the live shop makes its rows of it
    live.destroy();
    // A step lets the destruction finish, so that the shop's links no longer hold the template.
    session.step();
    releaseUnusedTemplates();
    EXPECT_EQ(findTemplate("row")->name(), "New row");
}

TEST_F(SceneDataTest, ABrokenNodeIsLeftOutAndNamed) {
    const struct {
        std::string_view node, problem;
    } cases[] = {
        {R"({"name": "Bad", "Label": {"size": "big"}})", "Root/Bad: Label.size: expected a number"},
        {R"({"name": "Bad", "Labl": {}})", "Root/Bad: Labl: no component has this name"},
        {R"({"name": "Bad", "sise": [1, 2]})", "Root/Bad: sise: a node has no such member"},
        {R"({"name": "Bad", "anchor": "topp"})", "Root/Bad: anchor: expected words"},
        {R"({"name": "Bad", "at": ["x"]})", "Root/Bad: at: expected 3 numbers"},
        {R"({"name": "Bad", "Shop": {}})", "Root/Bad: Shop._title: nothing is linked"},
        {R"({"name": "Bad", "from": "nowhere"})", "Root: from: there is no template nowhere"},
        {R"({"name": "Bad", "from": "circle"})", "Root: from: there is no template circle"},
        {R"(17)", "Root: expected a node, found 17"},
    };
    // A template that contains itself. The inner use is left out, or reading it would have no end.
    write("circle", R"({"name": "Circle", "children": [{"from": "circle"}]})");
    int number = 0;
    for (const auto& [node, problem] : cases) {
        // Each case has a name of its own, so no template read earlier can answer for it.
        const std::string name = "broken" + std::to_string(number++);
        write(name, R"({"name": "Root", "children": [)" + std::string(node) + R"(, {"name": "Good"}]})");
        logged.clear();
        const Node* root = findTemplate(name);
        ASSERT_TRUE(root);
        // Here the fault lies in circle.json, not in the file that uses it. So the node stays,
        // with two children in all, and the log names the other file.
        const bool isCircle = problem.ends_with("circle");
        EXPECT_EQ(root->childCount(), isCircle ? 2 : 1) << problem;
        ASSERT_FALSE(logged.empty());
        const std::string file = isCircle ? "circle" : name;
        EXPECT_NE(logged.back().find(file + ".json: "), std::string::npos) << logged.back();
        if (!isCircle) EXPECT_NE(logged.back().find(problem), std::string::npos) << logged.back();
    }
    write("text", "{\n  \"name\": oops }");
    // A text that isn't JSON gives no template at all, unlike a single bad node.
    EXPECT_FALSE(findTemplate("text"));
    EXPECT_NE(logged.back().find("line 2"), std::string::npos) << logged.back();
    logged.clear();
    write("typo",
          R"({"Label": {}, "Shop": {"_title": ".", "missing": "Nobody", "opend": 3, "onBought": "Fly"}})");
    EXPECT_TRUE(findTemplate("typo"));
    // One message each for the link to Nobody, the unknown opend and the operation Fly. The dot
    // links the node itself, whose label serves as title.
    EXPECT_EQ(logged.size(), 3u) << testing::PrintToString(logged);
}

TEST_F(SceneDataTest, LoadingASceneKeepsTheNodesThatAskForIt) {
    write("scenes/Start", R"({"name": "Start", "children": [{"name": "App"}, {"name": "Logo"}]})");
    write("scenes/Farm", R"({"name": "Farm"})");
    Scene& scene = Scene::current();
    scene.load("Start");
    // load() takes effect with the next step, so the code that asks for it can finish among its
    // own nodes.
    EXPECT_EQ(scene.find("Start"), nullptr);
    session.step();
    // Lifts App out of Start, so it survives the change of scene and is found at the top
    // afterwards.
    scene.keep(*scene.find("Start/App"));
    scene.load("Nowhere");
    session.step();
    // A scene that can't be found leaves the current one in place.
    EXPECT_EQ(scene.name(), "Start");
    scene.load("Farm");
    session.step();
    EXPECT_EQ(scene.find("Start"), nullptr);
    EXPECT_TRUE(scene.find("App") && scene.find("Farm"));
    EXPECT_EQ(scene.name(), "Farm");
}

}  // namespace
}  // namespace engine
