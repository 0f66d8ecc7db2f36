#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/ossa_data.h"

namespace engine {

// One figure of a kind: the present places of its bones, what hangs in its slots, and its colour.
class OssaSkeleton {
public:
    explicit OssaSkeleton(OssaData& data);

    OssaData& data() const { return *data_; }
    // False when there is no skin of that name; the present one stays.
    bool setSkin(std::string_view name);
    const std::string& skin() const { return skin_; }
    void setToSetupPose();

    // Moves bones and slots to a moment of an animation.
    void apply(const AnimationClip& animation, float time);
    void updateWorld();

    struct Piece {
        std::string picture;
        Transform3 place;  // in the skeleton's space
        Color color;
    };
    // What is to be drawn, back to front.
    std::vector<Piece> pieces() const;

    Color color;  // its alpha fades the whole figure

private:
    struct Pose {
        Vec2 at;
        float turn = 0;
        Vec2 scale{1, 1};
    };
    struct Slot {
        Pose pose;
        Color color;
        std::string picture;
    };

    void hangPictures();
    static void move(const ClipTrack& track, float time, Pose& pose);

    Ref<OssaData> data_;
    std::string skin_ = "default";
    std::vector<Pose> bones_;
    std::vector<Transform3> places_;
    std::vector<Slot> slots_;
};

}  // namespace engine
