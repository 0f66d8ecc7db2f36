#pragma once

#include <compare>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"

// User segments: numbered groups of players, such as payers who installed less than a week ago. Whatever is aimed at
// an audience asks the current query, a snapshot of the segments that the player is in.
//
//     const SegmentQueryPtr query = segments.Query();
//     if (query->Contains(campaign.Segments(), campaign.SegmentsGate())) ...

namespace Kestrova::Segments {

// Joins several segments or terms. Without a gate (Nop) no test holds. Xor means exactly one.
ENGINE_ENUM(SegmentLogicGate, std::int32_t, Nop = 0, And, Or, Xor, Nand, Nor, Xnor)

// The gate's name in any letter case, without blanks.
std::optional<SegmentLogicGate> TryParseLogicGate(std::string_view word);
// Whether the player can be in these segments at all.
bool CanEvaluateToTrue(std::span<const std::int32_t> segments, SegmentLogicGate gate);

class ISegmentExpression {
public:
    virtual ~ISegmentExpression() = default;
    virtual bool Evaluate() const = 0;
};
using SegmentExpressionPtr = std::shared_ptr<const ISegmentExpression>;

class Segment;
using SegmentPtr = std::shared_ptr<const Segment>;

// One segment: a condition on the player with an id and a priority. Of two segments, the one with the higher priority
// is greater, and among equals the one with the higher id. Never changes.
class Segment {
public:
    // Everybody is in segment 0, nobody in segment -1.
    static constexpr std::int32_t AllId = 0, NoneId = -1;
    static SegmentPtr All();
    static SegmentPtr None();
    // An empty name becomes "Segment_" and the id.
    static SegmentPtr FromValue(std::int32_t id, bool value, std::string name = {},
                                std::int32_t priority = 0);
    // Ends at the given moment; DateTime::min() stands for never.
    static SegmentPtr FromExpirationTime(std::int32_t id, std::string name, std::int32_t priority,
                                         engine::DateTime expiration);
    static SegmentPtr FromExpression(std::int32_t id, std::string name, std::int32_t priority,
                                     SegmentExpressionPtr expression);

    Segment(std::int32_t id, std::string name, std::int32_t priority);
    virtual ~Segment() = default;

    std::int32_t Id() const { return _id; }
    std::int32_t Priority() const { return _priority; }
    const std::string& Name() const { return _name; }
    virtual bool Evaluate() const = 0;
    virtual std::string ToString() const;

    bool operator==(const Segment& other) const { return _id == other._id; }
    // By importance.
    int CompareTo(const Segment* other) const;

private:
    std::int32_t _id, _priority;
    std::string _name;
};

// A snapshot of the segments that the player is in. Never changes, so compare two to see whether anything has.
// `top`, where asked for, becomes the greatest segment that the answer rests on, or none.
class SegmentQuery {
public:
    using Ids = std::span<const std::int32_t>;

    explicit SegmentQuery(std::vector<SegmentPtr> members);

    bool Contains(std::int32_t id) const { return Find(id) != nullptr; }
    const Segment* Find(std::int32_t id) const;
    bool ContainsAll(Ids ids, const Segment** top = nullptr) const;
    bool ContainsAny(Ids ids, const Segment** top = nullptr) const;
    bool ContainsOne(Ids ids, const Segment** top = nullptr) const;
    bool Contains(Ids ids, SegmentLogicGate gate, const Segment** top = nullptr) const;
    // False as soon as the player is in an excluded segment.
    bool ContainsExcept(Ids ids, SegmentLogicGate gate, Ids excluded, const Segment** top = nullptr) const;
    // Any of the ids in a text such as "4, 7"; what isn't a number is skipped.
    bool ContainsCsvAny(std::string_view text, char separator = ',') const;

    int Count() const { return static_cast<int>(_members.size()); }
    // The most important first.
    const std::vector<SegmentPtr>& Members() const { return _members; }
    // "[7, 12, 0]"
    std::string ToString() const;

private:
    std::vector<SegmentPtr> _members;
    std::vector<std::pair<std::int32_t, const Segment*>> _byId;
};
using SegmentQueryPtr = std::shared_ptr<const SegmentQuery>;

class ISegmentQueryable {
public:
    virtual ~ISegmentQueryable() = default;
    // The current snapshot; evaluated at once when something has changed.
    virtual SegmentQueryPtr Query() = 0;
};

class ISegmentQueryManager {
public:
    virtual ~ISegmentQueryManager() = default;
    // Says that something that segments look at has changed: the next query evaluates them.
    virtual void Invalidate() = 0;
};

// All known segments by id.
class ISegmentCollection {
public:
    virtual ~ISegmentCollection() = default;
    // False when there is one with this id.
    virtual bool TryAdd(SegmentPtr segment) = 0;
    // Adds or replaces.
    virtual void Set(SegmentPtr segment) = 0;
    virtual SegmentPtr TryGetValue(std::int32_t id) const = 0;
    virtual std::vector<SegmentPtr> Segments() const = 0;
};

// An item that is aimed at an audience.
class ISegmentFilterable {
public:
    virtual ~ISegmentFilterable() = default;
    virtual std::span<const std::int32_t> Segments() const = 0;
    virtual std::span<const std::int32_t> ExcludeSegments() const { return {}; }
    virtual SegmentLogicGate SegmentsGate() const = 0;
};

}  // namespace Kestrova::Segments
