#include "rewards/screens/auto_collect_popup.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(AutoCollectRewardPopup) {
    FIELD(_collectButton);
    FIELD(_titleTexts);
    FIELD(_rewards);
}

void AutoCollectRewardPopup::OnShowing(const AutoCollectRewardPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isCollected = false;
    if (!data) return;
    if (data->Callback) data->Callback();
    for (const auto& title : _titleTexts) SetLocalizedTextId(title.get(), data->TitleKey, data->Title);
    const float seconds = _rewards->Show(data->Reward);
    engine::Node& button = _collectButton->node();
    button.setLocalScale({0, 0, 1});
    engine::glide::scale(button, 1, 0.33f).delay(seconds).ease(engine::Ease::OutBack);
    _collectButton->onClick.subscribe(whileShowing(), [this] { Collect(); });
}

void AutoCollectRewardPopup::Collect() {
    if (std::exchange(_isCollected, true)) return;
    _rewards->FlyAway(Data() ? Data()->Funnel : nullptr);
    Hide(true);
    RewardCollected.raise();
}

}  // namespace Kestrova::Tillwick::Presentation
