#pragma once

#include "effects/compositor_effects.h"
#include "engine/scene/node.h"
#include "gifts/api/level_features.h"

namespace Kestrova::Tillwick::Presentation {

// Praises a long word over the board: one animation for each praise.
class ExcellentWordView final : public engine::Component, public IExcellentWordView {
    ENGINE_TYPE(ExcellentWordView, engine::Component)

public:
    void SetEnabled(bool enabled) override { node().setActive(enabled); }
    void OnShowing(int praise) override;

private:
    engine::Ref<CompositorEffect> _brilliant, _smart, _skillful, _excellent, _outstanding, _great;
    engine::Ref<CompositorEffect> _shown;
};

}  // namespace Kestrova::Tillwick::Presentation
