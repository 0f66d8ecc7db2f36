#pragma once

#include "engine/draw/text.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"

namespace Kestrova::Tillwick::Presentation {

// Darkens the game behind an ad, so that nothing can be touched there: while a full-screen ad is on its way, and behind a
// smaller one, which can be skipped after a moment.
class AdCover final : public engine::Component {
    ENGINE_TYPE(AdCover, engine::Component)

public:
    void created() override;
    void update() override;
    void Show(bool canSkip);
    void Hide() { _view->setActive(false); }

private:
    void ShowTime();

    engine::Ref<engine::Node> _view, _waiting, _countdown;
    engine::Ref<engine::Text> _timeText;
    engine::Ref<engine::Button> _skipButton;
    float _left = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
