/*
 * Plays an ant's trip as one sequence of turns and moves, built in full when the trip is set up,
 * while the waddle runs beside it every frame. Movement acts on the component's node, turning and
 * waddling on the body. Switching the node off ends the trip, because `disabled` kills the
 * sequence.
 */
#include "hud/boosters/ant_behaviour.h"

#include <cmath>

#include "engine/base/clock.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(AntBehaviourComponent) {
    FIELD(letterText);
    FIELD(letterGO);
    FIELD(_body);
}

void AntBehaviourComponent::SetAntToHisDestiny(engine::Vec3 start, const engine::Node& target,
                                               engine::Vec3 dyingPoint, float lifetime,
                                               const std::string& letter) {
    letterText->setText(letter);
    node().setPosition(start);
    // The letter starts at no size and grows during the first turn.
    letterGO->setLocalScale({0, 0, 1});

    // Shares of its life: it turns, goes there, gives the letter away and turns, and goes home.
    const float turn = 0.1f * lifetime, way = 0.4f * lifetime;
    // The goal is read once, so a target that moves later isn't followed. With a lifetime of 2
    // seconds the steps take 0.2, 0.8, 0.2 and 0.8.
    const engine::Vec3 goal = target.position();
    glide::scale(*letterGO, 1, turn);
    engine::Sequence life = glide::sequence();
    life.append([this, goal, turn] { Face(goal, turn); });
    life.appendWait(turn);
    life.append(glide::move(node(), goal, way).ease(engine::Ease::InOutSine));
    life.append([this, dyingPoint, turn] {
        glide::scale(*letterGO, 0, turn);
        Face(dyingPoint, turn);
    });
    life.appendWait(turn);
    life.append(glide::move(node(), dyingPoint, way).ease(engine::Ease::InSine));
    life.append([this] { node().setActive(false); });
    _life = life;
}

void AntBehaviourComponent::Face(engine::Vec3 point, float seconds) {
    const engine::Vec3 way = point - node().position();
    // Zero degrees points right: a way of (0, 1) gives 90, and no way at all gives 0.
    const float degrees = way.x == 0 && way.y == 0 ? 0 : std::atan2(way.y, way.x) * 180 / 3.14159265f;
    glide::rotate(*_body, {0, 0, degrees}, seconds);
}

// It waddles.
void AntBehaviourComponent::update() {
    _step += engine::Session::current().clock().deltaTime();
    // One sway takes about 0.17 seconds (2π / 38). Width and height change in opposite directions,
    // between 0.94 and 1.06.
    const float sway = std::sin(_step * 38) * 0.06f;
    _body->setLocalScale({1 + sway, 1 - sway, 1});
}

}  // namespace Kestrova::Tillwick
