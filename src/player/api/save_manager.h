#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/event.h"
#include "engine/base/json.h"
#include "engine/base/object.h"
#include "engine/base/task.h"

namespace Kestrova {
class Player2;
}

namespace Marrowtap {

class SaveStore;

// Something that has a member of its own in the save file.
class ISaveable {
public:
    virtual ~ISaveable() = default;
    virtual const std::string& SaveId() const = 0;
    // Writes one value: everything that the object keeps.
    virtual void Save(engine::JsonWriter& record) = 0;
};

// The player's record in the cloud: the same save, with what tells it from others.
struct DatabaseUserDataDto {
    std::string data;  // Base64
    std::int64_t ts = 0;
    std::string v;
    std::int32_t vf = 0;
    std::int32_t level = 0;
    std::string original_uid;
    bool is_user_migrated = false;
    std::int32_t avatar = -1;
};

// Where the cloud copy goes.
class ICloudSaves {
public:
    virtual ~ICloudSaves() = default;
    virtual bool IsSignedIn() const = 0;
    virtual engine::Task<void> PushUserDataAsync(DatabaseUserDataDto record) = 0;
};

// Keeps everything that has registered in one file, and a copy of it in the cloud. A save takes its snapshot inside the
// call; packing and writing happen on another thread. Nothing is written while the game loads: what is asked for
// meanwhile becomes one save at the end of loading. Progress that couldn't be written counts as changed again.
class SaveManager final : public engine::Object {
public:
    struct Options {
        std::string folder;        // of the save
        std::string legacyFolder;  // where earlier versions kept it
        std::string appVersion;
        std::int32_t formatVersion = 0;
    };

    SaveManager(Options options, Kestrova::Player2& player);
    ~SaveManager() override;

    void Register(ISaveable& saveable);
    // None where there is no cloud.
    void SetCloud(ICloudSaves* cloud) { _cloud = cloud; }

    // While it is set, the game loads. It is at the beginning.
    void SetInitFlag() { _isInitializing = true; }
    void UnsetInitFlag();

    // After a failure it does nothing for a while.
    void SaveLocal();
    void SaveAndPushToFirebase();
    // Returns when everything is on the disk, and false when it isn't: the write failed, or the game still loads. For
    // the end of the program, and before somebody outside is told that the player has got something.
    bool SaveNow();
    // When the player turns to something else, perhaps to the same farm on another device: also the cloud gets it at once.
    void SaveAndLeave();
    // A copy beside the save, for testers; the name may be anything.
    void SaveVersion(std::string_view name);
    // Base64 of a save taken now.
    std::string GetSaveData();

    // The member of the save that was found at the start; null when there is none.
    const engine::Json& LoadSave(std::string_view saveId);
    bool IsSavePresentOnStart() const { return _isSavePresent; }
    // There was a save, but nothing could be read from it: the player begins anew.
    bool IsProgressLost() const { return _isSavePresent && !_loadError.empty(); }
    const std::string& LastLoadError() const { return _loadError; }
    const std::string& LastLoadWarning() const { return _loadWarning; }
    // Something in the save didn't fit: keeps a copy of it for support.
    void KeepDamagedSave();

    // Puts another save, such as the cloud's, in the place of this one. False when it can't be read; then nothing
    // changes. Afterwards the registered objects must be made to load again; nothing is saved before they have.
    bool SaveDataBlob(std::string_view base64);

    // One copy in the preferences, for testers.
    void BackupSave();
    // True when there was one to go back to; load again then.
    bool RestoreSave();

    // The time of the last save written or read; DateTime::min() when there is none.
    engine::DateTime LastSaveTs() const { return engine::DateTime(_lastSaveTicks); }
    void ResetTicks() { _lastSaveTicks = 0; }
    bool CanPushToFirebase() const { return _canPush; }
    void SetCanPushToFirebase(bool can) { _canPush = can; }

    engine::Event<> OutOfDiskSpace;

#ifdef GAME_TEST_AIDS
    // The next start begins a new player; nothing is saved before.
    void DeleteSave();
#endif

private:
    struct Snapshot {
        std::int64_t number = 0;
        std::string text;
        std::optional<DatabaseUserDataDto> cloudRecord;
    };
    bool IsLoading();
    Snapshot TakeSnapshot();
    void Save(bool push);
    engine::Task<void> WriteAsync(std::shared_ptr<SaveStore> store, Snapshot snapshot,
                                  std::weak_ptr<bool> alive);
    void WriteFailed(const engine::Error& error);
    bool IsPushDue() const;
    bool ReplaceSave(std::string_view text);

    const Options _options;
    Kestrova::Player2& _player;
    std::shared_ptr<SaveStore> _store;
    std::vector<ISaveable*> _saveables;
    ICloudSaves* _cloud = nullptr;
    bool _isInitializing = true, _isDirty = false, _canPush = true;
    bool _awaitsReload = false;  // another save has taken the place of what the objects hold

    std::optional<engine::Json> _loadedSave;
    bool _isSavePresent = false;
    std::string _loadError, _loadWarning;

    std::int64_t _lastSaveTicks = 0, _lastNumber = 0;
    engine::DateTime _lastPush;
    int _failures = 0;
    double _retryAt = 0;
    std::shared_ptr<bool> _alive = std::make_shared<bool>(true);
};

}  // namespace Marrowtap
