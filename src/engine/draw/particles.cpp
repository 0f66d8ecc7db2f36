/*
 * Moves a swarm of particles and turns it into a mesh. play starts a round with a burst; each
 * update then moves what flies, drops what is too old and sends out what the rate has earned
 * since. build only reads the particles and draws each as a disc or a turned picture. All chance
 * comes from one generator, so adding, removing or reordering a draw changes how every later
 * particle looks.
 */
#include "engine/draw/particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/scene_view.h"
#include "engine/draw/screen.h"
#include "engine/scene/node.h"

namespace engine {
namespace {

constexpr float turn = 2 * std::numbers::pi_v<float>;

Vec2 direction(float degrees) {
    return {std::cos(degrees * turn / 360), std::sin(degrees * turn / 360)};
}

}  // namespace

ENGINE_DESCRIBE(ParticleSystem) {
    FIELD_AS(playsAtStart_, "playsAtStart");
    FIELD_AS(loops_, "loops");
    FIELD_AS(duration_, "duration");
    FIELD_AS(emissionRate_, "emissionRate");
    FIELD_AS(burst_, "burst");
    FIELD_AS(limit_, "limit");
    FIELD_AS(shape_, "shape");
    FIELD_AS(shapeSize_, "shapeSize");
    FIELD_AS(sprites_, "sprites");
    FIELD_AS(colors_, "colors");
    FIELD_AS(startColor_, "startColor");
    FIELD_AS(startLifetime_, "startLifetime");
    FIELD_AS(startSpeed_, "startSpeed");
    FIELD_AS(startSize_, "startSize");
    FIELD_AS(startAngle_, "startAngle");
    FIELD_AS(spin_, "spin");
    FIELD_AS(direction_, "direction");
    FIELD_AS(spread_, "spread");
    FIELD_AS(gravity_, "gravity");
    FIELD_AS(drag_, "drag");
    FIELD_AS(sway_, "sway");
    FIELD_AS(flips_, "flips");
    FIELD_AS(endSize_, "endSize");
    FIELD_AS(fadeIn_, "fadeIn");
    FIELD_AS(fadeOut_, "fadeOut");
    FIELD_AS(isAdded_, "shines");
    FIELD_AS(sortingLayer_, "sortingLayer");
    FIELD_AS(sortingOrder_, "sortingOrder");
}

float ParticleSystem::between(Vec2 range) {
    return random_.range(range.x, range.y);
}

void ParticleSystem::created() {
    setTakesTouches(false);
    // Its own row of numbers: the same scene looks the same each time, but no two systems do.
    random_ = Random(SceneView::current().nextSeed());
}

void ParticleSystem::enabled() {
    Graphic::enabled();
    Screen::current();
    SceneView::current().add(*this);
    if (playsAtStart_) play();
}

void ParticleSystem::disabled() {
    SceneView::current().remove(*this);
    // Nothing is kept for later: enabled again, the system starts from nothing, and only if it
    // plays at its start.
    isPlaying_ = false;
    clear();
}

void ParticleSystem::play() {
    isPlaying_ = true;
    time_ = owed_ = 0;
    emit(burst_);
}

void ParticleSystem::stopEmitting() {
    for (ParticleSystem* system : node().getAllInChildren<ParticleSystem>(true)) system->isPlaying_ = false;
}

void ParticleSystem::clear() {
    particles_.clear();
    markChanged();
}

void ParticleSystem::update() {
    // Leaves early without marking a change, so an idle system isn't built again.
    if (!isAlive()) return;
    const float seconds = Session::current().clock().deltaTime();
    // Before anything is sent out, so new particles are first drawn where they started, with age
    // 0.
    move(seconds);
    if (!isPlaying_) return;
    time_ += seconds;
    owed_ += emissionRate_ * seconds;
    // Fractions carry over. At 10 a second and 0.016 seconds an update, 0.16 is owed each time:
    // the seventh update reaches 1.12, sends one and keeps 0.12.
    const float whole = std::floor(owed_);
    owed_ -= whole;
    // Limited while still a float, since a huge rate or a long pause could give a number no int
    // holds.
    emit(static_cast<int>(std::min(whole, static_cast<float>(limit_))));
    if (time_ < duration_) return;
    if (loops_) {
        time_ = 0;
        emit(burst_);
    } else {
        // Those still flying keep isAlive true, so they go on moving until the last is gone.
        isPlaying_ = false;
    }
}

void ParticleSystem::emit(int count) {
    // At the limit the rest are dropped, not put off.
    for (int i = 0; i < count && this->count() < limit_; ++i) {
        Particle particle{};
        // Half the spread to either side: 90 with a spread of 40 gives 70 to 110.
        float angle = direction_ + between({-0.5f, 0.5f}) * spread_;
        if (shape_ == ParticleShape::Circle) {
            const float place = between({0, 360});
            // The root spreads them evenly over the area. Half the radius encloses a quarter of
            // it, and a quarter of the draws, those below 0.25, land there; without the root they
            // would crowd in the middle.
            particle.position = engine::direction(place) * (std::sqrt(between({0, 1})) * shapeSize_.x / 2);
            angle = place;
        } else if (shape_ == ParticleShape::Box) {
            particle.position = {between({-0.5f, 0.5f}) * shapeSize_.x,
                                 between({-0.5f, 0.5f}) * shapeSize_.y};
        } else if (shape_ == ParticleShape::Edge) {
            particle.position = edgePoint(between({0, 1}));
        }
        particle.velocity = engine::direction(angle) * between(startSpeed_);
        // build divides by the lifetime, so it mustn't be 0.
        particle.lifetime = std::max(0.01f, between(startLifetime_));
        particle.size = between(startSize_);
        particle.angle = between(startAngle_);
        particle.spin = between(spin_);
        // In radians, unlike angle and spin, which are in degrees. Starting anywhere in the turn
        // keeps the particles out of step.
        particle.flip = between({0, turn});
        particle.flipSpeed = between({6, 12});
        particle.color = startColor_;
        if (!colors_.empty()) particle.color = particle.color * colors_[oneOf(colors_.size())];
        if (!sprites_.empty()) particle.picture = static_cast<int>(oneOf(sprites_.size()));
        particles_.push_back(particle);
    }
    markChanged();
}

// The draw may touch the upper end, which would be one past the last. count must be at least 1, as
// 0 - 1 wraps around.
std::size_t ParticleSystem::oneOf(std::size_t count) {
    return std::min(count - 1, static_cast<std::size_t>(between({0, static_cast<float>(count)})));
}

// Walks the outline from the rectangle's origin, taking off each side it passes. For 4 by 2 and
// share 0.5, 6 of 12 are walked: 4 and 2 come off, and 0 is left at the corner opposite the start.
Vec2 ParticleSystem::edgePoint(float share) const {
    const Rect rect = this->rect();
    float along = share * 2 * (rect.width + rect.height);
    if (along < rect.width) return {rect.x + along, rect.y};
    along -= rect.width;
    if (along < rect.height) return {rect.max().x, rect.y + along};
    along -= rect.height;
    if (along < rect.width) return {rect.max().x - along, rect.max().y};
    return {rect.x, rect.max().y - (along - rect.width)};
}

void ParticleSystem::move(float seconds) {
    // An exponential slows equally in one long step or two half ones. A drag of 1 keeps about 37%
    // of the speed after a second.
    const float kept = std::exp(-drag_ * seconds);
    for (Particle& particle : particles_) {
        particle.age += seconds;
        particle.velocity = (particle.velocity + gravity_ * seconds) * kept;
        particle.position += particle.velocity * seconds;
        particle.angle += particle.spin * seconds;
        particle.flip += particle.flipSpeed * seconds;
    }
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    markChanged();
}

void ParticleSystem::build(Mesh& mesh) {
    for (const Particle& particle : particles_) {
        const float life = particle.age / particle.lifetime;
        float alpha = 1;
        // Both are shares of life: with fadeIn_ 0.2, life 0.1 gives alpha 0.5; with fadeOut_ 0.3,
        // so does life 0.85. Where they overlap the lower wins.
        if (fadeIn_ > 0) alpha = std::min(alpha, life / fadeIn_);
        if (fadeOut_ > 0) alpha = std::min(alpha, (1 - life) / fadeOut_);
        const Color color = particle.color.withAlpha(particle.color.a * std::clamp(alpha, 0.f, 1.f));
        // From full size to endSize_ times it: 0.5 gives 0.75 at half its life.
        const float size = particle.size * (1 + (endSize_ - 1) * life);
        Vec2 place = particle.position;
        // Only the drawn place sways; the position stays free of it, so the swing never adds up.
        place.x += sway_ * std::sin(particle.flip * 0.4f);

        const Sprite* sprite =
            sprites_.empty() ? nullptr : sprites_[static_cast<std::size_t>(particle.picture)].get();
        if (!sprite) {
            mesh.use(nullptr, Mesh::Tint::Color, isAdded_);
            mesh.addDisc(place, size / 2, color);
            continue;
        }
        const Vec2 pixels = sprite->part().size();
        // The longer side gets the particle's size: 200 by 100 pixels at size 1 give halves of 0.5
        // and 0.25. At least 1 avoids dividing by 0.
        const float longest = std::max({pixels.x, pixels.y, 1.f});
        Vec2 half = pixels / longest * (size / 2);
        // Paper that turns over shows its edge, and its darker back.
        Color shown = color;
        if (flips_) {
            const float side = std::cos(particle.flip);
            // Seen from the edge it keeps a quarter of its height, or it would vanish for a
            // moment.
            half.y *= std::max(0.25f, std::abs(side));
            if (side < 0) shown = {color.r * 0.8f, color.g * 0.8f, color.b * 0.8f, color.a};
        }
        const Vec2 right = engine::direction(particle.angle), up{-right.y, right.x};
        const Vec2 x = right * half.x, y = up * half.y;
        mesh.use(sprite->texture(), Mesh::Tint::Color, isAdded_);
        mesh.addQuad({place - x - y, place - x + y, place + x + y, place + x - y}, sprite->uv(), shown);
    }
}

}  // namespace engine
