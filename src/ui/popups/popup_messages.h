#pragma once

namespace Marrowtap {

class IPopupManager;

// Whether the store has something to sell now. Otherwise the player gets a message that says why not.
bool CanOpenStore(IPopupManager& popups);

}  // namespace Marrowtap
