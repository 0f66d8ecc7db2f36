/*
 * Counts what the player does towards challenges whose parts are worked on in order, and picks the
 * messages to show for it. FetchAsync sorts the save into running challenges and those set aside,
 * and SelectNewCampaigns adds the ones that fit the player and the date. The placement listeners
 * then feed TryGetProgressInapps with events and ask GetNews for starts and ends, which SetTold
 * ticks off. A running entry points into _config, so that list mustn't change while _running is in
 * use.
 */
#include "promotions/messages/rolling_challenge.h"

#include <algorithm>
#include <set>

#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "promotions/messages/in_app_message_screens.h"
#include "promotions/messages/in_app_messages_feature.h"
#include "ui/api/invitation.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RollingInappsProgressItem) {
    FIELD(px);
    FIELD(iid);
}
ENGINE_DESCRIBE(RollingInappsSubChallengeDto) {
    FIELD(type);
    FIELD(x);
    FIELD(pi);
}
ENGINE_DESCRIBE(RollingInappsChallengeDto) {
    FIELD(cid);
    FIELD(segments);
    FIELD(sd);
    FIELD(ed);
    FIELD(sid);
    FIELD(rid);
    FIELD(tuid);
    FIELD(rii);
}
ENGINE_DESCRIBE(RollingInappsChallengeConfig) {
    FIELD(campaigns);
    MARK("tag", "rollingInnapsChallenge");
}
ENGINE_DESCRIBE(RollingInappsChallengeStateDto) {
    FIELD(cid);
    FIELD(pr);
    FIELD(cs);
    FIELD(rs);
    FIELD(ow);
}
ENGINE_DESCRIBE(RollingInappsChallengeFeatureState) {
    FIELD(rics);
}

// Gathers the faults of all challenges instead of stopping at the first. An id that occurs twice
// is reported at its second place.
std::vector<std::string> FaultsOf(const RollingInappsChallengeConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const RollingInappsChallengeDto& challenge : config.campaigns) {
        const std::string name = "challenge " + std::to_string(challenge.cid);
        if (!ids.insert(challenge.cid).second) faults.push_back(name + " stands twice");
        if (challenge.segments.empty()) faults.push_back(name + " is for nobody");
        if (challenge.rii.empty()) faults.push_back(name + " asks for nothing");
        if (challenge.rid == 0) faults.push_back(name + " has no message with a reward");
    }
    return faults;
}

namespace {

LateReward PrizeOf(const RollingInappsChallengeStateDto& challenge) {
    return {"inapp.challenge_won.title", "Well done!", challenge.ow, {}};
}

}  // namespace

bool RollingInappsChallengeFeature::Running::IsActive() const {
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    // The start belongs to the time and the end doesn't: with sd 100 and ed 200, it is active from
    // 100 to 199. An ed of 0 or less never ends it.
    return now >= Config->sd && (Config->ed <= 0 || now < Config->ed);
}

const RollingInappsSubChallengeDto* RollingInappsChallengeFeature::Running::Current(std::int32_t*& progress) {
    // A fresh state has no progress at all, and the number of parts may differ from the one saved.
    // New parts start at 0 and surplus ones are cut off. The pointer handed out below leads into
    // this vector, so the size must be right first.
    State.pr.resize(Config->rii.size());
    for (std::size_t i = 0; i < Config->rii.size(); ++i) {
        // Only the first unfinished part counts. With parts that ask for 3 and 2 and progress of 3
        // and 1, the first is passed over and the second is returned, with the pointer on its 1.
        // When all are done, the pointer is left as it was.
        if (State.pr[i] >= Config->rii[i].x) continue;
        progress = &State.pr[i];
        return &Config->rii[i];
    }
    return nullptr;
}

RollingInappsChallengeFeature::RollingInappsChallengeFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("RollingInappsChallengeFeature")) {}

engine::Task<void> RollingInappsChallengeFeature::InitializeAsync(
    std::shared_ptr<const RollingInappsChallengeConfig> config, engine::CancelToken) {
    if (!config) throw FeatureInitializeException("There is no section.");
    _config = *config;
    if (_config.campaigns.empty())
        Logging::Info(Logger(), "[" + Tag() + "] config.campaigns is NULL or Empty!");
    return engine::doneTask();
}

engine::Task<void> RollingInappsChallengeFeature::FetchAsync(
    std::optional<RollingInappsChallengeFeatureState> state, engine::CancelToken) {
    // Both lists are built anew from the save, so fetching again doesn't double them.
    _running.clear();
    _others.clear();
    // The conditional gives a copy, or an empty list without a save, and the loop keeps that
    // temporary alive until it ends.
    for (const RollingInappsChallengeStateDto& saved :
         state ? state->rics : std::vector<RollingInappsChallengeStateDto>()) {
        const auto challenge =
            std::ranges::find(_config.campaigns, saved.cid, &RollingInappsChallengeDto::cid);
        // A challenge whose end has been told is kept only so that it isn't begun again. One that
        // has merely left the configuration keeps its progress and runs on if a later fetch finds
        // it there again.
        if (challenge == _config.campaigns.end() || saved.rs) {
            // The message that holds its prize has left the configuration, too.
            _others.push_back(saved);
            if (!saved.rs && !saved.ow.IsEmpty()) {
                // Marking the copy in _others as told right after this keeps the prize from being
                // handed over at the next fetch. SelectNewCampaigns below writes the mark to the
                // save.
                HandOver(PrizeOf(saved));
                _others.back().rs = true;
            }
            continue;
        }
        _running.push_back({&*challenge, saved});
        Logging::Info(Logger(),
                      engine::format("[{0}]: Found already started Campaign: \"ID={1}\" - added to valid",
                                     {Tag(), saved.cid}));
    }
    SelectNewCampaigns();
    return engine::doneTask();
}

std::optional<RollingInappsChallengeFeatureState> RollingInappsChallengeFeature::GetFeatureState() {
    constexpr std::size_t most = 8;
    RollingInappsChallengeFeatureState state;
    // Only the last eight are kept, so that the save doesn't grow without end: of ten, the first
    // two are left out. Running ones are written after them, which keeps the older entries in
    // front for the next load.
    state.rics.assign(_others.end() - static_cast<std::ptrdiff_t>(std::min(most, _others.size())),
                      _others.end());
    for (const Running& challenge : _running) state.rics.push_back(challenge.State);
    if (state.rics.empty()) return {};
    return state;
}

void RollingInappsChallengeFeature::SelectNewCampaigns() {
    const Segments::SegmentQueryPtr player = Context().SegmentQueryable.Query();
    for (const RollingInappsChallengeDto& challenge : _config.campaigns) {
        const Running candidate{&challenge, {.cid = challenge.cid}};
        // Those set aside count as known, too; otherwise a finished challenge would begin afresh
        // while its dates still fit.
        const bool isKnown =
            std::ranges::any_of(_running,
                                [&](const Running& running) { return running.State.cid == challenge.cid; }) ||
            std::ranges::find(_others, challenge.cid, &RollingInappsChallengeStateDto::cid) != _others.end();
        // An empty list has to be ruled out by itself, since all_of is true for it and the
        // challenge would go to everybody.
        const bool isForPlayer =
            !challenge.segments.empty() && std::ranges::all_of(challenge.segments, [&](std::int32_t segment) {
                return player->Contains(segment);
            });
        if (isKnown || !isForPlayer || !candidate.IsActive()) continue;
        // Adding may move the whole vector, so no reference to an entry may be held across a call
        // of this method.
        _running.push_back(candidate);
        Logging::Info(Logger(),
                      engine::format("[{0}]: Started Campaign: \"ID={1}\" in Segments ({2}) & Date ({3}-{4})",
                                     {Tag(), challenge.cid, AppTools::ToCsvString(challenge.segments),
                                      engine::DateTime::fromUnixSeconds(challenge.sd),
                                      engine::DateTime::fromUnixSeconds(challenge.ed)}));
    }
    if (_running.empty())
        Logging::Info(Logger(), "[" + Tag() + "] No active campaigns or didn't passed player Segments");
    // This saves even when nothing was added, and FetchAsync relies on it for the marks it has
    // set.
    SaveFeatureState();
}

// Copies the reward into the state as soon as the last part is done, so that it can still be paid
// when the message is no longer there. If the message isn't found, the state keeps what it had.
void RollingInappsChallengeFeature::NotePrize(Running& challenge) const {
    const auto* messages = Context().ServiceProvider.Find<InAppMessagesFeature>();
    const InAppMessage* message = messages ? messages->TryGetInApp(challenge.Config->rid) : nullptr;
    if (message && challenge.IsCompleted()) challenge.State.ow = message->Config().r;
}

std::vector<RollingInappsChallengeFeature::News> RollingInappsChallengeFeature::GetNews(bool looksForNew) {
    std::vector<News> messages;
    if (!IsInitializedAndEnabled()) return messages;
    // This must come before the loop, because it can add to the vector that the loop walks over.
    if (looksForNew) SelectNewCampaigns();
    for (Running& challenge : _running) {
        const RollingInappsChallengeDto& config = *challenge.Config;
        if (challenge.IsActive()) {
            // A start is told only while the challenge is active. The end is told only once it is
            // no longer active, so a player who finishes early hears of the reward after the end
            // date. Nothing is marked here; that is left to SetTold.
            if (!challenge.State.cs) messages.push_back({config.sid, config.cid, false, false});
        } else if (!challenge.State.rs) {
            const bool pays = challenge.IsCompleted();
            messages.push_back({pays ? config.rid : config.tuid, config.cid, true, pays});
        }
    }
    return messages;
}

// Marks the start or the end as told, after which GetNews leaves it out. When no message could be
// shown for a completed challenge, the prize noted in the state is handed over directly, since
// nothing else would pay it.
void RollingInappsChallengeFeature::SetTold(const News& news, bool hasSeen) {
    for (Running& challenge : _running) {
        if (challenge.State.cid != news.ChallengeId) continue;
        // The message that holds the prize may be over before the player is back.
        if (news.Pays && !hasSeen) HandOver(PrizeOf(challenge.State));
        (news.IsOver ? challenge.State.rs : challenge.State.cs) = true;
    }
    SaveFeatureState();
}

std::vector<std::int32_t> RollingInappsChallengeFeature::TryGetProgressInapps(RollingInappItemType type) {
    std::vector<std::int32_t> messages;
    if (!IsInitializedAndEnabled()) return messages;
    for (Running& challenge : _running) {
        std::int32_t* progress = nullptr;
        const RollingInappsSubChallengeDto* part =
            challenge.IsActive() ? challenge.Current(progress) : nullptr;
        // What the player does counts only for the part he is on. An event of a later part's type
        // is lost for that challenge, though it may count in another one.
        if (!part || part->type != type) continue;
        ++*progress;
        // This comes after the count, since this very step may complete the challenge. The
        // progress pointer stays valid, because the vector already has its right size and isn't
        // moved.
        NotePrize(challenge);
        // The match is exact: with an entry for px 3, the message comes on the third count and not
        // on the second or fourth.
        const auto item = std::ranges::find(part->pi, *progress, &RollingInappsProgressItem::px);
        if (item != part->pi.end()) messages.push_back(item->iid);
    }
    SaveFeatureState();
    return messages;
}

// The listeners keep references to the feature and the player, so both must live as long as the
// placements can fire.
void RollingInappsChallengeFeature::RegisterPlacements(PlacementCollection& placements,
                                                       RollingInappsChallengeFeature& feature,
                                                       const Tillwick::Player& player) {
    const auto show = [](IUiActionQueue& queue, PlacementArgs& args,
                         const std::vector<std::int32_t>& messages) {
        for (const std::int32_t id : messages) {
            // An id of 0 stands for no message.
            if (id != 0) queue.Add(Presentation::InAppMessageAction::Create(id, args.Funnel()));
        }
    };
    const auto showNews = [&feature](IUiActionQueue& queue, PlacementArgs& args, bool looksForNew) {
        for (const News& news : feature.GetNews(looksForNew)) {
            // The news is copied because the call may come after the loop has gone on. If there is
            // no message, it is marked as told at once; otherwise only when the player has seen
            // it, and until then GetNews brings it up again.
            const auto tell = [&feature, news, funnel = args.Funnel()]() -> ActionPtr {
                const auto message = news.MessageId == 0
                                         ? nullptr
                                         : Presentation::InAppMessageAction::Create(news.MessageId, funnel);
                message ? message->SetOnSeen([&feature, news] { feature.SetTold(news, true); })
                        : feature.SetTold(news, false);
                return message;
            };
            // Only a reward doesn't wait until nothing else has opened.
            news.Pays ? queue.Add(tell()) : Marrowtap::Invite(queue, args, tell);
        }
    };
    placements["BackToLobby"].AddListener(
        [showNews](IUiActionQueue& queue, PlacementArgs& args) { showNews(queue, args, true); });
    placements["AppLoaded"].AddListener([&player, showNews](IUiActionQueue& queue, PlacementArgs& args) {
        // At the very first run nothing is told. Later starts tell only of challenges already
        // running, while the return to the lobby looks for new ones as well.
        if (!player.FirstRun()) showNews(queue, args, false);
    });
    // The inner listener takes copies of the name, the type and the test, since it outlives this
    // function.
    const auto count = [&](const char* placement, RollingInappItemType type,
                           std::function<bool(PlacementArgs&)> test = {}) {
        placements[placement].AddListener([=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
            if (!test || test(args)) show(queue, args, feature.TryGetProgressInapps(type));
        });
    };
    const auto isTrue = [](PlacementArgs& args) { return args.BoolParam(); };
    count("LevelCompleted", RollingInappItemType::LevelCompleted);
    count("BoosterUsed", RollingInappItemType::BoosterUsed);
    count("ChoiceSelected", RollingInappItemType::PremiumChoiceSelected, isTrue);
    count("QuestLevelCollected", RollingInappItemType::QuestMilestoneCompleted);
    count("GaeBarCollected", RollingInappItemType::GaeMilestoneCompleted);
    // Several may come at once.
    placements["StampCardReceived"].AddListener([&feature, show](IUiActionQueue& queue, PlacementArgs& args) {
        // Each card is counted by itself, so that no message in between is skipped and a finished
        // part gives way to the next. If two cards are still needed and three come, the third goes
        // to the following part, provided that it asks for cards, too.
        for (int i = 0; i < args.IntParam(); ++i)
            show(queue, args, feature.TryGetProgressInapps(RollingInappItemType::StampCardReceived));
    });
    count("DesignPointsMilestoneReached", RollingInappItemType::DesignPointsReceived);
    count("RewardedAdsCompleted", RollingInappItemType::RewardedVideosWatched, isTrue);
}

}  // namespace Kestrova::Tillwick
