/*
 * Declares the language popup and the item it copies for each supported language. The popup marks
 * one item at the start, and the toggle group joins the items so that the popup can look for the
 * selected one.
 */
#pragma once

#include <string>
#include <vector>

#include "contact/api/language.h"
#include "engine/draw/image.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/toggle.h"
#include "ui/api/language_assets.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// A language in the list.
class LanguageToggleItem final : public engine::Component {
    ENGINE_TYPE(LanguageToggleItem, engine::Component)

public:
    void SetUp(const Localization::LanguageAsset& language, engine::Sprite* flag, engine::ToggleGroup& group,
               bool isSelected);
    bool Selected() const { return _toggle->isOn(); }
    const std::string& LanguageCode() const { return _languageCode; }

private:
    engine::Ref<engine::Toggle> _toggle;
    engine::Ref<engine::Image> _flagImage;
    engine::Ref<engine::Text> _langName;
    // Replaced in SetUp; the popup compares nothing with it, but passes it on when the item is
    // chosen.
    std::string _languageCode = "en";
};

// Lists the languages that the game speaks, the present one first, and switches the running game to the chosen one.
class LanguageSettingsPopup final : public Marrowtap::GenericPopup<LanguageSettingsInData> {
    ENGINE_TYPE(LanguageSettingsPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const LanguageSettingsInData* data, engine::Completion<> completionAware) override;

private:
    void Apply();
    // Takes a reference in place of this, so it can tell after the wait whether the popup still
    // exists.
    static engine::Task<void> ChangeLanguage(engine::Ref<LanguageSettingsPopup> self, std::string code);

    engine::Ref<engine::Button> _okButton;
    engine::Ref<engine::RectTransform> _popupPanel;
    engine::Ref<engine::Node> _connectButtonsContainer;
    engine::Ref<LanguageToggleItem> _langTogglePrefab;
    engine::Ref<engine::ToggleGroup> _langTogglesScrollContainer;
    engine::Ref<Localization::LanguageAssetCollection> _languageAssets;
    // The items made for the present showing, in the order of the assets and not in that of the
    // screen.
    std::vector<engine::Ref<LanguageToggleItem>> _supportedLangToggles;
    // True from the start of a change until it ends; Apply ignores presses meanwhile.
    bool _languageChangePending = false;
};

}  // namespace Kestrova::Tillwick::Presentation
