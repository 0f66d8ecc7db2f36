#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/draw/image.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "teams/api/team.h"

namespace Kestrova::Tillwick::Presentation {

// The pictures from which teams choose theirs: a logo, and a badge behind it in one of several colours. A number that has no
// picture gets a default one, so an icon of a newer game still looks like one.
class TeamIconsScriptableObject final : public engine::DataAsset {
    ENGINE_TYPE(TeamIconsScriptableObject, engine::DataAsset)

public:
    using SpritePtr = engine::AssetPtr<engine::Sprite>;

    SpritePtr GetLogo(int logoId) const { return At(_logos, logoId, _defaultLogo); }
    SpritePtr GetBackground(int backgroundId) const {
        return At(_backgroundIcons, backgroundId, _defaultBackground);
    }
    SpritePtr GetColorSprite(int colorId) const { return At(_colorIcons, colorId, _defaultColor); }
    int LogoCount() const { return static_cast<int>(_logos.size()); }
    int ColorsCount() const { return static_cast<int>(_colorIcons.size()); }

private:
    static SpritePtr At(const std::vector<SpritePtr>& sprites, int index, const SpritePtr& other) {
        return index >= 0 && index < static_cast<int>(sprites.size())
                   ? sprites[static_cast<std::size_t>(index)]
                   : other;
    }

    std::vector<SpritePtr> _logos, _backgroundIcons, _colorIcons;
    SpritePtr _defaultLogo, _defaultBackground, _defaultColor;
};

// A team's icon, wherever a team is shown. The template `teams/icon` has it.
class TeamIconView final : public engine::Component {
    ENGINE_TYPE(TeamIconView, engine::Component)

public:
    // The colour is a number as text; what isn't one stands for the first colour.
    void SetIcon(int iconId, const std::string& backgroundColor);
    void SetIcon(const Teams::TeamIcon& icon) { SetIcon(icon.IconId, icon.BackgroundColor); }
    void SetRandomIcon();
    // Shows the first logo and holds no icon.
    void ResetIcon();
    const std::optional<Teams::TeamIcon>& Icon() const { return _icon; }

    static int ColorOf(const std::string& backgroundColor);

private:
    void Show(int logo, int background);

    engine::Ref<engine::Image> _logoImage, _backgroundImage;
    engine::Ref<TeamIconsScriptableObject> _icons;
    std::optional<Teams::TeamIcon> _icon;
};

}  // namespace Kestrova::Tillwick::Presentation
