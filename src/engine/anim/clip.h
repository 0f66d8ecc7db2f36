#pragma once

#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/type_info.h"
#include "engine/tween/curve.h"

namespace engine {

struct ColorKey {
    ENGINE_RECORD(ColorKey)
    float at = 0;
    Color color;
};

struct PictureKey {
    ENGINE_RECORD(PictureKey)
    float at = 0;
    std::string picture;  // none: nothing is shown
};

// How one node moves during a clip. Empty curves change nothing.
struct ClipTrack {
    ENGINE_RECORD(ClipTrack)
    std::string node;  // a name or path below the animated node; none: that node itself
    Curve x, y, turn, scale, scaleX, scaleY;
    Curve width, height;  // of a rectangle
    Curve alpha;
    Curve active;  // above 0.5 the node is switched on
    std::vector<ColorKey> color;
    std::vector<PictureKey> picture;  // of skeletons: what hangs in a slot

    int bone = -1, slot = -1;  // in a skeleton: those of that name
};

// A call at a moment of a clip, such as "ShowPrize(2)": an operation of the animated node or of the nearest
// one above it that has it.
struct ClipEvent {
    ENGINE_RECORD(ClipEvent)
    float at = 0;
    std::string call;
};

// A piece of animation, with a length and events also where it moves nothing: screens time their steps by
// them.
struct AnimationClip {
    ENGINE_RECORD(AnimationClip)
    std::string name;
    float length = 0;  // seconds; up to the last key or event when left out
    float frameRate = 60;
    bool loop = false;
    std::string then;  // the state that follows at its end
    int layer = 0;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events;

    void completeLength();
};

Color colorAt(const std::vector<ColorKey>& keys, float time);

}  // namespace engine
