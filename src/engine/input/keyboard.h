#pragma once

namespace engine {

// The keyboard that phones show on their screen, for as long as a text field has the focus.
void openKeyboard();
void closeKeyboard();

}  // namespace engine
