/*
 * Plays farm effects on small scenes written as JSON and looks at what they do to things and
 * figures. build writes a template, replaces the scene before it and starts the new one; the
 * effect under test is the one on the node E. The first test reads the state of a thing, the
 * others the animation, skin and timing of animated figures. Figures also listen to events that
 * the task containers share, so scenes must be destroyed and not merely forgotten.
 */
#include <gtest/gtest.h>

#include "engine/anim/ossa_view.h"
#include "engine/files/files.h"
#include "vistas/effects/ossa_sprite_effects.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm_world.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Vistas {
namespace {

class FarmEffectTest : public testing::Test {
protected:
    void write(const std::string& name, std::string_view json) {
        engine::files::makeFolder(folder / "shipped");
        engine::files::writeAll(folder / ("shipped/" + name + ".json"), json);
    }
    // In place of what was built before.
    engine::Node& build(const std::string& json) {
        // The scene before must go first, or its effects would still hear the shared events of the
        // task containers.
        if (root) root->destroy();
        // With a new name for each build, an earlier template can't be found in its place.
        const std::string name = "test" + std::to_string(++count);
        write(name, json);
        root = &engine::instantiate(*engine::findTemplate(name));
        // The new nodes get a step in which no time passes, so the delays of a case count from
        // Play.
        world.session.step(0);
        return *root;
    }
    Tillwick::BaseEffect& effect() { return *root->find("E")->get<Tillwick::BaseEffect>(); }

    TemporaryFolder folder;
    FarmWorld world{folder};
    engine::Ref<engine::Node> root;
    int count = 0;
};

TEST_F(FarmEffectTest, ShowsTheSavedStateOfAThing) {
    auto& content = engine::Node::create("Content").add<ContentController>();
    world.game.player.AddVistasSafe({"Pump", 2});
    // In "0022" the thing stands at 0 when played and after 0.2 seconds, and at 2 after 0.4 and
    // 0.6: delay and duration of 0.2 each have passed. A task or location that isn't there leaves
    // it at 0.
    const struct {
        const char* effect;
        std::string states;  // when it was played, and after each fifth of a second
    } cases[] = {
        {R"("RunIdleEffect": {"_location": "Yard", "_taskName": "Pump")", "22"},
        {R"("RunIdleEffect": {"_location": "Yard", "_taskName": "Pump", "delay": 0.2, "duration": 0.2)",
         "0022"},
        {R"("RunTransitionAnimationEffect": {"_location": "Yard", "_taskName": "Pump")", "22"},
        {R"("SetStateEffect": {"_location": "Yard", "_taskName": "Pump", "stateNum": 1)", "11"},
        {R"("SetStateEffect": {"_location": "Yard", "_taskName": "Mill", "stateNum": 1)", "00"},
        {R"("SetStateEffect": {"_location": "Wood", "_taskName": "Pump", "stateNum": 1)", "00"},
    };
    for (const auto& [data, states] : cases) {
        // The data of a case leaves its brace open; the end closes the effect, its node, the
        // children and the scene.
        build(
            R"({"name": "Yard", "LocationBehaviour": {"_id": "Yard", "_taskContainers": ["Pump"]},
            "children": [
            {"name": "Pump", "DefaultTaskContainer": {"_id": "Pump", "_states": ["A", "B", "C"]},
            "children": [
             {"from": "farm/state", "name": "A"}, {"from": "farm/state", "name": "B"},
             {"from": "farm/state", "name": "C"}]},
            {"name": "E", )" +
            std::string(data) + "}}]}");
        // The locations are given again for each scene, since those of the last one were destroyed
        // with it.
        content.SetLocations({root->get<LocationBehaviour>()});
        const auto& pump = *root->find("Pump")->get<DefaultTaskContainer>();
        EXPECT_TRUE(effect().IsValid(""));
        effect().Play();
        std::string seen;
        for (std::size_t i = 0; i < states.size(); ++i) {
            if (i > 0) world.session.step(0.2);
            seen += std::to_string(pump.CurStateIndex());
        }
        EXPECT_EQ(seen, states) << data;
    }
}

// A fox that walks for 2 seconds and sits for 1.
constexpr std::string_view fox = R"({"type": "OssaData", "bones": [{"name": "body"}],
    "skins": [{"name": "winter"}, {"name": "_3"}],
    "animations": [{"name": "walk", "length": 2}, {"name": "sit", "length": 1}]})";

class FigureTest : public FarmEffectTest {
protected:
    FigureTest() { write("fox", fox); }
    // The text of the effect comes with its last brace open, as above. Next, Sign and Pump stand
    // ready for the tests that need an effect at the end or a thing that changes.
    engine::OssaRenderer& buildFox(const std::string& effect) {
        build(R"({"name": "Yard", "children": [{"name": "Fox", "OssaRenderer": {"data": "fox"}},
            {"name": "Next", "DeactivateEffect": {"_transform": "Sign"}}, {"name": "Sign"},
            {"name": "Pump", "DefaultTaskContainer": {"_id": "Pump", "_states": ["A", "B"]}, "children": [
             {"from": "farm/state", "name": "A"}, {"from": "farm/state", "name": "B"}]},
            {"name": "E", )" +
              effect + "}}]}");
        return *root->find("Fox")->get<engine::OssaRenderer>();
    }
    static std::string lookOf(engine::OssaRenderer& figure) {
        const engine::OssaEntry* entry = figure.state()->current();
        return (entry ? entry->animation->name : "-") + " " + figure.skeleton()->skin();
    }
};

TEST_F(FigureTest, AnimationAndSkinFollowTheFarm) {
    world.game.player.AddVistasSafe({"Den", 3});
    world.game.player.SetVarSafe("mood", "sit");
    // Den is saved with 3 and so gives the skin "_3", while Nest isn't saved and takes its
    // default. The same goes for mood and luck. Pump stands at 0, for which [1, 0] gives 1, the
    // second animation, "sit".
    const struct {
        const char *effect, *look;
    } cases[] = {
        {R"("OssaSpritePlayEffect": {"animation_name": "walk", "_skin": "winter")", "walk winter"},
        {R"("OssaSpritePlayEffect": {"animation_name": "swim", "_skin": "summer")", "- default"},
        {R"("OssaSpritePlayEffectLocation": {"animation_name": "sit", "_skin": "winter",
        "_useCurrentSkin": true)",
         "sit default"},
        {R"("OssaSpritePlayEffectFromExistentTaskLocation": {"animation_name": "sit", "_taskID": "Den")",
         "sit _3"},
        {R"("OssaSpritePlayEffectFromExistentTaskLocation": {"animation_name": "sit", "_taskID": "Nest",
            "_defaultSkin": "winter")",
         "sit winter"},
        {R"("OssaSpritePlayEffectFromGlobalDataLocation": {"_animationKey": "mood",
        "_defaultAnimationValue": "walk")",
         "sit default"},
        {R"("OssaSpritePlayEffectFromGlobalDataLocation": {"_animationKey": "luck",
        "_defaultAnimationValue": "walk")",
         "walk default"},
        {R"("OssaTestRunDependenceEffect": {"animation_name": "walk", "_taskContainer": "Pump",
        "_stateChoises": [1, 0])",
         "sit default"},
        {R"("OssaTestRunDependenceEffect": {"animation_name": "walk", "_taskContainer": "Pump")",
         "walk default"},
    };
    for (const auto& [data, look] : cases) {
        engine::OssaRenderer& figure = buildFox(std::string(data) + R"(, "Effect": "Fox")");
        EXPECT_EQ(lookOf(figure), "- default");
        effect().Play();
        EXPECT_EQ(lookOf(figure), look) << data;
    }
}

TEST_F(FigureTest, AFigureStandsStillOnceAThingHasSettled) {
    for (const bool isLooped : {false, true}) {
        engine::OssaRenderer& figure =
            buildFox(R"("OssaSpritePlayEffect": {"Effect": "Fox", "animation_name": "walk", "isLooped": )" +
                     std::string(isLooped ? "true" : "false"));
        effect().Play();
        world.session.step(0.5);
        EXPECT_EQ(figure.meshInterval, 0);
        // The thing changes at 0.5 of the walk's 2 seconds: a walk that isn't looped jumps to its
        // end and gets the interval 1000, while a looped one goes on.
        root->find("Pump")->get<DefaultTaskContainer>()->SetState(1);
        EXPECT_EQ(figure.meshInterval, isLooped ? 0 : 1000);
        EXPECT_EQ(figure.state()->current()->time == 2, !isLooped);
        effect().Play();
        // Set back by hand, so that only the next event can have raised it. That event leaves the
        // time alone, which Play has put back to the beginning.
        figure.meshInterval = 0;
        DefaultTaskContainer::All().TaskCompleted.raise();
        EXPECT_EQ(figure.meshInterval, isLooped ? 0 : 1000);
        EXPECT_LT(figure.state()->current()->time, 2);
    }
    // One that is gone hears of nothing.
    root->destroy();
    // A listener left behind would be called for a figure that no longer exists.
    EXPECT_FALSE(DefaultTaskContainer::All().SetState.hasListeners());
}

TEST_F(FigureTest, TellsAnAnimationsEndAndHidesTheFigure) {
    for (const char* type : {"OssaSpritePlayEffect", "OssaSpritePlayEffectLocation"}) {
        engine::OssaRenderer& figure = buildFox(
            "\"" + std::string(type) + R"(": {"Effect": "Fox", "animation_name": "sit", "onComplete": "Next",
                "_delayDissable": 0.3, "duration": 1)");
        effect().Play();
        // "sit" lasts 1 second, so Next hides the sign between 0.9 and 1.1. The figure stays for
        // the delay of 0.3 more and is gone at 1.4.
        world.hand.wait(0.9);
        EXPECT_TRUE(root->find("Sign")->isActive()) << type;
        world.hand.wait(0.2);
        EXPECT_FALSE(root->find("Sign")->isActive()) << type;
        EXPECT_TRUE(figure.node().isActive());
        world.hand.wait(0.3);
        EXPECT_FALSE(figure.node().isActive());
    }
}

TEST_F(FigureTest, SeveralFiguresBeginTogether) {
    build(R"({"name": "Yard", "children": [{"name": "Fox", "OssaRenderer": {"data": "fox", "loop": false}},
        {"name": "Cub", "OssaRenderer": {"data": "fox"}}, {"name": "E", "RunAllSyncAnimationsEffect": {
         "_allSyncs": ["Fox", null, "Cub"], "_allSyncsAnims": ["walk", "sit", "sit"]}}]})");
    auto& fox = *root->find("Fox")->get<engine::OssaRenderer>();
    auto& cub = *root->find("Cub")->get<engine::OssaRenderer>();
    effect().Play();
    EXPECT_EQ(lookOf(fox) + ", " + lookOf(cub), "walk default, sit default");
    DefaultTaskContainer::All().SetState.raise();
    // Only the fox was made with loop off, so only it is put to its end.
    EXPECT_EQ(fox.meshInterval, 1000);
    EXPECT_EQ(fox.state()->current()->time, 2);
    EXPECT_EQ(cub.meshInterval, 0) << "it is one that goes on";
}

}  // namespace
}  // namespace Kestrova::Vistas
