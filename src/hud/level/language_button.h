#pragma once

#include "core/api/messenger.h"
#include "engine/draw/image.h"
#include "engine/ui/button.h"
#include "features/api/feature_controller.h"
#include "ui/api/language_assets.h"
#include "ui/api/localization_feature.h"

namespace Kestrova::Tillwick::Presentation {

// The flag of the language that the words are in.
class ChangeLanguageButtonView final : public engine::Component {
    ENGINE_TYPE(ChangeLanguageButtonView, engine::Component)

public:
    engine::Event<> ButtonPressed;

    void created() override;
    void SetActive(bool state);
    void SetCurrentLanguage(const std::string& langCode);

private:
    engine::Ref<engine::Node> _root;
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Image> _flag;
    engine::Ref<Localization::LanguageAssetCollection> _languageAssets;
};

// Lets a new player choose another language right in one of his first levels. When he does, there or in the settings, the
// level is left: its words are those of the old language.
class ChangeLanguageButtonController final
    : public FeatureController<LocalizationFeature, ChangeLanguageButtonView> {
    ENGINE_TYPE(ChangeLanguageButtonController, engine::Component)

public:
    void created() override;
    void enabled() override;

protected:
    void OnViewLoaded() override;
    void UpdateState() override;

private:
    void ChooseLanguage();

    bool _inWordGame = false;
};

}  // namespace Kestrova::Tillwick::Presentation
