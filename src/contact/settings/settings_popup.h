#pragma once

#include "engine/draw/image.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"
#include "ui/api/avatars.h"
#include "ui/api/feature_button.h"
#include "ui/api/item_looks.h"
#include "ui/api/language_assets.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// Names, music, sounds, story, language and letter tiles, and where else the player may want to go; in a level also the
// way out of it.
class SettingsPopup2 final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(SettingsPopup2, Marrowtap::APopup)

public:
    void created() override;
    void enabled() override;
    void update() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void ApplyNames();
    void ShowAvatar();
    void OpenProfile();
    void ShowReminders();
    void SwitchReminders(bool on);
    static engine::Task<void> AllowReminders(engine::Ref<SettingsPopup2> self);
    void ShowWhatNeedsNetwork();
    void ShowLanguage();
    void ShowTile();
    void SwitchMusic(bool on);
    void SwitchSound(bool on);
    void SwitchStory(bool on);
    void ChooseLanguage();
    void OpenInstead(Marrowtap::PopupID id, const char* triggerPlace);
    void LeaveLevel();

    engine::Ref<engine::Toggle> _musicSwitcher, _soundSwitcher, _storySwitcher, _notificationsToggle;
    engine::Ref<engine::Node> _notificationsRow, _notificationGlow;
    float _elapsedTime = 0;  // since what the device decides was last shown as it is
    engine::Ref<engine::TextInput> userNameInput, farmNameInput;
    std::string _shownUserName, _shownFarmName;  // as their fields have taken them
    engine::Ref<engine::Node> _storyRow, _quitAdsBadge;
    engine::Ref<engine::Button> _languageButton, _tileStyleButton, _creditsButton, _leaveLevelButton;
    engine::Ref<engine::Button> suppoortButton, _farmNavigationButton, _privacyButton;
    engine::Ref<engine::Button> rateUsButton, shareButton, _friendsInviteButton, avatarButton;
    engine::Ref<engine::Image> _avatarPicture;
    engine::Ref<AvatarAssetCollection> _avatars;
    engine::Ref<engine::Text> _languageText;
    engine::Ref<engine::Image> _languageFlag;
    engine::Ref<Localization::LanguageAssetCollection> _languageAssets;
    engine::Ref<ITileImage> _tile;
    engine::Ref<engine::Node> _newTilesBadge;
    engine::Ref<engine::Text> _newTilesCount;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// The farm's button for the settings, beside its `BaseBottomButton`.
class SettingsBottomButtonController final : public engine::Component {
    ENGINE_TYPE(SettingsBottomButtonController, engine::Component)

public:
    void enabled() override;
    void disabled() override;

private:
    void Open();
};

}  // namespace Kestrova::Tillwick
