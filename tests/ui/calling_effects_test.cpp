/*
 * Checks effects that reach beyond their own node: sounds, player variables, sprite order,
 * animators, bound calls and a folding panel of buttons. Nodes are built from JSON, effects are
 * found by node name and played, and time is moved on in steps. Sounds and bells end up as text in
 * the session's shared Heard record, which the tests compare with an expected line. The fixture
 * for effects that need game services installs a small global provider and takes it away again at
 * the end.
 */
#include "effects/support.h"
#include "effects/variable_effects.h"
#include "engine/anim/animator.h"
#include "engine/base/type_builder.h"
#include "engine/draw/renderer.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/toggle.h"
#include "host/api/am.h"
#include "player/support.h"
#include "ui/api/audio.h"
#include "ui/api/base_lobby_button_controller.h"
#include "ui/types.h"

namespace Kestrova::Tillwick {
namespace {

// Tells what is played and stopped.
struct Speaker final : engine::Object, Sound::IAudioController {
    // Writes the clip name, a star if it loops, the sound limit and an @. So "reward-1@" is a clip
    // played once with a limit of -1, while "reward-@" from StopSound is a stop.
    void PlaySound(Sound::AudioIndex id, bool loop, float, int maxSoundsOverride) override {
        Say(std::string(engine::enumName(id)) + (loop ? "*" : "") + std::to_string(maxSoundsOverride) + "@");
    }
    void StopSound(Sound::AudioIndex id) override { Say(std::string(engine::enumName(id)) + "-@"); }
    void StopAllSounds() override {}
    void PlayMusic(Sound::AudioIndex, bool, bool, float) override {}
    void StopMusic() override {}
    engine::Task<void> LoadMusicFromAssetAsync(engine::AssetReference, Sound::AudioIndex,
                                               engine::CancelToken) override {
        return engine::doneTask();
    }
    void ReleaseSeasonalMusic() override {}
    bool IsSoundEnabled() const override { return true; }
    bool IsMusicEnabled() const override { return true; }
    void EnableSound() override {}
    void DisableSound() override {}
    void EnableMusic() override {}
    void DisableMusic() override {}
    void Mute() override {}
    void Unmute() override {}
    // Looks the record up through the current session, so the speaker needs no link to the
    // fixture, but a session must be current whenever a sound is played.
    static void Say(const std::string& what) { engine::Session::current().get<Heard>().add(what); }
};

// What effects ask the running game for.
struct Services final : IServiceProvider {
    // Answers by the exact interface type. The returned pointer shares an empty owner, so dropping
    // it deletes nothing, and the speaker and player must outlive whoever keeps it. Unknown types
    // give a null pointer.
    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override {
        engine::Object* found = nullptr;
        if (identifier.ServiceType == typeid(Sound::IAudioController)) found = &speaker;
        if (identifier.ServiceType == typeid(Player)) found = player;
        return {std::shared_ptr<void>(), found};
    }
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier&) override {
        return {};
    }
    Speaker speaker;
    // Stays null until a test sets it, and asking for the player gives null until then.
    Player* player = nullptr;
};

class CallingEffectsTest : public EffectsTest {
protected:
    // The UI types must be registered before a test builds JSON that names them. The provider is
    // set here in the body, when the services member already exists.
    CallingEffectsTest() {
        Marrowtap::registerUiTypes(session.get<engine::TypeRegistry>());
        AM::SetServices(&services);
    }
    // The body runs before the members are destroyed, so the global pointer is cleared while the
    // services are still there. Otherwise it would dangle into the next test.
    ~CallingEffectsTest() override { AM::SetServices(nullptr); }
    Services services;
};

TEST_F(CallingEffectsTest, PlaysAndStopsSounds) {
    build(R"({"name": "A", "SoundPlayEffect": {"_clipName": "reward", "delay": 0.2}})");
    find("A").Play();
    // The delay of 0.2 is heard as 2 after the @, as a step lasts a tenth of a second.
    EXPECT_EQ(hear(5), "reward-1@2");
    build(R"({"name": "A", "SoundPlayEffectLocation": {"_clipNameToPlay": "duck_sound", "isLooped": true,
        "_stopSounds": true, "_clipsToStop": ["purchase", "reward"]}})");
    find("A").Play();
    // Play by itself makes no sound for this effect; it acts with the next step. There the new
    // clip starts before the listed ones are stopped, in the order of the list.
    EXPECT_EQ(heard().text, "");
    EXPECT_EQ(hear(1), "duck_sound*1@1 purchase-@1 reward-@1");
}

TEST_F(CallingEffectsTest, ReadsAndWritesThePlayersVariables) {
    Game game(folder);
    services.player = &game.player;
    // The leading space in " True" is deliberate input: it must be stored unchanged and still be
    // read as true. Set writes after 0.1 and once more when its duration of 0.2 is over, so at
    // 0.3.
    build(
        R"({"name": "Set", "SetGlobalValueEffect": {"_key": "lamp", "_value": " True", "delay": 0.1,
        "duration": 0.2},
        "children": [{"name": "Lamp", "active": false}, {"name": "Show",
         "ActivateDeactivateEffectFromGlobalDataLocation": {"_transform": "Lamp", "_vakueKey": "lamp"}}]})");
    const engine::Node& lamp = *root->find("Lamp");
    find("Set").Play();
    find("Show").Play();
    // Set still waits for its delay, so Show finds no value and leaves the lamp off.
    EXPECT_FALSE(lamp.isActive());
    steps(1);
    find("Show").Play();
    EXPECT_TRUE(lamp.isActive());
    // Written once more at the end.
    game.player.SetVarSafe("lamp", "0");
    find("Show").Play();
    EXPECT_FALSE(lamp.isActive());
    steps(2);
    EXPECT_EQ(game.player.GetVar("lamp"), " True");
    // The variable reads as true again by now, yet rewinding does not apply it: the lamp stays as
    // the last Play left it.
    find("Show").Rewind();
    EXPECT_FALSE(lamp.isActive());
}

// Each case leaves its effect's JSON object open; the loop appends the order index, the renderer
// and the closing braces. The expected text holds four samples of layer and order, one step apart.
TEST_F(EffectsTest, DrawsThingsInFrontForAWhile) {
    const struct {
        const char *effect, *seen;
    } cases[] = {
        {R"("SetOrderEffect": {"delay": 0.1)", "Farm1 Farm9 Farm9 Farm9 "},
        {R"("SetOrderEffectAndTurn": {"delayBeforeTurnBack": 0.2)", "Farm9 Farm9 Farm1 Farm1 "},
        {R"("SetLayerEffectAndTurn": {"_sortingLayerName": "Sky", "delayBeforeTurnBack": 0.1)",
         "Sky9 Farm1 Farm1 Farm1 "},
        {R"("SetLayerEffectAndTurn": {"_sortingLayerName": "Sky")", "Farm1 Farm1 Farm1 Farm1 "},
    };
    for (const auto& [effect, expected] : cases) {
        build(R"({"name": "E", "SpriteRenderer": {"sortingLayer": "Farm", "sortingOrder": 1}, )" +
              std::string(effect) + R"(, "_orderIndex": 9, "_spriteRenderer": "E"}})");
        const auto& sprite = *root->get<engine::SpriteRenderer>();
        find("E").Play();
        std::string seen;
        for (int i = 0; i < 4; ++i) {
            // Sampled before the step, so the first entry is the state directly after Play.
            seen += sprite.sortingLayer() + std::to_string(sprite.sortingOrder()) + " ";
            steps(1);
        }
        EXPECT_EQ(seen, expected) << effect;
    }
}

TEST_F(EffectsTest, DrivesAnimators) {
    // The last entry ties the parameter "lit" to the clip "on", which is what lets the Bool effect
    // switch clips below.
    write("lamp",
          R"({"type": "AnimatorData", "clips": [{"name": "off", "length": 1}, {"name": "on", "length": 1}],
        "on": {"lit": "on"}})");
    build(R"({"name": "Lamp", "Animator": {"controller": "lamp"}, "children": [
        {"name": "Bool", "AnimatorBoolEffect": {"_animator": "Lamp", "_paramName": "lit", "_state": true}},
        {"name": "State", "AnimatorSetStateEffect": {"_animator": "Lamp", "_statename": "off",
        "_enableAnimator": true,
         "delay": 0.05, "duration": 0.3}},
        {"name": "Stop", "ActivateAnimatorEffect": {"_transform": "Lamp"}}]})");
    const auto& animator = *root->get<engine::Animator>();
    find("Bool").Play();
    EXPECT_EQ(animator.currentClip()->name, "on");
    find("Stop").Play();
    EXPECT_FALSE(animator.isEnabled());
    // The speed reaches the animator at once, although the delay of 0.05 has not passed and the
    // animator is still disabled. Enabling it and choosing the clip follow in the next step.
    find("State").Play(2.0f);
    EXPECT_EQ(animator.speed(), 2);
    steps(1);
    EXPECT_TRUE(animator.isEnabled());
    EXPECT_EQ(animator.currentClip()->name, "off");
    // On only for the time of the effect.
    steps(3);
    EXPECT_FALSE(animator.isEnabled());
}

// A bound call is written as node name, dot, method. In the record "Bell<0" is a rewind, "Bell-0"
// an interruption and "Bell0" a play.
TEST_F(EffectsTest, RunsBoundCallsAndReactsToSwitches) {
    build(
        R"({"name": "Root", "children": [{"name": "Bell", "Bell": {}}, {"name": "Event",
        "InvokeEventEffect": {
        "InvokedEvent": ["Bell.Rewind", "Bell.Interrupting"]}}, {"name": "In",
        "PlayOnEnableEffect": {"_effect": "Bell"}},
        {"name": "Out", "PlayOnEnableEffect": {"_effect": "Bell", "_onDisable": true}}]})");
    find("Event").Play();
    // The exchange empties the record, so that the checks below see only what the switches cause.
    EXPECT_EQ(std::exchange(heard().text, {}), "Bell<0 Bell-0");
    // In reacts to being enabled, so switching it off must stay silent. One bell then comes from
    // enabling In and one from disabling Out.
    root->find("In")->setActive(false);
    EXPECT_EQ(heard().text, "");
    root->find("In")->setActive(true);
    root->find("Out")->setActive(false);
    EXPECT_EQ(heard().text, "Bell0 Bell0");
}

// A lobby button that can ask for attention.
class TestButton final : public TillwickShared::Modules::UI::BaseLobbyButtonController {
    ENGINE_TYPE(TestButton, BaseLobbyButtonController)

public:
    // Gives the test a public way to raise the request from outside the controller.
    void Ask() { OnNeedUserReaction(); }
};
ENGINE_DESCRIBE(TestButton) {}

TEST_F(CallingEffectsTest, ATogglesPanelFoldsUpAndGlowsForItsButtons) {
    // Must come before the build, which looks up "TestButton" by name.
    session.get<engine::TypeRegistry>().add<TestButton>();
    build(R"({"name": "Root", "size": [100, 900], "children": [
        {"name": "Panel", "size": [100, 300], "children": [{"name": "A", "TestButton": {}}, {"name": "B",
        "TestButton": {}}]},
        {"name": "Toggle", "size": [10, 10], "Toggle": {}},
        {"name": "Up", "TranslateCurved": {"GetTransform": "Panel", "duration": 0.1}},
        {"name": "Down", "TranslateCurved": {"GetTransform": "Panel", "duration": 0.1}},
        {"name": "On", "Bell": {}}, {"name": "Off", "Bell": {}},
        {"name": "Glow", "BoolEffectVariants": {"_trueEffect": "On", "_falseEffect": "Off",
        "_interruptingStart": false}},
        {"name": "E", "ToggleDropdownEffect": {"_toggle": "Toggle", "_glowEffect": "Glow",
        "_hideUpEffect": "Up",
         "_dropDownEffect": "Down", "_panelRect": "Panel", "ButtonsHandler": "Panel"}}]})");
    auto& toggle = *root->find("Toggle")->get<engine::Toggle>();
    const engine::RectTransform& panel = *root->find("Panel")->rectangle();
    // The panel is 300 high, and a height of 300 means it is moved up by its whole size. That is
    // the folded state, which goes with the toggle being on.
    const auto height = [&] { return panel.anchoredPosition().y; };
    EXPECT_TRUE(toggle.isOn());
    EXPECT_EQ(height(), 300);
    steps(1);
    restart();
    root->find("Panel/A")->get<TestButton>()->Ask();
    EXPECT_EQ(hear(1), "On1");
    find("Down").Play(engine::Vec3{0, 1, 0}, true);
    toggle.setOn(false);
    EXPECT_EQ(hear(2), "Off2");
    EXPECT_EQ(height(), 1);
    toggle.setOn(true);
    // Nobody asked again: A's request still stands, so folding the panel brings the glow back. The
    // numbers run on from the restart: one step, then two, then the first of the next two makes 4.
    EXPECT_EQ(hear(2), "On4");
    EXPECT_EQ(height(), 300);

    // With a single button there is nothing to fold.
    root->find("Panel/B")->setActive(false);
    // E is played again after each change to B, and the toggle's state is checked after that. One
    // active button locks it, two release it.
    find("E").Play();
    EXPECT_FALSE(toggle.interactable());
    root->find("Panel/B")->setActive(true);
    find("E").Play();
    EXPECT_TRUE(toggle.interactable());
}

}  // namespace
}  // namespace Kestrova::Tillwick
