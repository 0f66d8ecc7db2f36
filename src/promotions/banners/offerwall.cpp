/*
 * Leads players to a partner's page, from the store or from an in-app message, while a campaign
 * has a page for that place. The campaign picks the page by trigger, and the feature builds its
 * address with the player's id and a small payload, reports the click and opens it. The store row
 * announces the reward and hides itself when there is no page.
 */
#include "promotions/banners/offerwall.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/encode.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/http/uri.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "platform/services.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RevUOfferwallDto) {
    FIELD(url);
    FIELD(tt);
    FIELD(r);
}
ENGINE_DESCRIBE(RevUCampaignDto) {
    FIELD(ow);
}
ENGINE_DESCRIBE(RevUConfig) {
    FIELD(c);
    MARK("tag", "rev_u");
}
ENGINE_DESCRIBE(RevUState) {}

// The first entry with this trigger and an address wins. The pointer leads into the campaign's own
// list, so it mustn't be kept longer than the campaign.
const RevUOfferwallDto* RevUCampaign::TryGetOfferwall(RevUOfferwallTriggerType trigger) const {
    const auto found = std::ranges::find_if(_offerwalls, [trigger](const RevUOfferwallDto& offerwall) {
        return offerwall.tt == trigger && !offerwall.url.empty();
    });
    return found == _offerwalls.end() ? nullptr : &*found;
}

const RevUOfferwallDto* RevUFeature::TryGetOfferwall(RevUOfferwallTriggerType trigger) {
    const RevUCampaign* campaign = TryGetCampaign();
    return campaign ? campaign->TryGetOfferwall(trigger) : nullptr;
}

// Needs an active campaign, as its id goes into the payload. Doubled braces are literal ones: for
// campaign 7 and the store the payload begins with {"cid":"7","tt":"1".
std::string RevUFeature::AddressOf(const RevUOfferwallDto& offerwall) {
    const std::string payload = engine::format(
        R"({{"cid":"{0}","tt":"{1}","f":"{2}"}})",
        {ActiveCampaign()->Id(), static_cast<std::int32_t>(offerwall.tt), CreateFunnel(Tag(), Tag())->Id()});
    return offerwall.url + "?uid=" + engine::encodeUriPart(Player().UserId()) +
           "&sid3=" + engine::toBase64(payload);
}

bool RevUFeature::Open(RevUOfferwallTriggerType trigger) {
    const RevUOfferwallDto* offerwall = TryGetOfferwall(trigger);
    if (!offerwall) return false;
    // Every trigger but the store is reported as "InApp".
    const auto funnel =
        CreateFunnel(trigger == RevUOfferwallTriggerType::Store ? "Store" : "InApp", "icon_clicked");
    funnel->Type = "revu_offerwall";
    Event("icon_clicked").AddFunnel(funnel).Send();
    return platform::Services::current().desktop->openAddress(AddressOf(*offerwall));
}

namespace Presentation {

ENGINE_DESCRIBE(RevUBundleView) {
    FIELD(_buyButton);
    FIELD(_items);
}

void RevUBundleView::started() {
    auto* feature = AM::Find<RevUFeature>();
    const RevUOfferwallDto* offerwall =
        feature ? feature->TryGetOfferwall(RevUOfferwallTriggerType::Store) : nullptr;
    if (!offerwall) return node().setActive(false);
    const SkuBundle reward = offerwall->r.Filtered();
    // Views without an item are hidden: with three views and two items the third goes. Items
    // beyond the views aren't shown.
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const SkuItem item = reward.ElementAtOrDefault(static_cast<int>(i));
        _items[i]->node().setActive(!item.IsNull());
        if (!item.IsNull()) _items[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    // Open() looks the page up again at the tap, so it doesn't rely on the one found here.
    _buyButton->onClick.subscribe(life(), [feature] { feature->Open(RevUOfferwallTriggerType::Store); });
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
