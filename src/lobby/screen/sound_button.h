#pragma once

#include "engine/draw/image.h"
#include "engine/ui/button.h"

namespace Kestrova::Tillwick {

// Switches all sounds, and shows whether they are on.
class SoundButtonBehaviour final : public engine::Component {
    ENGINE_TYPE(SoundButtonBehaviour, engine::Component)

public:
    void ToggleSound();
    void created() override;
    void update() override { SetSoundImage(); }  // the settings switch them, too

private:
    void SetSoundImage();

    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Image> _image;
    engine::AssetPtr<engine::Sprite> _onSprite, _offSprite;
};

}  // namespace Kestrova::Tillwick
