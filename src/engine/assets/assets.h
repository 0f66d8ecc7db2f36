#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>

#include "engine/assets/asset.h"
#include "engine/base/enum.h"
#include "engine/base/error.h"
#include "engine/base/field_types.h"

// Loading by key. A key is a file's path below content/ without its ending, such as "sounds/coin". What it
// stands for follows from the asked type, and the folder of that type may be left out:
//
//   Texture, Sprite     a picture below pictures/; "shop[coin]" is a sprite of an atlas
//   SpriteAtlas         a folder of pictures
//   AudioClip, Font, Material    below sounds/, fonts/, materials/
//   Node                a template of scene data; without a folder, a view below views/
//   DataAsset           settings, and the types derived from it
//   TextAsset           any file
//
// A folder of pictures may hold a file sprites.json, which tells how they are stretched and placed:
//
//     {"panel": {"border": 40}, "bar": {"border": [30, 0, 30, 0]}, "tree": {"pivot": [0.5, 0]}}

namespace engine {

class AudioClip;
class DataAsset;
class Font;
class Material;
class Node;
class Sprite;
class SpriteAtlas;
class Texture;

// A text file as it is.
class TextAsset final : public Asset {
public:
    static AssetPtr<TextAsset> create(std::string text, std::string name);
    const std::string& text() const { return text_; }

private:
    std::string text_;
};

enum class AssetKind { Any, Texture, Sprite, SpriteAtlas, Material, Font, AudioClip, Text, Template, Data };

template <class T>
constexpr AssetKind assetKindOf() {
    if constexpr (std::is_same_v<T, Texture>)
        return AssetKind::Texture;
    else if constexpr (std::is_same_v<T, Sprite>)
        return AssetKind::Sprite;
    else if constexpr (std::is_same_v<T, SpriteAtlas>)
        return AssetKind::SpriteAtlas;
    else if constexpr (std::is_same_v<T, Material>)
        return AssetKind::Material;
    else if constexpr (std::is_same_v<T, Font>)
        return AssetKind::Font;
    else if constexpr (std::is_same_v<T, AudioClip>)
        return AssetKind::AudioClip;
    else if constexpr (std::is_same_v<T, TextAsset>)
        return AssetKind::Text;
    else if constexpr (std::is_same_v<T, Node>)
        return AssetKind::Template;
    else if constexpr (std::is_base_of_v<DataAsset, T>)
        return AssetKind::Data;
    else
        return AssetKind::Any;
}

enum class AssetStatus { Open, Done, Failed };

// Names one running or finished operation. A value: copies name the same operation, and releasing one makes
// all of them invalid.
class AssetOperation {
public:
    AssetOperation() = default;
    bool isValid() const;
    AssetStatus status() const;
    bool isDone() const { return status() != AssetStatus::Open; }
    float percent() const { return isDone() ? 1 : 0; }
    // Why it has failed; none when it was given up.
    const Error* error() const;
    // Its key.
    const std::string& name() const;
    // Called once, on the main thread; at once when it is done already.
    void whenDone(std::function<void()> call) const;
    // Undoes the load. Harmless when repeated.
    void release();
    bool operator==(const AssetOperation&) const = default;

protected:
    friend class Assets;
    struct State;
    explicit AssetOperation(std::shared_ptr<State> state) : state_(std::move(state)) {}
    Object* object() const;
    std::int64_t number() const;

private:
    std::shared_ptr<State> state_;
};

template <class T>
class AssetHandle : public AssetOperation {
public:
    AssetHandle() = default;
    explicit AssetHandle(AssetOperation operation) : AssetOperation(std::move(operation)) {}

    // None, or 0, until it is done.
    auto result() const {
        if constexpr (std::is_arithmetic_v<T>) {
            return static_cast<T>(number());
        } else {
            return dynamic_cast<T*>(object());
        }
    }
};

// Answers come at the earliest in a later pass of the main queue. Each load is undone by one release;
// whatever was made from an asset keeps it.
class Assets {
public:
    static Assets& current();
    Assets();
    Assets(const Assets&) = delete;
    ~Assets();

    // An asset of another type is an error of the operation.
    template <class T>
    AssetHandle<T> load(const std::string& key) {
        return AssetHandle<T>(start(key, assetKindOf<T>(), isA<T>));
    }
    // Undoes one load of what `result` gave.
    void release(Object* asset);

    // What ships with the game needs no download: 0 and done. The operations are the caller's to release.
    AssetHandle<std::int64_t> downloadSize(const std::string& key);
    AssetOperation downloadDependencies(const std::string& key);

    // What ships with the game, at once; none when it is missing. Shared with all who have it already.
    template <class T>
    AssetPtr<T> find(const std::string& key) {
        return std::dynamic_pointer_cast<T>(findAsset(key, assetKindOf<T>()));
    }
    std::shared_ptr<Asset> findAsset(const std::string& key, AssetKind kind);

private:
    friend class AssetReference;
    friend class AssetOperation;
    template <class T>
    static bool isA(Object* object) {
        return dynamic_cast<T*>(object) != nullptr;
    }
    AssetOperation start(const std::string& key, AssetKind kind, bool (*fits)(Object*));

    struct Store;
    std::unique_ptr<Store> store_;
};

// A link to an asset that is loaded only when somebody asks for it. In scene data it is the key.
class AssetReference {
public:
    AssetReference() = default;
    explicit AssetReference(std::string key) : key_(std::move(key)) {}

    const std::string& key() const { return key_; }
    bool isKeyValid() const { return !key_.empty(); }
    // None until it was loaded through this reference.
    Object* asset() const;
    // Two loads at once join.
    template <class T>
    AssetHandle<T> load() {
        if (!operation_.isValid()) {
            operation_ = Assets::current().start(key_, assetKindOf<T>(), Assets::isA<T>);
        }
        return AssetHandle<T>(operation_);
    }
    void release() { operation_.release(); }

private:
    std::string key_;
    AssetOperation operation_;
};

const FieldKind& fieldKind(FieldType<AssetReference>);

// A link to an asset that comes with the component. In scene data it is the key; a missing picture is shown
// as a placeholder, and logged.
class AssetLinkKind final : public FieldKind {
public:
    struct Operations {
        std::shared_ptr<Asset> (*get)(const void* link);
        void (*set)(void* link, std::shared_ptr<Asset> asset);
    };
    AssetLinkKind(AssetKind kind, Operations link) : kind_(kind), link_(link) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;
    bool holdsNull() const override { return true; }

private:
    AssetKind kind_;
    Operations link_;
};

template <class T>
const FieldKind& fieldKind(FieldType<AssetPtr<T>>) {
    static const AssetLinkKind kind(assetKindOf<T>(), {[](const void* link) -> std::shared_ptr<Asset> {
                                                           T* asset =
                                                               static_cast<const AssetPtr<T>*>(link)->get();
                                                           return asset ? asset->shared_from_this() : nullptr;
                                                       },
                                                       [](void* link, std::shared_ptr<Asset> asset) {
                                                           *static_cast<AssetPtr<T>*>(link) =
                                                               std::dynamic_pointer_cast<T>(std::move(asset));
                                                       }});
    return kind;
}

}  // namespace engine
