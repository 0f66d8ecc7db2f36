#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/api/logging.h"
#include "data/api/assets.h"
#include "data/api/views.h"

namespace Kestrova::Assets {

class ViewAssetLoader final : public engine::Object,
                              public IViewAssetLoader,
                              public std::enable_shared_from_this<ViewAssetLoader> {
public:
    ViewAssetLoader(IAssetProvider& assetProvider, Logging::ILoggerFactory& loggerFactory)
        : _assetProvider(assetProvider), _logger(loggerFactory.CreateLogger("ViewLoader")) {}

    // What is loaded, a line for each type of view.
    std::string ToString() const;

protected:
    engine::Task<std::shared_ptr<IViewInstance>> GetInstance(ViewType type, std::string key,
                                                             engine::Ref<engine::Node> parent,
                                                             engine::CancelToken token) override;

private:
    class ViewReference;
    // The template of one type of view. Each request, each view and a running load hold one count; at 0 it
    // goes.
    struct PrefabRef {
        ViewType Type;
        std::string AssetKey;
        int References = 0;
        engine::Ref<engine::Node> Prefab;
        engine::Task<void> PrefabTask;  // the running load, shared by all who wait for it
        engine::CancelSource Cts;
    };
    using Self = std::shared_ptr<ViewAssetLoader>;
    using PrefabPtr = std::shared_ptr<PrefabRef>;

    static engine::Task<std::shared_ptr<IViewInstance>> Load(Self self, PrefabPtr prefab, std::string key,
                                                             engine::Ref<engine::Node> parent,
                                                             engine::CancelToken token);
    static engine::Task<void> LoadPrefab(Self self, PrefabPtr prefab, std::string key);
    void DecreaseRef(const PrefabPtr& prefab);

    IAssetProvider& _assetProvider;
    std::shared_ptr<Logging::ILogger> _logger;
    std::map<std::type_index, PrefabPtr> _prefabs;
};

}  // namespace Kestrova::Assets
