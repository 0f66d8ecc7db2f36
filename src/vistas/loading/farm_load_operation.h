#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/error.h"
#include "engine/base/ref.h"
#include "vistas/api/farm_assets.h"
#include "vistas/api/farm_loading.h"

namespace Kestrova::Vistas {

class FarmController;
class LocationBehaviour;
class TasksInfoData;

engine::Error LoadFarmError(const std::string& farmId, const std::string& reason);

// Gives an operation of the assets back, whatever became of it.
template <class Operation>
struct Releasing {
    explicit Releasing(Operation started) : operation(std::move(started)) {}
    Releasing(const Releasing&) = delete;
    ~Releasing() { operation.release(); }
    mutable Operation operation;
};

// One load of a farm; it is also its own result. Not the whole farm is loaded, but its locations up to the one after the
// player's present one. A load over an earlier result adds the locations that are missing by now, and looks one further
// ahead. Locations that the player has behind him, and those of small devices, come in their lighter form.
class FarmLoadOperation final : public Tillwick::IFarmLoadResult {
public:
    FarmLoadOperation(Tillwick::FarmData_SO* farm, const Tillwick::FarmLoadResultPtr& previous,
                      engine::Ref<engine::Node> parent);

    // Fails when the farm itself can't be had. A missing location or price fails nothing.
    static engine::Task<void> Run(std::shared_ptr<FarmLoadOperation> self, Tillwick::LoadProgress progress,
                                  engine::CancelToken token);

    const std::string& FarmId() const override { return _farmData->_farmStringType; }
    FarmController* Farm() const override { return _farm.get(); }
    engine::Node* FarmGo() const override { return _farmGo.get(); }
    Tillwick::FarmData_SO* FarmData() const override { return _farmData; }
    Tillwick::TaskCollection_SO* TaskData() const override { return _taskCollection; }
    std::vector<LocationBehaviour*> Locations() const override;
    std::shared_ptr<TasksInfoData> Tasks() const override { return _tasks; }
    std::shared_ptr<Tillwick::TutorialDataHolder> Tutorials() const override { return _tutorials; }
    bool IsIncomplete() const override { return _incomplete; }

private:
    struct Variant {
        Tillwick::LocationData_SO* data;
        Tillwick::LocationData_SO* fallback;  // for when the first one can't be loaded
    };
    void ChooseVariants();
    std::size_t WindowEnd() const;
    bool HasLocation(const std::string& id) const;
    // A copy of the template, which is given back at once: the copy keeps what it needs.
    static engine::Task<engine::Node*> Instantiate(std::string key, engine::Ref<engine::Node> parent);
    static engine::Task<void> LoadFarm(std::shared_ptr<FarmLoadOperation> self);
    static engine::Task<void> LoadLocation(std::shared_ptr<FarmLoadOperation> self, Variant variant);
    void UpdateTasks();

    Tillwick::FarmData_SO* _farmData;
    engine::Ref<engine::Node> _parent, _farmGo;
    engine::Ref<FarmController> _farm;
    std::vector<Variant> _variants;
    std::vector<engine::Ref<LocationBehaviour>> _locations;
    Tillwick::TaskCollection_SO* _taskCollection = nullptr;
    std::shared_ptr<TasksInfoData> _tasks;
    std::shared_ptr<Tillwick::TutorialDataHolder> _tutorials;
    bool _incomplete = false, _isFresh = true;
};

}  // namespace Kestrova::Vistas
