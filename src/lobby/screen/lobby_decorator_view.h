#pragma once

#include <string>

#include "engine/scene/component.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick {

// Dresses the farm's screen with pictures that the configuration names. Without them it stays as it is.
class LobbyDecoratorView final : public engine::Component {
    ENGINE_TYPE(LobbyDecoratorView, engine::Component)

public:
    // Addresses; an empty one takes the picture away.
    void AssignTopDecor(const std::string& top, const std::string& left, const std::string& right);
    void AssignBottomTabDecor(const std::string& url);

    void created() override;

private:
    using Decor = engine::Ref<Presentation::ImageLoader>;
    static void Assign(const Decor& decor, const std::string& url);

    Decor _topDecor, _topLeftCornerDecor, _topRightCornerDecor, _bottomTabDecor;
};

}  // namespace Kestrova::Tillwick
