/*
 * Shows a user's avatar and opens that user's card when the avatar is tapped or a lesson on it
 * ends. The handlers are wired once in created, and read the user, popup name, list and teammate
 * that Show stored, so Show has to come before a tap can do anything. BeginTutorial keeps the list
 * from scrolling under a lesson, and the three ways out of a lesson let it scroll again.
 */
#include "cloud/api/player_picture.h"

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(PlayerPicture) {
    FIELD(_avatar);
}

void PlayerPicture::created() {
    if (auto* button = _avatar->AvatarButton()) button->onClick.subscribe(life(), [this] { Open(); });
    AvatarIconTutorialView* tutorial = _avatar->AvatarTutorialView();
    if (!tutorial) return;
    const auto end = [this] {
        if (_list) _list->setVertical(true);
        Open();
    };
    tutorial->CustomizeAvatarTutorialEnd.subscribe(life(), end);
    // The lesson is marked as watched before the card opens. Step1 isn't marked here, because the
    // card does that itself.
    tutorial->VisitUserTutorialEnd.subscribe(life(), [end] {
        AM::Get<Player>().SetUserWatchedTutorial(UserProfileTutorial::Step2);
        end();
    });
    // Declining counts as having watched the lesson that BeginTutorial began last, and no card
    // opens.
    tutorial->Declined.subscribe(life(), [this] {
        AM::Get<Player>().SetUserWatchedTutorial(_lesson);
        if (_list) _list->setVertical(true);
    });
}

void PlayerPicture::Show(const std::string& userId, int avatarId, const char* popup, engine::ScrollView* list,
                         std::optional<Teammate> teammate) {
    _userId = userId;
    _teammate = std::move(teammate);
    _popup = popup;
    _list = list;
    _avatar->SetAvatarId(avatarId);
}

// Without a user id a tap does nothing.
void PlayerPicture::Open() {
    if (!_userId.empty()) UserProfileAction::Open(_userId, _popup, _teammate ? &*_teammate : nullptr);
}

AvatarIconTutorialView* PlayerPicture::BeginTutorial(const char* lesson) {
    _lesson = lesson;
    AvatarIconTutorialView* tutorial = _avatar->AvatarTutorialView();
    if (tutorial && _list) _list->setVertical(false);
    return tutorial;
}

void PlayerPicture::ShowMyProfileTutorial() {
    if (auto* tutorial = BeginTutorial(UserProfileTutorial::Step1)) tutorial->ShowCustomizeTutorial(false);
}

void PlayerPicture::ShowUserProfileTutorial() {
    if (auto* tutorial = BeginTutorial(UserProfileTutorial::Step2)) tutorial->ShowVisitUserTutorial();
}

}  // namespace Kestrova::Tillwick::Presentation
