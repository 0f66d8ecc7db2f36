/*
 * Leads the player through deleting the account, from the first question to the new beginning. The
 * popup's Answer starts DeleteUserAccount after a yes to the first question, and
 * ConfirmDeletionRequest after either answer to the second. What links the two steps is kept in
 * the player's info: the pending flag and the day of the request, which IsRequested reads when
 * "AppLoaded" comes to decide whether the popup is queued. Both steps put their question to the
 * account service through Ask.
 */
#include "contact/account/account_deletion.h"

#include <limits>
#include <utility>

#include "cloud/api/account.h"
#include "core/api/analytics_event.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "platform/support_requests.h"
#include "player/api/player.h"
#include "ui/api/actions.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

using Marrowtap::IPopupManager;

namespace {

// In its turn, so that nothing else opens over it.
void TellOfFailure() {
    AM::Get<PlacementCollection>().Invoke(
        std::make_shared<MessageAction>(
            Localized("delete.account.fail.title", "Delete account failed"),
            Localized(
                "delete.account.fail.description",
                "Delete process initiation failed. Please try again or contact support. Privacy and data "
                "security are our priority."),
            "Ok", nullptr, nullptr),
        std::numeric_limits<int>::max());
}

// The flag tells the service which step this is: false for the request, true for the final word.
// Only the answer "ok" counts as a yes; no answer at all is a no. Errors pass through to the
// caller.
engine::Task<bool> Ask(bool isConfirmed) {
    const std::optional<std::string> answer =
        co_await AM::Get<IUserAccountApi>().DeleteAsync(isConfirmed, {});
    co_return answer == "ok";
}

}  // namespace

namespace AccountDeletionUtils {

void TellOfRequest() {
    AM::Get<IPopupManager>().ShowMessagePopup(
        Localized("delete.account.success.title", "Delete account"),
        Localized("delete.account.success.description",
                  "Delete process initiated. Privacy and data security are our priority."),
        "Ok");
}

engine::Task<void> DeleteUserAccount() {
    if (!HasInternet()) {
        AM::Get<IPopupManager>().ShowNoInternetPopup();
        co_return;
    }
    const bool isAccepted = co_await Ask(false);
    // Looked up only after the wait, and with Find, as the player may no longer be there by then.
    // In that case nothing is noted, shown or sent.
    auto* player = AM::Find<Player>();
    if (!player) co_return;
    if (isAccepted) {
        player->Info().isPendingRemoveAccount = true;
        // Only the day is kept, without the hour, so IsRequested counts whole calendar days.
        player->Info().removeAccountRequestTime = engine::Session::current().clock().localNow().date();
        player->SetChanged();
        TellOfRequest();
    } else {
        TellOfFailure();
    }
    // Sent for acceptance and refusal alike, but not when the player was offline, since that
    // returned above.
    Event("delete_account_request").AddParameter("is_delete_account_ok", isAccepted).Send();
}

engine::Task<void> ConfirmDeletionRequest(bool confirmed) {
    // Reports what the player chose, not whether the deletion then succeeded.
    Event("delete_account_approve").AddParameter("result", confirmed ? "Approve" : "Cancel").Send();
    // Gets the player anew at each use, so that no reference is held across the wait below.
    const auto setFlags = [](bool isPending, bool isConfirmed) {
        auto& player = AM::Get<Player>();
        player.Info().isPendingRemoveAccount = isPending;
        player.Info().isRemoveAccountConfirmed = isConfirmed;
        player.SetChanged();
    };
    // A no clears both flags, and with the pending one gone IsRequested stops asking. A yes sets
    // both before the service is called, so the choice is already noted while the answer is
    // awaited.
    setFlags(confirmed, confirmed);
    if (!confirmed) co_return;
    bool isDeleted = false;
    // An engine::Error is treated like a refusal: isDeleted stays false and the flags are set back
    // below.
    try {
        isDeleted = co_await Ask(true);
    } catch (const engine::Error& error) {
        engine::logWarning("[Account] " + error.message());
    }
    // The services may have gone during the wait, and the AM::Get calls below need them.
    if (!AM::Services()) co_return;
    if (isDeleted) {
        // Local data goes only after the service has answered "ok"; a failed deletion leaves the
        // folder as it is.
        engine::guarded("Support requests", [] { engine::files::removeFolder(platform::supportFolder()); });
        AM::Get<IUserAccountApi>().BeginAnew();
    } else {
        // The day of the request isn't touched, so a failed try doesn't lengthen the week.
        setFlags(true, false);  // the next start asks again
        TellOfFailure();
    }
}

bool IsRequested() {
    const PlayerInfo& info = AM::Get<Player>().Info();
    const engine::DateTime today = engine::Session::current().clock().localNow().date();
    // Asked for on the 1st, this holds through the 7th (6 days) and ends on the 8th (7 days). The
    // pending flag itself stays set after that.
    return info.isPendingRemoveAccount && (today - info.removeAccountRequestTime).totalDays() < 7;
}

void RegisterPlacements(PlacementCollection& placements) {
    placements["AppLoaded"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        // Judged each time the placement fires, not when the listener is added, so a request made
        // later is seen too.
        if (!IsRequested()) return;
        // Goes to the front of the queue, ahead of what other listeners have already put there.
        queue.AddFirst(std::make_shared<Marrowtap::PopupAction>(
            Marrowtap::PopupID::account_deletion_confirmation_popup,
            AccountDeletionConfirmationPopupInData{.DeletionWasRequested = true}, args.Placement(),
            args.Funnel()));
    });
}

}  // namespace AccountDeletionUtils

namespace Presentation {

ENGINE_DESCRIBE(AccountDeletionConfirmationPopup) {
    FIELD(_header);
    FIELD(_text);
    FIELD(_cancelButtonText);
    FIELD(_confirmButton);
    FIELD(_cancelButton);
}

void AccountDeletionConfirmationPopup::created() {
    APopup::created();
    // Both buttons end in Answer, which tells the two questions apart by _deletionWasRequested.
    _confirmButton->onClick.subscribe(life(), [this] { Answer(true); });
    _cancelButton->onClick.subscribe(life(), [this] { Answer(false); });
}

void AccountDeletionConfirmationPopup::OnShowing(const AccountDeletionConfirmationPopupInData* data,
                                                 engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Without data the second question is shown, in line with the default of the struct.
    _deletionWasRequested = !data || data->DeletionWasRequested;
    if (_deletionWasRequested) {
        SetLocalizedTextId(_header.get(), "delete.account.confirm.title", "Delete for good?");
        SetLocalizedTextId(
            _text.get(), "delete.account.confirm.text",
            "You asked us to delete your account. If you go on, nothing of your farm will be left, and "
            "the game starts over. Or keep it, and everything stays as it is.");
        SetLocalizedTextId(_cancelButtonText.get(), "delete.account.confirm.keep", "Keep my farm");
    } else {
        SetLocalizedTextId(_header.get(), "delete.account.ask.title", "Delete account?");
        SetLocalizedTextId(
            _text.get(), "delete.account.ask.text",
            "Your farm, your coins and all that you have bought will be gone: on this device and in the "
            "cloud. The game asks you once more at its next start.");
        SetLocalizedTextId(_cancelButtonText.get(), "delete.account.ask.keep", "Keep it");
    }
}

void AccountDeletionConfirmationPopup::Answer(bool confirmed) {
    // Only a no to the first question works offline, as it starts nothing. In the other cases the
    // popup stays open, so the player can answer again once connected.
    if ((confirmed || _deletionWasRequested) && !HasInternet()) {
        AM::Get<IPopupManager>().ShowNoInternetPopup();
        return;
    }
    Hide(false);
    if (_deletionWasRequested) {
        // Nobody awaits these tasks. They are free functions that don't use the popup, so it may
        // be gone before they end.
        AccountDeletionUtils::ConfirmDeletionRequest(confirmed).forget();
    } else if (confirmed) {
        AccountDeletionUtils::DeleteUserAccount().forget();
    }
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
