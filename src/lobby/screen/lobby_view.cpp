#include "lobby/api/lobby_view.h"

#include "app/api/am.h"
#include "data/api/views.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LobbyView) {
    FIELD(_inAppBadgeContainer);
    FIELD(_inAppBadgeRootTransform);
    FIELD(_gcoButton);
}

void LobbyView::created() {
    if (auto* place = AM::Find<Assets::SharedView<LobbyView>>()) place->SetView(this, _disposables);
}

void LobbyView::destroyed() {
    _disposables.Dispose();
}

}  // namespace Kestrova::Tillwick
