/*
 * Fills a row of ready-made item views from a bundle and can let them fly in from a source node.
 * Both ways go through Show, which first stops what still flies, so a row can be filled again at
 * any time. The running tweens are kept in one list, which is what makes them stoppable.
 */
#include "gifts/views/reward_row.h"

#include <cmath>
#include <numbers>

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(RewardRow) {
    FIELD(_items);
    FIELD(_source);
    FIELD(_delay);
    FIELD(_duration);
    FIELD(_height);
}

void RewardRow::Show(const SkuBundle& bundle) {
    destroyed();
    int shown = 0;
    for (const auto& view : _items) {
        // Views beyond the bundle's count are hidden; items beyond the number of views aren't
        // shown.
        const bool isThere = shown < bundle.Count();
        view->node().setActive(isThere);
        // A flight that was stopped halfway leaves its item off its place and small.
        if (engine::Node* content = view->node().child(0)) content->resetLocalPose({1, 1, 1});
        if (!isThere) continue;
        const SkuItem item = bundle.ElementAt(shown++);
        view->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
}

void RewardRow::FlyOut(const SkuBundle& bundle, std::function<void()> ended) {
    Show(bundle);
    // The places must be laid out first, as the start of each flight is reckoned from them.
    engine::layout::updateAll();
    float delay = 0;
    for (const auto& view : _items) {
        if (!view->node().isSelfActive()) continue;
        FlyOut(*view->node().child(0), delay);
        delay += _delay;
    }
    // With three items, 0.18 and 0.5, the flights start at 0, 0.18 and 0.36 and the last ends at
    // 0.86; the call comes at 0.54 + 0.5 = 1.04.
    if (ended) _flights.push_back(engine::glide::call(*this, delay + _duration, std::move(ended)));
}

// What is seen of the item flies, its place in the row stays.
void RewardRow::FlyOut(engine::Node& item, float delay) {
    const engine::Vec3 from = item.parent()->worldToLocal(_source->position());
    const auto step = [this, shown = engine::Ref(&item), from](float progress) {
        if (!shown) return;
        // The arc is 0 at both ends and _height at half the progress.
        const float rise = _height * std::sin(progress * std::numbers::pi_v<float>);
        shown->setLocalPosition(engine::lerp(from, engine::Vec3(), progress) + engine::Vec3{0, rise, 0});
        shown->setLocalScale(engine::lerp(engine::Vec3{0.2f, 0.2f, 1}, engine::Vec3{1, 1, 1}, progress));
    };
    step(0);
    // Unseen until its delay is over; step(0) alone would leave it waiting at the source at a
    // fifth of its size.
    item.setLocalScale({0, 0, 1});
    _flights.push_back(engine::glide::value<float>(
                           *this, [] { return 0.0f; }, step, 1, _duration)
                           .delay(delay)
                           .ease(engine::Ease::OutSine));
}

// Show uses this too. The waiting `ended` call is in the list and is stopped with the flights.
void RewardRow::destroyed() {
    for (engine::Tween& flight : _flights) flight.kill();
    _flights.clear();
}

}  // namespace Kestrova::Tillwick::Presentation
