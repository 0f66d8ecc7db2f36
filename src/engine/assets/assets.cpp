/*
 * Finds assets by key, at once through `findAsset` or later through `start`. A key is completed
 * with the folder of its kind, if there is one, looked for among the shipped files and read by the
 * function for that kind. The store knows assets only weakly, so they are shared while somebody
 * holds them, but it holds loads firmly until their release. An operation is a handle to a state
 * that the store and the queued work share with it. The field kinds at the end tie assets to the
 * reading, writing and copying of records.
 */
#include "engine/assets/assets.h"

#include <algorithm>
#include <initializer_list>
#include <map>
#include <optional>

#include "engine/assets/sprite_settings.h"
#include "engine/audio/audio.h"
#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/draw/font.h"
#include "engine/draw/material.h"
#include "engine/draw/placeholder.h"
#include "engine/draw/sprite.h"
#include "engine/draw/texture.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/scene/scene_data.h"

namespace engine {
namespace {

// Each kind has a folder of its own, which keys may leave out.
std::string completed(const std::string& key, AssetKind kind) {
    // Completing a key twice does no harm: "shop/coin" becomes "pictures/shop/coin" for a sprite,
    // and that stays as it is. The other functions rely on this when they pass completed keys back
    // to `Assets`.
    const char* folder = "";
    if (kind == AssetKind::Texture || kind == AssetKind::Sprite || kind == AssetKind::SpriteAtlas) {
        folder = "pictures/";
    } else if (kind == AssetKind::AudioClip) {
        folder = "sounds/";
    } else if (kind == AssetKind::Font) {
        folder = "fonts/";
    } else if (kind == AssetKind::Material) {
        folder = "materials/";
    } else if (kind == AssetKind::Template && key.find('/') == std::string::npos) {
        // Only a bare name is completed: "main" becomes "views/main", but "shop/main" stays, since
        // templates may lie in other folders.
        folder = "views/";
    }
    return key.starts_with(folder) ? key : folder + key;
}

std::optional<std::string> findFile(const std::string& key, std::initializer_list<const char*> endings) {
    return Paths::current().findShipped(key, endings);
}

// Single pictures, atlases and `kindOfFile` share this list, so they agree on what a picture is.
constexpr std::initializer_list<const char*> pictureEndings = {".pixels", ".png", ".jpg"};

AssetPtr<Texture> readTexture(const std::string& key) {
    const auto path = findFile(key, pictureEndings);
    return path ? Texture::fromFile(*path, files::nameOf(key)) : nullptr;
}

AssetPtr<Sprite> readSprite(const std::string& key) {
    // "pictures/shop[coin]"
    if (key.ends_with(']')) {
        const std::size_t bracket = key.rfind('[');
        if (bracket == std::string::npos) return nullptr;
        // In "pictures/shop[coin]" the bracket is at 13 and the size is 19, so the atlas is
        // "pictures/shop" and the name has 19 - 13 - 2 = 4 letters from 14 on: "coin".
        const AssetPtr<SpriteAtlas> atlas = Assets::current().find<SpriteAtlas>(key.substr(0, bracket));
        return atlas ? atlas->find(std::string_view(key).substr(bracket + 1, key.size() - bracket - 2))
                     : nullptr;
    }
    // The texture comes through the store, so whoever asks for the texture of the same key shares
    // it with the sprite.
    const AssetPtr<Texture> texture = Assets::current().find<Texture>(key);
    return texture ? Sprite::create(texture, SpriteSettings::current().of(key)) : nullptr;
}

// An atlas is a folder of pictures, gathered from all shipped folders that have it. A name counts
// once, so "coin.png" and "coin.pixels" give a single sprite.
AssetPtr<SpriteAtlas> readAtlas(const std::string& key) {
    std::vector<AssetPtr<Sprite>> sprites;
    for (const std::string& folder : Paths::current().shipped) {
        for (const files::Entry& file : files::list(files::join(folder, key))) {
            const auto ending = std::find_if(pictureEndings.begin(), pictureEndings.end(),
                                             [&](const char* each) { return file.name.ends_with(each); });
            if (ending == pictureEndings.end()) continue;
            // "coin.png" has 8 letters and its ending 4, which leaves "coin".
            const std::string name = file.name.substr(0, file.name.size() - std::string_view(*ending).size());
            const bool isKnown =
                std::any_of(sprites.begin(), sprites.end(),
                            [&](const AssetPtr<Sprite>& sprite) { return sprite->name() == name; });
            if (isKnown) continue;
            // The key goes without the ending, so the usual search decides which file is read, not
            // this listing.
            if (AssetPtr<Sprite> sprite = Assets::current().find<Sprite>(files::join(key, name))) {
                sprites.push_back(std::move(sprite));
            }
        }
    }
    // An empty or absent folder gives none, and so counts as a missing asset.
    return sprites.empty() ? nullptr : SpriteAtlas::create(std::move(sprites), files::nameOf(key));
}

template <class T>
std::shared_ptr<Asset> shared(const AssetPtr<T>& asset) {
    // An asset that has been destroyed reads as false here and gives none as well.
    return asset ? asset->shared_from_this() : nullptr;
}

std::shared_ptr<Asset> readAsset(const std::string& key, AssetKind kind) {
    const auto fromText = [&](std::initializer_list<const char*> endings,
                              auto make) -> std::shared_ptr<Asset> {
        const auto path = findFile(key, endings);
        return path ? shared(make(files::readAll(*path), key)) : nullptr;
    };
    switch (kind) {
        case AssetKind::Texture:
            return shared(readTexture(key));
        case AssetKind::Sprite:
            return shared(readSprite(key));
        case AssetKind::SpriteAtlas:
            return shared(readAtlas(key));
        case AssetKind::Material:
            return fromText({".json"}, Material::fromJson);
        case AssetKind::Font:
            return fromText({".json"}, Font::fromJson);
        case AssetKind::AudioClip: {
            const auto path = findFile(key, {".ogg"});
            return path ? shared(AudioClip::fromFile(*path, files::nameOf(key))) : nullptr;
        }
        case AssetKind::Text:
            return fromText({"", ".txt", ".json", ".csv"}, TextAsset::create);
        // Templates and data assets don't come this way: `start` gets them from the session's
        // other lookups.
        default:
            return nullptr;
    }
}

// For those who take whatever there is.
AssetKind kindOfFile(const std::string& key) {
    // The order decides when several files fit: a picture goes before a sound, and a sound before
    // text.
    if (key.ends_with(']') || findFile(completed(key, AssetKind::Sprite), pictureEndings))
        return AssetKind::Sprite;
    if (findFile(completed(key, AssetKind::AudioClip), {".ogg"})) return AssetKind::AudioClip;
    const auto path = findFile(key, {".json"});
    if (!path) return AssetKind::Text;
    // Both kinds are JSON; a member "type" at the top marks a data asset.
    return Json::parseWithComments(files::readAll(*path)).has("type") ? AssetKind::Data : AssetKind::Template;
}

}  // namespace

AssetPtr<TextAsset> TextAsset::create(std::string text, std::string name) {
    auto asset = std::make_shared<TextAsset>();
    asset->text_ = std::move(text);
    asset->setName(std::move(name));
    return asset;
}

// What the copies of an operation share. The queued work holds it too, so a load comes to its end
// even when the caller drops its handle.
struct AssetOperation::State {
    std::string key;
    AssetStatus status = AssetStatus::Open;
    std::optional<Error> error;
    Object* object = nullptr;
    // Data assets are the session's own, and so are templates that something refers to.
    std::shared_ptr<Asset> kept;
    Ref<Node> usedTemplate;
    std::int64_t number = 0;
    std::vector<std::function<void()>> calls;
    bool isReleased = false;

    void end(AssetStatus outcome) {
        // The status is set before the calls are made, so that they find the outcome. The list is
        // emptied first, so each call is made once even if one of them leads back here.
        status = outcome;
        for (const auto& call : std::exchange(calls, {})) guarded("Loaded " + key, call);
    }
};

bool AssetOperation::isValid() const {
    return state_ && !state_->isReleased;
}

AssetStatus AssetOperation::status() const {
    return state_ ? state_->status : AssetStatus::Failed;
}

const Error* AssetOperation::error() const {
    return state_ && state_->error ? &*state_->error : nullptr;
}

const std::string& AssetOperation::name() const {
    static const std::string none;
    return state_ ? state_->key : none;
}

// After the end the call is made right here, before this returns; before it, the call waits for
// `end`.
void AssetOperation::whenDone(std::function<void()> call) const {
    if (isDone()) {
        call();
    } else {
        state_->calls.push_back(std::move(call));
    }
}

Object* AssetOperation::object() const {
    return isValid() ? state_->object : nullptr;
}

std::int64_t AssetOperation::number() const {
    return isValid() ? state_->number : 0;
}

// Assets by key while anybody has them, and the loads that were not released yet.
struct Assets::Store {
    // An entry stands for a living asset, for one that is gone and will be read again, or for a
    // missing one.
    struct Known {
        std::weak_ptr<Asset> asset;
        bool isMissing = false;  // so that nobody looks for it in every frame
    };
    // The kind is part of the key, since one picture file can be known both as a texture and as a
    // sprite.
    std::map<std::pair<std::string, AssetKind>, Known> known;
    // These keep loaded assets alive until `release`, even if nobody holds the operation any more.
    std::vector<std::shared_ptr<AssetOperation::State>> loads;
};

void AssetOperation::release() {
    if (!isValid()) return;
    state_->isReleased = true;
    state_->object = nullptr;
    state_->kept = nullptr;
    state_->usedTemplate = nullptr;
    // Only the store's share goes here; this operation still holds the state, so `end` can run
    // below. Work that is still queued sees `isReleased` and does nothing.
    std::erase(Assets::current().store_->loads, state_);
    // Whoever waits learns that nothing comes.
    if (state_->status == AssetStatus::Open) state_->end(AssetStatus::Failed);
}

Assets& Assets::current() {
    return Session::current().get<Assets>();
}

Assets::Assets() : store_(std::make_unique<Store>()) {}
// A waiting call that holds its operation forms a circle with the state and would keep both alive.
// The calls are dropped without being made.
Assets::~Assets() {
    // Whoever waits for a load holds the load itself.
    for (const auto& load : store_->loads) load->calls.clear();
}

std::shared_ptr<Asset> Assets::findAsset(const std::string& shortKey, AssetKind kind) {
    const std::string key = completed(shortKey, kind);
    // For a new key this makes an empty entry: not missing and without an asset, so it goes on to
    // be read.
    const Store::Known& known = store_->known[{key, kind}];
    std::shared_ptr<Asset> asset = known.asset.lock();
    // A missing asset returns none without a search. One that was destroyed but is still held by
    // somebody is read anew.
    if (known.isMissing || (asset && !asset->hasEnded())) return asset;
    asset = readAsset(key, kind);
    // A failed search is remembered for as long as the store lives. If reading throws, this isn't
    // reached, and the next call tries again.
    store_->known[{key, kind}] = {asset, asset == nullptr};
    return asset;
}

AssetOperation Assets::start(const std::string& key, AssetKind kind, bool (*fits)(Object*)) {
    auto state = std::make_shared<AssetOperation::State>();
    state->key = key;
    store_->loads.push_back(state);
    Session& session = Session::current();
    // The work is queued, so the caller gets its operation first and can attach calls or release
    // it before anything is read.
    session.queue().postAfterFrame(session.clock().frame(), [this, state, kind, fits] {
        if (state->isReleased) return;
        // Whatever is thrown becomes the error of the load, so that `end` is reached and those who
        // wait hear of it.
        try {
            const AssetKind found = kind == AssetKind::Any ? kindOfFile(state->key) : kind;
            if (found == AssetKind::Template) {
                state->usedTemplate = findTemplate(completed(state->key, found));
                state->object = state->usedTemplate.get();
            } else if (found == AssetKind::Data) {
                state->object = findDataAsset(state->key);
            } else {
                state->kept = findAsset(state->key, found);
                state->object = state->kept.get();
            }
            if (!state->object) {
                state->error = Error(ErrorKind::FileNotFound, "There is no such asset.", state->key);
            } else if (!fits(state->object)) {
                state->error = Error(ErrorKind::InvalidCast, "The asset is of another type.", state->key);
            }
        } catch (...) {
            state->error = Error::current();
        }
        // An asset of the wrong type was found, yet must not be handed out through `object`.
        if (state->error) state->object = nullptr;
        state->end(state->error ? AssetStatus::Failed : AssetStatus::Done);
    });
    return AssetOperation(std::move(state));
}

void Assets::release(Object* asset) {
    // Loads that are still open have no object either, so none would match one of them and release
    // it.
    if (!asset) return;
    // One call releases one load: an asset that was loaded twice needs two. An asset that came
    // from no load is left alone.
    const auto load = std::find_if(store_->loads.begin(), store_->loads.end(),
                                   [=](const auto& state) { return state->object == asset; });
    if (load != store_->loads.end()) AssetOperation(*load).release();
}

// The operation's number stays at its initial 0, as nothing has to be fetched.
AssetHandle<std::int64_t> Assets::downloadSize(const std::string& key) {
    return AssetHandle<std::int64_t>(downloadDependencies(key));
}

// Fetches nothing, but ends through the queue as a real load does, so callers can wait for it in
// the same way.
AssetOperation Assets::downloadDependencies(const std::string& key) {
    auto state = std::make_shared<AssetOperation::State>();
    state->key = key;
    store_->loads.push_back(state);
    Session& session = Session::current();
    session.queue().postAfterFrame(session.clock().frame(), [state] {
        if (!state->isReleased) state->end(AssetStatus::Done);
    });
    return AssetOperation(std::move(state));
}

Object* AssetReference::asset() const {
    return AssetHandle<Object>(operation_).result();
}

namespace {

// Treats the reference as its key alone: reading loads nothing, and a copy gets the key without
// the operation that the original may have started.
class AssetReferenceKind final : public FieldKind {
public:
    void read(void* field, const Json& data, ReadContext& context) const override {
        // Anything but text or null is reported, and the field keeps its value.
        if (!data.isText() && !data.isNull()) return context.report("expected the key of an asset");
        *static_cast<AssetReference*>(field) = AssetReference(data.text());
    }
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override {
        writer.text(static_cast<const AssetReference*>(field)->key());
    }
    void copy(const void* from, void* to, CopyContext&) const override {
        *static_cast<AssetReference*>(to) = AssetReference(static_cast<const AssetReference*>(from)->key());
    }
    bool holdsNull() const override { return true; }
};

}  // namespace

const FieldKind& fieldKind(FieldType<AssetReference>) {
    static const AssetReferenceKind kind;
    return kind;
}

// Unlike a reference, a link loads its asset at once, while the record is read.
void AssetLinkKind::read(void* field, const Json& data, ReadContext& context) const {
    if (data.isNull()) return link_.set(field, nullptr);
    if (!data.isText()) return context.report("expected the key of an asset");
    const std::string key = data.text();
    std::shared_ptr<Asset> asset = Assets::current().findAsset(key, kind_);
    if (!asset) {
        context.report("there is no asset " + key);
        // A missing texture or sprite is replaced by a picture that shows the gap; links of other
        // kinds become none. The placeholder isn't put into the store, where the key stays marked
        // as missing.
        const AssetPtr<Texture> placeholder = Texture::create(placeholderBitmap(), "Missing " + key);
        if (kind_ == AssetKind::Texture) asset = shared(placeholder);
        if (kind_ == AssetKind::Sprite) asset = shared(Sprite::create(placeholder));
    }
    link_.set(field, std::move(asset));
}

void AssetLinkKind::write(const void* field, JsonWriter& writer, RecordStyle) const {
    const std::shared_ptr<Asset> asset = link_.get(field);
    if (asset) {
        writer.text(asset->name());
    } else {
        writer.null();
    }
}

void AssetLinkKind::copy(const void* from, void* to, CopyContext&) const {
    // Both fields share the same asset afterwards; nothing is loaded or doubled.
    link_.set(to, link_.get(from));
}

}  // namespace engine
