#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "engine/base/completion.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
#include "features/api/game_manager.h"

namespace Kestrova::Tillwick {
class IPurchasingApi;
struct InAppTriggersData;
}  // namespace Kestrova::Tillwick

namespace Marrowtap {

class APopup;

enum class PopupID : int;  // popup_id.h names them all

// What analytics hears of a popup's opening; whoever opens it fills what it knows.
struct PopupEventData {
    std::string Name;  // usually that of the popup
    bool IsInapp = false;
    std::string TriggerPlace;  // the code that opens it: "WordGame::Quit"
    std::string Trigger;
    std::int32_t Id = 0;  // of in-app messages and personal offers
    std::optional<std::string> Header, Message;
    std::string ClosureSource;
    std::shared_ptr<const Kestrova::Tillwick::InAppTriggersData> TriggersData;
    Kestrova::Tracking::FunnelPtr Funnel;
};

// In-data and out-data are records of the popup's own, such as StorePopupInData; empty for none.
using PopupClosed = std::function<void(bool cancelled, const std::any& outData)>;
using PopupCloseCompleted =
    std::function<void(APopup* popup, bool cancelled, const std::any& inData, const std::any& outData)>;
using PopupShowing = std::function<void(APopup& popup, const std::any& inData)>;

// What the opener of a popup hears of it. Each is called once for each showing; where a popup can't be shown, `Closed`
// and `CloseCompleted` are, as cancelled.
struct PopupCallbacks {
    PopupClosed Closed;                  // it begins to leave
    PopupCloseCompleted CloseCompleted;  // it is gone
    PopupShowing Showing;                // it stands, filled, and begins to arrive
    engine::Completion<> Completion;     // it has faded away
};

// Opens, stacks and closes all popups of the game. There is no queue: what must wait for its turn is an action of a
// placement.
class IPopupManager {
public:
    virtual ~IPopupManager() = default;

    // False when the popup doesn't exist or is being loaded already; nobody is called then.
    virtual bool Show(PopupID id, std::any inData = {}, PopupEventData eventData = {},
                      PopupCallbacks callbacks = {}) = 0;
    // Makes the popup without showing it; none when it can't be had.
    virtual void LoadPopup(PopupID id, std::function<void(APopup*)> handler) = 0;
    virtual void HidePopupByID(PopupID id, bool cancelled) = 0;
    // For the back key: hides the one on top if that lets it. False when none is open.
    virtual bool CloseActivePopup() = 0;
    virtual void ForceCloseAllPopups() = 0;
    // For real money: what they offer, and for what price, may have changed.
    virtual void CloseWhatSells() = 0;

    virtual APopup* ActivePopup() const = 0;  // on top, or none
    virtual int ActivePopupsCount() const = 0;
    bool HasActivePopups() const { return ActivePopupsCount() > 0; }
    virtual bool HasActivePopup(PopupID id) const = 0;
    virtual bool IsExists(PopupID id) const = 0;
    virtual APopup* GetPopupByIdIfLoaded(PopupID id) const = 0;

    // Before a mode's scene is set up: closes the popups that have no place there, loads those that stay ready for it, and
    // drops the others.
    virtual void PrepareForGameMode(Kestrova::Tillwick::GameMode mode) = 0;

    // A popup that was shown, and one that has begun to leave.
    engine::Event<PopupID> PopUpShowEvent, PopUpClosed;

    // Popups tell their manager when they begin to leave and when they are gone.
    virtual void OnPopupHiding(APopup& popup) = 0;
    virtual void Release(PopupID id) = 0;

    // Messages with a text and a button.
    bool ShowMessagePopup(std::string headerText, std::string messageText, std::string buttonText = "Ok",
                          int coins = 0, PopupClosed popupClosed = {},
                          std::optional<PopupEventData> eventData = {});
    void ShowLowDiskSpacePopup();
    void ShowNoInternetPurchasePopup();
    void ShowNoInternetPopup(PopupClosed closedHandler = {});
    void ShowAdBlockPopup(PopupClosed closedHandler = {});
    void ShowAdsNotReadyPopup(PopupClosed closedHandler = {});
    void ShowNextLevelLoadingErrorPopup();
    void ShowSignInError();
    void ShowSomethingWendWrondPopup(PopupClosed closedHandler = {});
    engine::Task<void> ShowSomethingWendWrondPopupAsync();
    void ShowStoreNotInitializedPopup();

    // The store, or a message why it can't be opened now. `sender` is recorded with the purchases.
    void ShowStore(const std::string& sender, std::any data = {});
    // Whether something can be bought now; tells the player when it is the network's or the store's fault.
    bool ShowStoreErrorIfCannotPurchase(const Kestrova::Tillwick::IPurchasingApi* purchasingApi);
};

}  // namespace Marrowtap

namespace Kestrova {
using Marrowtap::PopupID;
}
