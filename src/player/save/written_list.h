#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Kestrova::Tillwick {

// The text of a long list whose items seldom change, kept from save to save: only the stretches in which something has
// changed are written anew.
class WrittenList {
public:
    // `print` gives a number that follows from all that is written of an item, `write` the text of some that stand side
    // by side. `use` gets the texts in their order.
    template <class Items, class Print, class Write, class Use>
    void ForEachText(const Items& list, Print print, Write write, Use use) {
        constexpr std::size_t length = 64;
        const std::span items(list.begin(), list.end());
        _stretches.resize((items.size() + length - 1) / length);
        for (std::size_t i = 0; i < _stretches.size(); ++i) {
            const auto stretch = items.subspan(i * length, std::min(length, items.size() - i * length));
            std::uint64_t now = stretch.size();
            for (const auto& item : stretch) now = Mixed(now, print(item));
            if (_stretches[i].print != now) _stretches[i] = {now, write(stretch)};
            use(_stretches[i].text);
        }
    }
    static std::uint64_t Mixed(std::uint64_t print, std::uint64_t value) {
        print = (print ^ value) * 0x9e3779b97f4a7c15;
        return print ^ print >> 32;
    }

private:
    struct Stretch {
        std::uint64_t print = 0;
        std::string text;
    };
    std::vector<Stretch> _stretches;
};

}  // namespace Kestrova::Tillwick
