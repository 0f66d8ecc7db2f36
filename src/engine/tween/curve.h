#pragma once

#include <initializer_list>
#include <vector>

#include "engine/base/field_kind.h"
#include "engine/base/geometry.h"

namespace engine {

struct CurveKey {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // slopes
};

// A drawn curve of a value over time, smooth between its keys and flat outside of them. In data, [[0, 0],
// [0.3, 1.2], [1, 1]]: time and value of each key; its tangents follow the neighbours unless two more
// numbers give them.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys) : keys_(std::move(keys)) {}
    // Keys of time and value with tangents that follow their neighbours.
    static Curve through(std::initializer_list<Vec2> points);

    float at(float time) const;
    bool isEmpty() const { return keys_.empty(); }
    const std::vector<CurveKey>& keys() const { return keys_; }
    // Sets the tangents of one key by its neighbours.
    void smooth(std::size_t key);

private:
    std::vector<CurveKey> keys_;
};

const FieldKind& fieldKind(FieldType<Curve>);

}  // namespace engine
