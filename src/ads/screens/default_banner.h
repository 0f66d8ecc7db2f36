#pragma once

#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

// The game's own banner, where the room of a banner would stay empty. Its pictures take turns; those of the configuration
// come from the network, and until they are there the shipped ones are shown.
class DefaultBannerController final : public engine::Component {
    ENGINE_TYPE(DefaultBannerController, engine::Component)

public:
    void created() override;
    void update() override;

private:
    struct Transition {
        std::string StoreUrl, ImageUrl;
    };
    static std::vector<Transition> ParseTransitions(std::string text);
    void SetViewState();
    void ShowNext();

    engine::Ref<engine::Node> _view, _pictures;  // as many as there are children
    engine::Ref<ImageLoader> _imageLoader;
    engine::Ref<engine::Button> _button;
    std::vector<Transition> _transitions;
    int _index = -1;
    double _nextUpdate = 0, _nextPicture = 0;
    bool _isEnabled = false;
};

}  // namespace Kestrova::Tillwick::Presentation
