#pragma once

#include <vector>

#include "core/api/messenger.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/slider.h"
#include "features/api/feature_controller.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "hud/api/feature_element.h"
#include "hud/boosters/booster_views.h"
#include "puzzle/api/level_messages.h"
#include "seasonal/quest/seasonal_quest_feature.h"
#include "store/api/store_popup.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// What of the quest is lost with a level that isn't won.
class UILooseProgressHint final : public engine::Component {
    ENGINE_TYPE(UILooseProgressHint, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<engine::Node> _progressLooseRoot;
    engine::Ref<engine::Text> _progressLooseCountText;
    engine::Ref<engine::Image> _seasonalImage;
};

// Why a box can't be opened yet, with what it holds.
class SeasonalQuestItemTooltipView final : public engine::Component {
    ENGINE_TYPE(SeasonalQuestItemTooltipView, engine::Component)

public:
    void ShowGetPassToUnlock(const SkuBundle& bundle, engine::Node& above) { Show(bundle, true, above); }
    void ShowCollectMoreToUnlock(const SkuBundle& bundle, engine::Node& above) { Show(bundle, false, above); }
    void HideTooltip();
    engine::Event<> PassWanted;
    void created() override;

private:
    void Show(const SkuBundle& bundle, bool needsPass, engine::Node& above);

    engine::Ref<engine::Node> _body;
    engine::Ref<engine::Text> _text;
    engine::Ref<engine::Button> _activatePassButton, _closeButton;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
};

// A box of the track: what is in it, and whether it is locked, waits or was opened.
class SeasonalQuestRewardItemView final : public engine::Component {
    ENGINE_TYPE(SeasonalQuestRewardItemView, engine::Component)

public:
    void Setup(const SeasonalQuestFeature& feature, SeasonalQuestLevelRewardType type, int levelId);
    // It was tapped while something is in the way; whether that is the pass.
    engine::Event<SeasonalQuestRewardItemView&, bool> Refused;
    const SkuBundle& Bundle() const { return _bundle; }
    void created() override;
    void started() override { ShowItem(); }

private:
    void OnClaimButtonClick();
    void ShowItem();

    engine::Ref<engine::Button> _claimButton;
    engine::Ref<engine::Node> _vMarkObject, _lockMarkObject, _claimBubbleObject, _chest;
    engine::Ref<engine::Image> _bundleImage;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _genericUISkuItem;

    SeasonalQuestLevelRewardType _type = SeasonalQuestLevelRewardType::Free;
    int _level = 0;
    bool _isReached = false, _isClaimed = false;
    SkuBundle _bundle;
};

class SeasonalQuestLevelView final : public engine::Component {
    ENGINE_TYPE(SeasonalQuestLevelView, engine::Component)

public:
    void Setup(const SeasonalQuestFeature& feature, const ClientSeasonalQuestLevel& level);
    engine::Event<SeasonalQuestRewardItemView&, bool> Refused;
    void created() override;

private:
    engine::Ref<engine::Text> _levelText;
    engine::Ref<engine::Node> _reached;
    engine::Ref<SeasonalQuestRewardItemView> _freeRewardView, _paidRewardView, _rvRewardView;
};

// The track of the season: its levels with their boxes, and a bar at the place that the player has reached.
class SeasonalQuestPopup final : public Marrowtap::GenericPopup<PopupData, PurchaseResultOutData> {
    ENGINE_TYPE(SeasonalQuestPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void UpdateState();
    void PlayLevelupIfNeeded();
    void ShowPass();
    float BlockerPosition() const;

    engine::Ref<engine::Text> _headerText, _timerText, _progressText, _nextLevelText;
    engine::Ref<ImageLoader> _headerImage, _headerForeground, _headerRibbon;
    engine::Ref<engine::Image> _itemImage;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Button> _infoButton, _buyPipkinsPassButton;
    engine::Ref<engine::Node> _passActive, _blocker, _inputBlocker;
    engine::Ref<engine::RecyclingList> _scroller;
    engine::Ref<engine::Node> _levelRow, _levelRowWithVideo;  // templates
    engine::Ref<SeasonalQuestItemTooltipView> _tooltip;
    engine::Tween _blockerTween;
};

// Opens the track at its placement, and closes a quest that has ended when the player comes home.
class SeasonalQuestAction final : public Marrowtap::PopupAction {
public:
    SeasonalQuestAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(Marrowtap::PopupID::seasonalQuest, PopupData(), placement, std::move(funnel)) {}
    static void RegisterPlacements(PlacementCollection& placements, SeasonalQuestFeature& feature);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// The pass: what it brings and costs.
class PipkinsPassPopup final : public Marrowtap::GenericPopup<PopupData, PurchaseResultOutData> {
    ENGINE_TYPE(PipkinsPassPopup, Marrowtap::APopup)

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    engine::Ref<engine::Text> _genericText1, _genericText2, _oldPriceText, _priceText, _timerText;
    engine::Ref<ImageLoader> _offerImage, _teamGiftImage;
    engine::Ref<engine::Button> _buyButton;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _skuSlots, _teamSkuSlots;
    engine::Ref<UIBadgeBoosterItemGridView> _boosters;
    engine::Ref<engine::Node> _teamsGiftView;   // while the player has a team, and the quest a gift for it
    engine::Ref<engine::RectTransform> _panel;  // makes room for it
    float _panelHeight = 0;
};

// On the farm.
class SeasonalQuestButtonController final
    : public Tillwick::FeatureController<SeasonalQuestFeature, FeatureButtonView> {
    ENGINE_TYPE(SeasonalQuestButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;
};

// In the dropdown of a level: how many items the player has for the next level of the track.
class QuestItemDropdownIconController final
    : public Tillwick::FeatureController<SeasonalQuestFeature, WordGameFeatureElement> {
    ENGINE_TYPE(QuestItemDropdownIconController, engine::Component)

public:
    void created() override;
    void Receive(const LevelStartedMessage& message);

protected:
    void UpdateState() override;

private:
    std::string Counter() const;
    void OnClick();
};

}  // namespace Kestrova::Tillwick::Presentation
