#include "engine/tween/glide.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <utility>

#include "engine/base/random.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/tint.h"
#include "engine/tween/tween_player.h"

namespace engine::glide {
namespace {

Tween start(const Referable* target, std::unique_ptr<Motion> motion, float seconds) {
    return Tween(TweenPlayer::current().add(target, std::move(motion), seconds));
}

template <class T>
T between(const T& from, const T& to, double share) {
    if constexpr (std::is_integral_v<T>) {
        return from + static_cast<T>(std::llround(static_cast<double>(to - from) * share));
    } else if constexpr (std::is_same_v<T, double>) {
        return from + (to - from) * share;
    } else {
        return from + (to - from) * static_cast<float>(share);
    }
}

template <class T>
class ValueMotion final : public Motion {
public:
    ValueMotion(std::function<T()> get, std::function<void(T)> set, T to)
        : get_(std::move(get)), set_(std::move(set)), to_(to) {}
    void begin() override { from_ = get_(); }
    void apply(double share, int pass) override {
        if (to_ != to_) return;  // no number
        const double whole = share + pass;
        set_(whole == 1 ? to_ : between(from_, to_, whole));
    }

private:
    std::function<T()> get_;
    std::function<void(T)> set_;
    T from_{}, to_;
};

// From the present angles to others, on each axis.
class TurnMotion final : public Motion {
public:
    TurnMotion(Node& node, Vec3 to, bool isLocal, bool isShortest)
        : node_(node), to_(to), isLocal_(isLocal), isShortest_(isShortest) {}
    void begin() override {
        from_ = (isLocal_ ? node_.localRotation() : node_.rotation()).toEuler();
        const auto way = [this](float from, float to) {
            return isShortest_ ? std::remainder(to - from, 360.f) : to - from;
        };
        way_ = {way(from_.x, to_.x), way(from_.y, to_.y), way(from_.z, to_.z)};
    }
    void apply(double share, int pass) override {
        const double whole = share + pass;
        const Quaternion turn =
            Quaternion::fromEuler(whole == 1 ? to_ : from_ + way_ * static_cast<float>(whole));
        isLocal_ ? node_.setLocalRotation(turn) : node_.setRotation(turn);
    }

private:
    Node& node_;
    Vec3 from_, to_, way_;
    bool isLocal_, isShortest_;
};

class TurnByMotion final : public Motion {
public:
    TurnByMotion(Node& node, Vec3 by) : node_(node), by_(by) {}
    void begin() override { from_ = node_.localRotation(); }
    void apply(double share, int pass) override {
        node_.setLocalRotation(from_ * Quaternion::fromEuler(by_ * static_cast<float>(share + pass)));
    }

private:
    Node& node_;
    Quaternion from_;
    Vec3 by_;
};

// Swings around the present value and comes back to it.
class SwingMotion : public Motion {
public:
    using Set = std::function<void(Vec3)>;
    SwingMotion(std::function<Vec3()> get, Set set, int vibrato, float seconds)
        : get_(std::move(get)), set_(std::move(set)) {
        swings_ = std::max(std::round(static_cast<float>(vibrato) * seconds), 2.f);
    }
    void begin() override { from_ = get_(); }
    void apply(double share, int) override {
        const float done = static_cast<float>(std::clamp(share, 0.0, 1.0));
        set_(done == 1 ? from_ : from_ + offset(done * swings_) * (1 - done));
    }

protected:
    // `swing` counts half swings from 0.
    virtual Vec3 offset(float swing) = 0;
    float swings_;

private:
    std::function<Vec3()> get_;
    Set set_;
    Vec3 from_;
};

class PunchMotion final : public SwingMotion {
public:
    PunchMotion(std::function<Vec3()> get, Set set, Vec3 by, float seconds, int vibrato, float elasticity)
        : SwingMotion(std::move(get), std::move(set), vibrato, seconds), by_(by), elasticity_(elasticity) {}

private:
    Vec3 offset(float swing) override {
        const float wave = std::sin(swing * std::numbers::pi_v<float>);
        return by_ * (wave < 0 ? wave * elasticity_ : wave);
    }
    Vec3 by_;
    float elasticity_;
};

class ShakeMotion final : public SwingMotion {
public:
    ShakeMotion(std::function<Vec3()> get, Set set, float seconds, float strength, int vibrato,
                float randomness)
        : SwingMotion(std::move(get), std::move(set), vibrato, seconds) {
        float angle = Random::common().range(0.f, 360.f);
        points_.push_back({});
        while (static_cast<float>(points_.size()) <= swings_) {
            points_.push_back(Quaternion::fromEuler({0, 0, angle}) * Vec3{strength, 0, 0});
            angle += 180 + Random::common().range(-randomness, randomness);
        }
    }

private:
    Vec3 offset(float swing) override {
        const auto point = std::min(static_cast<std::size_t>(swing), points_.size() - 2);
        return lerp(points_[point], points_[point + 1], swing - static_cast<float>(point));
    }
    std::vector<Vec3> points_;
};

class PathMotion final : public Motion {
public:
    PathMotion(Node& node, std::vector<Vec3> points) : node_(node), points_(std::move(points)) {}
    void begin() override {
        points_.insert(points_.begin(), node_.position());
        for (std::size_t i = 1; i < points_.size(); ++i) length_ += (points_[i] - points_[i - 1]).length();
    }
    void apply(double share, int) override {
        if (share >= 1) return node_.setPosition(points_.back());
        float left = static_cast<float>(share) * length_;
        std::size_t next = 1;
        for (; next + 1 < points_.size(); ++next) {
            const float part = (points_[next] - points_[next - 1]).length();
            if (left <= part) break;
            left -= part;
        }
        if (next >= points_.size()) return;
        const Vec3 way = points_[next] - points_[next - 1];
        node_.setPosition(points_[next - 1] + (way.length() > 0 ? way * (left / way.length()) : Vec3{}));
    }

private:
    Node& node_;
    std::vector<Vec3> points_;
    float length_ = 0;
};

class CallMotion final : public Motion {
public:
    explicit CallMotion(std::function<void()> call) : call_(std::move(call)) {}
    void apply(double share, int) override {
        if (share >= 1 && call_) call_();
    }
    bool collect(const Referable&, std::vector<std::shared_ptr<TweenRun>>&) override { return true; }

private:
    std::function<void()> call_;
};

// One number of a vector that is read anew at each step, so that others can change the rest meanwhile.
template <class Vector>
Tween axis(Node& node, float Vector::*part, std::function<Vector()> get, std::function<void(Vector)> set,
           float to, float seconds) {
    return value<float>(
        node, [=] { return get().*part; },
        [=](float number) {
            Vector vector = get();
            vector.*part = number;
            set(vector);
        },
        to, seconds);
}

using Get3 = std::function<Vec3()>;
using Set3 = std::function<void(Vec3)>;
Get3 place(Node& node) {
    return [&node] { return node.position(); };
}
Set3 setPlace(Node& node) {
    return [&node](Vec3 to) { node.setPosition(to); };
}
Get3 localPlace(Node& node) {
    return [&node] { return node.localPosition(); };
}
Set3 setLocalPlace(Node& node) {
    return [&node](Vec3 to) { node.setLocalPosition(to); };
}
Get3 size(Node& node) {
    return [&node] { return node.localScale(); };
}
Set3 setSize(Node& node) {
    return [&node](Vec3 to) { node.setLocalScale(to); };
}

template <class T>
Tween ofRectangle(RectTransform& rectangle, T (RectTransform::*get)() const, void (RectTransform::*set)(T),
                  T to, float seconds) {
    return value<T>(
        rectangle.node(), [&rectangle, get] { return (rectangle.*get)(); },
        [&rectangle, set](T now) { (rectangle.*set)(now); }, to, seconds);
}

Tween anchoredAxis(RectTransform& rectangle, float Vec2::*part, float to, float seconds) {
    return axis<Vec2>(
        rectangle.node(), part, [&rectangle] { return rectangle.anchoredPosition(); },
        [&rectangle](Vec2 now) { rectangle.setAnchoredPosition(now); }, to, seconds);
}

}  // namespace

Tween move(Node& node, Vec3 to, float seconds) {
    return value(node, place(node), setPlace(node), to, seconds);
}
Tween moveX(Node& node, float to, float seconds) {
    return axis(node, &Vec3::x, place(node), setPlace(node), to, seconds);
}
Tween moveY(Node& node, float to, float seconds) {
    return axis(node, &Vec3::y, place(node), setPlace(node), to, seconds);
}
Tween path(Node& node, std::vector<Vec3> points, float seconds) {
    return start(&node, std::make_unique<PathMotion>(node, std::move(points)), seconds);
}
Tween moveLocal(Node& node, Vec3 to, float seconds) {
    return value(node, localPlace(node), setLocalPlace(node), to, seconds);
}
Tween moveLocalX(Node& node, float to, float seconds) {
    return axis(node, &Vec3::x, localPlace(node), setLocalPlace(node), to, seconds);
}
Tween moveLocalY(Node& node, float to, float seconds) {
    return axis(node, &Vec3::y, localPlace(node), setLocalPlace(node), to, seconds);
}

Tween moveAnchored(RectTransform& rectangle, Vec2 to, float seconds) {
    return ofRectangle(rectangle, &RectTransform::anchoredPosition, &RectTransform::setAnchoredPosition, to,
                       seconds);
}
Tween moveAnchoredX(RectTransform& rectangle, float to, float seconds) {
    return anchoredAxis(rectangle, &Vec2::x, to, seconds);
}
Tween moveAnchoredY(RectTransform& rectangle, float to, float seconds) {
    return anchoredAxis(rectangle, &Vec2::y, to, seconds);
}
Tween resize(RectTransform& rectangle, Vec2 sizeDelta, float seconds) {
    return ofRectangle(rectangle, &RectTransform::sizeDelta, &RectTransform::setSizeDelta, sizeDelta,
                       seconds);
}

Tween scale(Node& node, Vec3 to, float seconds) {
    return value(node, size(node), setSize(node), to, seconds);
}
Tween scale(Node& node, float to, float seconds) {
    return scale(node, Vec3{to, to, to}, seconds);
}
Tween scaleX(Node& node, float to, float seconds) {
    return axis(node, &Vec3::x, size(node), setSize(node), to, seconds);
}
Tween scaleY(Node& node, float to, float seconds) {
    return axis(node, &Vec3::y, size(node), setSize(node), to, seconds);
}

Tween rotate(Node& node, Vec3 degrees, float seconds, Turn turn) {
    if (turn == Turn::ByLocal) return start(&node, std::make_unique<TurnByMotion>(node, degrees), seconds);
    return start(&node, std::make_unique<TurnMotion>(node, degrees, false, turn == Turn::Shortest), seconds);
}
Tween rotateLocal(Node& node, Vec3 degrees, float seconds, Turn turn) {
    if (turn == Turn::ByLocal) return rotate(node, degrees, seconds, turn);
    return start(&node, std::make_unique<TurnMotion>(node, degrees, true, turn == Turn::Shortest), seconds);
}

Tween punchPosition(Node& node, Vec3 by, float seconds, int vibrato, float elasticity) {
    return start(&node,
                 std::make_unique<PunchMotion>(localPlace(node), setLocalPlace(node), by, seconds, vibrato,
                                               elasticity),
                 seconds);
}
Tween punchRotation(Node& node, Vec3 degrees, float seconds, int vibrato, float elasticity) {
    auto motion = std::make_unique<PunchMotion>([&node] { return node.localEuler(); },
                                                [&node](Vec3 to) { node.setLocalEuler(to); }, degrees,
                                                seconds, vibrato, elasticity);
    return start(&node, std::move(motion), seconds);
}
Tween punchScale(Node& node, Vec3 by, float seconds, int vibrato, float elasticity) {
    return start(&node,
                 std::make_unique<PunchMotion>(size(node), setSize(node), by, seconds, vibrato, elasticity),
                 seconds);
}
Tween shakePosition(Node& node, float seconds, float strength, int vibrato, float randomness) {
    return start(&node,
                 std::make_unique<ShakeMotion>(localPlace(node), setLocalPlace(node), seconds, strength,
                                               vibrato, randomness),
                 seconds);
}

Tween fade(Fadable& target, float alpha, float seconds) {
    auto motion = std::make_unique<ValueMotion<float>>([&target] { return target.alpha(); },
                                                       [&target](float to) { target.setAlpha(to); }, alpha);
    return start(dynamic_cast<const Referable*>(&target), std::move(motion), seconds);
}
Tween tint(Tintable& target, const Color& to, float seconds) {
    auto motion = std::make_unique<ValueMotion<Color>>(
        [&target] { return target.color(); }, [&target](const Color& now) { target.setColor(now); }, to);
    return start(dynamic_cast<const Referable*>(&target), std::move(motion), seconds);
}

template <class T>
Tween value(const Referable& owner, std::function<std::type_identity_t<T>()> get,
            std::function<void(std::type_identity_t<T>)> set, T to, float seconds) {
    return start(&owner, std::make_unique<ValueMotion<T>>(std::move(get), std::move(set), to), seconds);
}
template <class T>
Tween value(std::function<std::type_identity_t<T>()> get, std::function<void(std::type_identity_t<T>)> set,
            T to, float seconds) {
    return start(nullptr, std::make_unique<ValueMotion<T>>(std::move(get), std::move(set), to), seconds);
}

#define GLIDE_VALUE(T)                                                                                       \
    template Tween value<T>(const Referable&, std::function<T()>, std::function<void(T)>, T, float seconds); \
    template Tween value<T>(std::function<T()>, std::function<void(T)>, T, float seconds);
GLIDE_VALUE(float)
GLIDE_VALUE(double)
GLIDE_VALUE(int)
GLIDE_VALUE(std::int64_t)
GLIDE_VALUE(Vec2)
GLIDE_VALUE(Vec3)
GLIDE_VALUE(Color)
#undef GLIDE_VALUE

Tween call(float seconds, std::function<void()> then) {
    return repeat(seconds, 1, std::move(then));
}

Tween call(const Referable& owner, float seconds, std::function<void()> then) {
    return start(&owner, std::make_unique<CallMotion>(std::move(then)), seconds).unscaled();
}

Tween repeat(float interval, int count, std::function<void()> each) {
    return start(nullptr, std::make_unique<CallMotion>(std::move(each)), interval).loops(count).unscaled();
}

void killAll(const Referable& target, bool completeFirst) {
    for (const auto& run : TweenPlayer::current().withTarget(target)) Tween(run).kill(completeFirst);
}

void restartAll(const Referable& target) {
    for (const auto& run : TweenPlayer::current().withTarget(target)) run->restart();
}

}  // namespace engine::glide
