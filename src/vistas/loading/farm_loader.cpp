#include "vistas/loading/farm_loader.h"

#include "app/api/am.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/loading/farm_load_operation.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::FarmLoadResultPtr;

ENGINE_DESCRIBE(FarmLoader) {}

void FarmLoader::created() {
    AM::Register<Tillwick::IFarmLoader>(*this);
}

FarmLoadResultPtr FarmLoader::LastLoadResult() const {
    return _loadOp;
}

engine::Task<FarmLoadResultPtr> FarmLoader::LoadAndInstantiateFarmAsync(std::string farmId,
                                                                        Tillwick::LoadProgress progress,
                                                                        engine::CancelToken token,
                                                                        engine::Node* parent) {
    const auto* content = AM::Scene<ContentController>();
    auto* farm = content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
    if (!farm) throw engine::Error(engine::ErrorKind::Argument, "Invalid farm identifier.", "farmId");
    if (!parent) parent = AM::Scene<VistasSwitchController>()->FarmParentTransform();
    return Load(this, {farm, nullptr, std::move(progress), std::move(token), parent});
}

engine::Task<FarmLoadResultPtr> FarmLoader::LoadAndInstantiateMissingContentAsync(
    FarmLoadResultPtr previous, Tillwick::LoadProgress progress, engine::CancelToken token) {
    auto* farm = previous->FarmData();
    return Load(this, {farm, std::move(previous), std::move(progress), std::move(token),
                       AM::Scene<VistasSwitchController>()->FarmParentTransform()});
}

engine::Task<FarmLoadResultPtr> FarmLoader::Load(engine::Ref<FarmLoader> self, Request request) {
    if (self->_loadOp) throw engine::Error::invalidOperation("Another farm is being loaded.");
    const auto& clock = engine::Session::current().clock();
    const double start = clock.realtime();
    const int id = ++self->_opIdCounter;
    const std::string farmId = request.farm->_farmStringType;
    engine::logInfo("[FarmLoader] Loading " + farmId);
    self->LoadFarmInitiated.raise({id, farmId});

    Tillwick::LoadFarmCompletedEventArgs completed;
    completed.OperationId = id;
    completed.Tag = farmId;
    const auto operation =
        std::make_shared<FarmLoadOperation>(request.farm, request.previous, request.parent);
    self->_loadOp = operation;
    try {
        co_await FarmLoadOperation::Run(operation, request.progress, request.token);
        completed.Result = operation;
    } catch (...) {
        const engine::Error error = engine::Error::current();
        completed.Error =
            error.typeName() == "LoadFarmException" ? error : LoadFarmError(farmId, error.message());
    }
    completed.LoadTime = static_cast<float>(clock.realtime() - start);
    if (!self) throw engine::Error::cancelled();
    engine::logInfo("[FarmLoader] Loading of " + farmId + (completed.Error ? " failed" : " completed"));
    self->LoadFarmCompleted.raise(completed);
    if (self) self->_loadOp = nullptr;
    if (completed.Error) throw *completed.Error;
    co_return operation;
}

}  // namespace Kestrova::Vistas
