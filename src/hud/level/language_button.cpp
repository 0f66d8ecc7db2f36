/*
 * Offers a choice of language through a flag button and leaves the word level once the language
 * has changed. The view passes taps on as an event; the controller decides when the button is seen
 * and opens the selection through a placement. The change itself comes back as a
 * LanguageChangedMessage, so it makes no difference where the language was chosen.
 */
#include "hud/level/language_button.h"

#include "contact/api/language.h"
#include "engine/base/type_builder.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "level/word_game.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(ChangeLanguageButtonView) {
    FIELD(_root);
    FIELD(_button);
    FIELD(_flag);
    FIELD(_languageAssets);
}
ENGINE_DESCRIBE(ChangeLanguageButtonController) {
    FIELD(_inWordGame);
    OPTIONAL(_view);
}

void ChangeLanguageButtonView::created() {
    _button->onClick.subscribe(life(), [this] { ButtonPressed.raise(); });
}

void ChangeLanguageButtonView::SetActive(bool state) {
    _root->setActive(state);
}

void ChangeLanguageButtonView::SetCurrentLanguage(const std::string& langCode) {
    _flag->setSprite(_languageAssets->GetSprite(langCode));
}

void ChangeLanguageButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
}

void ChangeLanguageButtonController::OnViewLoaded() {
    View()->ButtonPressed.subscribe(life(), [this] { ChooseLanguage(); });
    FeatureController::OnViewLoaded();
}

void ChangeLanguageButtonController::enabled() {
    FeatureController::enabled();
    // The registration is tied to the time the component is enabled. In another mode than Word the
    // message changes nothing here.
    whileEnabled().add(Messaging::Messenger::Default().Register<LanguageChangedMessage>([](const auto&) {
        auto* manager = AM::Find<IGameManager>();
        if (manager && manager->CurrentGameMode() == GameMode::Word)
            manager->GameModeTransition(GameMode::Vistas);
    }));
}

void ChangeLanguageButtonController::UpdateState() {
    const auto* manager = AM::Find<IGameManager>();
    const auto* player = AM::Find<Player>();
    const auto* configuration = AM::Find<IConfiguration>();
    constexpr IntSetting lastLevel{"language_button_visible_until_level", 5};
    const int level = player ? player->NextLevelIndex() : 0;
    // Seen from next level 2 up to the setting, 5 by default: 2 and 5 show it, 1 and 6 don't.
    // Without a player the level counts as 0, which hides it. IsFeatureEnabled() comes first
    // because Feature() is dereferenced right after it.
    const bool isShown = IsFeatureEnabled() && Feature()->SupportedLanguages().size() > 1 && manager &&
                         !manager->IsDailyChaseActive() && level >= 2 && configuration &&
                         level <= lastLevel(*configuration);
    View()->SetActive(isShown);
    if (isShown) View()->SetCurrentLanguage(Feature()->Language());
}

void ChangeLanguageButtonController::ChooseLanguage() {
    // Without _inWordGame no level is looked up, so the check for a completed one can't stop the
    // choice.
    const auto* level = _inWordGame ? CurrentLevel() : nullptr;
    if (level && level->Game() && level->Game()->IsCompleted()) return;
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || !Feature()) return;
    const auto* session = AM::Find<IGameSession>();
    // The funnel tells where the choice began; without a session its source stays empty.
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = session ? session->GameModeId() : "";
    funnel->Trigger = "button_clicked";
    funnel->Type = Feature()->Tag();
    placements->Invoke(std::make_shared<SelectLanguageAction>(LanguageSettingsInData{Feature()->Language()},
                                                              nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
