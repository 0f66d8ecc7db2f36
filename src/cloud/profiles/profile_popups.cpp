/*
 * Runs the profile card, the two popups for choosing a name and picture, and the profile button in
 * the bottom bar. The card loads a profile under a spinner, fills its views and only then shows
 * them; on the player's own card a tap on the picture leads to the creator popup. The choosing
 * popups fill themselves when they show and write to the player when they hide, whichever way they
 * were closed. The card's personal view and the bottom button register for AvatarChangedMessage to
 * keep up with a new picture.
 */
#include "cloud/profiles/profile_popups.h"

#include <cmath>

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/culture.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "ui/api/early_tap.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "ui/popups/popup_messages.h"
#include "ui/toolkit/animations_utils.h"

namespace Kestrova::Tillwick::Presentation {

using engine::CancelToken;
using engine::Ref;
using engine::Task;
using Marrowtap::PopupID;

ENGINE_DESCRIBE(UserProfileItemView) {
    FIELD(_text);
    FIELD(_averageUp);
    FIELD(_averageDown);
    FIELD(_tooltip);
    FIELD(_tooltipTextObject);
    FIELD(_itemCanvas);
    FIELD(_itemButton);
    FIELD(_globalButton);
}
ENGINE_DESCRIBE(UserProfilePersonalView) {
    FIELD(_name);
    FIELD(_teamName);
    FIELD(_level);
    FIELD(_installDate);
    FIELD(_activeDays);
    FIELD(_lastUpdate);
    FIELD(_avatarIcon);
    FIELD(_editAvatarIcon);
}
ENGINE_DESCRIBE(UserProfilePopup) {
    FIELD(_settingsButton);
    FIELD(_personal);
    FIELD(_statistics);
    FIELD(_loadingSpin);
    FIELD(_farms);
    FIELD(_bonusWords);
    FIELD(_geniusPoints);
    FIELD(_collections);
    FIELD(_challenges);
    FIELD(_shovels);
    FIELD(_bestScore);
    FIELD(_firstPlace);
    FIELD(_memberSinceText);
    FIELD(_teamBestScore);
    FIELD(_teamFirstPlace);
    FIELD(_helpsMade);
    FIELD(_helpReceived);
}
ENGINE_DESCRIBE(AvatarSelectionItem) {
    FIELD(_avatarImage);
    FIELD(_button);
    FIELD(_selection);
}
ENGINE_DESCRIBE(AvatarSelection) {
    FIELD(_selectionItem);
    FIELD(_avatarsParent);
}
ENGINE_DESCRIBE(ProfileCreatorPopup) {
    FIELD(_nameInputField);
    FIELD(_createButton);
    FIELD(_reactionButton);
    FIELD(_dimmer);
    FIELD(_titleText);
    FIELD(_inputImage);
    FIELD(_inputNormalColor);
    FIELD(_inputFadeColor);
    FIELD(_avatars);
}
ENGINE_DESCRIBE(AvatarSelectionPopup) {
    FIELD(_nameInputField);
    FIELD(_selectButton);
    FIELD(_infoButton);
    FIELD(_avatars);
}
ENGINE_DESCRIBE(UserProfileBottomButtonController) {
    FIELD(_picture);
    FIELD(_pictures);
}

namespace {

// Halves go to the even neighbour.
std::string WithTwoDecimals(float value) {
    // The value is scaled by 100, rounded and scaled back: 0.125 becomes 12.5, then 12, and shows
    // as 0.12, while 0.375 becomes 37.5, then 38, and shows as 0.38. The pattern drops trailing
    // zeros, so 4 shows without decimals.
    return engine::formatShown("{0:0.##}", {std::nearbyint(static_cast<double>(value) * 100) / 100});
}

// What is worth a name: more than one letter.
bool IsName(const std::string& text) {
    // Trimmed before counting, so spaces can't make up the length: a single letter between two
    // spaces counts as 1 and is refused, "Al" counts as 2 and passes.
    return engine::countCharacters(engine::trim(text)) > 1;
}

}  // namespace

// A number ---------------------------------------------------------------------------------------------------------

void UserProfileItemView::created() {
    // Both arrows stay hidden until SetAverageIcon decides, which SetupView calls for the genius
    // points alone.
    _averageUp->setActive(false);
    _averageDown->setActive(false);
    _itemButton->onClick.subscribe(life(), [this] { ShowTooltip(); });
    _globalButton->onClick.subscribe(life(), [this] { HideTooltip(); });
}

// Only zero becomes a dash here; the overload for averages gives one for negative values as well.
void UserProfileItemView::SetNumber(int value) {
    _text->setText(value == 0 ? "-" : std::to_string(value));
}
void UserProfileItemView::SetNumber(float value) {
    // A tiny average isn't a dash: 0.004 is above zero but rounds to 0, and shows as that.
    _text->setText(value > 0 ? WithTwoDecimals(value) : "-");
}
// An unknown average hides both arrows. With a known one just one shows, and equal averages count
// as not up.
void UserProfileItemView::SetAverageIcon(bool isUp, bool isKnown) {
    _averageUp->setActive(isKnown && isUp);
    _averageDown->setActive(isKnown && !isUp);
}

void UserProfileItemView::ShowTooltip() {
    // A row without a text has no tooltip. The tooltip stays active until its hiding animation is
    // over, so a tap during that time is ignored.
    if (_tooltipText.empty() || _tooltip->isActive()) return;
    // The row's canvas sorts on its own while the tooltip is open, so that its neighbours don't
    // cover it. HideTooltip undoes this when the animation has ended.
    _itemCanvas->setOverridesSorting(true);
    SetLocalizedText(_tooltipTextObject.get(), _tooltipText);
    // Shrunk to nothing before it is activated, so that it doesn't flash up in full size before
    // the animation begins.
    _tooltip->setLocalScale({0, 0, 1});
    _tooltip->setActive(true);
    // The button that closes the tooltip comes on only when the animation is over, so a half-open
    // tooltip can't be closed. The reference is tested because the row may be destroyed meanwhile.
    AnimationsUtils::PlayScalarShow(_tooltip.get(), 0.4f, 1, 0,
                                    [this, self = Ref<UserProfileItemView>(this)] {
                                        if (self) _globalButton->node().setActive(true);
                                    });
}
void UserProfileItemView::HideTooltip() {
    // Switched off at once, so that a second tap can't start the hiding again.
    _globalButton->node().setActive(false);
    AnimationsUtils::PlayScalarHide(_tooltip.get(), 0.4f, 0, [this, self = Ref<UserProfileItemView>(this)] {
        if (!self) return;
        _itemCanvas->setOverridesSorting(false);
        _tooltip->setActive(false);
    });
}

// Who it is --------------------------------------------------------------------------------------------------------

void UserProfilePersonalView::created() {
    Messaging::IMessenger& messenger = Messaging::Messenger::Default();
    messenger.Register<UsernameChangedMessage>(*this);
    messenger.Register<AvatarChangedMessage>(*this);
    if (_avatarIcon->AvatarButton())
        _avatarIcon->AvatarButton()->onClick.subscribe(life(), [this] { ChangeAvatarClick.raise(); });
}
// Others' cards don't stay open while the player changes.
void UserProfilePersonalView::Receive(const UsernameChangedMessage& message) {
    SetLocalizedText(_name.get(), message.Username);
}
void UserProfilePersonalView::Receive(const AvatarChangedMessage& message) {
    _avatarIcon->SetAvatarId(message.AvatarIndex);
}

// Sets each text anew, also for missing values, so nothing stays from the user shown before:
// without a team its line is hidden, and without an install date the text is emptied.
void UserProfilePersonalView::Setup(const UserProfilePersonalData& person) {
    SetLocalizedText(_name.get(), person.Name);
    SetLocalizedText(_teamName.get(), person.TeamName);
    _teamName->node().setActive(!person.TeamName.empty());
    _avatarIcon->SetAvatarId(person.Avatar);
    _level->setText(std::to_string(person.Level));
    _installDate->setText(person.FirstInstall ? engine::formatShown("{0:MM/yyyy}", {*person.FirstInstall})
                                              : "");
    // Only exactly 1 takes the singular: 1 gives "1 Day active", while 0 gives "0 Days active".
    SetLocalizedText(
        _activeDays.get(),
        std::to_string(person.ActiveDays) + " " +
            (person.ActiveDays == 1 ? Localized("user_profile.personal_state.day_active", "Day active")
                                    : Localized("user_profile.personal_state.days_active", "Days active")));
    // Shows the time gone by since the update, not its date, reckoned at the moment the card is
    // filled.
    SetLocalizedText(
        _lastUpdate.get(),
        Localized("user_profile.personal_state.last_update", "Last Update:") + " " +
            (person.LastUpdate ? AppTools::GetLocalizedTimerString(engine::utcNow() - *person.LastUpdate)
                               : "N/A"));
}

// An avatar may come without a button, and then only the edit icon is switched.
void UserProfilePersonalView::SetAvatarInteractable(bool isOn) {
    if (_avatarIcon->AvatarButton()) _avatarIcon->AvatarButton()->setInteractable(isOn);
    _editAvatarIcon->setActive(isOn);
}

// The card ---------------------------------------------------------------------------------------------------------

void UserProfilePopup::created() {
    GenericPopup::created();
    _settingsButton->onClick.subscribe(life(), [this] { OpenSettings(); });
    _personal->ChangeAvatarClick.subscribe(life(), [this] { ChangeAvatar(); });
    // The avatar icon and its tutorial view may each be missing; the card then works without the
    // lesson. The end of the lesson does the same as a tap on the picture.
    if (auto* tutorial = _personal->AvatarIcon() ? _personal->AvatarIcon()->AvatarTutorialView() : nullptr) {
        tutorial->CustomizeAvatarTutorialEnd.subscribe(life(), [this] { ChangeAvatar(); });
    }
}

void UserProfilePopup::OnShowing(const UserProfilePopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Both halves stay hidden until SetupView has filled them, so the numbers of the user shown
    // last aren't seen while the next ones load.
    _personal->node().setActive(false);
    _statistics->setActive(false);
    const std::string& own = AM::Get<Player>().Core().UserId();
    // The token belongs to this showing, so Load drops an answer that comes after the card was
    // closed.
    Load(this, data && !data->UserId.empty() ? data->UserId : own, whileShowing().token()).forget();
}

// Static, with a counted reference and a copy of the id, because the coroutine may outlive both
// the popup and the caller's data. It ends in a filled card, in a message with the card hidden, or
// in silence when the card has gone.
Task<void> UserProfilePopup::Load(Ref<UserProfilePopup> self, std::string userId, CancelToken showing) {
    constexpr double patience = 5;
    auto* profiles = AM::Find<IUserProfiles>();
    UserProfilePtr profile;
    // Without a connection only the player's own card can be shown, from what the device knows.
    // For anybody else the popup about the connection appears and the card closes.
    if (profiles && !HasInternet()) {
        if (userId != AM::Get<Player>().Core().UserId()) {
            AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
            self->Hide(false);
            co_return;
        }
        profile = profiles->GetMyProfile();
    } else if (profiles) {
        self->_loadingSpin->setActive(true);
        engine::CancelSource timeout;
        // The limit of five seconds is the only thing that cancels the request. Closing the card
        // doesn't stop it; the test after the await takes care of that case.
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(patience));
        profile = co_await profiles->GetUserProfileAsync(std::move(userId), timeout.token());
        // Has to come before self is used again, as the popup may have been destroyed or closed
        // during the wait.
        if (!self || showing.isCancelled()) co_return;
        self->_loadingSpin->setActive(false);
    }
    if (profile) {
        self->SetupView(*profile);
        co_return;
    }
    // Reached when nobody was found and also when there is no profile service at all.
    AM::Get<Marrowtap::IPopupManager>().ShowMessagePopup(
        Localized("user_profile.no_data_title", "User Data"),
        Localized("user_profile.no_data_description", "User profile data not available at this moment"),
        Localized("popup.ok", "Ok"));
    self->Hide(false);
}

void UserProfilePopup::SetupView(const UserProfileData& profile) {
    // A row may be missing from the layout and is then passed over. The type of the value picks
    // the overload of SetNumber, and with it the rule for the dash.
    const auto show = [](const Ref<UserProfileItemView>& row, auto value) {
        if (row) row->SetNumber(value);
    };
    const UserProfileGeneralData& general = profile.General;
    show(_farms, general.FarmsCompleted);
    show(_bonusWords, general.BonusWordsFound);
    show(_collections, general.CollectionsCompleted);
    show(_challenges, general.ChallengesCompleted);
    show(_shovels, general.AverageShovelsCollected);
    show(_geniusPoints, general.AverageUserGeniusPoints);
    // An average of 7.5 against the world's 6.2 gives the arrow up, and 5 against 6.2 the arrow
    // down. At 0 the player has no average yet, and no arrow shows.
    _geniusPoints->SetAverageIcon(general.AverageUserGeniusPoints > general.AverageWorldGeniusPoints,
                                  general.AverageUserGeniusPoints > 0);
    // The number of levels is a fixed 10 in the text and isn't taken from the profile. A world
    // average of 6.25 gives "Last 10 levels", a line break and "World Avg. 6.25".
    _geniusPoints->SetTooltipText(
        engine::formatShown(Localized("user_profile.general.tooltip", "Last {0} levels{1}World Avg. {2}"),
                            {10, "\n", WithTwoDecimals(general.AverageWorldGeniusPoints)}));
    show(_bestScore, profile.Tournament.BestScore);
    show(_firstPlace, profile.Tournament.FirstPlaceCount);
    const UserProfileTeamData& team = profile.Team;
    show(_teamBestScore, team.BestScore);
    show(_teamFirstPlace, team.FirstPlaceWins);
    show(_helpsMade, team.HelpsMade);
    show(_helpReceived, team.HelpsReceived);
    // The line is hidden without a joining date, so no old date is left standing when the card is
    // used again.
    _memberSinceText->node().setActive(team.FirstJoined.has_value());
    if (team.FirstJoined) {
        SetLocalizedText(
            _memberSinceText.get(),
            engine::formatShown(
                "{0} {1:MMMM}, {1:yyyy}",
                {Localized("user_profile.teams.description", "Team member since"), *team.FirstJoined}));
    }
    _personal->Setup(profile.Personal);
    _personal->node().setActive(true);
    _statistics->setActive(true);
    // Only the player's own card lets the picture be changed and teaches how.
    const bool isOwn = profile.UserId == AM::Get<Player>().Core().UserId();
    _personal->SetAvatarInteractable(isOwn);
    if (!isOwn || AM::Get<Player>().DidUserWatchTutorial(UserProfileTutorial::Step1)) return;
    // When the card stands still.
    delayedCall(animDuration, [this] {
        auto* avatar = _personal->AvatarIcon();
        // The card may have been closed during the delay. Step1 then stays unwatched, and the
        // lesson can come the next time.
        if (!IsShowing() || !avatar || !avatar->AvatarTutorialView()) return;
        avatar->AvatarTutorialView()->ShowCustomizeTutorial(true);
        // Whoever leaves by the back key has seen it, too: no list leads him here again.
        AM::Get<Player>().SetUserWatchedTutorial(UserProfileTutorial::Step1);
    });
}

// Called by a tap on the picture and by the end of the lesson. A card that is no longer showing
// opens nothing.
void UserProfilePopup::ChangeAvatar() {
    auto* profiles = AM::Find<IUserProfiles>();
    if (!profiles || !IsShowing()) return;
    const auto funnel = profiles->CreateFunnel("user_profile_popup", "avatar_clicked");
    funnel->Type = "UserProfile";
    // The mark travels with the popup's data and ends up as is_from_profile in the events for a
    // changed name or picture.
    ProfileCreateAction::ShowAvatarSelectionPopupImmediate({.FromUserProfile = true}, funnel);
}

void UserProfilePopup::OpenSettings() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    // When the settings are open already, closing the card is enough to get back to them, and a
    // second settings popup isn't stacked on top.
    if (popups->HasActivePopup(PopupID::settings)) {
        Hide(false);
    } else {
        popups->Show(PopupID::settings, {},
                     {"settings", false, "UserProfile::SettingsButton", "icon_clicked"});
    }
}

// Choosing a picture -----------------------------------------------------------------------------------------------

void AvatarSelectionItem::Init(engine::AssetPtr<engine::Sprite> sprite, int avatarId) {
    // To be called once for each item, as every call adds another subscription. Show makes new
    // items instead of using the old ones again.
    _button->onClick.subscribe(life(), [this, avatarId] { AvatarSelectedEvent.raise(avatarId); });
    SetSelection(false);
    _avatarImage->setSprite(std::move(sprite));
}
void AvatarSelectionItem::SetSelection(bool isSelected) {
    _selection->setActive(isSelected);
}

Task<void> AvatarSelection::Show(Ref<AvatarSelection> self, int avatar, bool isAnybodyFine,
                                 CancelToken token) {
    // Cleared before the wait for the icons: if the popup closes before they arrive, ApplyAvatar
    // finds no choice and leaves the picture as it was.
    self->_choice.reset();
    for (const auto& old : self->_avatars) {
        // An item may have been destroyed already, so each reference is tested before its node is
        // used.
        if (old) old->node().destroy();
    }
    self->_avatars.clear();
    auto* loader = self->node().get<AvatarLoaderBehaviour>();
    const auto icons = co_await loader->LoadAllIconsAsync(token);
    // Without icons nothing is chosen and Selected isn't raised, so the popup can still change the
    // name but not the picture.
    if (!self || token.isCancelled() || icons.empty()) co_return;
    for (int i = 0; i < static_cast<int>(icons.size()); ++i) {
        auto& item = engine::instantiate(*self->_selectionItem, self->_avatarsParent.get());
        // The place in the icon list is the avatar's id, the same number that is saved with the
        // player. Another order of the icons would give players other pictures.
        item.Init(icons[static_cast<std::size_t>(i)], i);
        item.AvatarSelectedEvent.subscribe(self->life(), [self](int chosen) { self->Select(chosen); });
        self->_avatars.push_back(&item);
    }
    // Draws a picture at random for a player who has none of his own yet, which is any number
    // below 1. The draw starts at 1, so it needs at least two icons. What it picks is saved on
    // hiding like a choice made by hand.
    if (avatar < 1 && isAnybodyFine && icons.size() > 1)
        avatar = engine::Random::common().range(1, static_cast<int>(icons.size()));
    self->Select(avatar);
}

void AvatarSelection::Select(int avatar) {
    // A number outside the list falls back to the first picture: with 12 pictures 11 stays, while
    // 12 and -1 become 0. This also covers a saved avatar that the list no longer has.
    _choice = avatar >= 0 && avatar < static_cast<int>(_avatars.size()) ? avatar : 0;
    for (int i = 0; i < static_cast<int>(_avatars.size()); ++i)
        _avatars[static_cast<std::size_t>(i)]->SetSelection(i == *_choice);
    // Raised for the choice that Show makes, too, and not only after a tap.
    Selected.raise();
}

namespace {

// The default name appears as an empty field, so that the player types one of his own and not a
// change to the default.
void BeginName(engine::TextInput& input) {
    const std::string name = AM::Get<Player>().UserName();
    input.setCharacterLimit(static_cast<int>(Player::LongestName));
    input.setSilently(name == Player::DefaultName ? "" : name);
}

// A name that is too short or unchanged is passed over without an event, and the player keeps the
// old one.
void ApplyName(const engine::TextInput* input, std::optional<bool> isFromProfile) {
    Player& player = AM::Get<Player>();
    if (!input || !IsName(input->text()) || input->text() == player.UserName()) return;
    // The event goes first because it reads the old name from the player, which the last line
    // replaces.
    Event("name_changed")
        .AddParameter("old_name", player.UserName())
        .AddParameter("new_name", input->text())
        .AddParameter("is_from_profile", isFromProfile)
        .Send();
    player.SetUserName(input->text());
}

// Takes over what was chosen. Saves it also when it is the old one.
void ApplyAvatar(const AvatarSelection* selection, std::optional<bool> isFromProfile) {
    Player& player = AM::Get<Player>();
    const int old = player.Core().AvatarIndex();
    // There is no choice when the icons weren't loaded in time. The picture then stays, but the
    // save below is still made.
    if (selection && selection->Choice() && *selection->Choice() != old) {
        Event("avatar_changed")
            .AddParameter("old_avatar_index", old)
            .AddParameter("new_avatar_index", *selection->Choice())
            .AddParameter("is_from_profile", isFromProfile)
            .Send();
        player.Core().SetAvatarIndex(*selection->Choice());
    }
    // Both popups call ApplyName before this function, so one save covers a new name and a new
    // picture.
    AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
}

}  // namespace

void ProfileCreatorPopup::created() {
    GenericPopup::created();
    // This button is active only while the name is too short. It takes the tap meant for the
    // create button and dims the popup to draw the eye to the name field.
    _reactionButton->onClick.subscribe(life(), [this] { SetDimmerActive(true); });
    _nameInputField->onFocused.subscribe(life(), [this] { SetDimmerActive(false); });
    // Show ends with a selection, so the dimmer also goes away when the icons have finished
    // loading.
    _avatars->Selected.subscribe(life(), [this] { SetDimmerActive(false); });
}

void ProfileCreatorPopup::SetDimmerActive(bool isOn) {
    _dimmer->setActive(isOn);
    _titleText->setActive(!isOn);
    _inputImage->setColor(isOn ? _inputFadeColor : _inputNormalColor);
}

// The two buttons are opposites: either the create button can be pressed or the reaction button is
// there to answer the tap.
void ProfileCreatorPopup::UpdateCreateButton() {
    const bool isReady = IsName(_nameInputField->text());
    _createButton->setInteractable(isReady);
    _reactionButton->node().setActive(!isReady);
}

void ProfileCreatorPopup::OnShowing(const ProfileCreatorPopupInOutData* data,
                                    engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // A copy, because the create button hands it back as the popup's answer. ProfileCreateAction
    // reads there whether the team popup comes next.
    const ProfileCreatorPopupInOutData answer = data ? *data : ProfileCreatorPopupInOutData();
    SetDimmerActive(false);
    AvatarSelection::Show(_avatars, AM::Get<Player>().Core().AvatarIndex(), true, whileShowing().token())
        .forget();
    BeginName(*_nameInputField);
    // Called by hand for the first state, as the subscription to changes comes only after the
    // field was filled.
    UpdateCreateButton();
    // Tied to this showing and not to the popup's life; otherwise each new showing would add one
    // more handler.
    _nameInputField->onChanged.subscribe(whileShowing(),
                                         [this](const std::string&) { UpdateCreateButton(); });
    _createButton->onClick.subscribe(whileShowing(), [this, answer] { Hide(false, answer); });
}

// Name and picture are taken over here and not in the create button's handler, so they also count
// when the popup is closed in another way. A popup without data counts as not opened from the
// profile.
void ProfileCreatorPopup::OnHiding() {
    const bool isFromProfile = Data() && Data()->FromUserProfile;
    ApplyName(_nameInputField.get(), isFromProfile);
    ApplyAvatar(_avatars.get(), isFromProfile);
    GenericPopup::OnHiding();
}

static void ShowAvatarInfo() {
    constexpr int message = 3146;
    auto* messages = AM::Find<IInAppMessages>();
    if (HasInternet() && messages && messages->HasActiveInApp(message)) {
        messages->RunImmediate(message, std::make_shared<Tracking::Funnel>(), true);
    } else {
        AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
    }
}

void AvatarSelectionPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                     engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _selectButton->onClick.subscribe(whileShowing(), [this] { Hide(false); });
    _infoButton->onClick.subscribe(whileShowing(), ShowAvatarInfo);
    BeginName(*_nameInputField);
    // Unlike the creator popup, this one draws no picture at random: a player with avatar 0 finds
    // the first picture selected.
    AvatarSelection::Show(_avatars, AM::Get<Player>().Core().AvatarIndex(), false, whileShowing().token())
        .forget();
}
void AvatarSelectionPopup::OnHiding() {
    // This popup isn't told where it was opened from, so is_from_profile is left without a value
    // instead of being false.
    ApplyName(_nameInputField.get(), std::nullopt);
    ApplyAvatar(_avatars.get(), std::nullopt);
    GenericPopup::OnHiding();
}

// On the farm ------------------------------------------------------------------------------------------------------

void UserProfileBottomButtonController::enabled() {
    FeatureController::enabled();
    ShowPicture();
    // The button may be enabled many times, and disabled doesn't end the registration, so it is
    // made only when there is none.
    if (!Messaging::Messenger::Default().IsRegistered<AvatarChangedMessage>(*this))
        Messaging::Messenger::Default().Register<AvatarChangedMessage>(*this);
    if (!View()) return;
    View()->ClickAction = [this] { Open(); };
}

void UserProfileBottomButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    // Open itself is handed to IsTapEarly as the action to repeat, so a repeated tap goes through
    // the same tests again.
    if (!placements || !IsFeatureEnabled() || IsTapEarly(*this, [this] { Open(); })) return;
    placements->Invoke(std::make_shared<UserProfileAction>(
        AM::Get<Player>().Core().UserId(), nullptr, Feature()->CreateFunnel("bottom_bar", "icon_click")));
}

void UserProfileBottomButtonController::disabled() {
    // The action holds a bare pointer to this controller, so it is taken away before the view
    // could call a controller that is disabled or gone.
    if (View()) View()->ClickAction = nullptr;
}

void UserProfileBottomButtonController::ShowPicture() {
    // The player may not be there yet; the picture then stays as it is until the next call.
    const auto* player = AM::Find<Player>();
    if (player) _picture->setSprite(_pictures->GetIcon(player->Core().AvatarIndex()));
}

void UserProfileBottomButtonController::UpdateState() {
    View()->SetLocked(!IsFeatureEnabled());
    // An unlocked button needs no tooltip, and without the feature there is no level to name.
    if (!Feature() || IsFeatureEnabled()) return;
    // The text set next is already translated and has its number filled in, so the view mustn't
    // look it up as a key. For an unlock level of 12 it reads "Unlocks after level 12".
    View()->SetTooltipLocalized(false);
    View()->SetTooltipText(engine::formatShown(
        Localized("user_profile.lobby_locked_tooltip.description", "Unlocks after level {0}"),
        {GetUserProfileUnlockLevel(AM::Get<IConfiguration>())}));
}

}  // namespace Kestrova::Tillwick::Presentation
