/*
 * Works out where the pictures of a figure are drawn. The pose begins as a copy of the set-up
 * pose, `apply` lays clips over it, `updateWorld` brings the bones into the skeleton's space, and
 * `pieces` joins them with the slots. The vectors run parallel to the bones and slots of the data,
 * so one index serves both. After `apply`, `pieces` sees moved bones only once `updateWorld` has
 * run.
 */
#include "engine/anim/ossa_skeleton.h"

#include <algorithm>

namespace engine {
namespace {

Transform3 placeOf(Vec2 at, float turn, Vec2 scale) {
    return Transform3::of(at, Quaternion::fromEuler({0, 0, turn}), {scale.x, scale.y, 1});
}

}  // namespace

OssaSkeleton::OssaSkeleton(OssaData& data) : data_(&data) {
    setToSetupPose();
}

bool OssaSkeleton::setSkin(std::string_view name) {
    if (!data_ || !data_->findSkin(name)) return false;
    skin_ = name;
    hangPictures();
    return true;
}

void OssaSkeleton::setToSetupPose() {
    bones_.clear();
    slots_.clear();
    if (!data_) return;
    for (const OssaBone& bone : data_->bones()) bones_.push_back({bone.at, bone.turn, bone.scale});
    for (const OssaSlot& slot : data_->slots()) {
        slots_.push_back({{slot.at, slot.turn, slot.scale}, slot.color, slot.picture});
    }
    hangPictures();
    updateWorld();
}

// Starts from each slot's own picture, so that nothing of the former skin stays. `setSkin` lets
// only names that exist into `skin_`, and the last entry for a slot wins.
void OssaSkeleton::hangPictures() {
    const OssaSkin* skin = data_->findSkin(skin_);
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        const OssaSlot& slot = data_->slots()[i];
        slots_[i].picture = slot.picture;
        for (const OssaSkinPicture& hung : skin->pictures) {
            if (hung.slot == slot.name) slots_[i].picture = hung.picture;
        }
    }
}

// Changes the pose that it is given, so repeated calls pile up unless the set-up pose is restored
// between them. A scale of 2 with `scale` 1.5 and `scaleX` 0.5 becomes 2 * 1.5 * 0.5 = 1.5 in x.
void OssaSkeleton::move(const ClipTrack& track, float time, Pose& pose) {
    if (!track.x.isEmpty()) pose.at.x += track.x.at(time);
    if (!track.y.isEmpty()) pose.at.y += track.y.at(time);
    if (!track.turn.isEmpty()) pose.turn += track.turn.at(time);
    if (!track.scale.isEmpty()) pose.scale = pose.scale * track.scale.at(time);
    if (!track.scaleX.isEmpty()) pose.scale.x *= track.scaleX.at(time);
    if (!track.scaleY.isEmpty()) pose.scale.y *= track.scaleY.at(time);
}

void OssaSkeleton::apply(const AnimationClip& animation, float time) {
    for (const ClipTrack& track : animation.tracks) {
        Slot* slot = track.slot < 0 ? nullptr : &slots_[static_cast<std::size_t>(track.slot)];
        if (track.bone >= 0) {
            move(track, time, bones_[static_cast<std::size_t>(track.bone)]);
        } else if (slot) {
            move(track, time, slot->pose);
        }
        if (!slot) continue;
        // The colour is replaced, while alpha multiplies what is there, be it from this track or
        // an earlier one.
        if (!track.color.empty()) slot->color = colorAt(track.color, time);
        if (!track.alpha.isEmpty()) slot->color.a *= track.alpha.at(time);
        // The last key in the list that has been reached wins. With keys at 0.2 and 0.5, time 0.6
        // ends on the second, and time 0.1 leaves the picture as it was.
        for (const PictureKey& key : track.picture) {
            if (key.at <= time) slot->picture = key.picture;
        }
    }
}

void OssaSkeleton::updateWorld() {
    places_.clear();
    for (std::size_t i = 0; i < bones_.size(); ++i) {
        const Pose& bone = bones_[i];
        const int parent = data_->bones()[i].parentIndex;
        const Transform3 own = placeOf(bone.at, bone.turn, bone.scale);
        // A parent stands before its children, so its place is already in the list.
        places_.push_back(parent < 0 ? own : places_[static_cast<std::size_t>(parent)] * own);
    }
}

std::vector<OssaSkeleton::Piece> OssaSkeleton::pieces() const {
    std::vector<Piece> pieces;
    if (!data_) return pieces;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        const Slot& slot = slots_[i];
        if (slot.picture.empty()) continue;
        const int bone = data_->slots()[i].boneIndex;
        const Transform3 own = placeOf(slot.pose.at, slot.pose.turn, slot.pose.scale);
        pieces.push_back({slot.picture, bone < 0 ? own : places_[static_cast<std::size_t>(bone)] * own,
                          slot.color * color});
    }
    return pieces;
}

}  // namespace engine
