/*
 * Draws a team icon from a logo and a background, both looked up by number in a shared set of
 * sprites. The chosen icon is kept beside the pictures, so there can be a picture without a
 * choice.
 */
#include "teams/api/team_icon_view.h"

#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamIconsScriptableObject) {
    FIELD(_logos);
    FIELD(_backgroundIcons);
    FIELD(_colorIcons);
    FIELD(_defaultLogo);
    FIELD(_defaultBackground);
    FIELD(_defaultColor);
}
ENGINE_DESCRIBE(TeamIconView) {
    FIELD(_logoImage);
    FIELD(_backgroundImage);
    FIELD(_icons);
}

// Text that is no number gives 0: "3" becomes 3, "red" becomes 0.
int TeamIconView::ColorOf(const std::string& backgroundColor) {
    return engine::parseInt(backgroundColor).value_or(0);
}

void TeamIconView::Show(int logo, int background) {
    _logoImage->setSprite(_icons->GetLogo(logo));
    _backgroundImage->setSprite(_icons->GetBackground(background));
}

void TeamIconView::SetIcon(int iconId, const std::string& backgroundColor) {
    _icon = Teams::TeamIcon{iconId, backgroundColor};
    Show(iconId, ColorOf(backgroundColor));
}

void TeamIconView::SetRandomIcon() {
    engine::Random& random = engine::Random::common();
    const int logo = random.range(0, _icons->LogoCount());
    SetIcon(logo, std::to_string(random.range(0, _icons->ColorsCount())));
}

// Shows number 0 of both, yet leaves no icon chosen, unlike SetIcon with 0 and "0".
void TeamIconView::ResetIcon() {
    _icon.reset();
    Show(0, 0);
}

}  // namespace Kestrova::Tillwick::Presentation
