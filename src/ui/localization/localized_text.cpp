/*
 * Puts text on labels together with its reading direction, and keeps labels translated while the
 * language changes. A component subscribes to its provider, and each change calls UpdateText,
 * which passes key and default through Translate to Write and so to the label. The text that a
 * label holds at creation serves as its default. Keys without a value end in a logged warning that
 * names the node, not in a failure.
 */
#include "ui/api/localized_text.h"

#include <algorithm>

#include "engine/base/bidi.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/text_block.h"
#include "ui/api/localization_manager.h"

namespace Kestrova {

void SetLocalizedText(engine::TextBlock* label, const std::string& text, bool forceRtlConvertion) {
    if (!label) return;
    using engine::TextAlign;
    // Both halves must hold: English text stays left-to-right even when forced, and so does Hebrew
    // text in a left-to-right language unless it is forced.
    const bool turns = (forceRtlConvertion || IsRightToLeft()) && engine::startsRightToLeft(text);
    label->setText(text);
    // Just the opposite side is swapped, so a centred label stays centred. Text that doesn't turn
    // brings a right-aligned label back to the left, which lets one label show both kinds in turn.
    if (label->align() == (turns ? TextAlign::Left : TextAlign::Right)) {
        label->setAlign(turns ? TextAlign::Right : TextAlign::Left);
    }
    label->setRightToLeft(turns);
}

void SetLocalizedTextId(engine::TextBlock* label, std::string_view key, std::string_view defaultText,
                        bool forceRtlConvertion) {
    SetLocalizedText(label, Localized(key, defaultText), forceRtlConvertion);
}

std::string TextHelper::ReverseHebrewAndArabic(std::string_view text) {
    std::u32string letters, others;
    for (const char32_t character : engine::toCharacters(text)) {
        (IsHebrewOrArabic(character) ? letters : others) += character;
    }
    // Reversed as whole characters, since turning the bytes round would break their UTF-8. The
    // letters come first and the rest follows in its old order: "1אב2" becomes "בא12".
    std::ranges::reverse(letters);
    return engine::toUtf8(letters + others);
}

bool TextHelper::IsHebrewOrArabic(char32_t character) {
    // Letters that only modify others don't count.
    constexpr char32_t tatweel = 0x640, smallWaw = 0x6E5, smallYeh = 0x6E6;
    return character >= 0x590 && character <= 0x6FF && engine::isLetter(character) && character != tatweel &&
           character != smallWaw && character != smallYeh;
}

}  // namespace Kestrova

namespace Kestrova::Localization {

namespace {

std::string PlaceOf(const engine::Node& node) {
    return node.parent() ? node.parent()->name() + "/" + node.name() : node.name();
}

void Write(engine::TextBlock* label, const std::string& text) {
    // Plain labels get the text alone; their alignment and direction stay as they are.
    if (label && label->isRich()) {
        Kestrova::SetLocalizedText(label, text);
    } else if (label) {
        label->setText(text);
    }
}

void Translate(engine::Node& node, const ILocalizationProvider& provider, const std::string& key,
               const std::string& defaultText) {
    // Without a key the label keeps what it shows, and the default isn't written either.
    if (key.empty()) {
        engine::logWarning("[Localization] Missing key for " + PlaceOf(node));
        return;
    }
    const auto text = provider.TryGetString(key);
    Write(node.get<engine::TextBlock>(), text.value_or(defaultText));
    const auto* manager = dynamic_cast<const LocalizationManager*>(&provider);
    // A manager that isn't initialized yet has no values to miss, so it causes no warning. For any
    // other kind of provider the cast gives null, and a missing value is reported.
    if (text || (manager && !manager->IsInitialized())) return;
    engine::logWarning("[Localization] Value for key '" + key + "' does not exist (" + PlaceOf(node) +
                       "). Check the key for spaces, typos and other mistakes.");
}

std::string TextOf(const engine::Node& node) {
    const auto* label = node.get<engine::TextBlock>();
    return label ? label->text() : std::string();
}

}  // namespace

ENGINE_DESCRIBE(LocalizedComponent) {}

ENGINE_DESCRIBE(LocalizedText) {
    FIELD(_textId);
    FIELD(_defaultText);
}

ENGINE_DESCRIBE(LocalizedTextGroup::TextData) {
    FIELD(_textId);
    FIELD(_defaultText);
    FIELD(_textGraphics);
}

ENGINE_DESCRIBE(LocalizedTextGroup) {
    FIELD(_textData);
}

ENGINE_DESCRIBE(InklineRTLByMatrix) {
    FIELD(_textMatrix);
}

ENGINE_DESCRIBE(Inkline3DRTLByMatrix) {}

void LocalizedComponent::SetLocalizationProvider(ILocalizationProvider* provider) {
    // Setting the same provider again neither subscribes twice nor rewrites the text.
    if (provider == _localizationProvider) return;
    _localizationProvider = provider;
    _changeSubscription.reset();
    if (!provider) return;
    _changeSubscription = provider->SubscribeChanged([this](const engine::Culture&) { UpdateText(); });
    UpdateText();
}

void LocalizedComponent::started() {
    // A provider that was set before the start is kept.
    if (!_localizationProvider) SetLocalizationProvider(Localization::LocalizationProvider::Shared());
}

void LocalizedText::created() {
    if (node().get<engine::TextBlock>()) _defaultText = TextOf(node());
}

std::string LocalizedText::Text() const {
    return TextOf(node());
}

void LocalizedText::SetText(const std::string& text) {
    Write(node().get<engine::TextBlock>(), text);
}

void LocalizedText::SetLocalizedText(std::string key, std::string defaultText) {
    // Both are stored so that UpdateText can repeat the lookup after the next change of language.
    _textId = std::move(key);
    _defaultText = std::move(defaultText);
    SetText(Localized(_textId, _defaultText));
}

void LocalizedText::UpdateText() {
    // The provider is dereferenced unchecked, so one must be set before this runs;
    // SetLocalizationProvider calls it after its own null check.
    Translate(node(), *LocalizationProvider(), _textId, _defaultText);
}

void LocalizedTextGroup::created() {
    for (TextData& text : _textData) {
        if (text._textGraphics) text._defaultText = TextOf(*text._textGraphics);
    }
}

void LocalizedTextGroup::UpdateText() {
    for (const TextData& text : _textData) {
        if (text._textGraphics) {
            Translate(*text._textGraphics, *LocalizationProvider(), text._textId, text._defaultText);
        }
    }
}

std::string InklineRTLByMatrix::Text() const {
    return TextOf(node());
}

void InklineRTLByMatrix::SetText(const std::string& text) {
    auto* label = node().get<engine::TextBlock>();
    if (!label) return;
    // An empty text has no first character to judge by, so the direction stays as it was.
    if (!text.empty()) {
        std::size_t position = 0;
        const char32_t first = engine::toCharacters(engine::toLowerInvariant(text)).front();
        bool isFound = false;
        while (position < _textMatrix.size()) {
            // Each call moves position on by one character. With "אב" in the matrix, "אx" turns
            // the label, but " אx" doesn't, because its first character is a space.
            isFound |= engine::nextCharacter(_textMatrix, position) == first;
        }
        label->setRightToLeft(isFound);
    }
    label->setText(text);
}

}  // namespace Kestrova::Localization
