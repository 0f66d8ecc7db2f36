#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/node.h"
#include "ui/api/localization.h"

namespace engine {
class TextBlock;
}

namespace Kestrova {

// Sets a text that is in the player's language already: all code that shows texts goes this way. A text that begins
// with a Hebrew or Arabic letter is shaped, runs from right to left and stands at the right where others stand at the
// left. That is done for languages that are written so, or when it is asked for. Nothing happens without a label.
void SetLocalizedText(engine::TextBlock* label, const std::string& text, bool forceRtlConvertion = false);
// Looks the text up before.
void SetLocalizedTextId(engine::TextBlock* label, std::string_view key, std::string_view defaultText,
                        bool forceRtlConvertion = false);

namespace TextHelper {
// For plain labels: the Hebrew and Arabic letters backwards, then everything else as it was.
std::string ReverseHebrewAndArabic(std::string_view text);
bool IsHebrewOrArabic(char32_t character);
}  // namespace TextHelper

}  // namespace Kestrova

namespace Kestrova::Localization {

// Keeps its subscription to the session's provider, or to another one. The base of both components below.
class LocalizedComponent : public engine::Component {
    ENGINE_TYPE(LocalizedComponent, engine::Component)

public:
    ILocalizationProvider* LocalizationProvider() const { return _localizationProvider; }
    // None leaves the texts as they are from now on. The provider must outlive the component.
    void SetLocalizationProvider(ILocalizationProvider* provider);
    void started() override;
    void destroyed() override { _changeSubscription.reset(); }

protected:
    virtual void UpdateText() = 0;

private:
    ILocalizationProvider* _localizationProvider = nullptr;
    engine::Subscription _changeSubscription;
};

// Shows the text of a key on the label of its node, in the player's language and anew whenever that changes.
class LocalizedText final : public LocalizedComponent {
    ENGINE_TYPE(LocalizedText, LocalizedComponent)

public:
    const std::string& TextId() const { return _textId; }
    const std::string& DefaultText() const { return _defaultText; }
    std::string Text() const;
    void SetText(const std::string& text);
    // Another text, by its key.
    void SetLocalizedText(std::string key, std::string defaultText);

    void created() override;

private:
    void UpdateText() override;

    std::string _textId;
    std::string _defaultText;  // what the label was made with
};

// The same for several labels.
class LocalizedTextGroup final : public LocalizedComponent {
    ENGINE_TYPE(LocalizedTextGroup, LocalizedComponent)

public:
    struct TextData {
        ENGINE_RECORD(TextData)
        std::string _textId, _defaultText;
        engine::Ref<engine::Node> _textGraphics;
    };
    void created() override;

private:
    void UpdateText() override;

    std::vector<TextData> _textData;
};

// Turns the label of its node around when its text begins with one of the given letters.
class InklineRTLByMatrix : public engine::Component {
    ENGINE_TYPE(InklineRTLByMatrix, engine::Component)

public:
    std::string Text() const;
    void SetText(const std::string& text);

private:
    std::string _textMatrix = "אבגדהוזחטיכלמםנןסעפףצץקרשת";
};

// The same for a label that stands in the world.
class Inkline3DRTLByMatrix final : public InklineRTLByMatrix {
    ENGINE_TYPE(Inkline3DRTLByMatrix, InklineRTLByMatrix)
};

}  // namespace Kestrova::Localization
