/*
 * Times a frame in which a long list scrolls. A frame with a ScrollView holds the content node,
 * whose RecyclingList fills cells made after one hidden row; each turn moves the offset and steps
 * the session. A check at the end makes sure that the list followed.
 */
#include "budget.h"
#include "engine/base/session.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/scroll_view.h"

namespace {

using engine::Node;

Node& addBox(Node& parent, engine::Vec2 size) {
    Node& node = Node::create("Box", &parent);
    node.add<engine::RectTransform>().setSizeDelta(size);
    return node;
}

// A ranking of the world: rows of eight parts, of which nearly each second frame brings a new one.
void scrollThrough10000Rows(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(200));
    engine::Session session;
    Node& screen = Node::create("Screen");
    screen.add<engine::Canvas>();
    Node& frame = addBox(screen, {900, 1300});
    frame.add<engine::Image>();
    auto& view = frame.add<engine::ScrollView>();
    Node& rows = addBox(frame, {900, 0});
    // Pivot and anchors at the upper middle: the content hangs from the frame's top edge, and
    // height that it gains goes downwards.
    rows.rectangle()->setPivot({0.5f, 1});
    rows.rectangle()->setAnchors({0.5f, 1}, {0.5f, 1});
    view.setContent(rows.rectangle());
    Node& row = addBox(screen, {880, 132});
    for (int part = 0; part < 8; ++part) addBox(row, {100, 100}).add<engine::Image>();
    row.setActive(false);
    auto& list = rows.add<engine::RecyclingList>();
    // A cell is used for changing rows, so the function sets all parts for either kind of index
    // and leaves nothing of the former row.
    list.generate(&row, 10000, [](int index, Node& cell) {
        for (Node* part : cell.children()) part->get<engine::Image>()->setAlpha(index % 2 == 0 ? 1 : 0.5f);
    });
    float offset = 0;
    for (auto _ : state) {
        // At 60 a frame, a row of 132 passes in about 2.2 frames. The way starts again after
        // 1,000,000, before the end of the rows at 1,320,000.
        offset = offset > 1'000'000 ? 0 : offset + 60;
        view.setContentOffset({0, offset});
        session.step();
    }
    // At 10,000 about 75 rows have passed, so a first index below 10 means that the list didn't
    // follow.
    if (offset > 10'000 && list.firstIndex() < 10) state.SkipWithError("The list stands still.");
}
BENCHMARK(scrollThrough10000Rows);

}  // namespace
