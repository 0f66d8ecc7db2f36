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

    // Behind the player's back: unless something is being loaded already, or waits for his tap.
    engine::Task<void> DownloadMissingContentAsync();
    // He waits for a location that he has asked for.
    void DownloadInPopup(const std::string& triggerPlace);
    // He waits for the rest of the farm to which he has come. It is brought onto the device, and his tap sets it up.
    void PrepareFarmInPopup(const std::string& triggerPlace);
    static engine::Task<void> SetUpPreparedFarm(engine::Ref<LoadMissingContentController> self);

    void started() override;

private:
    void ShowProgressIn(PopupID popup, const std::string& triggerPlace);
    static engine::Task<void> BringOntoDevice(engine::Ref<LoadMissingContentController> self);
    // Also what the device hasn't got yet.
    static engine::Task<void> BringIntoScene(engine::Ref<LoadMissingContentController> self,
                                             bool waitsItsTurn);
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
