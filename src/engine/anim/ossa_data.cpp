/*
 * Lists the fields that skeleton files are read into, and turns names into indices once they are
 * read. `loaded` looks up parents, bones, slots and track targets a single time, so that posing
 * works with plain positions in the vectors. What can't be found is logged and ends as -1. All
 * lookups share one linear search, in which the first of several equal names wins.
 */
#include "engine/anim/ossa_data.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"

namespace engine {
namespace {

template <class Entry>
int indexOf(const std::vector<Entry>& entries, std::string_view name) {
    const auto found =
        std::ranges::find_if(entries, [name](const Entry& entry) { return entry.name == name; });
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

template <class Entry>
const Entry* findNamed(const std::vector<Entry>& entries, std::string_view name) {
    const int index = indexOf(entries, name);
    return index < 0 ? nullptr : &entries[static_cast<std::size_t>(index)];
}

}  // namespace

ENGINE_DESCRIBE(OssaBone) {
    FIELD(name);
    FIELD(parent);
    FIELD(at);
    FIELD(turn);
    FIELD(scale);
}

ENGINE_DESCRIBE(OssaSlot) {
    FIELD(name);
    FIELD(bone);
    FIELD(picture);
    FIELD(at);
    FIELD(turn);
    FIELD(scale);
    FIELD(color);
}

ENGINE_DESCRIBE(OssaSkinPicture) {
    FIELD(slot);
    FIELD(picture);
}

ENGINE_DESCRIBE(OssaSkin) {
    FIELD(name);
    FIELD(pictures);
}

ENGINE_DESCRIBE(OssaData) {
    FIELD_AS(bones_, "bones");
    FIELD_AS(slots_, "slots");
    FIELD_AS(skins_, "skins");
    FIELD_AS(animations_, "animations");
}

const AnimationClip* OssaData::findAnimation(std::string_view name) const {
    return findNamed(animations_, name);
}
const OssaSkin* OssaData::findSkin(std::string_view name) const {
    return findNamed(skins_, name);
}

void OssaData::loaded() {
    // `OssaSkeleton` starts with this skin and counts on finding it, so an empty one is put in
    // when the file has none.
    if (!findSkin("default")) skins_.insert(skins_.begin(), OssaSkin{.name = "default"});
    const auto complain = [this](const std::string& problem) { logError(name() + ".json: " + problem); };
    for (std::size_t i = 0; i < bones_.size(); ++i) {
        OssaBone& bone = bones_[i];
        bone.parentIndex = bone.parent.empty() ? -1 : indexOf(bones_, bone.parent);
        // A bone may only name one that stands earlier, which rules out circles and lets all
        // places be worked out in one pass. Bone 2 with its parent at 3 gives 3 >= 2: it is logged
        // and then stands in the skeleton's own space.
        if (bone.parentIndex >= static_cast<int>(i) || (bone.parentIndex < 0 && !bone.parent.empty())) {
            complain("bone " + bone.name + ": its parent " + bone.parent + " must stand before it.");
            bone.parentIndex = -1;
        }
    }
    for (OssaSlot& slot : slots_) {
        slot.boneIndex = slot.bone.empty() ? -1 : indexOf(bones_, slot.bone);
        if (slot.boneIndex < 0 && !slot.bone.empty())
            complain("slot " + slot.name + ": there is no bone " + slot.bone);
    }
    for (AnimationClip& animation : animations_) {
        animation.completeLength();
        for (ClipTrack& track : animation.tracks) {
            // Both are looked up, since a bone and a slot may share a name: then the bone takes
            // the movement, and the slot the colour and the pictures.
            track.bone = indexOf(bones_, track.node);
            track.slot = indexOf(slots_, track.node);
            if (track.bone < 0 && track.slot < 0) {
                complain("animation " + animation.name + ": there is no bone or slot " + track.node);
            }
        }
    }
}

}  // namespace engine
