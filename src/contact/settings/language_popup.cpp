/*
 * Shows the supported languages as a group of toggles and switches the game to the chosen one.
 * OnShowing builds the list anew each time, Apply looks for the selected toggle when the button is
 * pressed, and ChangeLanguage waits for the switch behind a loading circle and then closes the
 * popup. The pending flag keeps a second press from starting another change meanwhile.
 */
#include "contact/settings/language_popup.h"

#include <algorithm>
#include <utility>

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "ui/api/localization_feature.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(LanguageToggleItem) {
    FIELD(_toggle);
    FIELD(_flagImage);
    FIELD(_langName);
}

void LanguageToggleItem::SetUp(const Localization::LanguageAsset& language, engine::Sprite* flag,
                               engine::ToggleGroup& group, bool isSelected) {
    _languageCode = language.LanguageCode();
    SetLocalizedText(_langName.get(), language.LanguageName());
    _flagImage->setSprite(flag);
    _toggle->setGroup(&group);
    // Set silently, so that filling the list doesn't look like a choice by the player.
    _toggle->setSilently(isSelected);
    if (isSelected) node().setAsFirstSibling();
}

ENGINE_DESCRIBE(LanguageSettingsPopup) {
    FIELD(_okButton);
    FIELD(_popupPanel);
    FIELD(_connectButtonsContainer);
    FIELD(_langTogglePrefab);
    FIELD(_langTogglesScrollContainer);
    FIELD(_languageAssets);
}

void LanguageSettingsPopup::created() {
    APopup::created();
    _okButton->onClick.subscribe(life(), [this] { Apply(); });
}

void LanguageSettingsPopup::OnShowing(const LanguageSettingsInData* data,
                                      engine::Completion<> completionAware) {
    if (auto* manager = AM::Find<IGameManager>()) manager->StopLoadingCircle();
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The sign-in buttons need both the caller's wish and the player's segment. The panel moves up
    // by 300 to make room for them and back to 0 without them.
    const bool canSignIn = data && data->ShowConnectButtons && IsPlayerIn(StartSignInButtonsEnabledSegments);
    constexpr float aboveSignIn = 300;
    _connectButtonsContainer->setActive(canSignIn);
    _popupPanel->setAnchoredPosition({0, canSignIn ? aboveSignIn : 0});
    // The vector is emptied before the old items are destroyed, so it never holds toggles of an
    // earlier showing, even if the method returns early below.
    for (const auto& item : std::exchange(_supportedLangToggles, {})) {
        if (item) item->node().destroy();
    }
    const auto* feature = AM::Find<LocalizationFeature>();
    if (!feature) return;
    // Without data the default of LanguageSettingsInData decides which language is marked.
    const std::string current = data ? data->LanguageCode : LanguageSettingsInData().LanguageCode;
    for (const auto& language : _languageAssets->Languages()) {
        const std::string& code = language.LanguageCode();
        if (!feature->IsLanguageSupported(code)) continue;
        auto& item = engine::instantiate(*_langTogglePrefab, &_langTogglesScrollContainer->node());
        item.SetUp(language, _languageAssets->GetSprite(code), *_langTogglesScrollContainer, code == current);
        _supportedLangToggles.emplace_back(&item);
    }
}

void LanguageSettingsPopup::Apply() {
    // With nothing selected the popup just closes and the language stays.
    const auto chosen = std::ranges::find_if(_supportedLangToggles,
                                             [](const auto& item) { return item && item->Selected(); });
    if (chosen == _supportedLangToggles.end()) {
        Hide(false);
    } else if (!_languageChangePending) {
        ChangeLanguage(this, (*chosen)->LanguageCode()).forget();
    }
}

// Static, with a counted reference and its own copy of the code, because the popup and its toggles
// may be gone before the switch has finished.
engine::Task<void> LanguageSettingsPopup::ChangeLanguage(engine::Ref<LanguageSettingsPopup> self,
                                                         std::string code) {
    self->_languageChangePending = true;
    if (auto* manager = AM::Find<IGameManager>()) manager->StartLoadingCircle();
    try {
        co_await AM::Get<LocalizationFeature>().SetLanguageAsync(std::move(code));
    } catch (...) {
        // A failed switch is logged and then treated like a finished one: the circle stops and the
        // popup closes.
        engine::logException(engine::Error::current(), "LanguageSettingsPopup");
    }
    if (auto* manager = AM::Find<IGameManager>()) manager->StopLoadingCircle();
    // Tested after the circle is stopped, so that the circle doesn't keep turning when the popup
    // has been destroyed.
    if (!self) co_return;
    self->_languageChangePending = false;
    self->Hide(false);
}

}  // namespace Kestrova::Tillwick::Presentation
