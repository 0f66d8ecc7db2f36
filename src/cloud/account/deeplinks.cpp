/*
 * Takes in the addresses with which the game is opened, at its own start or by a later start of
 * the program, and hands them on as parsed links. Receive keeps the link before it raises the
 * event, so whoever comes too late for the event can still ask for the last one until Reset.
 * AddDeeplinks makes the service, gives it the launch link and starts the loop that looks for
 * passed links every second.
 */
#include "cloud/account/account_services.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "cloud/api/account.h"
#include "engine/base/async.h"
#include "engine/base/encode.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/http/uri.h"
#include "platform/launch_link.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Task;

// Links come from anywhere: only the game's own are taken, and nothing of them is logged but the names of their parts.
class DeeplinkProcessor final : public engine::Object, public IDeeplinkApi {
public:
    void Receive(const std::string& address) {
        constexpr std::size_t longest = 4096;
        // The length is checked first, so that an overlong address isn't parsed at all.
        const auto uri = address.size() <= longest ? engine::Uri::tryParse(address) : std::nullopt;
        if (!uri || uri->scheme != "tillwick") return;
        DeeplinkReceivedEventArgs link{.Url = address};
        std::string names;
        for (const std::string_view part : engine::split(uri->query, '&')) {
            // A part without "=" is a name with an empty value. For "a=1" `end` is 1 and the value
            // starts at 2; for "flag" both `end` and the start of the value are held at 4, the
            // size.
            const std::size_t end = std::min(part.find('='), part.size());
            const std::string name = engine::decodeUriPart(part.substr(0, end));
            // Names go into the log, so a decoded line break or other control character rules the
            // part out.
            if (name.empty() ||
                !std::ranges::all_of(name, [](unsigned char c) { return c > ' ' && c < 127; }))
                continue;
            link.UrlQuery.emplace(name, engine::decodeUriPart(part.substr(std::min(end + 1, part.size()))));
            names += " " + name;
        }
        engine::logInfo("[Deeplinks] Deepling received: tillwick" + names);
        _last = link;
        DeeplinkReceived.raise(link);
    }
    void Listen() { ListenUntil(_end.token(), *this).forget(); }
    const DeeplinkReceivedEventArgs* GetLastDeeplink() const override { return _last ? &*_last : nullptr; }
    void Reset() override { _last.reset(); }
    // ListenUntil works on a reference to this object, so it has to be stopped before the object
    // goes.
    ~DeeplinkProcessor() override { _end.cancel(); }

private:
    // A second start of the program leaves its link to this one.
    static Task<void> ListenUntil(CancelToken end, DeeplinkProcessor& self) {
        // The loop has no end of its own; it relies on the delay to stop once the token is
        // cancelled.
        while (true) {
            co_await engine::delay(engine::TimeSpan::fromSeconds(1), end);
            if (const std::string address = platform::takePassedLink(); !address.empty())
                self.Receive(address);
        }
    }

    engine::CancelSource _end;
    std::optional<DeeplinkReceivedEventArgs> _last;
};

}  // namespace

void AddDeeplinks(IServiceCollection& services) {
    services.AddSingleton<IDeeplinkApi>([](IServiceProvider&) {
        auto links = std::make_unique<DeeplinkProcessor>();
        // Once, also when the game begins anew.
        auto& link = engine::Session::current().get<platform::LaunchLink>();
        // This happens before anyone can subscribe to the new service, so the launch link is found
        // through GetLastDeeplink and not through the event.
        if (!std::exchange(link.isFollowed, true)) links->Receive(link.address);
        links->Listen();
        return links;
    });
}

}  // namespace Kestrova::Tillwick
