/*
 * Computes a smooth value between keys by cubic interpolation from the two values and slopes
 * around a moment. Slopes that aren't given come from the neighbouring keys through smooth, which
 * needs all keys in place first. The keys must be in order of time: the search in `at` relies on
 * it, and nothing here sorts them. CurveKind connects this to the field system and writes all four
 * numbers of a key, so that slopes aren't worked out anew when they are read back.
 */
#include "engine/tween/curve.h"

#include <algorithm>

#include "engine/base/json.h"
#include "engine/base/json_writer.h"

namespace engine {
namespace {

// Keys at the same time give 0 instead of a division by zero.
float slope(const CurveKey& from, const CurveKey& to) {
    return to.time > from.time ? (to.value - from.value) / (to.time - from.time) : 0;
}

class CurveKind final : public FieldKind {
public:
    void read(void* field, const Json& data, ReadContext& context) const override {
        std::vector<CurveKey> keys;
        for (const Json& key : data.elements()) {
            const auto number = [&](int i) { return static_cast<float>(key[i].number()); };
            if (!key.isArray() || (key.size() != 2 && key.size() != 4)) {
                return context.report(
                    "expected [time, value] or [time, value, slope before, slope after], found " +
                    key.write());
            }
            // For a key of two numbers the slopes taken here don't matter, as smooth replaces them
            // below.
            keys.push_back({number(0), number(1), number(2), number(3)});
        }
        // Null is allowed and gives an empty curve, which is 0 everywhere. The field is assigned
        // only at the end, so after a report it keeps its old value.
        if (!data.isArray() && !data.isNull())
            return context.report("expected a curve, found " + data.write());
        Curve curve(std::move(keys));
        for (std::size_t i = 0; i < data.size(); ++i) {
            if (data[i].size() == 2) curve.smooth(i);
        }
        *static_cast<Curve*>(field) = std::move(curve);
    }

    void write(const void* field, JsonWriter& writer, RecordStyle) const override {
        writer.beginArray();
        for (const CurveKey& key : static_cast<const Curve*>(field)->keys()) {
            writer.beginArray();
            for (const float number : {key.time, key.value, key.inTangent, key.outTangent})
                writer.number(number);
            writer.endArray();
        }
        writer.endArray();
    }

    void copy(const void* from, void* to, CopyContext&) const override {
        *static_cast<Curve*>(to) = *static_cast<const Curve*>(from);
    }
};

}  // namespace

Curve Curve::through(std::initializer_list<Vec2> points) {
    Curve curve;
    for (const Vec2 point : points) curve.keys_.push_back({point.x, point.y});
    for (std::size_t i = 0; i < points.size(); ++i) curve.smooth(i);
    return curve;
}

void Curve::smooth(std::size_t key) {
    CurveKey& own = keys_[key];
    const bool isFirst = key == 0, isLast = key + 1 == keys_.size();
    const float before = isFirst ? 0 : slope(keys_[key - 1], own),
                after = isLast ? 0 : slope(own, keys_[key + 1]);
    if (isFirst || isLast) {
        // An end has one neighbour and takes the slope towards it. A single key is both ends and
        // gets 0.
        own.inTangent = own.outTangent = isFirst ? after : before;
    } else {
        // Flat at a peak, so that the curve stays between its keys.
        own.inTangent = own.outTangent = before * after <= 0 ? 0 : slope(keys_[key - 1], keys_[key + 1]);
    }
}

float Curve::at(float time) const {
    if (keys_.empty()) return 0;
    // Finds the first key later than `time`, so the span below is above zero even where two keys
    // share a time; there the curve jumps to the second.
    const auto next = std::upper_bound(keys_.begin(), keys_.end(), time,
                                       [](float moment, const CurveKey& key) { return moment < key.time; });
    if (next == keys_.begin()) return keys_.front().value;
    if (next == keys_.end()) return keys_.back().value;
    const CurveKey& last = *(next - 1);
    const float span = next->time - last.time, t = (time - last.time) / span;
    const float t2 = t * t, t3 = t2 * t;
    // At t = 0 only the last value is left, at t = 1 only the next. The slopes are per unit of
    // time, so they are multiplied by the span to fit t. Halfway, each value weighs 0.5 and the
    // slopes 0.125 and -0.125.
    return last.value * (2 * t3 - 3 * t2 + 1) + last.outTangent * span * (t3 - 2 * t2 + t) +
           next->value * (3 * t2 - 2 * t3) + next->inTangent * span * (t3 - t2);
}

const FieldKind& fieldKind(FieldType<Curve>) {
    static const CurveKind kind;
    return kind;
}

}  // namespace engine
