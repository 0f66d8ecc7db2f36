#pragma once

#include "cloud/api/profile_actions.h"
#include "cloud/profiles/user_profile_feature.h"
#include "engine/ui/text_input.h"
#include "host/api/messages.h"
#include "ui/api/avatars.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// One number of a card. Nothing is shown as a dash.
class UserProfileItemView final : public engine::Component {
    ENGINE_TYPE(UserProfileItemView, engine::Component)

public:
    void SetNumber(int value);
    // With two decimals at most.
    void SetNumber(float value);
    // Above or below what others have; neither while he has no average of his own.
    void SetAverageIcon(bool isUp, bool isKnown);
    void SetTooltipText(std::string text) { _tooltipText = std::move(text); }

    void created() override;

private:
    void ShowTooltip();
    void HideTooltip();

    engine::Ref<engine::Text> _text;
    engine::Ref<engine::Node> _averageUp, _averageDown, _tooltip;
    engine::Ref<engine::Text> _tooltipTextObject;
    engine::Ref<engine::Canvas> _itemCanvas;
    engine::Ref<engine::Button> _itemButton, _globalButton;
    std::string _tooltipText;
};

// The upper part of a card: who it is.
class UserProfilePersonalView final : public engine::Component {
    ENGINE_TYPE(UserProfilePersonalView, engine::Component)

public:
    engine::Event<> ChangeAvatarClick;

    void Setup(const UserProfilePersonalData& person);
    void SetAvatarInteractable(bool isOn);
    AvatarIconController* AvatarIcon() const { return _avatarIcon.get(); }

    void created() override;
    void Receive(const UsernameChangedMessage& message);
    void Receive(const AvatarChangedMessage& message);

private:
    engine::Ref<engine::TextGraphic> _name, _teamName;
    engine::Ref<engine::Text> _level, _installDate, _activeDays, _lastUpdate;
    engine::Ref<AvatarIconController> _avatarIcon;
    engine::Ref<engine::Node> _editAvatarIcon;
};

// What a player shows to the others.
class UserProfilePopup final : public Marrowtap::GenericPopup<UserProfilePopupInData> {
    ENGINE_TYPE(UserProfilePopup, Marrowtap::APopup)

protected:
    void created() override;
    void OnShowing(const UserProfilePopupInData* data, engine::Completion<> completionAware) override;

private:
    static engine::Task<void> Load(engine::Ref<UserProfilePopup> self, std::string userId,
                                   engine::CancelToken showing);
    void SetupView(const UserProfileData& profile);
    void ChangeAvatar();
    void OpenSettings();

    engine::Ref<engine::Button> _settingsButton;
    engine::Ref<UserProfilePersonalView> _personal;
    engine::Ref<engine::Node> _statistics, _loadingSpin;
    engine::Ref<UserProfileItemView> _farms, _bonusWords, _geniusPoints, _collections, _challenges, _shovels;
    engine::Ref<UserProfileItemView> _bestScore, _firstPlace;
    engine::Ref<engine::Text> _memberSinceText;
    engine::Ref<UserProfileItemView> _teamBestScore, _teamFirstPlace, _helpsMade, _helpReceived;
};

// One picture to choose.
class AvatarSelectionItem final : public engine::Component {
    ENGINE_TYPE(AvatarSelectionItem, engine::Component)

public:
    engine::Event<int> AvatarSelectedEvent;

    void Init(engine::AssetPtr<engine::Sprite> sprite, int avatarId);
    void SetSelection(bool isSelected);

private:
    engine::Ref<engine::Image> _avatarImage;
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Node> _selection;
};

// All pictures, one of them chosen. On a node with an AvatarLoaderBehaviour.
class AvatarSelection final : public engine::Component {
    ENGINE_TYPE(AvatarSelection, engine::Component)

public:
    engine::Event<> Selected;

    // Beginning with the present one; 0 and less make it any of the others if `isAnybodyFine`.
    static engine::Task<void> Show(engine::Ref<AvatarSelection> self, int avatar, bool isAnybodyFine,
                                   engine::CancelToken token);
    // None until the pictures are there.
    std::optional<int> Choice() const { return _choice; }

private:
    void Select(int avatar);

    engine::Ref<AvatarSelectionItem> _selectionItem;
    engine::Ref<engine::Node> _avatarsParent;
    std::vector<engine::Ref<AvatarSelectionItem>> _avatars;
    std::optional<int> _choice;
};

class ProfileCreatorPopup final
    : public Marrowtap::GenericPopup<ProfileCreatorPopupInOutData, ProfileCreatorPopupInOutData> {
    ENGINE_TYPE(ProfileCreatorPopup, Marrowtap::APopup)

protected:
    void created() override;
    void OnShowing(const ProfileCreatorPopupInOutData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void UpdateCreateButton();
    // Darkens all but the name, when that is what is missing.
    void SetDimmerActive(bool isOn);

    engine::Ref<engine::TextInput> _nameInputField;
    engine::Ref<engine::Button> _createButton, _reactionButton;
    engine::Ref<engine::Node> _dimmer, _titleText;
    engine::Ref<engine::Image> _inputImage;
    engine::Color _inputNormalColor, _inputFadeColor;
    engine::Ref<AvatarSelection> _avatars;
};

// The same without a profile around it, and with a word on what the pictures are for.
class AvatarSelectionPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(AvatarSelectionPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::TextInput> _nameInputField;
    engine::Ref<engine::Button> _selectButton, _infoButton;
    engine::Ref<AvatarSelection> _avatars;
};

// The player's own picture on the farm, which opens his card.
class UserProfileBottomButtonController final
    : public FeatureController<UserProfileFeature, BaseBottomButton> {
    ENGINE_TYPE(UserProfileBottomButtonController, engine::Component)

public:
    void enabled() override;
    void disabled() override;
    void Receive(const AvatarChangedMessage&) { ShowPicture(); }

protected:
    void UpdateState() override;

private:
    void Open();
    void ShowPicture();

    engine::Ref<engine::Image> _picture;
    engine::Ref<AvatarAssetCollection> _pictures;
};

}  // namespace Kestrova::Tillwick::Presentation
