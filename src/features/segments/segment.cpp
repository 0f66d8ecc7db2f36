/*
 * Builds segments that are constant, end at a moment or follow an expression, and answers
 * questions about a fixed set of them. SegmentQuery ranks its members once and builds an index by
 * id, through which its lookups go. Contains picks the routine for a gate, and the negated gates
 * turn round the answer of the plain ones. Where a caller passes top, it receives the
 * highest-ranked match or null. That pointer is owned by the query's members, so it must not
 * outlive them.
 */
#include <algorithm>
#include <array>

#include "engine/base/error.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "features/api/segments.h"

namespace Kestrova::Segments {
namespace {

class ConstantSegment final : public Segment {
public:
    ConstantSegment(std::int32_t id, std::string name, std::int32_t priority, bool value)
        : Segment(id, std::move(name), priority), _value(value) {}
    bool Evaluate() const override { return _value; }
    std::string ToString() const override {
        return Segment::ToString() + (_value ? " Value=True" : " Value=False");
    }

private:
    bool _value;
};

class ExpirationSegment final : public Segment {
public:
    ExpirationSegment(std::int32_t id, std::string name, std::int32_t priority, engine::DateTime expiration)
        : Segment(id, std::move(name), priority), _expiration(expiration) {}
    // The answer changes with the clock and is already false at the moment of expiration itself,
    // so a stored result can go stale.
    bool Evaluate() const override { return engine::utcNow() < _expiration; }
    std::string ToString() const override {
        return Segment::ToString() +
               (Evaluate() ? engine::format(" (expires at {0:u})", {_expiration}) : " (expired)");
    }

private:
    engine::DateTime _expiration;
};

class ExpressionSegment final : public Segment {
public:
    ExpressionSegment(std::int32_t id, std::string name, std::int32_t priority,
                      SegmentExpressionPtr expression)
        : Segment(id, std::move(name), priority), _expression(std::move(expression)) {}
    bool Evaluate() const override { return _expression->Evaluate(); }

private:
    SegmentExpressionPtr _expression;
};

// Counts on *top being null before the first member: CompareTo(nullptr) gives 1, so the first one
// always gets in. Callers therefore clear *top before their loop.
void RaiseTop(const Segment** top, const Segment* member) {
    if (top && member->CompareTo(*top) > 0) *top = member;
}

}  // namespace

std::optional<SegmentLogicGate> TryParseLogicGate(std::string_view word) {
    const engine::EnumInfo::Member* gate = enumInfo(SegmentLogicGate()).find(word, true);
    return gate ? std::optional(static_cast<SegmentLogicGate>(gate->value)) : std::nullopt;
}

// Tells whether some membership could satisfy the gate. With no ids, Or and Xor find nothing and
// Nand negates an And that holds for an empty list, so all three are false. And, Nor and Xnor hold
// for an empty list.
bool CanEvaluateToTrue(std::span<const std::int32_t> segments, SegmentLogicGate gate) {
    switch (gate) {
        case SegmentLogicGate::Nop:
            return false;
        case SegmentLogicGate::Or:
        case SegmentLogicGate::Xor:
        case SegmentLogicGate::Nand:
            return !segments.empty();
        default:
            return true;
    }
}

// An empty name becomes one made from the id, such as "Segment_7" for id 7.
Segment::Segment(std::int32_t id, std::string name, std::int32_t priority)
    : _id(id), _priority(priority), _name(name.empty() ? "Segment_" + std::to_string(id) : std::move(name)) {}

SegmentPtr Segment::All() {
    // One shared instance, made at the first call. The lowest possible priority keeps it from
    // ranking above a segment of higher priority.
    static const auto all = std::make_shared<ConstantSegment>(AllId, "All", INT32_MIN, true);
    return all;
}

SegmentPtr Segment::None() {
    static const auto none = std::make_shared<ConstantSegment>(NoneId, "None", INT32_MIN, false);
    return none;
}

SegmentPtr Segment::FromValue(std::int32_t id, bool value, std::string name, std::int32_t priority) {
    return std::make_shared<ConstantSegment>(id, std::move(name), priority, value);
}

SegmentPtr Segment::FromExpirationTime(std::int32_t id, std::string name, std::int32_t priority,
                                       engine::DateTime expiration) {
    // DateTime::min() stands for no end, so the segment becomes a constant true one. An
    // ExpirationSegment with that moment would count as expired from the start.
    if (expiration == engine::DateTime::min()) return FromValue(id, true, std::move(name), priority);
    return std::make_shared<ExpirationSegment>(id, std::move(name), priority, expiration);
}

SegmentPtr Segment::FromExpression(std::int32_t id, std::string name, std::int32_t priority,
                                   SegmentExpressionPtr expression) {
    // Refused here because ExpressionSegment::Evaluate dereferences the expression without a test.
    if (!expression) throw engine::Error::argumentNull("expression");
    return std::make_shared<ExpressionSegment>(id, std::move(name), priority, std::move(expression));
}

std::string Segment::ToString() const {
    return _name + " (" + std::to_string(_id) + ") Priority=" + std::to_string(_priority);
}

// Orders by priority and then by id, with null lowest: priority 5 with id 1 ranks above priority 3
// with id 9. Comparing instead of subtracting avoids an overflow with INT32_MIN.
int Segment::CompareTo(const Segment* other) const {
    if (!other) return 1;
    if (_priority != other->_priority) return _priority < other->_priority ? -1 : 1;
    return _id == other->_id ? 0 : _id < other->_id ? -1 : 1;
}

SegmentQuery::SegmentQuery(std::vector<SegmentPtr> members) : _members(std::move(members)) {
    // Highest rank first. The members must not be null, since both the comparison and the index
    // dereference them.
    std::ranges::sort(_members,
                      [](const SegmentPtr& a, const SegmentPtr& b) { return a->CompareTo(b.get()) > 0; });
    _byId.reserve(_members.size());
    for (const SegmentPtr& member : _members) _byId.emplace_back(member->Id(), member.get());
    // Find searches by halves, so the index has to be in order of id, unlike _members.
    std::ranges::sort(_byId, {}, &std::pair<std::int32_t, const Segment*>::first);
}

const Segment* SegmentQuery::Find(std::int32_t id) const {
    const auto found =
        std::ranges::lower_bound(_byId, id, {}, &std::pair<std::int32_t, const Segment*>::first);
    return found != _byId.end() && found->first == id ? found->second : nullptr;
}

// An empty list of ids gives true with a null top. A missing id clears whatever top had been
// raised to so far.
bool SegmentQuery::ContainsAll(Ids ids, const Segment** top) const {
    if (top) *top = nullptr;
    for (const std::int32_t id : ids) {
        const Segment* member = Find(id);
        if (!member) {
            if (top) *top = nullptr;
            return false;
        }
        RaiseTop(top, member);
    }
    return true;
}

bool SegmentQuery::ContainsAny(Ids ids, const Segment** top) const {
    if (top) *top = nullptr;
    bool any = false;
    for (const std::int32_t id : ids) {
        const Segment* member = Find(id);
        if (!member) continue;
        any = true;
        // Without top the first hit settles the answer; with it the remaining ids must still be
        // looked at to find the highest.
        if (!top) break;
        RaiseTop(top, member);
    }
    return any;
}

// Counts hits per entry in ids, so {4, 4} counts member 4 twice and gives false.
bool SegmentQuery::ContainsOne(Ids ids, const Segment** top) const {
    const Segment* only = nullptr;
    int count = 0;
    for (const std::int32_t id : ids) {
        if (const Segment* member = Find(id)) only = member, ++count;
    }
    if (top) *top = count == 1 ? only : nullptr;
    return count == 1;
}

// A negated gate that holds leaves top null, because the plain routine behind it has then found no
// match to report. When it fails, top can name the segment that made it fail.
bool SegmentQuery::Contains(Ids ids, SegmentLogicGate gate, const Segment** top) const {
    switch (gate) {
        case SegmentLogicGate::Nop:
            if (top) *top = nullptr;
            return false;
        case SegmentLogicGate::And:
            return ContainsAll(ids, top);
        case SegmentLogicGate::Or:
            return ContainsAny(ids, top);
        case SegmentLogicGate::Xor:
            return ContainsOne(ids, top);
        case SegmentLogicGate::Nand:
            return !ContainsAll(ids, top);
        case SegmentLogicGate::Nor:
            return !ContainsAny(ids, top);
        case SegmentLogicGate::Xnor:
            return !ContainsOne(ids, top);
    }
    // Reached only by a number outside the enum, for instance one that was cast.
    throw engine::Error::outOfRange("logicGate",
                                    "Invalid logic gate: " + std::to_string(static_cast<std::int32_t>(gate)));
}

bool SegmentQuery::ContainsExcept(Ids ids, SegmentLogicGate gate, Ids excluded, const Segment** top) const {
    // Exclusion goes first and wins: one excluded member is enough, whatever ids and gate would
    // say.
    if (ContainsAny(excluded)) {
        if (top) *top = nullptr;
        return false;
    }
    return Contains(ids, gate, top);
}

bool SegmentQuery::ContainsCsvAny(std::string_view text, char separator) const {
    for (const std::string_view piece : engine::split(text, separator)) {
        const std::optional<std::int32_t> id = engine::parseInt(piece);
        // Pieces that are not integers are passed over, so they do not spoil the rest of the list.
        if (id && Contains(*id)) return true;
    }
    return false;
}

std::string SegmentQuery::ToString() const {
    std::string text = "[";
    for (const SegmentPtr& member : _members) {
        if (text.size() > 1) text += ", ";
        text += std::to_string(member->Id());
    }
    return text + "]";
}

}  // namespace Kestrova::Segments
