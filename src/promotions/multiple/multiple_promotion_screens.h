#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "promotions/multiple/multiple_promotion_feature.h"
#include "promotions/offers/offer_panel.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
class Player;
}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

// What both windows of the promotion have in common: panels of offers, of which the current one can be had.
class PromotionChainPopup : public Marrowtap::GenericPopup<PopupData> {
    ENGINE_TYPE(PromotionChainPopup, Marrowtap::APopup)

protected:
    struct Shown {
        engine::Ref<OfferPanelView> Panel;
        const MultiplePromotionOfferData* Offer = nullptr;
        OfferTerms Terms;
    };

    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;
    void UpdateEverySecond() override;

    virtual void ShowOffers(const MultiplePromotionData& promotion) = 0;
    // After an offer has been claimed.
    virtual void GoOn() = 0;

    void ShowOffer(OfferPanelView& panel, const MultiplePromotionOfferData& offer);
    // Its turn has come, before the player's eyes.
    void OpenCurrent();

    std::vector<Shown> _shown;
    const MultiplePromotionData* _promotion = nullptr;  // may be over by now

private:
    static engine::Task<void> Buy(engine::Ref<PromotionChainPopup> self, Shown shown);

    engine::Ref<engine::Text> _timerText;
    engine::Ref<ImageLoader> _header;
    Tracking::FunnelPtr _funnel;
};

// Three offers below each other. When the first one is claimed, it makes room for the next.
class MultiplePromotionPopup final : public PromotionChainPopup {
    ENGINE_TYPE(MultiplePromotionPopup, PromotionChainPopup)

protected:
    void ShowOffers(const MultiplePromotionData& promotion) override;
    void GoOn() override;

private:
    void AddPanel(const MultiplePromotionOfferData& offer);
    void Arrange(bool isSlow);

    engine::Ref<OfferPanelView> _offerPrefab;
    engine::Ref<engine::Node> _content;
    int _offersOnScreen = 3;
    float _spacing = 20;
};

// Each offer lies on a piece of a picture.
class PuzzlePromotionPopup final : public PromotionChainPopup {
    ENGINE_TYPE(PuzzlePromotionPopup, PromotionChainPopup)

public:
    void OnHideButton() override {
        if (_isDissmissable) PromotionChainPopup::OnHideButton();
    }

protected:
    void ShowOffers(const MultiplePromotionData& promotion) override;
    void GoOn() override;

private:
    // For a moment in which the pieces move, it can't be closed.
    void HoldOpen();
    void SetDismissable(bool isDismissable);

    engine::RoutineHandle _hold;
    std::vector<engine::Ref<OfferPanelView>> _panels;
    std::vector<engine::Ref<engine::Node>> _arrows;  // from each to the next
    engine::Ref<ImageLoader> _picture;
    engine::Ref<engine::Node> _completed;
};

// Shows the promotion that runs.
class MultiplePromotionAction final : public Marrowtap::PopupAction {
public:
    // None while no promotion runs.
    static ActionPtr Create(const MultiplePromotionFeature& feature, const Tillwick::Placement* placement,
                            Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements, MultiplePromotionFeature& feature,
                                   const IPurchasingApi& purchasing, const Player& player);

    MultiplePromotionAction(PopupID popup, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(popup, PopupData{funnel}, placement, funnel) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

// Looks for the promotion when its turn has come: those who leave at once haven't been offered anything.
class AfterLevelPromotionAction final : public PlacementAction {
public:
    AfterLevelPromotionAction(MultiplePromotionFeature& feature, const Tillwick::Placement* placement,
                              Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _feature(feature) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    MultiplePromotionFeature& _feature;
};

class MultiplePromotionButtonController final
    : public FeatureController<MultiplePromotionFeature, FeatureButtonView> {
    ENGINE_TYPE(MultiplePromotionButtonController, engine::Component)

protected:
    void OnViewLoaded() override;
    void UpdateState() override;

private:
    void Open();

    engine::AssetPtr<engine::Sprite> _multiSprite, _puzzleSprite;
    engine::Ref<ImageLoader> _icon;
};

}  // namespace Kestrova::Tillwick::Presentation
