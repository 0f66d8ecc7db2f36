/*
 * Checks how effects complete, loop, get interrupted and drive one another, mostly with Bells,
 * which write their name and the tenth of a second into one shared text. A test builds a scene
 * from JSON, plays an effect, adds a handler with listen and compares the text that hear returns
 * after so many steps. So "A0 A-2 A<2 end5" reads: A played at 0, was interrupted and rewound at
 * 0.2, and a completion came at 0.5.
 */
#include "effects/bool_effect_variants.h"
#include "effects/compositor_effects.h"
#include "effects/support.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(EffectsTest, CompletesAfterDelayAndDurationWhateverBecomesOfIt) {
    build(R"({"name": "A", "Bell": {"delay": 0.2, "duration": 0.3}})");
    auto& bell = find("A");
    bell.Play();
    listen(bell, "end");
    // Delay and duration add up, 0.2 + 0.3, hence "end5".
    EXPECT_EQ(hear(6), "A0 end5");

    // Two plays: the first completion takes the handlers of both, and drops one that is added meanwhile.
    restart();
    bell.Play();
    steps(2);
    bell.Play(false);
    bell.OnCompleteAction().Add([&] {
        heard().add("end");
        listen(bell, "lost");
    });
    // Ten steps have passed since the restart, beyond the 0.2 + 0.5 at which the second play would
    // be due, and still neither a second "end" nor "lost" is heard.
    EXPECT_EQ(hear(8), "A0 end5");

    restart();
    bell.Play();
    listen(bell, "end");
    bell.Interrupting();
    // The handler touches only the fixture, so it can run after the node is gone.
    root->destroy();
    EXPECT_EQ(hear(8), "A0 A-0 end5");
}

TEST_F(EffectsTest, AllEffectsCompleteButAFew) {
    std::string silent;
    const auto& types = session.get<engine::TypeRegistry>();
    for (const engine::TypeInfo* type : types.derivedFrom(BaseEffect::staticType())) {
        // The effects play on a bare node, with no data and no targets set.
        auto& effect = dynamic_cast<BaseEffect&>(engine::Node::create("Effect").add(*type));
        effect.SetDuration(0.1f);
        effect.Play();
        bool isComplete = false;
        effect.OnCompleteAction().Add([&] { isComplete = true; });
        steps(23);  // one waits for up to 2 seconds
        if (!isComplete) silent += std::string(type->name()) + " ";
        effect.node().destroy();
    }
    EXPECT_EQ(silent,
              "PlayParticleEffect OssaUIPlayEffect OssaUISpeedEffect UIOssaColorEffect OssaColorEffect "
              "OssaPlayFadeEffect ");
}

TEST_F(EffectsTest, ACompletionCanBeCalledOff) {
    build(R"({"name": "A", "Bell": {"duration": 0.5}})");
    const struct {
        float wait;
        const char* heard;
    } cases[] = {{0, "A0"}, {0.3f, "A0"}, {0.7f, "A0 end5"}};
    for (const auto& [wait, expected] : cases) {
        restart();
        // A round whose completion was called off must not leave its handler to this one, or "end"
        // could be heard twice.
        find("A").OnCompleteAction().Clear();
        find("A").Play();
        listen(find("A"), "end");
        // Waits of 0 and 0.3 end before the completion at 0.5 and silence it; 0.7 comes too late.
        // This overload does not ring, so no "A-" is expected.
        find("A").Interrupting(wait);
        EXPECT_EQ(hear(10), expected) << wait;
    }
    // This form never completes.
    restart();
    find("A").Play(engine::Vec3{1, 2, 3}, false);
    listen(find("A"), "end");
    EXPECT_EQ(hear(10), "");
}

TEST_F(EffectsTest, LoopsAsItsDataSays) {
    // A count alone does not loop: without isLooped the answer is 0. With it, a missing count
    // gives -1 and a count of -3 gives 0.
    const struct {
        const char* data;
        int loops;
    } cases[] = {{R"("_loops": 5)", 0},
                 {R"("isLooped": true)", -1},
                 {R"("isLooped": true, "_loops": -3)", 0},
                 {R"("isLooped": true, "_loops": 5)", 5}};
    for (const auto& [data, loops] : cases) {
        build(R"({"name": "A", "Bell": {)" + std::string(data) + "}}");
        EXPECT_EQ(find("A").GetLoops(), loops) << data;
    }
}

TEST_F(EffectsTest, IsAStepOfASequenceThatInterruptsItOnlyWhenStoppedEarly) {
    build(R"({"name": "A", "Bell": {"delay": 0.2, "duration": 0.3}})");
    for (const bool isStopped : {false, true}) {
        restart();
        engine::Sequence sequence = engine::glide::sequence();
        // The bell rings with the first step, "A1", but the length counts from the start, so 0.2 +
        // 0.3 puts "next" at 0.5.
        Append(sequence, &find("A")).append([this] { heard().add("next"); });
        Append(sequence, nullptr);
        steps(3);
        // A new duration must not move a step that is already appended. It is set back below for
        // the second round.
        find("A").SetDuration(9);
        if (isStopped) KillAndClear(sequence);
        EXPECT_EQ(hear(5), isStopped ? "A1 A-3" : "A1 next5");
        find("A").SetDuration(0.3f);
    }
    EXPECT_EQ(logged.size(), 2u);
}

std::string compositor(const std::string& data) {
    // The data follows a comma as the last fields of the compositor, so it must not be empty.
    return R"({"name": "All", "CompositorEffect": {"Effects": ["A", "B"], "onCompleteEffect": "End", )" +
           data +
           R"(}, "children": [{"name": "A", "Bell": {"duration": 0.7}}, {"name": "B",
           "Bell": {"duration": 0.5}},
           {"name": "End", "Bell": {}}]})";
}

TEST_F(EffectsTest, PlaysItsMembersTogetherAndThenAnotherEffect) {
    // The compositor's own delay and duration set its completion, not the lengths of its members:
    // 0.5 + 0.7 gives "done12", and "done0" comes although A lasts 0.7. With three loops of 0.3
    // the members ring again at 6 and 9, but End and "done" come once.
    const struct {
        const char* data;
        const char* heard;
    } cases[] = {
        {R"("delay": 0)", "A0 B0 End0 done0"},
        {R"("delay": 0.5, "duration": 0.7)", "A5 B5 done12 End12"},
        {R"("delay": 0.3, "isLooped": true, "_loops": 3)", "done3 A3 B3 A3 B3 End3 A6 B6 A9 B9"},
        {R"("delay": 0.3, "isLooped": true, "_loops": -1)", "done3 A3 B3 End3"},
    };
    for (const auto& [data, expected] : cases) {
        build(compositor(data));
        find("All").Play();
        listen(find("All"), "done");
        // Even without any time, a completion comes with the next step.
        session.step(0);
        EXPECT_EQ(hear(15), expected) << data;
    }
    // The delay that it is given counts for the members only, this time.
    build(compositor(R"("delay": 0.2, "duration": 0.1)"));
    find("All").Play(0.6f);
    listen(find("All"), "done");
    // The completion still follows the data, 0.2 + 0.1, while the members wait for 0.6. End stays
    // silent in this form of Play.
    EXPECT_EQ(hear(10), "done3 A6 B6");
    EXPECT_EQ(find("All").Delay(), 0.6f);
}

TEST_F(EffectsTest, AnInterruptedCompositionStillCompletes) {
    build(compositor(R"("delay": 0.5, "isLooped": true)"));
    find("All").Play();
    listen(find("All"), "done");
    steps(2);
    find("All").Interrupting();
    find("All").Rewind();
    // Both calls are handed on to the members, which then no longer ring at 0.5.
    EXPECT_EQ(hear(10), "A-2 B-2 A<2 B<2 done5");
    // Called for what it stores: the duration becomes the delay plus the longest member, 0.5 + 0.7
    // = 1.2.
    find<CompositorEffect>("All").GetSummDuration();
    EXPECT_FLOAT_EQ(find("All").Duration(), 1.2f);
}

TEST_F(EffectsTest, ACompositionReportsWhatIsWrongWithIt) {
    build(R"({"name": "All", "CompositorEffect": {"Effects": [null, "A", "B"]}, "children": [
        {"name": "A", "CompositorEffectLocation": {}}, {"name": "B", "Bell": {"isValid": false}}]})");
    // The null entry is reported and passed over, so B behind it still plays.
    find("All").Play();
    EXPECT_EQ(hear(1), "B0");
    EXPECT_THAT(logged,
                ElementsAre("<color=red><b>[Effect error]</b></color> CompositorEffect has NULL Effects. "
                            "Update the effects list All"));
    logged.clear();
    EXPECT_FALSE(find("All").IsValid("Shop"));
    EXPECT_THAT(logged, ElementsAre(HasSubstr("Shop <b><color=darkblue>All</color></b>  <color=orange>")));
    logged.clear();
    EXPECT_TRUE(find("A").IsValid("Shop"));
    EXPECT_THAT(logged, ElementsAre(HasSubstr("Effects container A is empty")));
}

TEST_F(EffectsTest, RowsFollowOneAnother) {
    const auto rows = [](const std::string& last) {
        std::string json = R"({"name": "Rows", "CompositorDelayEffect": {"Effects": ["R0", "R1", "R2", "R3"]},
            "children": [)";
        for (int i = 0; i < 4; ++i) {
            const std::string n = std::to_string(i);
            json += (i ? ", " : "") + (R"({"name": "R)" + n) + R"(", "active": )" + (i < 3 ? "true" : last) +
                    R"(, "CompositorEffect": {"Effects": ["A)" + n + R"("], "duration": 0.4},
                    "children": [{"name": "A)" +
                    n + R"(", "Bell": {}}]})";
        }
        return json + "]}";
    };
    build(rows("true"));
    find("Rows").Play();
    // The names end in a digit, so "A12" is A1 at 0.2 and "A0-0" is A0 interrupted at 0. All four
    // are interrupted before the rows start.
    EXPECT_EQ(hear(6), "A0-0 A1-0 A2-0 A3-0 A12 A02 A23 A34");
    build(rows("false"));
    find("Rows").Play();
    EXPECT_EQ(hear(6), "A0-0 A1-0 A2-0 A3-0 A02 A13 A24");
    // Fewer than there are, twice as fast: beyond the first they wait longer again.
    build(rows("true"));
    find<CompositorDelayEffect>("Rows").SetRowDelay(0.4f);
    find<CompositorDelayEffect>("Rows").Play(2, 2);
    EXPECT_EQ(hear(8), "A22 A33 A13 A05");
    EXPECT_EQ(find("R0").Duration(), 0.2f);
}

TEST_F(EffectsTest, PlaysOneOfTwoVariants) {
    const std::string variants =
        R"({"name": "Glow", "BoolEffectVariants": {"_trueEffect": "On", "_falseEffect": "Off"},
        "children": [{"name": "On", "Bell": {}}, {"name": "Off", "Bell": {}}]})";
    build(variants);
    find("Glow").Play(false);
    // The variant not chosen is interrupted at once, the chosen one plays with the next step.
    // Nothing restarts the count between the checks, so the tenths run on.
    EXPECT_EQ(hear(2), "On-0 Off1");
    find("Glow").Play();
    EXPECT_EQ(hear(2), "Off-2 On3");
    // Changed again within one picture: only the last choice counts.
    find("Glow").Play(true);
    find("Glow").Play(false);
    EXPECT_EQ(hear(2), "Off-4 On-4 Off5");
}

}  // namespace
}  // namespace Kestrova::Tillwick
