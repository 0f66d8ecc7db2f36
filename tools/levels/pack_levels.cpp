// Packs the lists of levels into what the game reads: pack_levels <folder> <name> <shipped folder> <server folder>.
// Each level is checked by the game's own rules.

#include <cstdio>

#include "engine/base/error.h"
#include "tools/levels/packing.h"

int main(int count, char** arguments) {
    if (count != 5) {
        std::fprintf(stderr, "Usage: %s <folder> <name> <shipped folder> <server folder>\n", arguments[0]);
        return 2;
    }
    try {
        Kestrova::Levels::PackBank(arguments[1], arguments[2], arguments[3], arguments[4]);
        return 0;
    } catch (const engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    }
}
