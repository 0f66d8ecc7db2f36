/*
 * Handles what surrounds the word game: settings by player segment, saves of unfinished games,
 * backgrounds by level and the update of the levels in the bank. InitializeAsync takes the config,
 * and FetchAsync then chooses the settings and takes over the player's record, so the config must
 * come first. _currentSettings points into _config, so the two must change together. Saves are
 * kept as JSON text by level type and become games only in TryRestoreLevel. Levels and images are
 * fetched in the background, and no method here waits for them.
 */
#include "puzzle/features/word_game_feature.h"

#include <algorithm>
#include <climits>

#include "core/api/messenger.h"
#include "data/api/url_resolver.h"
#include "engine/base/color_text.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "features/api/segments.h"
#include "host/api/messages.h"
#include "player/api/player2.h"
#include "player/api/player_messages.h"
#include "puzzle/api/product_triggers.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WordGameDto) {
    FIELD(id);
    FIELD(segment);
    FIELD(msl);
    FIELD(ce);
    FIELD(ei);
    FIELD(nte);
    FIELD(saem);
}
ENGINE_DESCRIBE(WordGameBackgroundDto) {
    FIELD(minl);
    FIELD(maxl);
    FIELD(burl);
    FIELD(tc);
}
ENGINE_DESCRIBE(WordGameWordRevealedLettersDto) {
    FIELD(w);
    FIELD(rls);
    FIELD(ss);
    FIELD(l);
}
ENGINE_DESCRIBE(BeetleBoosterDto) {
    FIELD(count);
    FIELD(r);
}
ENGINE_DESCRIBE(WordGameConfig) {
    FIELD(items);
    FIELD(b);
    FIELD(rls);
    FIELD(bt);
    MARK("tag", "wordGame");
}
ENGINE_DESCRIBE(WordGameFeatureLevelSave) {
    FIELD(levelType);
    FIELD(state);
}
ENGINE_DESCRIBE(WordGameFeatureState) {
    FIELD(currentBackgroundItemId);
    FIELD(levels);
}

// The level provider is given the member _levelBank, because the parameter has been moved from by
// then. Members are initialized in the order of their declaration, so _levelBank must be declared
// before _levelEntryProvider.
WordGameFeature::WordGameFeature(FeatureContext& context, Assets::IImageLoader& imageLoader,
                                 std::shared_ptr<LevelBank::ILevelBank> levelBank)
    : AbstractFeature(context, ProductFeatureAttribute("WordGameFeature")),
      _backgroundLogger(context.LoggerFactory.CreateLogger("WordGame")),
      _imageLoader(imageLoader),
      _levelBank(std::move(levelBank)),
      _levelEntryProvider(
          *_levelBank,
          std::make_unique<LevelBank::LevelDiffConfig>(context.Player, context.Config, "level_difficulties_"),
          context.Player) {
    // The levels to fetch depend on the language and on the player's level, so a change of either
    // asks the bank again.
    _subscriptions.push_back(Messenger().Register<LanguageChangedMessage>(
        [this](const LanguageChangedMessage&) { UpdateLevels(); }));
    _subscriptions.push_back(Messenger().Register<PlayerLevelChangedMessage>(
        [this](const PlayerLevelChangedMessage&) { UpdateLevels(); }));
}

engine::Task<void> WordGameFeature::InitializeAsync(std::shared_ptr<const WordGameConfig> config,
                                                    engine::CancelToken) {
    // It points into _config.items, which the next line replaces. It stays null until the settings
    // are chosen again.
    _currentSettings = nullptr;
    // A missing config becomes an empty one, so the other methods can read _config without a
    // check.
    _config = config ? *config : WordGameConfig();
    _beetleBoosterCampaigns.clear();
    for (const BeetleBoosterDto& campaign : _config.bt) {
        _beetleBoosterCampaigns.push_back(std::make_unique<BeetleBoosterCampaign>(*this, campaign));
    }
    co_return;
}

engine::Task<void> WordGameFeature::FetchAsync(std::optional<WordGameFeatureState> state,
                                               engine::CancelToken token) {
    ChooseLevelSettings();
    UpdateLevels(std::move(token));
    // An id that no longer fits the config's list of backgrounds becomes 0, which stands for none.
    _previousBackground =
        state && BackgroundOf(state->currentBackgroundItemId) ? state->currentBackgroundItemId : 0;
    // The following background is loaded ahead as well. Past the last one PreloadBackground does
    // nothing.
    if (const int current = CurrentBackgroundId()) {
        PreloadBackground(current);
        PreloadBackground(current + 1);
    }
    _saves.clear();
    if (state) {
        // If a level type occurs twice in the record, emplace keeps the first save.
        for (WordGameFeatureLevelSave& save : state->levels)
            _saves.emplace(save.levelType, std::move(save.state));
    }
    co_return;
}

std::optional<WordGameFeatureState> WordGameFeature::GetFeatureState() {
    WordGameFeatureState state{_previousBackground, {}};
    for (const auto& [type, save] : _saves) state.levels.push_back({type, save});
    return state;
}

// Settings ----------------------------------------------------------------------------------------------------------

void WordGameFeature::ChooseLevelSettings() {
    _currentSettings = nullptr;
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    int best = INT_MIN;
    for (const WordGameDto& settings : _config.items) {
        const Segments::Segment* segment = query->Find(settings.segment);
        // Only a lower priority is passed over, so the later of two equals wins. With priorities
        // 5, 8, 8 the third item is chosen.
        if (!segment || segment->Priority() < best) continue;
        best = segment->Priority();
        _currentSettings = &settings;
    }
}

// Saving begins one level before the minimum. With a minimum of 10 a player at level 9 already
// gets saves, while one at level 8 doesn't. A minimum below 1 turns saves off.
bool WordGameFeature::IsUsingSaves() const {
    return MinSaveLevel() >= 1 && Player().Level() >= MinSaveLevel() - 1;
}

bool WordGameFeature::LevelCoinsRewardEnabled() {
    // Chosen anew, as the player's segments may have changed since FetchAsync. Without fitting
    // settings the reward is on.
    ChooseLevelSettings();
    return !_currentSettings || _currentSettings->ce;
}

// The first entry that fits decides, so the order in the config matters.
std::optional<std::vector<int>> WordGameFeature::GetRevealedLetters(const std::string& word,
                                                                    int levelNumber) const {
    for (const WordGameWordRevealedLettersDto& entry : _config.rls) {
        // An l below 1 fits every level.
        if (entry.l >= 1 && entry.l != levelNumber) continue;
        if (!engine::equalsIgnoreCase(entry.w, word)) continue;
        // An entry without ss is open to all segments.
        if (entry.ss && !Context().SegmentQueryable.Query()->ContainsAny(*entry.ss)) continue;
        // A missing list stands for {0}, while an empty one is returned as it is. Neither is the
        // same as nullopt, which means that no entry fits.
        return entry.rls.value_or(std::vector{0});
    }
    return std::nullopt;
}

// Raises the count that TrySkipLevelCompletePopup reads. The count lives in memory only, as
// GetFeatureState doesn't include it.
void WordGameFeature::EndLevel() {
    if (_currentSettings && _currentSettings->ei > 0) ++_levelCompletedImpressions;
    SaveFeatureState();
}

// Gives true when ei levels have ended since the last true, and then starts counting again. With
// ei 3, asked after each EndLevel, it gives false, false, true.
bool WordGameFeature::TrySkipLevelCompletePopup() {
    if (!IsInitializedAndEnabled() || !_currentSettings || _currentSettings->ei <= 0) return false;
    if (_levelCompletedImpressions < _currentSettings->ei) return false;
    _levelCompletedImpressions = 0;
    return true;
}

bool WordGameFeature::ShouldGoBackToLobbyWhenOutOfTasks() const {
    return IsInitializedAndEnabled() && _currentSettings && _currentSettings->nte;
}

std::optional<BeetleCampaign> WordGameFeature::TryGetBeetleBoosterCampaign() const {
    if (!IsInitializedAndEnabled()) return std::nullopt;
    const engine::DateTime now = engine::utcNow();
    const auto* campaign = Segments::FilterOne<decltype(_beetleBoosterCampaigns), BeetleBoosterCampaign>(
        _beetleBoosterCampaigns, *Context().SegmentQueryable.Query(),
        [&](const BeetleBoosterCampaign& candidate) { return candidate.Filter(now); });
    // The terms are copied out, so the answer stays valid when InitializeAsync rebuilds the
    // campaigns.
    return campaign ? std::optional(campaign->Terms) : std::nullopt;
}

// Unfinished games ----------------------------------------------------------------------------------------------------

WordPuzzle::WordPuzzleGamePtr WordGameFeature::TryRestoreLevel(
    LevelType type, const WordPuzzle::IPluginSerializer& plugins,
    const std::function<bool(const WordPuzzle::WordPuzzleGameDto&)>& isWanted) {
    const auto save = _saves.find(type);
    if (save == _saves.end()) return nullptr;
    // Once saves are turned off, an old one is deleted when it is asked for, so it can't come back
    // later.
    if (!IsUsingSaves()) {
        DeleteSave(type);
        return nullptr;
    }
    try {
        const auto record = engine::fromJson<WordPuzzle::WordPuzzleGameDto>(save->second);
        // An unwanted save is left in place, unlike one that can't be read. An empty isWanted
        // accepts any.
        if (isWanted && !isWanted(record)) return nullptr;
        return WordPuzzle::CreateGame(record, plugins, TillwickTriggerSerializer());
    } catch (...) {
        // A save that can't be parsed or built into a game would fail at each new try, so it is
        // logged and removed, and the caller gets null as if there were none.
        Logging::Log(Logger(), Logging::LogLevel::Error, engine::Error::current(),
                     "Unable to load save for levelType = {LevelType}", engine::enumName(type));
        DeleteSave(type);
        return nullptr;
    }
}

void WordGameFeature::SaveState(LevelType type, const WordPuzzle::WordPuzzleGame& game,
                                const WordPuzzle::IPluginSerializer& plugins) {
    if (!IsUsingSaves()) return;
    // There is one save for each level type, and a new one replaces the old. The trigger
    // serializer must be the same class that TryRestoreLevel uses, or the triggers in the history
    // can't be read back.
    _saves[type] =
        engine::toJson(WordPuzzle::GetSerializableState(game, plugins, TillwickTriggerSerializer()),
                       engine::RecordStyle::Full);
    SaveFeatureState();
}

void WordGameFeature::DeleteSave(LevelType type) {
    _saves.erase(type);
    SaveFeatureState();
}

// Backgrounds -------------------------------------------------------------------------------------------------------

std::optional<WordGameBackground> WordGameFeature::BackgroundOf(int id) const {
    // Ids count from 1, so that 0 can stand for none: id 1 is _config.b[0], and with five
    // backgrounds id 6 gives nullopt.
    if (id < 1 || id > static_cast<int>(_config.b.size())) return std::nullopt;
    constexpr engine::Color grey{0.5f, 0.5f, 0.5f, 1};
    const WordGameBackgroundDto& background = _config.b[static_cast<std::size_t>(id - 1)];
    return WordGameBackground{id, Context().ContentUrlResolver->Resolve(background.burl),
                              engine::parseColor(background.tc).value_or(grey)};
}

int WordGameFeature::CurrentBackgroundId() const {
    const int level = Player().Level();
    const auto covers = [level](const WordGameBackgroundDto& background) {
        // At level 1 or below, a background with minl under 2 fits whatever its maxl is. So a
        // player at level 0 gets one that begins at 1.
        return (level <= 1 && background.minl < 2) || (background.minl <= level && level <= background.maxl);
    };
    // The first fit wins where ranges overlap. With ranges 1 to 10 and 11 to 20, level 12 finds
    // index 1 and the result is id 2.
    const auto found = std::ranges::find_if(_config.b, covers);
    return found == _config.b.end() ? 0 : static_cast<int>(found - _config.b.begin()) + 1;
}

std::optional<WordGameBackground> WordGameFeature::TryGetCurrentBackground() const {
    return BackgroundOf(CurrentBackgroundId());
}

void WordGameFeature::SetNewBackground(const std::optional<WordGameBackground>& background) {
    _previousBackground = background ? background->Id : 0;
    // Goes by the player's level, not by the background given, and loads the one after it ahead.
    if (background) PreloadBackground(CurrentBackgroundId() + 1);
    SaveFeatureState();
}

void WordGameFeature::PreloadBackground(int id) {
    if (const auto background = BackgroundOf(id)) {
        Assets::StartImagePrewarming(_imageLoader, {"level_bg_" + std::to_string(id), background->ImageUrl},
                                     _backgroundLogger, Actions::AsyncActionPriority::Background);
    }
}

// Levels on the device ------------------------------------------------------------------------------------------------

namespace {

// A free function that shares ownership of the bank and the logger and has its own copy of the
// language. Its caller doesn't wait for it, so it may still be running when the feature is gone.
engine::Task<void> UpdateLevelsAsync(std::shared_ptr<LevelBank::ILevelBank> bank,
                                     std::shared_ptr<Logging::ILogger> logger, std::string language,
                                     int level, engine::CancelToken token) {
    try {
        co_await bank->EnsureLevelIsUpToDate(std::move(language), level, std::move(token));
    } catch (...) {
        // Nobody awaits this task, so its errors must end here. A cancelled update is no failure
        // and isn't logged.
        const engine::Error error = engine::Error::current();
        if (!error.isCancelled())
            Logging::Write(*logger, Logging::LogLevel::Warning, "Unable to update levels.", error);
    }
}

}  // namespace

void WordGameFeature::UpdateLevels(engine::CancelToken token) {
    // Asks for the level after the player's current one.
    UpdateLevelsAsync(_levelBank, _backgroundLogger, Player().Language(), Player().Level() + 1,
                      std::move(token))
        .forget();
}

}  // namespace Kestrova::Tillwick
