#include "engine/base/culture.h"

#include <unicode/coll.h>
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
    std::mutex mutex;
    std::map<std::string, std::unique_ptr<const Culture>, std::less<>> cultures;
};

Known& known() {
    static Known* instance = new Known;
    return *instance;
}

struct CurrentCulture {
    const Culture* culture = &Culture::invariant();
};

}  // namespace

struct Culture::Rules {
    icu::Locale locale;
    std::unique_ptr<icu::Collator> collator;
};

Culture::Culture(std::string name) : name_(std::move(name)) {
    auto rules = std::make_unique<Rules>();
    rules->locale = name_.empty() ? icu::Locale::getRoot() : icu::Locale::createCanonical(name_.c_str());
    const std::string_view language = rules->locale.getLanguage();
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
    rules_ = rules.release();
}

const Culture& Culture::get(std::string_view name) {
    std::lock_guard lock(known().mutex);
    auto& cultures = known().cultures;
    if (const auto found = cultures.find(name); found != cultures.end()) return *found->second;
    std::unique_ptr<const Culture> made(new Culture(std::string(name)));
    return *cultures.emplace(std::string(name), std::move(made)).first->second;
}

const Culture& Culture::invariant() {
    return get("");
}
const Culture& Culture::current() {
    return *Session::current().get<CurrentCulture>().culture;
}
void Culture::setCurrent(const Culture& culture) {
    Session::current().get<CurrentCulture>().culture = &culture;
}

std::strong_ordering Culture::compareIgnoreCase(std::string_view a, std::string_view b) const {
    UErrorCode status = U_ZERO_ERROR;
    const UCollationResult result =
        rules_->collator->compareUTF8({a.data(), static_cast<std::int32_t>(a.size())},
                                      {b.data(), static_cast<std::int32_t>(b.size())}, status);
    return static_cast<int>(result) <=> 0;
}

std::string Culture::sortKey(std::string_view text) const {
    const icu::UnicodeString characters =
        icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())});
    std::string key(64, '\0');
    for (;;) {
        const std::int32_t size = rules_->collator->getSortKey(
            characters, reinterpret_cast<std::uint8_t*>(key.data()), static_cast<std::int32_t>(key.size()));
        const bool isWhole = static_cast<std::size_t>(size) <= key.size();
        key.resize(static_cast<std::size_t>(size));
        if (isWhole) return key;
    }
}

std::string Culture::toUpper(std::string_view text) const {
    std::string upper;
    icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())})
        .toUpper(rules_->locale)
        .toUTF8String(upper);
    return upper;
}

std::string Culture::toLower(std::string_view text) const {
    std::string lower;
    icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())})
        .toLower(rules_->locale)
        .toUTF8String(lower);
    return lower;
}

}  // namespace engine
