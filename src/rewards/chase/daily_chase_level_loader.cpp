/*
 * Keeps one level of the chase in memory and in the preferences, and hands it out only for the
 * name whose hash was stored with it. PreloadDailyChaseLevel starts Fetch, which downloads the
 * JSON, lets Read check and build it, stores the result and raises Loaded. The constructor brings
 * back what an earlier run saved. A change of language drops the level and fetches it anew, and a
 * regained connection fetches it if it isn't there; both fetches need a name from an earlier
 * PreloadDailyChaseLevel.
 */
#include "rewards/chase/daily_chase_level_loader.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "data/api/http_client.h"
#include "data/api/url_resolver.h"
#include "engine/base/async.h"
#include "engine/base/culture.h"
#include "engine/base/digest.h"
#include "engine/prefs/preferences.h"
#include "host/api/messages.h"
#include "puzzle/api/level_record.h"

namespace Kestrova::Tillwick {

using engine::CancelToken;
using engine::Error;
using engine::Preferences;
using Logging::Log;
using Logging::LogLevel;

namespace {

constexpr std::string_view LevelKey = "dailyChaseLevel", LevelNameKey = "dailyChaseLevelName";

// The hash is both the name of the file to download and the mark by which a stored level is
// recognised, so a new salt makes saved levels unknown as well.
std::string FileOf(const std::string& levelName) {
    return engine::md5Hex(levelName + "_" + GAME_CHASE_LEVEL_SALT, engine::DigestText::Ascii);
}

}  // namespace

DailyChaseLevelLoader::DailyChaseLevelLoader(const IUrlResolver& urlResolver,
                                             Http::IHttpClientFactory& httpClientFactory,
                                             std::string levelsUrl, Logging::ILogger& logger)
    : _urlResolver(urlResolver),
      _httpClientFactory(httpClientFactory),
      _levelsUrl(std::move(levelsUrl)),
      _logger(logger),
      _languageChanged(Messaging::Messenger::Default().Register<LanguageChangedMessage>(
          [this](const LanguageChangedMessage&) { OnLanguageChanged(); })),
      _connectionChanged(Messaging::Messenger::Default().Register<ConnectionStatusChangedMessage>(
          [this](const ConnectionStatusChangedMessage& connection) {
              // The day may have begun without a network.
              if (connection.HasConnection() && !TryGetDailyChaseLevel(_originalLevelName)) FetchAgain();
          })) {
    // What was fetched in an earlier run.
    const std::string saved = Preferences::current().getText(LevelKey);
    if (saved.empty()) return;
    try {
        // Read comes first because it can throw: the name then stays empty and matches no request.
        _level = Read(saved);
        _hashedLevelName = Preferences::current().getText(LevelNameKey);
    } catch (...) {
        Log(_logger, LogLevel::Warning, Error::current(), "The saved level of the chase can't be read");
    }
}

DailyChaseLevelLoader::~DailyChaseLevelLoader() {
    if (_cts) _cts->cancel();
}

void DailyChaseLevelLoader::PreloadDailyChaseLevel(const std::string& name) {
    // The old source has to be told to stop before emplace replaces it.
    if (_cts) _cts->cancel();
    _cts.emplace();
    _originalLevelName = name;
    Fetch(FileOf(name), _cts->token()).forget();
}

DailyChaseLevelLoader::LevelPtr DailyChaseLevelLoader::TryGetDailyChaseLevel(const std::string& name) const {
    return _level && _hashedLevelName == FileOf(name) ? _level : nullptr;
}

void DailyChaseLevelLoader::ReleaseDailyChaseLevel() {
    _level = nullptr;
    _hashedLevelName.clear();
    Preferences::current().remove(LevelKey);
    Preferences::current().remove(LevelNameKey);
}

void DailyChaseLevelLoader::OnLanguageChanged() {
    // The level goes first, so that the old language isn't handed out while the new one is on its
    // way.
    ReleaseDailyChaseLevel();
    FetchAgain();
}

void DailyChaseLevelLoader::FetchAgain() {
    if (!_originalLevelName.empty()) PreloadDailyChaseLevel(std::string(_originalLevelName));
}

engine::Task<void> DailyChaseLevelLoader::Fetch(std::string file, CancelToken token) {
    try {
        std::string text = co_await Download(_urlResolver.Resolve(_levelsUrl) + "/" + file + ".json", token);
        // A download may finish although a newer one has begun; this keeps its result from being
        // stored.
        token.throwIfCancelled();
        // Any portal may answer with a page of its own.
        _level = Read(text);
        _hashedLevelName = file;
        // The raw text is saved, not the built level, so a restart puts it through Read again.
        Preferences::current().setText(LevelKey, text);
        Preferences::current().setText(LevelNameKey, file);
        Loaded.raise();
    } catch (...) {
        Logging::Info(_logger,
                      "[DailyChaseLevelLoader] Failed to download level json: " + Error::current().message());
    }
}

engine::Task<std::string> DailyChaseLevelLoader::Download(std::string address, CancelToken token) {
    // Ten retries after the first request make eleven requests at most.
    constexpr int retryCount = 10;
    const auto client = _httpClientFactory.CreateClient("DailyChase");
    for (int attempt = 0;; ++attempt) {
        // A handler can't contain co_await, so the error is carried out of it and the wait stands
        // below.
        std::optional<Error> failure;
        try {
            co_return co_await Http::GetStringAsync(*client, engine::Uri::parse(address), token);
        } catch (const Error& error) {
            if (error.kind() != engine::ErrorKind::HttpRequest || attempt == retryCount) throw;
            failure = error;
        }
        Logging::Warning(_logger, failure->message());
        constexpr int longestWait = 5;
        // The wait doubles from 1 to 32 milliseconds and stays there: 1, 2, 4, 8, 16, then five
        // times 32, which is 191 in all.
        co_await engine::delay(engine::TimeSpan::fromMilliseconds(1 << std::min(attempt, longestWait)),
                               token);
    }
}

DailyChaseLevelLoader::LevelPtr DailyChaseLevelLoader::Read(std::string_view json) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (json.starts_with(byteOrderMark)) json.remove_prefix(byteOrderMark.size());
    auto level = std::make_shared<WordPuzzle::WordPuzzleChunkLevelDto>(
        engine::fromJson<WordPuzzle::WordPuzzleChunkLevelDto>(std::string(json)));
    if (!level->ws || level->ws->empty()) throw Error(engine::ErrorKind::Format, "There is no word in it.");
    WordPuzzle::BuildLevel(*level, engine::Culture::current());
    return level;
}

}  // namespace Kestrova::Tillwick
