#pragma once

#include <vector>

#include "engine/base/enum.h"
#include "engine/base/random.h"
#include "engine/draw/graphic.h"
#include "engine/draw/sprite.h"

namespace engine {

ENGINE_ENUM(ParticleShape, int, Point,
            Circle,  // anywhere in it, flying outwards
            Box,     // anywhere in it, flying along its direction
            Edge)    // the outline of the node's rectangle

// Lets small pictures fly: confetti, stars, leaves, dust. On a canvas it is drawn in the order of the tree,
// in the world by its sorting layer. Sizes and speeds are in the node's units, so the same system is 100
// times as large on a canvas as in the world; ranges are two numbers, the lowest and the highest.
class ParticleSystem final : public Graphic {
    ENGINE_TYPE(ParticleSystem, Graphic)

public:
    // Starts anew; what still flies goes on.
    void play();
    // No new ones are sent out, here and in the systems below this node; those that fly finish.
    void stopEmitting();
    void clear();
    bool isPlaying() const { return isPlaying_; }
    // Playing, or something still flies.
    bool isAlive() const { return isPlaying_ || !particles_.empty(); }
    int count() const { return static_cast<int>(particles_.size()); }

    // For particles that start from now on.
    const Color& startColor() const { return startColor_; }
    void setStartColor(const Color& color) { startColor_ = color; }
    float emissionRate() const { return emissionRate_; }  // in a second
    void setEmissionRate(float rate) { emissionRate_ = rate; }
    Vec2 startLifetime() const { return startLifetime_; }  // in seconds
    void setStartLifetime(Vec2 range) { startLifetime_ = range; }
    void setStartLifetime(float seconds) { startLifetime_ = {seconds, seconds}; }

    const std::string& sortingLayer() const { return sortingLayer_; }
    void setSortingLayer(std::string layer) { sortingLayer_ = std::move(layer); }
    int sortingOrder() const { return sortingOrder_; }
    void setSortingOrder(int order) { sortingOrder_ = order; }

    void created() override;
    void enabled() override;
    void disabled() override;
    void update() override;

protected:
    void build(Mesh& mesh) override;

private:
    struct Particle {
        Vec2 position, velocity;
        float age, lifetime, size, angle, spin, flip, flipSpeed;
        Color color;
        int picture;
    };
    void emit(int count);
    void move(float seconds);
    // By chance, from this system's own row of numbers.
    float between(Vec2 range);
    std::size_t oneOf(std::size_t count);
    Vec2 edgePoint(float share) const;

    // What is sent out, and when.
    bool playsAtStart_ = true, loops_ = true;
    float duration_ = 5, emissionRate_ = 10;
    int burst_ = 0;  // at once, at the start of each round
    int limit_ = 1000;
    ParticleShape shape_ = ParticleShape::Point;
    Vec2 shapeSize_;
    // What each one is like at its start.
    std::vector<AssetPtr<Sprite>> sprites_;  // one of them, by chance; none: discs
    std::vector<Color> colors_;              // one of them, multiplied with the start colour
    Color startColor_;
    Vec2 startLifetime_{1, 1}, startSpeed_{1, 1}, startSize_{0.3f, 0.3f}, startAngle_, spin_;
    float direction_ = 90, spread_ = 0;  // degrees; 90 is up
    // What happens on the way.
    Vec2 gravity_;
    float drag_ = 0, sway_ = 0;
    bool flips_ = false;                               // turns over in the air, as paper does
    float endSize_ = 1, fadeIn_ = 0, fadeOut_ = 0.3f;  // shares of its life
    bool isAdded_ = false;                             // shines
    std::string sortingLayer_ = "Default";
    int sortingOrder_ = 0;

    std::vector<Particle> particles_;
    bool isPlaying_ = false;
    float time_ = 0, owed_ = 0;
    Random random_{0};
};

}  // namespace engine
