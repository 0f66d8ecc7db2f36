#pragma once

#include <concepts>
#include <memory>
#include <string>

#include "engine/base/ref.h"

namespace engine {

// Something that was loaded or made to be shared: a picture, a material, a font, a sound. Whoever uses it
// holds an AssetPtr, and it lives as long as one is left. Assets are made by their classes' `create`
// functions and by `Assets`, never on the stack.
class Asset : public Referable, public std::enable_shared_from_this<Asset> {
public:
    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }

    // Frees what it holds, whoever still uses it: all references read as none from now on. Harmless when
    // repeated.
    void destroy() {
        if (hasEnded()) return;
        endReferences();
        freeContent();
    }

protected:
    virtual void freeContent() {}

private:
    std::string name_;
};

// Keeps an asset alive, and reads as none once it has been destroyed. A plain pointer turns into one by
// itself.
template <class T>
class AssetPtr {
public:
    AssetPtr() = default;
    AssetPtr(std::nullptr_t) {}
    AssetPtr(T* asset) : asset_(asset ? std::static_pointer_cast<T>(asset->shared_from_this()) : nullptr) {}
    template <class U>
    requires std::convertible_to<U*, T*> AssetPtr(std::shared_ptr<U> asset) : asset_(std::move(asset)) {}
    template <class U>
    requires(std::convertible_to<U*, T*> && !std::same_as<T, U>) AssetPtr(const AssetPtr<U>& other)
        : AssetPtr(other.get()) {}

    T* get() const { return asset_ && !asset_->hasEnded() ? asset_.get() : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    // It held an asset that has been destroyed.
    bool isLost() const { return asset_ && asset_->hasEnded(); }
    bool operator==(const AssetPtr& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    std::shared_ptr<T> asset_;
};

}  // namespace engine
