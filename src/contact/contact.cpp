#include "contact/api/contact.h"

#include "contact/account/account_deletion.h"
#include "contact/privacy/privacy_popups.h"
#include "contact/support/customer_support.h"
#include "contact/support/loading_help.h"
#include "contact/support/support_popup.h"
#include "engine/base/type_info.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"

namespace Kestrova::Tillwick {

void AddContact(IServiceCollection& services) {
    AddSupport(services);
    Hosting::AddHostInitializer(services, [](IServiceProvider& provider) { TellAdsOfConsent(provider); }, "AdsConsent");
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            AccountDeletionUtils::RegisterPlacements(placements);
            GdprAction::RegisterPlacements(placements);
        },
        "ContactPlacements");
}

void registerContactTypes(engine::TypeRegistry& types) {
    types.add<Presentation::SupportPopup>();
    types.add<Presentation::AccountDeletionConfirmationPopup>();
    types.add<Presentation::GdprPopup>();
    types.add<Presentation::AdsTrackingConsentFlowPopup>();
    types.add<Presentation::AdsTrackingControlPopup>();
    types.add<TillwickShared::UI::LoadingScreenCustomerSupportView>();
}

}  // namespace Kestrova::Tillwick
