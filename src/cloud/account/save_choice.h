#pragma once

#include <vector>

#include "cloud/account/bought_goods.h"
#include "cloud/api/cloud.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// Decides after each sign-in whose progress goes on, that of this device or that of the cloud. Who has left this device for
// another one goes on with what he has played there; he is asked when both have something that the other one hasn't. While
// he hasn't said it, nothing is written to the cloud. Purchases of the progress that ends go over into the one that goes on.
class SaveChoice final : public engine::Object, public Marrowtap::ICloudSaves {
public:
    explicit SaveChoice(IServiceProvider& services);

    bool IsSignedIn() const override;
    engine::Task<void> PushUserDataAsync(DatabaseUserDataDto record) override;

private:
    void OnSignInCompleted(const SignInCompletedEventArgs& result);
    void KeepNewerRecord();
    void RewardFirstLogin(const SignInCompletedEventArgs& result);
    void SetLeft(const std::string& id);
    void NoticeTouch();
    bool HasGoneOnElsewhere(const DatabaseUserDataDto& record) const;
    void Choose(bool cloud);
    bool GoOnWithCloud(const DatabaseUserDataDto& record);
    engine::Task<void> GoOnWithDevice(DatabaseUserDataDto record);
    // What was bought on another device is the player's here, too, whichever progress goes on.
    engine::Task<void> ClaimFrom(DatabaseUserDataDto record);
    // Without waiting for the next save that goes to the cloud.
    void PushNow();

    IServiceProvider& _services;
    Player2& _player;
    Marrowtap::SaveManager& _saves;
    ISignInApi& _signIn;
    IUserDataAccess& _cloud;
    BoughtGoods _bought;
    // The last save that was sent to the cloud, and the one that the player has left there. Empty from the next touch on.
    std::string _sent, _left;
    DatabaseUserDataDto _found;  // in the cloud, at the last sign-in
    bool _isHeld = false;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
