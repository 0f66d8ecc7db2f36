/*
 * Paints draw lists into bitmaps and compares the pixels. Small pictures are written as letters,
 * become textures or sprites, pass through a graphic into the list, and are read back as letters.
 * Scene positions count upwards from the lower left corner while bitmap rows count downwards, so
 * in the usual 20 by 20 picture the lowest row is 19. Further tests cover decoding damaged files,
 * repainting just the changed areas, and textures that free their pixels and read them again.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>

#include "engine/base/encode.h"
#include "engine/base/session.h"
#include "engine/draw/color_filter.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/frame_changes.h"
#include "engine/draw/image.h"
#include "engine/draw/material.h"
#include "engine/draw/packed_pixels.h"
#include "engine/draw/painter.h"
#include "engine/files/files.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

// A picture of one letter for each pixel, the upper row first.
Bitmap bitmapOf(std::initializer_list<std::string_view> rows) {
    // The first row sets the width, so there must be at least one row and no later one may be
    // longer.
    Bitmap bitmap(static_cast<int>(rows.begin()->size()), static_cast<int>(rows.size()));
    int y = 0;
    for (const std::string_view row : rows) {
        for (std::size_t x = 0; x < row.size(); ++x) {
            const char c = row[x];
            // Red is in the lowest byte and alpha in the highest: 0xff0000ff is opaque red,
            // 0xffff0000 opaque blue. Other letters give a clear pixel.
            bitmap.row(y)[x] = c == 'r' ? 0xff0000ff : c == 'g' ? 0xff00ff00 : c == 'b' ? 0xffff0000 : 0;
        }
        ++y;
    }
    return bitmap;
}

// The strongest colour of each pixel.
std::string rowOf(const Bitmap& bitmap, int y) {
    std::string row;
    for (int x = 0; x < bitmap.width; ++x) {
        const Color c = bitmap.color(x, y);
        // Less than half covered reads as a dot. Red has to beat both others and green has to beat
        // blue, so ties fall through: yellow reads as g, grey as b.
        row += c.a < 0.5f ? '.' : c.r > std::max(c.g, c.b) ? 'r' : c.g > c.b ? 'g' : 'b';
    }
    return row;
}

class DrawTest : public testing::Test {
protected:
    DrawTest() { list.begin({20, 20}); }

    // A graphic whose lower left corner is at the picture's.
    template <class T>
    T& add(Vec2 size) {
        Node& node = Node::create("Picture");
        auto& rectangle = node.add<RectTransform>();
        // With the pivot and the position at zero, the size alone decides which pixels are
        // covered, counted from the lower left corner.
        rectangle.setPivot({0, 0});
        rectangle.setSizeDelta(size);
        node.setLocalPosition({});
        return node.add<T>();
    }
    Bitmap painted(Graphic& graphic) {
        // Begins the list anew, so that a test can paint the same graphic repeatedly without the
        // drawing before it.
        list.begin({20, 20});
        graphic.draw(list, 1, nullptr);
        return paint(list);
    }

    Session session;
    DrawList list;
};

TEST_F(DrawTest, PicturesComeOutPixelByPixel) {
    const Bitmap drawn = bitmapOf({"rg", "b."});
    auto& image = add<RawImage>({2, 2});
    image.setTexture(Texture::create(drawn));
    // Two pixels high at y 3, the image reaches up to 5, which makes 20 - 5 = 15 its upper row.
    image.node().setLocalPosition({5, 3, 0});
    const Bitmap result = painted(image);
    EXPECT_EQ(rowOf(result, 15), ".....rg.............");
    EXPECT_EQ(rowOf(result, 16), ".....b..............");
    // Painting doesn't use up the list; a second pass gives the same pixels.
    EXPECT_EQ(paint(list).pixels, result.pixels);

    // Drawn into, it shows the change.
    image.texture()->edit().row(0)[0] = 0xff00ff00;
    EXPECT_EQ(rowOf(painted(image), 15), ".....gg.............");
    image.texture()->destroy();
    // An image whose texture was destroyed paints nothing.
    EXPECT_EQ(rowOf(painted(image), 15), "....................");
}

TEST_F(DrawTest, ColoursLieOverEachOther) {
    Mesh mesh;
    // Lays one colour over a blue ground, either mixed or added, and returns the picture.
    const auto mixed = [&](const Color& color, bool isAdded, const Rect* clip = nullptr) {
        mesh.clear();
        mesh.use(nullptr, Mesh::Tint::Color, isAdded);
        mesh.addRect({0, 0, 20, 20}, {}, color);
        list.begin({20, 20});
        list.fill(blue);
        list.draw(mesh, Transform3(), Color::white(), nullptr, clip);
        return paint(list);
    };
    // Mixing half red takes half of the blue away; adding it, as in the next case, leaves the blue
    // at 1.
    const Color half = mixed(red.withAlpha(0.5f), false).color(10, 10);
    EXPECT_NEAR(half.r, 0.5f, 0.01f);
    EXPECT_NEAR(half.b, 0.5f, 0.01f);
    const Color light = mixed(red.withAlpha(0.5f), true).color(10, 10);
    EXPECT_NEAR(light.r, 0.5f, 0.01f);
    EXPECT_NEAR(light.b, 1, 0.01f);
    // A place that is far larger than the picture is still painted.
    mesh.clear();
    mesh.addRect({-1e6f, -1e6f, 3e6f, 3e6f}, {}, green);
    list.begin({20, 20});
    list.draw(mesh, Transform3(), Color::white());
    EXPECT_EQ(rowOf(paint(list), 0), "gggggggggggggggggggg");

    // The clip covers x from 4 to 7 and the two lowest rows, 18 and 19. Row 17 stays blue.
    const Rect clip{4, 0, 3, 2};
    const Bitmap cut = mixed(red, false, &clip);
    EXPECT_EQ(rowOf(cut, 18), "bbbbrrrbbbbbbbbbbbbb");
    EXPECT_EQ(rowOf(cut, 17), "bbbbbbbbbbbbbbbbbbbb");
}

// What a shape covers of the pixels along its edge adds up to its area.
TEST_F(DrawTest, ShapesHaveSoftEdges) {
    constexpr float pi = std::numbers::pi_v<float>;
    const std::vector<Vec2> corner{{4, 4}, {14, 4}, {14, 14}};
    struct Case {
        const char* name;
        void (*draw)(Mesh&);
        float area;
    };
    const Case cases[] = {
        {"disc",
         [](Mesh& mesh) {
             // The centre lies off the pixel grid, so the edge cuts through pixels at many
             // different places.
             mesh.addDisc({9.7f, 10.2f}, 7, red);
         },
         pi * 49},
        {"rounded",
         [](Mesh& mesh) {
             // Each corner loses a square of 3 by 3 but keeps a quarter of a disc, so the four
             // together take (4 - pi) * 9, about 7.7, from 150.
             mesh.addRoundedRect({2.5f, 2.5f, 15, 10}, 3, red);
         },
         150 - (4 - pi) * 9},
        {"turning left",
         [](Mesh& mesh) {
             // Two legs of 10 by 4 give 80, and the round ends together make a disc of radius 2,
             // or pi * 4. At the bend the legs overlap by a square of 4 while the outer side gains
             // a quarter disc of pi, hence the last term. The next case bends the other way and
             // must cover the same area.
             mesh.addLine(std::vector<Vec2>{{4, 4}, {14, 4}, {14, 14}}, 4, red);
         },
         20 * 4 + pi * 4 - (4 - pi)},
        {"turning right",
         [](Mesh& mesh) {
             mesh.addLine(std::vector<Vec2>{{4, 14}, {14, 14}, {14, 4}}, 4, red);
         },
         20 * 4 + pi * 4 - (4 - pi)},
    };
    for (const Case& test : cases) {
        Mesh mesh;
        test.draw(mesh);
        list.begin({20, 20});
        list.draw(mesh, Transform3(), Color::white());
        const Bitmap result = paint(list);
        float covered = 0;
        int partly = 0;
        for (int y = 0; y < 20; ++y) {
            for (int x = 0; x < 20; ++x) {
                const float alpha = result.color(x, y).a;
                covered += alpha;
                // Counts pixels that are clearly neither full nor empty; a hard edge could have
                // the right area but would leave none of them.
                if (alpha > 0.05f && alpha < 0.95f) ++partly;
            }
        }
        EXPECT_NEAR(covered, test.area, test.area * 0.02f) << test.name;
        EXPECT_GT(partly, 8) << test.name;
    }
}

TEST_F(DrawTest, StretchedSpritesKeepTheirBorders) {
    auto& image = add<Image>({12, 7});
    // Six pixels each way with a border of 2. Stretched to 12 by 7, the corners keep their 2
    // pixels, the middle grows from 2 to 8 columns and to 3 rows.
    const Bitmap frame = bitmapOf({"rrggrr", "rrggrr", "ggbbgg", "ggbbgg", "rrggrr", "rrggrr"});
    image.setSprite(Sprite::create(Texture::create(frame), {.border = {2, 2, 2, 2}}));
    image.setKind(ImageKind::Sliced);
    const Bitmap result = painted(image);
    EXPECT_EQ(rowOf(result, 12), "....................");
    for (const int row : {13, 14, 18, 19}) EXPECT_EQ(rowOf(result, row), "rrggggggggrr........") << row;
    for (const int row : {15, 16, 17}) EXPECT_EQ(rowOf(result, row), "ggbbbbbbbbgg........") << row;

    // Twice the pixels per unit halves the border to 1, which leaves 10 columns between the
    // corners.
    image.setPixelsPerUnitMultiplier(2);
    EXPECT_EQ(rowOf(painted(image), 13), "rggggggggggr........");

    // Without a sprite the fill works on a plain rectangle in the image's colour.
    image.setSprite(nullptr);
    image.setColor(green);
    image.setKind(ImageKind::Filled);
    for (const auto& [kind, row] :
         std::vector<std::pair<FillKind, const char*>>{{FillKind::FromLeft, "ggg........."},
                                                       {FillKind::FromRight, ".........ggg"},
                                                       {FillKind::Clockwise, "......gggggg"}}) {
        image.setFillKind(kind);
        // A quarter of 12 columns is 3. Half a turn clockwise covers the right half.
        image.setFillAmount(kind == FillKind::Clockwise ? 0.5f : 0.25f);
        EXPECT_EQ(rowOf(painted(image), 17).substr(0, 12), row) << enumName(kind);
    }
}

TEST_F(DrawTest, WhatACurtainHidesIsNotDrawn) {
    auto& picture = add<RawImage>({5, 5});
    picture.setTexture(Texture::create(bitmapOf({"rg", "b."})));
    auto& curtain = add<Image>({20, 20});
    // The order matters: the picture is drawn first, so that the curtain lies over it. Returns how
    // many entries the list has marked as hidden.
    const auto hidden = [&](float alpha) {
        list.begin({20, 20});
        picture.draw(list, 1, nullptr);
        curtain.draw(list, alpha, nullptr);
        return list.hidden().size();
    };
    // A curtain that lets even a little through hides nothing.
    EXPECT_EQ(hidden(0.9f), 0u);
    EXPECT_EQ(hidden(1), 1u);
    EXPECT_EQ(list.batches().size(), 1u);
    // The picture is 5 high and still lies wholly behind the curtain. It is drawn all the same,
    // because the curtain no longer fills the whole 20 by 20 area.
    curtain.node().rectangle()->setSizeDelta({20, 18});
    EXPECT_EQ(hidden(1), 0u);
}

TEST_F(DrawTest, MaterialsChangeColours) {
    const AssetPtr<Material> material = Material::create("Sprite");
    // A third of a turn around the colour circle makes red green and green blue, as the row below
    // shows.
    material->setNumber("_Hue", 1 / 3.f);
    auto& image = add<RawImage>({2, 2});
    image.setTexture(Texture::create(bitmapOf({"rg", "b."})));
    image.setMaterial(material);
    EXPECT_EQ(rowOf(painted(image), 18).substr(0, 3), "gb.");

    // A copy of its own leaves the others as they are.
    Material& own = image.ownMaterial();
    EXPECT_EQ(own.name(), "Sprite (INSTANCE)");
    // The copy begins with the shared hue, so that is put back to 0 before the grey is measured.
    // Pure red then gives 0.299, its weight in brightness, in each channel.
    own.setNumber("_Hue", 0);
    own.setNumber("_Grayscale", 1);
    const Color grey = painted(image).color(0, 18);
    EXPECT_NEAR(grey.r, 0.299f, 0.01f);
    EXPECT_NEAR(grey.b, 0.299f, 0.01f);
    EXPECT_NEAR(material->number("_Hue"), 1 / 3.f, 1e-6f);

    own.enableKeyword("UNDERLAY_ON");
    // The two keywords exclude each other: switching this one on switches UNDERLAY_ON off.
    own.enableKeyword("UNDERLAY_OFF");
    EXPECT_FALSE(own.isKeywordOn("UNDERLAY_ON"));
    EXPECT_FALSE(own.has("_FaceColor"));
    EXPECT_TRUE(Material::createForText()->has("_FaceColor"));
}

TEST(Bitmap, FilesThatCannotBeReadGiveNone) {
    Bitmap bitmap(3, 2);
    // Includes clear and partly clear pixels, which must come back bit for bit from both formats.
    bitmap.pixels = {0xff0000ff, 0x80000080, 0, 0xff112233, 0xffffffff, 0x01010101};
    for (const std::string& file : {bitmap.toPng(), packPixels(3, 2, bitmap.pixels.data())}) {
        // The first 24 bytes are enough for the size; in a PNG they end right after width and
        // height.
        EXPECT_EQ(Bitmap::sizeOf(file.substr(0, 24)), std::pair(3, 2));
        ASSERT_TRUE(Bitmap::decode(file));
        EXPECT_EQ(Bitmap::decode(file)->pixels, bitmap.pixels);
        // The second argument limits the size: a picture 3 wide is refused at 2.
        EXPECT_FALSE(Bitmap::decode(file, 2));
        // A file cut short gives no picture at all rather than part of one.
        EXPECT_FALSE(Bitmap::decode(file.substr(0, file.size() - 20)));
    }
    EXPECT_FALSE(Bitmap::decode("GIF89a"));
    EXPECT_FALSE(Bitmap::decode(""));
}

// Eight pixels wide and high, and brick red; the second for print.
TEST(Bitmap, JpegFilesAreReadOrRefused) {
    constexpr const char* files[] = {
        "/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAAMCAgMCAgMDAwMEAwMEBQgFBQQEBQoHBwYIDAoMDAsKCwsNDhIQDQ4RDgsLEBYQ"
        "ERMUFRUVDA8XGBYUGBIUFRT/2wBDAQMEBAUEBQkFBQkUDQsNFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQU"
        "FBQUFBQUFBQUFBQUFBT/wAARCAAIAAgDAREAAhEBAxEB/8QAFAABAAAAAAAAAAAAAAAAAAAAB//EABQQAQAAAAAAAAAAAAAA"
        "AAAAAAD/xAAVAQEBAAAAAAAAAAAAAAAAAAAHCP/EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAMAwEAAhEDEQA/ADINKzf/2Q==",
        "/9j/7gAOQWRvYmUAZAAAAAAC/9sAQwADAgIDAgIDAwMDBAMDBAUIBQUEBAUKBwcGCAwKDAwLCgsLDQ4SEA0OEQ4LCxAWEBET"
        "FBUVFQwPFxgWFBgSFBUU/9sAQwEDBAQFBAUJBQUJFA0LDRQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQU"
        "FBQUFBQUFBQUFBQU/8AAFAgACAAIBAERAAIRAQMRAQQRAP/EABUAAQEAAAAAAAAAAAAAAAAAAAQI/8QAFBABAAAAAAAAAAAA"
        "AAAAAAAAAP/EABQBAQAAAAAAAAAAAAAAAAAAAAj/xAAUEQEAAAAAAAAAAAAAAAAAAAAA/9oADgQBAAIRAxEEAAA/ACEKCiq3"
        "/9k="};
    for (const char* text : files) {
        std::string file = *fromBase64(text);
        const std::optional<Bitmap> bitmap = Bitmap::decode(file);
        ASSERT_TRUE(bitmap);
        EXPECT_EQ(bitmap->width, 8);
        // JPEG loses a little, so each channel may be off by about 5 steps of 255.
        EXPECT_NEAR(bitmap->color(7, 7).r, 0xc0 / 255.f, 0.02f);
        EXPECT_NEAR(bitmap->color(7, 7).g, 0x40 / 255.f, 0.02f);
        EXPECT_NEAR(bitmap->color(7, 7).b, 0x20 / 255.f, 0.02f);
        EXPECT_FALSE(Bitmap::decode(file, 7));
        // Whatever is damaged: no crash, and never more than the picture.
        for (std::size_t i = 2; i < file.size(); ++i) {
            for (const char byte : {'\0', '\xff'}) {
                std::string damaged = file;
                damaged[i] = byte;
                // A damaged size field can claim a huge picture, so the limit has to hold whatever
                // the file says.
                const std::optional<Bitmap> read = Bitmap::decode(damaged, 100);
                EXPECT_TRUE(!read || read->width <= 100);
            }
            // Also tries the file cut off at this length. The result doesn't matter, just that the
            // call returns.
            Bitmap::decode(file.substr(0, i));
        }
    }
}

// Whatever happens between two frames: painting only the changed areas gives the whole new picture.
TEST_F(DrawTest, OnlyWhatHasChangedMustBePainted) {
    std::vector<AssetPtr<Texture>> textures;
    for (int i = 0; i < 4; ++i) {
        Bitmap bitmap(8, 8);
        for (std::size_t k = 0; k < bitmap.pixels.size(); ++k) {
            // Half clear greys let what lies below shine through, so a wrong order shows in the
            // pixels. Adding i shifts the pattern, which makes the four textures differ.
            bitmap.pixels[k] =
                0x80000000 +
                static_cast<std::uint32_t>(k * 997 + static_cast<std::size_t>(i)) % 0x80 * 0x010101;
        }
        textures.push_back(Texture::create(std::move(bitmap)));
    }
    std::vector<RawImage*> images;
    // Three rows of eight images. Their sizes and steps have fractions, so edges fall inside
    // pixels and a changed area must include the partly covered ones.
    for (std::size_t i = 0; i < 24; ++i) {
        images.push_back(&add<RawImage>({31.5f, 27}));
        images.back()->setTexture(textures[i * 7 % 4]);
        images.back()->node().setLocalPosition(
            {static_cast<float>(i % 8) * 36.3f, static_cast<float>(i / 8) * 60.7f, 0});
    }
    FrameChanges changes;
    // Plays the part of the window: it is kept from frame to frame, and normally just the changed
    // areas are painted into it.
    Bitmap picture(300, 200);
    std::int64_t paintedPixels = 0;
    // Draws a frame, asks which areas differ from the frame before, repaints those, and compares
    // the result with a complete painting. The pixel count tells how much work that was.
    const auto expectSame = [&](std::string_view what, Vec2 now = {300, 200}) {
        list.begin(now);
        list.fill(Color::white());
        for (RawImage* image : images) image->draw(list, 1, nullptr);
        std::vector<std::uint64_t> shown;
        for (const DrawList::Batch& batch : list.batches()) {
            // The texture's number goes into the upper 32 bits and its version into the lower
            // ones, so drawing into a texture changes the value although the batch looks the same.
            shown.push_back(batch.texture ? batch.texture->number() << 32 | batch.texture->version() : 0);
        }
        const std::vector<PixelArea>& areas = changes.compare(list, shown);
        // Looking at the width is enough here, because the height is 200 in each call.
        if (picture.width != static_cast<int>(now.x))
            picture = Bitmap(static_cast<int>(now.x), static_cast<int>(now.y));
        repaint(picture, list, areas);
        EXPECT_EQ(picture.pixels, paint(list).pixels) << what;
        paintedPixels = 0;
        for (const PixelArea& area : areas) paintedPixels += area.size();
    };
    expectSame("first");
    EXPECT_EQ(paintedPixels, 300 * 200);
    expectSame("nothing");
    EXPECT_EQ(paintedPixels, 0);
    images[3]->node().setLocalPosition({120.4f, 31.2f, 0});
    expectSame("moved");
    // The image covers about 850 pixels in its old and in its new place, far below the limit and
    // the 60,000 of the whole picture.
    EXPECT_LT(paintedPixels, 10000);
    images[9]->setColor(red);
    images[20]->setColor(Color::clear());
    expectSame("coloured and gone");
    std::swap(images[2], images[17]);
    // Moves one of the swapped images onto the other, so that their new order can be seen.
    images[2]->node().setLocalPosition(images[17]->node().localPosition() + Vec3{9, 9, 0});
    expectSame("another order");
    textures[1]->edit().row(3)[3] = 0xffffffff;
    expectSame("drawn into");
    images.erase(images.begin() + 5, images.begin() + 9);
    expectSame("fewer");
    expectSame("smaller window", {280, 200});
    EXPECT_EQ(paintedPixels, 280 * 200);
    // After forgetting, the frame before counts for nothing, and the whole picture is painted
    // although nothing has changed.
    changes.forget();
    expectSame("lost", {280, 200});
    EXPECT_EQ(paintedPixels, 280 * 200);
}

TEST(TextureTest, PixelsFromFilesAreReadWhenTheyAreNeeded) {
    Session session(1);
    const TemporaryFolder folder;
    const std::string path = folder.path() + "/picture.png";
    const Bitmap drawn = bitmapOf({"rg", "b."});
    files::writeAll(path, drawn.toPng());
    const AssetPtr<Texture> texture = Texture::fromFile(path, "picture");
    EXPECT_EQ(texture->size(), Vec2(2, 2));
    EXPECT_EQ(texture->bitmap().pixels, drawn.pixels);
    // Step 1 is the picture at half its size: 2 pixels become 1.
    EXPECT_EQ(texture->bitmap(1).width, 1);

    // Those who have their own copies free them; what was used since the last time stays.
    Texture::freeUnusedPixels();
    EXPECT_TRUE(texture->prepare(0));
    Texture::freeUnusedPixels();
    // False means that the pixels aren't there yet. The question is repeated while the session
    // runs, until they have been read again.
    EXPECT_FALSE(texture->prepare(1));
    EXPECT_TRUE(session.runUntil([&] { return texture->prepare(1); }));
    EXPECT_EQ(texture->bitmap().pixels, drawn.pixels);

    // What was drawn into is no longer the file's.
    texture->editRows(1, 1).row(1)[1] = 0xff0000ff;
    // Two sweeps in a row would drop pixels nobody used in between. Those that were drawn into
    // must stay, since reading the file again would lose the red pixel.
    Texture::freeUnusedPixels();
    Texture::freeUnusedPixels();
    EXPECT_EQ(rowOf(texture->bitmap(), 1), "br");
    EXPECT_EQ(texture->rowsChangedSince(0).first, 1);

    const AssetPtr<Texture> broken = Texture::fromFile(path, "broken");
    // The file disappears before the pixels were first asked for; bitmap still has to give
    // something that isn't empty.
    files::remove(path);
    EXPECT_FALSE(broken->bitmap().isEmpty());
}

}  // namespace
}  // namespace engine
