/*
 * Stores the save so that a new one never overwrites the present one in place. Write fills
 * save.next, renames it to save.tmp once it is whole, and TakeOver then shifts save.json to
 * save.previous and save.tmp to save.json. Load tries them newest first: save.tmp, save.json,
 * save.previous, then the legacy file. The methods that lock _mutex must not call each other, as
 * it isn't recursive; TakeOver, AsidePath and MoveAside take no lock and count on the caller
 * holding it.
 */
#include "player/save/save_store.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/files/files.h"
#include "player/api/packing.h"

namespace Marrowtap {
namespace {

namespace files = engine::files;

engine::Json Read(const std::string& path) {
    const std::optional<std::string> text = Kestrova::AppTools::UnzipSmart(files::readAll(path));
    return SaveStore::Parse(text.value_or(""));
}

}  // namespace

// The paths are built from _folder, not from the parameter, which has been moved from by then.
// This needs _folder to stay declared before them in the class.
SaveStore::SaveStore(std::string folder, std::string legacyFolder)
    : _folder(std::move(folder)),
      _path(files::join(_folder, "save.json")),
      _next(files::join(_folder, "save.next")),
      _temporary(files::join(_folder, "save.tmp")),
      _previous(files::join(_folder, "save.previous")),
      _legacy(files::join(legacyFolder, "save.json")) {}

// Accepts three shapes: the save itself, {"data": {...}}, and {"data": "packed text"}. A save must
// therefore have no "data" of its own at the top, or it would be taken for a wrapper.
engine::Json SaveStore::Parse(std::string_view text) {
    const engine::Error unreadable(engine::ErrorKind::InvalidData, "ParseError");
    std::optional<engine::Json> save = engine::Json::tryParse(text);
    if (!save || !save->isObject()) throw unreadable;
    const engine::Json* data = save->find("data");
    if (!data) return *save;

    engine::logWarning("[SaveManager] Legacy save format");
    if (data->isObject()) return *data;
    if (!data->isText()) throw engine::Error(engine::ErrorKind::InvalidData, "Invalid save format");
    const std::optional<std::string> inner = Kestrova::AppTools::UnzipSmartStr(data->text());
    // Text that can't be unpacked is no error here: the outer object is returned, and Load's check
    // for members decides about it.
    if (!inner) return *save;
    std::optional<engine::Json> parsed = engine::Json::tryParse(*inner);
    if (!parsed || !parsed->isObject()) throw unreadable;
    return *parsed;
}

SaveStore::Loaded SaveStore::Load(const std::vector<std::string>& members) {
    std::lock_guard lock(_mutex);
    for (const std::string& path : {_path, _next, _temporary, _previous}) {
        // No save could take this place.
        if (files::folderExists(path)) MoveAside(path);
    }
    Loaded loaded;
    const bool hasMain = files::exists(_path), hasTemporary = files::exists(_temporary);
    if (hasTemporary) loaded.warning = hasMain ? "TempAndMainSavesExist" : "TempSaveExists";

    // Returns false both for a missing file and for an unreadable one; loaded.exists tells them
    // apart. The error kept is that of the first file that failed, and a later success clears it.
    const auto tryRead = [&](const std::string& path) {
        if (!files::exists(path)) return false;
        loaded.exists = true;
        try {
            engine::Json save = Read(path);
            const auto holds = [&](const std::string& member) { return save[member].isObject(); };
            // With an empty list of members none_of is true, so each file would be rejected.
            if (std::ranges::none_of(members, holds)) {
                throw engine::Error(engine::ErrorKind::InvalidData, "Nothing is saved in it");
            }
            loaded.save = std::move(save);
            loaded.error.clear();
            return true;
        } catch (...) {
            // Neither the content nor a part of it goes to the log: it has the player's tokens and payments.
            const engine::Error error = engine::Error::current();
            if (loaded.error.empty()) loaded.error = error.message();
            engine::logError("[SaveManager] " + files::nameOf(path) + " can't be read (" +
                             std::to_string(files::size(path)) + " bytes): " + error.message());
            return false;
        }
    };

    // A whole temporary file was about to take the place of the save, so it's newer. A part of one was being written.
    if (tryRead(_temporary)) {
        engine::guarded("[SaveManager] Finishing the last save", [&] { TakeOver(); });
        return loaded;
    }
    if (tryRead(_path)) return loaded;
    // Must happen before the next Write: TakeOver would otherwise move the damaged file to
    // save.previous, in place of what may be the last good save.
    if (hasMain) MoveAside(_path);
    if (hasTemporary) MoveAside(_temporary);
    if (tryRead(_previous)) {
        loaded.warning = "PreviousSaveUsed";
        return loaded;
    }
    // The next saves would write over it.
    if (files::exists(_previous)) MoveAside(_previous);
    // When both folders are the same, this file has been tried already. A legacy save stays where
    // it is; once Write has made a save.json, that one is found first.
    if (_legacy != _path && tryRead(_legacy)) {
        loaded.warning = "LegacySaveLocation";
        return loaded;
    }
    if (!loaded.exists) loaded.error = "NoSaveFile";
    return loaded;
}

void SaveStore::Write(std::int64_t number, std::string_view packed) {
    std::lock_guard lock(_mutex);
    // Numbers have to start at 1, as _lastNumber starts at 0 with each new store. After 7 is
    // written, a late 6 or a second 7 is dropped without an error.
    if (number <= _lastNumber) return;
    // The save before the last one is written over: making a new file and freeing the old one takes twice as long. It
    // must stay when it's the only one.
    if (files::exists(_path) && files::exists(_previous)) files::move(_previous, _next);
    try {
        engine::File file(_next, engine::File::Mode::Overwrite);
        file.write(packed);
        // The file may still hold an older, longer save: 900 bytes written over 1000 would leave
        // 100 old ones at the end.
        file.cut();
        // Must come before the rename, since Load takes a readable save.tmp for the newest save.
        file.sync();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        engine::guarded("[SaveManager] Removing a part of a save", [&] { files::remove(_next); });
        throw error;
    }
    files::move(_next, _temporary);
    TakeOver();
    // Set last, so that after a failed move the same number can be written again.
    _lastNumber = number;
}

// Between the two moves there is no save.json, but save.tmp is whole and Load tries it first.
void SaveStore::TakeOver() {
    if (files::exists(_path)) files::move(_path, _previous);
    files::move(_temporary, _path);
}

std::string SaveStore::AsidePath() const {
    const auto isTaken = [](const std::string& path) {
        return files::exists(path) || files::folderExists(path);
    };
    std::string path = _path + ".unreadable";
    for (int i = 2; isTaken(path); ++i) path = _path + ".unreadable" + std::to_string(i);
    return path;
}

// What can't be moved stays; the game goes on without it.
void SaveStore::MoveAside(const std::string& path) {
    engine::guarded("[SaveManager] Putting a damaged save aside", [&] { files::move(path, AsidePath()); });
}

void SaveStore::PutAside(std::string_view content) {
    std::lock_guard lock(_mutex);
    files::writeAll(AsidePath(), content);
}

void SaveStore::CopyAside() {
    std::lock_guard lock(_mutex);
    if (files::exists(_path)) files::copy(_path, AsidePath());
}

// The legacy save goes too, or the next Load would bring it back. _lastNumber stays, so a late
// write with an old number can't restore what was removed.
void SaveStore::Remove() {
    std::lock_guard lock(_mutex);
    for (const std::string& path : {_path, _next, _temporary, _previous, _legacy}) files::remove(path);
}

}  // namespace Marrowtap
