/*
 * Puts a message about an application in the place of a video whose value is at or below the
 * campaign's limit. TryOffer walks the campaign's list, a ring with a cursor and a count of
 * finished rounds, until an item can be shown. Offer then shows it, moves the cursor on and pays
 * once the application is installed or the link was followed. Cursor and rounds are saved with the
 * campaign, so the ring goes on after a restart.
 */
#include "promotions/messages/low_ecpm_feature.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "promotions/messages/in_app_message_screens.h"
#include "ui/api/actions.h"
#include "ui/api/give_reward.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LowEcpmRVItemDto) {
    FIELD(iid);
    FIELD(pn);
    FIELD(ugla);
    FIELD(r);
}
ENGINE_DESCRIBE(LowEcpmRVCampaignDto) {
    FIELD(ecpm);
    FIELD(lcap);
    FIELD(iawi);
}
ENGINE_DESCRIBE(LowEcpmRVConfig) {
    FIELD(c);
    MARK("tag", "lowEcpmRV");
}
ENGINE_DESCRIBE(LowEcpmRVCampaignState) {
    FIELD(iid);
    FIELD(cap);
}
ENGINE_DESCRIBE(LowEcpmRVState) {
    FIELD(c);
    FIELD(isSh);
}

namespace {

auto InstallEvent(const char* name, const LowEcpmRVCampaign& campaign, const LowEcpmRVItem& item,
                  const Tracking::FunnelPtr& funnel) {
    auto event = Event(name);
    event.AddParameter("campaign_id", campaign.Id())
        .AddParameter("type", "low_ecpm_rv_install")
        .AddParameter("game", "")
        .AddParameter("inapp_ordinal", item.Ordinal)
        .AddParameter("inapp_funnel", funnel ? funnel->Id() : std::string())
        .AddParameter("inapp_id", item.Config.iid);
    return event;
}

}  // namespace

bool LowEcpmRVItem::IsInstalled() const {
    const auto& desktop = platform::Services::current().desktop;
    // Without the desktop service or a package name the answer is false, so such an item goes on
    // being offered.
    return desktop && !Config.pn.empty() && desktop->isAppInstalled(Config.pn);
}

bool LowEcpmRVCampaign::IsReadyToPresent() const {
    return _rounds < _capacity &&
           std::ranges::any_of(_items, [](const LowEcpmRVItem& item) { return !item.IsInstalled(); });
}

// Null when the rounds are used up, but also when the cursor lies past the end, as after a restore
// with a list that has since become shorter. MoveOn then starts again at 0, which counts as a
// round.
LowEcpmRVItem* LowEcpmRVCampaign::TryGetCurrentItem() {
    return _rounds < _capacity && _current < _items.size() ? &_items[_current] : nullptr;
}

void LowEcpmRVCampaign::MoveOn() {
    // With three items the cursor goes 0, 1, 2; the next step gives 3, which isn't below 3, so it
    // returns to 0 and one more round is done.
    if (++_current < _items.size()) return;
    _current = 0;
    ++_rounds;
}

void LowEcpmRVCampaign::Serialize(LowEcpmRVCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.iid = static_cast<std::int32_t>(_current);
    state.cap = _rounds;
}

bool LowEcpmRVCampaign::TryDeserialize(engine::DateTime now, const LowEcpmRVCampaignState& state) {
    if (now >= EndTime()) return false;
    // A negative number would become a huge index in the cast. The upper end isn't cut here, since
    // TryGetCurrentItem tests it.
    _current = static_cast<std::size_t>(std::max(state.iid, 0));
    _rounds = state.cap;
    return true;
}

std::optional<LowEcpmRVState> LowEcpmRVFeature::GetSerializableState() {
    if (!ActiveCampaign()) return {};
    LowEcpmRVState state;
    state.c = ActiveCampaign()->GetSerializableState();
    state.isSh = _isAlreadyShown;
    return state;
}

std::optional<LowEcpmRVCampaignState> LowEcpmRVFeature::TryDeserializeCampaign(const LowEcpmRVState& state) {
    if (state.c && state.c->cid > 0) return state.c;
    _isAlreadyShown = state.isSh;
    return {};
}

std::optional<engine::Task<bool>> LowEcpmRVFeature::TryOffer(const std::string& placement, const std::string&,
                                                             double value) {
    LowEcpmRVCampaign* campaign = TryGetCampaign();
    if (!campaign || value > campaign->Ecpm() || !campaign->IsReadyToPresent()) return {};
    // One pass over the list at most. Passing over an item moves the cursor just as showing it
    // does, so it can end a round, too.
    for (std::size_t tries = 0; tries < campaign->ItemsCount(); ++tries) {
        const LowEcpmRVItem* item = campaign->TryGetCurrentItem();
        if (item && (!item->IsInstalled() || item->Config.ugla) && AM::Find<InAppMessagesFeature>() &&
            AM::Get<InAppMessagesFeature>().HasActiveInApp(item->Config.iid))
            return Offer(*this, *campaign, placement, value);
        campaign->MoveOn();
        SetChangedAndDirty();
    }
    // There is nothing to install: the video plays after all.
    return {};
}

// The placement is taken by value because the coroutine goes on after its caller's string may be
// gone. The feature and the campaign are references and must outlive the task.
engine::Task<bool> LowEcpmRVFeature::Offer(LowEcpmRVFeature& self, LowEcpmRVCampaign& campaign,
                                           std::string placement, double value) {
    LowEcpmRVItem& item = *campaign.TryGetCurrentItem();
    const auto funnel = self.CreateFunnel(placement, "low_ecpm");
    // The item is the campaign's own and comes up again in later rounds, so a click from an
    // earlier showing has to be cleared.
    item.IsLinkClicked = false;
    InstallEvent("install_inapp_shown", campaign, item, funnel)
        .AddParameter("placement", placement)
        .AddParameter("loaded_rv_value", value)
        .AddParameter("is_first_time", !self._isAlreadyShown)
        .AddFunnel(funnel)
        .Send();
    const auto message = Presentation::InAppMessageAction::Create(item.Config.iid, funnel, &item);
    if (message) co_await message->InvokeAsync({});
    // The turn is used up whether or not the player installs anything. The item stays valid, since
    // only the cursor and the rounds change.
    campaign.MoveOn();
    self._isAlreadyShown = true;
    self.SetChangedAndDirty();
    if (!item.IsInstalled() && !item.IsLinkClicked) co_return false;
    InstallEvent("install_inapp_installed", campaign, item, funnel)
        .AddParameter("placement", placement)
        .AddFunnel(funnel)
        .Send();
    const SkuBundle reward = item.Config.r.Filtered();
    if (self.Inventory().Add(reward, {SavedAs, SavedAs, funnel})) {
        HoldCounters(reward);
        const auto thanks = std::make_shared<SkuBundleRewardAction>(
            reward, nullptr, funnel, SkuBundleRewardAction::Options{.AutoCollect = true});
        co_await thanks->InvokeAsync({});
    }
    co_return true;
}

void LowEcpmRVFeature::SendClicked(const LowEcpmRVItem& item, const Tracking::FunnelPtr& funnel) {
    if (ActiveCampaign())
        InstallEvent("install_inapp_clicked", *ActiveCampaign(), item, funnel).AddFunnel(funnel).Send();
}

}  // namespace Kestrova::Tillwick
