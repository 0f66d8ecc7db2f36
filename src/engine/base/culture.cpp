/*
 * Builds cultures on top of ICU and hands out references to them. A request by name goes through
 * one locked map, and a new name runs the constructor, which checks the name and opens the
 * collator used for comparing and for sort keys. Number marks and date names are costlier extras,
 * read at their first use and then kept. The current culture is a pointer in the session, separate
 * from the map.
 */
#include "engine/base/culture.h"

#include <unicode/coll.h>
#include <unicode/dcfmtsym.h>
#include <unicode/decimfmt.h>
#include <unicode/dtfmtsym.h>
#include <unicode/dtptngen.h>
#include <unicode/locid.h>
#include <unicode/unistr.h>

#include <map>
#include <memory>
#include <mutex>

#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/base/text.h"

namespace engine {
namespace {

// Cultures never change and never go, like the languages that they stand for.
struct Known {
    // Held while a culture is being made as well, so two threads that ask for the same new name
    // get the same object.
    std::mutex mutex;
    // std::less<> lets a string_view be looked up without making a string of it first.
    std::map<std::string, std::unique_ptr<const Culture>, std::less<>> cultures;
};

// The object is not deleted at exit, so culture references stay valid while other static objects
// are being destroyed.
Known& known() {
    static Known* instance = new Known;
    return *instance;
}

// A fresh one points to the invariant culture. A plain pointer is enough, because the cultures
// outlive it.
struct CurrentCulture {
    const Culture* culture = &Culture::invariant();
};

std::string utf8(const icu::UnicodeString& text) {
    std::string result;
    text.toUTF8String(result);
    return result;
}

// Numbers are written with the digits 0 to 9 in every language, and years are those of everybody.
icu::Locale withPlainDigits(icu::Locale locale) {
    UErrorCode status = U_ZERO_ERROR;
    locale.setKeywordValue("numbers", "latn", status);
    locale.setKeywordValue("calendar", "gregorian", status);
    return locale;
}

}  // namespace

// Keeps the ICU types out of the header. The members marked mutable are filled from const methods,
// and each may be read only after its once_flag has been passed.
struct Culture::Rules {
    icu::Locale locale;
    std::unique_ptr<icu::Collator> collator;
    // Read when somebody asks.
    mutable std::once_flag hasNumberMarks, hasDateNames;
    mutable NumberMarks numberMarks;
    mutable DateNames dateNames;
};

Culture::Culture(std::string name) : name_(std::move(name)) {
    auto rules = std::make_unique<Rules>();
    // An empty name gets ICU's root locale, whose rules belong to no single language.
    rules->locale = name_.empty() ? icu::Locale::getRoot() : icu::Locale::createCanonical(name_.c_str());
    // A view into the locale's own buffer, which is why the code is copied into a string below.
    const std::string_view language = rules->locale.getLanguage();
    // ICU makes a locale from nearly any text, so the form of the language code is tested here:
    // two or three letters from a to z. "pt-BR" yields "pt" and passes; a code of one letter is
    // refused.
    bool isLanguage = name_.empty() || (language.size() >= 2 && language.size() <= 3);
    for (const char c : language) isLanguage &= c >= 'a' && c <= 'z';
    if (!isLanguage || rules->locale.isBogus()) {
        throw Error::argument("name", "Culture is not supported: \"" + name_ + "\".");
    }
    UErrorCode status = U_ZERO_ERROR;
    rules->collator.reset(icu::Collator::createInstance(rules->locale, status));
    if (U_FAILURE(status)) throw Error("The rules of the language \"" + name_ + "\" can't be read.");
    // Accents count, letter case doesn't.
    rules->collator->setStrength(icu::Collator::SECONDARY);
    twoLetterCode_ = name_.empty() ? "iv" : std::string(language);
    isRightToLeft_ = rules->locale.isRightToLeft();
    // From here the culture holds the rules by a raw pointer and keeps them until the program
    // ends. Up to this line the unique_ptr frees them when the constructor throws.
    rules_ = rules.release();
}

// The reference stays valid for the rest of the run, since nothing is removed from the map. When
// the constructor throws, nothing has been stored, and the next request for that name tries again.
const Culture& Culture::get(std::string_view name) {
    std::lock_guard lock(known().mutex);
    auto& cultures = known().cultures;
    if (const auto found = cultures.find(name); found != cultures.end()) return *found->second;
    // Written with new because the constructor is private and std::make_unique couldn't reach it.
    std::unique_ptr<const Culture> made(new Culture(std::string(name)));
    return *cultures.emplace(std::string(name), std::move(made)).first->second;
}

// The locked lookup happens on the first call; later calls just read the static reference.
const Culture& Culture::invariant() {
    static const Culture& culture = get("");
    return culture;
}
const Culture& Culture::current() {
    return *Session::current().get<CurrentCulture>().culture;
}
void Culture::setCurrent(const Culture& culture) {
    Session::current().get<CurrentCulture>().culture = &culture;
}

// Threads that come during the first read wait for it. An early return counts as done, so the
// invariant culture, or one that ICU can't serve, keeps the defaults of NumberMarks: ".", "," and
// groups of 3.
const NumberMarks& Culture::numberMarks() const {
    std::call_once(rules_->hasNumberMarks, [this] {
        NumberMarks& marks = rules_->numberMarks;
        if (name_.empty()) return;
        UErrorCode status = U_ZERO_ERROR;
        const std::unique_ptr<icu::NumberFormat> format(
            icu::NumberFormat::createInstance(withPlainDigits(rules_->locale), status));
        // The factory returns the base class, and the symbols and group sizes exist only in
        // DecimalFormat. A null format gives null here as well.
        const auto* decimal = dynamic_cast<const icu::DecimalFormat*>(format.get());
        if (U_FAILURE(status) || !decimal) return;
        const icu::DecimalFormatSymbols& symbols = *decimal->getDecimalFormatSymbols();
        marks.point = utf8(symbols.getConstSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol));
        marks.separator = utf8(symbols.getConstSymbol(icu::DecimalFormatSymbols::kGroupingSeparatorSymbol));
        marks.minus = utf8(symbols.getConstSymbol(icu::DecimalFormatSymbols::kMinusSignSymbol));
        // 0 tells that the language writes no groups.
        marks.firstGroup = decimal->isGroupingUsed() ? decimal->getGroupingSize() : 0;
        const int others = decimal->getSecondaryGroupingSize();
        // Hindi writes 12,34,567: a first group of 3 and further groups of 2. ICU gives no
        // positive size when the further groups have none of their own, and then 3 is used.
        marks.otherGroups = others > 0 ? others : 3;
    });
    return rules_->numberMarks;
}

// The order matters when ICU fails: without its symbols every text stays empty, the separator too,
// while a failure at the pattern generator leaves the separator at "/".
const DateNames& Culture::dateNames() const {
    std::call_once(rules_->hasDateNames, [this] {
        DateNames& names = rules_->dateNames;
        UErrorCode status = U_ZERO_ERROR;
        // The root has no words of its own.
        const icu::Locale locale =
            name_.empty() ? icu::Locale::getEnglish() : withPlainDigits(rules_->locale);
        const icu::DateFormatSymbols symbols(locale, status);
        if (U_FAILURE(status)) return;
        // Stops at the shorter of the two lists. `first` is where the wanted names begin in ICU's
        // array: weekdays pass 1, because ICU counts Sunday as 1 and leaves element 0 unused.
        const auto copy = [](auto& list, const icu::UnicodeString* from, std::int32_t count,
                             std::size_t first) {
            for (std::size_t i = 0; i < list.size() && i + first < static_cast<std::size_t>(count); ++i)
                list[i] = utf8(from[i + first]);
        };
        using Symbols = icu::DateFormatSymbols;
        std::int32_t count = 0;
        copy(names.months, symbols.getMonths(count, Symbols::STANDALONE, Symbols::WIDE), count, 0);
        copy(names.monthsWithDay, symbols.getMonths(count, Symbols::FORMAT, Symbols::WIDE), count, 0);
        copy(names.shortMonths, symbols.getMonths(count, Symbols::STANDALONE, Symbols::ABBREVIATED), count,
             0);
        copy(names.days, symbols.getWeekdays(count, Symbols::STANDALONE, Symbols::WIDE), count, 1);
        copy(names.shortDays, symbols.getWeekdays(count, Symbols::STANDALONE, Symbols::ABBREVIATED), count,
             1);
        std::array<std::string, 2> halves;
        copy(halves, symbols.getAmPmStrings(count), count, 0);
        names.am = halves[0];
        names.pm = halves[1];

        names.separator = "/";
        if (name_.empty()) return;
        const std::unique_ptr<icu::DateTimePatternGenerator> patterns(
            icu::DateTimePatternGenerator::createInstance(locale, status));
        if (U_FAILURE(status)) return;
        // Asks for the language's usual order and marks of a numeric date. German gives something
        // like "dd.MM.y", so its separator becomes ".". If a pattern holds several of the marks,
        // the last one in the list below wins.
        const std::string pattern = utf8(patterns->getBestPattern("yMMdd", status));
        for (const char mark : {'.', '-', '/'}) {
            if (U_SUCCESS(status) && pattern.find(mark) != pattern.npos) names.separator = mark;
        }
    });
    return rules_->dateNames;
}

std::strong_ordering Culture::compareIgnoreCase(std::string_view a, std::string_view b) const {
    UErrorCode status = U_ZERO_ERROR;
    const UCollationResult result =
        rules_->collator->compareUTF8({a.data(), static_cast<std::int32_t>(a.size())},
                                      {b.data(), static_cast<std::int32_t>(b.size())}, status);
    // ICU's results are -1, 0 and 1, so comparing them with 0 gives the ordering.
    return static_cast<int>(result) <=> 0;
}

// Uses the same collator as compareIgnoreCase, so both follow the same strength. The key is made
// of bytes, with ICU's closing zero byte counted in.
std::string Culture::sortKey(std::string_view text) const {
    const icu::UnicodeString characters =
        icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())});
    std::string key(64, '\0');
    for (;;) {
        // ICU returns the length that it needs even when the buffer is too small. A key of 90
        // bytes doesn't fit the first 64, so the buffer grows to 90 and the second pass succeeds.
        const std::int32_t size = rules_->collator->getSortKey(
            characters, reinterpret_cast<std::uint8_t*>(key.data()), static_cast<std::int32_t>(key.size()));
        // Must be worked out before the resize, after which the two sizes are equal in either
        // case.
        const bool isWhole = static_cast<std::size_t>(size) <= key.size();
        key.resize(static_cast<std::size_t>(size));
        if (isWhole) return key;
    }
}

// The locale matters: Turkish turns "i" into a dotted capital. The length can change too, as "ß"
// becomes "SS".
std::string Culture::toUpper(std::string_view text) const {
    return utf8(icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())})
                    .toUpper(rules_->locale));
}

std::string Culture::toLower(std::string_view text) const {
    return utf8(icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())})
                    .toLower(rules_->locale));
}

}  // namespace engine
