/*
 * Lets the player pick one of two farms and gives his answer to the action that came with the
 * data. OnShowing fills in the levels, and Refresh, run there and at each change of a toggle, sets
 * whether he can confirm and which loss he is warned of. Confirm reads the toggles, reports the
 * choice, hides the pop-up and calls the action, with true for the cloud's farm.
 */
#include "cloud/account/merge_accounts_popup.h"

#include "analytics/api/analytics.h"
#include "cloud/api/cloud.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player2.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(MergeAccountsPopup) {
    FIELD(_confirmButton);
    FIELD(_farmCloudToggle);
    FIELD(_farmDeviceToggle);
    FIELD(_cloudTitleText);
    FIELD(cloudLevelText);
    FIELD(deviceLevelText);
    FIELD(_warning);
}

void MergeAccountsPopup::created() {
    APopup::created();
    _confirmButton->onClick.subscribe(life(), [this] { Confirm(); });
    // Refresh reads both toggles itself, so it doesn't matter which of them changed or in which
    // order.
    for (engine::Toggle* toggle : {_farmCloudToggle.get(), _farmDeviceToggle.get()})
        toggle->onChanged.subscribe(life(), [this](bool) { Refresh(); });
}

void MergeAccountsPopup::OnShowing(const MergeAccountsInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const auto* signIn = AM::Find<ISignInApi>();
    _cloudTitleText->setText(signIn && signIn->IsAppleUser() ? "Apple ID"
                                                             : Localized("merge_accounts.saved", "Saved"));
    const auto level = [](int number) {
        return engine::formatShown(Localized("merge_accounts.level", "Level {0}"), {number});
    };
    // Without data the cloud's farm shows level 1, and the device's never shows less.
    cloudLevelText->setText(level(data ? data->CloudLevel : 1));
    deviceLevelText->setText(level(std::max(AM::Get<Player2>().Level(), 1)));
    _farmCloudToggle->setInteractable(true);
    _farmDeviceToggle->setInteractable(true);
    // No toggle has changed yet, so the button and the warning have to be brought up to date by
    // hand.
    Refresh();
}

void MergeAccountsPopup::Refresh() {
    const bool cloud = _farmCloudToggle->isOn(), device = _farmDeviceToggle->isOn();
    _confirmButton->setInteractable(cloud || device);
    // The warning names the farm that isn't chosen. Before any choice it may only hint that the
    // saved one was played elsewhere.
    _warning->setText(
        cloud    ? Localized("merge_accounts.lose_device", "The farm on this device will be gone for good.")
        : device ? Localized("merge_accounts.lose_saved", "The saved farm will be gone for good.")
        : Data() && Data()->IsFromElsewhere
            ? Localized("merge_accounts.elsewhere", "The saved farm was last played on another device.")
            : "");
}

void MergeAccountsPopup::Confirm() {
    const bool cloud = _farmCloudToggle->isOn();
    if (!Data() || (!cloud && !_farmDeviceToggle->isOn())) return;
    // A second tap must not run the action again.
    _confirmButton->setInteractable(false);
    // Copied, since the data may not outlast the hiding of the pop-up.
    const auto action = Data()->Action;
    // The level is sent as it is shown, "Level 12" for example, and so in the player's language.
    Event("user_conflict")
        .AddParameter("level", deviceLevelText->text())
        .AddParameter("choice", std::string(cloud ? "cloud" : "device"))
        .Send();
    Hide(false);
    // Comes last, because the action may cancel waiting questions or restart the game.
    action(cloud);
}

}  // namespace Kestrova::Tillwick
