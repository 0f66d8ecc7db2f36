/*
 * Holds the pixels of pictures in memory while they are in use, and reads them again where a
 * reader can bring them back. `prepare` hands the reading to a worker; `bitmap` takes its result,
 * or reads by itself when no worker has begun. Textures whose pixels could be read again stand in
 * a list of the session, which `freeUnusedPixels` goes through. An edit takes a texture out of
 * this, as its reader would bring back the old picture.
 */
#include "engine/draw/texture.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/workers.h"
#include "engine/draw/placeholder.h"
#include "engine/files/files.h"

namespace engine {
namespace {

struct AllTextures {
    std::uint64_t lastNumber = 0;
    std::vector<Ref<const Texture>> readAgain;  // those whose pixels are in memory and could be freed
};

AllTextures& all() {
    return Session::current().get<AllTextures>();
}

}  // namespace

// Is done by a worker thread, or by whoever needs the pixels first.
struct Texture::Reading {
    Reading(std::shared_ptr<const Reader> from, int halvings) : reader(std::move(from)), level(halvings) {}

    void run() {
        // Whoever comes first does the reading. The other returns at once, and in `take` then
        // waits for `isDone`.
        if (isTaken.exchange(true)) return;
        std::vector<Bitmap> read;
        guarded("A picture", [&] {
            // A picture that can't be read leaves the list empty, which `bitmap` takes for a
            // failure.
            if (std::optional<Bitmap> bitmap = (*reader)()) read.push_back(std::move(*bitmap));
            for (int i = 0; i < level && !read.empty(); ++i) read.push_back(read.back().halved());
        });
        const std::lock_guard lock(mutex);
        levels = std::move(read);
        isDone = true;
        done.notify_all();
    }
    std::vector<Bitmap> take() {
        run();
        std::unique_lock lock(mutex);
        done.wait(lock, [this] { return isDone.load(); });
        return std::move(levels);
    }

    const std::shared_ptr<const Reader> reader;
    const int level;
    std::atomic<bool> isTaken = false, isDone = false;
    std::mutex mutex;
    std::condition_variable done;
    std::vector<Bitmap> levels;
};

Texture::Texture() : number_(++all().lastNumber) {}

AssetPtr<Texture> Texture::create(Bitmap bitmap, std::string name, Reader readAgain) {
    auto texture = std::make_shared<Texture>();
    texture->width_ = bitmap.width;
    texture->height_ = bitmap.height;
    texture->levels_.push_back(std::move(bitmap));
    texture->setName(std::move(name));
    if (readAgain) {
        texture->reader_ = std::make_shared<const Reader>(std::move(readAgain));
        all().readAgain.emplace_back(texture.get());
    }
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
    texture->reader_ =
        std::make_shared<const Reader>([path] { return Bitmap::decode(files::readAll(path)); });
    return texture;
}

void Texture::beginReading(int level) const {
    reading_ = std::make_shared<Reading>(reader_, level);
    // The worker shares the reading and not the texture, which may be gone before it ends.
    Session::current().workers().run([reading = reading_] { reading->run(); });
}

bool Texture::prepare(int level) const {
    if (!levels_.empty() || !reader_) return true;
    // The level counts only for a reading that starts here; `bitmap` makes the levels that one
    // under way leaves out.
    if (!reading_) beginReading(level);
    return reading_->isDone;
}

const Bitmap& Texture::bitmap(int level) const {
    isUsed_.store(true, std::memory_order_relaxed);
    if (levels_.empty() && reader_) {
        if (!reading_) reading_ = std::make_shared<Reading>(reader_, level);
        // Emptying `reading_` lets a new reading start once these pixels have been freed. The
        // texture joins the list again, since freeing took it out.
        levels_ = std::exchange(reading_, nullptr)->take();
        all().readAgain.emplace_back(this);
        if (levels_.empty()) {
            logError("The picture " + name() + " can't be read.");
            reader_ = nullptr;
        }
    }
    if (levels_.empty()) levels_.push_back(placeholderBitmap());
    while (static_cast<std::size_t>(level) >= levels_.size()) levels_.push_back(levels_.back().halved());
    return levels_[static_cast<std::size_t>(level)];
}

void Texture::freeUnusedPixels() {
    // To give so much memory back takes longer than a frame has, so a worker does it.
    const auto unused = std::make_shared<std::vector<std::vector<Bitmap>>>();
    // A used texture stays in the list and only loses its mark, so it is freed by the next call
    // unless it is used in between. Textures that are gone or were edited leave the list with
    // their pixels untouched.
    std::erase_if(all().readAgain, [&](const Ref<const Texture>& texture) {
        if (!texture || !texture->reader_) return true;
        if (texture->isUsed_.exchange(false)) return false;
        unused->push_back(std::exchange(texture->levels_, {}));
        return true;
    });
    if (!unused->empty()) Session::current().workers().run([unused] { unused->clear(); });
}

Bitmap& Texture::editRows(int first, int count) {
    bitmap();
    reader_ = nullptr;
    // The smaller levels show the picture before the edit; `bitmap` halves them anew from the full
    // one.
    levels_.resize(1);
    constexpr std::size_t mostEdits = 32;
    if (edits_.size() == mostEdits) edits_.erase(edits_.begin());
    edits_.push_back({first, first + count});
    ++version_;
    return levels_.front();
}

Texture::Rows Texture::rowsChangedSince(std::uint32_t version) const {
    // Each edit raises the version by one, so from version 3 to 5 the last two edits count: rows
    // 10 to 20 and 40 to 50 give 10 to 50. Beyond the edits that are kept, all rows count as
    // changed; without a new edit the result ends before it begins.
    const std::size_t count = version_ - version;
    if (count > edits_.size()) return {0, height_};
    Rows rows{height_, 0};
    for (std::size_t i = edits_.size() - count; i < edits_.size(); ++i) {
        rows = {std::min(rows.first, edits_[i].first), std::max(rows.end, edits_[i].end)};
    }
    return rows;
}

void Texture::freeContent() {
    levels_ = {};
    reader_ = nullptr;
    reading_ = nullptr;
}

}  // namespace engine
