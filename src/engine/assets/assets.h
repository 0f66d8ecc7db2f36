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
#include "engine/base/task.h"

// Loading by key. A key is a file's path below content/ without its ending, such as "pictures/ui/coin". What
// a key stands for follows from the asked type:
//
//   Sprite, Texture     a picture; "pictures/shop[coin]" is a sprite of an atlas
//   SpriteAtlas         a folder of pictures
//   Node                a template of scene data
//   DataAsset           settings, and the types derived from it
//   AudioClip, Font, Material, TextAsset

namespace engine {

class DataAsset;
class Node;

// A text file as it is.
class TextAsset final : public Asset {
public:
    static AssetPtr<TextAsset> create(std::string text, std::string name);
    const std::string& text() const { return text_; }

private:
    std::string text_;
};

enum class AssetStatus { Open, Done, Failed };

// Names one running or finished operation. A value: copies name the same operation, and releasing one makes
// all of them invalid.
class AssetOperation {
public:
    AssetOperation() = default;
    bool isValid() const;
    AssetStatus status() const;
    bool isDone() const { return status() != AssetStatus::Open; }
    float percent() const;  // 0 to 1
    // Why it has failed; none when it was given up.
    const Error* error() const;
    const std::string& name() const;
    // Called once, on the main thread; at once when it is done already.
    void whenDone(std::function<void()> call) const;
    // Undoes the load. Harmless when repeated.
    void release();
    bool operator==(const AssetOperation&) const = default;

protected:
    friend class Assets;
    friend class AssetReference;
    struct State;
    explicit AssetOperation(std::shared_ptr<State> state) : state_(std::move(state)) {}
    Object* object() const;
    std::int64_t number() const;
    std::shared_ptr<State> state_;
};

template <class T>
class AssetHandle : public AssetOperation {
public:
    using AssetOperation::AssetOperation;
    // None, or 0, until it is done.
    auto result() const {
        if constexpr (std::is_arithmetic_v<T>) {
            return static_cast<T>(number());
        } else {
            return dynamic_cast<T*>(object());
        }
    }

private:
    friend class Assets;
    friend class AssetReference;
    explicit AssetHandle(AssetOperation operation) : AssetOperation(std::move(operation)) {}
};

ENGINE_ENUM(AssetKind, int, Any, Texture, Sprite, SpriteAtlas, Material, Font, AudioClip, Text, Template,
            Data)

// Answers come at the earliest in a later pass of the main queue. Each load is undone by one release;
// whatever was made from an asset keeps it.
class Assets {
public:
    static Assets& current();
    Assets();
    Assets(const Assets&) = delete;
    ~Assets();

    template <class T>
    AssetHandle<T> load(const std::string& key) {
        return AssetHandle<T>(start(key, kindOf<T>()));
    }
    // Undoes one load of what `result` gave.
    void release(Object* asset);

    // What ships with the game needs no download: 0 and done. The handles are the caller's to release.
    AssetHandle<std::int64_t> downloadSize(const std::string& key);
    AssetOperation downloadDependencies(const std::string& key);
    // Drops what was downloaded.
    void cleanCache();

    // At once, for what ships with the game; none when it is missing, which is logged, except that pictures
    // are replaced by a placeholder.
    template <class T>
    AssetPtr<T> find(const std::string& key) {
        return AssetPtr<T>(std::dynamic_pointer_cast<T>(findAsset(key, kindOf<T>())));
    }

    template <class T>
    static constexpr AssetKind kindOf();

private:
    AssetOperation start(const std::string& key, AssetKind kind);
    std::shared_ptr<Asset> findAsset(const std::string& key, AssetKind kind);

    struct Store;
    std::unique_ptr<Store> store_;
};

// A link to an asset that is loaded only when somebody asks for it. In scene data it is the key.
class AssetReference {
public:
    AssetReference() = default;
    explicit AssetReference(std::string key) : key_(std::move(key)) {}

    const std::string& key() const { return key_; }
    // Not empty.
    bool isKeyValid() const { return !key_.empty(); }
    // None until it was loaded through this reference.
    Object* asset() const;
    // Two loads at once join.
    template <class T>
    AssetHandle<T> load() {
        return AssetHandle<T>(start(Assets::kindOf<T>()));
    }
    void release();

private:
    AssetOperation start(AssetKind kind);

    std::string key_;
    AssetOperation operation_;
};

const FieldKind& fieldKind(FieldType<AssetReference>);

// Links from scene data to assets are keys.
class AssetLinkKind;
const FieldKind& assetLinkKind(AssetKind kind);

class AudioClip;
class Font;
class Material;
class Sprite;
class SpriteAtlas;
class Texture;

template <class T>
constexpr AssetKind Assets::kindOf() {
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

template <class T>
const FieldKind& fieldKind(FieldType<AssetPtr<T>>) {
    return assetLinkKind(Assets::kindOf<T>());
}

}  // namespace engine
