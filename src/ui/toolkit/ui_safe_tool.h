#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/assets/asset.h"
#include "engine/base/ref.h"
#include "engine/scene/node.h"

namespace engine {
class Animator;
class Button;
class Image;
class Sprite;
class TextBlock;
}  // namespace engine

// Setters for links that scene data may leave empty: without the thing that they are for, they do nothing.
// Both references and plain pointers can be given.
namespace Kestrova::Tillwick::Presentation::UISafeTool {

template <class T>
concept ComponentInterface =
    !std::is_convertible_v<T*, engine::Node*> && !std::is_convertible_v<T*, engine::Component*>;

void SetSceneNodeActive(const engine::Ref<engine::Node>& node, bool state);
void SetSceneNodeActive(const engine::Ref<engine::Component>& component, bool state);
template <ComponentInterface T>
void SetSceneNodeActive(const engine::Ref<T>& part, bool state) {
    SetSceneNodeActive(engine::Ref(dynamic_cast<engine::Component*>(part.get())), state);
}
void SetComponentEnabled(const engine::Ref<engine::Component>& component, bool state);
void SetText(engine::TextBlock* text, const std::string& value);
// In the player's language already, or looked up before.
void SetLocalizedText(engine::TextBlock* text, const std::string& value);
void SetLocalizedText(engine::TextBlock* text, std::string_view key, std::string_view defaultValue);
void SetImageSprite(engine::Image* image, engine::AssetPtr<engine::Sprite> sprite);
void AddListenerToButton(engine::Button* button, std::function<void()> listener);
void RemoveAllListenersFromButton(engine::Button* button);
void PlayAnimatorClip(engine::Animator* animator, const std::string& clip);

}  // namespace Kestrova::Tillwick::Presentation::UISafeTool
