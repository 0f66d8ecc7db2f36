/*
 * Plays the popup in which trophies fly one by one from the header to the player's rank. OnShowing
 * plans it all ahead with delays: the flights, the header's count down to zero and then Arrive.
 * Arrive changes the rank if it differs, and Leave closes the popup.
 */
#include "tournaments/screens/level_reward_popup.h"

#include <algorithm>

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TournamentsLevelRewardPopup) {
    FIELD(_headerText);
    FIELD(_header);
    FIELD(_flyItem);
    FIELD(_rank);
    FIELD(_medal);
    FIELD(_rankIcons);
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
    _header->setLocalScale({1, 1, 1});
    _rank->UpdateRankInstantly(data->PreviousRank);
    _medal->setSprite(_rankIcons.Of(data->PreviousRank));
    // Many trophies fly closer behind each other.
    const float step = std::min(_reactDelay, _longestFlight / static_cast<float>(std::max(score, 1)));
    // With the default fields, 4 trophies keep the full step of 0.25 s and start at 0.5, 0.75, 1.0
    // and 1.25; 16 trophies get 1.6 / 16 = 0.1 s. A score of 0 starts none, and the max above
    // avoids dividing by zero.
    for (int i = 0; i < score; ++i) Fly(0.5f + step * static_cast<float>(i));
    const float last = 0.5f + step * static_cast<float>(score);
    // Counts down beside the flights. For 4 trophies last is 1.5, so it runs for 1.0 s from 0.7
    // and ends at 1.7, just when the last trophy, begun at 1.25, has flown its 0.45 s.
    glide::value<int>(
        *this, [score] { return score; }, show, 0, last - 0.5f)
        .delay(0.7f)
        .ease(engine::Ease::Linear)
        .onComplete([this] { glide::scale(*_header, 0, 0.25f).ease(engine::Ease::InBack); });
    delayedCall(last, [this, from = data->PreviousRank, to = data->CurrentRank] { Arrive(from, to); });
    // What was seen here needn't be told again on the farm.
    const auto* feature = AM::Find<TournamentsFeature>();
    if (const TournamentPtr tournament = feature ? feature->TryGetTournament() : nullptr)
        TournamentNews::Current().SetScoreSeen(*tournament);
}

void TournamentsLevelRewardPopup::Fly(float delay) {
    engine::Node& item = engine::instantiate(*_flyItem, _flyItem->parent());
    item.setActive(true);
    // Side by side, so that many can be told apart.
    const float aside = engine::Random::common().range(-1.0f, 1.0f);
    // The offset is scaled with the place, so the spread keeps its proportion to the header or
    // rank at any size.
    const auto beside = [aside](const engine::Node& place, float width) {
        return place.position() + engine::Vec3{aside * width * place.worldScale().x, 0, 0};
    };
    item.setPosition(beside(*_header, 130));
    item.setLocalScale({0, 0, 1});
    glide::scale(item, 1, 0.15f).delay(delay);
    // The copy is destroyed when its tween is killed; the Ref covers a node that is already gone
    // by then.
    glide::move(item, beside(_rank->node(), 60), 0.45f)
        .ease(engine::Ease::InQuad)
        .delay(delay)
        .onKill([flown = engine::Ref(&item)] {
            if (flown) flown->destroy();
        });
}

void TournamentsLevelRewardPopup::Arrive(int previousRank, int rank) {
    // With an unchanged rank there is no animation whose end could lead to Leave, so it is called
    // directly.
    if (previousRank == rank) return Leave();
    // Subscribed before the animation starts, so that its end can't be missed. Until then the
    // medal shows the previous rank.
    _rank->EndedRank.subscribe(whileShowing(), [this, rank] {
        _medal->setSprite(_rankIcons.Of(rank));
        _rank->BounceEffect();
        Leave();
    });
    _rank->UpdateRankAnimated(previousRank, rank);
}

void TournamentsLevelRewardPopup::Leave() {
    // Leaves the final rank in view for 0.9 s before closing.
    delayedCall(0.9, [this] { Hide(true); });
}

}  // namespace Kestrova::Tillwick::Presentation
