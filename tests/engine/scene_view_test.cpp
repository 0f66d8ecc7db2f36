/*
 * Draws small scenes into a picture of 90 by 160 pixels and checks pixels, batches, particle
 * counts or visibility events. The fixture sets up a session and a camera; the tests add nodes and
 * read the outcome through seen(), a composed draw list or a component's own state. With the
 * starting camera ten pixels make one unit and the world's origin lies at the middle of the
 * picture, and the positions below rely on that. Steps of the session move time and report
 * visibility, while a picture also shows changes made since the last step.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/session.h"
#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/image.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/draw/scene_view.h"
#include "engine/draw/screen.h"
#include "engine/draw/sorting.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"

namespace engine {
namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

class SceneViewTest : public testing::Test {
protected:
    // session is declared before camera, so it already exists when this initializer creates the
    // node. A half height of 8 makes the view 16 units high and, at 90 to 160, 9 units wide.
    SceneViewTest() : camera(Node::create("Camera").add<Camera>()) {
        Screen::current().setSize({90, 160});
        camera.setHalfHeight(8);
    }

    // A square of the world, two units wide.
    SpriteRenderer& addSquare(const Color& color, Vec3 place) {
        Node& node = Node::create("Square");
        node.setLocalPosition(place);
        auto& renderer = node.add<SpriteRenderer>();
        Bitmap white(1, 1);
        white.pixels[0] = 0xffffffff;
        // One pixel at 0.5 pixels per unit is 1 / 0.5 = 2 units wide.
        renderer.setSprite(Sprite::create(Texture::create(white), {.pixelsPerUnit = 0.5f}));
        renderer.setColor(color);
        return renderer;
    }
    // Of the picture, at a place in the world.
    static Color seen(Vec2 place) {
        const Vec3 pixel = Camera::main()->worldToScreen(place);
        // Screen y grows upwards while the picture's rows count from the top, so y is flipped: the
        // origin is at pixel (45, 80), which is row 79.
        return Screen::current().picture().color(static_cast<int>(pixel.x), 159 - static_cast<int>(pixel.y));
    }

    Session session;
    Camera& camera;
};

TEST_F(SceneViewTest, CamerasTurnWorldIntoPixels) {
    camera.node().setPosition({2, 1, -10});
    EXPECT_FLOAT_EQ(camera.aspect(), 0.5625f);
    struct Case {
        Vec3 world, viewport, screen;
    };
    // Around (2, 1) the view spans x from -2.5 to 6.5 and y from -7 to 9. So y = 5 lies at (5 + 7)
    // / 16 = 0.75 of the height, pixel 120. The z passes through as it is, whatever the camera's
    // own z.
    for (const Case& test :
         {Case{{-2.5f, -7, 3}, {0, 0, 3}, {0, 0, 3}}, Case{{6.5f, 9, 0}, {1, 1, 0}, {90, 160, 0}},
          Case{{2, 5, 1}, {0.5f, 0.75f, 1}, {45, 120, 1}}}) {
        EXPECT_LT((camera.worldToViewport(test.world) - test.viewport).length(), 1e-4f);
        EXPECT_LT((camera.worldToScreen(test.world) - test.screen).length(), 1e-3f);
        EXPECT_LT((camera.viewportToWorld(test.viewport) - test.world).length(), 1e-4f);
        EXPECT_LT((camera.screenToWorld(test.screen) - test.world).length(), 1e-4f);
    }
    camera.setHalfHeight(4);
    EXPECT_FLOAT_EQ(camera.view().height, 8);
}

TEST_F(SceneViewTest, ThingsLieOverEachOtherByLayerOrderAndDistance) {
    SortingLayers::current().set({"Default", "Front"});
    SpriteRenderer &first = addSquare(red, {0, 0, 0}), &second = addSquare(green, {0, 0, 0});
    session.step();
    // With equal layer, order and distance, the square added later wins.
    EXPECT_EQ(seen({0, 0}), green);
    // A larger z is farther away. The next changes outrank this one in turn: order beats distance,
    // and layer beats order.
    second.node().setPosition({0, 0, 1});
    EXPECT_EQ(seen({0, 0}), red);
    second.setSortingOrder(2);
    EXPECT_EQ(seen({0, 0}), green);
    first.setSortingLayer("Front");
    EXPECT_EQ(seen({0, 0}), red);

    // A canvas lies in front of what has its order.
    Node& canvas = Node::create("Canvas");
    canvas.add<RectTransform>();
    canvas.add<Canvas>();
    Node& panel = Node::create("Panel", &canvas);
    panel.add<RectTransform>().setSizeDelta({200, 200});
    panel.add<Image>().setColor(blue);
    session.step();
    EXPECT_EQ(seen({0, 0}), red);
    first.setSortingLayer("Default");
    // second has order 2, so it is taken out to leave the canvas against first, which kept its
    // starting order.
    second.setEnabled(false);
    EXPECT_EQ(seen({0, 0}), blue);
}

// A fade of one mesh leaves the material, and so all others, as they are.
TEST_F(SceneViewTest, MeshesShowValuesOfTheirOwn) {
    Node& node = Node::create("Mesh");
    node.add<MeshFilter>().mesh.addRect({-1, -1, 2, 2}, {}, Color::white());
    auto& renderer = node.add<MeshRenderer>();
    const AssetPtr<Material> material = Material::create();
    material->setColor("_Color", green);
    renderer.setMaterial(material);
    session.step();
    EXPECT_EQ(seen({0, 0}), green);
    renderer.setPropertyBlock(PropertyBlock{red});
    EXPECT_EQ(seen({0, 0}), red);
    // Green comes back without setting the colour again, so the block never reached the material.
    renderer.setPropertyBlock(std::nullopt);
    EXPECT_EQ(seen({0, 0}), green);
}

TEST_F(SceneViewTest, AwaitedPicturesGetReadyUnseen) {
    Node& curtain = Node::create("Curtain");
    curtain.add<Canvas>();
    curtain.add<CanvasGroup>().setAlpha(0);
    Node& picture = Node::create("Picture", &curtain);
    picture.add<RectTransform>().setSizeDelta({20, 20});
    picture.add<RawImage>().setTexture(Texture::create(Bitmap(2, 2)));

    const auto pictures = [](const std::vector<DrawList::Batch>& batches) {
        return std::ranges::count_if(batches, [](const auto& batch) { return batch.texture != nullptr; });
    };
    DrawList list;
    SceneView::current().compose(list, {90, 160});
    EXPECT_EQ(pictures(list.hidden()), 0);
    const Ref<Node> awaited = &curtain;
    // Naming the curtain as awaited puts its picture among the hidden batches but still not among
    // the drawn ones.
    SceneView::current().compose(list, {90, 160}, {&awaited, 1});
    EXPECT_EQ(pictures(list.hidden()), 1);
    EXPECT_EQ(pictures(list.batches()), 0);
}

TEST_F(SceneViewTest, RenderersHearWhetherTheyAreSeen) {
    SpriteRenderer& square = addSquare(red, {0, 0, 0});
    std::string heard;
    square.visibilityChanged.subscribe(square.life(),
                                       [&](bool isVisible) { heard += isVisible ? "+" : "-"; });
    EXPECT_FALSE(square.isVisible());
    session.step();
    EXPECT_TRUE(square.isVisible());
    // The view ends at x = 4.5 and the square reaches one unit to each side: at 5.4 its edge is at
    // 4.4, still inside, and at 5.6 it is at 4.6, outside.
    square.node().setPosition({5.4f, 0, 0});
    session.step();
    EXPECT_EQ(heard, "+");
    square.node().setPosition({5.6f, 0, 0});
    session.step();
    // A second step without a change must not report again.
    session.step();
    EXPECT_EQ(heard, "+-");
    // The view now reaches to 12 * 0.5625 = 6.75, so the square is seen again. Deactivating its
    // node then reports at once, without a step.
    camera.setHalfHeight(12);
    session.step();
    square.node().setActive(false);
    EXPECT_EQ(heard, "+-+-");
}

TEST_F(SceneViewTest, ParticlesFlyUntilTheirEnd) {
    Node& node = Node::create("Fountain");
    auto& system = node.add<ParticleSystem>();
    system.setEmissionRate(20);
    system.setStartLifetime(0.5f);
    system.setStartColor(green);
    for (int i = 0; i < 120; ++i) session.step(1 / 60.0);
    // 20 particles a second, each living half a second, keep about 10 alive.
    EXPECT_NEAR(system.count(), 10, 1);
    const Bitmap picture = Screen::current().picture();
    EXPECT_NE(picture.pixels, Bitmap(90, 160).pixels);
    system.stopEmitting();
    EXPECT_TRUE(system.isAlive());
    // 40 steps are 0.67 seconds, longer than the last particle can live.
    for (int i = 0; i < 40; ++i) session.step(1 / 60.0);
    EXPECT_FALSE(system.isAlive());
    system.play();
    session.step(0.1);
    EXPECT_EQ(system.count(), 2);
}

}  // namespace
}  // namespace engine
