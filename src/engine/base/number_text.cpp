/*
 * Turns numbers into text by way of decimal digits: of() takes a number's text apart into sign,
 * digits and the place of the point, and rounding and shifting then work on these alone. The value
 * is 0.digits_ times ten to the power of point_, so 12.5 is "125" with point_ 2. text() with a
 * form picks either a letter form, mostly written by fixed(), or a picture, which DigitPicture
 * parses, rounds for and fills. roundTo() keeps digits_ free of zeros at the end and gives zero
 * its one form.
 */
#include "engine/base/number_text.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include "engine/base/text.h"

namespace engine {
namespace {

template <class Number>
std::string shortest(Number number) {
    char text[64];
    return {text, std::to_chars(text, text + sizeof text, number, std::chars_format::scientific).ptr};
}

// Whether a separator follows the digit that has so many digits of the whole part behind it.
bool isGroupEnd(int place, const NumberMarks& marks) {
    // With groups of 3 and then 2, a separator follows places 3, 5 and 7. The check against
    // firstGroup is needed because place 1 would otherwise pass too: (1 - 3) % 2 is 0. A
    // firstGroup of 0 turns separators off.
    if (place <= 0 || marks.firstGroup <= 0 || place < marks.firstGroup) return false;
    return (place - marks.firstGroup) % marks.otherGroups == 0;
}

constexpr int mostPlaces = 99;

}  // namespace

DecimalDigits DecimalDigits::of(float number) {
    return of(std::string_view(shortest(number)));
}
DecimalDigits DecimalDigits::of(double number) {
    return of(std::string_view(shortest(number)));
}
DecimalDigits DecimalDigits::of(std::int64_t number) {
    return of(std::string_view(std::to_string(number)));
}
DecimalDigits DecimalDigits::of(std::uint64_t number) {
    return of(std::string_view(std::to_string(number)));
}

DecimalDigits DecimalDigits::of(std::string_view number) {
    DecimalDigits result;
    result.isNegative_ = number.starts_with('-');
    number.remove_prefix(result.isNegative_);
    const std::size_t exponent = std::min(number.find('e'), number.size());
    const std::string_view digits = number.substr(0, exponent);
    // For "1.25e-03" the point starts at 1, the exponent moves it to -2 and the digits are "125":
    // 0.00125.
    result.point_ = static_cast<int>(std::min(digits.find('.'), digits.size()));
    result.digits_ = digits;
    std::erase(result.digits_, '.');
    if (exponent < number.size()) result.point_ += parseInt(number.substr(exponent + 1)).value_or(0);
    // Each zero dropped in front moves the point: "0.05" gives "005" with point_ 1, then "5" with
    // -1.
    const std::size_t zeros = std::min(result.digits_.find_first_not_of('0'), result.digits_.size());
    result.digits_.erase(0, zeros);
    result.point_ -= static_cast<int>(zeros);
    // Too many places to round anything: this drops the zeros at the end and the sign of zero.
    result.roundTo(INT16_MAX);
    return result;
}

char DecimalDigits::at(int place) const {
    // Places outside the digits read as '0', so callers can ask for padding on either side. In
    // 12.5, place 0 is index 1, the 2.
    const int index = point_ - 1 - place;
    return index >= 0 && index < static_cast<int>(digits_.size()) ? digits_[static_cast<std::size_t>(index)]
                                                                  : '0';
}

// Rounds half away from zero, by the first dropped digit alone. Negative places round whole
// digits: 1234 with -2 becomes 1200.
void DecimalDigits::roundTo(int places) {
    const int kept = point_ + places;
    // Even the first digit lies behind the one that decides, so nothing is left: 0.04 to whole
    // ones is 0.
    if (kept < 0) digits_.clear();
    if (kept >= 0 && kept < static_cast<int>(digits_.size())) {
        const bool up = digits_[static_cast<std::size_t>(kept)] >= '5';
        digits_.resize(static_cast<std::size_t>(kept));
        if (up) {
            while (!digits_.empty() && digits_.back() == '9') digits_.pop_back();
            // The carry ran through all digits: 9.99 to one place keeps "99", loses both and
            // becomes "1" with point_ 2, which is 10.
            if (digits_.empty()) {
                digits_ = "1";
                ++point_;
            } else {
                ++digits_.back();
            }
        }
    }
    while (digits_.ends_with('0')) digits_.pop_back();
    if (digits_.empty()) {
        isNegative_ = false;
        point_ = 0;
    }
}

std::string DecimalDigits::fixed(int places, int leastWhole, bool separated, const NumberMarks& marks) const {
    DecimalDigits number = *this;
    // Rounded before the sign is written, so -0.001 with two places is 0.00 without a minus.
    number.roundTo(places);
    std::string text = number.isNegative_ ? marks.minus : "";
    for (int place = std::max(number.point_, leastWhole) - 1; place >= 0; --place) {
        text += number.at(place);
        if (separated && isGroupEnd(place, marks)) text += marks.separator;
    }
    if (places > 0) text += marks.point;
    for (int place = -1; place >= -places; --place) text += number.at(place);
    return text;
}

std::string DecimalDigits::text(const NumberMarks& marks) const {
    const int exponent = point_ - 1;
    const int places = std::max(0, static_cast<int>(digits_.size()) - point_);
    // From 0.0001 up to below 1e15 the number is written out; 1e15 becomes 1E+15 and 0.00001
    // becomes 1E-05.
    if (digits_.empty() || (exponent >= -4 && exponent < 15)) return fixed(places, 1, false, marks);
    std::string text = (isNegative_ ? marks.minus : "") + digits_.substr(0, 1);
    if (digits_.size() > 1) text += marks.point + digits_.substr(1);
    const std::string size = std::to_string(std::abs(exponent));
    return text + (exponent < 0 ? "E-" : "E+") + (size.size() < 2 ? "0" : "") + size;
}

// A form that shows where digits stand: "#,##0.00". Characters that mean nothing stay in their places.
class DigitPicture {
public:
    explicit DigitPicture(std::string_view section) {
        bool isWhole = true;
        for (std::size_t i = 0; i < section.size(); ++i) {
            const char c = section[i];
            if (c == '0' || c == '#') {
                parts_.push_back({c, {}});
                ++(isWhole ? whole_ : places_);
                if (c == '0' && isWhole && leastWhole_ == 0)
                    leastWhole_ = whole_;  // its number from the left
                if (c == '0' && !isWhole) leastPlaces_ = places_;
                // Each further digit resets this, so only commas after the last whole digit stay
                // counted.
                if (isWhole) thousands_ = 0;
            } else if (c == '.' && isWhole) {
                isWhole = false;
                parts_.push_back({c, {}});
            } else if (c == '.') {
                // Only one point counts.
            } else if (c == ',') {
                if (isWhole && whole_ > 0) ++thousands_, ++commas_;
            } else if (c == '\\' && i + 1 < section.size()) {
                addText(section.substr(++i, 1));
            } else if ((c == '\'' || c == '"') && section.find(c, i + 1) != section.npos) {
                const std::size_t end = section.find(c, i + 1);
                addText(section.substr(i + 1, end - i - 1));
                i = end;
            } else {
                if (c == '%') shift_ += 2;
                addText(section.substr(i, 1));
            }
        }
        // Commas right before the point divide by a thousand each, others ask for separators.
        shift_ -= 3 * thousands_;
        // "#,##0," has two commas, one of them at the end: 1234567 is divided by a thousand and
        // shown as 1,235.
        separated_ = commas_ > thousands_;
        // Counts from the first '0' to the point: in "#,##0" that is mark 4 of 4, so at least one
        // digit shows.
        leastWhole_ = leastWhole_ == 0 ? 0 : whole_ - leastWhole_ + 1;
    }

    bool hasDigits() const { return whole_ + places_ > 0; }
    // The number as the picture rounds it.
    DecimalDigits fit(DecimalDigits number) const {
        if (!number.digits_.empty()) number.point_ += shift_;
        number.roundTo(places_);
        return number;
    }

    std::string text(const DecimalDigits& number, bool withSign, const NumberMarks& marks) const {
        std::string text = withSign && number.isNegative_ ? marks.minus : "";
        const int digits = std::max(number.point_, leastWhole_);
        const int places = std::max(static_cast<int>(number.digits_.size()) - number.point_, leastPlaces_);
        // Runs down over the digit marks: the last whole one is place 0, the first behind the
        // point -1.
        int place = whole_;
        bool isFirst = true;
        const auto addDigits = [&](int from, int to) {
            for (int at = from; at >= to; --at) {
                text += number.at(at);
                if (separated_ && isGroupEnd(at, marks)) text += marks.separator;
            }
        };
        for (const Part& part : parts_) {
            if (part.kind == 't') {
                text += part.text;
            } else if (part.kind == '.') {
                place = 0;
                // Without a digit of its own before the point, the picture still shows the whole part.
                if (whole_ == 0) addDigits(digits - 1, 0);
                if (places > 0 && places_ > 0) text += marks.point;
            } else if (--place >= 0) {
                // The first mark also writes the digits for which the picture has no room: 1234.5
                // in "0.00" gives 123 here, then 4, and .50 at the end.
                if (std::exchange(isFirst, false)) addDigits(digits - 1, place + 1);
                if (place < digits) addDigits(place, place);
            } else if (-place <= places) {
                text += number.at(place);
            }
        }
        return text;
    }

private:
    struct Part {
        char kind;  // '0', '#', '.', or 't' for text
        std::string text;
    };
    void addText(std::string_view text) {
        if (parts_.empty() || parts_.back().kind != 't') parts_.push_back({'t', {}});
        parts_.back().text += text;
    }

    std::vector<Part> parts_;
    int whole_ = 0, places_ = 0, leastWhole_ = 0, leastPlaces_ = 0, commas_ = 0, thousands_ = 0, shift_ = 0;
    bool separated_ = false;
};

std::optional<std::string> DecimalDigits::text(std::string_view form, const NumberMarks& marks) const {
    if (form.empty()) return text(marks);
    const char letter = form[0];
    const std::optional<int> asked = parseInt(form.substr(1));
    const bool isLetter = (letter | 32) >= 'a' && (letter | 32) <= 'z';
    // A letter alone or with 0 to 99 is a letter form, and an unknown letter gives none; all else
    // is read as a picture.
    if (isLetter &&
        (form.size() == 1 || (form.size() <= 3 && asked && *asked >= 0 && *asked <= mostPlaces))) {
        switch (letter | 32) {
            case 'g':
            case 'r': {
                DecimalDigits number = *this;
                // Counts digits from the first one: 1234.5 with G2 rounds to 2 - 4 = -2 places, so
                // 1200.
                if (asked && *asked > 0) number.roundTo(*asked - point_);
                return number.text(marks);
            }
            case 'n':
                return fixed(asked.value_or(2), 1, true, marks);
            case 'f':
                return fixed(asked.value_or(2), 1, false, marks);
            case 'd':
                return fixed(0, asked.value_or(1), false, marks);
            case 'p': {
                DecimalDigits number = *this;
                // Times 100: 0.125 becomes 12.50%.
                if (!number.digits_.empty()) number.point_ += 2;
                return number.fixed(asked.value_or(2), 1, true, marks) + "%";
            }
            default:
                return {};
        }
    }
    const std::vector<std::string_view> sections = split(form, ';');
    if (!DigitPicture(sections[0]).hasDigits()) return {};
    std::size_t chosen = isNegative_ && sections.size() > 1 && !sections[1].empty() ? 1 : 0;
    DecimalDigits number = DigitPicture(sections[chosen]).fit(*this);
    // Rounding can leave zero, so the section is chosen again. The original number is fitted anew,
    // as this section may shift and round differently: -0.001 in "0.0;(0.0)" is 0.0.
    if (number.digits_.empty()) {
        chosen = sections.size() > 2 && !sections[2].empty() ? 2 : 0;
        number = DigitPicture(sections[chosen]).fit(*this);
    }
    // Only the first section gets a minus by itself: -5 in "0;(0)" is (5).
    return DigitPicture(sections[chosen]).text(number, chosen == 0, marks);
}

}  // namespace engine
