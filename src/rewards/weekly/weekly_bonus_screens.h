#pragma once

#include <string>
#include <vector>

#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "host/api/messages.h"
#include "hud/api/feature_element.h"
#include "level/cell_items.h"
#include "rewards/weekly/weekly_bonus_feature.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Tillwick::Presentation {

// A square of the sentence.
struct WeeklyLetterPlace {
    bool isShown = false;
    std::string letter;  // none between words
};
// Lays a sentence out on rows of squares, word by word. A word that is longer than a row runs on.
std::vector<std::vector<WeeklyLetterPlace>> LayOutSentence(const std::string& sentence, int rows, int columns,
                                                           bool isRightToLeft);

class WeeklyPopupLetterCellView final : public engine::Component {
    ENGINE_TYPE(WeeklyPopupLetterCellView, engine::Component)

public:
    void Setup(const WeeklyLetterPlace& place, const std::string& backgroundUrl);
    const std::string& Letter() const { return _letter; }
    // With a delay it turns up before the player's eyes.
    void Show(float delay);

private:
    engine::Ref<engine::Node> _empty, _found;
    engine::Ref<engine::Text> _cellLetter;
    engine::Ref<ImageLoader> _background;
    std::string _letter;
};

struct WeeklyBonusInData : PopupData {};

// The hidden sentence with the letters that the player has found.
class WeeklyBonusPopup final : public Marrowtap::GenericPopup<WeeklyBonusInData> {
    ENGINE_TYPE(WeeklyBonusPopup, Marrowtap::APopup)

protected:
    void OnShowing(const WeeklyBonusInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void ShowSentence(WeeklyBonusFeature& feature, const std::vector<int>& lastReceived);
    void ShowProgress(const WeeklyBonusFeature& feature, int fresh);
    void ShowPictures(const WeeklyBonusCampaign& campaign);
    void ShowReward(const WeeklyBonusFeature& feature);
    void Play();
    void Claim(const Tracking::FunnelPtr& funnel);

    engine::Ref<engine::Button> _tutorialButton, _playButton, _claimRewardButton, _mainRewardTooltipButton,
        _continueButton;
    engine::Ref<engine::Node> _tutorial, _readyToPlayState, _rewardState, _claimedState, _cells;
    engine::Ref<WeeklyPopupLetterCellView> _cell;  // the template
    engine::Ref<engine::RectTransform> _panel;     // as high as its rows need
    float _panelHeight = 0;
    engine::Ref<engine::Text> _timerText, _sliderText;
    engine::Ref<engine::Slider> _slider;
    engine::Ref<GenericPrizeTooltip> _mainBoxBundleTooltip;
    engine::Ref<ImageLoader> _backgroundImageLoader, _titleMainImageLoader, _titleTutorialImageLoader,
        _mainDescriptionImageLoader, _rewardDescriptionImageLoader;
    std::vector<engine::Ref<WeeklyPopupLetterCellView>> _lettersCells;
    engine::Tween _progress;
};

// Which letter an item is, wherever rewards are shown.
class WeeklyBonusSkuItemController final : public engine::Component, public ILetterImage {
    ENGINE_TYPE(WeeklyBonusSkuItemController, engine::Component)

public:
    void SetLetterId(int id) override;

private:
    engine::Ref<ImageLoader> _imageLoader;
    engine::Ref<engine::Text> _letterText;
};

class WeeklyBonusButtonController final : public FeatureController<WeeklyBonusFeature, FeatureButtonView> {
    ENGINE_TYPE(WeeklyBonusButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;
};

// How many letters the player has, in a level.
class WeeklyBonusDropdownIconController final
    : public FeatureController<WeeklyBonusFeature, WordGameFeatureElement>,
      public IWeeklyBonusCounter {
    ENGINE_TYPE(WeeklyBonusDropdownIconController, engine::Component)

public:
    void created() override;
    void Receive(const LevelStartedMessage&);
    void AddItem(const SkuItem& item) override;
    void SetFound(int letters) override;

protected:
    void UpdateState() override;

private:
    std::string Counter() const;

    int _found = 0;  // in the running level
};

void RegisterWeeklyBonusPlacement(PlacementCollection& placements, WeeklyBonusFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
