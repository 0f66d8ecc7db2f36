/*
 * Ties support, reminders, privacy and sharing to the host and the engine. AddContact adds the
 * services and leaves two initializers with the host for what needs a finished service provider:
 * telling the ads of the consent, and listening to placements. registerContactTypes separately
 * makes the popups, items and buttons known to the engine's type registry.
 */
#include "contact/api/contact.h"

#include "contact/account/account_deletion.h"
#include "contact/privacy/privacy_popups.h"
#include "contact/reminders/notification_popups.h"
#include "contact/reminders/notifications_feature.h"
#include "contact/settings/language_popup.h"
#include "contact/settings/settings_popup.h"
#include "contact/social/farm_buttons.h"
#include "contact/social/get_help.h"
#include "contact/social/invite_friends.h"
#include "contact/social/mailing_list.h"
#include "contact/social/rate_us_popup.h"
#include "contact/social/share_popup.h"
#include "contact/support/customer_support.h"
#include "contact/support/loading_help.h"
#include "contact/support/support_popup.h"
#include "engine/base/type_info.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"

namespace Kestrova::Tillwick {

void AddContact(IServiceCollection& services) {
    AddSupport(services);
    AddNotifications(services);
    // Can't be done right here: TellAdsOfConsent reads the player from the provider, and at this
    // point services are still being added.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { TellAdsOfConsent(provider); }, "AdsConsent");
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            // The listeners are added to this one collection. The deletion popup doesn't depend on
            // being registered first, since it puts itself at the front of the queue with
            // AddFirst.
            auto& placements = provider.Get<PlacementCollection>();
            AccountDeletionUtils::RegisterPlacements(placements);
            GdprAction::RegisterPlacements(placements);
            JoinMailingListAction::RegisterPlacements(placements);
        },
        "ContactPlacements");
}

// The types are listed one by one and nothing here finds them by itself, so a new popup or item of
// these folders needs its own line.
void registerContactTypes(engine::TypeRegistry& types) {
    types.add<Presentation::SettingsPopup2>();
    types.add<SettingsBottomButtonController>();
    types.add<Presentation::LanguageSettingsPopup>();
    types.add<Presentation::LanguageToggleItem>();
    types.add<Presentation::SupportPopup>();
    types.add<Presentation::AccountDeletionConfirmationPopup>();
    types.add<Presentation::GdprPopup>();
    types.add<Presentation::AdsTrackingConsentFlowPopup>();
    types.add<Presentation::AdsTrackingControlPopup>();
    types.add<Presentation::NotificationAuthorizationPopup>();
    types.add<Presentation::OpenNotificationSettingsPopup>();
    types.add<TillwickShared::UI::LoadingScreenCustomerSupportView>();
    types.add<TillwickShared::UI::RateUsPopup>();
    types.add<Presentation::FriendRewardView>();
    types.add<Presentation::InviteFriendPopupItem>();
    types.add<Presentation::InviteFriendPopup>();
    types.add<Presentation::GiftFriendItem>();
    types.add<TillwickShared::UI::InviteFriendGiftsPopup>();
    types.add<GetHelpButtonUI>();
    types.add<GetHelpPopup>();
    types.add<SharePopup>();
    types.add<Presentation::ShareButtonController>();
    types.add<Presentation::MailingListButtonController>();
    types.add<Presentation::ShareItem>();
    types.add<TillwickShared::Modules::Share::JoinMailingList>();
    types.add<GameStartJoinMailingListPopup>();
}

}  // namespace Kestrova::Tillwick
