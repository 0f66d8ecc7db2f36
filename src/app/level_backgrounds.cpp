/*
 * Picks and holds the pictures that levels are played in front of, and plays a transition when the
 * main one changes. A change compares the background that is due with the previous one, looks for
 * their pictures in the image cache, and falls back to the picture of the player's current
 * location. A picture that is pushed out of its slot is disposed. The saga's picture has a slot of
 * its own and takes two calls: one that starts the fetch and a later one that finds it in the
 * cache.
 */
#include "app/level_backgrounds.h"

#include "data/api/cached_images.h"
#include "engine/assets/assets.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/api/level_transition.h"
#include "player/api/player.h"
#include "puzzle/features/word_game_feature.h"
#include "seasonal/api/level_features.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/content_controller.h"

namespace Kestrova {

using Assets::IImageLoader;
using Assets::ImageId;
using Tillwick::AM;

namespace {

// The one place that builds these ids, so that cache lookups and the comparison in Change agree: a
// background with Id 7 becomes "level_bg_7", together with its URL.
ImageId IdOf(const Tillwick::WordGameBackground& background) {
    return {"level_bg_" + std::to_string(background.Id), background.ImageUrl};
}

}  // namespace

// Gives a pointer that shares ownership of the sprite, or null when there is no picture or the
// picture has no sprite.
engine::AssetPtr<engine::Sprite> LevelBackgrounds::SpriteOf(const Picture& picture) {
    engine::Sprite* sprite = picture ? picture->Sprite() : nullptr;
    return sprite ? std::dynamic_pointer_cast<engine::Sprite>(sprite->shared_from_this()) : nullptr;
}

// The slot already holds the new picture when the old one is disposed. Passing the picture that is
// already there keeps it alive, which Change relies on when it has found nothing new.
void LevelBackgrounds::Replace(Picture& shown, Picture next) {
    const Picture before = std::exchange(shown, std::move(next));
    if (before && before != shown) before->Dispose();
}

void LevelBackgrounds::End() {
    Replace(_wordGameBackground, nullptr);
    Replace(_sagaBackground, nullptr);
}

// Takes the pictures by value, so that the coroutine holds on to them as long as the popup needs
// their sprites. Without placements or a popup manager it ends at once, and the caller swaps the
// pictures with no transition.
engine::Task<void> LevelBackgrounds::ShowTransition(Picture from, Picture to, engine::Color color,
                                                    engine::CancelToken token) {
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!placements || !popups) co_return;
    Tillwick::Presentation::LevelTransitionPopupData data;
    data.OldBackground = SpriteOf(from);
    data.NewBackground = SpriteOf(to);
    data.TransitionColor = color;
    const engine::CompletionSource<void> seen;
    // The popup gets a copy of the source that completes the same task; the wait below ends only
    // when the popup calls this.
    data.Seen = [seen] { seen.trySetResult(); };
    // Between two levels, the end of the first is an action that still runs, and waits for this.
    if (placements->IsBusy()) {
        popups->Show(PopupID::switch_backgrounds_popup, std::move(data),
                     {"switch_backgrounds_popup", false, "LevelBackgrounds", "auto_opened"});
    } else {
        placements->Invoke(std::make_shared<Marrowtap::PopupAction>(PopupID::switch_backgrounds_popup,
                                                                    std::move(data), nullptr,
                                                                    std::make_shared<Tracking::Funnel>()));
    }
    co_await seen.task();
    // The game may have ended during the popup, and the caller touches its own object right after
    // this.
    token.throwIfCancelled();
}

engine::Task<void> LevelBackgrounds::ChangeAsync() {
    return Change(this, _life);
}

// Works on a plain pointer, so after a wait the token has to be checked before self is used again.
// Until the check further down, only locals are touched.
engine::Task<void> LevelBackgrounds::Change(LevelBackgrounds* self, engine::CancelToken token) {
    // The only strong owner of the marker: on whichever path the coroutine ends, it goes, and
    // IsChanging turns false.
    const auto change = std::make_shared<int>();
    self->_change = change;
    try {
        auto* feature = AM::Find<Tillwick::WordGameFeature>();
        auto* images = AM::Find<IImageLoader>();
        if (!feature || !images) co_return;
        const auto current = feature->TryGetCurrentBackground();
        if (!current) {
            // With no background due, the feature's record is cleared, but the picture in the slot
            // stays.
            feature->SetNewBackground(std::nullopt);
            co_return;
        }
        const auto previous = feature->PreviousBackground();
        // What was on show before, also in an earlier run of the game.
        Picture shown = self->_wordGameBackground;
        // When the slot already holds the previous background, say level_bg_3 with previous Id 3,
        // the cache isn't asked.
        if (previous && !(shown && shown->ImageId() == IdOf(*previous))) {
            const Picture kept = co_await Assets::TryGetFromCache(*images, IdOf(*previous), token);
            if (kept) shown = kept;
        }
        if (!shown) shown = co_await LoadDefaultBackground(token);
        Picture next;
        // With the same Id before and now, next stays empty: no transition is played and the
        // feature's record isn't touched.
        if (!previous || previous->Id != current->Id) {
            next = co_await Assets::TryGetFromCache(*images, IdOf(*current), token);
        }
        token.throwIfCancelled();
        // Told only once the picture is in hand, so that a miss in the cache leaves the feature's
        // record as it was.
        if (next) feature->SetNewBackground(current);
        if (next && shown) co_await ShowTransition(shown, next, current->TransitionColor, token);
        // A picture that was got just for the transition belongs to no slot, so it is disposed
        // here; the slot's own is left to Replace.
        if (next && shown != self->_wordGameBackground && shown) shown->Dispose();
        Replace(self->_wordGameBackground, next ? next : shown);
    } catch (...) {
        // With the game, its services have gone: whoever waits must not go on.
        if (token.isCancelled()) throw;
        const engine::Error error = engine::Error::current();
        if (error.isCancelled()) co_return;
        engine::logError("[UIController] Failed to load WordGame background with exception: " +
                         error.message());
        engine::logException(error);
    }
}

// Gives null when the scene's content, the player, his task category, the location or a valid
// image key is lacking; Change then goes on without an old picture.
engine::Task<LevelBackgrounds::Picture> LevelBackgrounds::LoadDefaultBackground(engine::CancelToken token) {
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto* player = AM::Find<Tillwick::Player>();
    if (!content || !player || player->CurrentTaskCategory().empty()) co_return nullptr;
    Tillwick::LocationData_SO* location = content->GetLocationDataById(player->CurrentTaskCategory());
    if (!location || !location->_backgroundImage.isKeyValid()) co_return nullptr;
    co_return co_await Assets::LoadAsync(location->_backgroundImage, "location_bg_image", std::move(token));
}

engine::Task<void> LevelBackgrounds::PreloadSagaAsync() {
    const auto* saga = AM::Find<Tillwick::ISagaFeature>();
    const std::string address = saga ? saga->BackgroundUrl() : "";
    if (_sagaBackground || address.empty()) return engine::doneTask();
    return PreloadSaga(this, address, _life);
}

engine::Task<void> LevelBackgrounds::PreloadSaga(LevelBackgrounds* self, std::string address,
                                                 engine::CancelToken token) {
    const auto change = std::make_shared<int>();
    self->_change = change;
    auto& images = AM::Get<IImageLoader>();
    const ImageId id{"saga_bg", address};
    if (!images.IsInCache(id)) {
        // Nobody waits for the fetch, so IsChanging turns false right away while it still goes on.
        Assets::StartImagePrewarming(images, id, AM::Get<Logging::ILoggerFactory>().CreateLogger("Saga"),
                                     Actions::AsyncActionPriority::Background);
        co_return;
    }
    Picture picture = co_await Assets::TryGetFromCache(images, id, token);
    token.throwIfCancelled();
    if (picture) Replace(self->_sagaBackground, std::move(picture));
}

}  // namespace Kestrova
