/*
 * Declares the popup for the chain of offers, the action that opens it and the lobby button that
 * leads to it. The action packs campaign, funnel and origin into the popup's data, and the popup
 * reads them when it is shown. The campaign is passed along as a bare pointer, so none of these
 * types owns it.
 */
#pragma once

#include <vector>

#include "promotions/offers/offer_panel.h"
#include "promotions/rolling/rolling_puzzle_feature.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick::Presentation {

// Filled by position in the action's constructor: first the base with its funnel, then campaign
// and origin. Keep the order of the fields in step with that.
struct RollingPuzzlePopupInData : PopupData {
    // If it is null, the popup hides itself as soon as it is shown.
    RollingPuzzleCampaign* Campaign = nullptr;
    bool FromLobbyIcon = false;
};

// The current offer and those behind it in a row. What was taken leaves, and the row moves up.
class RollingPuzzlePopup final : public Marrowtap::GenericPopup<RollingPuzzlePopupInData> {
    ENGINE_TYPE(RollingPuzzlePopup, Marrowtap::APopup)

protected:
    void OnShowing(const RollingPuzzlePopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void Fill(std::size_t place, bool isNews);
    void ShowReward(const OfferPanelView& panel);
    void Roll();
    static engine::Task<void> Buy(engine::Ref<RollingPuzzlePopup> self, engine::Ref<OfferPanelView> panel);

    engine::Ref<engine::Text> _timerText;
    engine::Ref<ImageLoader> _header;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;
    // Rotated after each sale that rolls the row; the first entry is the one that can be bought.
    std::vector<engine::Ref<OfferPanelView>> _items;
    // Keeps its order, unlike the panels, and so gives fixed targets for them to move to.
    std::vector<engine::Ref<engine::Node>> _itemPlacements;

    RollingPuzzleCampaign* _campaign = nullptr;
    // Belongs to the showing of the popup. Each purchase creates a funnel of its own.
    Tracking::FunnelPtr _funnel;
};

class RollingPuzzleAction final : public Marrowtap::PopupAction {
public:
    // The funnel goes both into the popup's data and to the base, so it is copied and must not be
    // moved into the first of them.
    RollingPuzzleAction(RollingPuzzleCampaign& campaign, bool fromLobby, const Tillwick::Placement* placement,
                        Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::rolling_puzzle_popup, RollingPuzzlePopupInData{{funnel}, &campaign, fromLobby},
                      placement, funnel, true) {}
    // None while no campaign runs.
    static ActionPtr Create(RollingPuzzleFeature& feature, bool fromLobby,
                            const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements, RollingPuzzleFeature& feature);
};

class RollingPuzzleButtonController final
    : public Features::FeatureButtonController<RollingPuzzleFeature, RollingPuzzleCampaign,
                                               FeatureButtonView> {
    ENGINE_TYPE(RollingPuzzleButtonController, engine::Component)

protected:
    RollingPuzzleCampaign* TryGetCampaign() override;
    void OnUpdateState(RollingPuzzleCampaign& campaign) override;
    void OnButtonPressed(RollingPuzzleCampaign& campaign) override;

private:
    engine::Ref<ImageLoader> _icon;
};

}  // namespace Kestrova::Tillwick::Presentation
