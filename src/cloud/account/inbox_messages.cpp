/*
 * Asks the cloud for the player's inbox messages every twenty seconds and sends each of them
 * through the messenger. The configuration, read once when the service is made, turns both polling
 * and removing on or off. Nothing is polled before BeginInboxMessages, and the destructor cancels
 * the token that the loop watches.
 */
#include "cloud/account/account_services.h"

#include <utility>

#include "cloud/api/cloud.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "features/api/config_accessors.h"
#include "host/api/service_alias.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Task;

class InboxMessagesService final : public engine::Object, public IInboxMessages {
public:
    InboxMessagesService(IUserDataAccess& cloud, const IConfiguration& configuration)
        : _cloud(cloud), _isEnabled(GetInboxMessagesServiceEnabled(configuration)) {}
    ~InboxMessagesService() override { _end.cancel(); }
    void Initialize() {
        // Each call starts a loop of its own, so this is meant to be called once.
        if (_isEnabled) Poll(_cloud, _end.token()).forget();
    }
    void SetInboxMessageAsViewed(const std::string& messageId) override {
        // No mark for "viewed" is kept here: the message is removed in the cloud instead.
        if (_isEnabled) _cloud.RemoveInboxMessageAsync(messageId, {}).forget();
    }

private:
    // Static, and given all it needs, so that it doesn't touch the service after a wait during
    // which that may have gone. The cloud access has to live longer.
    static Task<void> Poll(IUserDataAccess& cloud, CancelToken token) {
        bool hasFailed = false;
        while (!token.isCancelled()) {
            try {
                // The loop has a vector of its own, so each message can be moved into what is
                // sent.
                for (InboxMessage& message : std::vector(co_await cloud.GetUserInboxMessagesAsync(token))) {
                    // A listener to the message before may have ended the service.
                    if (token.isCancelled()) co_return;
                    Messaging::Messenger::Send(InboxMessagesReceivedMessage(std::move(message)));
                }
                hasFailed = false;
            } catch (...) {
                // Warns only at the first of several failures in a row. Failing twice, succeeding
                // and failing again gives two warnings.
                if (!std::exchange(hasFailed, true))
                    engine::logWarning("[InboxMessages] couldn't retrieved at this time");
            }
            // Outside the try, so that whatever the delay throws ends the loop and doesn't count
            // as a failed request.
            co_await engine::delay(engine::TimeSpan::fromSeconds(20), token);
        }
    }

    IUserDataAccess& _cloud;
    const bool _isEnabled;
    engine::CancelSource _end;
};

}  // namespace

void AddInboxMessages(IServiceCollection& services) {
    services.AddSingleton<InboxMessagesService>([](IServiceProvider& provider) {
        return std::make_unique<InboxMessagesService>(provider.Get<IUserDataAccess>(),
                                                      provider.Get<IConfiguration>());
    });
    AddAlias<IInboxMessages, InboxMessagesService>(services);
}

void BeginInboxMessages(IServiceProvider& services) {
    services.Get<InboxMessagesService>().Initialize();
}

}  // namespace Kestrova::Tillwick
