/*
 * Checks that JSON text survives reading and writing, that bad text is refused with its place, and
 * that lookups in a document answer gently. Reading a missing or unsuitable value gives a
 * fallback, while adding to a value of the wrong kind throws. The writer is tested apart, with
 * input that JSON can't express.
 */
#include "engine/base/json.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/error.h"
#include "engine/base/json_writer.h"

namespace engine {
namespace {

TEST(Json, WritesBackWhatItRead) {
    const char* texts[] = {
        R"({"z":1,"a":[true,null,-9223372036854775808,9223372036854775807],"z":2.5})",
        R"(["\u0000\u001f\"\\\n/é😀",1e+300,0.1,5.0,{}])",
        "null",
    };
    // Order, repeated names, the full 64-bit range and the difference between 5.0 and 5 have to
    // survive.
    for (const char* text : texts) EXPECT_EQ(Json::parse(text).write(), text);
    EXPECT_EQ(Json::parse(texts[0])["z"].number(), 2.5) << "the last of two equal names counts";
    EXPECT_EQ(Json::parse(R"({"a":[1,{}],"b":[]})").write(2),
              "{\n  \"a\": [\n    1,\n    {}\n  ],\n  \"b\": []\n}");
}

TEST(Json, RefusesBadTextAndSaysWhere) {
    for (const char* text : {"", "{", "[1,]", "{} x", "\"\xff\"", "{'a':1}", "nul", "[1e999]"}) {
        EXPECT_FALSE(Json::tryParse(text)) << text;
    }
    EXPECT_FALSE(Json::tryParse(std::string(1'000'000, '['))) << "would need a stack of that depth";
    // This text is balanced, so it is the depth alone that is refused.
    EXPECT_FALSE(Json::tryParse(std::string(1000, '[') + std::string(1000, ']')));
    try {
        // On the third line the 2 stands in column 7, where a colon was due.
        Json::parse("{\n  \"a\": 1,\n  \"b\" 2\n}");
        FAIL();
    } catch (const Error& error) {
        EXPECT_EQ(error.kind(), ErrorKind::Format);
        EXPECT_TRUE(error.message().starts_with("JSON line 3, column 7: ")) << error.message();
    }
}

TEST(Json, AnswersForWhatIsMissingOrOfAnotherKind) {
    // Text is converted where it can be, 1e30 stops at the largest integer, and -2.9 loses its
    // fraction.
    const Json data = Json::parse(R"({"n":" +12 ","f":"TRUE","big":1e30,"half":-2.9,"t":"x","o":{}})");
    EXPECT_EQ(data["n"].integer(), 12);
    EXPECT_TRUE(data["f"].flag());
    EXPECT_EQ(data["big"].integer(), INT64_MAX);
    EXPECT_EQ(data["half"].integer(), -2);
    EXPECT_EQ(data["t"].integer(-1), -1);
    EXPECT_EQ(data["o"].text("none"), "none");
    EXPECT_TRUE(data["no"]["deeper"][3].isNull());
    Json made;
    made.member("list").add(1);
    made.set("list", "now text");
    EXPECT_THROW(made.member("list").add(2), Error);
    EXPECT_EQ(made.write(), R"({"list":"now text"})");
}

TEST(JsonWriter, NeverWritesWhatCannotBeRead) {
    JsonWriter writer;
    writer.beginArray();
    writer.number(NAN);
    writer.number(INFINITY);
    // Written with the digits a float needs, not as the longer double it widens to.
    writer.number(0.1f);
    // The stray byte becomes one replacement character, and so do the two bytes of the cut-off
    // sequence together.
    writer.text("a\xffz\xe2\x82");
    writer.unsignedInteger(UINT64_MAX);
    writer.endArray();
    EXPECT_EQ(writer.result(), "[0.0,0.0,0.1,\"a\uFFFDz\uFFFD\",18446744073709551615]");
    EXPECT_TRUE(Json::tryParse(writer.result()));
}

}  // namespace
}  // namespace engine
