#pragma once

#include <string>

#include "ui/api/popup.h"
#include "ui/api/reward_flights.h"

namespace Kestrova::Tillwick::Presentation {

// A card for one thing and the coins that come with it. Whoever opens it fills it as soon as it stands.
class StoryItemPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(StoryItemPopup, Marrowtap::APopup)

public:
    void SetState(int reward, engine::AssetPtr<engine::Sprite> item, const std::string& description);
    void Claim() { Hide(false); }
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Text> _itemDescriptionText, _rewardText;
    engine::Ref<engine::Image> _itemImage;
    engine::Ref<engine::Button> _claimButton;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

// Coins that the player was given, whatever for: he claims them, sees them counted, and a window for the gift follows. They
// are his before it opens. Who waits for the end hears of it when that second window is gone.
class GenericGiftPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(GenericGiftPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Claim();
    void OpenGift();

    engine::Ref<engine::Button> _claimButton;
    engine::Ref<UITextCounterEffect> _coinCounterFakeText, _rewardAmountText;
    engine::Ref<Tillwick::Presentation::DefaultFlySystem> _coinEffect;
    int _amount = 50;
    engine::Completion<> completionAware;
};

}  // namespace Kestrova::TillwickShared::UI
