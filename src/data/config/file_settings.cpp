#include "core/key_value/file_key_value_storage.h"
#include "data/api/configuration.h"

namespace Kestrova::Configuration {
namespace {

using FileSettings = KeyValue::FileKeyValueStorage<ISettings, engine::NamesIgnoringCase>;

engine::Task<std::shared_ptr<ISettings>> Initialized(std::shared_ptr<FileSettings> settings,
                                                     engine::CancelToken token) {
    co_await settings->InitializeAsync(std::move(token));
    co_return settings;
}

}  // namespace

engine::Task<std::shared_ptr<ISettings>> BuildFileSettingsAsync(std::string path, engine::CancelToken token) {
    return Initialized(std::make_shared<FileSettings>(std::move(path)), std::move(token));
}

}  // namespace Kestrova::Configuration
