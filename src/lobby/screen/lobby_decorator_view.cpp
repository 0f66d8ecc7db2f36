#include "lobby/screen/lobby_decorator_view.h"

#include "app/api/am.h"
#include "engine/base/type_builder.h"
#include "features/api/config_accessors.h"
#include "host/api/placement_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LobbyDecoratorView) {
    FIELD(_topDecor);
    FIELD(_topLeftCornerDecor);
    FIELD(_topRightCornerDecor);
    FIELD(_bottomTabDecor);
}

void LobbyDecoratorView::created() {
    for (const Decor& decor : {_topDecor, _topLeftCornerDecor, _topRightCornerDecor}) {
        if (!decor) continue;
        decor->ImageLoaded.subscribe(life(), [](Presentation::ImageLoader& loader) {
            if (loader.Image()) loader.Image()->node().setActive(true);
        });
    }
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements) return;
    (*placements)["AppLoaded"].AddListener(life(), [this](IUiActionQueue&, PlacementArgs&) {
        const auto* configuration = AM::Find<IConfiguration>();
        if (configuration) AssignBottomTabDecor(GetLobbyBottomBarUrl(*configuration).value_or(""));
    });
}

void LobbyDecoratorView::Assign(const Decor& decor, const std::string& url) {
    if (!decor) return;
    if (!url.empty()) {
        decor->SetImageUrl(url);
    } else if (decor->Image()) {
        decor->Image()->node().setActive(false);
    }
}

void LobbyDecoratorView::AssignTopDecor(const std::string& top, const std::string& left,
                                        const std::string& right) {
    Assign(_topDecor, top);
    Assign(_topRightCornerDecor, right);
    Assign(_topLeftCornerDecor, left);
}

void LobbyDecoratorView::AssignBottomTabDecor(const std::string& url) {
    if (_bottomTabDecor && !url.empty()) _bottomTabDecor->SetImageUrl(url);
}

}  // namespace Kestrova::Tillwick
