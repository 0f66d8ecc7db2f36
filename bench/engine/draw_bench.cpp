/*
 * Times the way from a scene to pixels: SceneView composes the visible nodes into a DrawList, and
 * paint turns such a list into a picture. Four of the five benchmarks share FullScreen, the other
 * builds a world of sprites. A Session has to exist before any node is created, and it must
 * outlive the screen, whose pointers lead into its scene. Apart from DrawNewLetters, a benchmark
 * keeps one session and one list for all its turns.
 */
#include <chrono>
#include <string>

#include "budget.h"
#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/image.h"
#include "engine/draw/painter.h"
#include "engine/draw/renderer.h"
#include "engine/draw/scene_view.h"
#include "engine/draw/screen.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"

using namespace std::chrono_literals;

namespace engine {
namespace {

// A full screen: 500 pictures, 100 texts with outline and shadow.
class FullScreen {
public:
    FullScreen() {
        Node::create("Camera").add<Camera>().setBackground(Color::white());
        canvas_ = &Node::create("Canvas");
        canvas_->add<RectTransform>();
        canvas_->add<Canvas>();
        const AssetPtr<SpriteAtlas> pictures = Assets::current().find<SpriteAtlas>("effects");
        for (int i = 0; i < 500; ++i) {
            // 25 columns of 42 by 90 give 20 rows, with centres from -509 to 499 across and from
            // -855 to 855 upwards.
            Node& node = add(i, 25, {42, 90});
            node.add<Image>().setSprite(
                pictures->sprites()[static_cast<std::size_t>(i) % pictures->sprites().size()]);
        }
        const AssetPtr<Material> material = Material::createForText();
        material->setNumber("_OutlineWidth", 0.6f);
        material->enableKeyword("UNDERLAY_ON");
        for (int i = 0; i < 100; ++i) {
            // 10 columns of 106 by 180 give 10 rows, spread over the same area as the pictures.
            auto& text = add(i, 10, {106, 180}).add<Text>();
            text.setFontSize(24);
            text.setMaterial(material);
            text.setText("Coins " + std::to_string(i));
            texts.push_back(&text);
        }
        // One step before any timing, so that what the session does for new nodes isn't left to
        // the first turn of a loop.
        Session::current().step();
    }

    // In the order of creation. They belong to their nodes, not to this class.
    std::vector<Text*> texts;

private:
    Node& add(int number, int columns, Vec2 cell) {
        Node& node = Node::create("Cell", canvas_);
        node.add<RectTransform>().setSizeDelta(cell * 0.9f);
        // The half leads to the middle of the cell. Number 27 in 25 columns is column 2, row 1: x
        // = 42 * 2.5 - 530 = -425 and y = 90 * 1.5 - 900 = -765. The row relies on the
        // whole-number division.
        node.setLocalPosition({cell.x * (static_cast<float>(number % columns) + 0.5f) - 530,
                               cell.y * (static_cast<float>(number / columns) + 0.5f) - 900, 0});
        return node;
    }

    Node* canvas_;
};

void ComposeFullScreen(benchmark::State& state) {
    setLimit(state, 500us);
    Session session;
    const FullScreen screen;
    DrawList list;
    // Nothing changes between the turns, so this is the cost of composing a screen that stands
    // still.
    for (auto _ : state) SceneView::current().compose(list, Screen::current().size());
    state.counters["batches"] = static_cast<double>(list.batches().size());
}
BENCHMARK(ComposeFullScreen)->Unit(benchmark::kMicrosecond);

// A farm of 1000 sprites, of which a quarter is seen.
void ComposeWorld(benchmark::State& state) {
    setLimit(state, 500us);
    Session session;
    Node::create("Camera").add<Camera>().setHalfHeight(20);
    const AssetPtr<Sprite> leaf = Assets::current().find<Sprite>("effects/leaf");
    Node& farm = Node::create("Farm");
    for (int i = 0; i < 100; ++i) {
        Node& place = Node::create("Place", &Node::create("Area", &farm));
        // Place 37 lies at x = 10, y = -13. Half a height of 20 covers y from -20 to 20 around the
        // camera, about 41 of the 100 places, and the width cuts off more.
        place.setLocalPosition({static_cast<float>(i % 10) * 5 - 25, static_cast<float>(i) - 50, 0});
        for (int k = 0; k < 10; ++k) Node::create("Thing", &place).add<SpriteRenderer>().setSprite(leaf);
    }
    session.step();
    DrawList list;
    for (auto _ : state) {
        SceneView::current().updateVisibility();
        SceneView::current().compose(list, Screen::current().size());
    }
}
BENCHMARK(ComposeWorld)->Unit(benchmark::kMicrosecond);

// Ten counters change in each frame.
void ComposeChangingTexts(benchmark::State& state) {
    setLimit(state, 800us);
    Session session;
    const FullScreen screen;
    DrawList list;
    int number = 0;
    for (auto _ : state) {
        // The number goes on over the turns, 1 to 10, then 11 to 20, so a text is never set to
        // what it already shows.
        for (std::size_t i = 0; i < 10; ++i) screen.texts[i]->setText("Coins " + std::to_string(++number));
        SceneView::current().compose(list, Screen::current().size());
    }
}
BENCHMARK(ComposeChangingTexts)->Unit(benchmark::kMicrosecond);

// Without a graphics card, at 1080 x 1920.
void PaintFullScreen(benchmark::State& state) {
    setLimit(state, 33ms);
    Session session;
    const FullScreen screen;
    DrawList list;
    // Composed once outside the loop, so only painting is timed.
    SceneView::current().compose(list, Screen::current().size());
    for (auto _ : state) benchmark::DoNotOptimize(paint(list).pixels.data());
}
BENCHMARK(PaintFullScreen)->Unit(benchmark::kMillisecond)->UseRealTime();

// Letters that were never drawn before, as at the first frame of a screen.
void DrawNewLetters(benchmark::State& state) {
    setLimit(state, 40ms);
    for (auto _ : state) {
        // A second turn in the same session would find its letters already drawn. So each turn
        // builds a new session and screen, with the clock stopped meanwhile.
        state.PauseTiming();
        Session session;
        const FullScreen screen;
        DrawList list;
        list.setStill(true);
        state.ResumeTiming();
        SceneView::current().compose(list, Screen::current().size());
    }
}
BENCHMARK(DrawNewLetters)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
