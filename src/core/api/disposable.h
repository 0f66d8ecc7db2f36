#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/error.h"
#include "engine/base/event.h"
#include "engine/base/type_name.h"

namespace Kestrova {

// Something whose use can be ended before its life: it lets go of what it holds, and later calls to it fail
// or do nothing. A second `Dispose` does nothing.
class IDisposable {
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

// The base of those that end once, and whose later use is an error.
class Disposable : public IDisposable {
public:
    void Dispose() final {
        if (!std::exchange(_disposed, true)) OnDispose();
    }

protected:
    virtual void OnDispose() {}
    bool IsDisposed() const { return _disposed; }
    // The error names the object's class.
    void ThrowIfDisposed() const {
        if (_disposed) throw engine::Error::disposed(engine::classNameOf(*this));
    }

private:
    bool _disposed = false;
};

}  // namespace Kestrova

namespace Kestrova::Assets {

// Where code leaves what must end together with a state, a view or a feature.
class IDisposableRegistry {
public:
    virtual ~IDisposableRegistry() = default;
    virtual void Add(std::shared_ptr<IDisposable> disposable) = 0;
    virtual void Add(std::function<void()> release) = 0;

    void Add(engine::Subscription subscription) {
        Add([held = std::make_shared<engine::Subscription>(std::move(subscription))] { held->reset(); });
    }
};

// One callback that runs at the first disposal only.
class DisposableAction final : public IDisposable {
public:
    explicit DisposableAction(std::function<void()> action) : _action(std::move(action)) {}
    void Dispose() override {
        if (const auto action = std::exchange(_action, nullptr)) action();
    }

private:
    std::function<void()> _action;
};

// Disposes what was added, the newest first. Failures don't stop the others; they come back together in one
// error at the end. It can be used again afterwards. What is still in it when it is destroyed is let go
// without disposal.
class DisposableCollection final : public IDisposableRegistry, public IDisposable {
public:
    using IDisposableRegistry::Add;
    void Add(std::shared_ptr<IDisposable> disposable) override {
        _disposables.push_back(std::move(disposable));
    }
    void Add(std::function<void()> release) override {
        _disposables.push_back(std::make_shared<DisposableAction>(std::move(release)));
    }

    void Dispose() override {
        auto disposables = std::exchange(_disposables, {});
        std::vector<engine::Error> errors;
        while (!disposables.empty()) {
            try {
                const auto last = std::move(disposables.back());
                disposables.pop_back();
                if (!last) throw engine::Error(engine::ErrorKind::NullReference);
                last->Dispose();
            } catch (...) {
                errors.push_back(engine::Error::current());
            }
        }
        if (!errors.empty()) throw engine::Error::aggregate(std::move(errors));
    }

private:
    std::vector<std::shared_ptr<IDisposable>> _disposables;
};

}  // namespace Kestrova::Assets
