#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The layers in which canvases and things of the world lie over each other. Names come from the game, bottom
// to top.
class SortingLayers {
public:
    static SortingLayers& current();

    void set(std::vector<std::string> names) { names_ = std::move(names); }
    // An unknown layer counts as the lowest one.
    int indexOf(std::string_view name) const;
    const std::vector<std::string>& names() const { return names_; }

private:
    std::vector<std::string> names_{"Default"};
};

}  // namespace engine
