#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

struct _TTF_Font;

namespace engine {

// One font file. Its measures are shares of the letters' size, counted from the point on the baseline where a
// character begins, y up.
class FontFace {
public:
    struct Metrics {
        float advance = 0, left = 0, bottom = 0, right = 0, top = 0;
    };
    // How much of each pixel a character covers, the top row first. The lower left corner of `left` and
    // `bottom` counts in pixels from where the character begins.
    struct Coverage {
        int width = 0, height = 0, left = 0, bottom = 0;
        std::vector<std::uint8_t> values;
    };

    // A path below /usr/share/fonts/. The session has one face for each file; none when it is missing.
    static std::shared_ptr<FontFace> open(const std::string& file);

    bool has(char32_t character) const;
    const Metrics& metrics(char32_t character);
    // How much nearer two characters stand than their advances say.
    float kerning(char32_t left, char32_t right);
    // How far a line reaches above and below its baseline.
    float ascent() const { return ascent_; }
    float descent() const { return descent_; }
    // With a pen of this radius along its outline only, when it isn't 0.
    Coverage rasterize(char32_t character, float size, int pen = 0) const;

private:
    struct Library;
    using Handle = std::unique_ptr<_TTF_Font, void (*)(_TTF_Font*)>;
    FontFace(std::shared_ptr<Library> library, Handle measures, Handle pixels);
    float widthOf(const std::string& text) const;

    std::shared_ptr<Library> library_;  // outlives the handles
    Handle measures_, pixels_;
    float ascent_, descent_;
    std::unordered_map<char32_t, Metrics> metrics_;
    std::unordered_map<std::uint64_t, float> kerning_;
};

}  // namespace engine
