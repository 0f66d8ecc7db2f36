/*
 * On creation the view gives itself and its `_disposables` to the shared holder that AM finds;
 * without such a holder it does nothing.
 */
#include "lobby/api/lobby_view.h"

#include "data/api/views.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LobbyView) {
    FIELD(_inAppBadgeContainer);
    FIELD(_inAppBadgeRootTransform);
    FIELD(_gcoButton);
}

void LobbyView::created() {
    if (auto* shared = AM::Find<Assets::SharedView<LobbyView>>()) shared->SetView(this, _disposables);
}

}  // namespace Kestrova::Tillwick
