/*
 * Checks the text, map, packing, encoding, decimal and digest helpers of the engine's base, mostly
 * by fixed inputs with known results. The tests share no state, so each can be read alone. Two
 * ways of failing recur: parsers and decoders return nullopt for input they can't take, while
 * unpacking and decimal arithmetic throw Error. Where a format has an inverse, the tests also go
 * there and back.
 */
#include "engine/base/text.h"

#include <gtest/gtest.h>

#include "engine/base/compress.h"
#include "engine/base/decimal.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/error.h"
#include "engine/base/maps.h"

namespace engine {
namespace {

TEST(Text, ParsesByInvariantRules) {
    struct Case {
        const char* text;
        std::optional<int> whole;
        std::optional<double> number;
    };
    // Space around a number is dropped, but not inside it. 2147483648 is one above the largest
    // int, so it is a number but no whole one; 1e999 is beyond a double and gives nothing rather
    // than infinity.
    for (const Case& c : std::initializer_list<Case>{
             {" 42\n", 42, 42.0},
             {"+7", 7, 7.0},
             {"-3", -3, -3.0},
             {"4.5", {}, 4.5},
             {"1e3", {}, 1000.0},
             {"2147483648", {}, 2147483648.0},
             {"+-1", {}, {}},
             {"1 2", {}, {}},
             {"", {}, {}},
             {"0x10", {}, {}},
             {"nan", {}, {}},
             {"1e999", {}, {}},
         }) {
        EXPECT_EQ(parseInt(c.text), c.whole) << c.text;
        EXPECT_EQ(parseDouble(c.text), c.number) << c.text;
    }
    EXPECT_EQ(parseBool(" tRUE "), true);
    EXPECT_EQ(parseBool("no"), std::nullopt);
    // Empty pieces are kept, also the one after a closing separator.
    EXPECT_EQ(split("a,,b,", ','), (std::vector<std::string_view>{"a", "", "b", ""}));
}

TEST(Text, IgnoresTheCaseOfLettersOfAnyScript) {
    EXPECT_TRUE(equalsIgnoreCase("ÄPFEL жук", "äpfel ЖУК"));
    EXPECT_FALSE(equalsIgnoreCase("Apfel", "Apfe"));
    EXPECT_TRUE(containsIgnoreCase("moto G Pure", "g p"));
    EXPECT_FALSE(containsIgnoreCase("moto", "motor"));
    // ß has no single capital in this mapping and stays. The byte FF is not valid UTF-8 and
    // becomes U+FFFD, written EF BF BD.
    EXPECT_EQ(toUpperInvariant("straße ñ\xFF"), "STRAßE Ñ\xEF\xBF\xBD");
}

TEST(Text, CountsCharactersOrUtf16) {
    const std::string text = "a\u00e9\U0001F600b";
    EXPECT_EQ(countCharacters(text), 4u);
    // The emoji lies outside the basic plane and takes two UTF-16 units, so four characters make
    // five units.
    EXPECT_EQ(countUtf16(text), 5u);
    EXPECT_EQ(toUtf8(toUtf16(text)) + toUtf8(toCharacters(text)), text + text);
    // Half of a surrogate pair can't be written as UTF-8 and is replaced.
    EXPECT_EQ(toUtf8(std::u16string{u'a', 0xD83D}), "a\uFFFD");
    EXPECT_EQ(join(split("a,b", ','), " - "), "a - b");
    EXPECT_EQ(stableHash("Orchard"), 1161679964u) << "it is stored";
}

TEST(OrderedMap, KeepsItsOrderHoweverLargeItIs) {
    OrderedMapIgnoringCase<int> map;
    for (int i = 0; i < 1000; ++i) EXPECT_TRUE(map.add("Name" + std::to_string(i), i));
    EXPECT_FALSE(map.add("nAME7", 0));
    // Removing every second entry leaves gaps throughout the map; the loop below then shows that
    // neither the order nor the lookup by name has suffered. 500 entries remain, and name1000
    // makes 501.
    for (int i = 0; i < 1000; i += 2) EXPECT_TRUE(map.remove("NAME" + std::to_string(i)));
    map["name1000"] = 1000;
    EXPECT_EQ(map.find("name10"), nullptr);
    int last = -1;
    for (const auto& [name, value] : map) {
        EXPECT_GT(value, last);
        // The addresses are compared, so find must lead to the stored value itself.
        EXPECT_EQ(map.find(name), &value);
        last = value;
    }
    EXPECT_EQ(map.size(), 501u);
    OrderedMap<int> exact;
    exact["a"] = 1;
    EXPECT_FALSE(exact.contains("A"));
}

TEST(Compress, GivesBackWhatWasPackedAndRefusesDamage) {
    std::string text(100'000, 'x');
    for (int i = 0; i < 200; ++i) text += std::to_string(i) + '\0';
    const std::string packed = gzip(text);
    EXPECT_LT(packed.size(), 2000u);
    EXPECT_EQ(gunzip(packed, text.size()), text);
    EXPECT_EQ(gunzip(gzip(""), 0), "");
    // The second argument limits the unpacked size: exactly the size is enough, one byte less
    // throws.
    EXPECT_THROW(gunzip(packed, text.size() - 1), Error);
    // Every cut, even to nothing, must throw. A flipped bit must either leave the text as it was
    // or end in InvalidData, but never give wrong text. The limit of 1 << 20 is well above the
    // 100690 bytes of the text, so it doesn't cause the failures of the cuts.
    for (std::size_t i = 0; i < packed.size(); ++i) {
        EXPECT_THROW(gunzip(packed.substr(0, i), 1 << 20), Error) << i;
        std::string flipped = packed;
        flipped[i] ^= 4;
        try {
            EXPECT_EQ(gunzip(flipped, 1 << 20), text) << i;  // some bytes of the head mean nothing
        } catch (const Error& error) {
            EXPECT_EQ(error.kind(), ErrorKind::InvalidData);
        }
    }
}

TEST(Base64, ReadsWhatItWrites) {
    for (const char* text : {"", "a", "ab", "abc", "\xFF\xFE\x01\x02"}) {
        EXPECT_EQ(fromBase64(toBase64(text)), text);
    }
    EXPECT_EQ(toBase64("ab"), "YWI=");
    // Plain Base64 would be "+/8="; the form for URLs swaps the two signs and leaves out the
    // padding.
    EXPECT_EQ(toBase64Url("\xFB\xFF"), "-_8");
    EXPECT_EQ(fromBase64Url("-_8"), "\xFB\xFF");
    EXPECT_EQ(fromHex(toHex("\x01\xFF")), "\x01\xFF");
    EXPECT_EQ(fromHex("0g"), std::nullopt);
    // In turn: padding missing, padding in the middle, too much padding, a foreign sign, and data
    // after the padding.
    for (const char* wrong : {"YWI", "Y=I=", "Y===", "YW*=", "YWI=YWI="})
        EXPECT_EQ(fromBase64(wrong), std::nullopt);
}

TEST(Decimal, CalculatesWithMoneyExactly) {
    const auto price = [](double value) { return Decimal::fromDouble(value).value(); };
    EXPECT_EQ((price(1.99) + price(4.99) + price(9.99)).text(), "16.97");
    EXPECT_EQ(((price(4.99) + price(9.99)) / 2).text(), "7.49");
    // Quotients are kept to 18 places.
    EXPECT_EQ((Decimal(1) / 3).text(), "0.333333333333333333");
    EXPECT_EQ((price(0.1) * price(-0.2)).text(), "-0.02");
    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    EXPECT_EQ(Decimal::parse(" 2.50 ").value().rounded().text(), "2");
    EXPECT_EQ(price(3.5).rounded(), Decimal(4));
    EXPECT_LT(price(1.5), price(1.51));
    EXPECT_EQ(price(-7.25).toDouble(), -7.25);
    EXPECT_EQ(Decimal::parse("1.2.3"), std::nullopt);
    // A double out of range gives nullopt, but a product out of range, here 10^24, throws.
    EXPECT_EQ(Decimal::fromDouble(1e30), std::nullopt);
    EXPECT_THROW(Decimal(1'000'000'000'000) * 1'000'000'000'000, Error);
}

TEST(Digest, Md5KnowsTwoWaysFromTextToBytes) {
    EXPECT_EQ(md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    // Ascii puts one question mark for each UTF-16 unit it can't write: one for é and two for the
    // emoji, hence three.
    EXPECT_EQ(md5Hex("a\u00e9\U0001F600", DigestText::Ascii), md5Hex("a???"));
    EXPECT_NE(md5Hex("\u00e9"), md5Hex("?"));
    EXPECT_EQ(toHex(sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

}  // namespace
}  // namespace engine
