/*
 * Fills the type registry with the components that scene data can name, by calling the
 * registration function of one module after another.
 */
#include "app/types.h"

#include "ads/api/ads.h"
#include "app/curtain.h"
#include "app/game_root.h"
#include "app/loading_screen.h"
#include "challenges/api/challenges.h"
#include "cloud/api/account.h"
#include "contact/api/contact.h"
#include "core/api/component_types.h"
#include "effects/types.h"
#include "engine/base/type_info.h"
#include "engine/types.h"
#include "gifts/api/gifts.h"
#include "host/api/component_types.h"
#include "hud/types.h"
#include "level/types.h"
#include "lobby/types.h"
#include "promotions/api/promotions.h"
#include "rewards/api/rewards.h"
#include "seasonal/api/seasonal.h"
#include "store/types.h"
#include "story/types.h"
#include "teams/api/teams.h"
#include "tournaments/api/leaderboards.h"
#include "tournaments/api/tournaments.h"
#include "ui/audio/audio_controller.h"
#include "ui/types.h"
#include "vistas/types.h"
#include "wordguess/api/wordguess.h"

// Engine, core and host types go in first, then the types that have no registration function of
// their own, then the features. A new component belongs in the function of its module; a new
// module needs its header above and a call here, or scene data that names its components finds no
// entry for them.
void registerGameTypes(engine::TypeRegistry& types) {
    engine::registerEngineTypes(types);
    Kestrova::RegisterCoreTypes(types);
    Kestrova::RegisterHostTypes(types);
    // These six are added one by one, so their full definitions must be visible through the
    // includes above.
    types.add<GameRoot>();
    types.add<Kestrova::Curtain>();
    types.add<Kestrova::GameManager>();
    types.add<Kestrova::TillwickShared::UI::LoadingScreen>();
    types.add<Sound::AudioController>();
    types.add<Sound::AudioItemCollectionSO>();
    // From here on each call covers a whole feature, and the list of its types is kept with that
    // feature. Dropping a call takes all types of that feature out of the registry at once.
    Kestrova::Tillwick::registerCloudTypes(types);
    Kestrova::Tillwick::registerContactTypes(types);
    Kestrova::Tillwick::registerEffectTypes(types);
    Marrowtap::registerUiTypes(types);
    Kestrova::Tillwick::registerHudTypes(types);
    Kestrova::Tillwick::registerChallengeTypes(types);
    Kestrova::Tillwick::registerLevelTypes(types);
    Kestrova::Vistas::registerVistasTypes(types);
    Kestrova::Tillwick::registerStoryTypes(types);
    Kestrova::Tillwick::registerStoreTypes(types);
    Kestrova::Tillwick::registerLobbyTypes(types);
    Kestrova::Tillwick::registerRewardTypes(types);
    Kestrova::Tillwick::registerSeasonalTypes(types);
    Kestrova::Tillwick::registerGiftTypes(types);
    Kestrova::Tillwick::registerAdsTypes(types);
    Kestrova::Tillwick::registerPromotionTypes(types);
    Kestrova::Tillwick::registerWordGuessTypes(types);
    Kestrova::Tillwick::registerLeaderboardTypes(types);
    Kestrova::Tillwick::registerTeamsTypes(types);
    Kestrova::Tillwick::registerTournamentTypes(types);
}
