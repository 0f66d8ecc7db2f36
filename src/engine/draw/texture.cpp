#include "engine/draw/texture.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/workers.h"
#include "engine/draw/placeholder.h"
#include "engine/files/files.h"

namespace engine {

// A file that is being decoded, by a worker thread or by whoever needs it first.
struct Texture::Source {
    explicit Source(std::string file) : path(std::move(file)) {}

    void decode() {
        if (isTaken.exchange(true)) return;
        std::optional<Bitmap> decoded;
        guarded(path, [&] { decoded = Bitmap::decode(files::readAll(path)); });
        const std::lock_guard lock(mutex);
        bitmap = std::move(decoded);
        isDone = true;
        done.notify_all();
    }
    std::optional<Bitmap> take() {
        decode();
        std::unique_lock lock(mutex);
        done.wait(lock, [this] { return isDone; });
        return std::move(bitmap);
    }

    const std::string path;
    std::atomic<bool> isTaken = false;
    std::mutex mutex;
    std::condition_variable done;
    bool isDone = false;
    std::optional<Bitmap> bitmap;
};

AssetPtr<Texture> Texture::create(Bitmap bitmap, std::string name) {
    auto texture = std::make_shared<Texture>();
    texture->width_ = bitmap.width;
    texture->height_ = bitmap.height;
    texture->levels_.push_back(std::move(bitmap));
    texture->setName(std::move(name));
    return texture;
}

AssetPtr<Texture> Texture::decode(std::string_view bytes, std::string name) {
    std::optional<Bitmap> bitmap = Bitmap::decode(bytes);
    return bitmap ? create(std::move(*bitmap), std::move(name)) : nullptr;
}

AssetPtr<Texture> Texture::fromFile(const std::string& path, std::string name) {
    if (!files::exists(path)) return nullptr;
    File file(path, File::Mode::Read);
    auto size = Bitmap::sizeOf(file.read(24));
    if (!size) size = Bitmap::sizeOf(files::readAll(path));
    if (!size) return nullptr;
    auto texture = std::make_shared<Texture>();
    texture->width_ = size->first;
    texture->height_ = size->second;
    texture->setName(std::move(name));
    texture->source_ = std::make_shared<Source>(path);
    Session::current().workers().run([source = texture->source_] { source->decode(); });
    return texture;
}

const Bitmap& Texture::bitmap(int level) const {
    if (levels_.empty()) {
        std::optional<Bitmap> decoded;
        if (source_) {
            decoded = source_->take();
            if (!decoded) logError("The picture " + source_->path + " can't be read.");
            source_ = nullptr;
        }
        levels_.push_back(decoded ? std::move(*decoded) : placeholderBitmap());
    }
    while (static_cast<std::size_t>(level) >= levels_.size()) levels_.push_back(levels_.back().halved());
    return levels_[static_cast<std::size_t>(level)];
}

Bitmap& Texture::edit() {
    bitmap();
    levels_.resize(1);
    ++version_;
    return levels_.front();
}

void Texture::freeContent() {
    levels_.clear();
    levels_.shrink_to_fit();
    source_ = nullptr;
}

}  // namespace engine
