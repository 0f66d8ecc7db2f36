/*
 * Gathers the parts of a save from the registered saveables into one JSON object, stores it
 * gzipped through SaveStore and, when asked for and due, pushes it to the cloud. Save takes the
 * snapshot at once but leaves packing and writing to a pool, while SaveNow does it all before it
 * returns. A loaded save is kept in parsed form until the next snapshot. Save and SaveNow hold
 * back during initialisation, and from the taking over of another save until LoadSave is called,
 * so that old state can't overwrite what is stored.
 */
#include "player/api/save_manager.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "engine/base/async.h"
#include "engine/base/encode.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/base/past_time.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/prefs/preferences.h"
#include "player/api/packing.h"
#include "player/api/player2.h"
#include "player/save/save_store.h"

namespace Marrowtap {
namespace {

using engine::DateTime;
using engine::TimeSpan;
namespace AppTools = Kestrova::AppTools;

constexpr const char* BackupKey = "backup_save";
const TimeSpan PushCooldown = TimeSpan::fromSeconds(60);
constexpr double LongestPause = 60;

engine::Clock& Clock() {
    return engine::Session::current().clock();
}

// Part of a file name: what could lead elsewhere is left out.
std::string PlainName(std::string_view name) {
    std::string plain;
    // The test for 128 keeps isalnum to ASCII in every locale. Slashes and spaces are dropped: a/b
    // c gives abc.
    std::ranges::copy_if(name, std::back_inserter(plain), [](unsigned char c) {
        return c < 128 && (std::isalnum(c) || c == '-' || c == '_' || c == '.');
    });
    return plain.substr(0, 100);
}

std::string FileTime(DateTime time) {
    char text[32];
    std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d%02d%02d", time.year(), time.month(), time.day(),
                  time.hour(), time.minute(), time.second());
    return text;
}

}  // namespace

// The store takes its folders from _options, as options has been moved from by then. Members are
// initialised in the order of their declaration, so _options must be declared before _store.
SaveManager::SaveManager(Options options, Kestrova::Player2& player)
    : _options(std::move(options)),
      _player(player),
      _store(std::make_shared<SaveStore>(_options.folder, _options.legacyFolder)) {}

SaveManager::~SaveManager() = default;

// The order of registering is the order of the parts in the save. LoadSave names them to the store
// when it reads, so they should be registered before that.
void SaveManager::Register(ISaveable& saveable) {
    if (std::ranges::find(_saveables, &saveable) == _saveables.end()) _saveables.push_back(&saveable);
}

void SaveManager::UnsetInitFlag() {
    // Cleared first, or Save would only mark the state as dirty again.
    _isInitializing = false;
    if (std::exchange(_isDirty, false)) SaveLocal();
}

SaveManager::Snapshot SaveManager::TakeSnapshot() {
    _player.Features().Saving.raise();
    // Never earlier than the last one, also when the clock was put back: the newest save counts.
    const DateTime now = std::max(Clock().utcNow(), _player.SaveTs() + TimeSpan(1));
    engine::JsonWriter writer;
    writer.beginObject();
    for (ISaveable* saveable : _saveables) {
        writer.name(saveable->SaveId());
        saveable->Save(writer);
    }
    writer.name("ts");
    writer.integer(now.ticks());
    writer.endObject();

    // A player who began in this session has no save of an earlier one, whatever the file says.
    _lastSaveTicks = _isSavePresent ? now.ticks() : 0;
    _player.SetSaveTs(now);
    // Out of date from now on. References that LoadSave gave out end here.
    _loadedSave.reset();
    // The number grows with each snapshot and goes to the store with the text, which tells an
    // older write from a newer one.
    return {++_lastNumber, writer.take(), {}};
}

bool SaveManager::IsPushDue() const {
    return _cloud && _canPush && _cloud->IsSignedIn() &&
           (_lastPush == DateTime::min() || Clock().utcNow() - _lastPush > PushCooldown);
}

void SaveManager::SaveLocal() {
    // Waits out the pause that WriteFailed has set. SaveAndPushToFirebase doesn't.
    if (Clock().realtime() >= _retryAt) Save(false);
}

void SaveManager::SaveAndPushToFirebase() {
    Save(true);
}

void SaveManager::Save(bool push) {
    if (_isInitializing || _awaitsReload) {
        _isDirty = true;
        return;
    }
    engine::logInfo(std::string("[SaveManager] Save(local=") + (push ? "False)" : "True)"));
    Snapshot snapshot = TakeSnapshot();
    // Accepted before the write has ended. If that fails, WriteFailed marks the player as changed
    // again.
    _player.AcceptChanges();
    _lastPush = engine::PastTime(_lastPush);
    if (push && IsPushDue()) {
        _lastPush = Clock().utcNow();
        // The data stays empty here, since the packed bytes are known only in WriteAsync.
        snapshot.cloudRecord = DatabaseUserDataDto{.data = {},
                                                   .ts = _lastSaveTicks,
                                                   .v = _options.appVersion,
                                                   .vf = _options.formatVersion,
                                                   .level = _player.Level(),
                                                   .original_uid = _player.OriginalUserId(),
                                                   .is_user_migrated = _player.MigratedToShardDatabase(),
                                                   .avatar = _player.AvatarIndex()};
    }
    WriteAsync(_store, std::move(snapshot), _alive).forget();
}

// Shares the store, so that the write can end after the manager is gone. After that, alive tells
// whether members may still be used.
engine::Task<void> SaveManager::WriteAsync(std::shared_ptr<SaveStore> store, Snapshot snapshot,
                                           std::weak_ptr<bool> alive) {
    std::optional<DatabaseUserDataDto> record = std::move(snapshot.cloudRecord);
    // Kept until alive has been checked, because WriteFailed uses members.
    std::optional<engine::Error> failure;
    std::string packed;
    try {
        packed =
            co_await engine::runOnPool([store, number = snapshot.number, text = std::move(snapshot.text)] {
                std::string packed = AppTools::Zip(text);
                store->Write(number, packed);
                return packed;
            });
    } catch (...) {
        failure = engine::Error::current();
    }
    if (alive.expired()) co_return;
    if (failure) {
        WriteFailed(*failure);
        co_return;
    }
    _failures = 0;
    _retryAt = 0;
    if (!record || !_cloud) co_return;
    record->data = engine::toBase64(packed);
    co_await _cloud->PushUserDataAsync(std::move(*record));
}

void SaveManager::WriteFailed(const engine::Error& error) {
    engine::logException(error, "[SaveManager] Save");
    _failures = std::min(_failures + 1, 10);
    // Failures in a row give pauses of 2, 4, 8, 16, 32 and then 60 seconds.
    _retryAt = Clock().realtime() + std::min(std::exp2(_failures), LongestPause);
    _player.SetChanged("Save");
    if (engine::files::isDiskFull(error)) OutOfDiskSpace.raise();
}

bool SaveManager::SaveNow() {
    if (_isInitializing || _awaitsReload) return false;
    const Snapshot snapshot = TakeSnapshot();
    try {
        _store->Write(snapshot.number, AppTools::Zip(snapshot.text));
    } catch (...) {
        WriteFailed(engine::Error::current());
        return false;
    }
    _player.AcceptChanges();
    return true;
}

void SaveManager::SaveAndLeave() {
    if (!SaveNow()) return;
    // The save has been written by now, whatever becomes of the push. Forgetting the last push
    // takes away the cooldown in IsPushDue, and Save then takes a second snapshot.
    _lastPush = DateTime::min();
    Save(true);
}

void SaveManager::SaveVersion(std::string_view name) {
    const std::string file = "save_" + PlainName(name) + "_" + FileTime(Clock().utcNow()) + ".json";
    engine::files::replace(engine::files::join(_options.legacyFolder, file),
                           AppTools::Zip(TakeSnapshot().text));
}

// Does more than read: TakeSnapshot raises Saving, moves the save time on and drops the loaded
// save.
std::string SaveManager::GetSaveData() {
    return AppTools::ZipToStr(TakeSnapshot().text);
}

// The result points into _loadedSave, so it holds only until the next snapshot or the next
// replaced save.
const engine::Json& SaveManager::LoadSave(std::string_view saveId) {
    _awaitsReload = false;
    if (!_loadedSave) {
        std::vector<std::string> members;
        for (const ISaveable* saveable : _saveables) members.push_back(saveable->SaveId());
        SaveStore::Loaded loaded = _store->Load(members);
        // Without a stored save the backup isn't looked at, so a new player begins with an empty
        // object.
        if (!loaded.save && loaded.exists) {
            // The testers' copy is old, but better than nothing.
            const std::string backup = engine::Preferences::current().getText(BackupKey);
            engine::guarded("[SaveManager] Reading the backup", [&] {
                if (!backup.empty())
                    loaded.save = SaveStore::Parse(AppTools::UnzipSmartStr(backup).value_or(""));
            });
        }
        _isSavePresent = loaded.exists;
        _loadError = loaded.save ? "" : loaded.error;
        _loadWarning = loaded.warning;
        _loadedSave = loaded.save ? std::move(*loaded.save) : engine::Json::object();
        _lastSaveTicks = (*_loadedSave)["ts"].integer();
        if (!_loadWarning.empty()) engine::logWarning("[SaveManager] " + _loadWarning);
    }
    return (*_loadedSave)[saveId];
}

void SaveManager::KeepDamagedSave() {
    engine::guarded("[SaveManager] Keeping a damaged save", [&] { _store->CopyAside(); });
}

bool SaveManager::ReplaceSave(std::string_view text) {
    // Parsed and checked before the store is touched, so that a bad text throws and leaves the
    // stored save as it was.
    engine::Json save = SaveStore::Parse(text);
    if (save.size() == 0) throw engine::Error(engine::ErrorKind::InvalidData, "The save is empty.");
    _store->Write(++_lastNumber, AppTools::Zip(save.write()));
    _loadedSave = std::move(save);
    _isSavePresent = _awaitsReload = true;
    _lastSaveTicks = (*_loadedSave)["ts"].integer();
    return true;
}

bool SaveManager::SaveDataBlob(std::string_view base64) {
    if (base64.empty()) return false;
    try {
        return ReplaceSave(AppTools::UnzipSmartStr(base64).value_or(""));
    } catch (...) {
        engine::logException(engine::Error::current(), "[SaveManager] Taking over another save");
        engine::guarded("[SaveManager] Keeping an unreadable save", [&] { _store->PutAside(base64); });
        return false;
    }
}

void SaveManager::BackupSave() {
    if (IsLoading()) return;
    engine::logInfo("[SaveManager] BackupSave");
    engine::Preferences::current().setText(BackupKey, GetSaveData());
}

bool SaveManager::RestoreSave() {
    if (IsLoading()) return false;
    engine::logInfo("[SaveManager] RestoreSave");
    const std::string backup = engine::Preferences::current().getText(BackupKey);
    if (backup.empty()) {
        engine::logError("[SaveManager] No save exists");
        return false;
    }
    // Goes the same way as a save from elsewhere, so the saveables get the restored state with the
    // next LoadSave.
    return SaveDataBlob(backup);
}

#ifdef GAME_TEST_AIDS
void SaveManager::DeleteSave() {
    _store->Remove();
    // Keeps Save from writing the state that is still in memory back into the store.
    _awaitsReload = true;
}
#endif

// Logs an error besides answering, so it is meant for calls that come too early, not for polling.
bool SaveManager::IsLoading() {
    if (_isInitializing) engine::logError("[SaveManager] Wait until the app is initialized");
    return _isInitializing;
}

}  // namespace Marrowtap
