#pragma once

#include <vector>

#include "core/api/messenger.h"
#include "host/api/placement_collection.h"
#include "rewards/festival/playtime_festival_feature.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick::Presentation {

using PlaytimeFestival::PlaytimeFestivalCampaign;
using PlaytimeFestival::PlaytimeFestivalCube;
using PlaytimeFestival::PlaytimeFestivalFeature;

class PlaytimeFestivalPopupAction final : public Marrowtap::PopupAction {
public:
    using PopupAction::PopupAction;
    // The festival shows itself when the next gift begins or is ready; what was left of one that is over is handed over at
    // the start. Holds as long as the answer.
    static engine::Subscription RegisterPlacements(PlacementCollection& placements,
                                                   PlaytimeFestivalFeature& feature);
};

// A gift of the row.
class PlaytimeFestivalCubeView final : public engine::Component {
    ENGINE_TYPE(PlaytimeFestivalCubeView, engine::Component)

public:
    void created() override;
    void Setup(const PlaytimeFestivalCube& cube);
    void SetGlow(bool isOn);
    void SetCollected(bool isCollected);

private:
    engine::Ref<ImageLoader> _image;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
    engine::Ref<engine::Button> _chest;
    engine::Ref<GenericPrizeTooltip> _tooltip;
    engine::Ref<engine::Node> _glow, _collected;
    SkuBundle _reward;
};

// A week of gifts. The one whose turn it is counts down, can be hurried, and is taken when its time is up.
class PlayTimeFestivalPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(PlayTimeFestivalPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;
    void OnHiding() override;

private:
    PlaytimeFestivalCube* ActiveCube() const;
    void ShowPage(int ordinal);
    // All that depends on the active gift.
    void Refresh();
    void ShowCutButtons();
    void Collect();
    void CutByCoins();
    static engine::Task<void> CutByVideo(engine::Ref<PlayTimeFestivalPopup> self);
    void PlayTimeAnimation();

    engine::Ref<ImageLoader> _headerImage;
    std::vector<engine::Ref<PlaytimeFestivalCubeView>> _cubes;
    engine::Ref<engine::Node> _buttonsGrid, _mainTimer, _timeLeftPlate, _completedText, _infoPanel, _allTaken;
    engine::Ref<engine::Button> _collectButton, _videoButton, _coinsButton;
    engine::Ref<engine::Text> _timeLeftText, _mainTimerText, _priceText, _coinsCutText, _videoCutText;

    PlaytimeFestivalCampaign* _campaign = nullptr;
    engine::DateTime _begun;  // the festival that is shown
    engine::Subscription _timeEnded;
};

class PlaytimeFestivalLobbyButtonController final
    : public Features::FeatureButtonController<PlaytimeFestivalFeature, PlaytimeFestivalCampaign,
                                               FeatureButtonView> {
    ENGINE_TYPE(PlaytimeFestivalLobbyButtonController, engine::Component)

protected:
    void OnUpdateState(PlaytimeFestivalCampaign& campaign) override;
    void OnButtonPressed(PlaytimeFestivalCampaign& campaign) override;

private:
    engine::Ref<ImageLoader> _iconLoader;
    bool _iconUpdated = false;
};

}  // namespace Kestrova::Tillwick::Presentation
