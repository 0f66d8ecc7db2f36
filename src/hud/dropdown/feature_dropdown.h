#pragma once

#include <optional>
#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "host/api/messages.h"
#include "hud/api/feature_element.h"
#include "hud/api/level_screen.h"
#include "ui/api/avatars.h"
#include "ui/api/feature_button.h"
#include "ui/screens/no_internet_view.h"

// The counters of the live features that run in a level: one of them in the header, all of them in the list below it.

namespace Kestrova::Tillwick::Presentation {

// One feature, twice: as the picture that may stand in the header, where this component is, and as a row of the list.
class WordGameFeatureElementView final : public engine::Component {
    ENGINE_TYPE(WordGameFeatureElementView, engine::Component)

public:
    using State = WordGameFeatureElement::ElementState;

    const std::string& ID() const { return _featureID; }
    State ElementState = State::Default;
    bool IsVisible() const { return _row->isSelfActive(); }
    void SetVisible(bool visible);
    engine::Node* Row() const { return _row.get(); }
    engine::CanvasGroup* ElementCanvasGroup() const { return _canvasGroup.get(); }
    // A value such as "2/5" fills the bars, too.
    void UpdateElementValue(const std::string& value);
    void SetupImagesSprite(engine::AssetPtr<engine::Sprite> sprite);
    void SetupAlertState(bool isOn);
    void SetOffline(bool offline);
    void FlyElementItem(int count);
    void ShowTooltip(const std::string& text, std::function<void()> tapped);
    void HideTooltip();
    engine::Event<> FeatureClick;

    void created() override;

private:
    std::string _featureID;
    engine::Ref<engine::Node> _row;
    engine::Ref<engine::CanvasGroup> _canvasGroup;  // of the picture in the header
    engine::Ref<engine::Button> _featureButton;
    engine::Ref<NoInternetConnectionView> _offlineView;
    engine::Ref<engine::Text> _defaultTextInput, _defaultTextMainInput;
    engine::Ref<engine::Image> _defaultImageLoader, _defaultMainImageLoader;
    std::vector<engine::Ref<engine::Slider>> _sliders;
    std::vector<engine::Ref<engine::Image>> _alertImages;
    engine::Ref<engine::Node> _alertTransform;
    engine::Ref<engine::Text> _flyText;
    engine::Ref<engine::Button> _tooltip;
    engine::Ref<engine::Text> _tooltipText;
    engine::Color _alertColor{1, 0.35f, 0.3f, 1};
    float _alertSpeed = 0.66f;

    std::vector<engine::Tween> _alert;
    engine::Tween _reaction, _flight;
    std::optional<engine::Vec3> _flightStart;
    std::function<void()> _tooltipTapped;
};

class WordGameFeatureDropdownView final : public engine::Component, public IFeatureDropdown {
    ENGINE_TYPE(WordGameFeatureDropdownView, engine::Component)

public:
    using State = WordGameFeatureElement::ElementState;

    // None when no slot has the id.
    WordGameFeatureElementView* FindSlotElementByID(std::string_view id) const;
    void UpdateFeatureElementAnimated(std::string_view id, const std::string& value, float delay);
    void SetVisible(std::string_view id, bool visible);
    void AssignElementState(std::string_view id, State state);
    engine::Node* MainFlyTarget() const { return _mainFlyTarget.get(); }

    // It is there while a level is played, and opens when some feature has something to show.
    void EnableDropdown(bool enable) override;
    void ShowHideToaster();
    void MainButtonClick() { ShowHideToaster(); }

    void created() override;
    void update() override;
    void Receive(const LevelStartedMessage&) { ShowPlayer(); }

private:
    int ActiveSlots() const;
    bool HasContent() const;
    void ShowOrHide();
    void ShowPlayer();
    void SetOpen(bool isOpen);
    engine::CanvasGroup* PictureOf(const WordGameFeatureElementView* slot) const;
    // None gives it back to the player's picture.
    void SetupHeader(WordGameFeatureElementView* incoming);

    std::vector<engine::Ref<WordGameFeatureElementView>> _featureElements;
    engine::Ref<engine::Button> _mainButton;
    engine::Ref<engine::Node> _container;      // the rows
    engine::Ref<engine::Node> _containerView;  // the frame around them
    engine::Ref<engine::Node> _mainButtonArrow, _mainFlyTarget;
    engine::Ref<engine::Node> _buttons;  // of what has no counter, seen while it is open
    float _slotHeight = 100, _slotGap = 24, _autoHideTime = 3;

    engine::Ref<engine::CanvasGroup>
        _defaultHeaderCanvas;  // the player's picture, or that there is no connection
    engine::Ref<engine::Image> _avatarRoot;
    engine::Ref<engine::Node> _offlineRoot;
    engine::Ref<AvatarAssetCollection> _avatars;

    engine::Ref<WordGameFeatureElementView> _header;  // none while the player's picture is there
    engine::Tween _size, _scale, _fold;
    float _hideTimer = 0;
    bool _isWanted = false, _isShown = false, _isOpen = false;
};

}  // namespace Kestrova::Tillwick::Presentation
