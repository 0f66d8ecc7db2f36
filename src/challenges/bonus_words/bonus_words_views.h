#pragma once

#include <vector>

#include "challenges/bonus_words/bonus_words_feature.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "host/api/messages.h"
#include "hud/api/messages.h"
#include "ui/api/popup.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick {

// The button beside the wheel that counts the bonus words of a level, and shines when they have earned something.
class BonusWordsButtonController final : public engine::Component {
    ENGINE_TYPE(BonusWordsButtonController, engine::Component)

public:
    void Receive(const LevelStartedMessage&) { SetVisible(true); }
    void Receive(const LevelCompletedMessage&) { SetVisible(false); }
    void Receive(const BonusWord::BonusWordFoundMessage& message);
    void Receive(const BonusWord::BonusWordFailedMessage& message);
    // The next word is drawn: the explanation has been read.
    void Receive(const Presentation::SelectedLettersMessage& message);

    void created() override;

private:
    void UpdateState();
    void SetVisible(bool visible);
    void ShowFirstWordEffects();

    engine::Ref<engine::Button> _ctaButton;
    engine::Ref<engine::Text> _coinCounter;
    std::vector<engine::Ref<engine::Node>> _firstWordFoundEffects;
    engine::Ref<engine::Node> _tutorialTooltip, _collectIndicator;
    engine::Ref<engine::Button> _tooltipCloseButton;
    // Says how long the words are that would count.
    engine::Ref<engine::CanvasGroup> _failedTooltip;
    engine::Ref<engine::Text> _failedText;
    engine::Tween _failing;
    bool _visible = true;
};

// The bonus words of the level, and what they earn. A full bar pays by itself.
class BonusWordsPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(BonusWordsPopup, Marrowtap::APopup)

public:
    void created() override;
    void OnHideButton() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    // The present one; when it is full, its reward flies off and the next one begins.
    void ShowBar();
    void Collect();

    engine::Ref<engine::Text> _wordsText, _progressText;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _oneSku;
    // For a reward of several items.
    engine::Ref<Presentation::GenericPrizeTooltip> _prizeTooltip;
    engine::Ref<engine::Button> _openTooltipButton;
};

}  // namespace Kestrova::Tillwick
