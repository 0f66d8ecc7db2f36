/*
 * Wraps common changes to nodes, components and widgets in null checks, so callers can pass on
 * optional scene links without testing them. The overloads for components and interfaces lead to
 * the one for nodes.
 */
#include "ui/toolkit/ui_safe_tool.h"

#include <utility>

#include "engine/anim/animator.h"
#include "engine/draw/image.h"
#include "engine/draw/text_block.h"
#include "engine/ui/button.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

void UISafeTool::SetSceneNodeActive(const engine::Ref<engine::Node>& node, bool state) {
    // Compares the node's own flag, not whether its parents are active, and skips a call that
    // would change nothing.
    if (node && node->isSelfActive() != state) node->setActive(state);
}

void UISafeTool::SetSceneNodeActive(const engine::Ref<engine::Component>& component, bool state) {
    if (component) SetSceneNodeActive(engine::Ref(&component->node()), state);
}

void UISafeTool::SetComponentEnabled(const engine::Ref<engine::Component>& component, bool state) {
    if (component) component->setEnabled(state);
}

void UISafeTool::SetText(engine::TextBlock* text, const std::string& value) {
    if (text) text->setText(value);
}

void UISafeTool::SetLocalizedText(engine::TextBlock* text, const std::string& value) {
    // The qualification matters: without it the name would find this very function and recurse
    // without end. The null check is left to the callee.
    Kestrova::SetLocalizedText(text, value);
}

void UISafeTool::SetLocalizedText(engine::TextBlock* text, std::string_view key,
                                  std::string_view defaultValue) {
    Kestrova::SetLocalizedTextId(text, key, defaultValue);
}

void UISafeTool::SetImageSprite(engine::Image* image, engine::AssetPtr<engine::Sprite> sprite) {
    if (image) image->setSprite(std::move(sprite));
}

void UISafeTool::AddListenerToButton(engine::Button* button, std::function<void()> listener) {
    // Joins the listeners already there; to replace them, call RemoveAllListenersFromButton first.
    if (button) button->onClick.add(std::move(listener));
}

void UISafeTool::RemoveAllListenersFromButton(engine::Button* button) {
    if (button) button->onClick.removeAll();
}

void UISafeTool::PlayAnimatorClip(engine::Animator* animator, const std::string& clip) {
    if (animator) animator->play(clip);
}

}  // namespace Kestrova::Tillwick::Presentation
