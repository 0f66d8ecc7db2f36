#pragma once

#include "challenges/collections/collections_views.h"
#include "host/api/placements.h"
#include "ui/api/feature_button.h"

// What the farm has of albums and their events.

namespace Kestrova::Tillwick::Presentation {

// The running event on the farm: how far its next milestone is, and what waits. New items fly here when the player comes home.
class CollectionEventButtonController final
    : public FeatureController<TlqCollectionEventsFeature, FeatureButtonView> {
    ENGINE_TYPE(CollectionEventButtonController, engine::Component)

public:
    void created() override;
    void disabled() override;
    // Ends when the bar has filled.
    static engine::Task<void> ShowNewItems(engine::Ref<CollectionEventButtonController> self,
                                           Tracking::FunnelPtr funnel);

protected:
    void UpdateState() override;

private:
    void ShowProgress(const Primitives::IntProgress& progress);
    void Open();

    engine::Ref<ImageLoader> _itemImage;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Text> _progressText;
    bool _isFilling = false;
};

class CollectionEventsAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

// The albums on the farm.
class CollectionsButtonController final
    : public FeatureController<TlqCollectionEventsFeature, FeatureButtonView> {
    ENGINE_TYPE(CollectionsButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    bool IsNewBadgeVisible();
    void Open();
};

}  // namespace Kestrova::Tillwick::Presentation
