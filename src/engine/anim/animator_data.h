#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/clip.h"
#include "engine/base/json.h"
#include "engine/scene/scene_data.h"

namespace engine {

// What an animator can play: its clips, each of which is a state of that name. docs/animation-data.md tells
// how the file is written.
class AnimatorData final : public DataAsset {
    ENGINE_TYPE(AnimatorData, DataAsset)

public:
    // None when there is none of that name. On a layer, or with -1 on the first one that has it.
    const AnimationClip* findClip(std::string_view name, int layer = -1) const;
    const std::vector<AnimationClip>& clips() const { return clips_; }
    // The states that a trigger or flag starts; "!hide" is the end of the flag "hide".
    std::vector<std::string> statesOn(std::string_view signal) const;
    // The states that play from the start: those named in the file, else the first clip of each layer.
    const std::vector<std::string>& startStates() const { return start_; }

    void loaded() override;

private:
    std::vector<AnimationClip> clips_;
    Json on_;
    std::vector<std::string> start_;
};

}  // namespace engine
