#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/geometry.h"
#include "engine/draw/bitmap.h"

namespace engine {

// A picture that triangles can be filled with. Textures from files know their size at once; their pixels are read
// when somebody needs them, and once more if they have been freed meanwhile.
class Texture final : public Asset {
public:
    // Reads the pixels, on any thread and always the same ones. None when they can't be read.
    using Reader = std::function<std::optional<Bitmap>()>;

    Texture();
    // PNG or JPEG bytes; none when they can't be read.
    static AssetPtr<Texture> decode(std::string_view bytes, std::string name = {});
    // Pixels that `readAgain` can read needn't stay in memory.
    static AssetPtr<Texture> create(Bitmap bitmap, std::string name = {}, Reader readAgain = nullptr);
    // None when there is no such file, or it is no picture.
    static AssetPtr<Texture> fromFile(const std::string& path, std::string name = {});

    int width() const { return width_; }
    int height() const { return height_; }
    Vec2 size() const { return {static_cast<float>(width_), static_cast<float>(height_)}; }
    // Belongs to this texture alone, also after its end.
    std::uint64_t number() const { return number_; }

    // Waits for the pixels, if they must be read first.
    const Bitmap& bitmap() const { return bitmap(0); }
    // Each level has half the width and height of the one before: for pictures that are shown small.
    const Bitmap& bitmap(int level) const;
    // Whether `bitmap` answers at once. If not, a worker begins to read.
    bool prepare(int level) const;
    // As if somebody had used the pixels.
    void keepPixels() const { isUsed_.store(true, std::memory_order_relaxed); }
    // Frees all pixels that can be read again and that nobody has used since the last call. For those who draw with
    // copies of their own.
    static void freeUnusedPixels();

    // Draws into the texture: it is shown anew afterwards.
    Bitmap& edit() { return editRows(0, height_); }
    // The same where nothing but these rows changes.
    Bitmap& editRows(int first, int count);
    // Changes with every edit.
    std::uint32_t version() const { return version_; }
    struct Rows {
        int first = 0, end = 0;
    };
    // What has changed since that version.
    Rows rowsChangedSince(std::uint32_t version) const;

private:
    struct Reading;
    void beginReading(int level) const;
    void freeContent() override;

    const std::uint64_t number_;
    int width_ = 0, height_ = 0;
    mutable std::vector<Bitmap> levels_;
    mutable std::atomic<bool> isUsed_ = false;
    mutable std::shared_ptr<const Reader> reader_;
    mutable std::shared_ptr<Reading> reading_;
    std::uint32_t version_ = 0;
    std::vector<Rows> edits_;  // the latest ones
};

}  // namespace engine
