/*
 * Runs one farm load at a time for the scene and, apart from that, fetches a farm's assets onto
 * the device ahead of time. Both ways of loading into the scene end in Load, which makes a
 * FarmLoadOperation, reports its start and end by events and analytics, and hands the operation
 * out as the result. LoadContentAsync and PreloadFarm go through Download instead, which puts
 * nothing into the scene and takes no notice of _isBusy.
 */
#include "vistas/loading/farm_loader.h"

#include "core/api/analytics_event.h"
#include "core/api/async_action_queue.h"
#include "data/api/assets.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/loading/farm_load_operation.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::FarmLoadResultPtr;

ENGINE_DESCRIBE(FarmLoader) {}

void FarmLoader::created() {
    AM::Register<Tillwick::IFarmLoader>(*this);
}

// The operation is stored before it runs, so this can hand out a farm that is still being loaded
// or whose load failed; null before the first load.
FarmLoadResultPtr FarmLoader::LastLoadResult() const {
    return _loadOp;
}

namespace {

Tillwick::FarmData_SO& FindFarm(const std::string& farmId) {
    const auto* content = AM::Scene<ContentController>();
    auto* farm = content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
    // The public methods that call this aren't coroutines, so the error reaches their caller at
    // the call itself, not through a task.
    if (!farm) throw engine::Error(engine::ErrorKind::Argument, "Invalid farm identifier.", "farmId");
    return *farm;
}

// The farm itself first.
std::vector<std::string> AssetsOf(const Tillwick::FarmData_SO& farm) {
    std::vector<std::string> assets{farm._farmAsset.key()};
    for (const auto& location : farm._locationsDataList) {
        if (location && location->_locationAsset.isKeyValid())
            assets.push_back(location->_locationAsset.key());
    }
    return assets;
}

Analytics::AnalyticsEventBuilder LoadingEvent(const char* name, const std::string& farmId) {
    auto event = Event(name);
    event.AddParameter("asset_name", farmId);
    return event;
}

}  // namespace

engine::Task<FarmLoadResultPtr> FarmLoader::LoadAndInstantiateFarmAsync(std::string farmId,
                                                                        Tillwick::LoadProgress progress,
                                                                        engine::CancelToken token,
                                                                        engine::Node* parent) {
    Tillwick::FarmData_SO& farm = FindFarm(farmId);
    if (!parent) parent = AM::Scene<VistasSwitchController>()->FarmParentTransform();
    return Load(this, {&farm, nullptr, std::move(progress), std::move(token), parent});
}

engine::Task<FarmLoadResultPtr> FarmLoader::LoadAndInstantiateMissingContentAsync(
    FarmLoadResultPtr previous, Tillwick::LoadProgress progress, engine::CancelToken token) {
    // Read before previous is moved into the request.
    auto* farm = previous->FarmData();
    return Load(this, {farm, std::move(previous), std::move(progress), std::move(token),
                       AM::Scene<VistasSwitchController>()->FarmParentTransform()});
}

engine::Task<FarmLoadResultPtr> FarmLoader::Load(engine::Ref<FarmLoader> self, Request request) {
    if (self->_isBusy) throw engine::Error::invalidOperation("Another farm is being loaded.");
    const auto& clock = engine::Session::current().clock();
    const double start = clock.realtime();
    const int id = ++self->_opIdCounter;
    const std::string farmId = request.farm->_farmStringType;
    engine::logInfo("[FarmLoader] Loading " + farmId);
    self->LoadFarmInitiated.raise({id, farmId});
    LoadingEvent("loading_started", farmId).Send();

    Tillwick::LoadFarmCompletedEventArgs completed;
    completed.OperationId = id;
    completed.Tag = farmId;
    const auto operation =
        std::make_shared<FarmLoadOperation>(request.farm, request.previous, request.parent);
    self->_loadOp = operation;
    self->_isBusy = true;
    try {
        co_await FarmLoadOperation::Run(operation, request.progress, request.token);
        completed.Result = operation;
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // Errors of other kinds, a cancel among them, are wrapped, so that listeners and the
        // caller find the farm's name in the message.
        completed.Error =
            error.typeName() == "LoadFarmException" ? error : LoadFarmError(farmId, error.message());
    }
    completed.LoadTime = static_cast<float>(clock.realtime() - start);
    // The component may have been destroyed during the load; then no completed event is raised and
    // the caller gets a cancel.
    if (!self) throw engine::Error::cancelled();
    engine::logInfo("[FarmLoader] Loading of " + farmId + (completed.Error ? " failed" : " completed"));
    auto ended = LoadingEvent(completed.Error ? "loading_failed" : "loading_done", farmId);
    if (completed.Error) ended.AddParameter("trigger", completed.Error->message());
    ended.AddParameter("time", completed.LoadTime).Send();
    // Raised while _isBusy is still set: a listener that starts another load from here is refused
    // and has to do it later. A listener may also destroy the component, hence the second look at
    // self.
    self->LoadFarmCompleted.raise(completed);
    if (self) self->_isBusy = false;
    if (completed.Error) throw *completed.Error;
    co_return operation;
}

// Ahead of time

engine::Task<void> FarmLoader::LoadContentAsync(std::string farmId, Tillwick::LoadProgress progress,
                                                engine::CancelToken token) {
    // The limit counts assets that really need downloading. If the farm and its first location are
    // on the device already, up to three further locations are fetched.
    constexpr std::size_t farmAndTwoLocations = 3;
    return Download(AssetsOf(FindFarm(farmId)), farmAndTwoLocations, std::move(progress), std::move(token));
}

void FarmLoader::PreloadFarm(const std::string& farmId, engine::CancelToken token) {
    std::vector<std::string> assets = AssetsOf(FindFarm(farmId));
    // A second call for a farm whose preload is still under way does nothing. The entry is made
    // after FindFarm has succeeded, so an unknown farm leaves none behind.
    if (!_preloading.insert(farmId).second) return;
    struct PreloadAction final : Actions::IAsyncAction {
        explicit PreloadAction(std::vector<std::string> farmAssets) : assets(std::move(farmAssets)) {}
        engine::Task<void> InvokeAsync(engine::CancelToken running) override {
            // The limit is the length of the list, so here it holds nothing back.
            return Download(assets, assets.size(), {}, std::move(running));
        }
        const std::vector<std::string> assets;
    };
    const auto action = std::make_shared<PreloadAction>(std::move(assets));
    const auto& queues = Actions::AsyncActionQueues::Current();
    auto* queue = queues.LargeContent ? queues.LargeContent : queues.Background;
    const engine::Task<void> preload =
        queue ? queue->InvokeAsync(action, std::move(token)) : action->InvokeAsync(std::move(token));
    // Also when it was given up before its turn.
    preload.whenDone([self = engine::Ref(this), farmId] {
        if (self) self->_preloading.erase(farmId);
    });
    preload.forget();
}

engine::Task<void> FarmLoader::Download(std::vector<std::string> assets, std::size_t maxDownloads,
                                        Tillwick::LoadProgress progress, engine::CancelToken token) {
    auto& store = engine::Assets::current();
    std::size_t downloads = 0;
    // Assets are handled one after the other, and those of size 0 don't use up the limit. With six
    // assets, none on the device, and a limit of three, progress goes 1/6, 2/6, 3/6 and then jumps
    // to 1.
    for (std::size_t i = 0; i < assets.size() && downloads < maxDownloads; ++i) {
        token.throwIfCancelled();
        const Releasing size{store.downloadSize(assets[i])};
        co_await Assets::ToTask(size.operation, assets[i], token);
        if (size.operation.result() > 0) {
            ++downloads;
            const Releasing download{store.downloadDependencies(assets[i])};
            co_await Assets::ToTask(download.operation, assets[i], token);
        }
        if (progress) progress(static_cast<float>(i + 1) / static_cast<float>(assets.size()));
    }
    if (progress) progress(1);
}

}  // namespace Kestrova::Vistas
