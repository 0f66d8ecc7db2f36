#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/datetime.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "features/api/feature_controller.h"
#include "ui/api/base_lobby_button_controller.h"
#include "ui/api/localized_text.h"
#include "ui/screens/no_internet_view.h"

namespace Kestrova::Tillwick::Presentation {

// The button of a live feature, on the farm and in levels. It only shows what it's told, and is the same for all features:
// the template `ui/feature_button` has all its parts, and a part that is missing is never shown. What it shows is decided
// by a controller on the same node, which the feature writes:
//
//     features with campaigns        Features::FeatureButtonController<TFeature, TCampaign, FeatureButtonView>
//     the product's own features     Tillwick::FeatureController<TFeature, FeatureButtonView>
//
// A feature with a picture of its own on the button derives its view from this one.
class FeatureButtonView : public TillwickShared::Modules::UI::BaseLobbyButtonController,
                          public Features::IFeatureButtonView {
    ENGINE_TYPE(FeatureButtonView, TillwickShared::Modules::UI::BaseLobbyButtonController)

public:
    engine::Event<>& Pressed() override { return _pressed; }
    // The button has come or gone, or its badge has.
    engine::Event<> LookChanged;

    bool Enabled() const { return View().isSelfActive(); }
    void SetEnabled(bool enabled) override;
    engine::Sprite* Sprite() const { return _image ? _image->sprite() : nullptr; }
    void SetSprite(engine::AssetPtr<engine::Sprite> sprite);
    // On the small plate below the picture, which is there while there is a text. In the player's language already.
    std::string Text() const { return _text ? _text->text() : std::string(); }
    void SetText(const std::string& text);
    // The time that is left, in its two largest units; none at zero.
    void SetTimer(engine::TimeSpan left);
    // Fills the plate behind the text, from 0 to 1.
    void SetProgress(float share);

    // Below all that, where a column has folded its buttons out.
    void SetNameActive(bool isShown);
    void SetName(const std::string& name) { SetLocalizedText(_name.get(), name); }

    // Something waits for the player here.
    void SetNotificationBadgeActive(bool isShown);
    // The same with a number; 0 takes the badge away.
    void SetBadge(int count);
    bool HasBadge() const { return _notificationBadge && _notificationBadge->isSelfActive(); }
    // He hasn't seen this yet.
    void SetNewBadgeActive(bool isShown);
    void SetOffline(bool isOffline);

    // A locked button is grey, and a tap opens the tooltip, which explains the lock.
    void SetLocked(bool isLocked);
    // In the player's language already. It stays as long as the tooltip's own text is off.
    void SetTooltipText(const std::string& text);
    void SetTooltipLocalized(bool isOn);
    // It closes by itself, and with the next touch.
    void SetTooltipActive(bool isOpen);
    void HideTooltip();
    engine::Event<> TooltipShow;

    // Above what a tutorial darkens, and back.
    void SetTutorialView();
    void SetNormalView();

    void created() override;
    void started() override;
    void update() override;

protected:
    virtual void OnClick() { _pressed.raise(); }

private:
    // Below the plate, or where that would begin when there is none.
    void PlaceName();
    engine::Node& View() const { return _view ? *_view : const_cast<engine::Node&>(node()); }

    engine::Ref<engine::Node> _view;  // all that is seen; the controller around it goes on working without it
    engine::Ref<engine::Canvas> _canvas;
    engine::Ref<engine::Button> _button, _grayButton, _tooltipButton;
    engine::Ref<engine::Image> _image;
    engine::Ref<engine::Node> _textPlate, _newBadge, _notificationBadge, _tooltip, _tooltipTail;
    engine::Ref<engine::Text> _text, _name, _notificationCount, _tooltipText;
    engine::Ref<engine::RectTransform> _progress;
    engine::Ref<Localization::LocalizedTextGroup> _localizedTooltip;
    engine::Ref<NoInternetConnectionView> _offlineView;
    float _hideTooltipDelay = 2;
    std::optional<engine::Vec2> _belowPlate;  // the name's own place

    engine::Event<> _pressed;
    engine::RoutineHandle _pendingHide;
    std::string _baseLayerName;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// A button of the farm's bottom bar. Its controller sets what a tap does.
class BaseBottomButton : public Presentation::FeatureButtonView {
    ENGINE_TYPE(BaseBottomButton, Presentation::FeatureButtonView)

public:
    std::function<void()> ClickAction;

    void OnClick() override {
        FeatureButtonView::OnClick();
        if (ClickAction) ClickAction();
    }
};

}  // namespace Kestrova::Tillwick
