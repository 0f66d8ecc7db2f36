/*
 * Draws pages of interface pieces, works them with a simulated finger and keyboard, and saves the
 * pictures. Stage starts a session, adds the gallery's content and puts up the template that pages
 * are shown on; tests call show for a page, let time pass through hand and then save. The checks
 * cover what a machine can tell: texts, switches, pages reached and pixels that repeat. Log
 * messages other than plain ones gather in complaints and fail the test when the Stage ends.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/assets/assets.h"
#include "engine/base/bidi.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/draw/image.h"
#include "engine/draw/screen.h"
#include "engine/draw/sorting.h"
#include "engine/draw/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/types.h"
#include "engine/ui/paged_view.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"
#include "support/hand.h"

using namespace engine;

namespace {

// Shows each piece of the look, at rest and under a finger, and saves it for people to look at. Whatever the
// log complains of is a fault of the pieces.
struct Stage {
    Stage() {
        // The handler holds this, so a Stage must not be copied or moved, and the destructor has
        // to put the earlier handler back before complaints is gone.
        before = setLogHandler([this](LogKind kind, std::string_view message, const Error* error) {
            if (kind == LogKind::Log) return;
            complaints += std::string(message) + (error ? " " + error->text() : "") + "\n";
        });
        registerEngineTypes(session.get<TypeRegistry>());
        Paths::current().shipped.push_back(engine::inSource("tests/gallery/content"));
        SortingLayers::current().set({"Default", "OverAll"});
        instantiate(*findTemplate("gallery/stage"));
    }
    ~Stage() {
        // The session ends after this body, so what it logs on its way out goes to the earlier
        // handler and isn't counted.
        EXPECT_EQ(complaints, "");
        setLogHandler(before);
    }

    void show(const std::string& page) {
        Node* found = findTemplate("gallery/" + page);
        if (!found) throw Error(ErrorKind::FileNotFound, "There is no page " + page);
        instantiate(*found);
        hand.wait(0.5);
    }
    void save(const std::string& name) { hand.savePicture("gallery_" + name); }
    static std::string textOf(std::string_view node) { return Hand::find(node).get<TextGraphic>()->text(); }

    LogHandler before;
    std::string complaints;
    Session session;
    Hand hand;
};

// GoogleTest makes a new fixture for each test, so no page, text or complaint is left over from
// the one before.
class Gallery : public testing::Test, public Stage {};

TEST(GalleryScript, TheSameScriptGivesTheSamePictures) {
    const auto play = [] {
        Stage stage;
        stage.show("effects");  // with chance, physics and movement
        stage.hand.wait(0.7);
        return Screen::current().picture().pixels;
    };
    const auto first = play();
    // Compared with == inside EXPECT_TRUE, so that a difference doesn't make GoogleTest print two
    // whole pictures.
    EXPECT_TRUE(play() == first);
}

TEST_F(Gallery, Buttons) {
    show("buttons");
    save("buttons");
    hand.press("Colours/Play");
    hand.wait(0.1);
    save("buttons_pressed");
    hand.release();
    const std::pair<const char*, Vec2> screens[] = {{"tall", {1080, 2340}}, {"tablet", {1536, 2048}}};
    for (const auto& [name, size] : screens) {
        Screen::current().setSize(size);
        hand.wait(0.3);
        save("buttons_" + std::string(name));
    }
}

// One text field carries most of the test: each step starts from the text the one before has left,
// so their order counts.
TEST_F(Gallery, Controls) {
    show("controls");
    save("controls");
    hand.tap("Sounds/Switch");
    hand.tap("CheckBox2");
    hand.drag("Handle", "Track", 0.3);
    hand.tap("Player/TextInput");
    hand.type("רוזי הגננת");
    save("controls_right_to_left");
    TextInput& name = *Hand::find("Player/TextInput").get<TextInput>();
    // The arrow points to the beginning of the text.
    for (const Key key : {Key::Right, Key::Backspace}) {
        Input::current().pressKey(key);
        hand.wait(0.05);
    }
    // The caret stood after the last letter. Right takes it one letter back, and Backspace removes
    // the letter before it, one of the two equal ones in the middle.
    EXPECT_EQ(name.text(), "רוזי הגנת");
    name.selectAll();
    hand.type("Rosie & Tom");
    save("controls_typing");
    EXPECT_TRUE(Hand::find("Sounds/Switch").get<Toggle>()->isOn());
    EXPECT_EQ(name.text(), "Rosie & Tom");
    // Of more lines than there is room for, the one that is typed stays in view.
    Hand::find("Player/Window/Label").get<TextGraphic>()->setWraps(true);
    name.setCharacterLimit(0);
    hand.type(", who have a farm, two goats and a pond behind the old mill");
    save("controls_lines");
    EXPECT_NEAR(Hand::placeOf("Player/Caret").y, Hand::placeOf("Player/Window").y, 30);
    hand.tap("DropDown");
    hand.wait(0.1);
    save("controls_used");
    hand.tap("Options/Rows/Option");
    EXPECT_EQ(textOf("Caption"), "English");
}

TEST_F(Gallery, Texts) {
    show("texts");
    save("texts");
}

TEST_F(Gallery, Lists) {
    show("lists");
    const std::vector<std::string> names = {"Rosie", "Tom",   "Ada",  "Bruno", "Clara",
                                            "Emil",  "Greta", "Hugo", "Ines"};
    // The callback takes copies, since the list lives as long as the fixture and names ends with
    // the test body. Index 11 gets place 12, the name Ada (11 % 9 = 2) and the amount 9800 - 11 *
    // 37 = 9393.
    Hand::find("Ranking/Rows").get<RecyclingList>()->generate(200, [=](int index, Node& row) {
        row.find("Place")->get<Text>()->setText(std::to_string(index + 1));
        row.find("Name")->get<Text>()->setText(names[static_cast<std::size_t>(index) % names.size()]);
        row.find("Counter/Amount")->get<Text>()->setText(std::to_string(9800 - index * 37));
    });
    const std::vector<std::string> icons = {"coin",  "shovel", "hammer", "wand",   "gift", "heart",
                                            "chest", "star",   "key",    "flower", "leaf", "crown"};
    Hand::find("Items/Rows").get<RecyclingList>()->generate(60, [=](int index, Node& cell) {
        cell.find("Icon")->get<Image>()->setSprite(
            Assets::current().find<Sprite>("icons/" + icons[static_cast<std::size_t>(index) % icons.size()]));
    });
    hand.wait(0.1);
    save("lists");
    // The finger stays down until after the picture, so the list is caught in the middle of a
    // pull.
    hand.press("Ranking/List");
    hand.moveTo(Hand::placeOf("Ranking/List") + Vec2{0, 330}, 0.2);
    save("lists_scrolled");
    hand.release();
    // A flick goes on to the next farm.
    hand.drag(Hand::placeOf("Farms"), Hand::placeOf("Farms") - Vec2{220, 0}, 0.1);
    hand.wait(1);
    EXPECT_EQ(Hand::find("Farms").get<PagedView>()->currentPage(), 2);
}

TEST_F(Gallery, Letters) {
    show("letters");
    // "." is no cell, small letters aren't found yet.
    const std::string board = "FARMo.i.AIM.m...";
    // Read in rows of four, the board has FARM and AIM across and FOAM and RIM down.
    for (const char letter : board) {
        const bool isOpen = letter >= 'A' && letter <= 'Z';
        Node& cell = instantiate(*findTemplate("ui/tile"), &Hand::find("Board"));
        if (letter == '.') cell.get<Image>()->setEnabled(false);
        if (!isOpen && letter != '.') {
            cell.get<Image>()->setSprite(Assets::current().find<Sprite>("level/cell"));
        }
        cell.find("Letter")->get<Text>()->setText(isOpen ? std::string(1, letter) : "");
    }
    const std::string letters = "FARMIO";
    for (std::size_t i = 0; i < letters.size(); ++i) {
        Node& letter = instantiate(*findTemplate("gallery/letter"), &Hand::find("Wheel"));
        // Starts at the top and goes round clockwise by 60 degrees. The second letter has 30
        // degrees and lands at about (170, 106), with the 8 added to the height.
        const double angle = (90 - 60.0 * static_cast<double>(i)) * 3.14159265 / 180;
        letter.rectangle()->setAnchoredPosition(
            {static_cast<float>(std::cos(angle) * 196), static_cast<float>(std::sin(angle) * 196) + 8});
        letter.find("Text")->get<Text>()->setText(letters.substr(i, 1));
        // F, A and R look chosen, the other three at rest, so one picture shows both.
        if (i < 3) letter.find("Disc")->setActive(true);
        if (i < 3)
            letter.find("Text")->get<Text>()->setMaterial(Assets::current().find<Material>("text_honey"));
        if (i < 3) letter.find("Text")->get<Text>()->setColor(Color::white());
    }
    hand.wait(0.1);
    save("letters");
}

TEST_F(Gallery, Icons) {
    show("icons");
    std::vector<std::string> names;
    for (const files::Entry& file : files::list(engine::inSource("content/pictures/icons"))) {
        if (file.name.ends_with(".svg")) names.push_back(file.name.substr(0, file.name.size() - 4));
    }
    // The order of a folder's listing isn't a given; sorting keeps the picture the same as long as
    // the icons are.
    std::sort(names.begin(), names.end());
    for (const std::string& name : names) {
        Node& icon = Node::create(name, &Hand::find("Panel/Content"));
        icon.add<RectTransform>();
        icon.add<Image>().setSprite(Assets::current().find<Sprite>("icons/" + name));
    }
    hand.wait(0.1);
    save("icons");
}

TEST_F(Gallery, Scripts) {
    show("scripts");
    // The lines strain different things: umlauts, marks written apart from their letters,
    // right-to-left text with numbers and tags in it, scripts that join or stack their signs,
    // emoji made of several characters, ligatures and kerning.
    for (const char* text :
         {"Tansy Miller fand 12 von 360 Wörtern – ÄÖÜ ß", "¡Mañana será otro día! ¿Quién lo diría?",
          "Tiếng Việt: Vi\u0065\u0323\u0302t Nam, ca\u0300 phe\u0302 su\u031b\u0303a",
          "Tansy Miller מצאה 12 מתוך 360 מילים <color=#D9534F>Level 5</color> ועכשיו היא נחה בחצר ליד הבאר",
          "السَّلَامُ عَلَيْكُمْ! وجدت تانسي ١٢ كلمة من 360 في Level 5", "ภาษาไทยเป็นภาษาที่มีระดับเสียงของคำแน่นอน",
          "नमस्ते! क्या आपने आज के शब्द खोज लिए?",
          "Emoji 🦦🚜👩🏽‍🌾🇪🇸❤️, and one of next year: \U0001fadf",
          "AVATAR To fly – office <b>bold</b> <i>italic</i>"}) {
        Node& line = Node::create("Line", &Hand::find("Panel/Content"));
        line.add<RectTransform>().setSizeDelta({880, 120});
        auto& label = line.add<Text>();
        label.setFontSize(44);
        label.setColor(Color(0.29f, 0.17f, 0.09f, 1));
        // The Hebrew line begins with a Latin name, so its first letters speak for left to right;
        // one of its words gives it away instead.
        const bool isRightToLeft =
            startsRightToLeft(text) || std::string_view(text).find("מצאה") != std::string_view::npos;
        label.setRightToLeft(isRightToLeft);
        label.setAlign(isRightToLeft ? TextAlign::Right : TextAlign::Left);
        label.setText(text);
    }
    hand.wait(0.1);
    save("scripts");
}

TEST_F(Gallery, Effects) {
    show("effects");
    for (Node* thing : Hand::find("Coins").children()) {
        // The children are named after the curves, so a new one needs a node and no code; a name
        // that is no Ease ends the test here.
        const Ease ease = parseEnum<Ease>(thing->name()).value();
        glide::moveAnchoredY(*thing->rectangle(), thing->rectangle()->anchoredPosition().y + 160, 1)
            .ease(ease);
    }
    // At 0.4 of the one second the coins are apart by their curves; the later picture has them at
    // rest, 160 higher.
    hand.wait(0.4);
    save("effects");
    hand.wait(1);
    save("effects_later");
}

}  // namespace
