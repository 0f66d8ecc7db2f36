#pragma once

namespace Kestrova::Tillwick::Presentation {

// The look of the letter tiles that the popup `new_tile` presents; below 0 for none.
struct NewTilePopupInData {
    int TileID = -1;
};

}  // namespace Kestrova::Tillwick::Presentation
