/*
 * Fills the settings popup from the player, the audio, the reminders, the language and the tiles,
 * and carries each change back to them. OnShowing sets the controls silently, so that their
 * handlers run for the player's own taps and not for the filling. Switches act at once, while
 * names are stored when the popup hides or the profile is opened. The state that may change
 * outside the popup is read again once a second. At the end, a small controller ties the bottom
 * button to this popup for as long as it is enabled.
 */
#include "contact/settings/settings_popup.h"

#include <algorithm>
#include <utility>

#include "cloud/api/profiles.h"
#include "contact/api/language.h"
#include "contact/api/legal.h"
#include "contact/api/notifications.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "gifts/api/waiting_gifts.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "level/api/running_level.h"
#include "player/api/player.h"
#include "puzzle/api/tiles.h"
#include "ui/api/audio.h"
#include "ui/api/early_tap.h"
#include "ui/api/localization_feature.h"
#include "ui/api/popup_id.h"
#include "ui/popups/popup_messages.h"
#include "vistas/api/farm_name.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Kestrova::Tillwick {

namespace {

// Null outside a level, so callers can use it both as a test and as the way to the level.
TillwickShared::Game::IRunningLevel* LevelOnScreen() {
    return IsInLevel() ? AM::Scene<TillwickShared::Game::IRunningLevel>() : nullptr;
}

// Gives null for a feature that exists but isn't ready or enabled, so one null check covers these
// cases.
Notifications::INotificationsFeature* Reminders() {
    auto* feature = AM::Find<Notifications::INotificationsFeature>();
    return feature && feature->IsInitializedAndEnabled() ? feature : nullptr;
}

// Both must agree: the player's switch in the game and the permission of the device. With either
// missing, the toggle shows off.
bool AreRemindersOn(const Notifications::INotificationsFeature& reminders) {
    return reminders.NotificationsEnabled() && reminders.SystemNotificationsEnabled();
}

ITileFeature* TileLooks() {
    auto* tiles = AM::Find<ITileFeature>();
    return tiles && tiles->IsReady() ? tiles : nullptr;
}

// New names are short; a longer one that the player has is shown whole. Returns what the field has taken of it.
std::string ShowName(engine::TextInput& input, const std::string& name) {
    constexpr std::size_t longest = 12;
    // Counted in characters and not in bytes. A name of 15 characters raises the limit to 15, and
    // one of 5 leaves it at 12.
    input.setCharacterLimit(static_cast<int>(std::max(longest, engine::toCharacters(name).size())));
    input.setSilently(name);
    // The field may alter what it is given. ApplyNames compares with this text, so that such a
    // difference isn't taken for an edit.
    return input.text();
}

// Leaves the settings open behind the new popup; OpenInstead is the one that closes them.
void OpenFromSettings(Marrowtap::PopupID id, const char* triggerPlace = "Settings") {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>())
        popups->Show(id, {}, {engine::enumName(id), false, triggerPlace, "icon_clicked"});
}

}  // namespace

namespace Presentation {

ENGINE_DESCRIBE(SettingsPopup2) {
    FIELD(_musicSwitcher);
    FIELD(_soundSwitcher);
    FIELD(_storySwitcher);
    FIELD(_notificationsToggle);
    FIELD(_notificationsRow);
    FIELD(_notificationGlow);
    FIELD(rateUsButton);
    FIELD(shareButton);
    FIELD(_friendsInviteButton);
    FIELD(avatarButton);
    FIELD(_avatarPicture);
    FIELD(_avatars);
    FIELD(userNameInput);
    FIELD(farmNameInput);
    FIELD(_storyRow);
    FIELD(_quitAdsBadge);
    FIELD(_languageButton);
    FIELD(_tileStyleButton);
    FIELD(_creditsButton);
    FIELD(_leaveLevelButton);
    FIELD(suppoortButton);
    FIELD(_farmNavigationButton);
    FIELD(_privacyButton);
    FIELD(_languageText);
    FIELD(_languageFlag);
    FIELD(_languageAssets);
    FIELD(_tile);
    FIELD(_newTilesBadge);
    FIELD(_newTilesCount);
}

void SettingsPopup2::created() {
    APopup::created();
    _musicSwitcher->onChanged.subscribe(life(), [this](bool on) { SwitchMusic(on); });
    _soundSwitcher->onChanged.subscribe(life(), [this](bool on) { SwitchSound(on); });
    _storySwitcher->onChanged.subscribe(life(), [this](bool on) { SwitchStory(on); });
    _notificationsToggle->onChanged.subscribe(life(), [this](bool on) { SwitchReminders(on); });
    avatarButton->onClick.subscribe(life(), [this] { OpenProfile(); });
    rateUsButton->onClick.subscribe(life(),
                                    [this] { OpenInstead(PopupID::rate_us, "SettingsPopup::RateUsButton"); });
    _friendsInviteButton->onClick.subscribe(life(),
                                            [] { OpenFromSettings(PopupID::invite_friend_gifts_popup); });
    shareButton->onClick.subscribe(life(),
                                   [this] { OpenInstead(PopupID::share, "SettingsPopup:OpenShare"); });
    _languageButton->onClick.subscribe(life(), [this] { ChooseLanguage(); });
    _tileStyleButton->onClick.subscribe(life(), [this] {
        // The badge goes at the tap, without waiting for the counter to change.
        _newTilesBadge->setActive(false);
        OpenFromSettings(PopupID::tiles_style_popup);
    });
    _creditsButton->onClick.subscribe(life(), [] { OpenFromSettings(PopupID::credits_popup); });
    suppoortButton->onClick.subscribe(
        life(), [this] { OpenInstead(PopupID::support, "SettingsPopup::OpenSupport"); });
    _farmNavigationButton->onClick.subscribe(life(), [this] {
        Event("icon_clicked").AddParameter("type", "map").AddParameter("source", "lobby").Send();
        OpenInstead(PopupID::farm_navigation, "Settings");
    });
    _privacyButton->onClick.subscribe(life(), [] { OpenPrivacyPolicy(); });
    _leaveLevelButton->onClick.subscribe(life(), [this] { LeaveLevel(); });
}

void SettingsPopup2::enabled() {
    APopup::enabled();
    auto& messenger = Messaging::Messenger::Default();
    // Registered for as long as the popup is enabled. The profile or the avatar popup can change
    // these while the settings stay open.
    whileEnabled().add(messenger.Register<AvatarChangedMessage>([this](const auto&) { ShowAvatar(); }));
    // The remembered text changes with the field; otherwise ApplyNames would take the new name for
    // one typed here.
    whileEnabled().add(messenger.Register<UsernameChangedMessage>(
        [this](const auto& message) { _shownUserName = ShowName(*userNameInput, message.Username); }));
}

void SettingsPopup2::update() {
    APopup::update();
    _elapsedTime += engine::Session::current().clock().deltaTime();
    // Runs in each frame but does its work about once a second, as the checks ask the device and
    // the network.
    if (_elapsedTime < 1) return;
    _elapsedTime = 0;
    // The device's settings may have changed meanwhile, and its network.
    if (const auto* reminders = Reminders()) _notificationsToggle->setSilently(AreRemindersOn(*reminders));
    ShowWhatNeedsNetwork();
}

void SettingsPopup2::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    if (const auto* audio = AM::Find<Sound::IAudioController>()) {
        _musicSwitcher->setSilently(audio->IsMusicEnabled());
        _soundSwitcher->setSilently(audio->IsSoundEnabled());
    }
    const auto* player = AM::Find<Player>();
    // The row needs a player who has the story and isn't in the group without it.
    _storyRow->setActive(player && player->IsStoryAvailable() && !player->InStoryDisabledGroup());
    if (player) {
        // The player record keeps whether to skip, the switch shows whether to play, hence the
        // negation here and in SwitchStory.
        _storySwitcher->setSilently(!player->ShouldSkipStory());
        _shownUserName = ShowName(*userNameInput, player->UserName());
        _shownFarmName = ShowName(*farmNameInput, Vistas::ShownFarmName(player->FarmName()));
    }
    ShowAvatar();
    ShowReminders();
    ShowWhatNeedsNetwork();
    ShowLanguage();
    ShowTile();
    // Bound to the present showing, so showing the popup again doesn't pile up subscriptions.
    if (auto* tiles = TileLooks()) tiles->TilesChanged().subscribe(whileShowing(), [this] { ShowTile(); });
    // Leaving the level and going to the map exclude each other, so one of the two buttons is
    // visible.
    _leaveLevelButton->node().setActive(LevelOnScreen() != nullptr);
    _farmNavigationButton->node().setActive(!LevelOnScreen());
    _quitAdsBadge->setActive(IsPlayerIn(GetLevelQuitInterstitialSegments));
    Event("settings_opened").Send();
    GenericPopup::OnShowing(data, std::move(completionAware));
}

void SettingsPopup2::OnHiding() {
    GenericPopup::OnHiding();
    // There is no button for saving; closing the popup is what stores the names.
    ApplyNames();
    Event("settings_closed").Send();
}

// Stores the names that were edited and leaves the others alone. It is called from OnHiding and
// also before the profile opens.
void SettingsPopup2::ApplyNames() {
    auto* player = AM::Find<Player>();
    if (!player) return;
    // Nobody is without a name: who empties the field keeps his.
    const auto newName = [](const engine::TextInput& input, const std::string& shown, const char* event,
                            const std::string& old) {
        // An empty result means nothing to store. If Anna was shown, an untouched Anna gives
        // empty, three blanks are trimmed to empty, and Bo with blanks around it gives Bo.
        const std::string name(input.text() == shown ? "" : engine::trim(input.text()));
        if (!name.empty())
            Event(event).AddParameter("old_name", old).AddParameter("new_name", input.text()).Send();
        return name;
    };
    if (const auto name = newName(*userNameInput, _shownUserName, "name_changed", player->UserName());
        !name.empty()) {
        player->SetUserName(name);
    }
    if (const auto name = newName(*farmNameInput, _shownFarmName, "farm_name_changed", player->FarmName());
        !name.empty()) {
        player->SetFarmName(name);
        // The farm on screen shows the name as well and has to be told; in other scenes there is
        // nothing to refresh.
        if (auto* farms = AM::Scene<IVistasSwitchController>()) farms->RefreshFarmName();
    }
}

void SettingsPopup2::ShowAvatar() {
    const auto* player = AM::Find<Player>();
    if (player) _avatarPicture->setSprite(_avatars->GetIcon(player->Core().AvatarIndex()));
}

void SettingsPopup2::OpenProfile() {
    // Comes first, so that the next popup already finds the name that was just typed.
    ApplyNames();
    const auto* profiles = AM::Find<IUserProfiles>();
    if (profiles && profiles->IsInitializedAndEnabled()) {
        // He may have come from there.
        if (AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::user_profile_popup))
            return static_cast<void>(Hide(false));
        OpenFromSettings(PopupID::user_profile_popup, "Settings::AvatarButton");
    } else {
        OpenInstead(PopupID::avatar_selection, "Settings::AvatarButton");
    }
}

void SettingsPopup2::ShowReminders() {
    auto* reminders = Reminders();
    const bool isOffered = reminders && reminders->SettingsToggleEnabled();
    _notificationsRow->setActive(isOffered);
    if (!isOffered) return;
    const bool isOn = AreRemindersOn(*reminders);
    _notificationsToggle->setSilently(isOn);
    // Once a day it draws the eye of those who have none.
    const engine::DateTime now = engine::utcNow();
    // The date of the last visit has to be compared before it is overwritten below, or it would
    // equal today's each time. Days are those of UTC. For a player who has never been here the
    // default date differs from today's, so the glow shows if his reminders are off.
    _notificationGlow->setActive(!isOn &&
                                 reminders->LastNotificationsSettingsOpenTime().date() != now.date());
    reminders->SetLastNotificationsSettingsOpenTime(now);
}

// Stores the wish first and then sees to the device's permission. If that was never asked for, it
// is asked for now; if it was refused earlier, a popup leads to the device's settings.
void SettingsPopup2::SwitchReminders(bool on) {
    auto* reminders = Reminders();
    if (!reminders) return;
    _notificationGlow->setActive(false);
    reminders->SetNotificationsEnabled(on);
    if (on && reminders->ShouldRequestPermissionAuthorization()) {
        AllowReminders(this).forget();
    } else if (on && !reminders->SystemNotificationsEnabled()) {
        OpenFromSettings(PopupID::open_notification_settings_popup, "button_click");
    }
    // Shows the real state and not the tapped one, so the toggle falls back to off while the
    // device still refuses.
    _notificationsToggle->setSilently(AreRemindersOn(*reminders));
}

// Static and with a counted reference, since the popup may be destroyed while the device waits for
// an answer.
engine::Task<void> SettingsPopup2::AllowReminders(engine::Ref<SettingsPopup2> self) {
    try {
        co_await Reminders()->RequestPermissionAuthorizationAsync();
    } catch (...) {
        engine::logException(engine::Error::current(), "SettingsPopup2");
    }
    // Looked up again, because the feature may have been disabled during the wait. A failed
    // request is logged, and the toggle still gets the present state.
    const auto* reminders = Reminders();
    if (self && reminders) self->_notificationsToggle->setSilently(AreRemindersOn(*reminders));
}

// Makes buttons inactive instead of hiding them, so they stay in place as the connection comes and
// goes. Both also need their feature to be ready.
void SettingsPopup2::ShowWhatNeedsNetwork() {
    const auto* gifts = AM::Find<IGiftsFeature>();
    _friendsInviteButton->setInteractable(gifts && gifts->IsInitializedAndEnabled() && HasInternet());
    _tileStyleButton->setInteractable(TileLooks() && HasInternet());
}

void SettingsPopup2::ShowLanguage() {
    const auto* feature = AM::Find<LocalizationFeature>();
    _languageButton->node().setActive(feature && feature->IsInitializedAndEnabled());
    // A feature that exists but isn't enabled hides the button, yet the label and the flag are
    // still filled in.
    if (!feature) return;
    const std::string code = feature->Language() == "iv" ? "en" : feature->Language();
    if (const auto* language = _languageAssets->TryGetValue(code))
        _languageText->setText(language->LanguageName());  // beside the arrow
    _languageFlag->setSprite(_languageAssets->GetSprite(code));
}

// Called at showing and at each change of the tiles. Without a ready tile feature the count is 0,
// so the badge is hidden and the tile keeps its last look.
void SettingsPopup2::ShowTile() {
    const ITileFeature* tiles = TileLooks();
    if (tiles) _tile->SetTileId(tiles->SelectedTile().Id());
    const int newTiles = tiles ? tiles->GetCounter() : 0;
    _newTilesBadge->setActive(newTiles > 0);
    _newTilesCount->setText(std::to_string(newTiles));
}

void SettingsPopup2::SwitchMusic(bool on) {
    auto* audio = AM::Find<Sound::IAudioController>();
    if (!audio) return;
    if (on) {
        audio->EnableMusic();
        // Switching on also starts the tune that belongs to the present place, so the player hears
        // the effect at once.
        audio->PlayMusic(Sound::MusicOfThisPlace());
    } else {
        audio->DisableMusic();
    }
    Event("music_on").AddParameter("on", on).Send();
}

void SettingsPopup2::SwitchSound(bool on) {
    auto* audio = AM::Find<Sound::IAudioController>();
    if (!audio) return;
    on ? audio->EnableSound() : audio->DisableSound();
    Event("sound_on").AddParameter("on", on).Send();
}

void SettingsPopup2::SwitchStory(bool on) {
    auto* player = AM::Find<Player>();
    if (!player) return;
    player->SetShouldSkipStory(!on);
    // The event reports skipping, so switching the story off sends true.
    Event("story_skip_changed").AddParameter("param_value", !on).Send();
}

void SettingsPopup2::ChooseLanguage() {
    auto* placements = AM::Find<PlacementCollection>();
    const auto* feature = AM::Find<LocalizationFeature>();
    // If either is missing, nothing opens and the settings stay, so the player doesn't end up
    // without a popup.
    if (!placements || !feature) return;
    // The present language goes along, so that the language popup can mark it and put it first.
    placements->Invoke(std::make_shared<SelectLanguageAction>(LanguageSettingsInData{feature->Language()},
                                                              nullptr, nullptr));
    Hide(false);
}

// For popups that take the place of the settings. The new one is asked for before this one hides.
void SettingsPopup2::OpenInstead(Marrowtap::PopupID id, const char* triggerPlace) {
    OpenFromSettings(id, triggerPlace);
    Hide(false);
}

void SettingsPopup2::LeaveLevel() {
    Hide(false);
    // Looked up at the tap and not remembered from the showing, as the level may have ended by
    // then.
    if (auto* level = LevelOnScreen()) level->LeaveLevel();
}

}  // namespace Presentation

ENGINE_DESCRIBE(SettingsBottomButtonController) {}

// Unlocks the button and takes over its tap. Without a button on the node it does nothing.
void SettingsBottomButtonController::enabled() {
    auto* button = node().get<BaseBottomButton>();
    if (!button) return;
    button->SetLocked(false);
    button->ClickAction = [this] { Open(); };
}

void SettingsBottomButtonController::Open() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // When the tap counts as early, nothing is shown here; Open itself is handed over as the
    // callback, so it makes both checks again if it is called.
    if (popups && !IsTapEarly(*this, [this] { Open(); })) popups->Show(Marrowtap::PopupID::settings);
}

void SettingsBottomButtonController::disabled() {
    // The action holds a bare this, so it is taken back before the controller can go away and
    // leave the button with a dangling pointer.
    if (auto* button = node().get<BaseBottomButton>()) button->ClickAction = nullptr;
}

}  // namespace Kestrova::Tillwick
