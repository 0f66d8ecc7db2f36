/*
 * Plays single effects on a small scene and compares what becomes of their target with values
 * worked out for each tenth of a second. Most tests build the scene through one helper, play the
 * effect on the node "E" and read the node "Thing". Two tests run through tables of effects; the
 * others follow one or a few effects through delay, completion, interruption and replay. Bells and
 * handlers write into the fixture's shared text, which build clears, so a new scene starts with
 * nothing heard. Figures and materials must be written before the scene that names them is built.
 */
#include <functional>

#include "effects/activation_effects.h"
#include "effects/move_by_arc_effect.h"
#include "effects/move_by_curve_effect.h"
#include "effects/scale_effects.h"
#include "effects/support.h"
#include "engine/anim/ossa_view.h"
#include "engine/draw/image.h"
#include "engine/draw/material.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Tillwick {
namespace {

using testing::ElementsAre;
using Values = std::vector<double>;

// The node "Thing" beside the node "E" with the effect.
std::string with(const std::string& thing, const std::string& effect) {
    // Both texts are members of a JSON object, without its braces. They follow a comma, so neither
    // may be empty. "There" and "Here" are goals for moves, and "Bell" is a follow-up effect that
    // can be heard.
    return R"({"name": "Root", "children": [{"name": "Thing", )" + thing +
           R"(}, {"name": "There", "at": [40, 20]}, {"name": "Here", "at": [0, 10]}, {"name": "Bell",
           "Bell": {}},
           {"name": "E", )" +
           effect + "}]}";
}

// Whether the target is on: now, and after each tenth of a second.
TEST_F(EffectsTest, SwitchesNodesOnAndOff) {
    // The effects are left open at their end, since the loop adds the target and the closing
    // brace. Each mark is one look at the node, '#' for active: a delay of 0.2 and a duration of
    // 0.3 give "..###...", on from 0.2 until 0.5. Equal bounds of 0.2 take the chance out of the
    // random delay.
    const struct {
        const char *effect, *played, *interrupted, *rewound;
    } cases[] = {
        {R"("ActivateEffect": {"delay": 0.2)", "..######", "....", "."},
        {R"("ActivateEffect": {"delay": 0.2, "duration": 0.3)", "..###...", "....", "."},
        {R"("ActivateEffectLocation": {"delay": 0.2)", "..######", "..##", "."},
        {R"("DeactivateEffect": {"delay": 0.2, "duration": 0.3)", "#####...", "....", "#"},
        {R"("DeactivateEffectLocation": {"delay": 0.2)", "##......", "....", "#"},
        {R"("ActivateDeactivateEffectLocation": {"duration": 0.2, "_deactivateDelay": 0.3)", "#####...",
         "####", "."},
        {R"("ActivateDeactivateEffectLocation": {"duration": 0)", "########", "####", "."},
        {R"("RandomActivateEffect": {"_lowDelay": 0.2, "_highDelay": 0.2)", "..######", "..##", "."},
        {R"("ActivateDeactivateEffectFromGlobalDataLocation": {"_defaultValue": true, "duration": 0.2)",
         "..######", "..##", "."},
    };
    // The first mark is taken before any step, so eight marks cover 0.7 seconds.
    const auto look = [this](std::size_t count) {
        std::string seen;
        for (std::size_t i = 0; i < count; ++i) {
            if (i > 0) steps(1);
            seen += root->find("Thing")->isActive() ? '#' : '.';
        }
        return seen;
    };
    for (const auto& [effect, played, interrupted, rewound] : cases) {
        // Rewinding is expected to bring back the state before the play, so the same mark also
        // tells how the node starts.
        const std::string isOn = *rewound == '#' ? "true" : "false";
        const std::string data =
            with(R"("active": )" + isOn, std::string(effect) + R"(, "_transform": "Thing"})");
        build(data);
        find("E").Play();
        EXPECT_EQ(look(8), played) << effect;
        find("E").Rewind();
        EXPECT_EQ(look(1), rewound) << effect;
        // A fresh scene, so that nothing from the first play can show in the marks of the
        // interrupted one.
        build(data);
        find("E").Play();
        find("E").Interrupting();
        // Some effects drop the pending switch when they are interrupted and leave "....", others
        // still switch at 0.2 and leave "..##". An interrupted DeactivateEffect turns its node off
        // at once, without waiting for the 0.5 seconds.
        EXPECT_EQ(look(4), interrupted) << effect;
    }
}

// One value of the thing: when the effect was played, and after each tenth of a second.
TEST_F(EffectsTest, ChangesValuesOverTime) {
    // These getters use the component without checking for it, so the data of a case has to give
    // "Thing" the component that its getter reads.
    const auto alpha = [](const engine::Node& node) { return node.get<engine::Fadable>()->alpha(); };
    const auto red = [](const engine::Node& node) { return node.get<engine::Tintable>()->color().r; };
    const auto x = [](const engine::Node& node) { return node.position().x; };
    const auto size = [](const engine::Node& node) { return node.localScale().x; };
    // A swing to the other side reads as an angle just under 360, so 10 degrees back are 350 in
    // the punch case.
    const auto turn = [](const engine::Node& node) { return node.localEuler().z; };
    const auto width = [](const engine::Node& node) { return node.rectangle()->width(); };
    const auto hue = [](const engine::Node& node) {
        return node.get<engine::SpriteRenderer>()->ownMaterial().number("_Hue");
    };
    const auto brightness = [](const engine::Node& node) {
        return node.get<engine::SpriteRenderer>()->ownMaterial().number("_Brightness");
    };
    const auto gray = [](const engine::Node& node) {
        return node.get<engine::Image>()->material()->number("_Grayscale");
    };
    // Until an effect has set a property block the mesh counts as opaque. That is why its case
    // begins with 1 and falls to 0 only after the delay.
    const auto meshAlpha = [](const engine::Node& node) {
        const auto& block = node.get<engine::MeshRenderer>()->propertyBlock();
        return block ? block->color.a : 1;
    };
    const auto density = [](const engine::Node& node) {
        return node.get<engine::Image>()->pixelsPerUnitMultiplier();
    };
    const std::string image = R"("Image": {})", sprite = R"("SpriteRenderer": {})",
                      group = R"("CanvasGroup": {})", mesh = R"("MeshRenderer": {})",
                      node = R"("at": [10, 0])", box = R"("size": [10, 10])";
    // Many of the effects start fast and slow down, having done 1 - (1 - t) * (1 - t) of the way
    // at the share t of their time. Halfway that is 0.75, so an alpha from 0.5 to 1 reads 0.5 +
    // 0.5 * 0.75 = 0.875, rounded to 0.88. Linear ones read the plain half. A curve may overshoot:
    // its 1.5 at halfway turns a scale of 2 into 3. Incremental loops go on from the last end,
    // from 90 to 180 degrees.
    const struct {
        // In the two RectParamsTween cases, "ToStart" runs the width from _start_size_delta, 20,
        // to _end_size_delta, 60. Without it the width goes from 60 to 20.
        std::string thing, effect;
        std::function<float(const engine::Node&)> get;
        // One value right after Play and one for each step, so the length of the list decides how
        // long a case runs.
        Values values;
        // clang-format off
    } cases[] = {
        {group, R"("CanvasGroupOpacityTweenEffect": {"_canvasGroup": "Thing", "_targetAlpha": 1, "delay":
         0.1, "duration": 0.2})", alpha, {0, 0, 0.5, 1, 1}},
        {group, R"("CanvasGroupOpacityTweenEffect": {"_canvasGroup": "Thing", "_targetAlpha": 1, "isLooped":
         true, "loopType": "Yoyo", "duration": 0.2})", alpha, {0, 0.5, 1, 0.5, 0, 0.5}},
        {group, R"("CanvasGroupParams": {"_canvasGroup": "Thing", "_alpha": 0.25})", alpha, {0.25, 0.25}},
        {group, R"("CanvasGroupParams": {"_canvasGroup": "Thing", "_alpha": 0, "duration": 0.2})", alpha,
         {1, 0.25, 0}},
        {image, R"("ImageBlinkEffect": {"_image": "Thing", "delay": 0.1, "duration": 0.4})", alpha, {0, 0,
         0, 0.5, 1, 0.5, 0, 0}},
        {image, R"("ImageOpacityTweenEffect": {"m_Image": "Thing", "From": 1, "End": 0.5, "duration":
         0.2})", alpha, {1, 0.75, 0.5, 0.5}},
        {image, R"("ImageColorTweenEffect": {"m_Image": "Thing", "End": "#000000", "duration": 0.2})", red,
         {1, 0.5, 0}},
        {image, R"("ImageColorTweenEffect": {"m_Image": "Thing", "End": "#000000", "delay": 1})", red, {0,
         0}},
        {mesh, R"("MeshOpacityTweenEffect": {"_meshRenderer": "Thing", "_endValue": 1, "delay": 0.1,
         "duration": 0.2})", meshAlpha, {1, 0, 0.75, 1}},
        {sprite, R"("SpriteOpacityTweenEffect": {"_renderer": "Thing", "_useOriginalOpacity": false,
         "_startValue": 0.5, "_endValue": 1, "duration": 0.2})", alpha, {0.5, 0.88, 1}},
        {sprite, R"("SpriteOpacityTweenGroupEffect": {"_renderers": [null, "Thing"], "delay": 0.1})", alpha,
         {1, 0, 0}},
        {sprite, R"("HSBColorShaderEffect": {"_renderer": "Thing", "_toHue": 90})", hue, {0.25}},
        {sprite, R"("HSBColorShaderEffect": {"_renderer": "Thing", "_toBrightness": 20, "duration": 0.2})",
         brightness, {0, 1.15, 1.2}},
        {R"("Image": {"material": "gray"})", R"("ShaderFloatEffect": {"_image": "Thing", "_floatName":
         "_Grayscale", "delay": 0.1, "duration": 0.2})", gray, {0, 0, 0.75, 1}},
        {node, R"("TransformMoveEffect": {"RectToMove": "Thing", "FromRect": "Here", "MoveToRect": "There",
         "EaseOrCurve": true, "delay": 0.1, "duration": 0.2})", x, {0, 0, 20, 40, 40}},
        {node, R"("TransformMoveEffect": {"RectToMove": "Thing", "MoveToRect": "There"})", x, {40}},
        {node, R"("PunchRectTransitionMove": {"RectToMove": "Thing", "MoveToRect": "There", "FromRect":
         "Here", "EaseOrCurve": true, "EaseType": "OutQuad", "duration": 0.4})", x, {10, 10, -5.91, 10,
         8.23, 0}},
        {box, R"("TranslateCurved": {"GetTransform": "Thing", "ToMove": [80, 0, 0], "duration": 0.2})", x,
         {0, 60, 80}},
        {node, R"("ScaleTweenEffect": {"_transform": "Thing", "ToScale": [2, 2, 2], "duration": 0.2})",
         size, {1, 0, 1, 2, 2}},
        {node, R"("ScaleCurveEffect": {"_transform": "Thing", "ToScale": [2, 2, 2], "duration": 0.2,
         "curve": [[0, 0], [0.5, 1.5], [1, 1]]})", size, {1, 0, 3, 2}},
        {node, R"("RotateEffect": {"RotationTransform": "Thing", "ToRotateVector": [0, 0, 90], "duration":
         0.2, "isLooped": true, "loopType": "Incremental"})", turn, {0, 45, 90, 135, 180}},
        {node, R"("RotateEffect": {"RotationTransform": "Thing", "ToRotateVector": [0, 0, 270], "duration":
         0.3})", turn, {0, 90, 180, 270, 270}},
        {node, R"("RotateCurved": {"GetTransform": "Thing", "ToRotate": [0, 0, 90], "duration": 0.2,
         "curve": [[0, 0], [1, 1]]})", turn, {0, 0, 0, 67.5, 90, 0}},
        {node, R"("PunchTweenRotate": {"GetTransform": "Thing", "ToRotate": [0, 0, 40], "vibrato": 1,
         "duration": 0.4})", turn, {0, 30, 0, 350, 0}},
        {box, R"("RectParamsTween": {"_getRect": "Thing", "_start_size_delta": [20, 0], "_end_size_delta":
         [60, 0], "CurrentFlow": "ToStart", "duration": 0.2})", width, {20, 40, 60, 60}},
        {box, R"("RectParamsTween": {"_getRect": "Thing", "_start_size_delta": [20, 0], "_end_size_delta":
         [60, 0], "delay": 0.1, "duration": 0.2})", width, {10, 60, 40, 20}},
        {image, R"("size": [128, 10], "PixelDensityFromSizeEffect": {"_image": "Thing"})", density, {0.56}},
        // clang-format on
    };
    // The shader case names this material, so the file has to exist before its scene is built.
    write("materials/gray", R"({"_Grayscale": 0})");
    for (const auto& [thing, effect, get, values] : cases) {
        build(with(thing, effect));
        find("E").Play();
        // Looked up anew for each case, because build destroys the scene before it.
        const engine::Node& target = *root->find("Thing");
        EXPECT_EQ(watch(static_cast<int>(values.size()) - 1, [&] { return get(target); }), values) << effect;
    }
}

TEST_F(EffectsTest, PlayingAMoveAgainOnItsWayJumpsToTheEnd) {
    build(with(R"("at": [10, 0])", R"("RectTransitionMove": {"RectToMove": "Thing", "MoveToRect": "There",
        "EaseOrCurve": true, "duration": 0.4})"));
    const auto x = [this] { return root->find("Thing")->position().x; };
    find("E").Play();
    listen(find("E"), "end");
    // The way from 10 to 40 in 0.4 seconds makes 7.5 a step.
    EXPECT_EQ(watch(2, x), (Values{10, 17.5, 25}));
    find("E").Play();
    // The first value is read before any step, so the jump happens within Play itself.
    EXPECT_EQ(watch(1, x), (Values{40, 40}));
    // The completion keeps the time of the first play, 0.4. Six steps have passed by now, enough
    // for the second play as well, due at 0.2 + 0.4, but the handler is heard only once.
    EXPECT_EQ(hear(3), "end4");
}

// A figure with one animation of 0.4 seconds.
constexpr std::string_view fox = R"({"type": "OssaData", "bones": [{"name": "body"}],
    "slots": [{"name": "torso", "bone": "body"}], "skins": [{"name": "winter"}],
    "animations": [{"name": "jump", "length": 0.4}]})";

TEST_F(EffectsTest, PlaysFiguresOnCanvases) {
    write("fox", fox);
    const std::string figure = R"("size": [10, 10], "OssaGraphic": {"data": "fox"})";
    build(
        with(figure,
             R"("OssaPlayEffect": {"Effect": "Thing", "animation_name": "jump", "delay": 0.05, "duration": 1,
        "_delayDissable": 0.2, "onCompleteEffect": "Bell", "autostart": true})"));
    const engine::Node& thing = *root->find("Thing");
    // The data does not switch the figure off, so the effect has done it by the time the scene has
    // started.
    EXPECT_FALSE(thing.isActive());
    EXPECT_TRUE(find("E").IsValid(""));
    find("E").Play();
    listen(find("E"), "end");
    steps(1);
    EXPECT_TRUE(thing.isActive());
    // The duration of 1 has been replaced by the length of the animation.
    EXPECT_EQ(find("E").Duration(), 0.4f);
    EXPECT_EQ(hear(4), "Bell4");
    // The animation is over, but the figure stays for the time of _delayDissable.
    EXPECT_TRUE(thing.isActive());
    // The follow-up effect rang at the end of the animation, while the completion still counts the
    // duration from the data: 0.05 + 1 falls into the eleventh step.
    EXPECT_EQ(hear(8), "end11");
    EXPECT_FALSE(thing.isActive());

    build(with(figure, R"("OssaUIPlayEffect": {"Effect": "Thing", "animation_name": "jump", "useSkin": true,
        "skin_name": "winter", "delay": 0.05, "isLooped": true, "onComplete": "Bell"})"));
    find("E").Play();
    // A looped animation rings the follow-up at the end of each round, 0.4 seconds apart.
    EXPECT_EQ(hear(10), "Bell4 Bell8");
    const auto& graphic = *root->find("Thing")->get<engine::OssaGraphic>();
    EXPECT_EQ(graphic.skeleton()->skin(), "winter");

    build(with(figure, R"("OssaUISpeedEffect": {"Effect": "Thing", "animation_speed": 3, "delay": 0.05})"));
    // The state belongs to the figure of this scene, so it can be fetched only after build.
    auto& state = *root->find("Thing")->get<engine::OssaGraphic>()->state();
    find("E").Play(2.0f);
    // A speed that is passed in applies at once, without the delay. The plain Play takes the 3
    // from the data and applies it with the next step, after the 0.05 seconds.
    EXPECT_EQ(state.timeScale, 2);
    find("E").Play();
    EXPECT_EQ(watch(2, [&] { return state.timeScale; }), (Values{2, 3, 3}));
    EXPECT_EQ(logged, std::vector<std::string>());
}

TEST_F(EffectsTest, FadesFigures) {
    write("fox", fox);
    // Without any times the second case reaches its alpha and rings before time moves on. The
    // third fades in over 0.2 seconds and starts to fade out at 0.6 - 0.2 = 0.4, so that alpha is
    // 0 when the bell rings at 0.6.
    const struct {
        const char* effect;
        Values alphas;
        const char* heard;
    } cases[] = {
        {R"("OssaColorEffect": {"animationScript": "Thing", "_fromAlpha": 0.5, "_toAlpha": 1, "delay": 0.1,
            "duration": 0.2, "onCompleteAction": "Bell"})",
         {0.5, 0.5, 0.88, 1},
         "Bell3"},
        {R"("OssaColorEffect": {"animationScript": "Thing", "onCompleteAction": "Bell"})", {0, 0}, "Bell0"},
        {R"("OssaPlayFadeEffect": {"animationScript": "Thing", "fadeOutTime": 0.2, "fadeInTime": 0.2,
        "duration": 0.6,
            "_deactivateOnComplete": true, "onCompleteAction": "Bell"})",
         {0, 0.75, 1, 1, 1, 0.25, 0},
         "Bell6"},
    };
    for (const auto& [effect, alphas, expected] : cases) {
        build(with(R"("OssaRenderer": {"data": "fox"})", effect));
        const auto& figure = *root->find("Thing")->get<engine::OssaRenderer>();
        find("E").Play();
        EXPECT_EQ(watch(static_cast<int>(alphas.size()) - 1, [&] { return figure.skeleton()->color.a; }),
                  alphas);
        // Read directly, since watch has already made the steps.
        EXPECT_EQ(heard().text, expected);
    }
    // Only the last case sets _deactivateOnComplete, so it has to stay the last one for this
    // check.
    EXPECT_FALSE(root->find("Thing")->isActive());
}

TEST_F(EffectsTest, FliesOnAnArcBetweenMovingAnchors) {
    build(
        R"({"name": "Root", "children": [{"name": "Coin"}, {"name": "From", "at": [10, 0]}, {"name": "To",
        "at": [50, 0]},
        {"name": "Bell", "Bell": {}}, {"name": "E", "MoveByArcEffect": {"_transform": "Coin",
        "_origin": "From",
         "_target": "To", "_middle": [30, 40, 5], "_startScale": [0, 0, 0], "_endEulerAngle": [0, 0, 180],
         "_onCompleteEffect": "Bell", "delayDissable": 0.2, "disableOnComplete": true}}]})");
    const engine::Node& coin = *root->find("Coin");
    EXPECT_FALSE(coin.isActive());
    // A delay of 0.1 and a duration of 0.4, so the flight ends at 0.5.
    find("E").Play(0.1f, 0.4f);
    listen(find("E"), "end");
    EXPECT_EQ(coin.position(), (engine::Vec3{10, 0, 0}));
    steps(3);
    // After 0.3 seconds half of the flight is done. A quadratic curve with _middle as its control
    // point gives 0.25 * 10 + 0.5 * 30 + 0.25 * 50 = 30 for x and 0.5 * 40 = 20 for y. The 5 that
    // _middle has for z leaves no trace.
    EXPECT_EQ(coin.position(), (engine::Vec3{30, 20, 0}));
    EXPECT_EQ(coin.localScale().x, 0.5f);
    EXPECT_NEAR(coin.localEuler().z, 90, 0.01);
    // Moved during the flight: the coin has to land where the anchor is by then, not where it was
    // at the start.
    root->find("To")->setPosition({90, 0, 0});
    // The bell marks the arrival at 0.1 + 0.4. The completion waits for another 0.2, the
    // delayDissable, and the coin is gone by then.
    EXPECT_EQ(hear(4), "Bell5 end7");
    EXPECT_EQ(coin.position(), (engine::Vec3{90, 0, 0}));
    EXPECT_FALSE(coin.isActive());
    // An interrupted flight never ends.
    restart();
    find("E").Play();
    listen(find("E"), "end");
    steps(2);
    find("E").Interrupting();
    // The interruption is handed on to the follow-up effect, which is why "Bell-2" is heard.
    EXPECT_EQ(hear(8), "Bell-2");
}

TEST_F(EffectsTest, GoesOnACurveAndComesBack) {
    build(
        R"({"name": "Root", "children": [{"name": "Cart"}, {"name": "Barn"}, {"name": "Well", "at": [100,
        100]},
        {"name": "Start", "Bell": {}}, {"name": "End", "Bell": {}}, {"name": "E", "MoveByCurveEffect": {
         "startAnchor": "Barn", "endAnchor": "Well", "Target": "Cart", "StartEffect": "Start",
         "EndEffect": "End",
         "startScale": [1, 1, 1], "endScale": [2, 2, 2], "delay": 0.05, "duration": 0.2,
         "forwardBackDelay": 0.35,
         "disableObjectOnEnd": true}}]})");
    auto& effect = find<MoveByCurveEffect>("E");
    const engine::Node& cart = *root->find("Cart");
    EXPECT_FALSE(cart.isActive());
    std::vector<engine::Vec2> way;
    effect.PlayForwardAndBack();
    // The step comes before the reading, so the first entry is the place after 0.1 seconds.
    for (int i = 0; i < 9; ++i) steps(1), way.push_back(cart.position().xy());
    // Halfway the cart has done 75 of x but only 25 of y, so its path bends. The way back passes
    // the same corner and not its mirror image.
    const engine::Vec2 barn, well{100, 100}, corner{75, 25};
    EXPECT_THAT(way, ElementsAre(barn, corner, well, well, well, well, corner, barn, barn));
    // Both effects ring for each direction: there from 1 to 3, back from 6 to 8.
    EXPECT_EQ(std::exchange(heard().text, {}), "Start1 End3 Start6 End8");
    EXPECT_FALSE(cart.isActive());

    effect.PlayForwardAndBack();
    steps(3);
    // The cart has just reached the well. Interrupted there, it disappears at once and must not
    // set out on the return that was still to come.
    effect.Interrupting();
    EXPECT_FALSE(cart.isActive());
    heard().text.clear();
    EXPECT_EQ(hear(10), "");
}

TEST_F(EffectsTest, StartsParticlesInARow) {
    // Systems that played on their own could not be told from those that the effect has started.
    const std::string system = R"("ParticleSystem": {"playsAtStart": false})";
    const auto starts = [&](const std::string& data) {
        build(R"({"name": "E", "ParticleArrayEffect": {"Effects": ["A", "B", "C"], )" + data +
              R"(}, "children": [
            {"name": "A", )" +
              system + R"(}, {"name": "B", )" + system + R"(}, {"name": "C", )" + system + "}]}");
        find("E").Play();
        listen(find("E"), "end");
        std::string order;
        for (int i = 0; i < 8; ++i) {
            steps(1);
            for (const char* name : {"A", "B", "C"}) {
                auto& particles = find<engine::ParticleSystem>(name);
                // A start is noted with its step, then the system is stopped, so it shows up again
                // only when the effect starts it anew.
                if (particles.isPlaying()) order += name + std::to_string(i + 1) + " ";
                particles.stopEmitting();
            }
        }
        // What was heard goes to the end whatever its time, so "end2" may stand behind "B8".
        return order + heard().text;
    };
    EXPECT_EQ(starts(R"("delay": 0.1)"), "A2 B2 C3 end4");
    EXPECT_EQ(starts(R"("Direction": "Backward")"), "B2 C2 A3 end2");
    EXPECT_EQ(starts(R"("isLooped": true)"), "A2 B2 C3 A4 B4 C5 A6 B6 C7 A8 B8 end2");
}

}  // namespace
}  // namespace Kestrova::Tillwick
