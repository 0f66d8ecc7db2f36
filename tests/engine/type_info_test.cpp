/*
 * Checks how enums, objects and plain records describe themselves, and what is built on that:
 * lookup by name, calls, copying and JSON. The types come first, with ENGINE_DESCRIBE blocks that
 * list what may be reached; the tests then use them through the registry, readFields and the JSON
 * functions. Problems gathers what doesn't fit, so a test can check that reading went on after a
 * misfit.
 */
#include "engine/base/type_info.h"

#include <gtest/gtest.h>

#include "engine/base/datetime.h"
#include "engine/base/error.h"
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"

namespace engine {
namespace {

// The values are -1, 0, 5, 6 and again 0, as Pome shares the value of Apple. The comment inside
// the list is gone before the macro sees its arguments, so it can't get into a name.
ENGINE_ENUM(Fruit, std::int16_t, None = -1, Apple, Pear = 5, /* as sold */ Plum, Pome = Apple)

struct Named {
    virtual ~Named() = default;
    virtual std::string title() const { return "named"; }
};

class Tool : public Object {
    ENGINE_TYPE_ROOT(Tool)

public:
    int uses = 0;
};

// The described base is not the first one: addresses of base fields must still be right.
class Spade : public Named, public Tool {
    ENGINE_TYPE(Spade, Tool)

public:
    std::string log;

private:
    void Dig() { log += "dig;"; }
    void Turn(int degrees) { log += "turn " + std::to_string(degrees) + ";"; }
    // Shows that an operation may be const and return a value. The cast is allowed because the
    // tests call it on objects that aren't const.
    bool Say(const std::string& word) const { return const_cast<Spade*>(this)->log += word, true; }
    float _sharpness = 2;
};

ENGINE_DESCRIBE(Tool) {
    FIELD(uses);
    MARK("shelf", "shed");
}

ENGINE_DESCRIBE(Spade) {
    FIELD(_sharpness);
    // Outside the class the field is known as diary, so a rename of log would not change the data.
    FIELD_AS(log, "diary");
    OPERATION(Dig);
    OPERATION(Turn);
    OPERATION(Say);
}

struct Stem {
    ENGINE_RECORD(Stem)
    std::int64_t ticks = 7;
    // Both defaults are unlike zero and empty, so that a member left alone can be told from one
    // that was cleared.
    std::optional<std::string> note = "old";
};

struct Tree : Stem {
    ENGINE_RECORD_OF(Tree, Stem)
    Fruit fruit = Fruit::Apple;
    std::uint8_t rings = 3;
    std::vector<Stem> stems;
    std::vector<std::optional<int>> gaps;
    std::unique_ptr<Tree> graft;
    Vec3 place{1, 2, 3};
    Color tint;
    DateTime planted;
    Json rest;
};

ENGINE_DESCRIBE(Stem) {
    FIELD(ticks);
    FIELD(note);
}

ENGINE_DESCRIBE(Tree) {
    FIELD(fruit);
    FIELD(rings);
    FIELD(stems);
    FIELD(gaps);
    FIELD(graft);
    FIELD(place);
    FIELD(tint);
    FIELD(planted);
    FIELD(rest);
}

class Problems : public ReadContext {
public:
    void misfit(const std::string& place, const std::string& problem) override {
        found += place + ": " + problem + "\n";
    }
    void unknownMember(const std::string& place) override { found += "unknown " + place + "\n"; }

    std::string found;
};

TEST(Enum, KnowsItsMembersByNameAndValue) {
    EXPECT_EQ(enumName(Fruit::Plum), "Plum");
    EXPECT_EQ(enumName(Fruit::Apple), "Apple");
    EXPECT_EQ(enumName(static_cast<Fruit>(40)), "40");
    EXPECT_FALSE(isMember(static_cast<Fruit>(1)));
    // Listed by value and not as declared: Pome, declared last, stands beside Apple and equals it.
    EXPECT_EQ(enumValues<Fruit>(),
              (std::vector{Fruit::None, Fruit::Apple, Fruit::Apple, Fruit::Pear, Fruit::Plum}));
    EXPECT_EQ(parseEnum<Fruit>(" Pear "), Fruit::Pear);
    EXPECT_EQ(parseEnum<Fruit>("pear"), std::nullopt);
    EXPECT_EQ(parseEnum<Fruit>("pEAR", anyCase), Fruit::Pear);
    EXPECT_EQ(parseEnum<Fruit>("6"), Fruit::Plum);
    EXPECT_EQ(parseEnum<Fruit>(""), std::nullopt);
}

TEST(TypeInfo, ReachesPrivateAndInheritedMembersOfAnObject) {
    TypeRegistry registry;
    registry.add<Spade>();
    // Adding a type twice is harmless; derivedFrom still finds one.
    registry.add<Spade>();
    const TypeInfo* type = registry.find("Spade");
    ASSERT_TRUE(type && type->is(Tool::staticType()));
    EXPECT_EQ(type->mark("shelf"), "shed");
    EXPECT_EQ(registry.derivedFrom(Tool::staticType()).size(), 1u);

    const std::unique_ptr<Object> made = type->make();
    Spade& spade = dynamic_cast<Spade&>(*made);
    // Fields and operations work from this address. A plain pointer to spade won't do, since Named
    // lies in front of the described base.
    void* object = DescribedObject::of(spade);
    Problems problems;
    // Text that holds a number is taken for an int field, so "12" is no problem.
    readFields(*type, object, Json::parse(R"({"diary": "", "uses": "12", "_sharpness": 0.5})"), problems);
    EXPECT_EQ(problems.found, "");
    EXPECT_EQ(spade.uses, 12);
    type->findOperation("Dig")->call(object, 0, "");
    // Operations get a number and a text and use the one they need. 1e12 is too large for an int
    // and is held at 2147483647.
    type->findOperation("Turn")->call(object, 1e12, "");
    type->findOperation("Say")->call(object, 0, "ouch");
    EXPECT_EQ(spade.log, "dig;turn 2147483647;ouch");

    Spade copy;
    CopyContext context;
    copyFields(*type, object, DescribedObject::of(copy), context);
    EXPECT_EQ(copy.log, spade.log);
    EXPECT_EQ(copy.uses, 12);
}

TEST(Record, OverlaysEachKindOfFieldAndNamesThePlaceOfWhatDoesNotFit) {
    Tree tree;
    Problems problems;
    overlayJson(tree, R"({
        "ticks": 638000000000000001, "note": null, "fruit": "plum", "rings": 999,
        "stems": [{"ticks": 1}, null, {"ticks": "x"}], "gaps": [1, null, 3],
        "graft": {"fruit": 5, "graft": {"place": [9]}}, "place": {"y": 8},
        "tint": "#FF0000", "planted": 5, "rest": {"b": [1], "a": 2}, "Rings": 4})",
                &problems);
    // 999 is held at 255 without a report. Member names are exact, so "Rings" is unknown. The null
    // among the stems is dropped, yet the place counts it, so the misfit is at index 2.
    EXPECT_EQ(problems.found, "unknown Rings\nstems[2].ticks: expected a whole number, found \"x\"\n");
    // Members that aren't mentioned keep their values, here x and z; an array fills them from the
    // first on.
    EXPECT_EQ(tree.place, (Vec3{1, 8, 3}));
    EXPECT_EQ(tree.graft->graft->place, (Vec3{9, 2, 3}));
    const std::string simple = toJson(tree);
    // The simple style writes a missing text as "". The ticks are above 2^53, so going through a
    // double would lose the final 1.
    EXPECT_TRUE(simple.starts_with(R"({"ticks":638000000000000001,"note":"","fruit":6,"rings":255,)"))
        << simple;
    EXPECT_EQ(toJson(fromJson<Tree>(simple)), simple);
    // The full style writes missing values as null, which an empty graft shows briefly.
    tree.graft = nullptr;
    EXPECT_EQ(toJson(tree, RecordStyle::Full),
              R"({"ticks":638000000000000001,"note":null,"fruit":6,"rings":255,)"
              R"("stems":[{"ticks":1,"note":"old"},{"ticks":7,"note":"old"}],"gaps":[1,null,3],"graft":null,)"
              R"("place":{"x":1.0,"y":8.0,"z":3.0},"tint":{"r":1.0,"g":0.0,"b":0.0,"a":1.0},"planted":5,)"
              R"("rest":{"b":[1],"a":2}})");
}

TEST(Record, TakesArraysAtTheTopAndRefusesWhatIsNotTheRecord) {
    // The null is dropped and {} gives a Stem of defaults, so two are left.
    EXPECT_EQ(fromJson<std::vector<Stem>>(R"([{"ticks":1}, null, {}])").size(), 2u);
    // Neither broken JSON nor a value of another kind may pass as a record of defaults.
    for (const char* text : {"", "{", "[]", "5"}) EXPECT_THROW(fromJson<Stem>(text), Error) << text;
    EXPECT_THROW(fromJson<std::vector<int>>("{}"), Error);
}

}  // namespace
}  // namespace engine
