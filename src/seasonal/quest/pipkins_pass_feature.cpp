/*
 * Keeps two flags, the pass for the running quest and one for the next, and turns purchases into
 * them. A purchase arrives in Consume, which puts the reward into the inventory; the award of a
 * PipkinPass item there comes back through the ItemAwarded subscription and switches the pass on.
 * SetPass saves and announces the change. When a quest begins, BeginQuest moves the second flag
 * into the first.
 */
#include "seasonal/quest/pipkins_pass_feature.h"

#include "analytics/api/analytics.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "seasonal/quest/seasonal_quest_feature.h"
#include "teams/api/teams_feature.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PipkinsPassFeatureState) {
    FIELD(active);
    FIELD(next);
}

PipkinsPassFeature::PipkinsPassFeature(FeatureContext& context, IPurchasingApi& purchasing,
                                       IPaymentPages& payments, Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, ProductFeatureAttribute("PipkinsPassFeature")),
      _purchasing(purchasing),
      _payments(payments),
      _analytics(analytics) {
    _itemAwarded = Inventory().ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& args) {
        if (args.Sku != SkuId::PipkinPass) return;
        // One that was ordered before, and is paid for when he has bought another, isn't lost.
        _hasNext |= _isActive;
        SetPass(true);
    });
    _purchasing.SetConsumer(PaymentPageTypes::Pass, this);
}

PipkinsPassFeature::~PipkinsPassFeature() {
    // The purchasing API was given a bare pointer to this object, which must not outlast it.
    _purchasing.SetConsumer(PaymentPageTypes::Pass, nullptr);
}

engine::Task<void> PipkinsPassFeature::InitializeAsync(std::shared_ptr<const NoRecord>, engine::CancelToken) {
    return engine::doneTask();
}

engine::Task<void> PipkinsPassFeature::FetchAsync(std::optional<PipkinsPassFeatureState> state,
                                                  engine::CancelToken) {
    // Without a saved state both flags fall to false.
    _isActive = state && state->active;
    _hasNext = state && state->next;
    return engine::doneTask();
}

std::optional<PipkinsPassFeatureState> PipkinsPassFeature::GetFeatureState() {
    // Nothing to keep is no state at all, which FetchAsync reads back as two false flags.
    if (!_isActive && !_hasNext) return std::nullopt;
    return PipkinsPassFeatureState{.active = _isActive, .next = _hasNext};
}

void PipkinsPassFeature::SetPass(bool isPass) {
    _isActive = isPass;
    SaveFeatureState();
    RaiseChanged();
}

void PipkinsPassFeature::BeginQuest() {
    // The second flag is cleared before SetPass saves, so one save holds both changes. With both
    // set, the pass stays on and none is left over; with only the first set, it ends.
    SetPass(std::exchange(_hasNext, false));
}

const IPaymentPageOption* PipkinsPassFeature::TryGetOption() const {
    const auto options = _payments.GetPaymentOptions(PaymentPageTypes::Pass);
    return options.empty() ? nullptr : options.front();
}

void PipkinsPassFeature::GiveToTeam(const PurchaseResult& result) const {
    const auto* quest = AM::Find<SeasonalQuestFeature>();
    auto* teams = AM::Find<Teams::TeamsFeature>();
    const SkuBundle gift = quest ? quest->TeamGift() : SkuBundle();
    // Without a quest the gift is empty, so this line also guards quest where it is used below.
    if (!teams || !teams->HasTeam() || gift.IsEmpty()) return;
    const IPaymentPageOption* option = TryGetOption();
    teams->GiveToTeammates(gift, option ? option->Name() : "", quest->Quest()->EndDate().toUnixSeconds(),
                           {"Pass", option ? option->Id() : 0, result.Funnel() ? result.Funnel()->Id() : ""});
}

bool PipkinsPassFeature::Consume(const PurchaseResultPtr& result) {
    const SkuTransactionContext reason{"PassPurchase", Tag(), result->Funnel(),
                                       SkuTransactionFlags::Purchase};
    // The pass that is among the items switches itself on.
    if (!Inventory().Add(result->Reward(), reason,
                         static_cast<std::int32_t>(Marrowtap::PopupID::pipkins_pass)))
        return false;
    // Only now, when the buyer's own items are in: a purchase that the inventory refuses gives
    // teammates nothing and sends no event.
    GiveToTeam(*result);
    auto event = GetEventBuilder(_analytics, "pipkins_pass_purchased");
    if (result->Funnel()) event.AddParameter("purchase_funnel_id", result->Funnel()->Id());
    event.AddParameter("sku_id", result->ProductId());
    const auto* manager = AM::Find<IGameManager>();
    if (manager && manager->CurrentGameMode() == GameMode::SeasonRoom) {
        const auto* farms = AM::Scene<IVistasSwitchController>();
        event.AddParameter("seasonal_name", farms ? farms->SeasonalRoomFarmType() : std::nullopt);
    }
    event.Send();
    SaveFeatureState();
    RaiseChanged();
    return true;
}

}  // namespace Kestrova::Tillwick
