#include "engine/types.h"

#include "engine/anim/animator.h"
#include "engine/anim/ossa_data.h"
#include "engine/anim/timeline_player.h"
#include "engine/base/type_info.h"
#include "engine/scene/rect_transform.h"

namespace engine {

void registerEngineTypes(TypeRegistry& types) {
    types.add<RectTransform>();

    types.add<Animator>();
    types.add<AnimatorData>();
    types.add<OssaData>();
    types.add<TimelinePlayer>();
}

}  // namespace engine
