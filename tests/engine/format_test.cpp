/*
 * Compares formatted text with exact expectations: holes in patterns, numbers, time spans, dates
 * and Guids, and reads dates and Guids back from text. Most of it does not depend on a language;
 * only formatShown is tested with the current culture, which needs a session.
 */
#include "engine/base/format.h"

#include <gtest/gtest.h>

#include "engine/base/guid.h"
#include "engine/base/session.h"

namespace engine {
namespace {

TEST(Format, FillsHolesAndLeavesTheRestAsWritten) {
    // Doubled braces become single ones. A hole without a matching argument stays as written, as
    // does one whose form the value doesn't know, like {0:Z} for a number.
    EXPECT_EQ(format("{0}/{1}, {1}{{0}} {2} {-1} {x} {", {3, "ten"}), "3/ten, ten{0} {2} {-1} {x} {");
    EXPECT_EQ(format("{0} } {0:Z} {0:mm} {1:N}", {3, true}), "3 } {0:Z} {0:mm} True");
    // Width counts characters, not bytes: "ä" has two bytes in UTF-8 and still gets four blanks. A
    // negative width puts the blanks on the right.
    EXPECT_EQ(format("[{0,5}] [{0,-5}] [{1,9:F1}]", {"ä", 2.25}), "[    ä] [ä    ] [      2.3]");
    // An empty optional and nullptr write nothing. The explicit length 3 keeps the zero byte, at
    // which a plain literal would end.
    EXPECT_EQ(format("{0}{1}{2}", {std::optional<int>(), std::string("a\0b", 3), nullptr}),
              std::string("a\0b", 3));

    std::vector<std::string_view> names;
    const FormatValue values[] = {7, 1234.5};
    // Values are taken in order, whatever the names say. Only names that got a value are
    // collected, so Place is missing from the list.
    EXPECT_EQ(formatNamed("{Id} took {Time:N}s at {Place}", values, &names), "7 took 1,234.50s at {Place}");
    EXPECT_EQ(names, (std::vector<std::string_view>{"Id", "Time"}));
}

TEST(Format, WritesNumbersInManyForms) {
    struct Case {
        FormatValue value;
        const char *form, *text;
    };
    // Halves round away from zero as the number is written: 2.675 gives 2.68, and -0.001 loses its
    // sign along with its digits. In custom forms each comma before the point divides by 1000, so
    // 1500000 becomes 1.5. Sections stand for positive, negative and zero, chosen after rounding:
    // 0.2 shows "none".
    for (const Case& c : std::initializer_list<Case>{
             {0.1f, "", "0.1"},
             {1e15, "", "1E+15"},
             {-0.00001, "", "-1E-05"},
             {0.0001, "", "0.0001"},
             {123456789012345.0, "", "123456789012345"},
             {INT64_MIN, "", "-9223372036854775808"},
             {UINT64_MAX, "N0", "18,446,744,073,709,551,615"},
             {1234567.891, "N", "1,234,567.89"},
             {-999.5, "n0", "-1,000"},
             {-0.001, "F2", "0.00"},
             {2.675, "F2", "2.68"},
             {0.5, "F0", "1"},
             {0.0123, "F8", "0.01230000"},
             {-42, "D4", "-0042"},
             {-1, "X8", "FFFFFFFF"},
             {255, "x", "ff"},
             {0.256, "P0", "26%"},
             {1234.5678, "G3", "1230"},
             {Decimal::parse("4.99").value(), "", "4.99"},
             {4.0, "0.##", "4"},
             {4.256, "0.##", "4.26"},
             {0.5, ".##", ".5"},
             {12.0, ".##", "12"},
             {7, "0.00", "7.00"},
             {1234567, "#,##0.0", "1,234,567.0"},
             {5, "000-00", "000-05"},
             {1500000, "0,,.0'M'", "1.5M"},
             {0.25, "0.#%", "25%"},
             {-3, "0;(0);none", "(3)"},
             {0.2, "0;(0);none", "none"},
             {0, "#", ""},
         }) {
        EXPECT_EQ(toText(c.value, c.form), c.text) << c.form;
    }
}

TEST(Format, WritesSpansAndMoments) {
    const TimeSpan span = TimeSpan::fromHours(27.5) + TimeSpan::fromMilliseconds(50);
    // A tick is 100 nanoseconds, so 1,234,000 of them are 0.1234 seconds.
    const DateTime moment = DateTime(2024, 5, 1, 14, 3, 7) + TimeSpan(1'234'000);
    struct Case {
        FormatValue value;
        const char *form, *text;
    };
    // The span is 1 day, 3 hours, 30 minutes and 0.05 seconds; "%h" therefore shows 3, the hours
    // within the day, and not 27.
    for (const Case& c : std::initializer_list<Case>{
             {span, "", "1.03:30:00.0500000"},
             {span, "g", "1:3:30:00.05"},
             {-TimeSpan::fromSeconds(5), "", "-00:00:05"},
             {TimeSpan::min(), "c", "-10675199.02:48:05.4775808"},
             {span, "%h", "3"},
             {span, "d\\.hh':'mm", "1.03:30"},
             {moment, "o", "2024-05-01T14:03:07.1234000Z"},
             {moment, "s", "2024-05-01T14:03:07"},
             {moment, "HH:mm:ss.ffff", "14:03:07.1234"},
             {moment, "yyyyMMddHHmmssffff", "202405011403071234"},
             {moment, "ddd d MMMM yy, h:mm tt", "Wed 1 May 24, 2:03 PM"},
             {moment, "", "05/01/2024 14:03:07"},
         }) {
        EXPECT_EQ(toText(c.value, c.form), c.text) << c.form;
    }
    EXPECT_EQ(format("{0:mm}:{0:ss}", {TimeSpan::fromSeconds(249)}), "04:09");

    EXPECT_EQ(parseDateTime(toText(moment, "o")), moment);
    // The offset is subtracted: 16:03 at +02:00 is the moment 14:03.
    EXPECT_EQ(parseDateTime("2024-05-01 16:03:07.1234+02:00"), moment);
    EXPECT_EQ(parseDateTime("2024-05-01"), moment.date());
    for (const char* wrong :
         {"", "2024-13-01", "2024-02-30", "2024-05-01T25:00", "2024-05-01T1", "2024-05-01Tx"})
        EXPECT_EQ(parseDateTime(wrong), std::nullopt) << wrong;
}

TEST(Format, ShowsPlayersTheirOwnNumbersAndMonths) {
    Session session;
    const auto shown = [](const char* culture, std::string_view pattern) {
        Culture::setCurrent(Culture::get(culture));
        // Both arguments go to every pattern, which picks what it needs. Hindi groups by two
        // digits beyond the first thousand, and Russian has one form of a month standing alone and
        // another after a day.
        return formatShown(pattern, {-12345678.5, DateTime(2024, 5, 1)});
    };
    EXPECT_EQ(shown("de", "{0:N1} {1:MM/yyyy}"), "-12.345.678,5 05.2024");
    EXPECT_EQ(shown("hi", "{0:N0}"), "-1,23,45,679");
    EXPECT_EQ(shown("ar-EG", "{0:F1}"), "\u200e-12345678.5");
    EXPECT_EQ(shown("ru", "{1:MMMM}, {1:d MMMM}"), "май, 1 мая");
    EXPECT_EQ(shown("en", "{1:MMMM}"), "May");
    EXPECT_EQ(format("{0:N1}", {1234.5}), "1,234.5") << "logs and saves don't change";
}

TEST(Guid, HasFourForms) {
    const Guid guid = Guid::parse("00112233445566778899AABBCCDDEEFF").value();
    const std::string text = "00112233-4455-6677-8899-aabbccddeeff";
    EXPECT_EQ(guid.text(), "00112233445566778899aabbccddeeff");
    EXPECT_EQ(guid.text(Guid::Form::Braces), "{" + text + "}");
    // The letter for a form may be upper or lower case, and what each form writes must parse back
    // to the same Guid.
    for (const char* letter : {"N", "d", "B", "p"}) {
        EXPECT_EQ(Guid::parse(guid.text(Guid::formOf(letter).value())), guid) << letter;
    }
    for (const char* wrong :
         {"", "0011", "{00112233-4455-6677-8899-aabbccddeeff)", "00112233+4455-6677-8899-aabbccddeeff"})
        EXPECT_EQ(Guid::parse(wrong), std::nullopt) << wrong;
    EXPECT_NE(Guid::random(), Guid::random());
    EXPECT_EQ(Guid::formOf("X"), std::nullopt);
}

}  // namespace
}  // namespace engine
