/*
 * Finds avatar pictures by number, loads the avatar template in the background and leads the
 * player through tutorial bubbles on a dimmed screen. A tutorial is a chain of callbacks: Open
 * dims, Grow brings up a bubble, a tap takes the step kept in _onTap, Shrink removes the bubble,
 * and Close clears the screen and raises the event for how it ended. A tap on the background
 * leaves the chain through Decline.
 */
#include "ui/api/avatars.h"

#include <algorithm>

#include "data/api/assets.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

using engine::AssetPtr;
using engine::CancelToken;
using engine::Sprite;
using engine::Task;

ENGINE_DESCRIBE(AvatarAsset) {
    FIELD(_id);
    FIELD(_name);
    FIELD(_sprite);
}
ENGINE_DESCRIBE(AvatarAssetCollection) {
    FIELD(_defaultIcon);
    FIELD(_avatarAssets);
}
ENGINE_DESCRIBE(AvatarIconController) {
    FIELD(_icon);
    FIELD(_avatars);
    FIELD(_avatarButton);
    FIELD(_avatarTutorialView);
}
ENGINE_DESCRIBE(AvatarLoaderBehaviour) {
    FIELD(_avatarReference);
}
ENGINE_DESCRIBE(AvatarIconTutorialView) {
    FIELD(_root);
    FIELD(_background);
    FIELD(_avatarCanvas);
    FIELD(_tapButton);
    FIELD(_visitUserButton);
    FIELD(_profileCustomizePointer);
    FIELD(_customizePointer);
    FIELD(_visitOtherUserPointer);
    FIELD(_visitUserPointer);
    FIELD(_profileCustomizeText);
    FIELD(_customizeText);
    FIELD(_visitOtherUserText);
    FIELD(_visitUserButtonText);
}

// An unknown number gives the default icon, and so does an entry without a sprite, even if an
// earlier entry with that number has one. With numbers 3, 5, 3 in the list, 3 takes the third
// entry.
AssetPtr<Sprite> AvatarAssetCollection::GetIcon(int avatarId) const {
    // The last of those with one number counts.
    for (auto avatar = _avatarAssets.rbegin(); avatar != _avatarAssets.rend(); ++avatar) {
        if (avatar->_id == avatarId) return avatar->_sprite ? avatar->_sprite : _defaultIcon;
    }
    return _defaultIcon;
}

void AvatarIconController::SetAvatarId(int avatarId) {
    _icon->setSprite(_avatars->GetIcon(avatarId));
}

// Making them ---------------------------------------------------------------------------------------------------------

void AvatarLoaderBehaviour::created() {
    // The load begins here and its handle is kept for GetTemplateAsync to wait on; destroyed()
    // releases it.
    _template = engine::Assets::current().load<engine::Node>(_avatarReference.key());
}
void AvatarLoaderBehaviour::destroyed() {
    _template.release();
}
Task<engine::Node*> AvatarLoaderBehaviour::GetTemplateAsync(CancelToken token) {
    return Assets::ToTask(_template, "Avatar", std::move(token));
}

// The result is empty when the template comes back null or has no AvatarIconController, since the
// loop tests avatar before asking for the count.
Task<std::vector<AssetPtr<Sprite>>> AvatarLoaderBehaviour::LoadAllIconsAsync(CancelToken token) {
    std::vector<AssetPtr<Sprite>> icons;
    const engine::Node* original = co_await GetTemplateAsync(std::move(token));
    const auto* avatar = original ? original->get<AvatarIconController>() : nullptr;
    for (int i = 0; avatar && i < avatar->AvatarsCollectionCount(); ++i) icons.push_back(avatar->GetIcon(i));
    co_return icons;
}

// The pointers ----------------------------------------------------------------------------------------------------------

void AvatarIconTutorialView::created() {
    const std::string word =
        "<color=#ef0f2f><b>" + Localized("profile_tutorial.avatar", "Avatar") + "</b></color>";
    const auto show = [&](const engine::Ref<engine::Text>& label, const char* key, const char* text) {
        SetLocalizedText(label.get(), engine::formatShown(Localized(key, text), {word}));
    };
    show(_profileCustomizeText, "profile_tutorial.user_profile_customize", "Tap here to customize your {0}!");
    show(_customizeText, "profile_tutorial.customize",
         "Customize your {0} and showcase it to the other players!");
    show(_visitOtherUserText, "profile_tutorial.user_visit",
         "Click on other users name to visit their profile");
    show(_visitUserButtonText, "profile_tutorial.user_visit_button", "Visit Profile");
    // The step is taken out of _onTap before it runs, so a second tap while the bubble shrinks
    // finds nothing. Both buttons share this handler, so either one moves the tutorial on.
    const auto tap = [this] {
        if (const auto onTap = std::exchange(_onTap, nullptr)) onTap();
    };
    _tapButton->onClick.subscribe(life(), tap);
    _visitUserButton->onClick.subscribe(life(), tap);
    _background->node().get<engine::Button>()->onClick.subscribe(life(), [this] { Decline(); });
}

// _root stays active until Close has faded out, so a call during a running or closing tutorial
// does nothing.
void AvatarIconTutorialView::ShowCustomizeTutorial(bool isProfileWindow) {
    engine::Node* pointer = (isProfileWindow ? _profileCustomizePointer : _customizePointer).get();
    if (!pointer || _root->isActive()) return;
    Open(*pointer, [this, pointer] { Shrink(*pointer, [this] { Close(CustomizeAvatarTutorialEnd); }); });
}

// Takes two taps: the first swaps _visitOtherUserPointer for _visitUserPointer, the second closes.
// Both are checked before anything opens, so the chain cannot halt halfway for want of one.
void AvatarIconTutorialView::ShowVisitUserTutorial() {
    engine::Node* pointer = _visitOtherUserPointer.get();
    engine::Node* button = _visitUserPointer.get();
    if (!pointer || !button || _root->isActive()) return;
    Open(*pointer, [this, pointer, button] {
        Shrink(*pointer, [this, button] {
            Grow(*button, [this, button] { Shrink(*button, [this] { Close(VisitUserTutorialEnd); }); });
        });
    });
}

void AvatarIconTutorialView::Open(engine::Node& pointer, std::function<void()> onTap) {
    constexpr float dimness = 0.75f;
    _root->setActive(true);
    _background->node().setActive(true);
    _background->setAlpha(0);
    _avatarCanvas->setOverridesSorting(true);
    _fade = engine::glide::fade(*_background, dimness, 0.33f).boundTo(*this);
    _fade.onComplete([this, &pointer, onTap = std::move(onTap)] { Grow(pointer, onTap); });
}

void AvatarIconTutorialView::Grow(engine::Node& pointer, std::function<void()> onTap) {
    // Pointers hang below the picture, and stand above it where there is no room.
    constexpr float room = 420;
    // The room is scaled to screen units: at a scale factor of 2 it is 840, so a node at 900 above
    // a safe area that starts at 100 has 800 and counts as low.
    const engine::Canvas* canvas = engine::Canvas::of(node());
    const float bottom = engine::Screen::current().safeArea().y;
    const bool isLow =
        canvas && engine::Canvas::toScreen(node(), {}).y - bottom < room * canvas->scaleFactor();
    const float up = isLow ? -1.0f : 1.0f;
    // Only the bubble turns over, not what is written in it.
    for (engine::Node* part : pointer.children()) {
        // Scales multiply down the tree: -1 on the pointer and -1 here give 1, so the writing
        // stays upright. With up at 1 this undoes the turn of an earlier showing.
        if (part->get<engine::Button>())
            part->setLocalScale({1, up, 1});
        else if (auto* text = part->getInChildren<engine::Text>(true))
            text->node().setLocalScale({1, up, 1});
    }
    pointer.setActive(true);
    pointer.setLocalScale({0, 0, 1});
    // Taps do nothing until the growth is complete and stores the step.
    _onTap = nullptr;
    _growth = engine::glide::scale(pointer, engine::Vec3{1, up, 1}, 0.4f).boundTo(*this);
    _growth.ease(engine::Ease::OutBack).onComplete([this, onTap = std::move(onTap)] { _onTap = onTap; });
}

void AvatarIconTutorialView::Shrink(engine::Node& pointer, std::function<void()> then) {
    _growth = engine::glide::scale(pointer, engine::Vec3{0, 0, 1}, 0.33f).boundTo(*this);
    _growth.onComplete([&pointer, then = std::move(then)] {
        pointer.setActive(false);
        then();
    });
}

// Which bubble is open is not recorded, so all four are hidden. The growth is killed first, or its
// completion could put a step back into _onTap.
void AvatarIconTutorialView::Decline() {
    _onTap = nullptr;
    _growth.kill();
    for (const auto& pointer :
         {_profileCustomizePointer, _customizePointer, _visitOtherUserPointer, _visitUserPointer})
        if (pointer) pointer->setActive(false);
    Close(Declined);
}

void AvatarIconTutorialView::Close(engine::Event<>& end) {
    // The fade from Open may still be running; left alone, it would compete for the alpha and then
    // grow its bubble over a closing tutorial.
    _fade.kill();
    _fade = engine::glide::fade(*_background, 0, 0.33f).boundTo(*this);
    // The event comes last: with _root already inactive, a listener can start the next tutorial at
    // once. The event is held by reference and must outlive the fade.
    _fade.onComplete([this, &end] {
        _avatarCanvas->setOverridesSorting(false);
        _background->node().setActive(false);
        _root->setActive(false);
        end.raise();
    });
}

}  // namespace Kestrova::Tillwick::Presentation
