/*
 * Runs a campaign in which the player collects the letters of a sentence and gets a reward for the
 * full set. `InitializeAsync` loads the letters and the running campaigns, then `FetchAsync` takes
 * up the saved campaign or selects a new one. A letter in a bundle first passes the filter, which
 * picks one that is missing, and when the inventory reports the award, the letter is added and
 * saved. `ClaimReward` pays once all are there. `_current` points into `_campaigns`, and is null
 * while there is no campaign.
 */
#include "rewards/weekly/weekly_bonus_feature.h"

#include <algorithm>
#include <cmath>

#include "core/api/messenger.h"
#include "engine/base/culture.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/late_rewards.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(WeeklyBonusLetterItemDto) {
    FIELD(id);
    FIELD(p);
    FIELD(li);
}
ENGINE_DESCRIBE(WeeklyBonusCampaignDto) {
    FIELD(alp);
    FIELD(ldp);
    FIELD(minlaf);
    FIELD(maxlaf);
    FIELD(set);
    FIELD(iimg);
    FIELD(mbi);
    FIELD(lbi);
    FIELD(wgb);
    FIELD(r);
    FIELD(lpt);
    FIELD(ltt);
    FIELD(lpd);
    FIELD(lci);
}
ENGINE_DESCRIBE(WeeklyBonusConfig) {
    FIELD(c);
    FIELD(letters);
    MARK("tag", "weeklyBonus");
}
ENGINE_DESCRIBE(WeeklyBonusFeatureState) {
    FIELD(cid);
    FIELD(rc);
    FIELD(li);
    FIELD(lc);
    FIELD(ow);
}

namespace {

template <class T>
bool HasLetter(const std::vector<T>& all, const T& one) {
    return std::ranges::find(all, one) != all.end();
}

}  // namespace

// The sentence ------------------------------------------------------------------------------------------------------

WeeklyBonusCampaign::WeeklyBonusCampaign(WeeklyBonusFeature& feature, const WeeklyBonusCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {}

TimeSpan WeeklyBonusCampaign::TimeLeft() const {
    // Stays at zero after the end, so that no timer shows a negative time.
    return std::max(EndTime() - engine::utcNow(), TimeSpan::zero());
}

int WeeklyBonusCampaign::CurrentDay() const {
    // Counts full days since the start, not midnights: a campaign that starts at noon is on day 0
    // until noon of the next day. Before the start it is 0 too.
    return std::max(0, (engine::utcNow() - StartTime()).days());
}

// Builds the list of letter ids from the sentence in the given language. It reads the letters that
// the feature holds, so the order in `FetchAsync` matters: the saved letters are put in only after
// this call.
void WeeklyBonusCampaign::InitLetters(const std::string& languageCode) {
    // One that was begun keeps its language.
    if (!_langCode.empty() && !_feature.AvailableLetters().empty()) return;
    // `set` is a flat list in which each language is followed by its sentence: "en", its sentence,
    // "de", its sentence. A last entry without a partner is passed over.
    const auto find = [this](std::string_view language) -> const std::string* {
        for (std::size_t i = 0; i + 1 < _config.set.size(); i += 2) {
            if (_config.set[i] == language) return &_config.set[i + 1];
        }
        return nullptr;
    };
    const std::string* sentence = find(languageCode);
    // The language that is really used is kept, not the one that was asked for. With the fallback
    // the save thus says "en", and the same sentence comes back after a load.
    _langCode = sentence ? languageCode : "en";
    if (!sentence) sentence = find("en");
    if (!sentence)
        throw FeatureInitializeException("The weekly bonus " + std::to_string(Id()) + " has no sentence.");
    // In capitals by the rules of the language, because the letters are compared exactly with
    // those of the catalogue.
    _sentence = engine::Culture::get(_langCode).toUpper(*sentence);
    _lettersToCollect.clear();
    // The loop has no step of its own: `nextCharacter` moves `position`. It goes by characters and
    // not by bytes, as one letter may take several bytes.
    for (std::size_t position = 0; position < _sentence.size();) {
        std::string letter;
        engine::appendCharacter(letter, engine::nextCharacter(_sentence, position));
        const auto& catalogue = _feature.AllLetters();
        const auto item = std::ranges::find(catalogue, letter, &WeeklyBonusLetterItemDto::p);
        // Spaces, repeated letters and characters that the catalogue doesn't have are left out.
        // "GOOD DAY" gives the ids of G, O, D, A and Y, five in all, in the order in which they
        // first appear.
        if (letter != " " && item != catalogue.end() && !HasLetter(_lettersToCollect, item->id))
            _lettersToCollect.push_back(item->id);
    }
}

// Life --------------------------------------------------------------------------------------------------------------

struct WeeklyBonusFeature::LetterFilter final : ISkuFilter {
    explicit LetterFilter(const WeeklyBonusFeature& feature) : _feature(feature) {}
    void Apply(SkuBundle& bundle) override { _feature.TurnIntoLetter(bundle); }
    const WeeklyBonusFeature& _feature;
};

WeeklyBonusFeature::WeeklyBonusFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("WeeklyBonusFeature")) {
    SkuCatalog::SetFilter(SkuId::WeeklyBonusLetter, std::make_shared<LetterFilter>(*this));
    // The amount of this item isn't a number of pieces but the id of the letter, as
    // `TurnIntoLetter` has put it there: amount 12 is one letter with id 12.
    _subscriptions.push_back(Inventory().ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& award) {
        if (award.Sku == SkuId::WeeklyBonusLetter)
            AddAvailableLetterItem(static_cast<int>(award.SkuAmount), award.Funnel);
    }));
    _subscriptions.push_back(
        Messenger().Register<LanguageChangedMessage>([this](const LanguageChangedMessage& message) {
            // Once a letter has been collected, `InitLetters` keeps the old language, and a change
            // has no effect on the sentence.
            if (!_current) return;
            _current->InitLetters(message.Language);
            RaiseChanged();
        }));
    // He may have won the level from which on there is a sentence.
    _subscriptions.push_back(Messenger().Register<BackToLobbyMessage>([this](const BackToLobbyMessage&) {
        if (!IsInitialized() || _current) return;
        SelectNewCampaign();
        RaiseChanged();
    }));
}

WeeklyBonusFeature::~WeeklyBonusFeature() {
    // The filter refers to this feature, so it must be gone before the feature is.
    SkuCatalog::SetFilter(SkuId::WeeklyBonusLetter, nullptr);
}

engine::Task<void> WeeklyBonusFeature::InitializeAsync(std::shared_ptr<const WeeklyBonusConfig> config,
                                                       engine::CancelToken) {
    if (!config) co_return;
    _catalogue = config->letters;
    if (_catalogue.empty()) Logging::Warning(Logger(), "[" + Tag() + "] config.letters is NULL or Empty!");
    for (const WeeklyBonusCampaignDto& record : config->c) {
        auto campaign = std::make_unique<WeeklyBonusCampaign>(*this, record);
        // Only campaigns that run at this moment are kept. `SelectNewCampaign` searches just
        // these, so one that starts later isn't found in this list.
        if (campaign->IsRunning()) _campaigns.push_back(std::move(campaign));
    }
}

engine::Task<void> WeeklyBonusFeature::FetchAsync(std::optional<WeeklyBonusFeatureState> state,
                                                  engine::CancelToken) {
    // Cleared before anything else, since `InitLetters` takes held letters as a sign that the
    // sentence was begun.
    _current = nullptr;
    _letters.clear();
    _lastReceived.clear();
    const auto isIt = [&](const auto& campaign) { return state && campaign->Id() == state->cid; };
    const auto found = std::ranges::find_if(_campaigns, isIt);
    if (found == _campaigns.end()) {
        SelectNewCampaign();
        co_return;
    }
    _current = found->get();
    Logging::Info(Logger(),
                  engine::format("[{0}]: Found already started Campaign: \"ID={1}\" - setuped as current",
                                 {Tag(), state->cid}));
    _current->IsRewardCollected = state->rc;
    // Letters without a language count as English. With neither letters nor language nothing has
    // been begun, and the player's present language is used.
    _current->InitLetters(!state->lc.empty() ? state->lc : state->li.empty() ? Player().Language() : "en");
    _letters = state->li;
}

// Looks into a saved state without changing the current campaign. A campaign that isn't in the
// list is reported as not running, but its id and unclaimed reward are still passed on.
Features::SavedCampaign WeeklyBonusFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<WeeklyBonusFeatureState>(state);
    if (!saved) return {};
    const bool isRunning = std::ranges::any_of(_campaigns, [&](const auto& campaign) {
        return campaign->Id() == saved->cid && campaign->IsRunning();
    });
    return {saved->cid, isRunning, {"weekly_bonus.title", "Words of the week", saved->ow}};
}

// Both callers come here with `_current` null, and it stays null when nothing fits. The dates are
// checked again, since a campaign may have ended after the initialization.
void WeeklyBonusFeature::SelectNewCampaign() {
    const auto found = Segments::FindForAllSegments(
        _campaigns, *Context().SegmentQueryable.Query(),
        [](const auto& campaign) { return campaign->Segments(); },
        [](const auto& campaign) { return campaign->IsRunning(); });
    if (found == _campaigns.end())
        return Logging::Info(Logger(),
                             "[" + Tag() + "] No active campaigns or didn't passed player Segments");
    _current = found->get();
    _current->InitLetters(Player().Language());
    Logging::Info(Logger(),
                  engine::format("[{0}]: Started Campaign: \"ID={1}\" in Segments ({2}) & Date ({3}-{4})",
                                 {Tag(), _current->Id(), AppTools::ToCsvString(_current->Segments()),
                                  _current->StartTime(), _current->EndTime()}));
    // Comes after `_current` is set: without it `GetFeatureState` has nothing to save.
    SaveFeatureState();
}

std::optional<WeeklyBonusFeatureState> WeeklyBonusFeature::GetFeatureState() {
    if (!_current) return std::nullopt;
    WeeklyBonusFeatureState state;
    state.cid = _current->Id();
    state.rc = _current->IsRewardCollected;
    state.li = _letters;
    // Left out before the first letter, so that the sentence can still follow the player's
    // language after a load.
    if (!_letters.empty()) state.lc = _current->LangCode();
    // The reward is written only between the last letter and the claim. The save after the claim
    // has `rc` set and goes without it, so it isn't offered as unclaimed again.
    if (IsCompleted() && !state.rc) state.ow = _current->Config().r;
    return state;
}

// Letters -----------------------------------------------------------------------------------------------------------

bool WeeklyBonusFeature::IsLetterItemAvailable(int id) const {
    return HasLetter(_letters, id);
}

const WeeklyBonusLetterItemDto* WeeklyBonusFeature::TryGetLetterItemById(int id) const {
    // The pointer leads into `_catalogue` and is valid until `InitializeAsync` replaces that list.
    const auto found = std::ranges::find(_catalogue, id, &WeeklyBonusLetterItemDto::id);
    return found == _catalogue.end() ? nullptr : &*found;
}

int WeeklyBonusFeature::CollectedCount() const {
    const auto isHeld = [this](int id) { return IsLetterItemAvailable(id); };
    // Goes through the letters of the sentence, not through those held, so a held id that isn't in
    // the sentence doesn't count.
    return _current ? static_cast<int>(std::ranges::count_if(_current->LettersToCollect(), isHeld)) : 0;
}

bool WeeklyBonusFeature::IsCompleted() const {
    return _current && CollectedCount() == std::ssize(_current->LettersToCollect());
}

// Any letter becomes the last one that is still missing. Who has them all gets none.
void WeeklyBonusFeature::TurnIntoLetter(SkuBundle& bundle) const {
    if (!IsInitializedAndEnabled() || !_current) {
        bundle.Remove(SkuId::WeeklyBonusLetter);
        return;
    }
    const std::vector<int>& letters = _current->LettersToCollect();
    // Searches from the end: with G, O, D, A, Y in the list and Y held, the answer is A.
    const auto missing =
        std::find_if(letters.rbegin(), letters.rend(), [this](int id) { return !IsLetterItemAvailable(id); });
    // Removed before the new one is added, so that the amount is exactly the id and not a sum with
    // what was there.
    bundle.Remove(SkuId::WeeklyBonusLetter);
    if (missing != letters.rend()) bundle.Add(SkuId::WeeklyBonusLetter, *missing);
}

void WeeklyBonusFeature::AddAvailableLetterItem(int id, const FunnelPtr& funnel) {
    // A letter that is already held changes nothing: no save, no event.
    if (!_current || IsLetterItemAvailable(id)) return;
    _letters.push_back(id);
    _lastReceived.push_back(id);
    SaveFeatureState();
    // Null for an id that the catalogue doesn't have. The letter still counts as received, and the
    // event gets an empty value for it.
    const WeeklyBonusLetterItemDto* letter = TryGetLetterItemById(id);
    auto event = GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(),
                                 "weekly_challenge_letter_collected");
    AddGameFunnel(event, &Context().AppInfo)
        .AddFunnel(funnel)
        .AddParameter("campaign_id", _current->Id())
        .AddParameter("letter_collected", letter ? std::optional(letter->p) : std::nullopt)
        .AddParameter("total_letters_challenge", std::ssize(_current->LettersToCollect()))
        .AddParameter("total_letters_collected", std::ssize(_letters))
        .Send();
    RaiseChanged();
}

std::optional<IWeeklyBonusFeature::LetterPlan> WeeklyBonusFeature::TryGetLetterPlan() const {
    if (!IsInitializedAndEnabled() || !_current || !_current->IsRunning() || IsCompleted())
        return std::nullopt;
    const WeeklyBonusCampaignDto& config = _current->Config();
    if (config.ldp.empty()) return std::nullopt;
    // `ldp` has an entry for each day, and after its end the last one stays in force.
    const int last = static_cast<int>(config.ldp.size()) - 1, day = std::min(_current->CurrentDay(), last);
    const float share = static_cast<float>(config.ldp[static_cast<std::size_t>(day)]) / 100;
    // The share of the sentence that should be reached by this day. An entry of 50 and 7 letters
    // give 3.5, rounded to 4. With 2 letters held, `capacity` is 2.
    const float target = share * static_cast<float>(_current->LettersToCollect().size());
    // Halves go to the even neighbour.
    const int capacity =
        static_cast<int>(std::nearbyint(static_cast<double>(target))) - static_cast<int>(_letters.size());
    // Nothing is due today when the player is level or ahead. This also keeps zero out of the
    // division below.
    if (capacity <= 0) return std::nullopt;
    constexpr int everything = 100;
    // With 30 in `alp` and a capacity of 2 this is 15, then held between the two limits. The upper
    // one is raised to the lower if need be, because `std::clamp` requires them in order.
    const int spacing =
        std::clamp(config.alp / capacity, config.minlaf, std::max(config.minlaf, config.maxlaf));
    engine::logInfo(engine::format(
        "[WeeklyBonus] Day in campaign {0}, letters capacity for current day = {1}, impression = {2}",
        {day + 1, capacity, spacing}));
    // On the last day the plan no longer limits the number to what is due, but the spacing still
    // comes from the real capacity. It is at least 1.
    return LetterPlan{day == last ? everything : capacity, std::max(1, spacing)};
}

// The reward --------------------------------------------------------------------------------------------------------

std::optional<SkuBundle> WeeklyBonusFeature::ClaimReward(const FunnelPtr& funnel) {
    // `IsCompleted` is false without a campaign, so it has to stand before the access to
    // `_current`.
    if (!IsInitializedAndEnabled() || !IsCompleted() || _current->IsRewardCollected) return std::nullopt;
    const SkuBundle reward = _current->Config().r.Filtered();
    // A refused payment leaves the flag unset, and the reward can be claimed again. Any other
    // outcome counts as claimed.
    if (Pay(Inventory(), reward, {Tag(), Tag(), funnel}) == Payout::Failed) return std::nullopt;
    _current->IsRewardCollected = true;
    SaveFeatureState();
    RaiseChanged();
    return reward;
}

// Returns the funnel it has created, so that the caller can tie what follows to this click.
// Without a campaign nothing is sent and the answer is null.
FunnelPtr WeeklyBonusFeature::SendIconClicked() const {
    if (!_current) return nullptr;
    const auto funnel = AppTools::CreateIconClicked(Context().AppInfo.GameModeId(), Tag());
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    AddTimer(AddGameFunnel(event, &Context().AppInfo)
                 .AddFunnel(funnel)
                 .AddParameter("campaign_id", _current->Id()),
             _current->TimeLeft())
        .Send();
    return funnel;
}

}  // namespace Kestrova::Tillwick
