/*
 * Lets an invitation bear fruit without any server. answerInvitation writes a gift dated one day
 * ahead, and arrivedGifts holds it back until that time has come, so the two must agree on
 * "createdAt" in Unix seconds.
 */
#include "platform/world/friends.h"

#include "engine/base/session.h"
#include "platform/services.h"
#include "platform/world/people.h"

namespace platform {

using engine::DateTime;
using engine::Json;

engine::Task<void> answerInvitation(std::string text, std::string gifts) {
    ICloud& cloud = *Services::current().cloud;
    if (gifts.empty() || text.find(".invalid/invite?") == text.npos || cloud.userId().empty()) co_return;
    constexpr std::int64_t day = 86400, inviteBonus = 1;
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    // The number stays the same for seven days, counted from the Unix epoch: 1700000000 / 604800
    // gives 2810. Further invitations in that week lead to the same place, where the read below
    // finds the gift.
    const Person newcomer{static_cast<std::uint64_t>(now / (7 * day))};
    const std::string place = "gifts/" + cloud.userId() + "/" + newcomer.id();
    if (co_await cloud.read(gifts, place)) co_return;
    Json gift = Json::object();
    gift.set("giftType", inviteBonus).set("createdAt", now + day);
    co_await cloud.write(gifts, place, std::move(gift));
}

Json arrivedGifts(const Json& all) {
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    Json arrived = Json::object();
    for (const auto& [id, gift] : all.members()) {
        if (gift["createdAt"].integer() <= now) arrived.append(id, gift);
    }
    return arrived;
}

}  // namespace platform
