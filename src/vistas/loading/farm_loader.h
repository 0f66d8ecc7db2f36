/*
 * Declares the scene component that loads farms, one at a time, and keeps the latest load. Callers
 * ask for a whole farm, for the missing rest of an earlier result or for a mere download; the
 * first two share a private coroutine that gets its arguments in a Request.
 */
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "vistas/api/farm_loading.h"

namespace Kestrova::Vistas {

class FarmLoadOperation;

class FarmLoader final : public engine::Component, public Tillwick::IFarmLoader {
    ENGINE_TYPE(FarmLoader, engine::Component)

public:
    bool IsBusy() const override { return _isBusy; }
    Tillwick::FarmLoadResultPtr LastLoadResult() const override;
    engine::Task<Tillwick::FarmLoadResultPtr> LoadAndInstantiateFarmAsync(std::string farmId,
                                                                          Tillwick::LoadProgress progress,
                                                                          engine::CancelToken token,
                                                                          engine::Node* parent) override;
    engine::Task<Tillwick::FarmLoadResultPtr> LoadAndInstantiateMissingContentAsync(
        Tillwick::FarmLoadResultPtr previous, Tillwick::LoadProgress progress,
        engine::CancelToken token) override;
    engine::Task<void> LoadContentAsync(std::string farmId, Tillwick::LoadProgress progress,
                                        engine::CancelToken token) override;
    void PreloadFarm(const std::string& farmId, engine::CancelToken token) override;

    void created() override;

private:
    // Passed by value into the coroutine, so the progress callback and the token outlast the
    // caller's arguments; the parent is a reference that can become empty meanwhile.
    struct Request {
        Tillwick::FarmData_SO* farm;
        Tillwick::FarmLoadResultPtr previous;
        Tillwick::LoadProgress progress;
        engine::CancelToken token;
        engine::Ref<engine::Node> parent;
    };
    static engine::Task<Tillwick::FarmLoadResultPtr> Load(engine::Ref<FarmLoader> self, Request request);

    static engine::Task<void> Download(std::vector<std::string> assets, std::size_t maxDownloads,
                                       Tillwick::LoadProgress progress, engine::CancelToken token);

    std::shared_ptr<FarmLoadOperation> _loadOp;  // the latest
    // Set by Load from just before the run until the completed event has been raised.
    bool _isBusy = false;
    // Ids of farms whose preload hasn't ended yet; keeps a second one from starting.
    std::set<std::string> _preloading;
    int _opIdCounter = 0;
};

}  // namespace Kestrova::Vistas
