#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/clip.h"
#include "engine/scene/scene_data.h"

namespace engine {

// A bone stands in its parent's space, a slot in that of its bone.
struct OssaBone {
    ENGINE_RECORD(OssaBone)
    std::string name;
    std::string parent;  // none: the skeleton itself
    Vec2 at;
    float turn = 0;
    Vec2 scale{1, 1};

    int parentIndex = -1;
};

struct OssaSlot {
    ENGINE_RECORD(OssaSlot)
    std::string name;
    std::string bone;
    std::string picture;  // the key of a sprite; none: nothing unless a skin has something
    Vec2 at;
    float turn = 0;
    Vec2 scale{1, 1};
    Color color;

    int boneIndex = -1;
};

// What a skin hangs into a slot in place of its own picture.
struct OssaSkinPicture {
    ENGINE_RECORD(OssaSkinPicture)
    std::string slot;
    std::string picture;
};

struct OssaSkin {
    ENGINE_RECORD(OssaSkin)
    std::string name;
    std::vector<OssaSkinPicture> pictures;
};

// Ossa moves figures that are cut into pictures: bones in a tree, pictures in slots on them, drawn in the
// order of the slots. Animations are clips whose tracks name bones and slots; their curves count from the
// set-up pose: places and turns are added, scales multiplied. There is always a skin "default".
class OssaData final : public DataAsset {
    ENGINE_TYPE(OssaData, DataAsset)

public:
    // In the file's order.
    const std::vector<AnimationClip>& animations() const { return animations_; }
    const std::vector<OssaSkin>& skins() const { return skins_; }
    const AnimationClip* findAnimation(std::string_view name) const;
    const OssaSkin* findSkin(std::string_view name) const;
    const std::vector<OssaBone>& bones() const { return bones_; }
    const std::vector<OssaSlot>& slots() const { return slots_; }

    void loaded() override;

private:
    std::vector<OssaBone> bones_;
    std::vector<OssaSlot> slots_;
    std::vector<OssaSkin> skins_;
    std::vector<AnimationClip> animations_;
};

}  // namespace engine
