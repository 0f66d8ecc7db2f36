/*
 * Times a step of the session while 300 tweens move branches of the scene, together with reading
 * the position of each leaf below them.
 */
#include "budget.h"
#include "engine/base/session.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace {

// 300 branches of 10 nodes with a component each; the branches are moved. Places are read, as drawing would.
void frameOf3000NodesWith300Tweens(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(100));
    struct Part final : engine::Component {};
    engine::Session session;
    std::vector<engine::Node*> leaves;
    for (int i = 0; i < 300; ++i) {
        engine::Node& branch = engine::Node::create("branch");
        // Nine leaves and their branch, 300 times, make the 3000 nodes. The parts sit on the 2700
        // leaves.
        for (int j = 0; j < 9; ++j) leaves.push_back(&engine::Node::create("leaf", &branch));
        for (engine::Node* leaf : branch.children()) leaf->add<Part>();
        // The tweens repeat back and forth; if they ended after 0.7 seconds, later turns would
        // time a scene at rest.
        engine::glide::move(branch, {100, 50}, 0.7f).loops(-1, engine::LoopType::Yoyo);
    }
    for (auto _ : state) {
        session.step();
        float sum = 0;
        for (const engine::Node* leaf : leaves) sum += leaf->position().x;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(frameOf3000NodesWith300Tweens);

}  // namespace
