#pragma once

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/toggle.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/api/reward_flights.h"

namespace Kestrova::Vistas {
class ChoicesPopup;
}

namespace Marrowtap {

// Opens one popup with data to try it, or closes all.
class PopupInvokeDebug final : public engine::Component {
    ENGINE_TYPE(PopupInvokeDebug, engine::Component)

public:
    void SetOpenPopupMode(PopupID id);
    void SetCloseAllPopupMode();
    void InvokePopup();
    void InvokeNewRewardPopup();
    void InvokeRewardOffer1() { InvokeLater(2, 0, true); }
    void InvokeRewardOffer2() { InvokeLater(2, 1, true); }
    void InvokeRewardOffer3() { InvokeLater(2, 2, true); }
    void InvokeRewardOffer4() { InvokeLater(0, 3, false); }
    // What the player gets who comes back after a long time: nothing in the game gives it yet.
    void GiveWelcomeBackGift();
    void RestartTimer();
    // Items that leave their place: over the list, towards these buttons.
    void MoveItem() { Move(_movingItem, Kestrova::SkuId::Hammer, 2); }
    void BurstItem() { Move(_burstingItem, Kestrova::SkuId::Coins, 500); }
    void created() override;

private:
    void SetUp(PopupID id, const std::string& caption, engine::Color colour, bool closesAll);
    void InvokeLater(double seconds, int offer, bool autoCollect);
    static void InvokeGifringArea(int offer, bool autoCollect);
    using ItemView = Kestrova::Tillwick::Presentation::SimpleSKUGridItem;
    void Move(const engine::Ref<ItemView>& look, Kestrova::SkuId sku, int amount);

    engine::Ref<ItemView> _movingItem, _burstingItem;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::TextGraphic> text;
    engine::Ref<engine::Image> _image;
    PopupID currentPopup = PopupID::none;
    bool closeAllPopups = false;
    bool inData = true;
};

// A button for each popup that testers want to see, behind one that closes all.
class PopupInvokeDebugBuilder final : public engine::Component {
    ENGINE_TYPE(PopupInvokeDebugBuilder, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<engine::Node> _template;
    engine::Ref<engine::RecyclingList> _unlimitedScroll;
};

}  // namespace Marrowtap

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// Names the task over the window in which its look is chosen.
class ChoiceInfoHelper final : public engine::Component {
    ENGINE_TYPE(ChoiceInfoHelper, engine::Component)

public:
    void OnValueChanged(bool on);
    void enabled() override;

private:
    void OnPopupShownEvent(PopupID id);

    engine::Ref<engine::Toggle> _toggle;
    engine::Ref<engine::Node> _infoPanelTemplate, _lastInfoPanel;
    engine::Subscription _shown;
};

// Takes the first look, or the next one, in that window.
class ChoiceSwitcher final : public engine::Component {
    ENGINE_TYPE(ChoiceSwitcher, engine::Component)

public:
    void enabled() override;

private:
    void UpdateSubscription();
    void SetNextTask();

    engine::Ref<engine::Button> _first, _next;
    engine::Ref<Vistas::ChoicesPopup> _choicesPopup;
};

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
