#pragma once

#include "cloud/api/profiles.h"
#include "core/api/message.h"
#include "engine/scene/component.h"
#include "ui/api/popup_action.h"

// The windows around the profiles of players.

namespace Kestrova::Tillwick {

// The card of a player has closed.
struct UserProfilePopupClosedMessage final : Messaging::Message {};

// Somebody in a team, who may be played by a server and then has no profile of his own.
struct Teammate {
    std::string Name;
    std::int32_t Level = 0, Avatar = 0, HelpsMade = 0;
    std::string TeamName;
};

// Opens somebody's card. Lists of players run it at once, beside whatever is open:
//
//     placements.InvokeImmediate(std::make_shared<UserProfileAction>(
//         member.Id, nullptr, profiles.CreateFunnel("teams_main_popup", "avatar_clicked")));
class UserProfileAction final : public Marrowtap::PopupAction {
public:
    UserProfileAction(const std::string& userId, const Tillwick::Placement* placement,
                      Tracking::FunnelPtr funnel);
    UserProfileAction(const std::string& userId, const Teammate& teammate,
                      const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    // The same from a list, if profiles are there: `popup` is the list's name.
    static void Open(const std::string& userId, const char* popup, const Teammate* teammate = nullptr);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// Lets the player choose his picture and his name. Whoever opens a screen with other players for the first time runs it
// before:
//
//     if (!ProfileCreateAction::WasPopupShown()) ProfileCreateAction::ShowAvatarSelectionPopup(funnel);
class ProfileCreateAction final : public Marrowtap::PopupAction {
public:
    ProfileCreateAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                        ProfileCreatorPopupInOutData data);
    // In its turn, and the window of the teams after it if wanted.
    static void ShowAvatarSelectionPopup(Tracking::FunnelPtr funnel, bool scheduleTeamPopupNext = false);
    static void ShowAvatarSelectionPopupImmediate(ProfileCreatorPopupInOutData data,
                                                  Tracking::FunnelPtr funnel);
    static bool WasPopupShown();

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// The rows of a list of players, for the tutorial that introduces profiles.
class IUserProfileTutorialItem {
public:
    virtual ~IUserProfileTutorialItem() = default;
    // At the player's own row, and at somebody else's. Each ends with its step marked as watched.
    virtual void ShowMyProfileTutorial() = 0;
    virtual void ShowUserProfileTutorial() = 0;
};
class IUserProfileTutorialPopup {
public:
    virtual ~IUserProfileTutorialPopup() = default;
    // The player's own row, or that of somebody near him. None when it isn't there.
    virtual IUserProfileTutorialItem* GetTutorialItem(bool isPlayer) = 0;
};

namespace UserProfileTutorial {
inline constexpr const char* Step1 = "user_profile_tutorial_step_1";
inline constexpr const char* Step2 = "user_profile_tutorial_step_2";
// Call it when a list of players stands, with the component that shows it.
void Run(engine::Component& popup);
}  // namespace UserProfileTutorial

}  // namespace Kestrova::Tillwick
