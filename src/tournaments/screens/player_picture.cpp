/*
 * Opens a player's profile from the picture in a tournament row and runs the tutorials that point
 * at that picture. Show hands in the user, the popup's name and the list; a click or the end of a
 * tutorial then goes through Open. BeginTutorial stops the list from scrolling, and the end of
 * either tutorial lets it scroll again.
 */
#include "tournaments/screens/player_picture.h"

#include "app/api/am.h"
#include "engine/base/type_builder.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TournamentPlayerPicture) {
    FIELD(_avatar);
}

void TournamentPlayerPicture::created() {
    if (auto* button = _avatar->AvatarButton()) button->onClick.subscribe(life(), [this] { Open(); });
    AvatarIconTutorialView* tutorial = _avatar->AvatarTutorialView();
    if (!tutorial) return;
    const auto end = [this] {
        if (_list) _list->setVertical(true);
        Open();
    };
    tutorial->CustomizeAvatarTutorialEnd.subscribe(life(), end);
    // This tutorial also records Step2, and does so before the profile opens; the customize one
    // goes straight to end.
    tutorial->VisitUserTutorialEnd.subscribe(life(), [end] {
        AM::Get<Player>().SetUserWatchedTutorial(UserProfileTutorial::Step2);
        end();
    });
}

void TournamentPlayerPicture::Show(const std::string& userId, int avatarId, const char* popup,
                                   engine::ScrollView* list) {
    _userId = userId;
    _popup = popup;
    _list = list;
    _avatar->SetAvatarId(avatarId);
}

void TournamentPlayerPicture::Open() {
    // With an empty user id a click does nothing.
    if (!_userId.empty()) UserProfileAction::Open(_userId, _popup);
}

AvatarIconTutorialView* TournamentPlayerPicture::BeginTutorial() {
    AvatarIconTutorialView* tutorial = _avatar->AvatarTutorialView();
    if (tutorial && _list) _list->setVertical(false);
    return tutorial;
}

void TournamentPlayerPicture::ShowMyProfileTutorial() {
    if (auto* tutorial = BeginTutorial()) tutorial->ShowCustomizeTutorial(false);
}

void TournamentPlayerPicture::ShowUserProfileTutorial() {
    if (auto* tutorial = BeginTutorial()) tutorial->ShowVisitUserTutorial();
}

}  // namespace Kestrova::Tillwick::Presentation
