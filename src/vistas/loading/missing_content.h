#pragma once

#include <optional>
#include <set>
#include <string>

#include "engine/base/cancel.h"
#include "engine/base/task.h"
#include "engine/scene/component.h"
#include "ui/api/popups.h"

namespace Kestrova::Vistas {

// A farm is loaded with the locations that the player needs first. This brings the next ones as he goes on, tries again
// while the one that he is at is missing, and fetches the next farm ahead. A player who waits for his location sees how far
// it is, and is told when it can't be had.
class LoadMissingContentController final : public engine::Component {
    ENGINE_TYPE(LoadMissingContentController, engine::Component)

public:
    // Both in the scene.
    bool IsCurrentLocationLoaded() const;
    static bool IsLocationLoadedById(const std::string& locationId);

    // Shows the player how far it is, and tries at once.
    void DownloadWhileWaiting(const std::string& triggerPlace);
    // The rest of a farm to which the player has come: first it is brought onto the device, and when he wants it, set up.
    void FetchRestWhileWaiting(const std::string& triggerPlace);
    void SetUpWhileWaiting();
    // Nothing happens while a farm is being loaded.
    engine::Task<void> DownloadMissingContentAsync();

    void started() override;

private:
    void ShowProgressIn(PopupID popup, const std::string& triggerPlace);
    static engine::Task<void> FetchRest(engine::Ref<LoadMissingContentController> self);
    static engine::Task<void> SetUpRest(engine::Ref<LoadMissingContentController> self);
    static engine::Task<void> DownloadInTurn(engine::Ref<LoadMissingContentController> self);
    static engine::Task<void> Download(engine::Ref<LoadMissingContentController> self);
    static engine::Task<void> CacheFarm(std::string farmId, engine::CancelToken token);
    void OnLoadFarmCompleted();
    void ReportProgress(float progress);
    static engine::Task<void> TellWhoeverWaits(engine::Ref<LoadMissingContentController> self, double start);
    void LoadNextFarmToCache();

    float _lastReportedLocationLoadingProgress = 0;  // from 0 to 1
    int _locationLoadNumberOfRetries = -1;           // the number of the last one
    bool _isDownloading = false;
    std::set<std::string> _cached;
};

}  // namespace Kestrova::Vistas
