#pragma once

#include <memory>
#include <vector>

#include "core/api/messenger.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "features/api/feature_controller.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "hud/api/feature_element.h"
#include "puzzle/api/level_messages.h"
#include "seasonal/level_rush/level_rush_plugin.h"
#include "tournaments/api/tournament_messages.h"
#include "ui/api/farm_reward.h"
#include "ui/api/feature_button.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

struct LevelRushPopupInData : PopupData {
    const LevelRushCampaign* Campaign = nullptr;
};
struct LevelRushBuyTimeClosePopupData {
    bool IsTimeBought = false;
};

// The clock of the rush in the dropdown of a level.
class LevelRushDropdownIconController final
    : public Tillwick::FeatureController<LevelRushFeature, WordGameFeatureElement> {
    ENGINE_TYPE(LevelRushDropdownIconController, engine::Component)

public:
    void created() override;
    void Receive(const LevelStartedMessage& message);
    void Receive(const BoardCompletedMessage& message);
    void Receive(const Tournaments::TournamentProgressChangedMessage& message);

protected:
    // Each second, and only then: the clock goes on with it.
    void UpdateState() override;
    void OnFeatureChanged() override {}

private:
    WordPuzzleLevelRushPlugin* Plugin() const;
    void OnClick();
    void ShowTimeIsUp(WordPuzzleLevelRushPlugin& plugin);

    std::vector<engine::AssetPtr<engine::Sprite>> _crownSprites;
};

// What a rush pays: so much of an item, or so many trophies.
class LevelRushRewardView final : public engine::Component {
    ENGINE_TYPE(LevelRushRewardView, engine::Component)

public:
    void Show(LevelRushTypes type, const SkuItem& item);

private:
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _sku;
    engine::Ref<engine::Node> _trophies;
    engine::Ref<engine::Text> _count;
};

// The time is up: more of it costs coins or a video, and without it the streak is lost.
class LevelRushBuyTimePopup final
    : public Marrowtap::GenericPopup<LevelRushPopupInData, LevelRushBuyTimeClosePopupData> {
    ENGINE_TYPE(LevelRushBuyTimePopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    static engine::Task<void> WatchVideo(engine::Ref<LevelRushBuyTimePopup> self);

    engine::Ref<LevelRushRewardView> _reward;  // what is at stake
    engine::Ref<engine::Text> _saveBonusPrice, _text;
    engine::Ref<engine::Button> _saveBonusButton, _watchButton, _loseBonusButton;
};

class LevelRushStageView final : public engine::Component {
    ENGINE_TYPE(LevelRushStageView, engine::Component)

public:
    void SetupReward(LevelRushTypes type, const SkuItem& item);
    void SetSelected(bool isSelected);
    void SetPassed(bool isPassed);

private:
    engine::Ref<engine::Node> _selector, _overAllToon;
    engine::Ref<LevelRushRewardView> _reward;
};

// The stages with what they pay, and how far the player has come.
class LevelRushMainPopup final : public Marrowtap::GenericPopup<LevelRushPopupInData> {
    ENGINE_TYPE(LevelRushMainPopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void MarkStageSelected(int index);

    engine::Ref<engine::Text> _timerText, _infoText;
    engine::Ref<engine::Button> _playButton;
    engine::Ref<engine::Slider> _mainSlider;
    std::vector<engine::Ref<LevelRushStageView>> _stageViews;
    float _progressSpeed = 1;
};

class LevelRushMainPopupAction final : public Marrowtap::PopupAction {
public:
    LevelRushMainPopupAction(const LevelRushCampaign& campaign, const Tillwick::Placement* placement,
                             Tracking::FunnelPtr funnel);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// What the levels of the rush have paid, back on the farm.
class LevelRushCompletePopup final : public Marrowtap::GenericPopup<LevelRushPopupInData> {
    ENGINE_TYPE(LevelRushCompletePopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Collect();
    float FlyTrophies();

    engine::Ref<LevelRushRewardView> _reward;
    engine::Ref<engine::Button> _collect;
    std::vector<engine::Ref<engine::Node>> _cups;  // those that fly
    int _trophies = 0;
    bool _isCollected = false;
};

class LevelRushCompletePopupAction final : public Marrowtap::PopupAction {
public:
    LevelRushCompletePopupAction(const LevelRushCampaign& campaign, const Tillwick::Placement* placement,
                                 Tracking::FunnelPtr funnel);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

// The rush on the farm, with the stage that the player has reached. It also keeps what he has won since he last looked.
class LevelRushLobbyButtonController final
    : public Features::FeatureButtonController<LevelRushFeature, LevelRushCampaign, FeatureButtonView> {
    ENGINE_TYPE(LevelRushLobbyButtonController, engine::Component)

protected:
    void OnUpdateState(LevelRushCampaign& campaign) override;
    void OnButtonPressed(LevelRushCampaign& campaign) override;

private:
    std::vector<engine::AssetPtr<engine::Sprite>> _crownSprites;
};

// What was won in the rush since its screens were last seen. Counters wait for it.
class LevelRushUnseen final {
public:
    static LevelRushUnseen& Current();
    const SkuBundle& Reward() const { return _reward; }
    bool StageUnlocked = false;
    int Trophies = 0;  // these fly with the tournament's own
    void Add(SkuItem reward);
    void Clear();
    // For a flight that begins in the same call.
    SkuBundle Take();

private:
    SkuBundle _reward;
    std::unique_ptr<FarmReward> _onFarm;
};

// How levels lead into the rush, through it, and out of it.
std::vector<engine::Subscription> AddLevelRushHooks(PlacementCollection& placements,
                                                    LevelRushFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
