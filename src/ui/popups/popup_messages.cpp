/*
 * Puts together the game's standard messages and guards the way into the store. The message
 * methods pass localized texts to ShowMessagePopup, which wraps them for the one message popup and
 * hands them to Show, so they go through the same loading and checks as other popups. The store
 * checks show such a message themselves when they can name a reason to the player, and tell their
 * caller by the result whether to go on.
 */
#include "ui/popups/popup_messages.h"

#include <utility>

#include "data/api/connection_status.h"
#include "engine/base/log.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "store/api/purchasing_api.h"
#include "ui/api/localization.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

// The ready-made messages of the popup manager.

namespace Marrowtap {

using Kestrova::Localized;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::HasInternet;
using Kestrova::Tillwick::IPurchasingApi;

// On false the player has already been told why, so callers just stop. The connection is asked
// about first: someone offline whose store isn't initialized either hears about the Internet,
// which he can do something about. A missing purchasing service counts as not initialized.
bool CanOpenStore(IPopupManager& popups) {
    const auto* purchasing = AM::Find<IPurchasingApi>();
    if (!HasInternet()) {
        popups.ShowNoInternetPurchasePopup();
    } else if (!purchasing || !purchasing->IsInitialized()) {
        popups.ShowStoreNotInitializedPopup();
    } else {
        return true;
    }
    return false;
}

// Returns what Show returns. In PopupManager, false means that the request wasn't taken, for
// example because another message is still waiting for the popup to load; popupClosed isn't called
// then.
bool IPopupManager::ShowMessagePopup(std::string headerText, std::string messageText, std::string buttonText,
                                     int coins, PopupClosed popupClosed,
                                     std::optional<PopupEventData> eventData) {
    // Without event data of the caller the report carries the texts themselves. They have to be
    // copied here, before the lines below move them into the message. Data that the caller brings
    // is passed on as it is, so Header and Message aren't filled in for him.
    if (!eventData) {
        eventData.emplace();
        eventData->Name = "message";
        eventData->Header = headerText;
        eventData->Message = messageText;
    }
    Kestrova::MessagePopupInData message{std::move(messageText), std::move(headerText), std::move(buttonText),
                                         coins};
    PopupCallbacks callbacks;
    callbacks.Closed = std::move(popupClosed);
    return Show(PopupID::message, std::move(message), std::move(*eventData), std::move(callbacks));
}

void IPopupManager::ShowLowDiskSpacePopup() {
    ShowMessagePopup(Localized("message.popup.low_disc_space", "Low disk space"),
                     Localized("message.popup.device_out_of_space",
                               "Your device is running out of space. The app might not function properly."));
}

// For somebody who wanted to buy; ShowNoInternetPopup has the general text and can tell its caller
// when it was closed.
void IPopupManager::ShowNoInternetPurchasePopup() {
    ShowMessagePopup(
        Localized("message.popup_bad.internet.title", "No Internet connection"),
        Localized("message.popup_bad.internet.text", "In order to purchase connect to the Internet."));
}

void IPopupManager::ShowNoInternetPopup(PopupClosed closedHandler) {
    ShowMessagePopup(Localized("message.popup_bad.internet.title", "No Internet connection"),
                     Localized("message.popup_bad.purchase.text", "Please check your internet connection."),
                     "Ok", 0, std::move(closedHandler));
}

void IPopupManager::ShowAdBlockPopup(PopupClosed closedHandler) {
    ShowMessagePopup(Localized("message.popup.ad_block_detected.title", "Ad Block Detected"),
                     Localized("message.popup.ad_block_detected.text", "Please disable your ad blocker."),
                     "Ok", 0, std::move(closedHandler));
}

void IPopupManager::ShowAdsNotReadyPopup(PopupClosed closedHandler) {
    ShowMessagePopup(Localized("message.popup.ads_not_ready.title", "Sorry"),
                     Localized("message.popup.ads_not_ready.message",
                               "This video is not available at the moment, try again later!"),
                     "Ok", 0, std::move(closedHandler));
}

void IPopupManager::ShowNextLevelLoadingErrorPopup() {
    ShowMessagePopup(Localized("message.popup.loading_error", "Loading Error"),
                     Localized("message.popup.levels_loading_error", "Levels are being downloaded."));
}

void IPopupManager::ShowSignInError() {
    ShowMessagePopup(
        Localized("message.popup.sign_in_error", "Sign - In Error"),
        Localized("message.popup.something_wrong", "Oops something went wrong! Please try again."));
}

void IPopupManager::ShowSomethingWendWrondPopup(PopupClosed closedHandler) {
    ShowMessagePopup(Localized("message.popup.sorry", "Sorry!"),
                     Localized("message.popup.unable_process_request",
                               "We were unable to process this request, please try again later or contact "
                               "support through the settings gear."),
                     "Ok", 0, std::move(closedHandler));
}

// The task ends when the message is closed, however that happens, as the flag and the data of the
// handler are ignored. The handler holds its own copy of the completion source, which keeps it
// usable after this method has returned.
engine::Task<void> IPopupManager::ShowSomethingWendWrondPopupAsync() {
    engine::CompletionSource<void> closed;
    ShowSomethingWendWrondPopup([closed](bool, const std::any&) { closed.trySetResult(); });
    return closed.task();
}

void IPopupManager::ShowStoreNotInitializedPopup() {
    // Brings its own event data, so that reports can tell this message from the others by its
    // place. With that, ShowMessagePopup adds neither header nor text to the report.
    ShowMessagePopup(Localized("message.popup.slow_connection", "Slow connection"),
                     Localized("message.popup.store_not_init",
                               "Store is not initialized yet. Please try again a bit later."),
                     "Ok", 0, {}, PopupEventData{"message", false, "PopupManager::StoreNotInitialized"});
}

void IPopupManager::ShowStore(const std::string& sender, std::any data) {
    // Set before the check, so the purchasing service knows the sender even if the store doesn't
    // open.
    if (auto* purchasing = AM::Find<IPurchasingApi>()) purchasing->SetStoreSource(sender);
    // Asked here before anything is loaded. PopupManager asks again once the store popup is
    // loaded, which also covers those who call Show with the store's ID directly.
    if (!CanOpenStore(*this)) return;
    Show(PopupID::store, std::move(data), {"store", false, "InventoryController::ShowStore", "auto_opened"});
}

// True means that the purchase can go ahead and nothing was shown. A false isn't always visible to
// the player: a missing or busy store is merely logged, while a lost connection or an
// uninitialized store brings up a message. The first reason that applies wins, so offline and busy
// together give the message about the connection.
bool IPopupManager::ShowStoreErrorIfCannotPurchase(const IPurchasingApi* purchasingApi) {
    if (!purchasingApi) {
        engine::logWarning("Store reference is NULL");
    } else if (!HasInternet()) {
        ShowNoInternetPurchasePopup();
    } else if (!purchasingApi->IsInitialized()) {
        ShowStoreNotInitializedPopup();
    } else if (purchasingApi->IsBusy()) {
        engine::logWarning("Store is busy");
    } else {
        return true;
    }
    return false;
}

}  // namespace Marrowtap
