#pragma once

#include "cloud/api/cloud.h"
#include "engine/ui/toggle.h"
#include "host/api/service_provider.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {

// Ends the running game and begins it anew in a session of its own, with whatever save is there then. `between` runs when the
// old one has gone.
void RestartGame(std::function<void()> between = {});

// Decides after each sign-in whose progress goes on, that of this device or that of the cloud. While the player hasn't
// said it, nothing is written to the cloud. Purchases of the progress that ends go over into the one that goes on.
class SaveChoice final : public engine::Object, public Marrowtap::ICloudSaves {
public:
    explicit SaveChoice(IServiceProvider& services);

    bool IsSignedIn() const override;
    engine::Task<void> PushUserDataAsync(DatabaseUserDataDto record) override;

private:
    void OnSignInCompleted(const SignInCompletedEventArgs& result);
    void KeepNewerRecord();
    void RewardFirstLogin(const SignInCompletedEventArgs& result);
    void Choose(const DatabaseUserDataDto& record, bool cloud);
    bool GoOnWithCloud(const DatabaseUserDataDto& record);
    engine::Task<void> GoOnWithDevice(DatabaseUserDataDto record);
    // What was bought on another device is the player's here, too, whichever progress goes on.
    engine::Task<void> ClaimFrom(DatabaseUserDataDto record);
    // Without waiting for the next save that goes to the cloud.
    void PushNow();
    // Adds purchases that this save doesn't know, with what was bought.
    void Claim(const engine::Json& purchases);
    void NotePurchase(const Purchasing::PurchaseResult& result);

    IServiceProvider& _services;
    Player2& _player;
    Marrowtap::SaveManager& _saves;
    ISignInApi& _signIn;
    IUserDataAccess& _cloud;
    bool _isHeld = false;
    std::vector<engine::Subscription> _subscriptions;
};

struct MergeAccountsInData {
    std::function<void(bool cloud)> Action;
    int CloudLevel = 1;
};

class MergeAccountsPopup final : public Marrowtap::GenericPopup<MergeAccountsInData> {
    ENGINE_TYPE(MergeAccountsPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const MergeAccountsInData* data, engine::Completion<> completionAware) override;

private:
    void Refresh();
    void Confirm();

    engine::Ref<engine::Button> _confirmButton;
    engine::Ref<engine::Toggle> _farmCloudToggle, _farmDeviceToggle;
    engine::Ref<engine::Text> _cloudTitleText, cloudLevelText, deviceLevelText, _warning;
};

class MergeAccountsAction final : public Marrowtap::PopupAction {
public:
    MergeAccountsAction(std::function<void(bool)> callback, int cloudLevel)
        : PopupAction(PopupID::load_save_confirmation, MergeAccountsInData{std::move(callback), cloudLevel},
                      nullptr, std::make_shared<Tracking::Funnel>()) {}
};

}  // namespace Kestrova::Tillwick
