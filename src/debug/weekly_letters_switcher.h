#pragma once

#include <string>

#include "effects/bool_effect_variants.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "features/api/feature_controller.h"
#include "rewards/weekly/weekly_bonus_feature.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

// A letter that unfolds a counter, and folds it again.
class WeeklyGameSwitcherView final : public engine::Component {
    ENGINE_TYPE(WeeklyGameSwitcherView, engine::Component)

public:
    // Unfolds or folds; answers what it is now.
    bool Switcher() {
        SetState(!_state);
        return _state;
    }
    void SetState(bool isUnfolded);
    void SetCounter(const std::string& text) { _counterText->setText(text); }
    void SetIcon(const std::string& url) { _buttonIconLoader->SetImageUrl(url); }

    void created() override;

private:
    engine::Ref<engine::Button> _buttonSwitcher;
    engine::Ref<ImageLoader> _buttonIconLoader;
    engine::Ref<BoolEffectVariants> _stateEffect;
    engine::Ref<engine::Text> _counterText;
    bool _state = false;
};

// How many letters of the week's sentence the player has. A new one unfolds the counter.
class WeeklyBonusGameSwitcherController final
    : public FeatureController<WeeklyBonusFeature, WeeklyGameSwitcherView> {
    ENGINE_TYPE(WeeklyBonusGameSwitcherController, engine::Component)

public:
    engine::RectTransform& WeeklyItemTransform() const { return *_weeklyItemTransform; }
    // `amount` letters are on their way, and counted after the delay; the item's amount is the letter's id.
    void UpdateCounter(const SkuItem& item, float delay, int amount);
    void LoadLetterBackground();

    void created() override;

protected:
    void UpdateState() override;
    void OnFeatureChanged() override;

private:
    const WeeklyBonusCampaign* Campaign() const { return Feature() ? Feature()->CurrentCampaign() : nullptr; }

    engine::Ref<engine::RectTransform> _weeklyItemTransform;
};

}  // namespace Kestrova::Tillwick::Presentation
