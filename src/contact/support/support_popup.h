#pragma once

#include "contact/api/customer_support.h"
#include "effects/base_effect.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// Where the player finds help, the game's terms, what support asks him for, and the way to delete his account.
class SupportPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(SupportPopup, Marrowtap::APopup)

public:
    // Bound in the layout.
    void PaymentIssue() { ContactOnLeave(Support::CustomerSupportCategory::PaymentIssue); }
    void BugReport() { ContactOnLeave(Support::CustomerSupportCategory::Bug); }
    void GeneralIssue() { ContactOnLeave(Support::CustomerSupportCategory::GeneralIssue); }
    void PrivacyRequest() { Contact(this, Support::CustomerSupportCategory::PrivacyRequest).forget(); }
    void RequestDeletion();
    // "version", "uid" or "secret".
    void Copy(const std::string& what);
    void Credits();

    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    // Who comes back from writing isn't greeted by an ad.
    void ContactOnLeave(Support::CustomerSupportCategory category);
    static engine::Task<void> Contact(engine::Ref<SupportPopup> self,
                                      Support::CustomerSupportCategory category);

    engine::Ref<engine::Text> versionText, uidText, secretText, copyTextToolTip;
    engine::Ref<BaseEffect> copyTextCanvasGroup;
    engine::Ref<engine::Button> privacyPolicy, creditsButton, termsButton, deletionRequestButton;
    engine::Ref<engine::Node> _loadingContainer;
    bool _isWaitingForContact = false;
};

}  // namespace Kestrova::Tillwick::Presentation
