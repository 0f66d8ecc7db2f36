/*
 * Runs the dropdown that gathers the features of a level, with one slot per feature and a header
 * on the main button. Features talk to a handle that looks up its slot by id at each call and
 * passes values, states and tooltips on. The dropdown shares one header among the slots: a slot in
 * a state other than Default takes it over, and the default picture returns when that state ends.
 * ShowOrHide() settles whether the whole thing is visible, SetOpen() folds it in and out, and both
 * leave early when nothing changes, so they can be called freely.
 */
#include "hud/dropdown/feature_dropdown.h"

#include <algorithm>

#include "ads/api/no_ads.h"
#include "core/api/messenger.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "player/api/player.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using engine::Vec3;

// The feature's handle ----------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordGameFeatureElement) {
    FIELD(_id);
    FIELD(_featureDropdown);
}

// An id without a slot reads as Default. The other methods of the handle that look up a slot
// likewise do nothing when there is none.
WordGameFeatureElement::ElementState WordGameFeatureElement::CurrentState() const {
    const auto* slot = _featureDropdown->FindSlotElementByID(_id);
    return slot ? slot->ElementState : ElementState::Default;
}

void WordGameFeatureElement::UpdateWordGameDropdownInstantly(const std::string& value) {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    if (slot) slot->UpdateElementValue(value);
}

void WordGameFeatureElement::UpdateWordGameDropdownAnimated(const std::string& value, float delay) {
    _featureDropdown->UpdateFeatureElementAnimated(_id, value, delay);
}

void WordGameFeatureElement::SetVisibleElement(bool visible) {
    _featureDropdown->SetVisible(_id, visible);
}

void WordGameFeatureElement::SetElementState(ElementState state) {
    _featureDropdown->AssignElementState(_id, state);
}

void WordGameFeatureElement::SetFeatureOffline(bool offline) {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    if (slot) slot->SetOffline(offline);
}

void WordGameFeatureElement::UpdateIcon(engine::AssetPtr<engine::Sprite> sprite) {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    if (slot) slot->SetupImagesSprite(std::move(sprite));
}

void WordGameFeatureElement::FlyFeatureElementItem(int count) {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    if (slot) slot->FlyElementItem(count);
}

void WordGameFeatureElement::ShowElementTooltip(const std::string& text, std::function<void()> tapped) {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    if (slot) slot->ShowTooltip(text, std::move(tapped));
}

void WordGameFeatureElement::HideElementTooltip() {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    if (slot) slot->HideTooltip();
}

engine::Node* WordGameFeatureElement::MainFlyTarget() const {
    return _featureDropdown->MainFlyTarget();
}

// Without a slot the caller gets the handle's own event, which nothing here raises, so it can
// subscribe without a check.
engine::Event<>& WordGameFeatureElement::FeatureClick() {
    auto* slot = _featureDropdown->FindSlotElementByID(_id);
    return slot ? slot->FeatureClick : _nobody;
}

// A slot ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordGameFeatureElementView) {
    FIELD(_featureID);
    FIELD(_row);
    FIELD(_canvasGroup);
    FIELD(_featureButton);
    FIELD(_offlineView);
    FIELD(_defaultTextInput);
    FIELD(_defaultTextMainInput);
    FIELD(_defaultImageLoader);
    FIELD(_defaultMainImageLoader);
    FIELD(_sliders);
    FIELD(_alertImages);
    FIELD(_alertTransform);
    FIELD(_alertColor);
    FIELD(_alertSpeed);
    FIELD(_flyText);
    FIELD(_tooltip);
    FIELD(_tooltipText);
}

void WordGameFeatureElementView::created() {
    _featureButton->onClick.subscribe(life(), [this] { FeatureClick.raise(); });
    _tooltip->node().setActive(false);
    _tooltip->onClick.subscribe(life(), [this] {
        // The tooltip is hidden and its callback taken out before the callback runs. The callback
        // can therefore show a new tooltip, which then stays, and it can't run twice for one
        // tooltip.
        HideTooltip();
        if (const auto tapped = std::exchange(_tooltipTapped, nullptr)) tapped();
    });
    _flyText->node().setActive(false);
}

void WordGameFeatureElementView::SetVisible(bool visible) {
    _row->setActive(visible);
}

void WordGameFeatureElementView::UpdateElementValue(const std::string& value) {
    for (const auto& text : {_defaultTextInput, _defaultTextMainInput}) {
        if (text) text->setText(value);
    }
    // A value such as "3/10" also moves the sliders, here to 0.3. Text without a slash changes
    // only the labels.
    const std::size_t slash = value.find('/');
    if (slash == std::string::npos) return;
    const auto part = engine::parseInt<int>(std::string_view(value).substr(0, slash));
    const auto whole = engine::parseInt<int>(std::string_view(value).substr(slash + 1));
    for (const auto& slider : _sliders) {
        // If either part isn't a number, or the whole isn't above zero, the slider keeps its
        // position; this also rules out a division by zero.
        if (slider && part && whole && *whole > 0)
            slider->setNormalizedValue(static_cast<float>(*part) / static_cast<float>(*whole));
    }
}

void WordGameFeatureElementView::SetupImagesSprite(engine::AssetPtr<engine::Sprite> sprite) {
    for (const auto& image : {_defaultImageLoader, _defaultMainImageLoader}) {
        // An empty sprite keeps the picture that is there.
        if (image && sprite) image->setSprite(sprite);
    }
}

void WordGameFeatureElementView::SetupAlertState(bool isOn) {
    // The alert tweens loop without end, so the old ones have to be stopped before new ones start,
    // or they would pull at the same images together.
    for (engine::Tween& tween : _alert) tween.kill();
    _alert.clear();
    for (const auto& image : _alertImages) {
        if (!image) continue;
        // A loop can be stopped halfway, so colour and scale are put back, both for a slot that
        // calms down and as the starting point of a new alert.
        image->setColor(engine::Color::white());
        if (isOn)
            _alert.push_back(glide::tint(*image, _alertColor, _alertSpeed).loops(-1, engine::LoopType::Yoyo));
    }
    _alertTransform->setLocalScale({1, 1, 1});
    if (isOn) {
        _alert.push_back(glide::scale(*_alertTransform, 1.1f, _alertSpeed).loops(-1, engine::LoopType::Yoyo));
    }
}

void WordGameFeatureElementView::SetOffline(bool offline) {
    _offlineView->SetOffline(offline);
}

void WordGameFeatureElementView::FlyElementItem(int count) {
    if (!IsVisible()) return;
    engine::Node& flying = _flyText->node();
    // The starting place is noted once, at the first flight. Taken anew each time, it would be
    // wherever the last flight had ended, 90 lower after a full one, and the text would wander
    // down.
    if (!_flightStart) _flightStart = flying.localPosition();
    // A new count cuts off the flight before it, so that two tweens don't move the same text.
    _flight.kill();
    flying.setActive(true);
    flying.setLocalPosition(*_flightStart);
    _flyText->setText("+" + std::to_string(count));
    _flight = glide::moveLocal(flying, *_flightStart + Vec3{0, -90, 0}, 0.9f).onComplete([this] {
        _flyText->node().setActive(false);
    });
}

void WordGameFeatureElementView::ShowTooltip(const std::string& text, std::function<void()> tapped) {
    // Replaces the callback of an earlier tooltip, even one that was hidden without a tap.
    _tooltipTapped = std::move(tapped);
    _tooltipText->setText(text);
    _tooltip->node().setActive(true);
}

void WordGameFeatureElementView::HideTooltip() {
    _tooltip->node().setActive(false);
}

// The dropdown ------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordGameFeatureDropdownView) {
    FIELD(_featureElements);
    FIELD(_mainButton);
    FIELD(_container);
    FIELD(_containerView);
    FIELD(_buttons);
    FIELD(_mainButtonArrow);
    FIELD(_mainFlyTarget);
    FIELD(_slotHeight);
    FIELD(_slotGap);
    FIELD(_autoHideTime);
    FIELD(_defaultHeaderCanvas);
    FIELD(_avatarRoot);
    FIELD(_offlineRoot);
    FIELD(_avatars);
}

void WordGameFeatureDropdownView::created() {
    // Begins scaled down to nothing; ShowOrHide() lets it grow once it is wanted.
    node().setLocalScale({0, 0, 0});
    _containerView->setActive(false);
    _buttons->setLocalScale({0, 0, 0});
    // A change in a button's look can alter whether there is content, so it leads to a new check.
    // A press folds the dropdown, and if both loops reach the same child, the second
    // SetOpen(false) simply returns.
    for (auto* view : _buttons->getAllInChildren<FeatureButtonView>(true)) {
        view->LookChanged.subscribe(life(), [this] { ShowOrHide(); });
        view->Pressed().subscribe(life(), [this] { SetOpen(false); });
    }
    for (engine::Node* child : _buttons->children()) {
        if (auto* button = child->get<engine::Button>())
            button->onClick.subscribe(life(), [this] { SetOpen(false); });
    }
    // Some come with the words that the player finds.
    glide::repeat(1, -1, [this] { ShowOrHide(); }).boundTo(*this);
    _mainButton->onClick.subscribe(life(), [this] { MainButtonClick(); });
    Messaging::Messenger::Default().Register<LevelStartedMessage>(*this);
    const auto* configuration = AM::Find<IConfiguration>();
    // The sorting comes last because this return skips it: without a configuration the rows keep
    // their order, but everything above still works.
    if (!configuration) return;
    int place = 0;
    for (const std::string& id :
         GetCoreGameFeaturesDropdownOrder(*configuration, "LevelRush,WeeklyBonus,SeasonalQuest")) {
        const auto* slot = FindSlotElementByID(id);
        // The place moves on only for rows that exist. If the second of three ids has no slot, the
        // first and third get places 0 and 1, without a gap.
        if (slot && slot->Row()) slot->Row()->setSiblingIndex(place++);
    }
}

void WordGameFeatureDropdownView::update() {
    if (!_isOpen) return;
    // Counts the time since the dropdown opened; SetOpen() sets it back to zero at each change.
    _hideTimer += engine::Session::current().clock().deltaTime();
    if (_hideTimer > _autoHideTime) SetOpen(false);
}

WordGameFeatureElementView* WordGameFeatureDropdownView::FindSlotElementByID(std::string_view id) const {
    for (const auto& slot : _featureElements) {
        // If two slots had the same id, the first in the list would answer for both.
        if (slot && slot->ID() == id) return slot.get();
    }
    return nullptr;
}

int WordGameFeatureDropdownView::ActiveSlots() const {
    return static_cast<int>(
        std::ranges::count_if(_featureElements, [](const auto& slot) { return slot && slot->IsVisible(); }));
}

bool WordGameFeatureDropdownView::HasContent() const {
    // Buttons count as content too, so the dropdown can open even with no visible slot.
    return ActiveSlots() > 0 || (!_buttons->getAllInChildren<engine::Button>().empty());
}

void WordGameFeatureDropdownView::EnableDropdown(bool enable) {
    // The wish is kept apart from what is shown. During a daily chase the dropdown hides although
    // it is wanted, and the check that repeats each second brings it back afterwards.
    _isWanted = enable;
    ShowOrHide();
}

void WordGameFeatureDropdownView::ShowPlayer() {
    const auto* noAds = AM::Find<INoAdsStatus>();
    // The offline picture needs both: no connection and no active ad-free status. Otherwise the
    // avatar shows.
    const bool isOffline = !HasInternet() && !(noAds && noAds->IsNoAdsActive());
    _offlineRoot->setActive(isOffline);
    _avatarRoot->node().setActive(!isOffline);
    if (const auto* player = AM::Find<Player>(); player)
        _avatarRoot->setSprite(_avatars->GetIcon(player->Core().AvatarIndex()));
}

void WordGameFeatureDropdownView::ShowOrHide() {
    const bool hasContent = HasContent();
    _mainButton->setInteractable(hasContent);
    _mainButtonArrow->setActive(hasContent);
    // An open dropdown folds as soon as its last content goes.
    if (!hasContent) SetOpen(false);
    const auto* manager = AM::Find<IGameManager>();
    const bool isShown = _isWanted && !(manager && manager->IsDailyChaseActive());
    // This method runs every second, so without the early return the scale tween would start over
    // each time.
    if (std::exchange(_isShown, isShown) == isShown) return;
    _scale.kill();
    _scale = glide::scale(node(), isShown ? 1.f : 0.f, isShown ? 0.35f : 0.2f)
                 .ease(isShown ? engine::Ease::OutBack : engine::Ease::InQuad);
    // Closing it here means that it comes back folded when it is shown again.
    if (!isShown) SetOpen(false);
}

void WordGameFeatureDropdownView::ShowHideToaster() {
    // Closing works in any case, while opening needs content.
    SetOpen(!_isOpen && HasContent());
}

void WordGameFeatureDropdownView::SetOpen(bool isOpen) {
    if (std::exchange(_isOpen, isOpen) == isOpen) return;
    _hideTimer = 0;
    _mainButtonArrow->setLocalScale({1, isOpen ? -1.f : 1.f, 1});
    _fold.kill();
    _fold = glide::scale(*_buttons, isOpen ? 1.f : 0.f, isOpen ? 0.3f : 0.15f)
                .ease(isOpen ? engine::Ease::OutBack : engine::Ease::InQuad);
    engine::RectTransform* frame = _containerView->rectangle();
    const int slots = ActiveSlots();
    // With only buttons to show, the frame stays shut and just the buttons unfold. Closing goes on
    // even with no slots left, so a frame that was open still shrinks.
    if (!frame || (isOpen && slots == 0)) return;
    _size.kill();
    _containerView->setActive(true);
    // Three slots of height 100 and a gap of 20 give 320; the gap is added once, not per slot. The
    // slots are counted at the moment of opening.
    const float height = isOpen ? _slotHeight * static_cast<float>(slots) + _slotGap : 0;
    // Starts from the present height, so a dropdown that is closed halfway through opening shrinks
    // from there without a jump.
    _size = glide::value<float>(
        *this, [this] { return _containerView->rectangle()->sizeDelta().y; },
        [this](float y) {
            engine::RectTransform* rectangle = _containerView->rectangle();
            rectangle->setSizeDelta({rectangle->sizeDelta().x, y});
        },
        height, 0.25f);
    // The frame stays active until it has shrunk, or the closing couldn't be seen.
    if (!isOpen) _size.onComplete([this] { _containerView->setActive(false); });
}

void WordGameFeatureDropdownView::UpdateFeatureElementAnimated(std::string_view id, const std::string& value,
                                                               float delay) {
    WordGameFeatureElementView* slot = FindSlotElementByID(id);
    if (!slot) return;
    // The slot may be destroyed during the delay, so a reference is kept and tested, and the value
    // is copied.
    glide::call(*this, delay, [this, slot = engine::Ref(slot), value] {
        if (!slot) return;
        slot->UpdateElementValue(value);
        engine::CanvasGroup* picture = slot->ElementCanvasGroup();
        // A slot that already holds the header is on view, so its new value is enough.
        if (!picture || _header == slot) return;
        // The header lends its place for a moment.
        engine::CanvasGroup* header = PictureOf(_header.get());
        glide::fade(*picture, 1, 0.3f);
        if (header) glide::fade(*header, 0, 0.3f);
        // The time counts from the start of the fade, so the picture is fully visible for about
        // 1.2 of the 1.5 seconds.
        glide::call(*this, 1.5f, [this, slot] {
            // If the slot has become the header meanwhile, its picture has to stay. The header is
            // looked up again below for the same reason: another slot may hold it by now.
            if (!slot || _header == slot) return;
            glide::fade(*slot->ElementCanvasGroup(), 0, 0.5f);
            if (engine::CanvasGroup* back = PictureOf(_header.get())) glide::fade(*back, 1, 0.5f);
        });
    });
}

void WordGameFeatureDropdownView::SetVisible(std::string_view id, bool visible) {
    WordGameFeatureElementView* slot = FindSlotElementByID(id);
    if (!slot) return;
    slot->SetVisible(visible);
    // A hidden slot can't keep the header, so the default picture comes back. The id passed here
    // isn't read, because the Default state is handled before the lookup.
    if (!visible && _header.get() == slot) AssignElementState("Default", State::Default);
    ShowOrHide();
}

void WordGameFeatureDropdownView::AssignElementState(std::string_view id, State state) {
    if (state == State::Default) {
        if (!_header) return;
        WordGameFeatureElementView& leaving = *_header;
        // Only an alert has loops to stop; any other state just gives up the header.
        if (leaving.ElementState == State::Alert) leaving.SetupAlertState(false);
        leaving.ElementState = State::Default;
        return SetupHeader(nullptr);
    }
    WordGameFeatureElementView* slot = FindSlotElementByID(id);
    // Repeating the present state changes nothing, so a running alert isn't started over.
    if (!slot || slot->ElementState == state) return;
    slot->SetupAlertState(state == State::Alert);
    slot->ElementState = state;
    SetupHeader(slot);
}

// No slot stands for the default header picture, which lets callers treat both cases alike.
engine::CanvasGroup* WordGameFeatureDropdownView::PictureOf(const WordGameFeatureElementView* slot) const {
    return slot ? slot->ElementCanvasGroup() : _defaultHeaderCanvas.get();
}

void WordGameFeatureDropdownView::SetupHeader(WordGameFeatureElementView* incoming) {
    // Both pictures are found before _header changes, since the leaving one is read from it. If
    // they are the same, only the fade to full runs, so the two fades don't work against each
    // other.
    engine::CanvasGroup *leaving = PictureOf(_header.get()), *coming = PictureOf(incoming);
    if (leaving && leaving != coming) glide::fade(*leaving, 0, 0.5f);
    if (coming) glide::fade(*coming, 1, 0.4f);
    _header = engine::Ref(incoming);
}

}  // namespace Kestrova::Tillwick::Presentation
