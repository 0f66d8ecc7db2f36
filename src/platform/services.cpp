#include "platform/services.h"

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "platform/support_requests.h"

namespace platform {
namespace {

// Kept by the session, so that each run and each test has services of its own.
struct Holder {
    Services services =
        Services::makeDesktop(engine::files::join(engine::Paths::current().persistent, "Services"));
};

}  // namespace

Services Services::makeDesktop(const std::string& folder) {
    // Without the folder the stand-ins remember nothing, and the game is played all the same.
    engine::guarded("Services folder", [&] { engine::files::makeFolder(folder); });
    Services services;
    services.device = DeviceFacts::ofThisMachine(engine::files::join(folder, "device-id"));
    // The namespace must be named: within this function a bare makeDesktop finds the member, which
    // wants a folder.
    services.desktop = platform::makeDesktop();
    services.consent = std::make_unique<DesktopConsent>();
    services.identifiers = std::make_unique<DesktopIdentifiers>();
    services.hangSupervisor = std::make_unique<DesktopHangSupervisor>();
    services.cloud = std::make_unique<DesktopCloud>(folder);
    services.signIn = std::make_unique<DesktopSignIn>();
    services.exits = std::make_unique<DesktopExitRecords>(engine::files::join(folder, "running"));
    services.attribution = std::make_unique<DesktopAttribution>(engine::files::join(folder, "attributed"));
    // Purchases are written back and so outlast a run; the price list is looked up among the
    // shipped files and only read.
    services.store = std::make_unique<DesktopStore>(
        engine::files::join(folder, "purchases.json"),
        engine::Paths::current().findShipped("store/prices.json").value_or(""));
    services.ads = std::make_unique<DesktopAds>();
    // Mail doesn't go below `folder`, but into the one place that supportFolder names.
    services.mail = std::make_unique<DesktopMail>(supportFolder());
    services.notifications =
        std::make_unique<DesktopNotifications>(engine::files::join(folder, "reminders.txt"));
    services.review = std::make_unique<DesktopStoreReview>();
    return services;
}

Services& Services::current() {
    return engine::Session::current().get<Holder>().services;
}

}  // namespace platform
