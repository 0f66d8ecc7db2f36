#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

struct UIFeatureIconData {
    ENGINE_RECORD(UIFeatureIconData)
    std::string featureTag;
    engine::Ref<engine::Node> sceneNode;
};

// Finds the button of a feature by its tag, for arrows that point at it and rewards that fly to it. Buttons below the
// container are known by the names of their nodes; the list is for others. The latest container counts.
class LobbyIconsContainer final : public engine::Component {
    ENGINE_TYPE(LobbyIconsContainer, engine::Component)

public:
    // None of them finds anything without a container, or without an icon for the tag.
    static engine::Node* TryGetIconSceneNode(std::string_view featureTag);
    template <class T>
    static T* TryGetIconComponent(std::string_view featureTag) {
        const engine::Node* icon = TryGetIconSceneNode(featureTag);
        return icon ? icon->get<T>() : nullptr;
    }
    template <class T>
    static T* TryGetIconComponentInChildren(std::string_view featureTag) {
        const engine::Node* icon = TryGetIconSceneNode(featureTag);
        return icon ? icon->getInChildren<T>(true) : nullptr;
    }

    void created() override;

private:
    std::vector<UIFeatureIconData> _featureIcons;
};

}  // namespace Kestrova::Tillwick
