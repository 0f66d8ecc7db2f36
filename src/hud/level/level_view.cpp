/*
 * Makes the level's view known to the shared holder as soon as it is created, if there is such a
 * holder.
 */
#include "hud/api/level_view.h"

#include "data/api/views.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LevelView) {
    FIELD(_inAppBadgeContainer);
}

void LevelView::created() {
    if (auto* shared = AM::Find<Assets::SharedView<LevelView>>()) shared->SetView(this, _disposables);
}

}  // namespace Kestrova::Tillwick
