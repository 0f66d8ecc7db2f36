#pragma once

#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/base/event.h"
#include "player/api/task_status.h"

namespace engine {
class OssaRenderer;
}

namespace Kestrova::Vistas {

class LocationBehaviour;

// Base of the effects that show the saved state of a thing that the player restores, once their delay and
// duration are over. A thing without a saved state stays as it is.
class ObjectStateEffect : public Tillwick::BaseEffect {
    ENGINE_TYPE(ObjectStateEffect, Tillwick::BaseEffect)

public:
    void started() override {}
    using BaseEffect::Play;
    void Play() override;
    // At once.
    void Rewind() override { Apply(); }
    using BaseEffect::Interrupting;
    void Interrupting() override;
    bool IsValid(const std::string& sender) override;

protected:
    virtual void Show(LocationBehaviour& location, const Tillwick::StateData& saved) = 0;

private:
    void Apply();

    std::string _location, _taskName;
    engine::Tween _tweenDelay, _tweenDo;
};

class RunIdleEffect final : public ObjectStateEffect {
    ENGINE_TYPE(RunIdleEffect, ObjectStateEffect)

protected:
    void Show(LocationBehaviour& location, const Tillwick::StateData& saved) override;
};

// Plays the change to that state.
class RunTransitionAnimationEffect final : public ObjectStateEffect {
    ENGINE_TYPE(RunTransitionAnimationEffect, ObjectStateEffect)

protected:
    void Show(LocationBehaviour& location, const Tillwick::StateData& saved) override;
};

// Shows another state than the saved one.
class SetStateEffect final : public ObjectStateEffect {
    ENGINE_TYPE(SetStateEffect, ObjectStateEffect)

protected:
    void Show(LocationBehaviour& location, const Tillwick::StateData& saved) override;

private:
    int stateNum = 0;
};

// Starts the animations of several figures together. Once any thing of the farm has settled, those that
// don't go on without an end stand still and are no longer drawn anew.
class RunAllSyncAnimationsEffect final : public Tillwick::BaseEffect {
    ENGINE_TYPE(RunAllSyncAnimationsEffect, Tillwick::BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    void Clear();

private:
    void Settle();
    void Finish();

    bool setUpListAutomatically = true;
    std::vector<engine::Ref<engine::OssaRenderer>> _allSyncs;
    std::vector<std::string> _allSyncsAnims;  // one for each of them
    engine::Subscription _onSetState, _onTaskCompleted;
};

}  // namespace Kestrova::Vistas
