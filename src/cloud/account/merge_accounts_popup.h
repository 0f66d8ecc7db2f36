#pragma once

#include <functional>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/toggle.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

struct MergeAccountsInData {
    std::function<void(bool cloud)> Action;
    int CloudLevel = 1;
    bool IsFromElsewhere = false;  // another device has played on there since this one
};

// Which of two farms goes on, that of the cloud or that of this device. It says which one will be gone.
class MergeAccountsPopup final : public Marrowtap::GenericPopup<MergeAccountsInData> {
    ENGINE_TYPE(MergeAccountsPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const MergeAccountsInData* data, engine::Completion<> completionAware) override;

private:
    void Refresh();
    void Confirm();

    engine::Ref<engine::Button> _confirmButton;
    engine::Ref<engine::Toggle> _farmCloudToggle, _farmDeviceToggle;
    engine::Ref<engine::Text> _cloudTitleText, cloudLevelText, deviceLevelText, _warning;
};

class MergeAccountsAction final : public Marrowtap::PopupAction {
public:
    explicit MergeAccountsAction(MergeAccountsInData question)
        : PopupAction(PopupID::load_save_confirmation, std::move(question), nullptr,
                      std::make_shared<Tracking::Funnel>()) {}
};

}  // namespace Kestrova::Tillwick
