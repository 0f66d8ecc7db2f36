/*
 * Shows the collection items of the running level, both in the dropdown and in the panel that
 * warns of their loss. Both controllers read the counts from the level's
 * WordPuzzleCollectionsPlugin and the picture from the active campaign, and keep no numbers of
 * their own. The dropdown icon is refreshed by messages: a started level leads to a full update
 * after a short wait, a found item to an animated one.
 */
#include "challenges/collections/collections_in_level.h"

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "level/word_game.h"
#include "puzzle/api/level_plugins.h"
#include "ui/api/early_tap.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using Collectables::TlqCollectionEventsFeature;

ENGINE_DESCRIBE(CollectionsDropdownIconController) {
    FIELD(_icons);
}

void CollectionsDropdownIconController::created() {
    FeatureController::created();
    // Without a view or a feature nothing is subscribed, so neither taps nor messages reach the
    // methods below.
    if (!View() || !Feature()) return;
    View()->FeatureClick().subscribe(life(), [this] { Open(); });
    auto& messenger = Messaging::Messenger::Default();
    messenger.Register<LevelStartedMessage>(*this);
    messenger.Register<CollectionItemFoundMessage>(*this);
}

void CollectionsDropdownIconController::Receive(const LevelStartedMessage&) {
    // By then the items lie on the board.
    constexpr float untilItStands = 0.6f;
    engine::glide::call(*this, untilItStands, [this] {
        // The view may have been unloaded during the wait, so it is checked now and not when the
        // message comes.
        if (IsViewLoaded()) UpdateState();
    });
}

void CollectionsDropdownIconController::Receive(const CollectionItemFoundMessage&) {
    if (!IsViewLoaded()) return;
    // The text is built anew from the plugin and not counted up here, so it can't drift from what
    // the level knows.
    View()->UpdateWordGameDropdownAnimated(Counter(), 1);
    View()->FlyFeatureElementItem(1);
}

std::string CollectionsDropdownIconController::Counter() {
    const auto* level = CurrentLevel();
    const auto* plugin =
        level && level->Game() ? level->Game()->Plugins().Find<WordPuzzleCollectionsPlugin>() : nullptr;
    // Stays 0 without a level, a game or a plugin; the plugin is therefore only dereferenced below
    // when it exists.
    const int items = plugin ? plugin->ItemsOf(*level->Game()) : 0;
    return items > 0 ? std::to_string(plugin->FoundItems()) + "/" + std::to_string(items) : "";
}

void CollectionsDropdownIconController::UpdateState() {
    const auto* campaign = Feature() ? Feature()->ActiveCampaign() : nullptr;
    const std::string counter = Counter();
    // The empty counter doubles as the sign that the level has no items. With 3 items and none
    // found it is "0/3", and the icon shows.
    const bool isThere = campaign && !campaign->IsCompleted() && !counter.empty();
    View()->SetVisibleElement(isThere);
    if (!isThere) return;
    // An empty address leaves the icons with the picture they have.
    if (const std::string url = campaign->IconUrl(); !url.empty()) {
        for (const auto& icon : _icons) icon->SetImageUrl(url);
    }
    View()->UpdateWordGameDropdownInstantly(counter);
    View()->SetFeatureOffline(Feature()->IsPaused());
}

void CollectionsDropdownIconController::Open() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    auto* placements = AM::Find<PlacementCollection>();
    // An early tap ends this call; the lambda starts Open from the top, so the lookups are made
    // afresh.
    if (!popups || !placements || IsTapEarly(*this, [this] { Open(); })) return;
    if (Feature()->IsPaused()) {
        const auto funnel = Feature()->CreateFunnel("level", "icon_clicked");
        placements->Invoke(
            std::make_shared<Marrowtap::PopupAction>(PopupID::no_connection_popup, nullptr, funnel));
        return;
    }
    popups->Show(PopupID::collections_info_popup, {},
                 {.Name = "collections_info_popup", .TriggerPlace = "CollectionsAlbumPopup"});
}

ENGINE_DESCRIBE(CollectionEventItemsLossController) {
    FIELD(_view);
    FIELD(_lostCountText);
    FIELD(_collectableImage);
}

void CollectionEventItemsLossController::enabled() {
    const auto* level = CurrentLevel();
    const auto* plugin =
        level && level->Game() ? level->Game()->Plugins().Find<WordPuzzleCollectionsPlugin>() : nullptr;
    // Without a plugin this is 0, which hides the panel. With 2 found items the text becomes "-2".
    const int found = plugin ? plugin->FoundItems() : 0;
    _view->setActive(found > 0);
    if (found < 1) return;
    _lostCountText->setText("-" + std::to_string(found));
    auto* events = AM::Find<TlqCollectionEventsFeature>();
    const auto* campaign = events ? events->ActiveCampaign() : nullptr;
    if (const std::string url = campaign ? campaign->IconUrl() : ""; !url.empty())
        _collectableImage->SetImageUrl(url);
}

}  // namespace Kestrova::Tillwick::Presentation
