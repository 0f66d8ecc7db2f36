#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/ref.h"
#include "engine/base/task.h"
#include "host/api/event_args.h"

namespace engine {
class Node;
}
namespace Kestrova::Vistas {
class FarmController;
class LocationBehaviour;
class TasksInfoData;
}  // namespace Kestrova::Vistas

namespace Kestrova::Tillwick {

class FarmData_SO;
class TaskCollection_SO;
class TutorialDataHolder;

// A loaded farm. It can be asked while the farm is still being loaded, for what is there so far.
class IFarmLoadResult {
public:
    virtual ~IFarmLoadResult() = default;
    virtual const std::string& FarmId() const = 0;
    virtual Vistas::FarmController* Farm() const = 0;
    virtual engine::Node* FarmGo() const = 0;
    virtual FarmData_SO* FarmData() const = 0;
    virtual TaskCollection_SO* TaskData() const = 0;
    // In the order of their arrival.
    virtual std::vector<Vistas::LocationBehaviour*> Locations() const = 0;
    virtual std::shared_ptr<Vistas::TasksInfoData> Tasks() const = 0;
    virtual std::shared_ptr<TutorialDataHolder> Tutorials() const = 0;
    // A location that belongs to it couldn't be had.
    virtual bool IsIncomplete() const = 0;
};
using FarmLoadResultPtr = std::shared_ptr<IFarmLoadResult>;

struct LoadFarmCompletedEventArgs : LoadContentCompletedEventArgs {
    FarmLoadResultPtr Result;
};

// From 0 to 1; may be empty.
using LoadProgress = std::function<void(float)>;

// Loads farms, one at a time. What fails is an error "LoadFarmException", also when another farm is being loaded.
class IFarmLoader {
public:
    virtual ~IFarmLoader() = default;

    virtual bool IsBusy() const = 0;
    // Of the load that runs, or else of the last one; none before the first.
    virtual FarmLoadResultPtr LastLoadResult() const = 0;
    // Below `parent`, or below the place that the game has for farms.
    virtual engine::Task<FarmLoadResultPtr> LoadAndInstantiateFarmAsync(std::string farmId,
                                                                        LoadProgress progress,
                                                                        engine::CancelToken token,
                                                                        engine::Node* parent = nullptr) = 0;
    // The locations that the player needs by now and `previous` doesn't have.
    virtual engine::Task<FarmLoadResultPtr> LoadAndInstantiateMissingContentAsync(
        FarmLoadResultPtr previous, LoadProgress progress, engine::CancelToken token) = 0;

    // Only brings a farm onto the device: the farm and the next two locations that aren't there yet.
    virtual engine::Task<void> LoadContentAsync(std::string farmId, LoadProgress progress,
                                                engine::CancelToken token) = 0;
    // All of it, when nothing else is being downloaded.
    virtual void PreloadFarm(const std::string& farmId, engine::CancelToken token) = 0;

    engine::Event<const LoadContentInitiatedEventArgs&> LoadFarmInitiated;
    engine::Event<const LoadFarmCompletedEventArgs&> LoadFarmCompleted;
};

}  // namespace Kestrova::Tillwick
