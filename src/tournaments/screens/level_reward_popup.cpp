#include "tournaments/screens/level_reward_popup.h"

#include <algorithm>

#include "app/api/am.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TournamentsLevelRewardPopup) {
    FIELD(_headerText);
    FIELD(_header);
    FIELD(_flyItem);
    FIELD(_rank);
    FIELD(_reactDelay);
    FIELD(_longestFlight);
}

void TournamentsLevelRewardPopup::OnShowing(const TournamentsLevelRewardInData* data,
                                            engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data) return;
    const int score = data->Score;
    const auto show = [this](int left) { _headerText->setText("+" + std::to_string(left)); };
    show(score);
    _rank->UpdateRankInstantly(data->PreviousRank);
    // Many trophies fly closer behind each other.
    const float step = std::min(_reactDelay, _longestFlight / static_cast<float>(std::max(score, 1)));
    for (int i = 0; i < score; ++i) Fly(0.5f + step * static_cast<float>(i));
    const float last = 0.5f + step * static_cast<float>(score);
    glide::value<int>(
        *this, [score] { return score; }, show, 0, last - 0.5f)
        .delay(0.7f)
        .ease(engine::Ease::OutCubic);
    delayedCall(last, [this, from = data->PreviousRank, to = data->CurrentRank] {
        if (from == to) return Leave();
        _rank->EndedRank.subscribe(whileShowing(), [this] { Leave(); });
        _rank->UpdateRankAnimated(from, to);
    });
    // What was seen here needn't be told again on the farm.
    const auto* feature = AM::Find<TournamentsFeature>();
    if (const TournamentPtr tournament = feature ? feature->TryGetTournament() : nullptr)
        TournamentNews::Current().SetScoreSeen(*tournament);
}

void TournamentsLevelRewardPopup::Fly(float delay) {
    if (!_flyItem || !_header) return;
    engine::Node& item = engine::instantiate(*_flyItem, _flyItem->parent());
    item.setActive(true);
    item.setPosition(_header->position());
    item.setLocalScale({0, 0, 1});
    glide::scale(item, 1, 0.15f).delay(delay);
    glide::move(item, _rank->node().position(), 0.45f)
        .ease(engine::Ease::InQuad)
        .delay(delay)
        .onKill([flown = engine::Ref(&item)] {
            if (flown) flown->destroy();
        });
}

void TournamentsLevelRewardPopup::Leave() {
    delayedCall(0.5, [this] { Hide(true); });
}

}  // namespace Kestrova::Tillwick::Presentation
