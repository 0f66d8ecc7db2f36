#pragma once

#include "cloud/api/profile_actions.h"
#include "engine/ui/scroll_view.h"
#include "ui/api/avatars.h"

namespace Kestrova::Tillwick::Presentation {

// The picture of a player in a list, beside an AvatarIconController. A tap opens his card, and the first lists explain that.
class PlayerPicture final : public engine::Component, public IUserProfileTutorialItem {
    ENGINE_TYPE(PlayerPicture, engine::Component)

public:
    // `popup` is the name of the window. The list stands still while something is explained.
    void Show(const std::string& userId, int avatarId, const char* popup, engine::ScrollView* list,
              std::optional<Teammate> teammate = {});

    void ShowMyProfileTutorial() override;
    void ShowUserProfileTutorial() override;
    void created() override;

private:
    AvatarIconTutorialView* BeginTutorial(const char* lesson);
    void Open();

    engine::Ref<AvatarIconController> _avatar;
    engine::Ref<engine::ScrollView> _list;
    std::string _userId;
    std::optional<Teammate> _teammate;
    const char* _popup = "";
    const char* _lesson = "";  // the one that is told
};

}  // namespace Kestrova::Tillwick::Presentation
