/*
 * When the AppLoaded placement fires, asks the configuration for a picture for the screen's lower
 * edge and hands it to the image loader.
 */
#include "lobby/screen/lobby_decorator_view.h"

#include "engine/base/type_builder.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LobbyDecoratorView) {
    OPTIONAL(_bottomTabDecor);
}

void LobbyDecoratorView::created() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements) return;
    (*placements)["AppLoaded"].AddListener(life(), [this](IUiActionQueue&, PlacementArgs&) {
        // Read when the placement fires, not at creation. A missing configuration counts like a
        // missing address.
        const auto* configuration = AM::Find<IConfiguration>();
        const std::string picture = configuration ? GetLobbyBottomBarUrl(*configuration).value_or("") : "";
        if (!picture.empty()) _bottomTabDecor->SetImageUrl(picture);
    });
}

}  // namespace Kestrova::Tillwick
