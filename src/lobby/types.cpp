#include "lobby/types.h"

#include "engine/base/type_info.h"
#include "lobby/daily/daily_bonus_popup.h"
#include "lobby/popups/end_level_celebration_popup.h"
#include "lobby/popups/gift_cards.h"
#include "lobby/popups/location_popups.h"
#include "lobby/screen/hourly_bonus_button.h"
#include "lobby/screen/lobby_decorator_view.h"
#include "lobby/screen/lobby_indicators.h"
#include "lobby/screen/lobby_task_button.h"
#include "lobby/screen/location_progress_view.h"
#include "lobby/screen/sound_button.h"

namespace Kestrova::Tillwick {

void registerLobbyTypes(engine::TypeRegistry& types) {
    types.add<LobbyDecoratorView>();
    types.add<SoundButtonBehaviour>();
    types.add<Presentation::DailyRewardLampView>();
    types.add<Presentation::DailyRewardOfferView>();
    types.add<Presentation::DailyRewardTabItemView>();
    types.add<Presentation::MonthlyRewardsChestItem>();
    types.add<Presentation::MonthlyRewardsView>();
    types.add<Presentation::DailyBonusPopup>();
    types.add<Presentation::DailyBonusButtonController>();
    types.add<HourlyBonusButtonView>();
    types.add<HourlyBonusButtonController>();
    types.add<LobbyTaskButtonView>();
    types.add<LocationProgressView>();
    types.add<NoInternetConnectionLobbyIndicatorView>();
    types.add<NotificationSettingsBadgeController>();
    types.add<LobbyTaskButtonController>();
    types.add<Presentation::EndLevelCelebrationPopup>();
    types.add<Presentation::StoryItemPopup>();
    types.add<TillwickShared::UI::GenericGiftPopup>();
    types.add<Presentation::LocationRestoredPopup>();
    types.add<Presentation::LocationRewardFlyItem>();
    types.add<Presentation::LocationRewardPopup>();
}

}  // namespace Kestrova::Tillwick
