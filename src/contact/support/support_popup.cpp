/*
 * Shows the player his version, user ID and secret, and leads on to support, the legal texts, the
 * credits and the deletion of his account. Buttons held as fields are subscribed in created, while
 * the contact and copy operations are described by name for the layout. Contact is a coroutine
 * that its callers don't await: a flag lets one run at a time, and the popup hides when it ends,
 * well or not.
 */
#include "contact/support/support_popup.h"

#include <utility>

#include "contact/account/account_deletion.h"
#include "contact/api/legal.h"
#include "contact/api/support.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "host/api/am.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "ui/api/localization_feature.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using Support::CustomerSupportCategory;

ENGINE_DESCRIBE(SupportPopup) {
    FIELD(versionText);
    FIELD(uidText);
    FIELD(secretText);
    FIELD(copyTextToolTip);
    FIELD(copyTextCanvasGroup);
    FIELD(privacyPolicy);
    FIELD(creditsButton);
    FIELD(termsButton);
    FIELD(deletionRequestButton);
    FIELD(_loadingContainer);
    OPERATION(PaymentIssue);
    OPERATION(BugReport);
    OPERATION(GeneralIssue);
    OPERATION(PrivacyRequest);
    OPERATION(Copy);
}

void SupportPopup::created() {
    APopup::created();
    // A button that the layout leaves out is skipped. The actions may hold a plain this, so their
    // subscriptions are tied to life() and must not outlast the popup.
    const auto bind = [this](const engine::Ref<engine::Button>& button, std::function<void()> action) {
        if (button) button->onClick.subscribe(life(), std::move(action));
    };
    bind(privacyPolicy, [] { OpenPrivacyPolicy(); });
    bind(termsButton, [] { OpenTermsOfUse(); });
    bind(creditsButton, [this] { Credits(); });
    bind(deletionRequestButton, [this] { RequestDeletion(); });
}

void SupportPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Done before the check for the player, so that the container is off even when the labels
    // can't be filled.
    _loadingContainer->setActive(false);
    const auto* player = AM::Find<Player2>();
    if (!player) return;
    const auto* languages = AM::Find<LocalizationFeature>();
    const std::string language =
        languages && languages->IsInitializedAndEnabled() ? languages->Language() : "";
    // Hebrew and Arabic run from right to left, so the value goes first: "1.4.2 N" for a name N,
    // elsewhere "N 1.4.2". Until the localization is ready, the language is empty and the name
    // goes first.
    const bool isValueFirst = language == "he" || language == "ar";
    const auto show = [](engine::Text* label, const std::string& name, const std::string& value,
                         bool valueFirst) {
        SetLocalizedText(label, valueFirst ? value + " " + name : name + " " + value);
    };
    show(versionText.get(), Localized("vistas.settings.version", "Version Number:"),
         platform::Services::current().device.version, isValueFirst);
    show(uidText.get(), Localized("vistas.settings.user_id", "User ID:"), player->UserId(), false);
    show(secretText.get(), Localized("vistas.settings.secret", "Secret:"), player->Secret(), isValueFirst);
}

void SupportPopup::ContactOnLeave(CustomerSupportCategory category) {
    // Stored before the contact begins, so that the mark is already there when the player leaves
    // the game.
    engine::Preferences::current().setInt("dont_show_ads_on_return_from_support", 1);
    Contact(this, category).forget();
}

engine::Task<void> SupportPopup::Contact(engine::Ref<SupportPopup> self, CustomerSupportCategory category) {
    // A second press during a contact ends here and changes nothing.
    if (std::exchange(self->_isWaitingForContact, true)) co_return;
    self->_loadingContainer->setActive(true);
    // Kept until the popup is restored and only then thrown on, so that success and failure share
    // the same cleanup.
    std::optional<engine::Error> failure;
    try {
        co_await ICustomerSupportService::Instance().ContactSupport(AM::Services(), category);
    } catch (...) {
        failure = engine::Error::current();
    }
    // The popup may be gone after the wait, and its members must not be touched then.
    if (self) {
        self->_isWaitingForContact = false;
        self->_loadingContainer->setActive(false);
        self->Hide(false);
    }
    if (failure) throw *failure;
}

void SupportPopup::RequestDeletion() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups || !AM::Find<Player>()) return;
    // The confirmation is only shown while no request has been made.
    if (AccountDeletionUtils::IsRequested()) {
        AccountDeletionUtils::TellOfRequest();
    } else {
        popups->Show(Marrowtap::PopupID::account_deletion_confirmation_popup,
                     AccountDeletionConfirmationPopupInData{.DeletionWasRequested = false},
                     {"account_deletion_confirmation_popup", false, "SupportPopup", "icon_clicked"});
    }
}

void SupportPopup::Copy(const std::string& what) {
    const auto* player = AM::Find<Player2>();
    const platform::Services& platform = platform::Services::current();
    const std::string value = what == "version"            ? platform.device.version
                              : player && what == "uid"    ? player->UserId()
                              : player && what == "secret" ? player->Secret()
                                                           : "";
    // Empty for an unknown name, and for the ID or the secret without a player. The clipboard then
    // keeps what it had.
    if (value.empty()) return;
    platform.desktop->setClipboard(value);
    SetLocalizedText(copyTextToolTip.get(),
                     engine::formatShown(Localized("support.copied", "Copied : {0}"), {value}));
    copyTextCanvasGroup->Play();
}

void SupportPopup::Credits() {
    Hide(false);
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->Show(Marrowtap::PopupID::credits_popup);
}

}  // namespace Kestrova::Tillwick::Presentation
