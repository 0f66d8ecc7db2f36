/*
 * Runs the seasonal quest from its start to its closing. FetchAsync restores a saved quest or
 * begins the next one, and OnUpdate switches it between active and expired and begins a new one
 * when none is open. Items found in a level wait in CachedCollectableIds until SaveLevelProgress
 * moves them to the inventory; there they pay for the track's levels in TryCompleteCurrentLevel,
 * and CollectLevel opens the boxes. CloseEndedQuest pays what was missed and makes room for the
 * next quest. Work that waits for videos or pictures holds a token of _life, which ends with the
 * feature.
 */
#include "seasonal/quest/seasonal_quest_feature.h"

#include <algorithm>
#include <cmath>

#include "ads/api/ads_feature.h"
#include "analytics/api/analytics.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/late_rewards.h"
#include "player/api/player.h"
#include "store/api/bundles.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

using State = CurrentSeasonalQuestState;

ENGINE_DESCRIBE(SeasonalQuestFeatureState) {
    FIELD(lprvqid);
    FIELD(lprvlv);
    FIELD(lprvin);
    FIELD(q);
}

namespace {

constexpr const char *QuestReason = "SeasonalQuest", *QuestSender = "CurrentSeasonalQuest";
// Each name is used both to ask whether a video can be shown and to show it, so the two calls have
// to agree.
constexpr const char *BoxVideo = "SeasonalQuestLevelReward", *ProgressVideo = "SeasonalQuestProgress";

// Empty when the bundles feature or the id is missing; Claim then refuses to open the box.
SkuBundle QuestBundle(int id) {
    const auto* bundles = AM::Find<IBundlesFeature>();
    const auto bundle = bundles ? bundles->GetBundle(id) : std::nullopt;
    return bundle ? bundle->Filtered() : SkuBundle();
}

int ToPercent(float share) {
    constexpr float most = 1e6f;
    // Clamped before the cast, since a float beyond the range of int has no defined result there.
    return static_cast<int>(std::nearbyint(std::clamp(share, 0.0f, most)));
}

}  // namespace

SeasonalQuestFeature::SeasonalQuestFeature(FeatureContext& context, InGameCollectableItemsFeature& items,
                                           PipkinsPassFeature& pass, Assets::IImageLoader& images,
                                           Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, ProductFeatureAttribute("SeasonalQuestFeature"), 1),
      _items(items),
      _pass(pass),
      _images(images),
      _analytics(analytics) {
    _subscriptions.push_back(Inventory().AddChangeListener(SkuId::SeasonalQuest, [this](const auto&) {
        // The items held are part of the save, so a change of them has to be written. While
        // RestoreQuest and StartNewQuest reset the items there is no open quest, and this does
        // nothing.
        if (!IsOpen()) return;
        SaveFeatureState();
        RaiseChanged();
    }));
    _subscriptions.push_back(_pass.Changed.subscribe([this] {
        if (IsOpen()) SaveFeatureState();
        RaiseChanged();
    }));
    _subscriptions.push_back(Messaging::Messenger::Default().Register<ConnectionStatusChangedMessage>(
        [this](const ConnectionStatusChangedMessage& connection) {
            // Its pictures couldn't be had before.
            if (connection.HasConnection() && IsInitialized() && IsOff())
                RefetchAsync(_life.token()).forget();
        }));
}

SeasonalQuestFeature::~SeasonalQuestFeature() {
    // Coroutines that are still waiting hold copies of this token and learn from it that they
    // mustn't touch the object.
    _life.cancel();
}

Player& SeasonalQuestFeature::SavedPlayer() const {
    return Context().ServiceProvider.Get<Tillwick::Player>();
}

// Which quest ---------------------------------------------------------------------------------------------------------

engine::Task<void> SeasonalQuestFeature::InitializeAsync(std::shared_ptr<const SeasonalQuestConfig> config,
                                                         engine::CancelToken token) {
    // An empty configuration stands in for none, so that RestoreQuest can read it unchecked.
    _config = config ? std::move(config) : std::make_shared<const SeasonalQuestConfig>();
    // Both must be up before a quest is restored or begun: NextQuest asks whether the items are
    // enabled, and the quest's start changes the pass.
    co_await _items.StartAsync(token);
    co_await _pass.StartAsync(token);
}

engine::Task<void> SeasonalQuestFeature::FetchAsync(std::optional<SeasonalQuestFeatureState> state,
                                                    engine::CancelToken token) {
    const SeasonalQuestFeatureState saved = state.value_or(SeasonalQuestFeatureState());
    _lastProgressRvQuest = saved.lprvqid;
    _lastProgressRvLevel = saved.lprvlv;
    _lastProgressRvIndex = _cachedProgressionRvIndex = saved.lprvin;
    _quest.reset();
    _isListed = false;
    if (saved.q) {
        RestoreQuest(*saved.q);
    } else if (const auto early = TakeEarlySave()) {
        RestoreQuest(*early);
        // TakeEarlySave has emptied the old place, so the quest has to be saved in the new one at
        // once.
        SaveFeatureState();
    }
    // A quest that is done gives way here; an expired one stays open until it is closed.
    if (!IsOpen()) StartNewQuest();
    return IsForPlayer() && _quest ? LoadIconsAsync(std::move(token)) : engine::doneTask();
}

std::optional<SeasonalQuestFeatureState> SeasonalQuestFeature::GetFeatureState() {
    SeasonalQuestFeatureState state;
    state.lprvqid = _lastProgressRvQuest;
    state.lprvlv = _lastProgressRvLevel;
    state.lprvin = _lastProgressRvIndex;
    if (!_quest) return state;
    state.q = _quest->ToSaved();
    // Kept for a campaign that comes back, when RestoreQuest gives both to the player again.
    state.q->ih = ItemsHeld();
    state.q->pa = _pass.IsPass();
    return state;
}

// One whose end has come stays until it is closed.
Features::SavedCampaign SeasonalQuestFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<SeasonalQuestFeatureState>(state);
    if (!saved || !saved->q) return {};
    const CurrentSeasonalQuest quest(*saved->q);
    const engine::DateTime now = engine::utcNow();
    const bool isClosed = quest.CurrentState == State::Done, isOver = now >= quest.EndDate();
    // A quest that was fully collected still counts until its end, and one whose end has passed
    // still counts until it is done.
    return {quest.Quest.id, quest.StartDate() <= now && !(isClosed && isOver), {}, isOver};
}

bool SeasonalQuestFeature::IsForPlayer() const {
    return _items.IsInitializedAndEnabled() && IsFeatureSegmentEnabled();
}

bool SeasonalQuestFeature::IsOpen() const {
    return _quest && (_quest->CurrentState == State::Active || _quest->CurrentState == State::Expired);
}

bool SeasonalQuestFeature::IsInitializedAndEnabled() const {
    // Narrower than IsOpen: an expired quest is still open, so that its boxes can be collected,
    // but no longer enabled.
    return AbstractFeature::IsInitializedAndEnabled() && _items.IsInitializedAndEnabled() &&
           _pass.IsInitializedAndEnabled() && _quest && _isListed && _quest->CurrentState == State::Active &&
           TimeLeft() > engine::TimeSpan::zero();
}

engine::TimeSpan SeasonalQuestFeature::TimeLeft() const {
    return _quest ? _quest->EndDate() - engine::utcNow() : engine::TimeSpan::zero();
}

// It once stood in the player's own record.
std::optional<SavedSeasonalQuest> SeasonalQuestFeature::TakeEarlySave() const {
    // Taken out as it is read, so that it can't be restored twice.
    const engine::Json saved = std::exchange(SavedPlayer().Info().currentSeasonalQuest, {});
    if (!saved["q"].isObject()) return std::nullopt;
    SavedSeasonalQuest quest;
    engine::overlayJson(quest, saved);
    return quest;
}

void SeasonalQuestFeature::RestoreQuest(const SavedSeasonalQuest& saved) {
    if (IsCampaignBack()) {
        // Done while _quest is still empty, so that the listeners don't save a half-restored
        // state. The reset comes first, or the saved amount would be added to items that are there
        // already.
        Inventory().Reset(SkuId::SeasonalQuest, {Tag(), Tag()});
        if (saved.ih > 0) Inventory().Add(SkuItem(SkuId::SeasonalQuest, saved.ih), {Tag(), Tag()});
        _pass.SetPass(saved.pa);
    }
    _quest.emplace(saved);
    for (const SeasonalQuestDto& listed : GetSegmentedQuests(*_config, *Segments())) {
        if (listed.id != _quest->Quest.id) continue;
        _isListed = true;
        // A new end date, say, takes hold for a quest that has begun, while the opened boxes stay
        // opened.
        _quest->Quest = listed;
        _quest->MergeLevelsSavingProgress(LevelsOf(*_config, listed.id));
    }
    // Closed while the clock was ahead.
    if (_quest->CurrentState == State::Done && TimeLeft() > engine::TimeSpan::zero() && !IsAllCollected())
        _quest->CurrentState = State::Active;
    if (_isListed && _quest->CurrentState != State::Inactive) SeasonalQuestStarted.raise();
}

const SeasonalQuestDto* SeasonalQuestFeature::NextQuest() const {
    if (!_config || !IsForPlayer()) return nullptr;
    const engine::DateTime now = engine::utcNow();
    const auto& used = SavedPlayer().Info().usedSeasonalQuests;
    for (const SeasonalQuestDto& quest : GetSegmentedQuests(*_config, *Segments())) {
        // The end itself is already outside, and a quest that was used once isn't offered again.
        if (std::ranges::find(used, quest.id) != used.end() ||
            now < CurrentSeasonalQuest::ToDate(quest.start_ts) ||
            now >= CurrentSeasonalQuest::ToDate(quest.end_ts))
            continue;
        const auto found = std::ranges::find(_config->quests, quest.id, &SeasonalQuestDto::id);
        const bool hasItem =
            std::ranges::find(_config->requiredItems, quest.required_items_config,
                              &SeasonalQuestRequiredItemDto::id) != _config->requiredItems.end();
        // The first quest that fits decides: without its required item there is none, and later
        // ones aren't tried.
        return hasItem ? &*found : nullptr;
    }
    return nullptr;
}

bool SeasonalQuestFeature::StartNewQuest() {
    const SeasonalQuestDto* next = IsOpen() ? nullptr : NextQuest();
    if (!next) return false;
    // NextQuest returns only quests whose required item is found, which *item below relies on.
    const auto item = std::ranges::find(_config->requiredItems, next->required_items_config,
                                        &SeasonalQuestRequiredItemDto::id);
    _quest.reset();  // so that nobody counts the items that go
    Inventory().Reset(SkuId::SeasonalQuest, {Tag(), Tag()});
    _pass.BeginQuest();
    _quest.emplace(*next, LevelsOf(*_config, next->id), *item);
    _quest->CurrentState = State::Active;
    _isListed = true;
    // From here on NextQuest passes over this id.
    SavedPlayer().AddUsedSeasonalQuest(next->id);
    SaveFeatureState();
    Logging::Info(Logger(), "New quest started: " + next->campaign_name);
    SeasonalQuestStarted.raise();
    SendEvent("items_collection_item_collected", _quest->CurrentLevel());
    return true;
}

void SeasonalQuestFeature::OnUpdate() {
    // It goes on when its end lies ahead again: the clock had been wrong.
    const State state = TimeLeft() > engine::TimeSpan::zero() ? State::Active : State::Expired;
    if (IsOpen() && state != _quest->CurrentState) {
        // Set and saved before the events go out, so that a listener finds the new state in place.
        _quest->CurrentState = state;
        SaveFeatureState();
        (state == State::Active ? SeasonalQuestStarted : SeasonalQuestExpired).raise();
        RaiseChanged();
    }
    // The player may have come into its audience, or its first day.
    if (!IsOpen() && StartNewQuest()) UpdateIcons(this).forget();
}

// Pictures ------------------------------------------------------------------------------------------------------------

engine::Task<void> SeasonalQuestFeature::LoadIconsAsync(engine::CancelToken token) {
    const std::string id = std::to_string(_quest->RequiredItem.item_id);
    const CollectableItem* item = _items.GetItem(_quest->RequiredItem.item_id);
    if (!item || item->image_url.empty() || item->lobby_image_url.empty())
        throw FeatureInitializeException("Seasonal icon URL is invalid.");
    const auto load = [&](std::string name, std::string url) {
        return Assets::GetSpriteOrDefault(_images, {std::move(name), std::move(url)},
                                          Context().LoggerFactory.CreateLogger(Tag()),
                                          Actions::AsyncActionPriority::Background, {}, token);
    };
    auto lobby = load("seasonal_lobby_icon_" + id, item->lobby_image_url);
    auto collectable = load("seasonal_collectable_" + id, item->image_url);
    const Assets::SpriteReferencePtr lobbyIcon = co_await lobby;
    const Assets::SpriteReferencePtr collectableIcon = co_await collectable;
    // The feature may have gone during the wait; its members mustn't be touched after that.
    token.throwIfCancelled();
    if (!lobbyIcon || !collectableIcon) {
        // The one that did arrive is given back, and the icons shown so far stay as they are.
        for (const auto& icon : {lobbyIcon, collectableIcon}) {
            if (icon) icon->Dispose();
        }
        throw FeatureInitializeException("Failed to load seasonal icons.");
    }
    const auto replace = [](Assets::SpriteReferencePtr& shown, Assets::SpriteReferencePtr next) {
        const auto before = std::exchange(shown, std::move(next));
        // Should the same reference have come again, disposing it would take away the picture just
        // set.
        if (before && before != shown) before->Dispose();
    };
    replace(_lobbyIcon, lobbyIcon);
    replace(_collectableIcon, collectableIcon);
}

// Static, with its own copy of the token: the feature may be destroyed during the wait, and self
// counts only while life isn't cancelled. Errors end here, as the callers forget the task.
engine::Task<void> SeasonalQuestFeature::UpdateIcons(SeasonalQuestFeature* self) {
    const engine::CancelToken life = self->_life.token();
    try {
        co_await self->LoadIconsAsync(life);
    } catch (...) {
        if (!life.isCancelled()) self->LogException(engine::Error::current());
    }
    // Raised after a failure, too, because a new quest may have begun, and StartNewQuest raises no
    // change of its own once it stands.
    if (!life.isCancelled()) self->RaiseChanged();
}

engine::AssetPtr<engine::Sprite> SeasonalQuestFeature::CollectableIcon() const {
    engine::Sprite* sprite = _collectableIcon ? _collectableIcon->Sprite() : nullptr;
    return sprite ? std::dynamic_pointer_cast<engine::Sprite>(sprite->shared_from_this()) : nullptr;
}

// The track -----------------------------------------------------------------------------------------------------------

bool SeasonalQuestFeature::CanLevelUp() const {
    return IsOpen() && _quest->CurrentLevel() && ItemsHeld() >= _quest->CurrentLevel()->items_required;
}

// Pays for the current level and moves on: with 14 items and a price of 10, 4 remain, and
// CurrentLevelNumber goes from 4 to 5, say. After the last level no current one is found, and
// CanLevelUp ends the track. The boxes are left for CollectLevel.
bool SeasonalQuestFeature::TryCompleteCurrentLevel() {
    if (!CanLevelUp()) return false;
    const int price = _quest->CurrentLevel()->items_required;
    // A level that costs nothing skips the inventory; a refused payment leaves the track where it
    // was.
    if (price > 0 && !Inventory().Consume({SkuId::SeasonalQuest, price}, {QuestReason, QuestSender}))
        return false;
    ClientSeasonalQuestLevel& level = *_quest->CurrentLevel();
    level.wasCollected = true;
    _quest->LastCollectedLevelID = level.id;
    ++_quest->CurrentLevelNumber;
    SaveFeatureState();
    if (auto* placements = AM::Find<PlacementCollection>()) placements->Invoke("QuestLevelCollected");
    return true;
}

bool SeasonalQuestFeature::IsRvColumnEnabled() const {
    const auto* ads = AM::Find<IAdsFeature>();
    return _quest && !Segments()->ContainsAny(_quest->Quest.rv_column_disable_segments) && ads &&
           ads->IsRvEnabled();
}

int SeasonalQuestFeature::CollectableRewardsCount() const {
    return _quest ? _quest->CollectableRewardsCount(ItemsHeld(), *Segments()) : 0;
}

bool SeasonalQuestFeature::IsEnoughItemsToCollect() const {
    if (!IsInitializedAndEnabled()) return false;
    // Levels behind the current one still count when a box was left; the video box isn't among
    // them.
    return CanLevelUp() || std::ranges::any_of(_quest->Levels, [&](const ClientSeasonalQuestLevel& level) {
               return level.id < _quest->CurrentLevelNumber &&
                      ((CurrentSeasonalQuest::IsFreeEnabled(level, *Segments()) && !level.freeBoxCollected) ||
                       (_pass.IsPass() && !level.pipkinsBoxCollected));
           });
}

// Answers through the listener, with an empty bundle when nothing could be opened. The free and
// the pass box are claimed at once, the video box after the video.
void SeasonalQuestFeature::CollectLevel(RewardType type, int levelId,
                                        std::function<void(const SkuBundle&)> listener) {
    const ClientSeasonalQuestLevel* level = IsOpen() ? _quest->TryGetLevel(levelId) : nullptr;
    // A level counts as reached when the items suffice, when the track has passed it, or when one
    // of its boxes was opened before. The pass box needs the pass as well.
    const bool isOpen =
        level && !level->IsRewardClaimed(type) &&
        (ItemsHeld() >= level->items_required || level->wasCollected || level->IsAnyRewardCollected()) &&
        (type != RewardType::PipkinPass || _pass.IsPass());
    if (!isOpen) return listener({});
    if (type != RewardType::RewardedVideo) return listener(Claim(type, levelId));
    const auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !ads->CanShowRewardedVideo(BoxVideo)) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowAdsNotReadyPopup();
        return listener({});
    }
    WatchAndCollect(this, _quest->Quest.id, levelId, std::move(listener)).forget();
}

engine::Task<void> SeasonalQuestFeature::WatchAndCollect(SeasonalQuestFeature* self, int questId, int levelId,
                                                         std::function<void(const SkuBundle&)> listener) {
    const engine::CancelToken life = self->_life.token();
    const SkuBundle promised =
        QuestBundle(self->_quest->TryGetLevel(levelId)->GetRewardBundle(RewardType::RewardedVideo));
    const bool isEarned =
        co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(BoxVideo, QuestSender, promised);
    // With the feature gone the listener isn't called at all.
    if (life.isCancelled()) co_return;
    // The quest may have been closed or replaced during the video, and the same levelId would then
    // mean a box of another quest.
    const bool isSameQuest = self->IsOpen() && self->_quest->Quest.id == questId;
    listener(isEarned && isSameQuest ? self->Claim(RewardType::RewardedVideo, levelId) : SkuBundle());
}

// The box counts as opened once its reward is paid, both in one save.
SkuBundle SeasonalQuestFeature::Claim(RewardType type, int levelId) {
    ClientSeasonalQuestLevel* level = _quest->TryGetLevel(levelId);
    // Asked again, because the box may have been opened while the video ran.
    if (!level || level->IsRewardClaimed(type)) return {};
    const SkuBundle reward = QuestBundle(level->GetRewardBundle(type));
    const auto flags =
        type == RewardType::RewardedVideo ? SkuTransactionFlags::Rv : SkuTransactionFlags::None;
    // An empty bundle or a refused payment leaves the box unopened, so that it can be tried again.
    if (reward.IsEmpty() || !Inventory().Add(reward, {QuestReason, QuestSender, nullptr, flags},
                                             static_cast<std::int32_t>(Marrowtap::PopupID::seasonalQuest)))
        return {};
    level->ClaimReward(type);
    SaveFeatureState();
    SendEvent("items_collection_reward_collected", level, type);
    // May set the quest to Done, so it comes before RaiseChanged, whose listeners then see the
    // final state.
    CheckCompletion();
    RaiseChanged();
    return reward;
}

// The pass box is asked for even from a player without the pass; his quest then isn't done by
// collecting and runs on to its end. Video and free boxes count only where he can have them.
bool SeasonalQuestFeature::IsAllCollected() const {
    const bool hasVideos = IsRvColumnEnabled();
    return std::ranges::all_of(_quest->Levels, [&](const ClientSeasonalQuestLevel& level) {
        return level.wasCollected && level.pipkinsBoxCollected && (level.rvBoxCollected || !hasVideos) &&
               (level.freeBoxCollected || !CurrentSeasonalQuest::IsFreeEnabled(level, *Segments()));
    });
}

void SeasonalQuestFeature::CheckCompletion() {
    if (!IsAllCollected()) return;
    _quest->CurrentState = State::Done;
    SaveFeatureState();
    AllLevelsCollected.raise();
}

void SeasonalQuestFeature::ShowIntro() {
    if (!_quest) return;
    auto* messages = AM::Find<IInAppMessages>();
    // An id of 0 or less means there is no message, and the plain text is shown instead.
    if (messages && _quest->Quest.intro_inapp > 0)
        return messages->RunImmediate(_quest->Quest.intro_inapp, std::make_shared<Tracking::Funnel>(), true);
    Marrowtap::PopupAction::ShowMessageAsync(
        Localized("seasonal.quest.info",
                  "Find the season's items in levels. They take you along the track, and every "
                  "step of it holds a reward."),
        Localized("seasonal.quest.info_title", "How it works"))
        .forget();
}

Tracking::FunnelPtr SeasonalQuestFeature::SendIconClicked() {
    const auto funnel = AppTools::CreateIconClicked(Context().AppInfo.GameModeId(), "seasonal_quest");
    auto event = GetEventBuilder(_analytics, "icon_clicked");
    event.AddFunnel(funnel);
    AddGameFunnel(event, &Context().AppInfo).Send();
    return funnel;
}

SkuBundle SeasonalQuestFeature::TeamGift() const {
    return _quest && _quest->Quest.team_gift_enabled ? QuestBundle(_quest->Quest.team_gift_bundle)
                                                     : SkuBundle();
}

// The end -------------------------------------------------------------------------------------------------------------

bool SeasonalQuestFeature::HasEndedQuest() const {
    // Its pictures may still be on their way.
    if (!IsOpen()) return false;
    // One that the configuration has dropped makes room for the next.
    return TimeLeft() <= engine::TimeSpan::zero() || (!_isListed && NextQuest());
}

// Boxes behind the current level cost nothing, and those ahead are reckoned against the items
// held. With 7 items and levels that ask 3, 3 and 5, the first two open, and the third would leave
// -4. Video boxes aren't given. The pointers lead into Levels, so the vector mustn't change while
// they are in use.
std::vector<SeasonalQuestFeature::Box> SeasonalQuestFeature::UncollectedBoxes() {
    std::vector<Box> boxes;
    if (!Segments()->ContainsAny(_quest->Quest.auto_collect_missed_rewards_segments)) return boxes;
    // Items that nobody has spent still lead on.
    std::int64_t items = ItemsHeld();
    for (ClientSeasonalQuestLevel& level : _quest->Levels) {
        if (level.id >= _quest->CurrentLevelNumber) {
            items -= level.items_required;
            if (items < 0) break;
        }
        if (CurrentSeasonalQuest::IsFreeEnabled(level, *Segments()) && !level.freeBoxCollected)
            boxes.push_back({&level, RewardType::Free});
        if (_pass.IsPass() && !level.pipkinsBoxCollected) boxes.push_back({&level, RewardType::PipkinPass});
    }
    return boxes;
}

void SeasonalQuestFeature::CloseEndedQuest(const Tracking::FunnelPtr& funnel) {
    LateReward earned{"seasonal.quest.over", "The season is over", {}, {}};
    const std::vector<Box> boxes = UncollectedBoxes();
    for (const Box& box : boxes) earned.r.Add(QuestBundle(box.Level->GetRewardBundle(box.Type)));
    // When the payment fails nothing has been marked, and the quest stays open for another
    // attempt.
    if (PayLate(Player(), earned, {Tag(), Tag(), funnel}) == Payout::Failed) return;
    // It may go on: the clock may have been ahead.
    for (const Box& box : boxes) box.Level->ClaimReward(box.Type);
    // StartNewQuest turns back while a quest is open, so this must come first.
    _quest->CurrentState = State::Done;
    SaveFeatureState();
    StartNewQuest();
    UpdateIcons(this).forget();
}

// The level -----------------------------------------------------------------------------------------------------------

const CollectableItem* SeasonalQuestFeature::TryGetRequiredItem() const {
    return IsInitializedAndEnabled() && !IsPaused() ? _items.GetItem(_quest->RequiredItem.item_id) : nullptr;
}

void SeasonalQuestFeature::SetLevelItems(std::vector<int> itemIds) {
    if (_quest) _quest->CachedCollectableIds = std::move(itemIds);
}

void SeasonalQuestFeature::AddProgress(int itemId, int amount) {
    if (!IsOpen()) return;
    auto& found = _quest->CachedCollectableIds;
    // Finds are raised one by one with the count of this item so far: two more after three give 4
    // and 5.
    for (int i = 0; i < amount; ++i) {
        found.push_back(itemId);
        ItemCollected.raise(static_cast<int>(std::ranges::count(found, itemId)));
        SendEvent("items_collection_item_collected", _quest->CurrentLevel());
    }
    TryShowProgressionRv();
}

// Also when the quest has ended during the level: they count when it is closed.
void SeasonalQuestFeature::SaveLevelProgress() {
    if (!IsOpen()) return;
    // Moved out before they are added, so that a second call finds the list empty and pays nothing
    // twice.
    const auto found = std::exchange(_quest->CachedCollectableIds, {});
    if (!found.empty()) {
        Inventory().Add(SkuItem(SkuId::SeasonalQuest, static_cast<std::int64_t>(found.size())),
                        {QuestReason, QuestSender});
    }
    // Offers made during the level become lasting only with its progress.
    _lastProgressRvIndex = _cachedProgressionRvIndex;
    SaveFeatureState();
}

std::optional<int> SeasonalQuestFeature::TryGetCollectedItemsCount() const {
    return IsInitializedAndEnabled() ? std::optional(static_cast<int>(ItemsHeld())) : std::nullopt;
}

// Who has found a certain share of what the track's level asks for may watch a video for some more, once for each step.
void SeasonalQuestFeature::TryShowProgressionRv() {
    const ClientSeasonalQuestLevel* level = IsInitializedAndEnabled() ? _quest->CurrentLevel() : nullptr;
    const auto* ads = AM::Find<IAdsFeature>();
    auto* messages = AM::Find<IInAppMessages>();
    if (!level || level->items_required < 1 || level->progress_rvs.empty() || !messages || !ads ||
        !ads->CanShowRewardedVideo(ProgressVideo))
        return;
    // The steps belong to one level of one quest; at another one they start again, with -1 for
    // none offered yet.
    if (_lastProgressRvQuest != _quest->Quest.id || _lastProgressRvLevel != _quest->CurrentLevelNumber) {
        _lastProgressRvQuest = _quest->Quest.id;
        _lastProgressRvLevel = _quest->CurrentLevelNumber;
        _lastProgressRvIndex = _cachedProgressionRvIndex = -1;
        SaveFeatureState();
    }
    const auto required = static_cast<float>(level->items_required);
    // Items of the running level count along with those in the inventory: 6 held and 4 found of 20
    // are 50 percent.
    const auto held = static_cast<float>(ItemsHeld() + std::ssize(_quest->CachedCollectableIds));
    const int percent = ToPercent(held / required * 100);
    int step = -1;
    // The last entry that is reached wins. With steps at 25, 50 and 75, 50 percent gives index 1;
    // an entry of 0 is skipped.
    for (int i = 0; i < std::ssize(level->progress_rvs); ++i) {
        const int needed = level->progress_rvs[static_cast<std::size_t>(i)].reqpp;
        if (needed != 0 && needed <= percent) step = i;
    }
    // Turns back when no step is reached, as -1 isn't above the index, and when this step was
    // already offered.
    if (_cachedProgressionRvIndex >= step) return;
    _cachedProgressionRvIndex = step;
    const int share = level->progress_rvs[static_cast<std::size_t>(step)].rewpp;
    // A share of 10 gives 3 for 30 required items; for 4 it gives 0.4, which rounds to 0 and is
    // raised to 1.
    const int amount = std::max(1, ToPercent(required / 100 * static_cast<float>(share)));

    constexpr std::int32_t message = 9803;
    // The message may answer much later, so the callback asks the token before it uses this.
    messages->Run(message, CreateFunnel(std::nullopt, "seasonal_quest_progress"),
                  [this, life = _life.token(), amount] {
                      if (!life.isCancelled()) WatchForItems(this, amount).forget();
                  });
}

engine::Task<void> SeasonalQuestFeature::WatchForItems(SeasonalQuestFeature* self, int amount) {
    const engine::CancelToken life = self->_life.token();
    const bool isEarned = co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(ProgressVideo, self->Tag());
    // The items join those of the running level and may reach the next step, while the step just
    // used isn't offered again.
    if (isEarned && !life.isCancelled() && self->IsOpen())
        self->AddProgress(self->_quest->RequiredItem.item_id, amount);
}

void SeasonalQuestFeature::SendEvent(const char* name, const ClientSeasonalQuestLevel* level,
                                     std::optional<RewardType> reward) {
    const CollectableItem* item = _items.GetItem(_quest->RequiredItem.item_id);
    auto event = GetEventBuilder(_analytics, name);
    // After the last level there is none to report, and its numbers go out as 0.
    event.AddParameter("stage", level ? level->id : 0)
        .AddParameter("min_items", level ? level->items_required : 0)
        .AddParameter("type", item ? item->item_name : std::string())
        .AddParameter("starts_at", _quest->StartDate())
        .AddParameter("ends_at", _quest->EndDate())
        .AddParameter("items_amount", ItemsHeld())
        .AddParameter("game_funnel_id", Context().AppInfo.GameFunnelId());
    if (reward) {
        event.AddParameter("pass_item", *reward == RewardType::PipkinPass)
            .AddParameter("reward_type", *reward == RewardType::RewardedVideo ? "rv"
                                         : *reward == RewardType::PipkinPass  ? "pipkins_pass"
                                                                              : "free");
    }
    event.AddParameter("campaign_id", _quest->Quest.id).Send();
}

}  // namespace Kestrova::Tillwick
