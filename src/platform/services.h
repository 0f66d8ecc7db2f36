#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/ads.h"
#include "platform/attribution.h"
#include "platform/cloud.h"
#include "platform/consent.h"
#include "platform/device.h"
#include "platform/exit_records.h"
#include "platform/hang_supervisor.h"
#include "platform/identifiers.h"
#include "platform/mail.h"
#include "platform/notifications.h"
#include "platform/sign_in.h"
#include "platform/store.h"
#include "platform/store_review.h"
#include "platform/world/world.h"

namespace platform {

// The outside services of one session. `desktop` fills all of them with stand-ins that always answer, also without a
// network; a test or another platform puts its own in their place.
struct Services {
    DeviceFacts device;
    std::unique_ptr<IDesktop> desktop;
    std::unique_ptr<IConsentPlatform> consent;
    std::unique_ptr<IIdentifiers> identifiers;
    std::unique_ptr<IHangSupervisor> hangSupervisor;
    std::unique_ptr<ICloud> cloud;
    std::unique_ptr<ISignIn> signIn;
    std::unique_ptr<IExitRecords> exits;
    std::unique_ptr<IAttribution> attribution;
    std::unique_ptr<IStore> store;
    std::unique_ptr<IAdMediation> ads;
    std::unique_ptr<IMail> mail;
    std::unique_ptr<INotifications> notifications;
    std::unique_ptr<IStoreReview> review;
    World world;
    // How the device is connected, without asking any server. Whoever sets the game's transport makes it agree with that.
    std::function<Reachability()> reachability = [] { return Reachability::Local; };

    // Keeps what the stand-ins must remember below `folder`.
    static Services makeDesktop(const std::string& folder);
    // The running session's services; stand-ins in a temporary folder unless the program set its own.
    static Services& current();
};

}  // namespace platform
