/*
 * Turns clicks, submits and direct calls into onClick while the button is interactable.
 */
#include "engine/ui/button.h"

#include "engine/base/type_builder.h"

namespace engine {

ENGINE_DESCRIBE(Button) {
    FIELD(onClick);
    OPERATION(press);
}

void Button::press() {
    if (isInteractable()) onClick.raise();
}

}  // namespace engine
