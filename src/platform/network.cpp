/*
 * Judges the connection by the system's list of network interfaces, without sending anything. One
 * interface that leads outside is enough for Local; Carrier is never reported, as the kind of
 * network isn't examined.
 */
#include "platform/network.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <chrono>

namespace platform {
namespace {

bool leadsOutside(const ifaddrs& network) {
    constexpr unsigned needed = IFF_UP | IFF_RUNNING;
    // Both flags are needed, since an interface can be up without a working link. The system also
    // lists interfaces without an address, so the pointer is tested before it's read.
    if ((network.ifa_flags & needed) != needed || (network.ifa_flags & IFF_LOOPBACK) || !network.ifa_addr)
        return false;
    if (network.ifa_addr->sa_family != AF_INET6) return network.ifa_addr->sa_family == AF_INET;
    // Each network gives itself an address of this kind, also when nobody is there.
    const auto& address = *reinterpret_cast<const sockaddr_in6*>(network.ifa_addr);
    return !IN6_IS_ADDR_LINKLOCAL(&address.sin6_addr);
}

Reachability ofAllNetworks() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return Reachability::Local;  // then the servers will tell
    Reachability found = Reachability::None;
    for (const ifaddrs* network = first; network; network = network->ifa_next) {
        if (leadsOutside(*network)) found = Reachability::Local;
    }
    freeifaddrs(first);
    return found;
}

}  // namespace

std::function<Reachability()> askForNetworks() {
    using Clock = std::chrono::steady_clock;
    // The answer and its time live in the returned function. The first query runs right here; a
    // call 0.9 seconds later repeats its answer, and one after a full second asks again. The
    // steady clock ignores changes of the computer's time.
    return [answer = ofAllNetworks(), asked = Clock::now()]() mutable {
        if (const auto now = Clock::now(); now - asked >= std::chrono::seconds(1)) {
            answer = ofAllNetworks();
            asked = now;
        }
        return answer;
    };
}

}  // namespace platform
