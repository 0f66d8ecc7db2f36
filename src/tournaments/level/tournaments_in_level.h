#pragma once

#include <vector>

#include "core/api/messenger.h"
#include "effects/move_by_arc_effect.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "host/api/messages.h"
#include "host/api/view_controller.h"
#include "puzzle/api/level_messages.h"
#include "tournaments/level/tournaments_plugin.h"
#include "ui/screens/no_internet_view.h"

namespace Kestrova::Tillwick::Presentation {

// The trophies that a level has earned so far.
class TournamentsInLevelView final : public engine::Component {
    ENGINE_TYPE(TournamentsInLevelView, engine::Component)

public:
    void SetCount(int count);
    // Counts up, in green, when the new trophies have flown there.
    void SetCountAnimated(int count, int added);
    void SetOffline(bool offline);
    void SetActive(bool active);

private:
    void CountTo(int count);
    // One that isn't on its way: the next word may be found before the last one's trophies have landed.
    MoveByArcEffect& FreeFlight();

    engine::Ref<engine::Node> _counterContainer;
    engine::Ref<MoveByArcEffect> _flight;  // copies of it fly
    std::vector<engine::Ref<MoveByArcEffect>> _flights;
    engine::Ref<BaseEffect> _landing;
    engine::Ref<engine::Text> _countText;
    engine::Ref<NoInternetConnectionView> _offlineView;
    float _animationDuration = 0.25f;
    engine::Color _normalTextColor;

    int _count = 0;
    engine::Tween _counting;
};

class TournamentsInLevelController final : public Tillwick::ViewController<TournamentsInLevelView> {
    ENGINE_TYPE(TournamentsInLevelController, engine::Component)

public:
    void enabled() override;

private:
    void OnLevelStarted();
    void OnWordFound(const std::string& word);
};

}  // namespace Kestrova::Tillwick::Presentation
