#pragma once

#include "effects/base_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "promotions/messages/in_app_messages_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {
class IGameManager;
class PlacementCollection;
struct LowEcpmRVItem;
}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

struct InAppMessagePopupInData : PopupData {
    InAppMessage* InApp = nullptr;
    Assets::SpriteReferencePtr Image;
    LowEcpmRVItem* Item = nullptr;  // the application that it is about
};

// A message with its picture. It answers whether the player has pressed its button.
class InAppMessagePopup final : public Marrowtap::GenericPopup<InAppMessagePopupInData, PopupOutData<bool>> {
    ENGINE_TYPE(InAppMessagePopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const InAppMessagePopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void OnCtaPressed();

    engine::Ref<engine::Image> bgImage;
    engine::Ref<engine::Text> titleText, bodyText, buttonCTAText, timerText;
    engine::Ref<engine::Node> timerTextHandler, fireWorksEffect;
    engine::Ref<engine::Button> buttonCTA;
    InAppMessage* _inApp = nullptr;
    LowEcpmRVItem* _item = nullptr;
};

// Shows a message when its turn has come, and does what its button says.
class InAppMessageAction final : public Marrowtap::PopupAction {
public:
    InAppMessageAction(InAppMessagesFeature& feature, InAppMessage& message,
                       const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                       LowEcpmRVItem* item = nullptr);
    // None, with a warning, when there is no such message now.
    static std::shared_ptr<InAppMessageAction> Create(std::int32_t id, Tracking::FunnelPtr funnel,
                                                      LowEcpmRVItem* item = nullptr);
    static void RegisterPlacements(PlacementCollection& placements, InAppMessagesFeature& feature);

    std::string Tag() const override { return _inApp.Name(); }
    // For whoever has asked for the message: its button was pressed.
    void SetOnClicked(std::function<void()> onClicked) { _onClicked = std::move(onClicked); }
    // The player has seen it, and has its reward.
    void SetOnSeen(std::function<void()> onSeen) { _onSeen = std::move(onSeen); }
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    using Self = std::shared_ptr<InAppMessageAction>;
    static engine::Task<void> Show(Self self, engine::CancelToken token);
    static engine::Task<void> RewardAfterAd(Self self, bool isVideo);
    void FollowCta();
    void OpenPopup();
    void OpenLink();
    void PlayOn(const IGameManager& game);
    void ShowReward();
    void ShowAdOnClose();
    void RunScript();

    InAppMessagesFeature& _feature;
    InAppMessage& _inApp;
    LowEcpmRVItem* const _item;
    std::function<void()> _onClicked, _onSeen;
};

}  // namespace Kestrova::Tillwick::Presentation
