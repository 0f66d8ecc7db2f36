#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/assets/assets.h"
#include "engine/base/async.h"

namespace Kestrova::Assets {

// What is said of an operation that failed without a reason of its own.
engine::Error GetDefaultException(std::string_view debugName);

// The end of an asset operation as a task. An operation that has ended gives its outcome at once, whatever
// the token says. Cancelling ends the wait only, and nothing here releases the operation. An invalid one is
// an error of the call.
engine::Task<void> ToTask(engine::AssetOperation operation, std::string debugName, engine::CancelToken token);

namespace detail {

template <class T>
auto resultOf(engine::AssetHandle<T> handle, engine::Task<void> done)
    -> engine::Task<decltype(handle.result())> {
    co_await done;
    co_return handle.result();
}

}  // namespace detail

template <class T>
auto ToTask(engine::AssetHandle<T> handle, std::string debugName = {}, engine::CancelToken token = {}) {
    engine::Task<void> done =
        ToTask(static_cast<engine::AssetOperation>(handle), std::move(debugName), std::move(token));
    return detail::resultOf(std::move(handle), std::move(done));
}

// The asset of a link, loaded if it isn't yet. One of another type is an error of the call.
template <class T>
engine::Task<T*> LoadAssetAsync(engine::AssetReference& reference, engine::CancelToken token = {}) {
    if (engine::Object* loaded = reference.asset()) {
        T* asset = dynamic_cast<T*>(loaded);
        if (!asset) throw engine::Error(engine::ErrorKind::InvalidCast, {}, reference.key());
        return engine::taskOf(std::move(asset));
    }
    return ToTask(reference.load<T>(), {}, std::move(token));
}

// Assets by key. One `Release` undoes one `GetAsync`.
//
//     engine::Node* badge = co_await assets.GetAsync<engine::Node>("InAppBadgeView", token);
class IAssetProvider {
public:
    virtual ~IAssetProvider() = default;

    template <class T>
    engine::Task<T*> GetAsync(std::string key, engine::CancelToken token = {}) {
        Loader load = [key](engine::CancelToken running) {
            return LoadObject(engine::Assets::current().load<T>(key), key, std::move(running));
        };
        return Typed<T>(GetObjectAsync(std::move(key), std::move(load), std::move(token)));
    }
    // Brings what the asset needs onto the device.
    virtual engine::Task<void> DownloadAsync(std::string key, engine::CancelToken token = {}) = 0;
    virtual void Release(engine::Object* asset) = 0;

protected:
    using Loader = std::function<engine::Task<engine::Object*>(engine::CancelToken token)>;
    virtual engine::Task<engine::Object*> GetObjectAsync(std::string key, Loader load,
                                                         engine::CancelToken token) = 0;

private:
    // Nobody gets an asset whose load was cancelled, so it is given back.
    template <class T>
    static engine::Task<engine::Object*> LoadObject(engine::AssetHandle<T> handle, std::string key,
                                                    engine::CancelToken token) {
        try {
            co_return co_await ToTask(handle, key, token);
        } catch (...) {
            handle.release();
            throw;
        }
    }
    template <class T>
    static engine::Task<T*> Typed(engine::Task<engine::Object*> loading) {
        co_return dynamic_cast<T*>(co_await loading);
    }
};

}  // namespace Kestrova::Assets
