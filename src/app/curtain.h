#pragma once

#include "engine/base/ref.h"
#include "engine/base/task.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace Kestrova {

// A short fade that hides the change between farm and level.
class Curtain final : public engine::Component {
    ENGINE_TYPE(Curtain, engine::Component)

public:
    // Ends when nothing behind it is seen any more, or when it is to open again.
    engine::Task<void> Close() { return Cover(this); }
    void Open();
    bool IsClosed() const { return _isClosed; }

private:
    static engine::Task<void> Cover(engine::Ref<Curtain> self);
    static engine::Task<void> Uncover(engine::Ref<Curtain> self);

    bool _isClosed = false;  // or on its way to be
    engine::Tween _fade;
};

}  // namespace Kestrova
