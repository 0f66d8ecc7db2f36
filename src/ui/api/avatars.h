#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
#include "engine/draw/image.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"

// The pictures that players choose for themselves: "settings/avatars" lists them, and a player is known by the number of
// his. A screen takes a copy of "account/avatar" for each player and sets its AvatarId; in lists, a PlayerPicture does so.

namespace Kestrova::Tillwick::Presentation {

struct AvatarAsset {
    ENGINE_RECORD(AvatarAsset)
    int _id = 0;
    std::string _name;
    engine::AssetPtr<engine::Sprite> _sprite;
};

class AvatarAssetCollection final : public engine::DataAsset {
    ENGINE_TYPE(AvatarAssetCollection, engine::DataAsset)

public:
    // For an unknown number the picture of somebody who has none.
    engine::AssetPtr<engine::Sprite> GetIcon(int avatarId) const;
    int Count() const { return static_cast<int>(_avatarAssets.size()); }

private:
    engine::AssetPtr<engine::Sprite> _defaultIcon;
    std::vector<AvatarAsset> _avatarAssets;
};

// Explains pictures and profiles to the player, by pointers at one of the pictures. All else is dimmed meanwhile, and
// only the picture can be tapped; a tap beside it ends the lesson.
class AvatarIconTutorialView final : public engine::Component {
    ENGINE_TYPE(AvatarIconTutorialView, engine::Component)

public:
    engine::Event<> CustomizeAvatarTutorialEnd, VisitUserTutorialEnd;
    engine::Event<> Declined;  // by a tap beside the picture

    // At the player's own picture: in his profile, or in a list of players.
    void ShowCustomizeTutorial(bool isProfileWindow);
    // At somebody else's.
    void ShowVisitUserTutorial();

    void created() override;

private:
    void Open(engine::Node& pointer, std::function<void()> onTap);
    void Grow(engine::Node& pointer, std::function<void()> onTap);
    void Shrink(engine::Node& pointer, std::function<void()> then);
    void Decline();
    void Close(engine::Event<>& end);

    engine::Ref<engine::Node> _root;
    engine::Ref<engine::Image> _background;
    engine::Ref<engine::Canvas> _avatarCanvas;
    engine::Ref<engine::Button> _tapButton, _visitUserButton;
    engine::Ref<engine::Node> _profileCustomizePointer, _customizePointer, _visitOtherUserPointer,
        _visitUserPointer;
    engine::Ref<engine::Text> _profileCustomizeText, _customizeText, _visitOtherUserText,
        _visitUserButtonText;
    std::function<void()> _onTap;
    engine::Tween _fade, _growth;
};

// On "account/avatar".
class AvatarIconController final : public engine::Component {
    ENGINE_TYPE(AvatarIconController, engine::Component)

public:
    void SetAvatarId(int avatarId);
    engine::AssetPtr<engine::Sprite> GetIcon(int avatarId) const { return _avatars->GetIcon(avatarId); }
    int AvatarsCollectionCount() const { return _avatars->Count(); }
    engine::Image* Image() const { return _icon.get(); }
    engine::Button* AvatarButton() const { return _avatarButton.get(); }
    AvatarIconTutorialView* AvatarTutorialView() const { return _avatarTutorialView.get(); }

private:
    engine::Ref<engine::Image> _icon;
    engine::Ref<AvatarAssetCollection> _avatars;
    engine::Ref<engine::Button> _avatarButton;
    engine::Ref<AvatarIconTutorialView> _avatarTutorialView;
};

// Loads the template of avatars once and keeps it.
class AvatarLoaderBehaviour final : public engine::Component {
    ENGINE_TYPE(AvatarLoaderBehaviour, engine::Component)

public:
    // The pictures of all avatars, by their numbers.
    engine::Task<std::vector<engine::AssetPtr<engine::Sprite>>> LoadAllIconsAsync(engine::CancelToken token);

    void created() override;
    void destroyed() override;

private:
    engine::Task<engine::Node*> GetTemplateAsync(engine::CancelToken token);

    engine::AssetReference _avatarReference{"account/avatar"};
    engine::AssetHandle<engine::Node> _template;
};

}  // namespace Kestrova::Tillwick::Presentation
